import { AIR_FIELD_ART, AIR_FIELD_SCALE, AIRBASE_GEO } from '../../../match/air/field-layout';
import type { Building } from '../../../match/world/entity';
import { clock, view } from '../../../match/world/state';
import { box, disc, fillDisc } from '../brush';
import { surface } from '../surface';
import type { BuildingLook, BuildingPalette, Surface2D } from '../types';

/* Places are in units of `AIR_FIELD_ART` from the middle of the field; rubble, grass and fence use world pixels. */

const { rw0, rw1, rwY, rwH, txY, laneY, laneW, laneE, touchdown, spots, hangars, tower, fuel } = AIR_FIELD_ART;

const PAINT = '#e6e6e0';
const YELLOW = '#e2c04a';
const SOLID: number[] = [];

interface AirfieldArtOptions {
  damaged: boolean;
  wrecked: boolean;
}

/** The airfield in its place on the map. */
export function drawBuilding_AIRFIELD(
  e: Building,
  _sx: number,
  _sy: number,
  _W: number,
  _H: number,
  { C }: BuildingLook,
): void {
  const damaged = e.hp < 0.6 * e.maxHp;
  const options = { damaged, wrecked: e.dead };
  drawAirfield(surface.ctx, e.x - view.camX, e.y - view.camY, C, clock.gameTime, options);
}

/** Draws the field around the middle of its footprint; `t` is the clock in seconds. Aircraft are drawn elsewhere. */
function drawAirfield(
  ctx: Surface2D,
  cx: number,
  cy: number,
  C: BuildingPalette,
  t: number,
  { damaged, wrecked }: AirfieldArtOptions,
): void {
  ctx.save();
  ctx.translate(cx, cy);
  if (wrecked) drawRubble(ctx);
  else {
    drawGrounds(ctx);
    ctx.save();
    ctx.scale(AIR_FIELD_SCALE, AIR_FIELD_SCALE);
    drawRunway(ctx);
    drawEdgeLights(ctx, t);
    drawTaxiway(ctx);
    drawApron(ctx, C);
    drawLanes(ctx);
    drawSpots(ctx);
    for (const hangar of hangars) drawHangar(ctx, hangar, C);
    box(ctx, '#3a3c41', -74, -8, 6, 50);
    drawTower(ctx, C, t);
    drawFuelFarm(ctx);
    drawFloodlights(ctx);
    drawWindSock(ctx, t);
    if (damaged) drawDamage(ctx, t);
    ctx.restore();
    ctx.strokeStyle = 'rgba(200,210,220,0.35)';
    ctx.lineWidth = 1;
    ctx.strokeRect(-AIRBASE_GEO.w / 2 + 0.5, -AIRBASE_GEO.h / 2 + 0.5, AIRBASE_GEO.w - 1, AIRBASE_GEO.h - 1);
  }
  ctx.restore();
}

function drawRubble(ctx: Surface2D): void {
  const { w, h } = AIRBASE_GEO;
  ctx.beginPath();
  ctx.rect(-w / 2, -h / 2, w, h);
  ctx.clip();
  box(ctx, '#2a2724', -w / 2, -h / 2, w, h);
  ctx.fillStyle = '#1a1816';
  for (let i = 0; i < 18; i++) fillDisc(ctx, -w / 2 + ((53 * i) % w), -h / 2 + ((29 * i) % h), 5 + 3 * (i % 4));
  box(ctx, '#3a3632', -w / 2 + 14, -h / 2 + 26, 52, 16);
  box(ctx, '#3a3632', w / 2 - 66, h / 2 - 40, 40, 13);
}

/** Shadow, grass and fence, in world pixels. */
function drawGrounds(ctx: Surface2D): void {
  const { w, h, rw1: end, rwY: line } = AIRBASE_GEO;
  box(ctx, 'rgba(0,0,0,0.25)', -w / 2 + 3, -h / 2 + 3, w, h);
  box(ctx, '#2f4a2a', -w / 2, -h / 2, w, h);
  ctx.strokeStyle = 'rgba(190,196,204,0.45)';
  ctx.lineWidth = 0.8;
  ctx.setLineDash([3, 2]);
  ctx.strokeRect(-w / 2 + 4, -h / 2 + 4, w - 8, h - 8);
  ctx.setLineDash(SOLID);
  ctx.fillStyle = '#9aa0a8';
  for (const x of [-w / 2 + 4, w / 2 - 4]) for (const y of [-h / 2 + 4, h / 2 - 4]) ctx.fillRect(x - 1, y - 1, 2, 2);
  ctx.fillStyle = '#d8c060';
  for (const side of [-1, 1]) for (const i of [1, 2]) ctx.fillRect(side * (end + 3 * i) - 0.8, line - 0.8, 1.6, 1.6);
}

function drawRunway(ctx: Surface2D): void {
  const top = rwY - rwH / 2;
  const length = rw1 - rw0;
  box(ctx, '#26272b', rw0 - 4, top - 2, length + 8, rwH + 4);
  box(ctx, '#35373c', rw0, top, length, rwH);
  ctx.fillStyle = '#4a4c52';
  for (let x = rw0; x < rw1; x += 9) ctx.fillRect(x, top, 4, rwH);
  box(ctx, 'rgba(0,0,0,0.22)', -touchdown - 6, rwY - 3, 30, 6);
  box(ctx, 'rgba(0,0,0,0.22)', rw1 - 60, rwY - 3, 30, 6);
  ctx.fillStyle = PAINT;
  ctx.fillRect(rw0, top, length, 1);
  ctx.fillRect(rw0, top + rwH - 1, length, 1);
  for (let i = 0; i < 4; i++) {
    ctx.fillRect(rw0 + 3, rwY - 5 + 3 * i, 8, 1.6);
    ctx.fillRect(rw1 - 11, rwY - 5 + 3 * i, 8, 1.6);
  }
  ctx.fillRect(rw0 + 13, top + 1, 1, rwH - 2);
  ctx.fillRect(rw1 - 14, top + 1, 1, rwH - 2);
  // The centre line ends before the numbers.
  for (let x = rw0 + 28; x <= rw1 - 32; x += 8) ctx.fillRect(x, rwY - 0.5, 4, 1);
  ctx.font = 'bold 5px monospace';
  ctx.textAlign = 'center';
  ctx.textBaseline = 'alphabetic';
  ctx.fillText('09', rw0 + 22, rwY + 2);
  ctx.fillText('27', rw1 - 22, rwY + 2);
}

const EDGE_LIGHTS = 20;

/** Along each edge of the runway, three lit lights move from west to east. */
function drawEdgeLights(ctx: Surface2D, t: number): void {
  const step = Math.floor(9 * t);
  for (let i = 0; i < EDGE_LIGHTS; i++) {
    const x = rw0 + 2 + (i * (rw1 - rw0 - 4)) / (EDGE_LIGHTS - 1);
    const isLit = (((step - i) % EDGE_LIGHTS) + EDGE_LIGHTS) % EDGE_LIGHTS < 3;
    ctx.fillStyle = isLit ? '#fff7b0' : '#8a7a2a';
    ctx.fillRect(x - 0.7, rwY - rwH / 2 - 2.6, 1.4, 1.4);
    ctx.fillRect(x - 0.7, rwY + rwH / 2 + 1.2, 1.4, 1.4);
    if (!isLit) continue;
    disc(ctx, 'rgba(255,240,150,0.35)', x, rwY - rwH / 2 - 2, 3);
  }
}

function drawTaxiway(ctx: Surface2D): void {
  const edge = rwY + rwH / 2;
  box(ctx, '#3a3c41', rw0, txY - 4, rw1 - rw0, 8);
  box(ctx, '#3a3c41', rw0, edge, 9, txY - edge);
  box(ctx, '#3a3c41', rw1 - 9, edge, 9, txY - edge);
  ctx.fillStyle = YELLOW;
  for (let x = rw0 + 10; x < rw1 - 10; x += 7) ctx.fillRect(x, txY - 0.5, 3.5, 1);
  ctx.fillRect(rw0 + 4, edge + 1, 1, txY - edge - 5);
  ctx.fillRect(rw1 - 5, edge + 1, 1, txY - edge - 5);
  box(ctx, '#f0d060', rw0 + 1, edge + 2, 7, 1);
  box(ctx, '#f0d060', rw1 - 8, edge + 2, 7, 1);
}

function drawApron(ctx: Surface2D, C: BuildingPalette): void {
  const top = txY + 4;
  const bottom = AIR_FIELD_ART.h / 2 - 4;
  box(ctx, '#44464c', -64, top, 128, bottom - top);
  ctx.strokeStyle = 'rgba(0,0,0,0.18)';
  ctx.lineWidth = 0.6;
  ctx.beginPath();
  for (let x = -64; x <= 64; x += 16) {
    ctx.moveTo(x, top);
    ctx.lineTo(x, bottom);
  }
  for (let y = top; y <= bottom; y += 16) {
    ctx.moveTo(-64, y);
    ctx.lineTo(64, y);
  }
  ctx.stroke();
  box(ctx, C.acc, -64, top, 128, 1.2);
}

function drawLanes(ctx: Surface2D): void {
  box(ctx, '#3d3f45', -74, laneY - 5, 148, 10);
  for (const x of [laneW, laneE]) box(ctx, '#3d3f45', x - 4, txY, 8, laneY - txY);
  ctx.fillStyle = YELLOW;
  for (let x = -70; x < 70; x += 7) ctx.fillRect(x, laneY - 0.5, 3.5, 1);
  for (let y = txY + 4; y < laneY - 4; y += 6) for (const x of [laneW, laneE]) ctx.fillRect(x - 0.5, y, 1, 3);
  ctx.beginPath();
  for (const x of [-30, 10, 50]) {
    ctx.moveTo(x - 3, laneY - 2.5);
    ctx.lineTo(x - 6, laneY);
    ctx.lineTo(x - 3, laneY + 2.5);
    ctx.closePath();
  }
  ctx.fill();
}

function drawSpots(ctx: Surface2D): void {
  ctx.strokeStyle = 'rgba(230,220,120,0.5)';
  ctx.lineWidth = 0.8;
  ctx.setLineDash([2, 1.5]);
  for (const { x, y } of spots) ctx.strokeRect(x - 9.5, y - 9, 19, 18);
  ctx.setLineDash(SOLID);
  ctx.font = '4px monospace';
  ctx.textAlign = 'left';
  ctx.textBaseline = 'alphabetic';
  spots.forEach(({ x, y }, i) => {
    box(ctx, YELLOW, x - 0.5, y - 9, 1, 8);
    ctx.fillRect(x - 4, y - 9.5, 8, 1);
    ctx.fillStyle = '#9aa0a8';
    ctx.fillText(String(i + 1).padStart(2, '0'), x - 9, y + 8);
  });
  ctx.textAlign = 'center';
}

/** The doors face the apron. */
function drawHangar(ctx: Surface2D, { x, y, w, h }: (typeof hangars)[number], C: BuildingPalette): void {
  box(ctx, 'rgba(0,0,0,0.35)', x + 2, y + 2, w, h);
  box(ctx, C.mid, x, y, w, h);
  ctx.fillStyle = C.roof;
  for (let band = y + 2; band < y + h - 1; band += 3) ctx.fillRect(x, band, w, 1.4);
  box(ctx, C.lite, x, y + h / 2 - 1, w, 2);
  box(ctx, C.dark, x + w - 3, y + 2, 3, h - 4);
  box(ctx, '#101216', x + w - 2, y + 4, 2, h - 8);
  box(ctx, C.acc, x, y, 2, h);
}

function drawTower(ctx: Surface2D, C: BuildingPalette, t: number): void {
  const { x, y, w, h } = tower;
  box(ctx, 'rgba(0,0,0,0.4)', x + 4, y + 4, w, h);
  box(ctx, C.mid, x, y, w, h);
  box(ctx, C.base, x + 2, y + 2, w - 4, h - 4);
  box(ctx, C.win, x + 4, y + 4, w - 8, h - 8);
  box(ctx, 'rgba(255,255,255,0.5)', x + 5, y + 5, w - 12, 2);
  box(ctx, C.acc, x, y + h - 2, w, 2);
  const cx = x + w / 2;
  const cy = y + h / 2;
  disc(ctx, '#ff3b3b', cx, cy, 1.6);
  ctx.fillStyle = 'rgba(255,60,60,0.35)';
  ctx.beginPath();
  ctx.moveTo(cx, cy);
  ctx.arc(cx, cy, 14, 3 * t, 3 * t + 0.5);
  ctx.closePath();
  ctx.fill();
  box(ctx, '#c9ced4', x + w - 3, y - 8, 1, 8);
  box(ctx, '#ff6b6b', x + w - 3.5, y - 9, 2, 2);
}

function drawFuelFarm(ctx: Surface2D): void {
  const { x, y, w, h } = fuel;
  box(ctx, '#3d4046', x, y, w, h);
  ctx.strokeStyle = '#6a6e75';
  ctx.lineWidth = 1;
  ctx.strokeRect(x + 0.5, y + 0.5, w - 1, h - 1);
  for (const row of [y + 8, y + 21]) {
    disc(ctx, 'rgba(0,0,0,0.35)', x + 9, row + 2, 5.5);
    disc(ctx, '#d7d9dc', x + 8, row, 5.5);
    disc(ctx, '#a9adb3', x + 8, row, 3);
    disc(ctx, '#ffffff', x + 6.5, row - 1.5, 1.5);
  }
  box(ctx, YELLOW, x + 2, y + h - 3, w - 4, 1);
  box(ctx, '#2b2e33', 66, 40, 14, 4);
  box(ctx, YELLOW, 67, 41, 4, 2);
}

const MASTS = [
  [-62, 44],
  [62, 44],
  [-62, txY + 7],
  [62, txY + 7],
] as const;

function drawFloodlights(ctx: Surface2D): void {
  for (const [x, y] of MASTS) {
    box(ctx, '#d0d4d8', x - 0.7, y - 0.7, 1.4, 1.4);
    const pool = ctx.createRadialGradient(x, y, 0, x, y, 15);
    pool.addColorStop(0, 'rgba(255,245,200,0.2)');
    pool.addColorStop(1, 'rgba(255,245,200,0)');
    disc(ctx, pool, x, y, 15);
  }
}

function drawWindSock(ctx: Surface2D, t: number): void {
  ctx.save();
  ctx.translate(-84, 44);
  box(ctx, '#d0d4d8', 0, -6, 1, 6);
  ctx.rotate(-0.4 + 0.3 * Math.sin(1.6 * t));
  box(ctx, '#ff8c2b', 0, -6, 7, 2.2);
  box(ctx, '#fff', 2.3, -6, 1.2, 2.2);
  ctx.fillRect(4.6, -6, 1.2, 2.2);
  ctx.restore();
}

const CRATERS = [
  [-20, 10, 6],
  [30, -34, 5],
  [10, 30, 4.5],
  [-50, -20, 4],
] as const;

/** Craters, and the southern hangar burnt out and smoking. */
function drawDamage(ctx: Surface2D, t: number): void {
  for (const [x, y, r] of CRATERS) {
    disc(ctx, 'rgba(15,12,10,0.8)', x, y, r);
    disc(ctx, 'rgba(60,50,40,0.5)', x, y, r + 3);
  }
  const { x, y, w, h } = hangars[1];
  box(ctx, 'rgba(20,16,12,0.85)', x, y, w, h);
  box(ctx, '#3a2f26', x + 3, y + 3, w - 8, 4);
  box(ctx, '#3a2f26', x + 6, y + 12, 8, 5);
  const m = (0.7 * t) % 1;
  disc(ctx, `rgba(40,40,40,${0.5 * (1 - m)})`, x + 8 - 6 * m, y + 8 - 18 * m, 4 + 8 * m);
}
