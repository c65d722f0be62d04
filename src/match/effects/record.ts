/*
 * Makes effect records and returns used ones to their starting values, so that a record can serve
 * again without a new allocation. Both functions cover the same fields with the same defaults,
 * apart from `particles`, which a reset leaves alone. A field added to one must be added to the
 * other: the compiler doesn't notice an assignment missing from the reset, and the old value would
 * then pass to the record's next use.
 */
import type { Effect } from '../world/records/effects';

/** One shape for every record, so that the loops over hundreds of them stay quick. */
export function blankEffect(): Effect {
  // The unset fields are listed too, because a property first added later would give that record a
  // different shape from the rest.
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
    wet: undefined,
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

/**
 * Resets a used record. Only `particles` stay, because nothing but a new spark reads them. The fields are written out
 * one by one, because a loop is ten times slower and a large battle resets hundreds of records in one frame.
 */
export function resetEffect(effect: Effect): void {
  // The record is changed in place, so whoever still holds it sees it go blank.
  effect.type = '';
  effect.x = 0;
  effect.y = 0;
  effect.tx = 0;
  effect.ty = 0;
  effect.damage = 0;
  // Age and life both become 0, and `leaveLying` ends an effect by making these two equal. The
  // next use therefore needs a life of its own, as when `spawnSplash` sets 0.7 for a medium
  // splash.
  effect.age = 0;
  effect.maxLife = 0;
  effect.dx = 0;
  effect.dy = 0;
  effect.seed = 0;
  effect.sz = 0;
  effect.vx = 0;
  effect.vy = 0;
  effect.vz = 0;
  effect.sparkTimer = 0;
  effect.smokeTimer = 0;
  effect.smokeTrail = false;
  // Assigning `undefined` keeps the property in place, whereas `delete` would change the record's
  // shape. It also keeps "not set" distinct from a real 0.
  effect.angle = undefined;
  effect.size = undefined;
  effect.partShape = undefined;
  effect.partW = undefined;
  effect.partH = undefined;
  effect.partColor = undefined;
  // A piece that went through `leaveLying` has 0 here, not the `undefined` of a fresh record.
  effect.spinRate = undefined;
  effect.limbType = undefined;
  effect.limbFlip = undefined;
  effect.rotorLen = undefined;
  effect.rotorBlades = undefined;
  effect.rotorSpin = undefined;
  effect.rotorAngle = undefined;
  effect.chunkType = undefined;
  effect.chunkW = undefined;
  effect.chunkH = undefined;
  effect.acType = undefined;
  effect.acPartId = undefined;
  effect.acGen = undefined;
  effect.acScale = undefined;
  effect.acSplitAt = undefined;
  effect.acShatter = undefined;
  effect.shipType = undefined;
  effect.shipPartId = undefined;
  effect.vehType = undefined;
  effect.turretIdx = undefined;
  effect.vehPartId = undefined;
  effect.partRot = undefined;
  effect.partRest = undefined;
  effect.partHit = undefined;
  effect.partRolls = undefined;
  effect.partHot = undefined;
  effect.partScale = undefined;
  effect.teamColorIdx = undefined;
  effect.gravity = undefined;
  effect.trackLen = undefined;
  effect.trackW = undefined;
  effect.wet = undefined;
  effect.scorchR = undefined;
  effect.flickerSeed = undefined;
  effect.smokeSize = undefined;
  effect.isEnemy = undefined;
  effect.boosted = undefined;
  effect.fxScale = undefined;
  effect.splatted = undefined;
  effect.goreRot = undefined;
  effect.goreRest = undefined;
  effect.mpAck = undefined;
}
