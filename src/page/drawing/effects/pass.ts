import { fogAnyVisibleWithin, isOutOfSight } from '../../../match/vision/queries';
import { isBoxInView, isInView } from '../../../match/world/camera';
import type { Effect, EffectKind } from '../../../match/world/records/effects';
import { field, view } from '../../../match/world/state';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { BLAST } from './blast-art';
import { drawDeathrayBeam, drawLightning } from './bolts';
import { drawBuildingChunk, drawDebris, drawFlyingGore, drawFlyingVehiclePart, drawPartDebris } from './debris';
import { drawChaff, drawFlare } from './decoys';
import { drawBlast } from './explosions';
import { drawNuke, NQ } from './great-blasts';
import { drawRifleHit, drawRifleSpark, drawShockwave, drawSniperImpact } from './impacts';
import { beginKeptPictures, endKeptPictures } from './kept-pictures';
import { drawAircraftPart, drawDogLimb, drawRotorDebris, drawShipPart, drawSpiderLeg } from './machine-parts';
import { drawAttackMarker, drawDamageNumber, drawHeal, drawMoveMarker, drawPromotion } from './markers';
import { drawMoabBlast, MOAB_FX_R } from './moab-blast';
import type { EffectPainter } from './painter';
import {
  drawBullet,
  drawMuzzle,
  drawPrismBeam,
  drawPrismLink,
  drawRifleFlash,
  drawRifleGlint,
  drawSniperTracer,
} from './shots';
import {
  drawBuildingSmoke,
  drawDistortion,
  drawDustCloud,
  drawExhaust,
  drawFire,
  drawMissileSplit,
  drawSmoke,
} from './smoke-fire';
import { drawSpark } from './sparks';
import { drawBlood, drawBloodMist, drawSplash, drawTorpedoPlume, drawTorpedoWake } from './water';

/**
 * Turns `shadowBlur` off for effects. A large fight has hundreds of effects in view, and their blur would take as long
 * as all other drawing.
 */
const NO_BLUR: PropertyDescriptor = { configurable: true, get: () => 0, set: () => {} };

/** Every effect in view, over all units; what lies on the ground has been drawn under them. */
export function drawEffects(): void {
  const { ctx } = surface;
  ctx.save();
  Object.defineProperty(ctx, 'shadowBlur', NO_BLUR);
  beginKeptPictures();
  try {
    for (const effect of field.effects) drawEffect(ctx, effect);
  } finally {
    endKeptPictures();
    ctx.globalAlpha = 1;
    Reflect.deleteProperty(ctx, 'shadowBlur');
    ctx.shadowBlur = 0;
    ctx.restore();
  }
}

/** Marks on the ground have a layer of their own. */
type GroundKind = 'scorch' | 'bloodpool' | 'bloodsplat';

const PAINTERS: { readonly [kind in Exclude<EffectKind, GroundKind>]: EffectPainter } & {
  readonly [kind in GroundKind | '']?: undefined;
} = {
  bullet: drawBullet,
  muzzle: drawMuzzle,
  sniperTracer: drawSniperTracer,
  sniperImpact: drawSniperImpact,
  rifleFlash: drawRifleFlash,
  rifleGlint: drawRifleGlint,
  rifleHit: drawRifleHit,
  rifleSpark: drawRifleSpark,
  prismBeam: drawPrismBeam,
  prismLink: drawPrismLink,
  lightning: drawLightning,
  deathrayBeam: drawDeathrayBeam,
  flare: drawFlare,
  chaff: drawChaff,

  hit: drawDamageNumber,
  spark: drawSpark,
  explosion: (_ctx, ef, sx, sy) => drawBlast(ef, sx, sy, 'explosion'),
  bigexplosion: (_ctx, ef, sx, sy) => drawBlast(ef, sx, sy, 'bigexplosion'),
  shockwave: drawShockwave,
  distortion: drawDistortion,
  nukeblast: drawScaledNuke,
  moabblast: (ctx, ef, sx, sy) => {
    ctx.globalAlpha = 1;
    drawMoabBlast(ef, sx, sy);
  },
  mirvsplit: drawMissileSplit,

  smoke: drawSmoke,
  fire: drawFire,
  exhaust: drawExhaust,
  dustcloud: drawDustCloud,
  bldgsmoke: drawBuildingSmoke,

  bloodmist: drawBloodMist,
  blood: drawBlood,
  splash: drawSplash,
  torpWake: drawTorpedoWake,
  torpPlume: drawTorpedoPlume,

  attack_marker: drawAttackMarker,
  move_marker: drawMoveMarker,
  heal: drawHeal,
  vetup: drawPromotion,

  debris: drawDebris,
  partdebris: drawPartDebris,
  rotordebris: drawRotorDebris,
  building_chunk: drawBuildingChunk,
  dogLimb: drawDogLimb,
  spiderLeg: drawSpiderLeg,
  gore: drawFlyingGore,
  vehTurret: drawFlyingVehiclePart,
  vehTrack: drawFlyingVehiclePart,
  vehPart: drawFlyingVehiclePart,
  acPart: drawAircraftPart,
  shipPart: drawShipPart,
};

/** Effects that are drawn from the shooter at (x, y) to the target at (tx, ty). */
const SEGMENT_KINDS: ReadonlySet<EffectKind | ''> = new Set<EffectKind>([
  'bullet',
  'sniperTracer',
  'prismBeam',
  'prismLink',
  'lightning',
  'deathrayBeam',
  'rifleGlint',
]);

/**
 * The radius of large effects, in px. They are drawn while any part of that circle is on the screen, and any part of it
 * is outside the fog.
 */
const REACH: { readonly [kind in EffectKind | '']?: (ef: Effect) => number } = {
  nukeblast: (ef) => NQ.dustR * (ef.fxScale ?? 1),
  moabblast: () => MOAB_FX_R * 1.65,
  bigexplosion: (ef) => BLAST.bigexplosion.sp1 * 1.4 * (ef.fxScale ?? 1),
};

/** Effects are drawn at least this far outside the view, px. Decoys need more, since they fly from where they start. */
const MARGIN = 100;
const DECOY_MARGIN = 200;

/** Where the current effect is drawn; all effects share this record. */
const place = { x: 0, y: 0, isSourceCut: false };

function drawEffect(ctx: Surface2D, ef: Effect): void {
  const paint = PAINTERS[ef.type];
  const p = ef.age / ef.maxLife;
  if (!paint || !(p >= 0 && p < 1)) return;
  place.x = ef.x - view.camX;
  place.y = ef.y - view.camY;
  place.isSourceCut = false;
  if (SEGMENT_KINDS.has(ef.type) ? !placeSegment(ef) : !isPointShown(ef)) return;
  paint(ctx, ef, place.x, place.y, p, 1 - p, place.isSourceCut);
}

/** Only this much of a shot from the fog is seen, px: its end and direction, but not the shooter. */
const SEEN_END = 48;

/**
 * Sets `place`; false when the player sees nothing of the segment. If it begins in the fog, only its last `SEEN_END` px
 * are left.
 */
function placeSegment(ef: Effect): boolean {
  if (!isBoxInView(ef.x, ef.y, ef.tx, ef.ty, MARGIN)) return false;
  const ex = ef.tx - view.camX;
  const ey = ef.ty - view.camY;
  if (!isOutOfSight(ef.x, ef.y)) return true;
  if (isOutOfSight(ef.tx, ef.ty)) return false;
  const length = Math.hypot(ex - place.x, ey - place.y);
  if (length > 0) {
    const kept = Math.min(SEEN_END, length / 2) / length;
    place.x = ex + (place.x - ex) * kept;
    place.y = ey + (place.y - ey) * kept;
  }
  place.isSourceCut = true;
  return true;
}

function isPointShown(ef: Effect): boolean {
  const reach = REACH[ef.type]?.(ef) ?? 0;
  const margin = ef.type === 'flare' || ef.type === 'chaff' ? DECOY_MARGIN : Math.max(MARGIN, reach);
  if (!isInView(ef.x, ef.y, margin)) return false;
  return !isOutOfSight(ef.x, ef.y) || (reach > 0 && fogAnyVisibleWithin(ef.x, ef.y, reach));
}

/** A smaller warhead's blast is the same, drawn smaller. */
function drawScaledNuke(ctx: Surface2D, ef: Effect, sx: number, sy: number): void {
  const scale = ef.fxScale ?? 1;
  if (scale === 1) {
    drawNuke(ef, sx, sy);
    return;
  }
  ctx.save();
  ctx.translate(sx, sy);
  ctx.scale(scale, scale);
  drawNuke(ef, 0, 0);
  ctx.restore();
}
