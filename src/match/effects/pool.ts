import { pending } from '../world/pending';
import type { Effect, EffectKind } from '../world/records/effects';

/** Makes an effect and puts it on the field; null only for a scorch on water. */
export function spawnEffect(
  type: EffectKind,
  x: number,
  y: number,
  tx?: number,
  ty?: number,
  damage?: number,
): Effect | null {
  return pending('spawnEffect', null);
}

/** Used records, for the next effects. */
export const _effectFreeList: Effect[] = [];

/** A record ready to fill, not yet on the field. */
export function _allocEffect(): Effect {
  return pending('_allocEffect', blankEffect());
}

/** Frees up to `maxRemove` effects, sparing at first those no older than `freshAge` seconds. */
export function _trimEffects(maxRemove: number, freshAge: number): void {
  pending('_trimEffects');
}

/** One shape for every record, so that the loops over hundreds of them stay quick. */
function blankEffect(): Effect {
  return {
    type: '',
    x: 0,
    y: 0,
    tx: 0,
    ty: 0,
    damage: 0,
    age: 0,
    maxLife: 0,
    dx: 0,
    dy: 0,
    seed: 0,
    sz: 0,
    vx: 0,
    vy: 0,
    vz: 0,
    sparkTimer: 0,
    smokeTimer: 0,
    smokeTrail: false,
    particles: undefined,
    angle: undefined,
    size: undefined,
    partShape: undefined,
    partW: undefined,
    partH: undefined,
    partColor: undefined,
    spinRate: undefined,
    limbType: undefined,
    limbFlip: undefined,
    rotorLen: undefined,
    rotorBlades: undefined,
    rotorSpin: undefined,
    rotorAngle: undefined,
    chunkType: undefined,
    chunkW: undefined,
    chunkH: undefined,
    acType: undefined,
    acPartId: undefined,
    acGen: undefined,
    acScale: undefined,
    acSplitAt: undefined,
    acShatter: undefined,
    shipType: undefined,
    shipPartId: undefined,
    vehType: undefined,
    turretIdx: undefined,
    vehPartId: undefined,
    partRot: undefined,
    partRest: undefined,
    partHit: undefined,
    partRolls: undefined,
    partHot: undefined,
    partScale: undefined,
    teamColorIdx: undefined,
    gravity: undefined,
    trackLen: undefined,
    trackW: undefined,
    _wet: undefined,
    scorchR: undefined,
    flickerSeed: undefined,
    smokeSize: undefined,
    isEnemy: undefined,
    boosted: undefined,
    fxScale: undefined,
    splatted: undefined,
    goreRot: undefined,
    goreRest: undefined,
    mpAck: undefined,
  };
}
