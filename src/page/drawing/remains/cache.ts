import { WRECK_GEO } from '../../../match/destruction/wreck-geometry';
import type { BodyRemains, Remains, WreckRemains } from '../../../match/world/records/effects';
import { getSlot } from '../../../match/world/seats';
import { field } from '../../../match/world/state';
import { halfSide } from '../entity-picture';
import { whenPicturesAreLost } from '../pictures/lost';
import { vsReady } from '../sprites/vehicle-sheets';
import { surface } from '../surface';
import type { Picture, Surface2D } from '../types';
import { drawRemain } from './painters';
import { NOBODYS_COLOUR } from './wrecks';

/*
 * A body or a wreck that lies still is painted once into a picture of its own, at exactly the scale and sub-pixel
 * position that it has on the screen. From then on, the picture is copied pixel by pixel. Whatever moves, changes or
 * fades is painted each frame.
 */

/** The most bytes that these pictures may take up, and how many may be made in a frame. */
const REMAINS_CACHE_BYTES = 32 * 1024 * 1024;
const REMAINS_CACHE_BAKES = 24;

/**
 * Half the side of a body's picture in world pixels: it has room for blood, the rifle and a helmet that rolled away.
 */
const REMAINS_CORPSE_R = 26;

/** Above this scale a picture would cost more than it saves. */
const MOST_SCALE = 4;

/** Differences below this are rounding errors, not movement; in device pixels. */
const SAME_PHASE = 0.0001;

/**
 * Everything that the painters of bodies and wrecks read and that can change. Some fields mean different things for
 * bodies and for wrecks.
 */
interface ArtInputs {
  x: number;
  y: number;
  /** The index of the owner's colours. */
  ci: number;
  /** Seconds since a body's death, which decide how large its pool of blood is. */
  t: number;
  /** The direction in which the unit faces or fell, and how far it was turned since then. */
  fa: number;
  rot: number;
  /** `wreckState` or `corpseState`. */
  st: string | null;
  /** Lost plates, or the pose in which the body lies. */
  a: number;
  /** Lost tracks, or lost limbs. */
  b: number;
  /** One number for a thrown body's height and speed. */
  z: number;
  /** The turret's state, or the soldier's type. */
  tur: string | null;
  burn: boolean;
}

interface RemainsPicture extends ArtInputs {
  cv: Picture | null;
  bytes: number;
  /** Half the picture's side in device pixels. */
  half: number;
  /** Whether the picture shows the remain as it looks now. */
  ok: boolean;
  /** Set by `releaseGone` on the pictures of remains that still exist. */
  live: boolean;
  /** Scale and sub-pixel place at the last call, and those that the picture was made for. */
  s: number;
  fx: number;
  fy: number;
  bs: number;
  bfx: number;
  bfy: number;
}

const REMAINS_BAKES = {
  map: new Map<Remains, RemainsPicture>(),
  bytes: 0,
  // The list of remains as it was at the last check.
  list: null as Remains[] | null,
  len: -1,
  first: null as Remains | null,
  last: null as Remains | null,
  /** Whether pictures may be copied in this frame. */
  on: false,
  /** The frame's transform and its scale, in device pixels per world pixel. */
  m: null as DOMMatrix | null,
  s: 1,
  /** Whether copying has reset the surface's transform. */
  ident: false,
  /** How many pictures may still be made in this frame. */
  budget: 0,
};

whenPicturesAreLost(() => {
  for (const held of REMAINS_BAKES.map.values()) remainsRelease(held);
});

export type RemainsBakes = typeof REMAINS_BAKES;

/** Opens the cache for a frame: frees the pictures of remains that are gone, and checks whether copies can be used. */
export function remainsCacheBegin(): RemainsBakes {
  const st = REMAINS_BAKES;
  st.on = false;
  st.ident = false;
  if (noteListChange(st) && st.map.size > 0) releaseGone(st);
  if (field.remains.length === 0 || surface.isBaking) return st;
  const m = surface.ctx.getTransform();
  // A strong shake turns the view, so that copies don't fit.
  if (m.b !== 0 || m.c !== 0 || m.a !== m.d || !(m.a > 0 && m.a <= MOST_SCALE)) return st;
  st.m = m;
  st.s = m.a;
  st.budget = REMAINS_CACHE_BAKES;
  st.on = true;
  return st;
}

/** Whether the list of remains has changed. Any removal changes its length, its first or its last entry. */
function noteListChange(st: RemainsBakes): boolean {
  const { remains } = field;
  const first = remains[0] ?? null;
  const last = remains.at(-1) ?? null;
  if (st.list === remains && st.len === remains.length && st.first === first && st.last === last) return false;
  st.list = remains;
  st.len = remains.length;
  st.first = first;
  st.last = last;
  return true;
}

function releaseGone(st: RemainsBakes): void {
  for (const r of field.remains) {
    const held = st.map.get(r);
    if (held) held.live = true;
  }
  for (const [r, held] of st.map) {
    if (!held.live) {
      remainsRelease(held);
      st.map.delete(r);
    }
    held.live = false;
  }
}

/** Gives back a picture's memory at once. */
function remainsRelease(c: RemainsPicture): void {
  REMAINS_BAKES.bytes -= c.bytes;
  c.bytes = 0;
  c.ok = false;
  if (c.cv) c.cv.width = c.cv.height = 0;
  c.cv = null;
}

/** Puts the frame's transform back after copies, for whatever is painted next. */
export function remainsCacheLive(st: RemainsBakes): void {
  if (!st.ident) return;
  surface.ctx.setTransform(st.m!);
  st.ident = false;
}

/** Copies a remain from its picture; false when it has to be painted. (sx, sy) is its point relative to the camera. */
export function remainsBlit(st: RemainsBakes, r: BodyRemains | WreckRemains, sx: number, sy: number): boolean {
  if (isNeverCopied(r)) return false;
  const px = sx * st.s + st.m!.e;
  const py = sy * st.s + st.m!.f;
  // Without this margin, a remain on the border of two pixels would jump to and fro while the view moves.
  const ix = Math.floor(px + SAME_PHASE);
  const iy = Math.floor(py + SAME_PHASE);
  const fx = px - ix;
  const fy = py - iy;

  let c = st.map.get(r);
  if (!c) st.map.set(r, (c = newPicture()));
  const isSameView = c.s === st.s && isNear(c.fx, fx) && isNear(c.fy, fy);
  if (!isSameView) {
    c.s = st.s;
    c.fx = fx;
    c.fy = fy;
  }
  if (noteArtChange(c, r)) {
    c.ok = false;
    return false;
  }
  if (!isSameView) return false;
  if (c.ok && (c.bs !== c.s || !isNear(c.bfx, fx) || !isNear(c.bfy, fy))) c.ok = false;
  if (!c.ok && !bake(st, c, r)) return false;

  const { ctx } = surface;
  if (!st.ident) {
    ctx.setTransform(1, 0, 0, 1, 0, 0);
    st.ident = true;
  }
  ctx.drawImage(c.cv!, ix - c.half, iy - c.half);
  return true;
}

/**
 * Wrecks with a sprite sheet are drawn from pictures already. Soldiers torn to pieces or burnt to ash leave no body.
 */
function isNeverCopied(r: BodyRemains | WreckRemains): boolean {
  if (r.kind === 'wreck') return vsReady(r.e.type);
  return r.e.death.corpseState === 'gibbed' || r.e.death.corpseState === 'ashed';
}

function isNear(a: number, b: number): boolean {
  return Math.abs(a - b) <= SAME_PHASE;
}

function newPicture(): RemainsPicture {
  return {
    cv: null,
    bytes: 0,
    half: 0,
    ok: false,
    live: false,
    s: 0,
    fx: 0,
    fy: 0,
    bs: 0,
    bfx: 0,
    bfy: 0,
    // NaN differs from every number, so the first comparison always finds a change.
    x: Number.NaN,
    y: Number.NaN,
    ci: -1,
    t: 0,
    fa: 0,
    rot: 0,
    st: null,
    a: 0,
    b: 0,
    z: 0,
    tur: null,
    burn: false,
  };
}

/** The present look of the remain that is being checked; one record is reused for all of them. */
const seen: ArtInputs = { x: 0, y: 0, ci: 0, t: 0, fa: 0, rot: 0, st: null, a: 0, b: 0, z: 0, tur: null, burn: false };

/** Whether the remain's look has changed since the last call. Stores the new look. */
function noteArtChange(c: RemainsPicture, r: BodyRemains | WreckRemains): boolean {
  if (r.kind === 'wreck') lookAtWreck(r);
  else lookAtBody(r);
  if (
    c.x === seen.x &&
    c.y === seen.y &&
    c.ci === seen.ci &&
    c.t === seen.t &&
    c.fa === seen.fa &&
    c.rot === seen.rot &&
    c.st === seen.st &&
    c.a === seen.a &&
    c.b === seen.b &&
    c.z === seen.z &&
    c.tur === seen.tur &&
    c.burn === seen.burn
  ) {
    return false;
  }
  Object.assign(c, seen);
  return true;
}

function lookAtWreck({ e }: WreckRemains): void {
  seen.x = e.x;
  seen.y = e.y;
  seen.ci = getSlot(e.side)?.colorIdx ?? NOBODYS_COLOUR;
  seen.t = 0;
  seen.fa = e.facingAngle;
  seen.rot = e.death.wreckSpin;
  seen.st = e.death.wreckState;
  seen.a = e.death.wreckPanels;
  seen.b = e.death.wreckTrackMask * 4 + e.death.wreckTracks;
  seen.z = 0;
  seen.tur = e.death.wreckTurret;
  seen.burn = e.death.burning;
}

function lookAtBody({ e, ci }: BodyRemains): void {
  seen.x = e.x;
  seen.y = e.y;
  seen.ci = ci;
  seen.t = e.deadTimer;
  seen.fa = e.death.fallAngle;
  seen.rot = e.death.corpseRot;
  seen.st = e.death.corpseState;
  seen.a = e.death.corpsePose;
  seen.b = e.death.corpseLost;
  seen.z = (e.death.corpseLanded ? 0 : 1) + e.death.corpseZ * 2 + e.death.corpseVZ * 4096;
  seen.tur = e.type;
  seen.burn = e.death.burning;
}

/** Paints the remain into its picture; false when that must wait or can't be done. */
function bake(st: RemainsBakes, c: RemainsPicture, r: BodyRemains | WreckRemains): boolean {
  if (st.budget <= 0) return false;
  const half = Math.ceil(reachOf(r) * st.s) + 1;
  const bytes = half * half * 16;
  if (st.bytes - c.bytes + bytes > REMAINS_CACHE_BYTES) return false;
  st.budget--;
  try {
    c.cv ??= document.createElement('canvas');
    c.cv.width = c.cv.height = 2 * half;
    st.bytes += bytes - c.bytes;
    c.bytes = bytes;
    c.half = half;
    const ctx = c.cv.getContext('2d')!;
    takeStyles(ctx, surface.ctx);
    ctx.setTransform(st.s, 0, 0, st.s, half + c.fx, half + c.fy);
    drawRemain(ctx, r, 0, 0);
  } catch {
    remainsRelease(c);
    return false;
  }
  c.ok = true;
  c.bs = c.s;
  c.bfx = c.fx;
  c.bfy = c.fy;
  return true;
}

/** How far the remain's art reaches from its position, in world pixels. */
function reachOf(r: BodyRemains | WreckRemains): number {
  if (r.kind === 'corpse') return REMAINS_CORPSE_R;
  const { hw, hh } = WRECK_GEO[r.e.type]!;
  return Math.max(halfSide(r.e), hw + 7, hh + 5) + 3;
}

/** Some painters don't set every style, so the picture starts with the styles of the playfield. */
function takeStyles(ctx: Surface2D, from: Surface2D): void {
  ctx.lineCap = from.lineCap;
  ctx.lineJoin = from.lineJoin;
  ctx.miterLimit = from.miterLimit;
  ctx.lineWidth = from.lineWidth;
  ctx.fillStyle = from.fillStyle;
  ctx.strokeStyle = from.strokeStyle;
}
