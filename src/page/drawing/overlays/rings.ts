import { turretRangePx } from '../../../match/combat/attack-rules';
import { tacticalRangePx } from '../../../match/strikes/tactical-launcher';
import { type BuildingDef, UPGRADE_DATA } from '../../../match/world/buildings';
import { isBoxInView, isInView } from '../../../match/world/camera';
import type { Building } from '../../../match/world/entity';
import { TILE } from '../../../match/world/match-setup';
import { perMatch } from '../../../match/world/per-match';
import { researchRangeMult } from '../../../match/world/research';
import { clock, view } from '../../../match/world/state';
import { surface } from '../surface';
import { keepToMap } from '../terrain/fog';
import type { RingCircle, RingGroups, RingStyle, Surface2D } from '../types';
import { mergedRingPath, type RingArc, ringFillet } from './ring-outline';

/*
 * Rings of one kind are drawn as one figure: the outline of the area that they cover together, filled and stroked once.
 * Otherwise, a selected group would show many crossing dashes and a colour that grows darker with every member.
 */

export type RingStyleName =
  'attack' | 'radar' | 'missile' | 'shield' | 'air' | 'link' | 'unitAttack' | 'aimMissile' | 'aimTactical' | 'select';

// biome-ignore format: a table
export const RING_STYLES: Record<RingStyleName, RingStyle> = {
  attack: { fill: '#ff4444', stroke: '#ff6644', fillA: 0.13, strokeA: 0.5, lw: 1, dash: [4, 4], mod: 8 },
  radar: { fill: '#44ddff', stroke: '#44ccff', fillA: 0.1, strokeA: 0.5, lw: 1, dash: [6, 4], mod: 10 },
  missile: { fill: '#ff8800', stroke: '#ffaa44', fillA: 0.08, strokeA: 0.75, lw: 2, dash: [8, 4], mod: 10 },
  shield: { fill: '#44ffaa', stroke: '#44ffaa', fillA: 0.1, strokeA: 0.5, lw: 1, dash: [6, 4], mod: 10 },
  air: { fill: '#ffdd66', stroke: '#ffdd66', fillA: 0, strokeA: 0.8, lw: 1.5, dash: [2, 4], mod: 6 },
  link: { fill: '#ffffff', stroke: '#ffffff', fillA: 0, strokeA: 0.2, lw: 1, dash: [1, 5], mod: 6 },
  unitAttack: { fill: '#ff4444', stroke: '#ff6644', fillA: 0.18, strokeA: 0.55, lw: 1, dash: [4, 4], mod: 8 },
  aimMissile: { fill: '#ff7800', stroke: '#ff7800', fillA: 0.06, strokeA: 0.7, lw: 2.5, dash: [8, 4], mod: 0 },
  aimTactical: { fill: '#50c8ff', stroke: '#50c8ff', fillA: 0.05, strokeA: 0.65, lw: 2, dash: [6, 4], mod: 0 },
  select: { fill: '#44aaff', stroke: '#44aaff', fillA: 0, strokeA: 1, lw: 1.5, dash: [3, 3], mod: 8, rate: 8 },
};

/** Queues a ring if any part of the area inside it is in view. */
export function pushRing(
  groups: RingGroups,
  style: RingStyleName,
  type: string,
  bx: number,
  by: number,
  r: number,
): void {
  if (!(r > 0) || !isInView(bx + view.camX, by + view.camY, r)) return;
  const key = `${style}:${type}`;
  let group = groups[key];
  if (!group) groups[key] = group = { style, circles: [] };
  group.circles.push([bx, by, r]);
}

/** Default reach of Radar and Missile Shield, in tiles. */
const PLAIN_RADAR = 8;
const PLAIN_SHIELD = 20;
/** Launchers with at least this reach, in tiles, get no ring: they cover most of a normal map. */
const EVERYWHERE = 100;

/** The range ring of a building, or null. */
export function ringFor(e: Building, bdef: BuildingDef): { style: RingStyleName; r: number } | null {
  const upgrades = UPGRADE_DATA[e.type];
  const level = (e.upgradeLevel || 1) - 1;
  const tiles = upgrades?.range?.[level] ?? bdef.range;
  if (bdef.attack && !bdef.manualOnly) return { style: 'attack', r: turretRangePx(e) };
  if (bdef.radarBonus) {
    const revealed = (upgrades?.radarRange?.[level] ?? PLAIN_RADAR) * researchRangeMult(e.side, 'radarRange');
    return { style: 'radar', r: Math.round(revealed) * TILE };
  }
  if (bdef.manualOnly && tiles !== undefined && tiles < EVERYWHERE) {
    return { style: 'missile', r: bdef.launcher === 'tactical' ? tacticalRangePx(e) : tiles * TILE };
  }
  if (bdef.missileShield) return { style: 'shield', r: (upgrades?.range?.[level] ?? PLAIN_SHIELD) * TILE };
  return null;
}

// ---------------------------------------------------------------- drawing

/** Groups with more rings than this aren't merged: the time for merging grows with the square of their number. */
const RING_MERGE_MAX = 64;

/** Speed of the moving dashes, px/s, unless their style has a `rate`. */
const MARCH = 30;

const SOLID: number[] = [];

/** Draws circles as one merged outline, which is cached under `key`. */
export function drawMergedRings(st: RingStyle, circles: RingCircle[], key = ''): void {
  if (circles.length === 0 || isOffView(circles)) return;
  const { ctx } = surface;
  ctx.beginPath();
  traceMerged(ctx, circles, key);
  if (st.fillA > 0) fillRings(ctx, st);
  strokeRings(ctx, st);
}

/**
 * Draws groups of rings, each with an outline of its own. The area that rings of one style cover is filled only once:
 * otherwise, the colours of an army of many types would add up and hide the ground.
 */
export function drawRingGroups(groups: RingGroups): void {
  const { ctx } = surface;
  const keys = Object.keys(groups).filter((key) => !isOffView(groups[key].circles));
  if (keys.length === 0) return;
  ctx.save();
  keepToMap(ctx);
  for (const style of new Set(keys.map((key) => groups[key].style as RingStyleName))) {
    if (RING_STYLES[style].fillA === 0) continue;
    ctx.beginPath();
    for (const key of keys) if (groups[key].style === style) traceMerged(ctx, groups[key].circles, key);
    fillRings(ctx, RING_STYLES[style]);
  }
  ctx.restore();
  for (const key of keys) {
    ctx.beginPath();
    traceMerged(ctx, groups[key].circles, key);
    strokeRings(ctx, RING_STYLES[groups[key].style as RingStyleName]);
  }
}

function traceMerged(ctx: Surface2D, circles: readonly RingCircle[], key: string): void {
  const merges = circles.length > 1 && circles.length <= RING_MERGE_MAX;
  const outline = merges ? outlineOf(circles, key) : null;
  if (outline?.loops) traceLoops(ctx, outline.loops, outline.dx, outline.dy);
  else traceCircles(ctx, circles);
}

function fillRings(ctx: Surface2D, st: RingStyle): void {
  ctx.globalAlpha = st.fillA;
  ctx.fillStyle = st.fill;
  ctx.fill();
  ctx.globalAlpha = 1;
}

function strokeRings(ctx: Surface2D, st: RingStyle): void {
  ctx.globalAlpha = st.strokeA;
  ctx.strokeStyle = st.stroke;
  ctx.lineWidth = st.lw;
  ctx.lineCap = 'butt';
  ctx.setLineDash(st.dash);
  const marched = st.rate ? Math.floor(clock.animTick * st.rate) : clock.animTick * MARCH;
  ctx.lineDashOffset = st.mod ? -(marched % st.mod) : 0;
  ctx.stroke();
  ctx.setLineDash(SOLID);
  ctx.globalAlpha = 1;
}

/**
 * Whether all circles are out of view. Single circles out of view are still drawn, because the cached outline is that
 * of the whole group.
 */
function isOffView(circles: readonly RingCircle[]): boolean {
  let left = Number.POSITIVE_INFINITY;
  let top = Number.POSITIVE_INFINITY;
  let right = Number.NEGATIVE_INFINITY;
  let bottom = Number.NEGATIVE_INFINITY;
  for (let i = 0; i < circles.length; i++) {
    const [x, y, r] = circles[i];
    left = Math.min(left, x - r);
    right = Math.max(right, x + r);
    top = Math.min(top, y - r);
    bottom = Math.max(bottom, y + r);
  }
  const { camX, camY } = view;
  return !isBoxInView(left + camX, top + camY, right + camX, bottom + camY);
}

function traceLoops(ctx: Surface2D, loops: readonly RingArc[][], dx: number, dy: number): void {
  for (const loop of loops) {
    const { cx, cy, r, a0 } = loop[0];
    ctx.moveTo(cx + dx + r * Math.cos(a0), cy + dy + r * Math.sin(a0));
    for (const arc of loop) ctx.arc(arc.cx + dx, arc.cy + dy, arc.r, arc.a0, arc.a1, arc.ccw);
  }
}

function traceCircles(ctx: Surface2D, circles: readonly RingCircle[]): void {
  for (let i = 0; i < circles.length; i++) {
    const [x, y, r] = circles[i];
    ctx.moveTo(x + r, y);
    ctx.arc(x, y, r, 0, 2 * Math.PI);
  }
}

// ---------------------------------------------------------------- kept outlines

interface RingOutline {
  /** The circles that it was built from: x0, y0, r0, x1 … */
  flat: number[];
  /** Null when no outline could be closed: then the circles are drawn one by one. */
  loops: RingArc[][] | null;
  /** How far the circles have moved since the outline was built, px. */
  dx: number;
  dy: number;
}

const RING_CACHE_TOL = 1e-9;

/** Outlines by group key. An army that stands still keeps its outline, even while the camera moves. */
const outlines = perMatch(() => ({ ringPathCache: new Map<string, RingOutline>() }));

function outlineOf(circles: readonly RingCircle[], key: string): RingOutline {
  return ringCacheGet(circles, key) ?? ringCachePut(circles, mergedRingPath(circles, ringFillet), key);
}

function ringCacheGet(circles: readonly RingCircle[], key: string): RingOutline | null {
  const kept = outlines.ringPathCache.get(key);
  if (!kept || kept.flat.length !== circles.length * 3) return null;
  const { flat } = kept;
  const dx = circles[0][0] - flat[0];
  const dy = circles[0][1] - flat[1];
  if (!Number.isFinite(dx) || !Number.isFinite(dy)) return null;
  for (let i = 0; i < circles.length; i++) {
    const [x, y, r] = circles[i];
    const at = i * 3;
    if (r !== flat[at + 2]) return null;
    if (Math.abs(x - flat[at] - dx) > RING_CACHE_TOL || Math.abs(y - flat[at + 1] - dy) > RING_CACHE_TOL) return null;
  }
  kept.dx = dx;
  kept.dy = dy;
  return kept;
}

function ringCachePut(circles: readonly RingCircle[], loops: RingArc[][] | null, key: string): RingOutline {
  const outline = { flat: circles.flat(), loops, dx: 0, dy: 0 };
  outlines.ringPathCache.set(key, outline);
  return outline;
}
