import { heliNextSide, heliWeaponPoint } from '../../air/air-to-air';
import { bomberStick, spawnBomb, spawnMoab, spawnTorpedoBomb } from '../../strikes/bombs';
import { fireSubTorpedo } from '../../strikes/torpedo';
import type { Aircraft, Entity, Submarine, Unit } from '../../world/entity';
import { bearing, distBetween } from '../../world/geometry';
import { TILE } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import { subTorpedoWaterAt } from '../../world/tiles';
import type { UnitDef } from '../../world/units';

/** The torpedo goes into the nearest water on the way to the target. */
export function dropTorpedo(unit: Aircraft, target: Entity, damage: number, def: Readonly<UnitDef>): void {
  const water = torpedoDropPoint(unit, target);
  if (!water) return;
  const rack = heliWeaponPoint(unit, heliNextSide(unit));
  spawnTorpedoBomb(rack.x, rack.y, water.x, water.y, unit.side, damage, def.aoeRadius ?? 0, unit.id);
}

export function dropBombs(unit: Unit, at: Readonly<Point>, damage: number, def: Readonly<UnitDef>): void {
  if (def.moab) {
    spawnMoab(unit, at.x, at.y, damage);
    return;
  }
  spawnBomb(unit.x, unit.y, at.x, at.y, unit.side, damage, def.aoeRadius ?? 0, unit.id);
  if (def.bombStick && def.bombStick > 1) bomberStick(unit, def.bombStick);
}

/** A dived boat. A Zeus has a few torpedoes in its tubes and waits for the next once they are gone. */
export function fireTorpedo(unit: Submarine, target: Entity, damage: number, def: Readonly<UnitDef>): void {
  if (unit.subSurfaced) return;
  unit.facingAngle = bearing(unit, target);
  if (def.torpMag) {
    const loaded = unit.submarine.torpLoaded ?? def.torpMag;
    if (loaded <= 0) return;
    unit.submarine.torpLoaded = loaded - 1;
  }
  fireSubTorpedo(unit, target, damage);
}

/** How far below an aircraft its torpedo is let go, in px. */
const DROP_OFFSET = 5;

/** Where an aircraft's torpedo enters the water from which nothing parts it from its target; null when that is nowhere. */
export function torpedoDropPoint(e: Readonly<Point>, target: Readonly<Point>): Point | null {
  const below = { x: e.x, y: e.y + DROP_OFFSET };
  const steps = Math.max(1, Math.ceil(distBetween(e, target) / (TILE / 2)));
  let entry: Point | null = null;
  for (let i = steps; i >= 0; i--) {
    const x = below.x + ((target.x - below.x) * i) / steps;
    const y = below.y + ((target.y - below.y) * i) / steps;
    if (!subTorpedoWaterAt(x, y)) break;
    entry = { x, y };
  }
  return entry;
}
