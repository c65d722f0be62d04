import { getAttackRate } from '../combat/attack-rules';
import type { Building } from '../world/entity';
import type { DelayedAction, Missile, MissileLaunch } from '../world/records/strikes';
import { clock } from '../world/state';
import { icLastLaunchers } from './interceptor-networks';

/**
 * Makes the record of anything that flies on its own power; the caller puts it into `field.missiles`. All have the
 * same fields in the same order, whatever they are: hundreds of them are walked in every frame.
 */
export function makeMissile(launch: MissileLaunch): Missile {
  return {
    x: launch.x,
    y: launch.y,
    tx: launch.tx ?? launch.x,
    ty: launch.ty ?? launch.y,
    vx: launch.vx ?? 0,
    vy: launch.vy ?? 0,
    angle: launch.angle ?? 0,
    speed: launch.speed,
    maxSpeed: launch.maxSpeed,
    age: launch.age ?? 0,
    side: launch.side,
    damage: launch.damage,
    aoe: launch.aoe,
    smokeTimer: launch.smokeTimer,
    fxScale: launch.fxScale,
    phase: launch.phase,
    siloMissile: launch.siloMissile,
    siloUpgraded: launch.siloUpgraded,
    siloNuke: launch.siloNuke,
    siloSplitter: launch.siloSplitter,
    splitNuke: launch.splitNuke,
    splitConv: launch.splitConv,
    tacticalMissile: launch.tacticalMissile,
    scudMissile: launch.scudMissile,
    himarsRocket: launch.himarsRocket,
    subMissile: launch.subMissile,
    subTorpedo: launch.subTorpedo,
    navalMissile: launch.navalMissile,
    battleshipMissile: launch.battleshipMissile,
    zeusMissile: launch.zeusMissile,
    destroyerMissile: launch.destroyerMissile,
    destroyerAA: launch.destroyerAA,
    torpedoMissile: launch.torpedoMissile,
    fighterMissile: launch.fighterMissile,
    samMissile: launch.samMissile,
    spiderBlack: launch.spiderBlack,
    infantryRocket: launch.infantryRocket,
    interceptor: launch.interceptor,
    vlsIntercept: launch.vlsIntercept,
    airLaunched: launch.airLaunched,
    a2aLong: launch.a2aLong,
    a2aShort: launch.a2aShort,
    airOnly: launch.airOnly,
    coldLaunch: launch.coldLaunch,
    ignited: launch.ignited,
    attackerId: launch.attackerId,
    attackerType: launch.attackerType,
    sourceId: launch.sourceId,
    targetId: launch.targetId,
    homeAirId: launch.homeAirId,
    torpTargetId: launch.torpTargetId,
    homingTargetId: launch.homingTargetId,
    homingTurn: launch.homingTurn,
    targetMissileRef: launch.targetMissileRef,
    targetEntityRef: launch.targetEntityRef,
    claimKey: launch.claimKey,
    interceptClaims: launch.interceptClaims,
    seeker: launch.seeker,
    flareChance: launch.flareChance,
    airDamage: launch.airDamage,
    shadowKill: launch.shadowKill,
    originX: launch.originX,
    originY: launch.originY,
    maxRange: launch.maxRange,
    maxLife: launch.maxLife,
    torpedoLife: launch.torpedoLife,
    targetAngle: launch.targetAngle,
    splitR2: launch.splitR2,
    p0x: launch.p0x,
    p0y: launch.p0y,
    pcx: launch.pcx,
    pcy: launch.pcy,
    dur: launch.dur,
    launchAngle: launch.launchAngle,
    flight: launch.flight,
    risingLaunch: launch.risingLaunch,
    riseSpeed: launch.riseSpeed,
    riseAccel: launch.riseAccel,
    riseDur: launch.riseDur,
    turnDur: launch.turnDur,
    holdSpeedInTurn: launch.holdSpeedInTurn,
    burnPuffs: launch.burnPuffs,
    cruiseAccel: launch.cruiseAccel,
    smokeEvery: launch.smokeEvery,
    smokeMul: launch.smokeMul,
    turnStart: launch.turnStart,
    turnFrom: launch.turnFrom,
    cruiseStart: launch.cruiseStart,
    smokeSkip: launch.smokeSkip,
    launchFx: launch.launchFx,
    frostT: launch.frostT,
    flareSeenT: launch.flareSeenT,
    chaffSeenT: launch.chaffSeenT,
    flareDecoyed: launch.flareDecoyed,
    lureT: launch.lureT,
    wandering: launch.wandering,
    wanderAge: launch.wanderAge,
    retargetAt: launch.retargetAt,
    cwHit: launch.cwHit,
    sbVisual: launch.sbVisual,
    intSmokeT: undefined,
  };
}

/**
 * Takes something out of a list of what flies, where nothing may be there any more; `near` is where it should stand.
 * The last one takes the free place: these lists have no order.
 */
export function takeOut<T>(list: T[], gone: T, near = -1): void {
  const at = list[near] === gone ? near : list.indexOf(gone);
  if (at < 0) return;
  const last = list.pop()!;
  if (last !== gone) list[at] = last;
}

// ---------------------------------------------------------------- delays in game time

/** In the order in which they were asked for, which is the order in which those due together run. */
let waiting: DelayedAction[] = [];

/** Runs `fn` once after a delay in milliseconds of game time. */
export function missileTimeout(fn: () => void, delay = 0): void {
  waiting.push({ at: clock.gameTime + delay / 1000, fn });
}

/** Runs everything that is due. What that asks for in its turn waits for the next frame at least. */
export function tickMissileTimers(): void {
  if (!waiting.some(isDue)) return;
  const due = waiting.filter(isDue);
  waiting = waiting.filter((action) => !isDue(action));
  for (const action of due) action.fn();
}

function isDue(action: DelayedAction): boolean {
  return action.at <= clock.gameTime;
}

/** Forgets what a match that is over had still in store. */
export function missileTimersReset(): void {
  waiting = [];
  icLastLaunchers.length = 0;
}

// ---------------------------------------------------------------- a Tactical Launcher's queue

/** Strikes queued on a Tactical Launcher. */
export function tlQueueLen(launcher: Building): number {
  return launcher.strikeQueue.length;
}

/** Seconds until a Tactical Launcher has fired its way through its queue. */
export function tlFreeIn(launcher: Building): number {
  return Math.max(0, launcher.attackTimer) + tlQueueLen(launcher) / getAttackRate(launcher);
}

/** Missiles in a Tactical Launcher's rack that no queued strike has claimed. */
export function tlSpare(launcher: Building): number {
  return (launcher.ammo ?? 0) - tlQueueLen(launcher);
}
