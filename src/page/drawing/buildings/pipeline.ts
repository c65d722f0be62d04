/*
 * Draws one building at its place in the view: first its body, then the marks of its state. The
 * body is a picture if one can be used, and otherwise comes from the painter listed for the
 * building's type. The side's colours and the opacity go into one shared look object, which has to
 * be filled before anything else is drawn and holds good only for the building in hand. Progress
 * bars are handed to a queue rather than drawn here.
 */
import { BDEF, type BuildingType, UPGRADE_DATA } from '../../../match/world/buildings';
import type { Building } from '../../../match/world/entity';
import { SLOT_COLORS } from '../../../match/world/match-setup';
import { getSlot } from '../../../match/world/seats';
import { clock, view } from '../../../match/world/state';
import { isEnemySide, isPlayerSide } from '../../../match/world/teams';
import { box } from '../brush';
import { navalDockImg } from '../sprites/building-pictures';
import { spritesEnabled } from '../sprites/decoding';
import { getBuildingSprite } from '../sprites/stills';
import { drawTintedSprite } from '../sprites/tinted';
import { surface } from '../surface';
import type { BuildingLook, Surface2D } from '../types';
import { queueBuildBar } from './build-bars';
import { BUILDING_ART, BUILDING_PAINTERS } from './dispatch';
import { bCols } from './palettes';

/** Buildings that never use the generic sprites. */
const PROCEDURAL_BUILDINGS: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'GUN_TURRET',
  'AA_TURRET',
  'SAM_TOWER',
  'TESLA_COIL',
  'OIL_DERRICK',
  'RADAR',
  'MISSILE_LAUNCHER',
  'MISSILE_SHIELD',
  'POWER_PLANT',
  'NUCLEAR_PLANT',
  'EXPERIMENTAL_FACTORY',
  'SHADOW_LAUNCHER',
  'ARTILLERY_TOWER',
  'WALL',
  'BARRACKS',
  'COMMAND_CENTER',
]);

/** Reused for every building. */
const look: BuildingLook = { C: bCols[0], bSC: SLOT_COLORS[0], P: false, alpha: 1 };

/** Draws one building in full, at the opacity that the surface has. */
export function drawBuildingArt(e: Building): void {
  const { ctx } = surface;
  // The building's position is its middle, while everything below works from the top-left corner
  // in view pixels.
  const sx = e.x - e.w / 2 - view.camX;
  const sy = e.y - e.h / 2 - view.camY;
  // The opacity is read before any painter can change it, so that later steps can return to it.
  dress(e, ctx.globalAlpha);
  if (!drawSprite(ctx, e, sx, sy)) drawByHand(ctx, e, sx, sy);
  drawState(ctx, e, sx, sy);
}

function dress(e: Building, alpha: number): void {
  look.P = isPlayerSide(e.side);
  // Without a seat the player's side takes colour 0 and others take 2. The ?? operator matters, as
  // colour 0 is a valid choice that || would discard. The index reads two tables, and bCols has
  // rows 0 to 7.
  const colour = getSlot(e.side)?.colorIdx ?? (look.P ? 0 : 2);
  look.C = bCols[colour];
  look.bSC = SLOT_COLORS[colour];
  look.alpha = alpha;
}

// ---------------------------------------------------------------- from pictures

function drawSprite(ctx: Surface2D, e: Building, sx: number, sy: number): boolean {
  if (!spritesEnabled('buildings')) return false;
  // The dock has its own pair of pictures and is tried first. If the needed one is absent, the
  // dock goes on to the generic picture, and then to the hand-drawn form.
  if (e.type === 'NAVAL_DOCK' && drawDockSprite(ctx, e)) return true;
  const image = surface.spritesReady && !PROCEDURAL_BUILDINGS.has(e.type) ? getBuildingSprite(e.type) : null;
  if (!image) return false;
  box(ctx, 'rgba(0,0,0,0.4)', sx + 4, sy + 6, e.w, e.h);
  // The filter recolours the picture for the seat. It is cleared before the outline, which would
  // otherwise be recoloured too.
  ctx.filter = look.bSC.filter ?? 'none';
  ctx.drawImage(image, sx, sy, e.w, e.h);
  ctx.filter = 'none';
  ctx.strokeStyle = outlineOf(e);
  ctx.lineWidth = 1.5;
  ctx.strokeRect(sx + 0.5, sy + 0.5, e.w - 1, e.h - 1);
  return true;
}

/**
 * Goes by the side and not by the seat's colour. A side that is neither an enemy nor player2 gets
 * the blue.
 */
function outlineOf(e: Building): string {
  if (isEnemySide(e.side)) return e.side === 'enemy2' ? 'rgba(180,60,200,0.6)' : 'rgba(200,60,60,0.6)';
  return e.side === 'player2' ? 'rgba(60,200,80,0.6)' : 'rgba(68,170,255,0.6)';
}

/** The side of the dock's square pictures on the map, px. */
const DOCK_SIZE = 194 * 0.58;
/**
 * Share of the hit points below which the dock looks destroyed: with 1000 at most, 299 shows the
 * wreck and 300 the whole dock.
 */
const DOCK_WRECKED = 0.3;

/**
 * The picture keeps its fixed size whatever the footprint, centred on the building and 4 px lower.
 * False means that nothing was drawn, so the caller can try something else.
 */
function drawDockSprite(ctx: Surface2D, e: Building): boolean {
  const image = e.dead || e.hp < DOCK_WRECKED * e.maxHp ? navalDockImg.destroyed : navalDockImg.normal;
  if (!image) return false;
  const x = e.x - view.camX - DOCK_SIZE / 2;
  const y = e.y - view.camY - DOCK_SIZE / 2 + 4;
  box(ctx, 'rgba(0,0,0,0.3)', x + 4, y + 6, DOCK_SIZE, DOCK_SIZE);
  drawTintedSprite(ctx, image, x, y, DOCK_SIZE, DOCK_SIZE, e.side);
  return true;
}

// ---------------------------------------------------------------- by hand

function drawByHand(ctx: Surface2D, e: Building, sx: number, sy: number): void {
  // The ground 'slab' brings a slab and an outline, 'own' brings neither, and other values get
  // just the outline.
  const { ground } = BUILDING_ART[e.type];
  if (ground === 'slab') drawSlab(ctx, sx, sy, e.w, e.h);
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  BUILDING_PAINTERS[e.type](e, sx, sy, e.w, e.h, look);
  if (ground === 'own') return;
  ctx.strokeStyle = look.C.lite;
  ctx.lineWidth = 1.5;
  ctx.strokeRect(sx + 0.5, sy + 0.5, e.w - 1, e.h - 1);
}

function drawSlab(ctx: Surface2D, sx: number, sy: number, W: number, H: number): void {
  const { C } = look;
  box(ctx, 'rgba(0,0,0,0.35)', sx + 5, sy + 5, W, H);
  box(ctx, C.base, sx, sy, W, H);
  // The roof strip covers the upper 35 percent in whole pixels, so a height of 40 gives 14.
  box(ctx, C.roof, sx + 2, sy + 2, W - 4, Math.floor(0.35 * H));
  ctx.fillStyle = C.dark;
  ctx.fillRect(sx, sy + H - 4, W, 4);
  ctx.fillRect(sx + W - 3, sy, 3, H);
}

// ---------------------------------------------------------------- what is going on with it

function drawState(ctx: Surface2D, e: Building, sx: number, sy: number): void {
  // The checks run in a fixed order. Construction shows even on a dead building, death hides the
  // rest, and repair, power and level marks wait until construction is over.
  if (e.constructing) {
    drawScaffold(ctx, e, sx, sy, 'rgba(0,0,0,0.68)', 'rgba(255,170,0,0.7)', 12);
    queueBuildBar(sx, sy, e.w, e.h, e.constructProgress / e.constructTime, '#44aaff', 'BUILDING');
  }
  if (e.dead) return;
  if (e.upgrading) {
    drawScaffold(ctx, e, sx, sy, 'rgba(0,0,0,0.55)', 'rgba(255,220,0,0.7)', 10);
    // A type without upgrade data is timed as 1, which keeps the division defined.
    const time = UPGRADE_DATA[e.type]?.upgradeTime ?? 1;
    queueBuildBar(sx, sy, e.w, e.h, e.upgradeTimer / time, '#ffdd44', 'UPGRADING');
  }
  if (e.constructing) return;
  if (e.repairing) {
    // Swings from 0 to 0.35, so the green wash goes from 0.1 to 0.45.
    const pulse = (Math.sin(10 * clock.animTick) * 0.5 + 0.5) * 0.35;
    drawScaffold(ctx, e, sx, sy, `rgba(0,255,100,${0.1 + pulse})`, 'rgba(0,255,100,0.6)', 14);
  }
  if (BDEF[e.type]?.needsPower && !e.powered) drawNoPower(ctx, e, sx, sy);
  if (e.upgradeLevel > 1) drawLevel(ctx, e, sx, sy);
}

/** A see-through colour with a grid of lines over it. */
function drawScaffold(ctx: Surface2D, e: Building, sx: number, sy: number, wash: string, line: string, step: number) {
  box(ctx, wash, sx, sy, e.w, e.h);
  ctx.strokeStyle = line;
  ctx.lineWidth = 1;
  ctx.beginPath();
  // The end is included: a width of 60 in steps of 12 gets six lines, the last on the right edge.
  // All lines form one path with one stroke, so the see-through colour doesn't double where they
  // cross.
  for (let i = 0; i <= e.w; i += step) {
    ctx.moveTo(sx + i, sy);
    ctx.lineTo(sx + i, sy + e.h);
  }
  for (let j = 0; j <= e.h; j += step) {
    ctx.moveTo(sx, sy + j);
    ctx.lineTo(sx + e.w, sy + j);
  }
  ctx.stroke();
}

/** The outline of a lightning bolt, relative to the building's middle. */
const BOLT: readonly (readonly [x: number, y: number])[] = [
  [-3, -10],
  [4, -10],
  [1, -2],
  [5, -2],
  [-2, 10],
  [0, 2],
  [-5, 2],
];

function drawNoPower(ctx: Surface2D, e: Building, sx: number, sy: number): void {
  // Stays between 0.4 and 1, so the bolt dims but doesn't vanish.
  const pulse = Math.sin(4 * clock.animTick) * 0.3 + 0.7;
  ctx.fillStyle = `rgba(0,0,0,${0.15 + 0.15 * pulse})`;
  ctx.fillRect(sx, sy, e.w, e.h);
  ctx.beginPath();
  // After beginPath the first lineTo acts as a moveTo, so the loop needs no special first step.
  for (const [x, y] of BOLT) ctx.lineTo(sx + e.w / 2 + x, sy + e.h / 2 + y);
  ctx.closePath();
  ctx.globalAlpha = pulse;
  ctx.fillStyle = '#ffcc00';
  ctx.fill();
  ctx.strokeStyle = '#ff6600';
  ctx.lineWidth = 1.5;
  ctx.stroke();
  // Ends the bolt's pulsing opacity before the label and the level badge are drawn.
  ctx.globalAlpha = look.alpha;
  ctx.font = 'bold 8px monospace';
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  ctx.fillStyle = `rgba(255,100,50,${pulse})`;
  ctx.fillText('NO POWER', sx + e.w / 2, sy + e.h + 10);
}

function drawLevel(ctx: Surface2D, e: Building, sx: number, sy: number): void {
  box(ctx, 'rgba(0,0,0,0.75)', sx + e.w - 14, sy + 1, 13, 12);
  ctx.font = 'bold 9px monospace';
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  ctx.fillStyle = '#ffdd44';
  ctx.fillText(`L${e.upgradeLevel}`, sx + e.w - 8, sy + 7);
  // Puts back the canvas's default baseline for text drawn later.
  ctx.textBaseline = 'alphabetic';
}
