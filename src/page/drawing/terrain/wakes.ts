import { WAKE_GEO } from '../../../match/effects/marks';
import { isBoxInView } from '../../../match/world/camera';
import { perMatch } from '../../../match/world/per-match';
import type { WakeParticle } from '../../../match/world/records/effects';
import { clock, field, view } from '../../../match/world/state';
import { UDEF, type UnitType } from '../../../match/world/units';
import { whenPicturesAreLost } from '../pictures/lost';
import { clearPicture, makePicture } from '../pictures/make';
import { grid, snap } from '../pictures/pixel-grid';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { drawBed, drawCrests, drawFoam, OPENING, type Ripple, ripplesOf } from './wake-art';

/*
 * A moving fleet leaves thousands of clumps of foam. Foam stays in place and changes slowly, while the crests keep
 * moving. So each ship has two pictures: one of its foam, painted a few times a second, and one of its whole wake,
 * which is put together more often from the foam's picture and new crests.
 */

/** The foam is painted again after this share of its life. */
const FOAM_STEP = 1 / 16;

/** How far a crest moves until the wake is put together anew, in screen pixels at normal zoom. */
const CREST_STEP = 2;

/** How far a wake reaches to either side, in multiples of its ship's `beam`. */
const REACH = 2.25;

/** The wake of one ship. */
interface Wake {
  type: UnitType;
  particles: WakeParticle[];
  /** The box around all particles, in world pixels. */
  left: number;
  top: number;
  right: number;
  bottom: number;
  /** Null while the wake is out of view. */
  pictures: Pictures | null;
}

interface Pictures {
  foam: Layer;
  whole: Layer;
}

interface Layer {
  pen: Surface2D;
  /** The upper left corner of the picture, in world pixels. */
  x: number;
  y: number;
  /** Picture pixels per world pixel; 0 until the picture is first painted. */
  scale: number;
  /** The step that the picture shows, and the newest particle in it. */
  step: number;
  newest: WakeParticle | null;
}

/** Wakes by ship, or by type for ships without an id, and the pictures that no wake needs at the moment. */
const kept = perMatch(() => ({ wakes: new Map<number | UnitType, Wake>(), spare: [] as Pictures[] }));
whenPicturesAreLost(() => {
  kept.wakes.clear();
  kept.spare.length = 0;
});

/** The wakes of ships: churned water, foam and a crest that opens to either side. */
export function drawWakes(): void {
  for (const wake of kept.wakes.values()) empty(wake);
  for (const particle of field.wakes) if (WAKE_GEO[particle.utype]) add(particle);
  for (const [ship, wake] of kept.wakes) {
    if (wake.particles.length === 0) kept.wakes.delete(ship);
    if (!isWakeInView(wake)) putAway(wake);
    else if (grid.scale > 0) drawPicture(wake, ship);
    else paintWake(surface.ctx, ripplesOf(wake.particles));
  }
}

function empty(wake: Wake): void {
  wake.particles.length = 0;
  wake.left = wake.top = Infinity;
  wake.right = wake.bottom = -Infinity;
}

function add(particle: WakeParticle): void {
  const { x, y, uid, utype } = particle;
  const ship = uid || utype;
  let wake = kept.wakes.get(ship);
  if (!wake) {
    wake = { type: utype, particles: [], left: x, top: y, right: x, bottom: y, pictures: null };
    kept.wakes.set(ship, wake);
  }
  wake.particles.push(particle);
  wake.left = Math.min(wake.left, x);
  wake.top = Math.min(wake.top, y);
  wake.right = Math.max(wake.right, x);
  wake.bottom = Math.max(wake.bottom, y);
}

function isWakeInView({ type, left, top, right, bottom }: Wake): boolean {
  return isBoxInView(left, top, right, bottom, REACH * WAKE_GEO[type]!.beam);
}

/** Keeps the wake's pictures for the next ship: making a new picture takes as long as painting ten. */
function putAway(wake: Wake): void {
  if (wake.pictures) kept.spare.push(wake.pictures);
  wake.pictures = null;
}

function paintWake(ctx: Surface2D, ripples: readonly Ripple[], from = 0): void {
  drawBed(ctx, ripples, from);
  drawFoam(ctx, ripples, from);
  drawCrests(ctx, ripples);
  ctx.globalAlpha = 1;
}

// ---------------------------------------------------------------- pictures

function drawPicture(wake: Wake, ship: number | UnitType): void {
  const { foam, whole } = (wake.pictures ??= takePictures());
  const { scale } = grid;
  const crestSpeed = UDEF[wake.type].speed * OPENING;
  // Ships take turns, so that not all are painted in the same frame.
  const lead = typeof ship === 'number' ? ship * Math.SQRT1_2 : 0;
  if (noteStep(whole, (clock.gameTime * crestSpeed * Math.sqrt(scale)) / CREST_STEP + lead)) {
    const ripples = ripplesOf(wake.particles);
    if (noteStep(foam, clock.gameTime / (FOAM_STEP * WAKE_GEO[wake.type]!.maxAge) + lead)) paintFoam(foam, ripples);
    putTogether(whole, foam, ripples);
  }
  drawLayer(surface.ctx, whole);
}

function takePictures(): Pictures {
  const pictures = kept.spare.pop() ?? { foam: makeLayer(), whole: makeLayer() };
  pictures.foam.scale = pictures.whole.scale = 0;
  return pictures;
}

function makeLayer(): Layer {
  return { pen: makePicture(1, 1).ctx, x: 0, y: 0, scale: 0, step: 0, newest: null };
}

/** True when the layer has to be painted again. */
function noteStep(layer: Layer, steps: number): boolean {
  const step = Math.floor(steps);
  if (layer.step === step && layer.scale === grid.scale) return false;
  layer.step = step;
  return true;
}

function paintFoam(foam: Layer, ripples: readonly Ripple[]): void {
  layOver(foam, ripples, 'half');
  drawBed(foam.pen, ripples, 0);
  drawFoam(foam.pen, ripples, 0);
  foam.pen.globalAlpha = 1;
}

/** Draws the foam's picture, and on it the newer foam and all crests. */
function putTogether(whole: Layer, foam: Layer, ripples: readonly Ripple[]): void {
  layOver(whole, ripples, 'crest');
  drawLayer(whole.pen, foam);
  // The ages are compared with each other: a guest's game clock runs a little faster or slower than its foam ages.
  const age = foam.newest?.age ?? Number.POSITIVE_INFINITY;
  let fresh = ripples.length;
  while (fresh > 0 && ripples[fresh - 1].particle.age < age) fresh--;
  paintWake(whole.pen, ripples, fresh);
}

/** Draws the whole picture: drawing only a part of it costs twice as much. */
function drawLayer(ctx: Surface2D, { pen, x, y, scale }: Layer): void {
  const { width, height } = pen.canvas;
  ctx.drawImage(pen.canvas, snap(x - view.camX), snap(y - view.camY), width / scale, height / scale);
}

/** Pictures never shrink, and grow in steps of this many pixels. */
const ROOM = 32;

/** Clears a layer and places it over the ripples; `reach` names the field that says how wide they are. */
function layOver(layer: Layer, ripples: readonly Ripple[], reach: 'half' | 'crest'): void {
  const { scale } = grid;
  let left = Infinity;
  let top = Infinity;
  let right = -Infinity;
  let bottom = -Infinity;
  for (const ripple of ripples) {
    const { x, y, nx, ny, half, beam, spacing } = ripple;
    const rim = 0.4 * beam + spacing / 2;
    const out = ripple[reach] + 0.1 * half;
    left = Math.min(left, x - Math.abs(nx) * out - rim);
    top = Math.min(top, y - Math.abs(ny) * out - rim);
    right = Math.max(right, x + Math.abs(nx) * out + rim);
    bottom = Math.max(bottom, y + Math.abs(ny) * out + rim);
  }
  if (ripples.length === 0) left = top = right = bottom = 0;
  left = snap(left);
  top = snap(top);
  layer.x = left + view.camX;
  layer.y = top + view.camY;
  layer.scale = scale;
  layer.newest = ripples.at(-1)?.particle ?? null;
  const { pen } = layer;
  const { width, height } = pen.canvas;
  clearPicture(pen, roomFor((right - left) * scale, width), roomFor((bottom - top) * scale, height));
  pen.setTransform(scale, 0, 0, scale, -left * scale, -top * scale);
}

function roomFor(pixels: number, size: number): number {
  return Math.max(size, ROOM * Math.ceil(pixels / ROOM));
}
