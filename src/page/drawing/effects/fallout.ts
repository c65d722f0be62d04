import { fogAnyVisibleWithin, isOutOfSight } from '../../../match/vision/queries';
import { isInView } from '../../../match/world/camera';
import type { RadiationCloud } from '../../../match/world/records/strikes';
import { clock, field, view } from '../../../match/world/state';
import { surface } from '../surface';
import { keepToMap } from '../terrain/fog';
import type { Surface2D } from '../types';
import { drawBillow, FALLOUT_SMOKE } from './billows';
import { beginKeptPictures, endKeptPictures } from './kept-pictures';
import { drawSoftDisc, type SoftDisc } from './soft-discs';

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

const HAZE: SoftDisc = { rgb: '30,180,30' };
const CORE: SoftDisc = { rgb: '20,150,20' };
const WISP: SoftDisc = { rgb: '80,220,50' };

function drawCloud(ctx: Surface2D, cloud: RadiationCloud): void {
  const x = cloud.x - view.camX;
  const y = cloud.y - view.camY;
  const g = clock.gameTime;
  const fade = Math.max(0, Math.min(1, cloud.age / FADE_IN, (cloud.duration - cloud.age) / FADE_OUT));
  const R = cloud.radius * (0.8 + (0.2 * cloud.age) / cloud.duration);
  drawSoftDisc(ctx, HAZE, x, y, R, 0.12 * fade);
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
