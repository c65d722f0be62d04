import { WRECK_GEO, type WreckGeo } from '../../../match/destruction/wreck-geometry';
import { TRACK_MAX_AGE } from '../../../match/effects/marks';
import { FOG_HIDDEN, FOG_SEEN } from '../../../match/world/match-setup';
import type { TrackMark } from '../../../match/world/records/effects';
import { clock, view } from '../../../match/world/state';
import { TRACKED_TYPES } from '../../../match/world/type-sets';
import type { UnitType } from '../../../match/world/units';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import { SQUASH, vsReady } from '../sprites/vehicle-sheets';
import type { Picture, Surface2D } from '../types';
import { REMEMBERED, sightAt } from './sight';
import { base, resetTransform } from './transform';

/** Length in px of the mark that a track leaves, the types for which it differs, and the length of a tyre's mark. */
const TREAD_LENGTH = 10;
const TREAD_LENGTHS: { readonly [type in UnitType]?: number } = { MEGA_TANK: 14 };
const TYRE_LENGTH = 8;
/**
 * The outer edges of a tyre leave no mark, this many px on either side. On a Scout they are wider, because its tyres
 * are wide and carry little weight.
 */
const TYRE_RIM = 1;
const TYRE_RIMS: { readonly [type in UnitType]?: number } = { SCOUT: 2 };

/** How strongly a fresh mark shows. */
const BOOT_ALPHA = 0.55;
const TREAD_ALPHA = 0.7;
const TYRE_ALPHA = 0.3;
/** Draws a mark as it looks at `age`; call `captureTransform` on the surface first. */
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

/** Paints a boot print for the Bastion, which has no row in `WRECK_GEO`, and tracks or tyres for the others. */
function paintPrint(ctx: Surface2D, type: UnitType): void {
  const geo = WRECK_GEO[type];
  if (!geo) drawBootPrint(ctx);
  else if (TRACKED_TYPES.has(type)) drawTread(ctx, geo, TREAD_LENGTHS[type] ?? TREAD_LENGTH);
  else drawTyres(ctx, geo, TYRE_RIMS[type] ?? TYRE_RIM);
}

/*
 * A group of vehicles leaves hundreds of marks, and each takes about eight drawing steps. So up to the scale
 * `SHARPEST`, marks are copied from pictures, which exist for each type of unit and each heading.
 */

/** Copies are moved to whole pixels. Up to this many screen pixels per world pixel, the shift can't be seen. */
const SHARPEST = 1;
const HEADINGS = 64;

const prints = { scale: 0, byType: new Map<TrackMark['utype'], Picture[]>(), frame: Number.NaN, left: 0 };
whenPicturesAreLost(() => prints.byType.clear());

/**
 * At most this many pictures are made per frame. After a change of zoom all are missing, and making one takes as long
 * as drawing several marks.
 */
const PRINTS_PER_FRAME = 3;

/** Draws a mark from its picture; false when there is none yet. */
function copyPrint(ctx: Surface2D, { utype, angle }: TrackMark, x: number, y: number): boolean {
  if (prints.scale !== base.a) {
    prints.scale = base.a;
    prints.byType.clear();
  }
  let pictures = prints.byType.get(utype);
  if (!pictures) prints.byType.set(utype, (pictures = []));
  const heading = ((Math.round((angle / (2 * Math.PI)) * HEADINGS) % HEADINGS) + HEADINGS) % HEADINGS;
  if (!pictures[heading] && !claimPrint()) return false;
  const picture = (pictures[heading] ??= takePrint((heading / HEADINGS) * 2 * Math.PI, utype));
  const half = picture.width / 2;
  ctx.setTransform(1, 0, 0, 1, 0, 0);
  ctx.drawImage(picture, Math.round(x * base.a + base.e) - half, Math.round(y * base.d + base.f) - half);
  return true;
}

function claimPrint(): boolean {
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

/** The size of a boot's print, given like the tracks of a vehicle. */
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
