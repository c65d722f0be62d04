import { fogAnyVisibleWithin, isOutOfSight } from '../../../match/vision/queries';
import { isInView } from '../../../match/world/camera';
import type { RadiationCloud } from '../../../match/world/records/strikes';
import { clock, field, view } from '../../../match/world/state';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import { surface } from '../surface';
import { keepToMap } from '../terrain/fog';
import type { Picture, Surface2D } from '../types';
import { drawBillow, FALLOUT_SMOKE } from './billows';
import { bhash } from './blast-art';
import { beginKeptPictures, endKeptPictures } from './kept-pictures';
import { addSoftDisc, drawSoftDisc, type SoftDisc, stamp } from './soft-discs';

/** Seconds that a cloud takes to appear, and to disappear. */
const FADE_IN = 0.5;
const FADE_OUT = 2;

/** The fallout that hangs over the ground, under everything that flies. */
export function drawRadiationClouds(): void {
  const clouds = field.radiationClouds;
  if (clouds.length === 0) return;
  const { ctx } = surface;
  ctx.save();
  keepToMap(ctx);
  beginKeptPictures();
  for (const cloud of clouds) if (isInView(cloud.x, cloud.y, cloud.radius) && isKnown(cloud)) drawCloud(ctx, cloud);
  endKeptPictures();
  ctx.restore();
}

/** A cloud is drawn whole if any part of it is in sight. The side that caused it sees no more than others. */
function isKnown(cloud: RadiationCloud): boolean {
  return !isOutOfSight(cloud.x, cloud.y) || fogAnyVisibleWithin(cloud.x, cloud.y, cloud.radius);
}

const CORE: SoftDisc = { rgb: '20,150,20' };
const WISP: SoftDisc = { rgb: '80,220,50' };

function drawCloud(ctx: Surface2D, cloud: RadiationCloud): void {
  const x = cloud.x - view.camX;
  const y = cloud.y - view.camY;
  const g = clock.gameTime;
  const fade = Math.max(0, Math.min(1, cloud.age / FADE_IN, (cloud.duration - cloud.age) / FADE_OUT));
  const R = cloud.radius * (0.8 + (0.2 * cloud.age) / cloud.duration);
  // The smoke spreads, but the haze shows from the start how far the fallout does harm.
  const reach = HAZE_REACH * cloud.radius;
  stamp(ctx, (haze.picture ??= bakeHaze()), x, y, reach, reach, 0.2 * fade);
  drawSoftDisc(ctx, CORE, x, y, R * 0.65, 0.12 * fade);
  for (let i = 0; i < 6; i++) {
    const a = cloud.seed + (i * Math.PI) / 3 + 0.3 * g;
    const px = x + Math.cos(a) * R * 0.4 + Math.sin(0.8 * g + i) * 8;
    const py = y + Math.sin(a) * R * 0.4 + Math.cos(0.6 * g + i) * 6;
    const pr = R * (0.35 + Math.sin(1.2 * g + 1.5 * i) * 0.08);
    drawBillow(ctx, FALLOUT_SMOKE, i, px, py, 1.25 * pr, (0.13 + 0.05 * Math.sin(2 * g + i)) * fade);
  }
  for (let i = 0; i < 4; i++) {
    const a = cloud.seed + (i * Math.PI) / 2 + 0.15 * g;
    drawSoftDisc(ctx, WISP, x + Math.cos(a) * R * 0.75, y + Math.sin(a) * R * 0.75, R * 0.25, 0.08 * fade);
  }
  ctx.fillStyle = 'rgb(60,255,40)';
  for (let i = 0; i < 8; i++) {
    const a = cloud.seed + 0.79 * i + 1.5 * g;
    const d = R * 0.6 * Math.abs(Math.sin(a / 2));
    ctx.globalAlpha = 0.4 * fade * (0.3 + 0.3 * Math.sin(3 * g + i));
    ctx.fillRect(x + Math.cos(a) * d, y + Math.sin(a) * d, 2, 2);
  }
}

// ---------------------------------------------------------------- the haze

const haze = { picture: null as Picture | null };
whenPicturesAreLost(() => {
  haze.picture = null;
});

const HAZE_RGB = '30,180,30';
const HAZE_SIDE = 192;
/** Half the width of the haze's picture, in radii of the cloud. */
const HAZE_REACH = 1.1;
const RIM_DISCS = 24;

/** A large soft disc, with small ones along its rim, so that it looks like a cloud and still ends clearly. */
function bakeHaze(): Picture {
  const { picture, ctx } = makePicture(HAZE_SIDE, HAZE_SIDE);
  const middle = HAZE_SIDE / 2;
  const radius = middle / HAZE_REACH;
  addSoftDisc(ctx, HAZE_RGB, 1, middle, middle, 0.75 * radius);
  for (let i = 0; i < RIM_DISCS; i++) {
    const a = (2 * Math.PI * (i + 0.4 * bhash(i, 1))) / RIM_DISCS;
    const r = radius * (0.16 + 0.08 * bhash(i, 2));
    const d = 1.02 * radius - r;
    addSoftDisc(ctx, HAZE_RGB, 1, middle + d * Math.cos(a), middle + d * Math.sin(a), r);
  }
  return picture;
}
