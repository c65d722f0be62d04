import { carpetParallelOffset, carpetRunGeom } from '../../../air/carpet-runs';
import type { BuildingType } from '../../../world/buildings';
import type { Building, Entity } from '../../../world/entity';
import type { Point } from '../../../world/records/geometry';
import type { UnitDef } from '../../../world/units';
import { rangeOf } from './doctrine';

/*
 * Finds the best strip for carpet bombing. Strips across the best buildings are tried in several directions. The value
 * of a strip is what its bombs would destroy, minus the danger from anti-air that would see the bombers.
 */

/** The bombers of one strike, and what their bombs do. */
export interface CarpetHit {
  /** Damage of one bomb, and the radius of its blast in pixels. */
  dmg: number;
  aoe: number;
  /** How many bombers fly, and whether all of them fly the same strip (`stack`) or parallel strips. */
  n: number;
  stack: boolean;
  /** The share of an anti-air site's danger that remains, because flares lure missiles away; null means all of it. */
  aaK: ((site: Entity) => number) | null;
}

export interface StripPick {
  cx: number;
  cy: number;
  /** The heading, in radians. */
  ang: number;
  v: number;
  /** The building at the centre of the strip. */
  id: number;
  type: BuildingType;
  stack: boolean;
}

type CarpetBlock = NonNullable<UnitDef['carpetBomb']>;
type Score = (building: Building) => number;

/** What is the same for all strips that are tried. */
interface StripSearch {
  /** All enemy anti-air that is known. */
  aa: readonly Entity[];
  score: Score;
  /** Where the bombers come from. */
  home: Readonly<Point>;
  cb: CarpetBlock;
  /** The size of a tile, in pixels. */
  tile: number;
  /** How far away anti-air sees a stealth bomber, in pixels; 0 for other bombers, which it sees at its full range. */
  seePx: number;
}

/** How many buildings are tried as the centre, and in how many directions over half a turn. */
const AI_B120_CANDIDATES = 40;
const AI_B120_ANGLES = 8;
/** Each anti-air site that can see the bombers on their way lowers a strip's value by this much. */
const AI_B120_AA_PENALTY = 6;
/** Bombers fly only for a strip of at least this value: about one derrick. */
const AI_B120_MIN_VALUE = 10;

/** The best strip, or null if none is worth a flight; `out` gets the best strip in any case. */
export function aiB120Pick(
  blds: readonly Building[],
  search: Readonly<StripSearch>,
  hit: Readonly<CarpetHit>,
  out: { best: StripPick | null },
  focus: ReadonlySet<BuildingType> | null,
): StripPick | null {
  const { score, home, cb } = search;
  const reach = reachOf(cb, hit) + hit.aoe + 1;
  const modes = hit.n > 1 ? [false, true] : [false];
  let best: StripPick | null = null;
  for (const centre of bestScored(focus ? blds.filter(({ type }) => focus.has(type)) : blds, score)) {
    const { x: cx, y: cy, id, type } = centre;
    const near = blds.filter(({ x, y }) => (x - cx) ** 2 + (y - cy) ** 2 <= reach * reach);
    for (let i = 0; i < AI_B120_ANGLES; i++) {
      const ang = fromHome((i * Math.PI) / AI_B120_ANGLES, centre, home);
      for (const stack of modes) {
        const flight = { ...hit, stack };
        const v = aiB120StripValue(cx, cy, ang, near, search, flight, best?.v);
        if (!best || v > best.v) best = { cx, cy, ang, v, id, type, stack };
      }
    }
  }
  out.best = best;
  return best && best.v >= AI_B120_MIN_VALUE ? best : null;
}

/** The buildings to try, the best first. */
function bestScored(blds: readonly Building[], score: Score): Building[] {
  const scored = blds.map((building) => ({ building, worth: score(building) }));
  scored.sort((a, b) => b.worth - a.worth);
  return scored.slice(0, AI_B120_CANDIDATES).map(({ building }) => building);
}

/** The greatest distance from the target at which a flight's bombs land, in any direction. */
function reachOf(cb: CarpetBlock, hit: Readonly<CarpetHit>): number {
  let reach = 0;
  for (const { x, y } of dropsOf(0, 0, 0, cb, { ...hit, stack: false })) reach = Math.max(reach, Math.hypot(x, y));
  return reach;
}

/** Reverses a run if needed, so that it starts at the end nearer home. */
function fromHome(ang: number, { x, y }: Readonly<Point>, home: Readonly<Point>): number {
  const isHomeAhead = (home.x - x) * Math.cos(ang) + (home.y - y) * Math.sin(ang) > 0;
  return isHomeAhead ? ang + Math.PI : ang;
}

// ---------------------------------------------------------------- what a strip is worth

/**
 * The value of one strip. The danger from anti-air is subtracted only if the bombs alone are worth more than `toBeat`.
 */
function aiB120StripValue(
  cx: number,
  cy: number,
  ang: number,
  blds: readonly Building[],
  search: Readonly<StripSearch>,
  hit: Readonly<CarpetHit>,
  toBeat = Number.NEGATIVE_INFINITY,
): number {
  const { score, cb, tile } = search;
  const drops = dropsOf(cx, cy, ang, cb, hit);
  // Stacked bombers all fly the same strip, so each bomb falls once for each bomber.
  const times = hit.stack ? hit.n : 1;
  let value = 0;
  for (const building of blds) {
    const damage = times * damageTo(building, drops, hit);
    if (damage > 0) value += score(building) * Math.min(1, damage / Math.max(1, building.hp));
  }
  if (value <= toBeat) return value;
  const reach = (cb.len / 2 + cb.approach) * tile;
  const dx = Math.cos(ang) * reach;
  const dy = Math.sin(ang) * reach;
  return value - dangerOf({ x: cx - dx, y: cy - dy }, { x: cx + dx, y: cy + dy }, search, hit);
}

function dropsOf(
  cx: number,
  cy: number,
  ang: number,
  cb: CarpetBlock,
  { n, stack }: Readonly<CarpetHit>,
): readonly Point[] {
  const { drops } = carpetRunGeom(cx, cy, ang, cb);
  if (stack || n <= 1) return drops;
  const all: Point[] = [];
  for (let k = 0; k < n; k++) {
    const aside = carpetParallelOffset(k, cb);
    for (const { x, y } of drops) all.push({ x: x - Math.sin(ang) * aside, y: y + Math.cos(ang) * aside });
  }
  return all;
}

function damageTo({ x, y }: Building, drops: readonly Point[], { dmg, aoe }: Readonly<CarpetHit>): number {
  let damage = 0;
  for (const drop of drops) damage += dmg * blastShare((drop.x - x) ** 2 + (drop.y - y) ** 2, aoe);
  return damage;
}

/** The share of a blast's damage that is done at a distance: about a third at the blast's edge, nothing beyond. */
export function blastShare(distanceSq: number, aoe: number): number {
  return distanceSq > aoe * aoe ? 0 : 0.35 + 0.65 * (1 - Math.sqrt(distanceSq) / aoe);
}

/** How much anti-air lowers a strip's value: on the way there, over the strip and on the way home. */
function dangerOf(
  from: Readonly<Point>,
  to: Readonly<Point>,
  { aa, home, tile, seePx }: Readonly<StripSearch>,
  { aaK }: Readonly<CarpetHit>,
): number {
  let danger = 0;
  for (const site of aa) {
    const { x, y } = site;
    const sight = (seePx > 0 ? seePx : rangeOf(site) * tile) + tile;
    const isPassed =
      aiSegD2(x, y, from.x, from.y, to.x, to.y) <= sight * sight ||
      aiSegD2(x, y, home.x, home.y, from.x, from.y) <= sight * sight ||
      aiSegD2(x, y, to.x, to.y, home.x, home.y) <= sight * sight;
    if (isPassed) danger += AI_B120_AA_PENALTY * (aaK ? aaK(site) : 1);
  }
  return danger;
}

/** The squared distance of a point from the line between a and b. */
export function aiSegD2(px: number, py: number, ax: number, ay: number, bx: number, by: number): number {
  const dx = bx - ax;
  const dy = by - ay;
  const lengthSq = dx * dx + dy * dy;
  const t = lengthSq > 0 ? Math.min(1, Math.max(0, ((px - ax) * dx + (py - ay) * dy) / lengthSq)) : 0;
  return (px - ax - t * dx) ** 2 + (py - ay - t * dy) ** 2;
}
