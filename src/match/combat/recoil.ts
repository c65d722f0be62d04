import type { BuildingType } from '../world/buildings';
import type { Entity } from '../world/entity';
import type { UnitType } from '../world/units';

/** Recoil is purely visual. It starts at 1 and falls by this much per second: usually, and for some types. */
const USUALLY = 2.5;
const SETTLES: { readonly [type in UnitType | BuildingType]?: number } = {
  HIMARS: 12,
  SNIPER: 2,
  MEGA_TANK: 3,
  DREADNOUGHT: 3,
  // For a SCUD, `recoil` is the glow of the ignition.
  SCUD: 1 / 1.5,
  ARTILLERY_TOWER: 2,
};

/** The recoil of each single barrel of a Dreadnought falls by this much per second. */
const TUBES_PER_SECOND = 2.2;

/** Lets the recoil of an entity's last shots settle. */
export function settleRecoil(e: Entity, dt: number): void {
  // Guns are nearly always at rest, so this saves the look-up by type.
  if (e.recoil <= 0 && e.recoil2 <= 0 && !e.guns) return;
  const perSecond = SETTLES[e.type] ?? USUALLY;
  if (e.recoil > 0) e.recoil = Math.max(0, e.recoil - perSecond * dt);
  if (e.recoil2 > 0) e.recoil2 = Math.max(0, e.recoil2 - perSecond * dt);
  if (e.guns) for (let i = 0; i < e.guns.length; i++) settleTubes(e.guns[i].tubes, dt);
}

function settleTubes(tubes: number[], dt: number): void {
  for (let i = 0; i < tubes.length; i++) tubes[i] = Math.max(0, tubes[i] - TUBES_PER_SECOND * dt);
}
