import { spread } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import { MOAB_RADIUS } from '../orders/bomb-pattern';
import { isAirTarget, type Unit } from '../world/entity';
import { bearing } from '../world/geometry';
import { missileFxEvent } from '../world/guest-notes';
import { hooks } from '../world/hooks';
import { takeOut } from '../world/lists';
import type { SideKey } from '../world/match-setup';
import { cosmeticRandom } from '../world/random';
import type { ImpactEvent } from '../world/records/guest-records';
import type { Bomb } from '../world/records/strikes';
import { field } from '../world/state';
import { subTorpedoWaterAt } from '../world/tiles';
import { bestPrey } from './anti-air-flight';
import { dealBlast, firerOf } from './blast';
import { burstBomb } from './bomb-bursts';
import { makeMissile } from './missile';
import { laySmoke } from './trails';

/** Fall times in seconds: of an ordinary bomb, of a torpedo, and of a MOAB on its parachute. */
const FALL = 0.42;
const TORPEDO_FALL = 0.4;
const MOAB_FALL = 2;
/** How strongly the parachute slows a MOAB down. */
const MOAB_DRIFT_K = 4.4;

/** How far apart the bombs of a row fall, in px, and how much longer each takes than the one before, in seconds. */
const BOMB_STICK_GAP = 22;
const BOMB_STICK_LAG = 0.07;

/** Seconds between two puffs behind a falling bomb. */
const TRAIL_EVERY = 0.06;

/** Share of the damage that is left at the rim of the blast. */
const RIM_SHARE = 0.35;

// ---------------------------------------------------------------- letting go

/** Drops a bomb; `travel` is its fall time in seconds. */
export function spawnBomb(
  fromX: number,
  fromY: number,
  toX: number,
  toY: number,
  side: SideKey,
  dmg: number,
  aoeR: number,
  attackerId: number | null = null,
  travel = 0,
): void {
  const bomb = release(fromX, fromY, toX, toY, side, dmg, aoeR, travel > 0 ? travel : FALL);
  bomb.attackerId = attackerId;
  soundRelease(fromX, fromY);
}

/**
 * Turns the bomb that an aircraft has just dropped into a row of `n` along its heading. The rearmost bomb lands first.
 */
export function bomberStick(e: Unit, n: number): void {
  const first = field.bombs[field.bombs.length - 1];
  if (!first || first.attackerId !== e.id || n <= 1) return;
  const { tx, ty, travel } = first;
  const gapX = Math.cos(e.facingAngle) * BOMB_STICK_GAP;
  const gapY = Math.sin(e.facingAngle) * BOMB_STICK_GAP;
  const half = (n - 1) / 2;
  first.tx = tx - gapX * half;
  first.ty = ty - gapY * half;
  for (let i = 1; i < n; i++) {
    field.bombs.push({
      ...first,
      tx: tx + gapX * (i - half),
      ty: ty + gapY * (i - half),
      travel: travel + BOMB_STICK_LAG * i,
    });
  }
}

/** Drops a MOAB. */
export function spawnMoab(e: Unit, tx: number, ty: number, dmg = 0): void {
  const { attack, aoeRadius, moab } = e.def;
  const damage = dmg > 0 ? dmg : attack;
  const bomb = release(e.x, e.y, tx, ty, e.side, damage, aoeRadius ?? MOAB_RADIUS, moab?.fall || MOAB_FALL);
  bomb.attackerId = e.id;
  bomb.moab = true;
  soundRelease(e.x, e.y);
}

/** Drops a torpedo that starts hunting once it is in the water. */
export function spawnTorpedoBomb(
  fromX: number,
  fromY: number,
  toX: number,
  toY: number,
  side: SideKey,
  dmg: number,
  aoeR: number,
  sourceId: number | null,
): void {
  const bomb = release(fromX, fromY, toX, toY, side, dmg, aoeR, TORPEDO_FALL);
  bomb.torpedoBomb = true;
  bomb.sourceId = sourceId;
}

function release(
  startX: number,
  startY: number,
  tx: number,
  ty: number,
  side: SideKey,
  dmg: number,
  aoeR: number,
  travel: number,
): Bomb {
  const bomb: Bomb = {
    x: startX,
    y: startY,
    tx,
    ty,
    startX,
    startY,
    side,
    dmg,
    aoeR,
    attackerId: null,
    life: 0,
    travel,
    smokeTimer: 0,
    moab: false,
    torpedoBomb: false,
    sourceId: null,
  };
  field.bombs.push(bomb);
  return bomb;
}

function soundRelease(x: number, y: number): void {
  hooks.playMissileLaunch?.(x, y);
  hooks.recordLaunch?.('L_BOMB', x, y);
}

// ---------------------------------------------------------------- the fall

/** Lets every bomb fall for `dt` seconds and bursts those that land. */
export function updateBombs(dt: number): void {
  const { bombs } = field;
  for (let i = 0; i < bombs.length; ) {
    const bomb = bombs[i];
    fall(bomb, dt);
    if (bomb.life < bomb.travel) {
      i++;
      continue;
    }
    if (bomb.torpedoBomb) enterWater(bomb);
    else bombImpact(bomb);
    takeOut(bombs, bomb, i);
  }
}

function fall(bomb: Bomb, dt: number): void {
  bomb.life += dt;
  const t = Math.min(1, bomb.life / bomb.travel);
  const way = bomb.moab ? moabTrack(t) : t;
  bomb.x = bomb.startX + (bomb.tx - bomb.startX) * way;
  bomb.y = bomb.startY + (bomb.ty - bomb.startY) * way;
  bomb.smokeTimer += dt;
  if (bomb.moab || bomb.smokeTimer < TRAIL_EVERY) return;
  bomb.smokeTimer = 0;
  const puff = laySmoke(bomb.x, bomb.y, 0.5 + 0.3 * cosmeticRandom());
  puff.dx = spread(2);
  puff.dy = -3 - 4 * cosmeticRandom();
}

/**
 * The share of its way over the ground that a MOAB has covered at share `t` of its fall time. The parachute slows it
 * down.
 */
export function moabTrack(t: number): number {
  if (!(t > 0)) return 0;
  return t >= 1 ? 1 : (1 - Math.exp(-MOAB_DRIFT_K * t)) / (1 - Math.exp(-MOAB_DRIFT_K));
}

/**
 * A torpedo that falls on land does nothing. In the water it starts facing its target: if it had to turn first, it
 * could run ashore in narrow waters.
 */
function enterWater(bomb: Bomb): void {
  const { x, y } = bomb;
  if (!subTorpedoWaterAt(x, y)) {
    spawnEffect('smoke', x, y);
    return;
  }
  spawnEffect('splash', x, y);
  const prey = bestPrey(bomb);
  field.missiles.push(
    makeMissile({
      x,
      y,
      angle: prey ? bearing(bomb, prey) : 0,
      damage: bomb.dmg,
      aoe: bomb.aoeR,
      side: bomb.side,
      smokeTimer: 0,
      torpedoMissile: true,
      speed: 60,
      maxSpeed: 120,
      sourceId: bomb.sourceId,
      torpedoLife: 8,
    }),
  );
}

// ---------------------------------------------------------------- the blast

/** What `bombImpact` needs to know of a bomb. */
type BombBlast = Pick<Bomb, 'tx' | 'ty' | 'dmg' | 'aoeR' | 'side'> & Partial<Bomb>;

/** A bomb explodes at its aim point. It never hurts aircraft, not even parked ones. */
export function bombImpact(b: BombBlast): void {
  const { tx: x, ty: y, aoeR: radius, side } = b;
  const event = missileFxEvent(b.moab ? 'moab' : 'bomb', x, y);
  burstBomb(x, y, !!b.moab);
  dealBlast({
    x,
    y,
    radius,
    damage: b.dmg,
    rimShare: RIM_SHARE,
    side,
    attacker: firerOf(b.attackerId, side),
    spares: isAirTarget,
    notes: event && b.moab ? (target) => noteHit(event, target.side) : undefined,
  });
}

/** Sides that a MOAB hurt are shown the blast even if they can't see the place. */
function noteHit(event: ImpactEvent, side: SideKey): void {
  if (side === 'neutral' || event.hit?.includes(side)) return;
  event.hit ??= [];
  event.hit.push(side);
}
