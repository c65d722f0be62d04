import { heliWeaponPoint } from '../../match/air/air-to-air';
import { getAttackRate } from '../../match/combat/reload';
import { moabTrack } from '../../match/strikes/bombs';
import { makeMissile } from '../../match/strikes/missile';
import { ROCKET_PUFFS } from '../../match/strikes/rockets';
import { siloRiseFrost } from '../../match/strikes/silo';
import { siloRiseDist, siloRoundGeo } from '../../match/strikes/silo-round';
import { splitterTrail } from '../../match/strikes/splitter';
import { subTorpedoWake } from '../../match/strikes/torpedo';
import { layPuffs, type Puffs, tickTrail } from '../../match/strikes/trails';
import type { Aircraft } from '../../match/world/entity';
import type { Bomb, Missile, Shell } from '../../match/world/records/strikes';
import { clock, field, frame } from '../../match/world/state';
import { machine } from '../hooks';
import { following } from '../net';
import type { BombRecord, MissileRecord, ShellRecord } from '../wire/projectiles';
import type { SentFlights } from '../wire/snapshot';
import { mpFxDrain } from './event-queue';

/*
 * Between snapshots, a guest moves the projectiles itself. None of them explodes here. Until the host reports what has
 * happened, a bomb or shell that has reached its target waits there, and a missile flies on.
 */

// ---------------------------------------------------------------- what the host tells

/** Replaces all projectiles with those of a snapshot; `ht` is the snapshot's moment on the host's clock. */
export function mpInstallFlights({ missiles = [], bombs = [], shells = [] }: SentFlights, ht: number): void {
  for (const bomb of bombs) if (bomb.torpedoBomb && isNew(bomb)) emptyRack(bomb);
  field.missiles = missiles.map(missileOf);
  field.bombs = bombs.map(bombOf);
  field.shells = shells.map(shellOf);
  following.mpFlightHt = ht;
}

// The next three functions spread the record last: if it comes first, the engine takes twenty times as long.

function missileOf(record: MissileRecord): Missile {
  return makeMissile({ damage: 0, aoe: 0, ...record });
}

function bombOf(record: BombRecord): Bomb {
  return { dmg: 0, aoeR: 0, attackerId: null, sourceId: null, smokeTimer: 0, ...record };
}

function shellOf(record: ShellRecord): Shell {
  return {
    dmg: 0,
    aoeR: 0,
    attackerId: null,
    targetId: undefined,
    noFriendlyFire: undefined,
    cwHit: undefined,
    smokeTimer: 0,
    arcOffset: undefined,
    ...record,
  };
}

// ---------------------------------------------------------------- a Harpoon's racks

function isNew({ startX, startY, tx, ty }: BombRecord): boolean {
  return !field.bombs.some((b) => b.startX === startX && b.startY === startY && b.tx === tx && b.ty === ty);
}

/** A new torpedo was dropped from the nearest loaded rack within this many px. */
const RACK_REACH = 40;
/** A rack that will be loaded again within this many seconds counts as loaded: on the host, it may already be. */
const RACK_SLACK = 1;
const PORT = -1;
const STARBOARD = 1;

/** The host doesn't send which racks are empty, so a guest works out which rack a new torpedo came from. */
function emptyRack({ startX, startY, side }: BombRecord): void {
  let harpoon: Aircraft | null = null;
  let rack = 0;
  let nearestSq = RACK_REACH * RACK_REACH;
  for (const unit of frame.frameAirUnits) {
    if (!unit.def.torpedoDrop || unit.dead || unit.side !== side) continue;
    if (unit.flight.hlEmptyT > clock.gameTime + RACK_SLACK) continue;
    for (const beam of [PORT, STARBOARD] as const) {
      const { x, y } = heliWeaponPoint(unit, beam);
      const dSq = (x - startX) ** 2 + (y - startY) ** 2;
      if (dSq >= nearestSq) continue;
      harpoon = unit;
      rack = beam;
      nearestSq = dSq;
    }
  }
  if (!harpoon) return;
  // The racks take turns, port first. If it was the other rack's turn, the guest has missed a shot and counts it, too.
  const next = harpoon.flight.hlShot % 2 === 0 ? PORT : STARBOARD;
  harpoon.flight.hlShot += next === rack ? 1 : 2;
  harpoon.flight.hlEmptyT = clock.gameTime + 1 / getAttackRate(harpoon);
}

// ---------------------------------------------------------------- the flight

/** While the field has more effects than this, projectiles leave no trails. */
const MOST_EFFECTS = 1000;

/** When the shown moment jumps, as after a pause, projectiles move on by at most this many seconds. */
const LONGEST_STEP = 0.1;

/** Brings a guest's projectiles to the moment that is shown. */
export function mpAdvanceProjectiles(): void {
  mpFxDrain(machine.now());
  const dt = Math.max(0, Math.min(LONGEST_STEP, (following.mpRenderHt - following.mpFlightHt) / 1000));
  following.mpFlightHt = Math.max(following.mpFlightHt, following.mpRenderHt);
  for (const missile of field.missiles) {
    missile.x += missile.vx * dt;
    missile.y += missile.vy * dt;
    missile.age += dt;
    if (field.effects.length < MOST_EFFECTS) leaveTrail(missile, dt);
  }
  for (const shell of field.shells) fall(shell, dt);
  for (const bomb of field.bombs) fall(bomb, dt);
}

/** Moves a bomb or shell so that it reaches its target when its flight time is over. */
function fall(thrown: Shell | Bomb, dt: number): void {
  const { life, travel, tx, ty } = thrown;
  if (life >= travel) return;
  thrown.life = Math.min(travel, life + dt);
  const way = 'moab' in thrown && thrown.moab ? moabTrack : evenly;
  const behind = way(life / travel);
  const share = (way(thrown.life / travel) - behind) / (1 - behind);
  thrown.x += (tx - thrown.x) * share;
  thrown.y += (ty - thrown.y) * share;
}

function evenly(t: number): number {
  return t;
}

// ---------------------------------------------------------------- trails

interface Smoke extends Puffs {
  /** Seconds between puffs, and how many appear at once. */
  every: number;
  count: number;
}

const LARGE_PUFFS: Puffs = { across: 8, down: 8, life: 1.5, moreLife: 1, drift: 10, fall: 6, moreFall: 8 };

const ROCKET: Smoke = { every: 0.06, count: 1, ...ROCKET_PUFFS };
const MISSILE: Smoke = { every: 0.04, count: 1, ...ROCKET_PUFFS };
const STRATEGIC: Smoke = { every: 0.025, count: 2, ...LARGE_PUFFS };
const NUCLEAR: Smoke = { every: 0.025, count: 3, ...LARGE_PUFFS, across: 12, down: 12 };

function smokeOf(m: Missile): Smoke {
  if (m.siloNuke) return NUCLEAR;
  if (m.siloMissile || m.scudMissile || m.subMissile) return STRATEGIC;
  return m.infantryRocket ? ROCKET : MISSILE;
}

function leaveTrail(m: Missile, dt: number): void {
  if (m.subTorpedo) subTorpedoWake(m, dt, true);
  else if (m.phase === 'split') splitterTrail(m, dt, true);
  else smoke(m, dt);
}

function smoke(m: Missile, dt: number): void {
  const look = smokeOf(m);
  const isRising = m.siloMissile && m.phase === 'rising';
  if (isRising) siloRiseFrost(m, dt);
  if (tickTrail(m, look.every, dt, true)) layPuffs(look.count, m.x, isRising ? mouthOf(m) : m.y, look);
}

/** The `y` of the smoke while a missile rises from its silo: a little below the edge of the silo's mouth. */
function mouthOf(m: Missile): number {
  return m.y + siloRiseDist(m) - siloRoundGeo(m).nose + 6;
}
