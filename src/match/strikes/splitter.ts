import { spawnSome } from '../effects/bursts';
import { spread } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import { triggerScreenShake } from '../effects/screen-response';
import { missileFxEvent } from '../world/guest-notes';
import { hooks } from '../world/hooks';
import { cosmeticRandom } from '../world/random';
import type { Effect } from '../world/records/effects';
import type { Point } from '../world/records/geometry';
import type { Missile } from '../world/records/strikes';
import { field } from '../world/state';
import { makeMissile } from './missile';
import { layEffect, laySmoke, tickTrail } from './trails';

/**
 * The silo missile that splits in flight: when it splits, and the number, strength and speed of its warheads. Distances
 * are in px.
 */
export const SPLITTER = {
  /** The share of the way after which it splits. */
  splitAt: 0.7,
  nukes: 3,
  nukeDamage: 600,
  nukeAoe: 240,
  nukeFx: 0.6,
  nukeRing: 130,
  convs: 6,
  convDamage: 220,
  convAoe: 90,
  convFx: 1.25,
  convRing: 250,
  nukeSpeed: 470,
  convSpeed: 560,
  minFlight: 0.7,
  /** The chance that it still splits when it is shot down. */
  hitSplitChance: 0.6,
} as const;

/* The silo's greatest missile opens in the air, and its nine warheads come down around the aim. */

/** Adds the missile's warheads to `field.missiles`. The caller removes the missile itself. */
export function splitterSplit(bus: Missile): void {
  const { x, y, tx, ty } = bus;
  // A missile that is shot down on its way up doesn't yet point at its aim.
  const heading = bus.phase === 'cruising' ? bus.angle : Math.atan2(ty - y, tx - x);
  splitterAimPoints(heading, tx, ty).forEach((aim, i) => {
    field.missiles.push(warhead(bus, aim.x, aim.y, aim.nuke, i));
  });
  splitterSplitFx(x, y, heading);
  missileFxEvent('split', x, y, { a: Math.round(heading * 100) / 100 });
}

/**
 * How far to the side the control point of a warhead's curve lies, as a share of the distance to the aim. The warhead
 * itself swings out half as far.
 */
const NUKE_BEND = 0.06;
const CONV_BEND = 0.12;

/** Warheads next to each other swing out to different sides. */
function warhead(bus: Missile, tx: number, ty: number, isNuke: boolean, i: number): Missile {
  const { x, y } = bus;
  const dx = tx - x;
  const dy = ty - y;
  const way = Math.hypot(dx, dy) || 1;
  const bend = (isNuke ? NUKE_BEND : CONV_BEND) * (i % 2 === 0 ? -1 : 1);
  const cx = (x + tx) / 2 - dy * bend;
  const cy = (y + ty) / 2 + dx * bend;
  const seconds = Math.max(SPLITTER.minFlight, way / (isNuke ? SPLITTER.nukeSpeed : SPLITTER.convSpeed));
  const vx = (2 * (cx - x)) / seconds;
  const vy = (2 * (cy - y)) / seconds;
  return makeMissile({
    x,
    y,
    tx,
    ty,
    vx,
    vy,
    angle: Math.atan2(vy, vx),
    damage: isNuke ? SPLITTER.nukeDamage : SPLITTER.convDamage,
    aoe: isNuke ? SPLITTER.nukeAoe : SPLITTER.convAoe,
    fxScale: isNuke ? SPLITTER.nukeFx : SPLITTER.convFx,
    side: bus.side,
    smokeTimer: 0.03 * cosmeticRandom(),
    siloMissile: true,
    splitNuke: isNuke || undefined,
    splitConv: !isNuke || undefined,
    phase: 'split',
    p0x: x,
    p0y: y,
    pcx: cx,
    pcy: cy,
    dur: seconds,
    attackerId: bus.attackerId,
  });
}

// ---------------------------------------------------------------- the warheads' flight

/**
 * One step of a warhead along its curve. Its age decides where it is, and nothing steers it. True when it has arrived.
 */
export function splitterFly(m: Missile, dt: number, onScreen: boolean): boolean {
  const { tx, ty, p0x = m.x, p0y = m.y, pcx = tx, pcy = ty, dur = SPLITTER.minFlight } = m;
  const u = Math.min(1, m.age / dur);
  const v = 1 - u;
  m.x = v * v * p0x + 2 * u * v * pcx + u * u * tx;
  m.y = v * v * p0y + 2 * u * v * pcy + u * u * ty;
  // Here, the velocity only sets the angle. But a guest moves the warhead by it until the host's next message.
  m.vx = (2 * (v * (pcx - p0x) + u * (tx - pcx))) / dur;
  m.vy = (2 * (v * (pcy - p0y) + u * (ty - pcy))) / dur;
  if (m.vx !== 0 || m.vy !== 0) m.angle = Math.atan2(m.vy, m.vx);
  splitterTrail(m, dt, onScreen);
  return u === 1;
}

/** Seconds from puff to puff, how far behind the warhead they lie, how long they last, and their size. */
const NUKE_TRAIL = { every: 0.03, behind: 11, life: 1.6, size: 1 };
const CONV_TRAIL = { every: 0.05, behind: 8, life: 1, size: 0.6 };

/** The trail of a warhead for one step. */
export function splitterTrail(m: Missile, dt: number, onScreen: boolean): void {
  const { every, behind, life, size } = m.splitNuke ? NUKE_TRAIL : CONV_TRAIL;
  if (!tickTrail(m, every, dt, onScreen)) return;
  const x = m.x - behind * Math.cos(m.angle) + spread(2);
  const y = m.y - behind * Math.sin(m.angle) + spread(2);
  const puff = laySmoke(x, y, life + 0.6 * cosmeticRandom());
  puff.dx = spread(3);
  puff.dy = -4 - 5 * cosmeticRandom();
  if (size !== 1) puff.fxScale = size;
}

// ---------------------------------------------------------------- what is seen of it opening

/** What is seen and heard of the missile opening: the flash, the two halves of its nose cover and the empty hull. */
export function splitterSplitFx(x: number, y: number, angle: number): void {
  const c = Math.cos(angle);
  const s = Math.sin(angle);
  layEffect('mirvsplit', x, y, 1.1).angle = angle;
  for (const side of [-1, 1]) {
    const kick = side * (90 + 40 * cosmeticRandom());
    const half = dropPart(x + 14 * c - 6 * s * side, y + 14 * s + 6 * c * side, 13, 4, '#dfe3e8', 1.6);
    if (half) Object.assign(half, { vx: 180 * c - s * kick, vy: 180 * s + c * kick, vz: 30 + 20 * cosmeticRandom() });
  }
  const hull = dropPart(x - 10 * c, y - 10 * s, 18, 7, '#30353c', 1.8);
  if (hull) Object.assign(hull, { vx: 140 * c, vy: 140 * s, vz: 8 });
  spawnSome(6, 'spark', x, y, 8);
  spawnEffect('smoke', x, y);
  triggerScreenShake(6, 0.35, x, y);
  hooks.playExplosion?.(x, y, false);
}

/** How high over the ground the missile opens, in px. */
const SPLIT_HEIGHT = 14;

function dropPart(x: number, y: number, w: number, h: number, colour: string, life: number): Effect | null {
  const part = spawnEffect('partdebris', x, y);
  if (!part) return null;
  part.sz = SPLIT_HEIGHT;
  part.partW = w;
  part.partH = h;
  part.partColor = colour;
  part.maxLife = life;
  return part;
}

/** Where the warheads of a splitting missile come down: the nuclear ones in an inner ring, the others around them. */
export function splitterAimPoints(heading: number, tx: number, ty: number): (Point & { nuke: boolean })[] {
  const { nukes, nukeRing, convs, convRing } = SPLITTER;
  return [
    ...ring(nukes, nukeRing, heading).map((point) => ({ nuke: true, ...point })),
    ...ring(convs, convRing, heading + Math.PI / convs).map((point) => ({ nuke: false, ...point })),
  ];

  function ring(count: number, radius: number, start: number): Point[] {
    return Array.from({ length: count }, (_, i) => {
      const angle = start + (i * 2 * Math.PI) / count;
      return { x: tx + Math.cos(angle) * radius, y: ty + Math.sin(angle) * radius };
    });
  }
}
