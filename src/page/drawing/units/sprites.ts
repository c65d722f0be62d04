import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import type { UnitType } from '../../../match/world/units';
import { getCachedGradient } from '../gradients';
import { knockLean } from '../infantry/constants';
import { spritesEnabled } from '../sprites/decoding';
import {
  engFrames,
  engSprites,
  infFrames,
  infSprites,
  medFrames,
  medSprites,
  rktFrames,
  rktSprites,
  sniperFrames,
  sniperSprites,
} from '../sprites/sets';
import { getUnitSprite, UNIT_SPRITES } from '../sprites/stills';
import { drawTintedSprite } from '../sprites/tinted';
import { surface } from '../surface';
import type { SpritePicture, SpriteSetStatus, Surface2D, UnitLook } from '../types';

/** Draws the unit from a sprite when that art is switched on and loaded; false when its painter must draw it. */
export function drawUnitSprite(e: Unit, s: Point, look: UnitLook): boolean {
  if (!spritesEnabled('units')) return false;
  const soldier = SOLDIER_SPRITES[e.type];
  if (soldier) return drawSoldierSprite(surface.ctx, e, s, look, soldier);
  return drawShipSprite(surface.ctx, e, s, look);
}

function drawShipSprite(ctx: Surface2D, e: Unit, s: Point, look: UnitLook): boolean {
  const row = UNIT_SPRITES[e.type];
  const img = surface.spritesReady && row ? getUnitSprite(e.type) : null;
  if (!row || !img) return false;
  const w = img.naturalWidth * row.scale;
  const h = img.naturalHeight * row.scale;
  ctx.save();
  ctx.translate(s.x, s.y);
  if (e.type === 'SUBMARINE') {
    if ((e.submarine?.subDiveProgress ?? 1) < 0.95) drawDepthGlow(ctx, e.submarine?.subDiveProgress ?? 1);
    ctx.globalAlpha = look.alpha * (0.35 + 0.65 * (e.submarine?.subDiveProgress ?? 1));
  }
  ctx.rotate(e.facingAngle + Math.PI / 2);
  drawTintedSprite(ctx, img, -w / 2, -h / 2, w, h, e.side);
  if (e.type === 'DESTROYER' && !e.dead) drawDestroyerGun(ctx, e);
  ctx.restore();
  return true;
}

/** The blue shimmer over a boat that lies under water. */
function drawDepthGlow(ctx: Surface2D, depth: number): void {
  const R = 28 + 4 * Math.sin(1.5 * clock.animTick);
  ctx.globalAlpha = 0.15 * (1 - depth);
  ctx.fillStyle = getCachedGradient(`subglow${Math.floor(2 * R)}`, () => {
    const glow = ctx.createRadialGradient(0, 0, 6, 0, 0, R);
    glow.addColorStop(0, 'rgba(40,120,200,0.6)');
    glow.addColorStop(0.5, 'rgba(30,90,180,0.3)');
    glow.addColorStop(1, 'rgba(20,60,140,0)');
    return glow;
  });
  ctx.beginPath();
  ctx.arc(0, 0, R, 0, Math.PI * 2);
  ctx.fill();
}

/** How far in front of the hull's middle the gun stands, in px. The hull's picture is 100 px long. */
const DESTROYER_GUN_AHEAD = 28;

/** The gun is a separate picture. The surface is already turned with the hull, bow toward -y. */
function drawDestroyerGun(ctx: Surface2D, e: Unit): void {
  const gun = surface.SPRITES['ship_destroyer_gun'];
  if (!gun) return;
  const w = gun.naturalWidth;
  const h = gun.naturalHeight;
  drawTintedSprite(ctx, gun, -w / 2, -DESTROYER_GUN_AHEAD - h / 2, w, h, e.side);
}

interface SoldierSprite {
  status: SpriteSetStatus;
  /** The animation for what the soldier is doing. */
  frames(e: Unit, moving: boolean, left: boolean): SpritePicture[];
  scale(e: Unit, moving: boolean): number;
  /** Width and height of frames that don't have a size of their own, px. */
  size: number;
  /**
   * The direction in which the pictures face; they are mirrored for the other direction. Null when there are pictures
   * for both.
   */
  drawnFacing: 'left' | 'right' | null;
}

const SOLDIER_SPRITES: { readonly [type in UnitType]?: SoldierSprite } = {
  ROCKET_LAUNCHER: {
    status: rktSprites,
    frames: (e, moving) => {
      if (e.dead) return rktFrames.death;
      if (e.state === 'attacking') return rktFrames.attack;
      return moving ? rktFrames.run : rktFrames.idle;
    },
    scale: () => 0.135,
    size: 164,
    drawnFacing: 'right',
  },
  INFANTRY: {
    status: infSprites,
    frames: (e, moving, left) => {
      if (e.dead) return infFrames.death;
      if (e.state === 'attacking') return infFrames.attack;
      if (!moving) return infFrames.idle;
      return left ? infFrames.runLeft : infFrames.runRight;
    },
    scale: () => 0.24,
    size: 102,
    drawnFacing: null,
  },
  MEDIC: {
    status: medSprites,
    frames: (e, moving) => (e.dead ? medFrames.death : moving ? medFrames.walk : medFrames.idle),
    scale: () => 0.24,
    size: 102,
    drawnFacing: 'right',
  },
  SNIPER: {
    status: sniperSprites,
    frames: (e, moving) => (e.dead ? sniperFrames.death : moving ? sniperFrames.run : sniperFrames.idle),
    scale: () => 0.24,
    size: 102,
    drawnFacing: 'left',
  },
  ENGINEER: {
    status: engSprites,
    frames: (e, moving) => (e.dead ? engFrames.death : moving ? engFrames.walk : engFrames.idle),
    scale: (e, moving) => (moving && !e.dead ? 0.325 : 0.24),
    size: 102,
    drawnFacing: 'right',
  },
};

const FRAMES_PER_SECOND = 10;

function drawSoldierSprite(ctx: Surface2D, e: Unit, s: Point, look: UnitLook, art: SoldierSprite): boolean {
  if (!art.status.loaded) return false;
  const left = Math.cos(e.facingAngle) < -1e-9;
  const frames = art.frames(e, look.moving, left);
  const frame = frames[Math.floor(FRAMES_PER_SECOND * clock.gameTime) % frames.length];
  if (!frame) return false;
  const scale = art.scale(e, look.moving);
  const w = (frame.width || art.size) * scale;
  const h = (frame.height || art.size) * scale;
  ctx.save();
  ctx.translate(s.x, s.y);
  ctx.fillStyle = 'rgba(0,0,0,0.22)';
  ctx.beginPath();
  ctx.ellipse(0, 6, 7, 3, 0, 0, Math.PI * 2);
  ctx.fill();
  poseSoldier(ctx, e, look, art.drawnFacing !== null && left !== (art.drawnFacing === 'left'));
  drawTintedSprite(ctx, frame, -w / 2, -0.75 * h, w, h, e.side);
  ctx.restore();
  return true;
}

/** Applies the sniper's recoil, the mirroring, and then the pose of a dead or knocked-down soldier. */
function poseSoldier(ctx: Surface2D, e: Unit, look: UnitLook, mirrored: boolean): void {
  if (e.type === 'SNIPER' && !e.dead && e.recoil > 0) {
    const push = Math.min(1, e.recoil) * 4;
    ctx.translate(-Math.cos(e.facingAngle) * push, -Math.sin(e.facingAngle) * push);
  }
  if (mirrored) ctx.scale(-1, 1);
  if (e.dead) {
    ctx.rotate((Math.min(1, 4 * e.deadTimer) * Math.PI) / 2);
    ctx.globalAlpha = look.alpha * (1 - Math.min(1, e.deadTimer / 3));
  } else if (e.knockdown > 0) {
    ctx.rotate((e.knockSide * knockLean(e) * Math.PI) / 2);
  }
}
