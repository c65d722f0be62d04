import { BDEF, type BuildingType, buildingMaxAmmo } from '../../src/match/world/buildings';
import type { Fields } from '../../src/match/world/fields';
import { TECH_RESEARCH } from '../../src/match/world/research';
import { UDEF, type UnitType } from '../../src/match/world/units';

/** The fields in which an entity differs from a fresh one. */
export type Look = Fields;

const RESEARCH = Object.keys(TECH_RESEARCH)[0] as keyof typeof TECH_RESEARCH;

/** What a building looks like in each state, by the state's name. */
export function buildingLooks(type: BuildingType): Record<string, Look> {
  const { hp, buildTime, needsPower } = BDEF[type];
  const looks: Record<string, Look> = {};
  for (const share of [0.25, 0.5, 0.75]) {
    const health = hp * (0.1 + 0.9 * share);
    looks[`built to ${share * 100} %`] = {
      constructing: true,
      constructProgress: buildTime * share,
      powered: false,
      hp: health,
    };
  }
  looks['complete'] = {};
  looks['at work'] = busyBuilding(type);
  looks['damaged'] = { hp: hp * 0.5 };
  looks['heavily damaged'] = { hp: hp * 0.2 };
  looks['under repair'] = { hp: hp * 0.6, repairing: true };
  if (needsPower) looks['without power'] = { powered: false };
  looks['destroyed'] = { dead: true, hp: 0 };
  return looks;
}

/** A building at work: it has just fired, its doors are open, and it trains, rearms and researches if it can. */
function busyBuilding(type: BuildingType): Look {
  const { attackRate, canTrain, garrisonCap, ammoReloadTime = 0, paidAmmo } = BDEF[type];
  const ammo = buildingMaxAmmo({ type, upgradeLevel: 1 });
  return {
    lastAttackAngle: 0.5,
    recoil: 1,
    doorOpen: 1,
    doorOpenTimer: 1,
    ...(attackRate && { attackTimer: 1 / attackRate }),
    ...(canTrain?.length && { trainQueue: [canTrain[0]], trainTimer: 1 }),
    ...(garrisonCap && { garrisoned: [1, 2] }),
    ...(ammo && { ammo: Math.ceil(ammo / 2), ammoReloadTimer: ammoReloadTime / 2 }),
    ...(paidAmmo && { ammoQueue: 2 }),
    ...(type === 'TECH_CENTER' && { researchKey: RESEARCH, researchTimer: 5 }),
  };
}

/** How far a moving unit goes in one step of the match, in world pixels: a brisk walk. */
const STEP = 1;

/** What a unit with this heading looks like in each stance, by the stance's name. */
export function unitLooks(type: UnitType, heading: number): Record<string, Look> {
  const { attackRate, deployable, mobileRadar, subDive } = UDEF[type];
  const aim = { facingAngle: heading, turretAngle: heading, turretAngle2: heading };
  const looks: Record<string, Look> = {
    standing: aim,
    moving: { ...aim, state: 'moving', vx: STEP * Math.cos(heading), vy: STEP * Math.sin(heading) },
  };
  if (attackRate > 0) {
    looks['firing'] = {
      ...aim,
      state: 'attacking',
      targetId: 1,
      attackTimer: 1 / attackRate,
      recoil: 1,
      recoil2: 1,
      prismCharge: 1,
      prismCharging: true,
    };
  }
  if (deployable || mobileRadar) {
    looks['deployed'] = { ...aim, deployed: true, deployProgress: 1 };
  }
  if (subDive) looks['dived'] = { ...aim, subSurfaced: false, subDiveProgress: 0 };
  return looks;
}
