import { distSq, vetDamage } from '../combat/attack-rules';
import { dreadCellWorld } from '../combat/mounts';
import { aiSideCanSee } from '../opponents/knowledge/sight';
import { showNothingArmed } from '../orders/aiming';
import { isEntityVisible } from '../vision/queries';
import { BDEF } from '../world/buildings';
import { type Building, type Entity, getById, getLivingBuilding, type Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import { type SideKey, TILE } from '../world/match-setup';
import { getOil, setOil } from '../world/oil';
import type { Missile, StrikeOrder } from '../world/records/strikes';
import { researchDamageMult, researchRangeMult } from '../world/research';
import { getAttackRate, peaceStrikeRefusal } from '../world/rules';
import { getSlot } from '../world/seats';
import { clock, field, fog, frame, match, modes } from '../world/state';
import { statsOilSpent } from '../world/statistics';
import { areAllies } from '../world/teams';
import type { UnitDef } from '../world/units';
import {
  type BlockTexts,
  FAILED,
  type LauncherBlock,
  launchersOfType,
  REFUSED,
  refusalFor,
  TOO_FAR,
} from './launchers';
import { tlFreeIn, tlQueueLen, tlSpare } from './missile';
import { launchTacticalRound, showTacticalLaunch, strikableId } from './tactical-round';

export const EMPTIED = '#ffcc66';

type LauncherIds = number | readonly number[];

/** Reach in px. */
export function tacticalRangePx(launcher: Building): number {
  return (BDEF.TACTICAL_LAUNCHER.range ?? 0) * TILE * researchRangeMult(launcher.side, 'tacticalRange');
}

/** Damage of the warhead of a launcher or a Dreadnought. */
export function tacticalDamageOf(launcher: Entity): number {
  return Math.round((BDEF.TACTICAL_LAUNCHER.attack ?? 0) * researchDamageMult(launcher.side, 'tacticalDamage'));
}

/** Only the player at this machine reads what his launchers have to say. */
function tell(side: SideKey | null, text: string, colour: string): void {
  if (side === match.localSide) hooks.showNotification?.(text, colour);
}

// ---------------------------------------------------------------- buying

type PurchaseRefusal = 'full' | 'broke' | 'building';

/** Pays for one round each; answers how many were bought. */
export function buyTacticalMissile(launcherIds: LauncherIds, side: SideKey): number {
  const price = BDEF.TACTICAL_LAUNCHER.missileCost ?? 0;
  const refusals = new Set<PurchaseRefusal>();
  let bought = 0;
  for (const id of [launcherIds].flat()) {
    const launcher = getLivingBuilding(id);
    if (launcher?.type !== 'TACTICAL_LAUNCHER' || launcher.side !== side) continue;
    const refusal = purchaseRefusal(launcher, price);
    if (refusal) {
      refusals.add(refusal);
      continue;
    }
    setOil(side, getOil(side) - price);
    statsOilSpent(side, price);
    launcher.ammoQueue++;
    bought++;
  }
  if (bought > 0) clock.uiDirty = true;
  else tellPurchaseRefused(side, refusals, price);
  return bought;
}

function purchaseRefusal(launcher: Building, price: number): PurchaseRefusal | null {
  if (launcher.constructing) return 'building';
  if (!hasRoomForMissile(launcher)) return 'full';
  return getOil(launcher.side) < price ? 'broke' : null;
}

/** What is still being assembled has its place in the rack already. */
export function hasRoomForMissile({ ammo = 0, ammoQueue }: Building): boolean {
  return ammo + ammoQueue < (BDEF.TACTICAL_LAUNCHER.maxAmmo ?? 0);
}

function tellPurchaseRefused(side: SideKey, refusals: ReadonlySet<PurchaseRefusal>, price: number): void {
  if (refusals.has('full')) tell(side, 'Stockpile full!', REFUSED);
  else if (refusals.has('broke')) tell(side, `Not enough oil! ($${price} per missile)`, FAILED);
  else if (refusals.has('building')) tell(side, 'Still building!', REFUSED);
}

// ---------------------------------------------------------------- who fires

type TacticalBlock = Exclude<LauncherBlock, 'busy' | 'constructing'>;

/** The launcher that takes one shot, and how many others are kept from it by what. */
interface TacticalPick extends Record<TacticalBlock, number> {
  best: Building | null;
  /** It is one of those that were preferred. */
  preferred: boolean;
  /** Seconds until the first of those that reload is free. */
  minT: number;
}

/**
 * Chooses the launcher that fires at a point now: a preferred one before any other, then the nearest, then the lower
 * id, so that a guest finds the same one as its host. Changes nothing.
 */
export function pickTacticalLauncher(
  launchers: readonly Building[],
  wx: number,
  wy: number,
  preferredIds?: readonly number[],
): TacticalPick {
  const blocks = { upgrading: 0, unpowered: 0, noAmmo: 0, reloading: 0, outOfRange: 0 };
  const pick: TacticalPick = { best: null, preferred: false, minT: Number.POSITIVE_INFINITY, ...blocks };
  let bestSq = Number.POSITIVE_INFINITY;
  for (const launcher of launchers) {
    if (launcher.constructing) continue;
    const block = blockOf(launcher, wx, wy);
    if (block) {
      pick[block]++;
      if (block === 'reloading') pick.minT = Math.min(pick.minT, launcher.attackTimer || tlFreeIn(launcher));
      continue;
    }
    const preferred = preferredIds?.includes(launcher.id) ?? false;
    const dSq = distSq(launcher, { x: wx, y: wy });
    const isOfOtherRank = pick.best !== null && preferred !== pick.preferred;
    if (isOfOtherRank ? !preferred : !isAhead(launcher, dSq, pick.best, bestSq)) continue;
    pick.best = launcher;
    pick.preferred = preferred;
    bestSq = dSq;
  }
  return pick;
}

/** What keeps a finished launcher from firing so far. Its next round is promised to the first strike in its queue. */
function blockOf(launcher: Building, wx: number, wy: number): TacticalBlock | null {
  if (launcher.upgrading) return 'upgrading';
  if (!launcher.powered) return 'unpowered';
  if (!launcher.ammo) return 'noAmmo';
  if (launcher.attackTimer > 0 || tlQueueLen(launcher) > 0) return 'reloading';
  return reaches(launcher, wx, wy) ? null : 'outOfRange';
}

function reaches(launcher: Building, wx: number, wy: number): boolean {
  return distSq(launcher, { x: wx, y: wy }) <= tacticalRangePx(launcher) ** 2;
}

function isAhead(launcher: Building, dSq: number, best: Building | null, bestSq: number): boolean {
  return best === null || dSq < bestSq || (dSq === bestSq && launcher.id < best.id);
}

/** Moments this near to each other, in seconds, are the same one. */
const SAME_MOMENT = 1e-6;

/** The launcher that a strike waits on while none can fire: the one that is free soonest, then the nearest. */
export function tacticalQueueLauncher(launchers: readonly Building[], wx: number, wy: number): Building | null {
  let best: Building | null = null;
  let bestIn = Number.POSITIVE_INFINITY;
  let bestSq = Number.POSITIVE_INFINITY;
  for (const launcher of launchers) {
    if (!isInService(launcher) || tlSpare(launcher) <= 0 || !reaches(launcher, wx, wy)) continue;
    const dSq = distSq(launcher, { x: wx, y: wy });
    const freeIn = tlFreeIn(launcher);
    const isAsSoon = Math.abs(freeIn - bestIn) <= SAME_MOMENT;
    if (isAsSoon ? !isAhead(launcher, dSq, best, bestSq) : freeIn > bestIn) continue;
    best = launcher;
    bestIn = freeIn;
    bestSq = dSq;
  }
  return best;
}

function isInService({ dead, constructing, upgrading, powered }: Building): boolean {
  return !dead && !constructing && !upgrading && powered;
}

// ---------------------------------------------------------------- firing

/**
 * Fires one round from the best of the launchers, at the target if it is still a foe, else at the point; answers how
 * many left: 0 or 1. Nothing is queued.
 */
export function fireTacticalMissile(
  launcherIds: LauncherIds,
  wx: number,
  wy: number,
  targetId?: number | null,
  preferredIds?: readonly number[],
): number {
  const { launchers, side } = launchersOfType(launcherIds, 'TACTICAL_LAUNCHER');
  const peace = side && peaceStrikeRefusal(side, wx, wy);
  if (peace) {
    tell(side, peace, REFUSED);
    return 0;
  }
  const pick = pickTacticalLauncher(launchers, wx, wy, preferredIds);
  if (!pick.best) {
    const { text, color } = refusalFor((block) => pick[block as TacticalBlock] > 0, pick.minT, TEXTS);
    tell(side, text, color);
    return 0;
  }
  launchFrom(pick.best, wx, wy, targetId);
  if (side === match.localSide) tacticalSpent(launchers);
  return 1;
}

const TEXTS: BlockTexts = [
  ['noAmmo', 'No missiles! Buy one first.'],
  ['reloading', 'Reloading! (%)'],
  ['upgrading', 'Launcher is upgrading!'],
];

/** The next round of a launcher that may fire. */
export function launchFrom(launcher: Building, wx: number, wy: number, targetId: number | null | undefined): Missile {
  launcher.ammo = (launcher.ammo ?? 0) - 1;
  launcher.attackTimer = 1 / getAttackRate(launcher);
  showTacticalLaunch(launcher, { puffs: 9, spread: 8, spreadY: 6, below: 4 });
  const aoe = BDEF.TACTICAL_LAUNCHER.aoeRadius ?? 0;
  return launchTacticalRound(launcher, { from: launcher, wx, wy, targetId, damage: tacticalDamageOf(launcher), aoe });
}

/** Tells the player that nothing more can be promised, and puts his crosshair away once nobody is left to fire. */
function tacticalSpent(launchers: readonly Building[]): void {
  const stocked = launchers.filter((launcher) => tlSpare(launcher) > 0);
  if (stocked.length === 0) tell(match.localSide, tacticalEmptyMessage(roundsOnOrder(launchers)), EMPTIED);
  if (modes.tacticalMode && !stocked.some(isInService)) {
    modes.tacticalMode = false;
    modes.tacticalLauncherIds = null;
    showNothingArmed();
  }
  clock.uiDirty = true;
}

/** What the player reads when every round has a target, with so many still being assembled. */
export function tacticalEmptyMessage(onOrder: number): string {
  return `Stockpile empty — ${onOrder > 0 ? `${onOrder} more being built` : 'all missiles on their way'}`;
}

export function roundsOnOrder(launchers: readonly Building[]): number {
  return launchers.reduce((sum, { ammoQueue }) => sum + ammoQueue, 0);
}

/** Launches a Dreadnought's tactical missile. */
export function dreadLaunchTactical(
  e: Unit,
  udef: Readonly<UnitDef>,
  wx: number,
  wy: number,
  targetId?: number | null,
): Missile | null {
  const from = dreadCellWorld(e, 'tactical', Math.max(0, e.dtAmmo - 1));
  e.dtAmmo--;
  showTacticalLaunch(from, { puffs: 7, spread: 6, spreadY: 5, below: 0 });
  const damage = vetDamage(e, tacticalDamageOf(e));
  return launchTacticalRound(e, { from, wx, wy, targetId, damage, aoe: udef.tactical?.aoe ?? 0 });
}

// ---------------------------------------------------------------- strikes that wait

/**
 * Gives the launchers one strike: it leaves at once, or waits on the one that is free soonest. So a click is never
 * lost to a reload, and five of them on one tank are five rounds.
 */
export function tacticalFireOrQueue(
  launcherIds: LauncherIds,
  wx: number,
  wy: number,
  targetId?: number | null,
  preferredIds?: readonly number[],
): 'fired' | 'queued' | 'refused' {
  const { launchers, side } = launchersOfType(launcherIds, 'TACTICAL_LAUNCHER');
  const fire = () => fireTacticalMissile(launcherIds, wx, wy, targetId, preferredIds) > 0;
  if (side === null || pickTacticalLauncher(launchers, wx, wy).best) return fire() ? 'fired' : 'refused';

  const launcher = tacticalQueueLauncher(launchers, wx, wy);
  if (!launcher) {
    const isClaimed = launchers.some((one) => isInService(one) && !!one.ammo && reaches(one, wx, wy));
    const onOrder = roundsOnOrder(frame.frameBuildings.filter((one) => one.side === side));
    if (isClaimed) tell(side, tacticalEmptyMessage(onOrder), EMPTIED);
    // Nothing can leave; this says why.
    else fire();
    return 'refused';
  }
  const peace = peaceStrikeRefusal(side, wx, wy);
  if (peace) {
    tell(side, peace, REFUSED);
    return 'refused';
  }
  launcher.strikeQueue.push({ targetId: strikableId(side, targetId), wx, wy });
  if (side === match.localSide) tacticalSpent(launchers);
  return 'queued';
}

/** Fires the launcher's queued strikes as it becomes ready, one a frame at most. */
export function updateTacticalStrikeQueue(launcher: Building): void {
  const { strikeQueue, dead } = launcher;
  const waiting = strikeQueue.length;
  if (waiting === 0) return;
  // A round that went elsewhere costs the last strike that counted on it.
  strikeQueue.length = dead ? 0 : Math.min(waiting, launcher.ammo ?? 0);
  if (strikeQueue.length > 0 && isInService(launcher) && launcher.attackTimer <= 0) {
    strikeNext(launcher, strikeQueue.shift()!);
  }
  if (strikeQueue.length !== waiting && launcher.side === match.localSide) clock.uiDirty = true;
}

/** Strikes where the target is now. One that can't be struck any more leaves its round in the rack. */
function strikeNext(launcher: Building, { targetId, wx, wy }: StrikeOrder): void {
  const { side } = launcher;
  const target = getById(targetId);
  if (targetId !== null && (!target || target.dead || areAllies(side, target.side))) return;
  const { x, y } = target ?? { x: wx, y: wy };
  const peace = peaceStrikeRefusal(side, x, y);
  if (!reaches(launcher, x, y)) tell(side, 'Out of range!', TOO_FAR);
  else if (peace) tell(side, peace, REFUSED);
  else launchFrom(launcher, x, y, targetId);
}

/** Drops the launcher's queued strikes; true when there were any. */
export function clearTacticalStrikes(launcher: Building): boolean {
  const hadAny = launcher.strikeQueue.length > 0;
  launcher.strikeQueue.length = 0;
  return hadAny;
}

// ---------------------------------------------------------------- what is on its way

/** An entity with the rounds that fly at it or wait to. */
interface InboundTarget {
  e: Entity;
  count: number;
}

/** Whom the side's tactical missiles are after, selected launchers or not. */
export function tacticalInboundTargets(side: SideKey): InboundTarget[] {
  const counts = new Map<number, number>();
  const add = (id: number | null | undefined) => {
    if (id != null) counts.set(id, (counts.get(id) ?? 0) + 1);
  };
  for (const m of field.missiles) if (m.tacticalMissile && m.side === side) add(m.homingTargetId);
  for (const { type, side: owner, dead, strikeQueue } of frame.frameBuildings) {
    if (type === 'TACTICAL_LAUNCHER' && owner === side && !dead) for (const strike of strikeQueue) add(strike.targetId);
  }
  const inbound: InboundTarget[] = [];
  for (const [id, count] of counts) {
    const e = getById(id);
    if (e && !e.dead) inbound.push({ e, count });
  }
  return inbound;
}

/**
 * True when the side may see the entity now: the sight test of every long-range automatic weapon. A computer opponent
 * is asked first: a match that is only watched lifts the local fog, not theirs.
 */
export function tlAutoSees(side: SideKey, t: Entity): boolean {
  const known = aiSideCanSee(side, t);
  if (known !== undefined) return known;
  if (side === match.localSide) return fog.noFog || isEntityVisible(t);
  if (match.isMultiplayer && getSlot(side)?.type === 'human') return hooks.seatSees?.(side, t.x, t.y) ?? true;
  return true;
}
