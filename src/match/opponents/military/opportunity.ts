import { issueAttack } from '../../orders/attacks';
import { getById, getLivingBuilding, type Unit } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { TILE } from '../../world/match-setup';
import { random } from '../../world/random';
import { match } from '../../world/state';
import { UDEF, type UnitType } from '../../world/units';
import { isInRuins } from '../defeat';
import { AI_LAUNCHER_TYPES } from '../economy/building-kinds';
import type { Turn } from '../turn';
import { aiLandReachable, aiUnitBuckets, aiUnitsNear } from './reach';
import { aiWaveEligible } from './wave-orders';

// ---------------------------------------------------------------- who may strike

/** These types may strike, however slow they are. */
const AI_STRIKE_TYPES: ReadonlySet<UnitType> = new Set<UnitType>(['HELICOPTER', 'BOMBER', 'ARTILLERY', 'SCUD']);
/** Other land units may strike if they are at least this fast, in pixels a second. */
export const QUICK_SPEED = 50;

/** Whether a unit may go on a strike of its own, apart from the waves. */
export function aiStrikeCandidate({ type }: Unit): boolean {
  const { healer, attack, moveType, speed } = UDEF[type];
  if (healer || !(attack > 0) || type === 'SPY_DRONE' || type === 'SHADOW_DRONE') return false;
  return AI_STRIKE_TYPES.has(type) || (moveType === 'land' && speed >= QUICK_SPEED);
}

// ---------------------------------------------------------------- a building near idle units

/** At least this many idle units must be within this many pixels of a known building. */
const LEAST_GROUP = 3;
const CHANCE_RADIUS = 20 * TILE;
/** How many times a second `opportunityAttack` looks for a building near idle units, on average. */
const LOOKS = 0.3;

/** Lets idle units strike an enemy building near them. Runs every turn, but mostly does nothing. */
export function opportunityAttack(t: Turn): void {
  const { pDef, directive, knowledge } = t;
  if (t.phase < 2 || pDef.turtle || directive?.attackHold || random() >= LOOKS * t.dt) return;
  const known = knowledge.knownEnemyBldgMap;
  const eligible = t.idle.filter((unit) => unit.state === 'idle' && unit.type !== 'SPY_DRONE' && aiWaveEligible(unit));
  if (known.size === 0 || eligible.length < LEAST_GROUP) return;
  const buckets = aiUnitBuckets(eligible, CHANCE_RADIUS);
  for (const { id, side, x, y } of known.values()) {
    if (isInRuins(side)) continue;
    const group = aiUnitsNear(buckets, x, y);
    if (group.length < LEAST_GROUP) continue;
    // The building may have been destroyed out of sight. Then no unit attacks this time.
    if (getLivingBuilding(id)) for (const unit of group) issueAttack(unit, id, true);
    return;
  }
}

// ---------------------------------------------------------------- launchers

/** Seconds between two hunts for launchers, and the most and the fewest units that hunt. */
export const AI_LAUNCHER_STRIKE_EVERY = 20;
export const AI_LAUNCHER_STRIKE_MAX = 8;
const LEAST_HUNTERS = 2;

/** Sends a strike group at an enemy launcher, at most every `AI_LAUNCHER_STRIKE_EVERY` seconds. */
export function huntLaunchers(t: Turn): void {
  const { now, military } = t;
  if (!t.directive?.huntLaunchers || t.pDef.calm) return;
  if (now - military.lastLauncherStrike < AI_LAUNCHER_STRIKE_EVERY) return;
  military.lastLauncherStrike = now;
  const launcher = nearestLauncher(t);
  if (!launcher) return;
  const group: Unit[] = [];
  for (const unit of t.idle) {
    if (group.length === AI_LAUNCHER_STRIKE_MAX) break;
    if (!aiWaveEligible(unit) || !aiStrikeCandidate(unit)) continue;
    if (match.islandMaps && unit.moveType === 'land' && !aiLandReachable(unit.x, unit.y, launcher)) continue;
    group.push(unit);
  }
  if (group.length < LEAST_HUNTERS) return;
  for (const unit of group) issueAttack(unit, launcher.id, true);
  hooks.aiLog?.(t.side, `STRIKE ${launcher.type} with ${group.length}: ${group.map(({ type }) => type).join(', ')}`);
}

function nearestLauncher(t: Turn) {
  const home = getById(t.cmdCenter);
  let best = null;
  let bestD = Number.POSITIVE_INFINITY;
  for (const record of t.knowledge.knownEnemyBldgMap.values()) {
    if (!AI_LAUNCHER_TYPES.has(record.type) || isInRuins(record.side) || !getLivingBuilding(record.id)) continue;
    const d = home ? Math.hypot(record.x - home.x, record.y - home.y) : 0;
    if (d >= bestD) continue;
    best = record;
    bestD = d;
  }
  return best;
}
