import { isWaiting } from '../../orders/boarding';
import { issueMove } from '../../orders/moves';
import { getLivingUnit, type Unit } from '../../world/entity';
import { TILE } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import { ground } from '../../world/state';
import { aside } from '../places';
import type { Turn } from '../turn';
import { aiLandGoalOk, aiLandStandIn } from './reach';
import { strikeAhead } from './staged-waves/pre-assault-nuke';
import { launchAttack } from './wave-launch';
import { aiWaveEligible } from './wave-orders';

/* The units of a large wave attack together: they first gather halfway to the middle of the map. */

/** Seconds for which a wave gathers, in each phase. */
const GATHERING_S = { 1: 6, 2: 6, 3: 3 } as const;
/** How far chance moves the rally point on each axis, and how far the units spread around it, in pixels. */
const RALLY_OFFSET = 100;
const SPREAD = 50;
/** The fewest gathered units that still attack as a wave. */
const LEAST_FORCE = 2;

/** Gathers a force at a rally point before it attacks. */
export function stageWave(t: Turn, force: readonly Unit[]): void {
  const { military } = t;
  const rally = {
    x: (t.bx + (ground.MAP_W * TILE) / 2) / 2 + aside(RALLY_OFFSET),
    y: (t.by + (ground.MAP_H * TILE) / 2) / 2 + aside(RALLY_OFFSET),
  };
  const way = Math.hypot(rally.x - t.bx, rally.y - t.by);
  for (const unit of force) {
    // A unit that is already farther out would have to turn back.
    if (Math.hypot(unit.x - t.bx, unit.y - t.by) > way) continue;
    sendTo(unit, { x: rally.x + aside(SPREAD), y: rally.y + aside(SPREAD) });
  }
  military.staged = true;
  military.stagedForce = force.map(({ id }) => id);
  military.stageTimer = 0;
}

/**
 * Land units that can't reach the goal wait on their own shore. Ships stay, and so do units that wait for a transport.
 */
function sendTo(unit: Unit, goal: Point): void {
  if (unit.moveType === 'sea' || isWaiting(unit)) return;
  if (unit.moveType !== 'land' || aiLandGoalOk(unit.x, unit.y, goal.x, goal.y)) {
    issueMove(unit, goal.x, goal.y, true);
    return;
  }
  const shore = aiLandStandIn(unit.x, unit.y, goal.x, goal.y);
  if (shore && Math.hypot(shore.x - unit.x, shore.y - unit.y) >= TILE) issueMove(unit, shore.x, shore.y, true);
}

/** Launches the gathered force when it has waited long enough. Runs every turn. */
export function launchStagedWave(t: Turn): void {
  const { phase, military } = t;
  if (!military.staged) return;
  military.stageTimer += t.dt;
  if (military.stageTimer < GATHERING_S[phase]) return;
  const force = (military.stagedForce ?? [])
    .map(getLivingUnit)
    .filter((unit): unit is Unit => unit !== null && aiWaveEligible(unit));
  if (force.length >= LEAST_FORCE) {
    strikeAhead(t);
    launchAttack(t, force);
  }
  military.staged = false;
  military.stagedForce = null;
}
