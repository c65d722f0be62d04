import { issueAttack } from '../../orders/attacks';
import type { BuildingType } from '../../world/buildings';
import { type Building, getLivingUnit, type Unit } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { type SideKey, TILE } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import { frame } from '../../world/state';
import { UDEF } from '../../world/units';
import { aiOrderHome } from '../economy/docks';
import { aiCanTarget, aiEnemyBuildings } from '../knowledge/sight';
import { AI_LAUNCHER_STRIKE_EVERY, AI_LAUNCHER_STRIKE_MAX, aiStrikeCandidate } from '../military/opportunity';
import { aiWaveEligible } from '../military/wave-orders';
import { notesOn } from '../notes';
import type { Turn } from '../turn';
import { aiCalmClass, aiCalmOpenSide, aiCalmSpend } from './grievances';
import type { CalmRaid } from './memory';

/*
 * A calm opponent leaves home only to answer attacks, and each answer is limited: its units are called home once their
 * targets are gone, more than half of them are lost or their time is up.
 */

/** For this many seconds after an answer begins, waves aim only at the side that is being answered. */
export const LAUNCH_WINDOW_S = 5;

// ---------------------------------------------------------------- how much

/** A raid that answers an attack strikes the enemy's launchers and producers, never its oil or power. */
const AI_CALM_RAID_TARGETS: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'MISSILE_LAUNCHER',
  'TACTICAL_LAUNCHER',
  'SHADOW_LAUNCHER',
  'BARRACKS',
  'VEHICLE_FACTORY',
  'AIRFIELD',
  'EXPERIMENTAL_FACTORY',
]);

/** Whether a calm opponent's raid may attack a building of that type. */
export function aiCalmRaidTarget(type: BuildingType): boolean {
  return AI_CALM_RAID_TARGETS.has(type);
}

/** A revenge has this many times the units of the assault it answers, and at least this many if there are enough. */
const AI_CALM_REVENGE_MULT = 1.25;
const AI_CALM_REVENGE_MIN = 10;

/** How many units a revenge takes, given the size of the assault it answers and the units at hand. */
export function aiCalmRevengeSize(assaultN: number, avail: number): number {
  return Math.min(avail, Math.max(AI_CALM_REVENGE_MIN, Math.ceil(AI_CALM_REVENGE_MULT * assaultN)));
}

// ---------------------------------------------------------------- the leash

/** Seconds after which a raid, a revenge and a strike group come home. */
const AI_CALM_RAID_MAX_S = 180;
const AI_CALM_REVENGE_MAX_S = 240;
const AI_CALM_STRIKE_MAX_S = 90;

/** Calls home a raid or a strike group that is over. Runs every 2 s for a calm opponent. */
export function leashRaid(t: Turn): void {
  const { now, calm } = t;
  if (calm.calmRaid) leash(t, calm.calmRaid);
  if (!calm.calmStrike) return;
  const { targetId, ids, since } = calm.calmStrike;
  if (getLivingUnit(targetId) && now - since < AI_CALM_STRIKE_MAX_S) return;
  callHome(t, livingOf(ids));
  calm.calmStrike = null;
}

function leash(t: Turn, { side: rival, since, size, revenge, ids }: CalmRaid): void {
  const alive = livingOf(ids);
  // Without known buildings, a revenge marches to its enemy's start and finds its targets only there.
  const isOnItsWay = revenge && t.now < t.military.scoutUntil;
  const hasTargets =
    isOnItsWay ||
    aiEnemyBuildings(t).some(({ dead, side, type }) => !dead && side === rival && (revenge || aiCalmRaidTarget(type)));
  const most = revenge ? AI_CALM_REVENGE_MAX_S : AI_CALM_RAID_MAX_S;
  if (!aiCalmRaidOver(alive.length, size, hasTargets, t.now - since, most)) return;
  callHome(t, alive);
  t.calm.calmRaid = null;
  const reason = hasTargets ? '' : ', nothing left to hit';
  hooks.aiLog?.(t.side, `CALM RAID over: ${alive.length}/${size} home${reason}`);
}

/** Whether a raid of `size` units that left `age` seconds ago is over. */
function aiCalmRaidOver(alive: number, size: number, targetsLeft: boolean, age: number, maxAge: number): boolean {
  return alive === 0 || alive < size / 2 || !targetsLeft || age > maxAge;
}

function livingOf(ids: readonly number[]): Unit[] {
  return ids.map(getLivingUnit).filter((unit) => unit !== null);
}

function callHome(t: Turn, units: readonly Unit[]): void {
  for (const unit of units) {
    notesOn(unit).waveId = 0;
    notesOn(unit).waveTargetId = null;
    if (unit.state === 'docked') continue;
    aiOrderHome(unit, t.bx, t.by);
    // Far from home, the unit would otherwise stay in the enemy's base and attack one building after the other. Near
    // home, it still fights the enemies that it sees, since they threaten the base.
    unit.order.pressesOn = distanceHome(t, unit) > AI_CALM_STRIKE_REACH * TILE;
  }
}

// ---------------------------------------------------------------- the answer to shelling

/** How far from home a group attacks, in tiles: the unit that shelled the base, and any other artillery. */
const AI_CALM_STRIKE_FAR = 90;
const AI_CALM_STRIKE_REACH = 40;
const LEAST_GROUP = 2;

/** Sends a small group at the unit that shells the base, at most every `AI_LAUNCHER_STRIKE_EVERY` seconds. */
export function answerShelling(t: Turn): void {
  const { side, now, calm } = t;
  if (calm.calmStrike || now - calm.lastCalmStrike < AI_LAUNCHER_STRIKE_EVERY) return;
  const rival = aiCalmOpenSide(calm.grudge, 'shelling');
  const target = rival && findSheller(t, rival);
  if (!target) return;
  const group: Unit[] = [];
  for (const unit of t.idle) {
    if (group.length === AI_LAUNCHER_STRIKE_MAX) break;
    if (aiWaveEligible(unit) && aiStrikeCandidate(unit)) group.push(unit);
  }
  if (group.length < LEAST_GROUP) return;
  for (const unit of group) issueAttack(unit, target.id, true);
  calm.lastCalmStrike = now;
  calm.calmStrike = { targetId: target.id, ids: group.map(({ id }) => id), since: now };
  aiCalmSpend(calm.grudge, rival, 'shelling');
  hooks.aiLog?.(side, `CALM STRIKE ${target.type} of ${rival} with ${group.length}`);
}

/** The unit that shelled the base, or else the nearest visible artillery of the same rival. */
function findSheller(t: Turn, rival: SideKey): Unit | null {
  const culprit = getLivingUnit(t.calm.grudge.get(rival)?.shellerId);
  if (culprit?.side === rival && distanceHome(t, culprit) <= AI_CALM_STRIKE_FAR * TILE) return culprit;
  let nearest: Unit | null = null;
  let nearestD = AI_CALM_STRIKE_REACH * TILE;
  for (const unit of rival === 'neutral' ? [] : frame.frameSideUnits[rival]) {
    if (aiCalmClass(unit.type) !== 'shelling') continue;
    const d = distanceHome(t, unit);
    if (d >= nearestD || !aiCanTarget(t, unit)) continue;
    nearest = unit;
    nearestD = d;
  }
  return nearest;
}

function distanceHome({ bx, by }: Turn, { x, y }: Point): number {
  return Math.hypot(x - bx, y - by);
}

// ---------------------------------------------------------------- the fleet

/** In a war, the ships attack at most this many buildings at once. */
const MOST_COASTS = 2;

/** Sends a turtle's warships at the side it is at war with; returns how many got an order. */
export function aiTurtleWarFleet(
  units: readonly Unit[],
  enemyBuildings: readonly Building[],
  warSide: SideKey | null,
  anchor: Readonly<Point>,
  isCoastal: (building: Building) => boolean,
  order: (ship: Unit, building: Building, reachesLand: boolean) => boolean,
): number {
  const ships = units.filter(isWarship);
  if (ships.length === 0) return 0;
  const dSq = ({ x, y }: Building) => (x - anchor.x) ** 2 + (y - anchor.y) ** 2;
  const coast = enemyBuildings
    .filter((building) => !building.dead && (!warSide || building.side === warSide) && isCoastal(building))
    .sort((a, b) => dSq(a) - dSq(b))
    .slice(0, MOST_COASTS);
  if (coast.length === 0) return 0;
  return ships.filter((ship, i) => {
    const { attackType } = ship.def;
    return order(ship, coast[i % coast.length], attackType === 'land' || attackType === 'both');
  }).length;
}

function isWarship(ship: Unit): boolean {
  const { type, dead } = ship;
  const { aiRetreating, escorting } = notesOn(ship);
  const { moveType, attack, carrier, interceptors, dreadnought, carryCapInf } = UDEF[type];
  if (dead || aiRetreating || escorting !== null || moveType !== 'sea') return false;
  return attack > 0 && !carrier && !carryCapInf && (!interceptors || !!dreadnought);
}
