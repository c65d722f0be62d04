import { prepareFrame } from '../../src/match/step';
import { updateRadiationClouds } from '../../src/match/strikes/fallout';
import { updateMissiles } from '../../src/match/strikes/missile-flight';
import { updateShells } from '../../src/match/strikes/shells';
import { makeUnit, type Unit } from '../../src/match/world/entity';
import { type SideKey, TILE, type TileKind } from '../../src/match/world/match-setup';
import type { Missile } from '../../src/match/world/records/strikes';
import type { UnitType } from '../../src/match/world/units';
import { openField } from '../combat/field';

/** A place in the field, in px. Its x and y differ, so that a test fails when the game mixes them up. */
export const HERE = { x: 32 * TILE, y: 20 * TILE };

const STEP = 1 / 60;

/** An empty field with nothing in the air. */
export function openRange(kind: TileKind): void {
  openField(() => kind);
}

/** A unit `east` and `south` px from `HERE` that survives every hit. */
export function dummy(type: UnitType, side: SideKey, east: number, south = 0): Unit {
  const unit = makeUnit(type, HERE.x + east, HERE.y + south, side);
  unit.hp = unit.maxHp = 1e6;
  return unit;
}

/** Keeps a missile where it is launched. */
export const HANGING: Partial<Missile> = { risingLaunch: true, phase: 'rising', riseDur: 1e6, riseSpeed: 1e-9 };

/** Lets time pass, but only for missiles, shells and fallout. */
export function wait(seconds: number, everyStep?: () => void, step = STEP): void {
  for (let left = Math.round(seconds / step); left > 0; left--) {
    prepareFrame(step, step);
    updateMissiles(step);
    updateShells(step);
    updateRadiationClouds(step);
    everyStep?.();
  }
}
