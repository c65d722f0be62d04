import { siloBlastRadius, siloReach } from '../../../match/strikes/silo';
import { tacticalInboundTargets, tacticalRangePx } from '../../../match/strikes/tactical-launcher';
import { tileUnder } from '../../../match/vision/queries';
import { BDEF } from '../../../match/world/buildings';
import { type Building, type Entity, getById } from '../../../match/world/entity';
import { distSq } from '../../../match/world/geometry';
import { FOG_HIDDEN, FOG_VISIBLE, TILE } from '../../../match/world/match-setup';
import { TAU } from '../../../match/world/numbers';
import { clock, fog, match, pointer, view } from '../../../match/world/state';
import type { Armed } from '../../input/armed';
import { fillDisc } from '../brush';
import { surface } from '../surface';
import type { RingCircle, Surface2D } from '../types';
import { drawMergedRings, RING_STYLES, type RingStyleName } from './rings';

const SOLID: number[] = [];

// ---------------------------------------------------------------- the armed crosshairs

/** How a crosshair looks; lengths are in px. */
interface Crosshair {
  /** Opacity of the blast's area: its mean, and how far it pulses up and down. */
  area: number;
  pulse: number;
  /** Opacity of the area's rim and of the cross. */
  rim: number;
  cross: number;
  /** Where the four arms begin and end. */
  gap: number;
  arm: number;
  dot: number;
  /** A ring inside the cross; 0 for none. */
  ring: number;
}

const SILO: Crosshair = { area: 0.075, pulse: 0.04, rim: 0.4, cross: 0.9, gap: 6, arm: 24, dot: 3, ring: 12 };
const DRONE: Crosshair = { area: 0.048, pulse: 0.024, rim: 0.35, cross: 0.8, gap: 5, arm: 20, dot: 2.5, ring: 0 };
const TACTICAL: Crosshair = { area: 0.075, pulse: 0.04, rim: 0.4, cross: 0.9, gap: 5, arm: 18, dot: 2.5, ring: 0 };

const OUT_OF_REACH = 'rgb(255,60,60)';
const ORANGE = 'rgb(255,80,0)';
const BLUE = 'rgb(80,200,255)';
const GREY = 'rgb(200,200,200)';

/*
 * The reach of the aimed launchers, and the area that a strike at the pointer would hit. The area is red when the
 * pointer is out of reach.
 */

export function drawSiloAim({ shooterIds }: Armed<'silo'>): void {
  const silos = launchers(shooterIds);
  const colour = drawReach(silos, 'aimMissile', siloReach) ? ORANGE : OUT_OF_REACH;
  const widest = silos.reduce((radius, silo) => Math.max(radius, siloBlastRadius(silo)), 0);
  drawCrosshair(SILO, widest, colour);
}

/** A drone reaches every place, so no reach is drawn. */
export function drawDroneAim(): void {
  drawCrosshair(DRONE, BDEF.SHADOW_LAUNCHER.aoeRadius ?? 150, GREY);
}

export function drawTacticalAim({ shooterIds }: Armed<'tactical'>): void {
  const aimed = launchers(shooterIds);
  const isInReach = drawReach(aimed, 'aimTactical', tacticalRangePx);
  drawCrosshair(TACTICAL, aimed[0]?.def.aoeRadius ?? 0, isInReach ? BLUE : OUT_OF_REACH);
}

function launchers(ids: readonly number[]): Building[] {
  return ids.map(getById).filter((launcher): launcher is Building => !!launcher?.isBuilding);
}

/** Draws one outline around all that the launchers reach; true when the pointer is inside. */
function drawReach(aimed: readonly Building[], style: RingStyleName, reachOf: (launcher: Building) => number): boolean {
  const { camX, camY } = view;
  const circles: RingCircle[] = [];
  let isInReach = false;
  for (const launcher of aimed) {
    const reach = reachOf(launcher);
    circles.push([launcher.x - camX, launcher.y - camY, reach]);
    isInReach ||= distSq(launcher, pointer.mouseWorld) <= reach * reach;
  }
  const look = RING_STYLES[style];
  const grown = markScale();
  const readable = grown === 1 ? look : { ...look, lw: look.lw * grown, dash: look.dash.map((px) => px * grown) };
  drawMergedRings(readable, circles, style);
  return isInReach;
}

/**
 * Below this zoom the marks no longer shrink with the map, because players zoom out that far to aim at distant places.
 */
const SMALLEST_ZOOM = 0.5;

function markScale(): number {
  return Math.max(1, SMALLEST_ZOOM / view.camZoom);
}

function drawCrosshair(look: Readonly<Crosshair>, blastRadius: number, colour: string): void {
  const { ctx } = surface;
  const x = pointer.mouseWorld.x - view.camX;
  const y = pointer.mouseWorld.y - view.camY;
  ctx.fillStyle = colour;
  ctx.strokeStyle = colour;
  ctx.lineCap = 'butt';
  ctx.globalAlpha = look.area + look.pulse * Math.sin(4 * clock.gameTime);
  fillDisc(ctx, x, y, blastRadius);
  const grown = markScale();
  // The blast's area is still the current path.
  strokeRim(ctx, colour, look.rim, grown);
  ctx.globalAlpha = look.cross;
  ctx.lineWidth = 2 * grown;
  strokeArms(ctx, x, y, look.gap * grown, look.arm * grown);
  fillDisc(ctx, x, y, look.dot * grown);
  if (look.ring > 0) {
    ctx.globalAlpha = 0.7;
    ctx.lineWidth = 1.5 * grown;
    strokeCircle(ctx, x, y, look.ring * grown);
  }
  ctx.globalAlpha = 1;
}

/** Coloured dashes with dark ones between them, which show on grass as well as on water. */
function strokeRim(ctx: Surface2D, colour: string, alpha: number, grown: number): void {
  const dash = 4 * grown;
  ctx.lineWidth = grown;
  ctx.setLineDash([dash, dash]);
  ctx.globalAlpha = 0.3;
  ctx.strokeStyle = '#000';
  ctx.lineDashOffset = dash;
  ctx.stroke();
  ctx.globalAlpha = alpha;
  ctx.strokeStyle = colour;
  ctx.lineDashOffset = 0;
  ctx.stroke();
  ctx.setLineDash(SOLID);
}

function strokeArms(ctx: Surface2D, x: number, y: number, from: number, to: number): void {
  ctx.beginPath();
  for (const side of [-1, 1]) {
    ctx.moveTo(x + side * from, y);
    ctx.lineTo(x + side * to, y);
    ctx.moveTo(x, y + side * from);
    ctx.lineTo(x, y + side * to);
  }
  ctx.stroke();
}

function strokeCircle(ctx: Surface2D, x: number, y: number, r: number): void {
  ctx.beginPath();
  ctx.arc(x, y, r, 0, TAU);
  ctx.stroke();
}

// ---------------------------------------------------------------- tactical strikes under way

const INBOUND = 'rgb(255,70,60)';

/** How far a mark floats over a unit's middle and over a building's roof, px. */
const OVER_UNIT = 26;
const OVER_ROOF = 16;

/** A mark over each target of the player's tactical missiles, with the number of missiles flying and waiting. */
export function drawTacticalOrders(): void {
  const inbound = tacticalInboundTargets(match.localSide);
  if (inbound.length === 0) return;
  const { ctx } = surface;
  const bob = 3 * Math.sin(3 * clock.gameTime);
  ctx.fillStyle = INBOUND;
  ctx.strokeStyle = INBOUND;
  ctx.lineCap = 'butt';
  ctx.lineWidth = 2;
  ctx.globalAlpha = 0.8 + 0.2 * Math.sin(6 * clock.gameTime);
  for (const { e, count } of inbound) {
    if (!isShown(e)) continue;
    const lift = e.isBuilding ? (e.h || TILE) / 2 + OVER_ROOF : OVER_UNIT;
    drawInboundMark(ctx, e.x - view.camX, e.y - view.camY - lift + bob, count);
  }
  ctx.globalAlpha = 1;
}

/** A unit's mark disappears with it in the fog; a building's stays where the building was seen. */
function isShown(e: Entity): boolean {
  if (fog.noFog || !fog.fogMap) return true;
  const tile = tileUnder(e.x, e.y);
  const sight = tile < 0 ? FOG_HIDDEN : fog.fogMap[tile];
  return sight === FOG_VISIBLE || (e.isBuilding && sight !== FOG_HIDDEN);
}

function drawInboundMark(ctx: Surface2D, x: number, y: number, count: number): void {
  strokeCircle(ctx, x, y, 8);
  strokeArms(ctx, x, y, 5, 13);
  fillDisc(ctx, x, y, 1.8);
  if (count < 2) return;
  ctx.font = 'bold 11px sans-serif';
  ctx.textAlign = 'left';
  ctx.textBaseline = 'middle';
  ctx.fillText(`×${count}`, x + 15, y);
}
