import { vetDamage } from '../combat/attack-rules';
import { dreadCellWorld } from '../combat/mounts';
import { getAttackRate } from '../combat/reload';
import { isRunning } from '../world/building-states';
import { BDEF } from '../world/buildings';
import { type Building, type Entity, getById, type HeavyUnit } from '../world/entity';
import { distSq } from '../world/geometry';
import { hooks } from '../world/hooks';
import { type SideKey, TILE } from '../world/match-setup';
import { getOil, payOil } from '../world/oil';
import { peaceStrikeRefusal } from '../world/peace';
import type { GroupOutcome, Refusal, Saying } from '../world/records/orders';
import type { Missile, StrikeOrder } from '../world/records/strikes';
import { researchDamageMult, researchRangeMult } from '../world/research';
import { clock, field, frame, match } from '../world/state';
import { areAllies } from '../world/teams';
import { BAD_NEWS, IMPOSSIBLE, REFUSED, STOCKPILE_EMPTY } from '../world/tones';
import type { UnitDef } from '../world/units';
import { type BlockReasons, barredByPeace, type LauncherBlock, refusalFor } from './launchers';
import { tlFreeIn, tlQueueLen, tlSpare } from './tactical-queue';
import { launchTacticalRound, showTubeLaunch, strikableId } from './tactical-round';

/** Reach in px. */
export function tacticalRangePx(launcher: Building): number {
  return (launcher.def.range ?? 0) * TILE * researchRangeMult(launcher.side, 'tacticalRange');
}

/** Damage of the warhead of a launcher or a Dreadnought. */
export function tacticalDamageOf(launcher: Entity): number {
  const { attack = 0 } = launcher.isBuilding ? launcher.def : BDEF.TACTICAL_LAUNCHER;
  return Math.round(attack * researchDamageMult(launcher.side, 'tacticalDamage'));
}

// ---------------------------------------------------------------- buying

/** Buys one missile for each of a side's launchers that has room, while the oil lasts. Refused if none gets one. */
export function buyTacticalMissile(launchers: readonly Building[]): GroupOutcome<Building> {
  const taken: Building[] = [];
  const refusals: Refusal[] = [];
  for (const launcher of launchers) {
    const refusal = purchaseRefusal(launcher);
    if (refusal) {
      refusals.push(refusal);
      continue;
    }
    payOil(launcher.side, priceOf(launcher));
    launcher.ammoQueue++;
    taken.push(launcher);
  }
  return { taken, refusal: taken.length > 0 ? null : foremost(refusals) };
}

const FULL: Refusal = { text: 'Stockpile full!', color: REFUSED };
const UNFINISHED: Refusal = { text: 'Still building!', color: REFUSED };

/** A full stockpile is reported before missing oil, and missing oil before an unfinished launcher. */
function foremost(refusals: readonly Refusal[]): Refusal | null {
  if (refusals.includes(FULL)) return FULL;
  return refusals.find((refusal) => refusal !== UNFINISHED) ?? refusals[0] ?? null;
}

function purchaseRefusal(launcher: Building): Refusal | null {
  if (launcher.constructing) return UNFINISHED;
  if (!hasRoomForMissile(launcher)) return FULL;
  const price = priceOf(launcher);
  return getOil(launcher.side) < price ? { text: `Not enough oil! ($${price} per missile)`, color: IMPOSSIBLE } : null;
}

function priceOf({ def }: Building): number {
  return def.missileCost ?? 0;
}

/** Missiles that are still being assembled already have their places in the rack. */
export function hasRoomForMissile({ def, ammo = 0, ammoQueue }: Building): boolean {
  return ammo + ammoQueue < (def.maxAmmo ?? 0);
}

// ---------------------------------------------------------------- who fires

type TacticalBlock = Exclude<LauncherBlock, 'busy' | 'constructing'>;

/** The launcher chosen for a shot, and how many others can't fire, by reason. */
interface TacticalPick extends Record<TacticalBlock, number> {
  best: Building | null;
  /** Whether `best` is one of the preferred launchers. */
  preferred: boolean;
  /** Seconds until the first of the reloading launchers is free. */
  minT: number;
}

/**
 * Chooses the launcher that fires at a point now: a preferred one before any other, then the nearest, then the lower
 * id, so that a guest finds the same one as its host. Changes nothing.
 */
function pickTacticalLauncher(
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

/**
 * Why a finished launcher can't fire at the point now; null when it can. While strikes are queued, its next missile
 * belongs to the first of them.
 */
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

/** Times that differ by no more than this, in seconds, count as equal. */
const SAME_MOMENT = 1e-6;

/** The launcher to queue a strike on when none can fire now: the one that is free soonest, then the nearest. */
function tacticalQueueLauncher(launchers: readonly Building[], wx: number, wy: number): Building | null {
  let best: Building | null = null;
  let bestIn = Number.POSITIVE_INFINITY;
  let bestSq = Number.POSITIVE_INFINITY;
  for (const launcher of launchers) {
    if (!isRunning(launcher) || tlSpare(launcher) <= 0 || !reaches(launcher, wx, wy)) continue;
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

// ---------------------------------------------------------------- firing

/** What became of a strike: the launcher that took it, or why none did. */
type StrikeOutcome = { taker: Building; refusal: null } | { taker: null; refusal: Refusal };

/**
 * Gives a side's launchers one strike. The missile leaves at once, or the strike waits for the launcher that is free
 * soonest, so that no click is lost to a reload: five clicks on a tank send five missiles. The missile follows the
 * target if that is still a foe, else it flies to the point.
 */
export function tacticalFireOrQueue(
  launchers: readonly Building[],
  wx: number,
  wy: number,
  targetId?: number | null,
  preferredIds?: readonly number[],
): StrikeOutcome {
  const outcome = tacticalOutlook(launchers, wx, wy, preferredIds);
  const { taker } = outcome;
  if (taker && blockOf(taker, wx, wy)) queueTacticalStrike(taker, wx, wy, targetId);
  else if (taker) launchFrom(taker, wx, wy, targetId);
  return outcome;
}

/** Makes a launcher fire its next free missile at the target or the point as soon as it can. */
export function queueTacticalStrike(launcher: Building, wx: number, wy: number, targetId?: number | null): void {
  launcher.strikeQueue.push({ targetId: strikableId(launcher.side, targetId), wx, wy });
}

/** What `tacticalFireOrQueue` would do with a strike now. Changes nothing. */
export function tacticalOutlook(
  launchers: readonly Building[],
  wx: number,
  wy: number,
  preferredIds?: readonly number[],
): StrikeOutcome {
  const peace = barredByPeace(launchers, wx, wy);
  if (peace) return { taker: null, refusal: peace };
  const pick = pickTacticalLauncher(launchers, wx, wy, preferredIds);
  const taker = pick.best ?? tacticalQueueLauncher(launchers, wx, wy);
  if (taker) return { taker, refusal: null };
  if (launchers.some((one) => isRunning(one) && !!one.ammo && reaches(one, wx, wy))) {
    const { side } = launchers[0];
    const onOrder = roundsOnOrder(frame.frameBuildings.filter((one) => one.side === side));
    return { taker, refusal: { code: 'reload', ...emptyStockpile(onOrder) } };
  }
  return { taker, refusal: refusalFor((block) => pick[block as TacticalBlock] > 0, pick.minT, REASONS) };
}

const REASONS: BlockReasons = [
  ['noAmmo', 'No missiles! Buy one first.', 'ammo'],
  ['reloading', 'Reloading! (%)', 'reload'],
  ['upgrading', 'Launcher is upgrading!'],
];

/** Fires the next missile of a launcher; the caller has checked that it may. */
export function launchFrom(launcher: Building, wx: number, wy: number, targetId: number | null | undefined): Missile {
  launcher.ammo = (launcher.ammo ?? 0) - 1;
  launcher.attackTimer = 1 / getAttackRate(launcher);
  showTubeLaunch(launcher, { puffs: 9, spread: 8, spreadY: 6, below: 4 });
  const { aoeRadius: aoe = 0 } = launcher.def;
  return launchTacticalRound(launcher, { from: launcher, wx, wy, targetId, damage: tacticalDamageOf(launcher), aoe });
}

/**
 * Whether a strike took the last missile that can be fired now, and the message for the player if no launcher has a
 * free missile left.
 */
export function stockAfterStrike(launchers: readonly Building[]): { isLast: boolean; note: Saying | undefined } {
  const free = (of: readonly Building[]) => of.reduce((sum, launcher) => sum + Math.max(0, tlSpare(launcher)), 0);
  return {
    isLast: free(launchers.filter(isRunning)) <= 0,
    note: free(launchers) <= 0 ? emptyStockpile(roundsOnOrder(launchers)) : undefined,
  };
}

/** What the player reads when every missile has a target, with `onOrder` more still being assembled. */
function emptyStockpile(onOrder: number): Saying {
  const rest = onOrder > 0 ? `${onOrder} more being built` : 'all missiles on their way';
  return { text: `Stockpile empty — ${rest}`, color: STOCKPILE_EMPTY };
}

export function roundsOnOrder(launchers: readonly Building[]): number {
  return launchers.reduce((sum, { ammoQueue }) => sum + ammoQueue, 0);
}

/** Launches a Dreadnought's tactical missile. */
export function dreadLaunchTactical(
  e: HeavyUnit,
  udef: Readonly<UnitDef>,
  wx: number,
  wy: number,
  targetId?: number | null,
): Missile | null {
  const from = dreadCellWorld(e, 'tactical', Math.max(0, e.armament.dtAmmo - 1));
  e.armament.dtAmmo--;
  showTubeLaunch(from, { puffs: 7, spread: 6, spreadY: 5 });
  const damage = vetDamage(e, tacticalDamageOf(e));
  return launchTacticalRound(e, { from, wx, wy, targetId, damage, aoe: udef.tactical?.aoe ?? 0 });
}

// ---------------------------------------------------------------- strikes that wait

/** Fires the launcher's queued strikes as it becomes ready, one a frame at most. */
export function updateTacticalStrikeQueue(launcher: Building): void {
  const { strikeQueue, dead } = launcher;
  const waiting = strikeQueue.length;
  if (waiting === 0) return;
  // The queue never holds more strikes than the launcher has missiles; the last ones are dropped.
  strikeQueue.length = dead ? 0 : Math.min(waiting, launcher.ammo ?? 0);
  if (strikeQueue.length > 0 && isRunning(launcher) && launcher.attackTimer <= 0) {
    strikeNext(launcher, strikeQueue.shift()!);
  }
  if (strikeQueue.length !== waiting && launcher.side === match.localSide) clock.uiDirty = true;
}

/**
 * Fires at the place where the target is now. If the target can't be struck any more, the missile stays in the rack.
 */
function strikeNext(launcher: Building, { targetId, wx, wy }: StrikeOrder): void {
  const { side } = launcher;
  const target = getById(targetId);
  if (targetId !== null && (!target || target.dead || areAllies(side, target.side))) return;
  const { x, y } = target ?? { x: wx, y: wy };
  const peace = peaceStrikeRefusal(side, x, y);
  if (!reaches(launcher, x, y)) tell(side, 'Out of range!', BAD_NEWS);
  else if (peace) tell(side, peace, REFUSED);
  else launchFrom(launcher, x, y, targetId);
}

/** Shows a message if the side is played at this machine. */
function tell(side: SideKey, text: string, colour: string): void {
  if (side === match.localSide) hooks.showNotification?.(text, colour);
}

/** Drops the launcher's queued strikes; true when there were any. */
export function clearTacticalStrikes(launcher: Building): boolean {
  const hadAny = launcher.strikeQueue.length > 0;
  launcher.strikeQueue.length = 0;
  return hadAny;
}

// ---------------------------------------------------------------- what is on its way

/** An entity, and how many missiles fly at it or are queued for it. */
interface InboundTarget {
  e: Entity;
  count: number;
}

/** The targets of all the side's tactical missiles, whether or not their launchers are selected. */
export function tacticalInboundTargets(side: SideKey): InboundTarget[] {
  const counts = new Map<number, number>();
  const add = (id: number | null | undefined) => {
    if (id != null) counts.set(id, (counts.get(id) ?? 0) + 1);
  };
  for (const m of field.missiles) if (m.tacticalMissile && m.side === side) add(m.homingTargetId);
  for (const { def, side: owner, dead, strikeQueue } of frame.frameBuildings) {
    if (def.launcher === 'tactical' && owner === side && !dead) for (const strike of strikeQueue) add(strike.targetId);
  }
  const inbound: InboundTarget[] = [];
  for (const [id, count] of counts) {
    const e = getById(id);
    if (e && !e.dead) inbound.push({ e, count });
  }
  return inbound;
}
