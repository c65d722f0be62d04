import { heliNextSide, heliWeaponPoint } from '../../air/air-to-air';
import { bomberStick, spawnBomb, spawnMoab, spawnTorpedoBomb } from '../../strikes/bombs';
import { fireSubTorpedo } from '../../strikes/torpedo';
import type { Aircraft, Entity, Submarine, Unit } from '../../world/entity';
import { bearing, distBetween } from '../../world/geometry';
import { TILE } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import { subTorpedoWaterAt } from '../../world/tiles';
import type { UnitDef } from '../../world/units';

/** Drops a torpedo into the water at `torpedoDropPoint`. */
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

/**
 * Fires the torpedo of a dived submarine. A Zeus has a few torpedoes in its tubes; without any, it waits until the next
 * one is loaded.
 */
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

/** How far below an aircraft its torpedo starts, in px. */
const DROP_OFFSET = 5;

/**
 * The first point on an aircraft's way to its target from which a torpedo can reach the target through water; null when
 * there is none.
 */
export function torpedoDropPoint(e: Readonly<Point>, target: Readonly<Point>): Point | null {
  const steps = Math.max(1, Math.ceil(distBetween(e, target) / (TILE / 2)));
  const dx = (e.x - target.x) / steps;
  const dy = (e.y + DROP_OFFSET - target.y) / steps;
  // Goes from the target toward the aircraft as long as there is water.
  let wet = 0;
  while (wet <= steps && subTorpedoWaterAt(target.x + dx * wet, target.y + dy * wet)) wet++;
  return wet === 0 ? null : { x: target.x + dx * (wet - 1), y: target.y + dy * (wet - 1) };
}
