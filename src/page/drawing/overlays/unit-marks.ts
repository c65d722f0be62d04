import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { clock, match, selection, view } from '../../../match/world/state';
import { areAllies } from '../../../match/world/teams';
import type { UnitDef } from '../../../match/world/units';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import { snap } from '../pictures/pixel-grid';
import { surface } from '../surface';
import type { Picture, Surface2D } from '../types';
import { ctlGroupOf } from './control-groups';
import { getHPColor } from './health-colour';
import { selRingBatch } from './ranges';
import { pushRing } from './rings';

const BAR_WIDTH = 22;
const HEALTH_HEIGHT = 4;

/**
 * On units with at least this ring radius, px, the health bar is just above the ring: it would otherwise lie across the
 * hull.
 */
const HP_BAR_RING_MIN = 36;

/** Seconds for which a wrench marks a unit that has healed or repaired another. */
const WRENCH_TIME = 1.5;

const SELECT_DASH = [3, 3];
const NO_DASH: number[] = [];

/** How far the health bar is above the middle of units that are taller than most, px. */
const HP_BAR_LIFT: Partial<Record<Unit['type'], number>> = { ROCKET_LAUNCHER: 21, INFANTRY: 21, BASTION: 46 };

/** All marks over a unit, the same over its full art and its cached picture. */
export function drawUnitOverlays(e: Unit, s: Point): void {
  const { ctx } = surface;
  const { def } = e;
  if (!e.dead) {
    drawBars(ctx, e, s, def);
    if (selection.selectedIds.has(e.id)) drawSelectionRing(ctx, e, s);
  }
  drawGroupDigit(ctx, e, s);
  if (!e.dead) {
    if (e.order.holdPos && areAllies(e.side, match.localSide)) drawHoldBadge(ctx, e, s);
    if (e.vetLevel > 0) drawStars(ctx, e, s);
    if (e.type === 'CIVILIAN' && e.creature?.civName) drawNameTag(ctx, e, s);
  }
  ctx.globalAlpha = 1;
}

function drawBars(ctx: Surface2D, e: Unit, s: Point, def: UnitDef): void {
  const docked = e.state === 'docked';
  if (!docked && !e.noSelect && !def.critter && e.type !== 'CIVILIAN') {
    const share = e.hp / e.maxHp;
    drawBar(ctx, s.x, healthBarTop(e, s.y), HEALTH_HEIGHT, share, getHPColor(share));
  }
  if ((e.flight?.airfieldHealing ?? 0) > 0) drawRepairCross(ctx, e, s);
  if (clock.gameTime - e.lastTreatment < WRENCH_TIME) drawWrench(ctx, s);
  if (def.maxAmmo) {
    const share = (e.ammo ?? 0) / def.maxAmmo;
    drawBar(ctx, s.x, s.y - 13, 3, share, share > 0.3 ? '#ffaa00' : '#ff3300');
  }
  if (def.fuel && !docked) {
    const share = Math.max(0, Math.min(1, (e.flight?.fuel ?? 0) / def.fuel));
    drawBar(ctx, s.x, s.y - 9, 3, share, fuelColour(e, share));
  }
}

function healthBarTop(e: Unit, y: number): number {
  const { ring } = e.def;
  return ring >= HP_BAR_RING_MIN ? y - ring - 4 : y - (HP_BAR_LIFT[e.type] ?? 18);
}

function fuelColour(e: Unit, share: number): string {
  if (share < 0.25) return '#ff3300';
  return e.returningToBase ? '#e0a32e' : '#3fc6d8';
}

/** The y of the upper edge of all bars, stars and badges over a living unit, in world pixels. */
export function topOfMarks(e: Unit): number {
  return healthBarTop(e, e.y) - (e.vetLevel > 0 ? STAR_LIFT + 4 : BADGE_SIDE / 2);
}

/** Draws on whole pixels: a bar that lies between them takes three times as long to fill. */
function drawBar(ctx: Surface2D, x: number, y: number, height: number, share: number, colour: string): void {
  const left = snap(x - BAR_WIDTH / 2);
  const top = snap(y);
  const width = snap(BAR_WIDTH);
  const tall = snap(height);
  ctx.fillStyle = 'rgba(0,0,0,0.6)';
  ctx.fillRect(left, top, width, tall);
  ctx.fillStyle = colour;
  ctx.fillRect(left, top, snap(BAR_WIDTH * share), tall);
  // A rim of half a pixel or less can't be seen.
  if (view.camZoom <= 1) return;
  ctx.strokeStyle = 'rgba(255,255,255,0.2)';
  ctx.lineWidth = 0.5;
  ctx.strokeRect(left, top, width, tall);
}

function drawRepairCross(ctx: Surface2D, e: Unit, s: Point): void {
  ctx.globalAlpha = (0.5 + 0.5 * Math.sin(8 * clock.gameTime)) * Math.min(1, 2 * (e.flight?.airfieldHealing ?? 0));
  writeCentred(ctx, '+', s.x, s.y - 26, 'bold 14px monospace', '#44ff88');
  ctx.globalAlpha = 1;
}

function drawWrench(ctx: Surface2D, s: Point): void {
  const x = s.x + 10;
  const y = s.y - 22;
  ctx.globalAlpha = 0.6 + 0.4 * Math.sin(6 * clock.gameTime);
  ctx.strokeStyle = '#ffdd44';
  ctx.lineWidth = 2;
  ctx.lineCap = 'round';
  ctx.beginPath();
  ctx.moveTo(x - 3, y + 5);
  ctx.lineTo(x + 3, y - 3);
  ctx.stroke();
  ctx.beginPath();
  ctx.arc(x + 4, y - 4, 2.5, -0.5, Math.PI + 0.5);
  ctx.stroke();
  ctx.lineCap = 'butt';
  const q = (12 * clock.gameTime) % 4;
  ctx.fillStyle = '#ffee88';
  ctx.fillRect(x - 4 + q, y - 1 - (q % 3), 1.5, 1.5);
  ctx.fillRect(x + 2 - q, y + 2 + (q % 2), 1.5, 1.5);
  ctx.globalAlpha = 1;
}

/** While units are drawn, their rings are only queued. Afterwards, one merged outline is drawn for each type. */
function drawSelectionRing(ctx: Surface2D, e: Unit, s: Point): void {
  const r = e.def.ring;
  const batch = selRingBatch.selRingGroups;
  if (batch) {
    pushRing(batch, 'select', e.type, s.x, s.y, r * surface.ovScale);
    return;
  }
  ctx.strokeStyle = '#44aaff';
  ctx.lineWidth = 1.5;
  ctx.setLineDash(SELECT_DASH);
  ctx.lineDashOffset = -(Math.floor(8 * clock.animTick) % 8);
  ctx.beginPath();
  ctx.arc(s.x, s.y, r, 0, Math.PI * 2);
  ctx.stroke();
  ctx.setLineDash(NO_DASH);
}

function drawGroupDigit(ctx: Surface2D, e: Unit, s: Point): void {
  const group = ctlGroupOf(e.id);
  if (group === 0) return;
  drawBadge(ctx, e, s, 1, DIGITS[group], '#ffdd44');
}

const DIGITS = ['', '1', '2', '3', '4', '5', '6', '7', '8', '9'];

/** Holding is an order, which only the unit's own side and its allies may see. */
function drawHoldBadge(ctx: Surface2D, e: Unit, s: Point): void {
  drawBadge(ctx, e, s, -1, 'H', '#ffaa00');
}

const BADGE_SIDE = 11;

/** A letter to the left or right of the health bar, so that it never covers the bar. */
function drawBadge(ctx: Surface2D, e: Unit, s: Point, side: -1 | 1, letter: string, colour: string): void {
  const x = s.x + side * (BAR_WIDTH / 2 + 1 + BADGE_SIDE / 2);
  const y = healthBarTop(e, s.y) + HEALTH_HEIGHT / 2;
  ctx.globalAlpha = 1;
  ctx.fillStyle = 'rgba(0,0,0,0.75)';
  ctx.fillRect(x - BADGE_SIDE / 2, y - BADGE_SIDE / 2, BADGE_SIDE, BADGE_SIDE);
  writeCentred(ctx, letter, x, y, 'bold 9px monospace', colour);
}

const STAR_SIZE = 16;
/** Distance from the health bar up to the stars' middles, px. */
const STAR_LIFT = 5;

/**
 * The stars' colours for the veteran levels 1 to 3. The glow is baked into the pictures, since blurring it in every
 * frame would take too long.
 */
const STAR_COLOURS = [
  { colour: '#c0c0c0', glow: '#ffaa00' },
  { colour: '#ffd700', glow: '#ffaa00' },
  { colour: '#ff4444', glow: '#ff0000' },
] as const;

const vetStars: Picture[] = [];
whenPicturesAreLost(() => void (vetStars.length = 0));

function drawStars(ctx: Surface2D, e: Unit, s: Point): void {
  const star = vetStar(Math.min(e.vetLevel, 3));
  const y = healthBarTop(e, s.y) - STAR_LIFT;
  const first = s.x - 3.5 * e.vetLevel + 3.5;
  ctx.globalAlpha = 0.95;
  for (let i = 0; i < e.vetLevel; i++) ctx.drawImage(star, first + 7 * i - STAR_SIZE / 2, y - STAR_SIZE / 2);
}

function vetStar(level: number): Picture {
  return (vetStars[level] ??= bakeStar(level));
}

function bakeStar(level: number): Picture {
  const { picture, ctx } = makePicture(STAR_SIZE, STAR_SIZE);
  const look = STAR_COLOURS[level - 1];
  ctx.shadowColor = look.glow;
  ctx.shadowBlur = 3;
  writeCentred(ctx, '★', STAR_SIZE / 2, STAR_SIZE / 2, 'bold 8px sans-serif', look.colour);
  return picture;
}

function drawNameTag(ctx: Surface2D, e: Unit, s: Point): void {
  ctx.globalAlpha = 0.7;
  ctx.font = '7px monospace';
  ctx.textAlign = 'center';
  ctx.textBaseline = 'bottom';
  ctx.fillStyle = '#dddddd';
  ctx.fillText(e.creature!.civName, s.x, s.y - 12);
  if (e.creature?.civBubble) drawSpeechBubble(ctx, e, s, e.creature.civBubble);
}

function drawSpeechBubble(ctx: Surface2D, e: Unit, s: Point, bubble: { age: number; duration: number }): void {
  const x = s.x + 8;
  const y = s.y - 32;
  ctx.globalAlpha = 0.85 * Math.max(0, bubbleFade(bubble));
  ctx.fillStyle = '#ffffff';
  ctx.strokeStyle = 'rgba(0,0,0,0.3)';
  ctx.lineWidth = 0.5;
  ctx.beginPath();
  ctx.moveTo(x, y);
  ctx.arcTo(x + 19, y, x + 19, y + 12, 3);
  ctx.arcTo(x + 19, y + 12, x - 3, y + 12, 3);
  ctx.lineTo(x + 5, y + 12);
  ctx.lineTo(x - 2, y + 17);
  ctx.lineTo(x + 3, y + 12);
  ctx.arcTo(x - 3, y + 12, x - 3, y, 3);
  ctx.arcTo(x - 3, y, x, y, 3);
  ctx.closePath();
  ctx.fill();
  ctx.stroke();
  const phase = (3 * clock.gameTime + (e.creature!.civName === 'Ommet' ? 0 : 1.5)) % 3;
  for (let i = 0; i < 3; i++) {
    ctx.fillStyle = i <= phase ? 'rgba(80,80,80,0.7)' : 'rgba(80,80,80,0.2)';
    ctx.beginPath();
    ctx.arc(x + 3 + 5 * i, y + 6, 1.5, 0, Math.PI * 2);
    ctx.fill();
  }
}

function bubbleFade({ age, duration }: { age: number; duration: number }): number {
  if (age < 0.3) return age / 0.3;
  return age > duration - 0.5 ? (duration - age) / 0.5 : 1;
}

function writeCentred(ctx: Surface2D, text: string, x: number, y: number, font: string, colour: string): void {
  ctx.font = font;
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  ctx.fillStyle = colour;
  ctx.fillText(text, x, y);
}
