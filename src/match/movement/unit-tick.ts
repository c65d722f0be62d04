import { carrierFrame } from '../air/bases';
import { carpetRunPass } from '../air/carpet-bombing';
import { awacsPass } from '../air/early-warning';
import { airLoiterPass } from '../air/flight';
import { airOpPass } from '../air/missions';
import { serveUnit } from '../air/service';
import { carpetSweepPass } from '../air/swept-wings';
import { settleRecoil } from '../combat/recoil';
import type { Unit } from '../world/entity';
import { isStray } from '../world/entity';
import { followBody } from '../world/grids';
import type { Point } from '../world/records/geometry';
import { field } from '../world/state';
import { keepInsideWorld } from '../world/tiles';
import { chaseTarget } from './chase';
import { civHostTick, hushDeadTalker } from './civilians';
import { correctPosition } from './collision';
import { freezeWhileDeploying, stepDeploying } from './deploying';
import { leaveMarks } from './ground-marks';
import { patrol, startIdleLeg } from './patrol';
import { fleeRadiation } from './radiation-flee';
import { stepSalvos } from './salvo-ripples';
import { leavesTurnEarly } from './special-movers';
import { returnToPost, steer, takeStep } from './steering';
import { watchProgress } from './stuck';
import { stepSubmarine } from './submarines';
import { turnTurrets } from './turrets';
import { stepWildlife } from './wildlife';

/** Updates every unit. The aircraft passes follow, since they need the new positions of all units. */
export function updateUnits(dt: number): void {
  const { entities } = field;
  // A drone that a carrier launches during this loop is added at the end of the list and gets its turn as well.
  for (let i = 0; i < entities.length; i++) {
    const entity = entities[i];
    if (entity.dead || entity.isBuilding) continue;
    takeTurn(entity, dt);
    followBody(entity);
  }
  hushDeadTalker();
  carrierFrame(dt);
  airLoiterPass(dt);
  carpetRunPass();
  carpetSweepPass(dt);
  awacsPass();
  airOpPass(dt);
}

/** The unit's position before its step. All units share this record, which saves memory allocations. */
const start: Point = { x: 0, y: 0 };

/**
 * Updates one unit: first its orders, then its step and the corrections of its position, and finally its turrets,
 * animations and marks.
 */
function takeTurn(unit: Unit, dt: number): void {
  if (unit.state === 'docked' && unit.flight && unit.flight.airfieldHealing > 0) unit.flight.airfieldHealing -= dt;
  if (isInside(unit)) return;
  if (leavesTurnEarly(unit, dt)) return;
  const { def } = unit;

  fleeRadiation(unit);
  serveUnit(unit, def, dt);
  // A jet that had no place to land has run out of fuel and crashed.
  if (unit.dead) return;
  if (unit.targetId !== null && !chaseTarget(unit, def, dt)) return;
  patrol(unit);
  startIdleLeg(unit);

  freezeWhileDeploying(unit);
  steer(unit, def, dt);
  // The walls would push out a unit that has just entered a bunker.
  if (isInside(unit)) return;
  start.x = unit.x;
  start.y = unit.y;
  takeStep(unit, def, dt);
  correctPosition(unit, def, dt, start);
  watchProgress(unit, def, dt, start);

  turnTurrets(unit, def, dt);
  stepDeploying(unit, def, dt);
  settleRecoil(unit, dt);
  stepSalvos(unit, def, dt);
  stepSubmarine(unit, def, dt);
  if (isStray(unit)) {
    if (def.civilian) civHostTick(unit, dt);
    stepWildlife(unit, def, dt);
  }
  leaveMarks(unit, def, dt);

  keepInsideWorld(unit);
  returnToPost(unit, def, dt);
}

/** Whether the unit is in a bunker, transport or hangar, or parked at its base. */
export function isInside(unit: Unit): boolean {
  return unit.state === 'garrisoned' || unit.state === 'docked';
}
