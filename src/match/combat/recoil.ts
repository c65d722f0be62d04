import type { BuildingType } from '../world/buildings';
import type { Entity } from '../world/entity';
import type { UnitType } from '../world/units';

type RecoilField =
  'himarsRecoil' | 'artyRecoil' | 'tankRecoil' | 'sniperRecoil' | 'recoil1' | 'recoil2' | 'artRecoil' | 'scudBlast';

/** What a shot sets, for the eye alone, and by how much a second it settles. */
const RECOILS: { readonly [type in UnitType | BuildingType]?: { fields: readonly RecoilField[]; perSecond: number } } =
  {
    HIMARS: { fields: ['himarsRecoil'], perSecond: 12 },
    ARTILLERY: { fields: ['artyRecoil'], perSecond: 2.5 },
    TANK: { fields: ['tankRecoil'], perSecond: 2.5 },
    HEAVY_TANK: { fields: ['tankRecoil'], perSecond: 2.5 },
    SNIPER: { fields: ['sniperRecoil'], perSecond: 2 },
    MEGA_TANK: { fields: ['recoil1', 'recoil2'], perSecond: 3 },
    DREADNOUGHT: { fields: ['recoil1', 'recoil2'], perSecond: 3 },
    // The glow of the ignition.
    SCUD: { fields: ['scudBlast'], perSecond: 1 / 1.5 },
    ARTILLERY_TOWER: { fields: ['artRecoil'], perSecond: 2 },
  };

/** The same for each tube of a Dreadnought's turrets. */
const TUBES_PER_SECOND = 2.2;

/** Lets settle what the last shots did to a gun. */
export function settleRecoil(e: Entity, dt: number): void {
  const recoil = RECOILS[e.type];
  if (!recoil) return;
  for (let i = 0; i < recoil.fields.length; i++) {
    const field = recoil.fields[i]!;
    if (e[field] > 0) e[field] = Math.max(0, e[field] - recoil.perSecond * dt);
  }
  if (e.dgB1) settleTubes(e.dgB1, dt);
  if (e.dgB2) settleTubes(e.dgB2, dt);
}

function settleTubes(tubes: number[], dt: number): void {
  for (let i = 0; i < tubes.length; i++) tubes[i] = Math.max(0, tubes[i]! - TUBES_PER_SECOND * dt);
}
