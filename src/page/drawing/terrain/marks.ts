import { WRECK_GEO, type WreckGeo } from '../../../match/destruction/wreck-geometry';
import { TRACK_MAX_AGE } from '../../../match/effects/marks';
import { FOG_HIDDEN, FOG_SEEN, TILE } from '../../../match/world/match-setup';
import type { TrackMark } from '../../../match/world/records/effects';
import type { FishSchool } from '../../../match/world/records/ground';
import { clock, fog, ground, view } from '../../../match/world/state';
import { subTorpedoWaterAt } from '../../../match/world/tiles';
import { TRACKED_TYPES } from '../../../match/world/type-sets';
import type { UnitType } from '../../../match/world/units';
import { whenPicturesAreLost } from '../lost-pictures';
import { makePicture } from '../shared';
import { surface } from '../surface';
import type { Picture, Surface2D } from '../types';
import { SQUASH, vsReady } from '../units/vehicle-sheets';
import { nHash } from './noise';

/** The surface's transform at the start of a pass: setting it anew costs less than saving the whole state. */
const base = { a: 1, b: 0, c: 0, d: 1, e: 0, f: 0 };

export function captureTransform(ctx: Surface2D): void {
  const { a, b, c, d, e, f } = ctx.getTransform();
  base.a = a;
  base.b = b;
  base.c = c;
  base.d = d;
  base.e = e;
  base.f = f;
}

export function resetTransform(ctx: Surface2D): void {
  ctx.setTransform(base.a, base.b, base.c, base.d, base.e, base.f);
}

/** What the player knows of the ground at a world point. */
export function sightAt(x: number, y: number): number {
  const tx = Math.floor(x / TILE);
  const ty = Math.floor(y / TILE);
  const isOnMap = tx >= 0 && ty >= 0 && tx < ground.MAP_W && ty < ground.MAP_H;
  return isOnMap ? (fog.fogMap?.[ty * ground.MAP_W + tx] ?? FOG_HIDDEN) : FOG_HIDDEN;
}

/** A point less the camera lies in view, give or take `margin`. */
export function isInView(x: number, y: number, margin: number): boolean {
  const { viewW, viewH, camZoom } = view;
  return x >= -margin && y >= -margin && x <= viewW / camZoom + margin && y <= viewH / camZoom + margin;
}

// ---------------------------------------------------------------- fish

/** A school swims so far along its heading, then starts over. */
const SWIM = 1200;
const FISH_MARGIN = 100;

/** Fish under the surface. */
export function drawOceanLife(): void {
  const { ctx } = surface;
  if (ground.fishSchools.length === 0) return;
  captureTransform(ctx);
  for (const school of ground.fishSchools) {
    const drift = ((clock.gameTime * school.speed * 0.5) % SWIM) - SWIM / 2;
    const x = school.x + Math.cos(school.dir) * drift;
    const y = school.y + Math.sin(school.dir) * drift * 0.3;
    if (!subTorpedoWaterAt(x, y) || !isInView(x - view.camX, y - view.camY, FISH_MARGIN)) continue;
    if (sightAt(x, y) === FOG_HIDDEN) continue;
    ctx.save();
    for (let f = 0; f < school.count; f++) drawFish(ctx, school, f, x - view.camX, y - view.camY);
    ctx.restore();
    ctx.globalAlpha = 1;
  }
}

function drawFish(ctx: Surface2D, { tx, ty, count, dir }: FishSchool, f: number, cx: number, cy: number): void {
  const t = clock.gameTime;
  const spread = count > 6 ? 40 : 28;
  const x = cx + (nHash(f + tx, f) - 0.5) * spread;
  const y = cy + (nHash(f, f + ty) - 0.5) * spread * 0.7 + 3.5 * Math.sin(0.4 * t + 2.2 * f);
  const length = 3 + 2 * nHash(2 * f, tx);
  const height = 1.1 + 0.4 * nHash(3 * f, ty);
  const wag = 0.9 * Math.sin(2.5 * t + 1.8 * f + tx);
  const flex = 0.04 * Math.sin(1.75 * t + 2.2 * f);
  const shimmer = 0.5 + 0.15 * Math.sin(1.25 * t + 3.1 * f);
  resetTransform(ctx);
  ctx.translate(x, y);
  ctx.rotate(dir + flex);
  fillEllipse(ctx, 0.75, 0.75, length, height, '#041020', 0.18);
  fillEllipse(ctx, 0, 0, length, height, '#8ab4cc', 0.4 * shimmer);
  fillEllipse(ctx, 0, 0.2 * height, 0.8 * length, 0.4 * height, '#b8dce8', 0.25 * shimmer);
  ctx.fillStyle = '#5a8ea8';
  ctx.globalAlpha = 0.35;
  fillTriangle(ctx, -length + 0.5, 0, -length - 2, -1.5 + wag, -length - 2, 1.5 + wag);
  fillTriangle(ctx, 0.2 * length, -height, -0.1 * length, -height - 1.1, -0.35 * length, -height);
}

function fillEllipse(ctx: Surface2D, x: number, y: number, rx: number, ry: number, fill: string, alpha: number): void {
  ctx.globalAlpha = alpha;
  ctx.fillStyle = fill;
  ctx.beginPath();
  ctx.ellipse(x, y, rx, ry, 0, 0, 2 * Math.PI);
  ctx.fill();
}

function fillTriangle(ctx: Surface2D, x0: number, y0: number, x1: number, y1: number, x2: number, y2: number): void {
  ctx.beginPath();
  ctx.moveTo(x0, y0);
  ctx.lineTo(x1, y1);
  ctx.lineTo(x2, y2);
  ctx.fill();
}

// ---------------------------------------------------------------- tracks

/** How long the marks of a track are, in px. */
const TREAD_LENGTH = 10;
const TREAD_LENGTHS: { readonly [type in UnitType]?: number } = { MEGA_TANK: 14 };
const TYRE_LENGTH = 8;
/** Only the middle of a tyre presses into the ground; a Scout's are wide and carry little. */
const TYRE_RIM = 1;
const TYRE_RIMS: { readonly [type in UnitType]?: number } = { SCOUT: 2 };

/** How strongly a fresh mark shows. */
const BOOT_ALPHA = 0.55;
const TREAD_ALPHA = 0.7;
const TYRE_ALPHA = 0.3;
/** On ground that the player only remembers. */
export const REMEMBERED = 0.4;

/** Draws a mark as it is at an age, on a surface whose transform was captured. */
export function drawTrack(ctx: Surface2D, mark: TrackMark, age: number): void {
  let alpha = (1 - age / TRACK_MAX_AGE) * freshAlpha(mark.utype);
  if (alpha <= 0) return;
  const sight = sightAt(mark.x, mark.y);
  if (sight === FOG_HIDDEN || (sight === FOG_SEEN && mark.seen === false)) return;
  if (sight === FOG_SEEN) alpha *= REMEMBERED;
  const x = mark.x - view.camX;
  const y = mark.y - view.camY;
  ctx.globalAlpha = alpha;
  const isSquashed = vsReady(mark.utype);
  if (!isSquashed && base.b === 0 && base.a <= SHARPEST && copyPrint(ctx, mark, x, y)) return;
  resetTransform(ctx);
  ctx.translate(x, y);
  ctx.rotate(mark.angle - Math.PI / 2);
  if (isSquashed) ctx.scale(Math.hypot(Math.sin(mark.angle), SQUASH * Math.cos(mark.angle)), 1);
  paintPrint(ctx, mark.utype);
}

function freshAlpha(type: UnitType): number {
  if (!WRECK_GEO[type]) return BOOT_ALPHA;
  return TRACKED_TYPES.has(type) ? TREAD_ALPHA : TYRE_ALPHA;
}

/** What neither rolls nor drives on tracks leaves the prints of its boots. */
function paintPrint(ctx: Surface2D, type: UnitType): void {
  const geo = WRECK_GEO[type];
  if (!geo) drawBootPrint(ctx);
  else if (TRACKED_TYPES.has(type)) drawTread(ctx, geo, TREAD_LENGTHS[type] ?? TREAD_LENGTH);
  else drawTyres(ctx, geo, TYRE_RIMS[type] ?? TYRE_RIM);
}

/*
 * A column leaves hundreds of prints of eight strokes each. Zoomed out or at normal size they are copied, pixel by
 * pixel, from pictures of their kind in all headings.
 */

/** Up to so many screen pixels for a world pixel, nobody sees that a copy lies on whole pixels. */
const SHARPEST = 1;
const HEADINGS = 64;

const prints = { scale: 0, byType: new Map<TrackMark['utype'], Picture[]>(), frame: Number.NaN, left: 0 };
whenPicturesAreLost(() => prints.byType.clear());

/** After a change of zoom there are none. One costs as much as to paint several prints, as is done with the others. */
const PRINTS_PER_FRAME = 3;

/** False when there is no picture of it yet. */
function copyPrint(ctx: Surface2D, { utype, angle }: TrackMark, x: number, y: number): boolean {
  if (prints.scale !== base.a) {
    prints.scale = base.a;
    prints.byType.clear();
  }
  let pictures = prints.byType.get(utype);
  if (!pictures) prints.byType.set(utype, (pictures = []));
  const heading = ((Math.round((angle / (2 * Math.PI)) * HEADINGS) % HEADINGS) + HEADINGS) % HEADINGS;
  if (!pictures[heading] && !mayTakePrint()) return false;
  const picture = (pictures[heading] ??= takePrint((heading / HEADINGS) * 2 * Math.PI, utype));
  const half = picture.width / 2;
  ctx.setTransform(1, 0, 0, 1, 0, 0);
  ctx.drawImage(picture, Math.round(x * base.a + base.e) - half, Math.round(y * base.d + base.f) - half);
  return true;
}

function mayTakePrint(): boolean {
  if (prints.frame !== clock.animTick) {
    prints.frame = clock.animTick;
    prints.left = PRINTS_PER_FRAME;
  }
  return prints.left-- > 0;
}

function takePrint(angle: number, type: UnitType): Picture {
  const { to, tw } = WRECK_GEO[type] ?? BOOT;
  const reach = Math.hypot(to + tw / 2, 8);
  const side = 2 * Math.ceil(reach * base.a + 1);
  const { picture, ctx } = makePicture(side, side);
  ctx.translate(side / 2, side / 2);
  ctx.scale(base.a, base.a);
  ctx.rotate(angle - Math.PI / 2);
  paintPrint(ctx, type);
  return picture;
}

/** The room that a boot's print takes. */
const BOOT = { to: 0, tw: 8 };

/** The toe points ahead, along +y. */
function drawBootPrint(ctx: Surface2D): void {
  ctx.fillStyle = 'rgba(52,40,26,0.7)';
  ctx.beginPath();
  ctx.ellipse(0, 1.8, 2.3, 3, 0, 0, 2 * Math.PI);
  ctx.ellipse(0, -3.4, 1.8, 1.5, 0, 0, 2 * Math.PI);
  ctx.fill();
  ctx.fillStyle = 'rgba(28,20,12,0.55)';
  ctx.fillRect(-1.7, 1.2, 3.4, 0.5);
  ctx.fillRect(-1.5, 2.6, 3, 0.5);
}

function drawTread(ctx: Surface2D, { to, tw }: Readonly<WreckGeo>, length: number): void {
  for (const x of [-to - tw / 2, to - tw / 2]) {
    ctx.fillStyle = 'rgba(50,35,20,0.9)';
    ctx.fillRect(x, -length / 2, tw, length);
    ctx.fillStyle = 'rgba(25,15,5,0.5)';
    for (let y = -length / 2 + 1; y < length / 2; y += 3) ctx.fillRect(x, y, tw, 1);
  }
}

function drawTyres(ctx: Surface2D, { to, tw }: Readonly<WreckGeo>, rim: number): void {
  const width = tw - 2 * rim;
  ctx.fillStyle = 'rgba(80,60,40,0.6)';
  for (const x of [-to, to]) ctx.fillRect(x - width / 2, -TYRE_LENGTH / 2, width, TYRE_LENGTH);
}
