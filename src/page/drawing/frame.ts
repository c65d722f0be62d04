import { isSubmergedSub } from '../../match/movement/submarines';
import { isMapView } from '../../match/world/camera';
import type { Unit } from '../../match/world/entity';
import { isAircraft } from '../../match/world/entity';
import type { Missile } from '../../match/world/records/strikes';
import { clock, field, frame, shock, view } from '../../match/world/state';
import { clearBuildBars, flushBuildBars } from './buildings/build-bars';
import { drawRadiationClouds } from './effects/fallout';
import { drawAirTrails, drawFightMarks } from './effects/ground';
import { drawEffects } from './effects/pass';
import { bldgCulled, drawBuilding, isNearBridge } from './field/buildings';
import { drawDockedAircraft } from './field/docked-aircraft';
import { rehearseWhenIdle } from './field/rehearsal';
import { drawUnit } from './field/units';
import { drawWalls } from './field/walls';
import { drawRememberedBuildings } from './impostors/ghosts';
import { drawAirOpOverlay } from './overlays/air-missions';
import { drawSentinelLinks } from './overlays/battery-links';
import { drawCoPresence, drawCoPresenceTop } from './overlays/co-presence';
import { groupTable } from './overlays/control-groups';
import { drawHoverPlate } from './overlays/hover-plate';
import { drawAwacsOverlay, drawDragRect, drawPeaceBoundary } from './overlays/map-overlays';
import { drawMapPings } from './overlays/map-pings';
import { drawOrdersUnderWay } from './overlays/orders-under-way';
import { drawPreview } from './overlays/previews';
import {
  drawSelectedUnitRangeRings,
  drawSelectionRangeRings,
  flushSelRings,
  selRingsBegin,
  selRingsEnd,
} from './overlays/ranges';
import { drawSelectedRoutes } from './overlays/routes';
import { drawCarpetRuns } from './overlays/strike-previews';
import { drawTacticalOrders } from './overlays/targeting-marks';
import { grid, snap } from './pictures/pixel-grid';
import { drawBombs } from './projectiles/bombs';
import { drawMissiles, drawShells } from './projectiles/draw';
import { spriteDecodePoll } from './sprites/decoding';
import { surface } from './surface';
import { drawOceanLife } from './terrain/fish';
import { drawBridgeOverlay, drawMap } from './terrain/map-layer';
import { drawTracks } from './terrain/tracks';
import { drawWakes } from './terrain/wakes';
import type { Surface2D } from './types';

/** Draws one frame of the match, layer over layer. */
export function render(): void {
  const { ctx } = surface;
  beginFrame(ctx);
  const { camX, camY } = view;
  enterWorld(ctx);
  drawWorld(isMapView());
  grid.scale = 0;
  ctx.restore();
  view.camX = camX;
  view.camY = camY;
  drawScreenEffects(ctx);
  rehearseWhenIdle();
}

/**
 * The opaque fill clears the screen. All settings are set again, so that a frame starts clean even if the one before it
 * failed.
 */
function beginFrame(ctx: Surface2D): void {
  const density = view.renderDpr > 0 ? view.renderDpr : 1;
  ctx.setTransform(density, 0, 0, density, 0, 0);
  spriteDecodePoll();
  ctx.globalAlpha = 1;
  ctx.globalCompositeOperation = 'source-over';
  ctx.fillStyle = '#000';
  ctx.fillRect(0, 0, view.viewW, view.viewH);
}

/** From this strength on, a shake also turns the picture. */
const TURNING_SHAKE = 10;

/**
 * Zoom and shake go into the transform. While the world is drawn, the camera and the shake are rounded to whole screen
 * pixels, so that everything stays aligned.
 */
function enterWorld(ctx: Surface2D): void {
  const zoom = view.camZoom;
  const isTurned = shock.shakeIntensity > TURNING_SHAKE;
  const density = view.renderDpr > 0 ? view.renderDpr : 1;
  const scale = zoom * density;
  grid.scale = isTurned ? 0 : scale;
  grid.lean = isTurned ? shock.shakeIntensity * 0.002 : 0;
  ctx.save();
  ctx.scale(zoom, zoom);
  ctx.translate(snap(shock.shakeX), snap(shock.shakeY));
  if (isTurned) {
    const cx = view.viewW / (2 * zoom);
    const cy = view.viewH / (2 * zoom);
    ctx.translate(cx, cy);
    ctx.rotate(grid.lean * Math.sin(25 * clock.gameTime));
    ctx.translate(-cx, -cy);
  }
  view.camX = Math.round(view.camX * scale) / scale;
  view.camY = Math.round(view.camY * scale) / scale;
}

/**
 * The map view leaves out small details such as tracks, wakes and shells: they are too small to be seen from so far
 * away, and their number grows during a match.
 */
function drawWorld(mapView: boolean): void {
  drawMap();
  if (!mapView) drawGround();
  drawRememberedBuildings();
  clearBuildBars();
  groupTable.frame = 1;
  drawStandingBuildings();
  drawFallenBuildings();
  flushBuildBars();

  drawUnderUnits();
  if (!mapView) drawAirTrails();
  drawMissiles(mIsSiloClimb);
  selRingsBegin();
  drawShips();
  drawBridgeOverlay();
  if (surface.bridgeTiles.length > 0) {
    if (!mapView) drawFightMarks(true);
    drawBridgeSideBuildings();
  }
  for (const unit of frame.visibleLandUnits) if (!unit.death?.drowned) drawUnit(unit);
  flushSelRings();
  drawPeaceBoundary();
  drawRadiationClouds();
  drawAircraft();
  selRingsEnd();
  groupTable.frame = 0;

  drawEffects();
  drawMissiles(isFlyingFree);
  drawPreview('over units');
  drawTacticalOrders();
  if (!mapView) {
    drawBombs();
    drawShells();
  }
  drawPlans();
  drawHoverPlate();
  drawMapPings();
  drawSelectedRoutes();
  drawCoPresenceTop();
}

function drawGround(): void {
  drawOceanLife();
  drawTracks();
  drawWakes();
  drawFightMarks(false);
}

/** Buildings beside a bridge wait until its deck is drawn. */
function drawStandingBuildings(): void {
  drawWalls();
  for (const building of frame.frameBuildings) {
    if (building.def.wall || building.dead || bldgCulled(building)) continue;
    if (!isNearBridge(building)) drawBuilding(building);
  }
}

/** Seconds that a destroyed building takes to fade. */
const RUIN_TIME = 2;

function drawFallenBuildings(): void {
  for (const entity of field.entities) {
    if (!entity.dead || !entity.isBuilding || entity.deadTimer >= RUIN_TIME) continue;
    if (!bldgCulled(entity)) drawBuilding(entity);
  }
}

function drawBridgeSideBuildings(): void {
  for (const building of frame.frameBuildings) {
    if (!building.dead && !bldgCulled(building) && isNearBridge(building)) drawBuilding(building);
  }
  flushBuildBars();
}

function drawUnderUnits(): void {
  drawSelectionRangeRings();
  drawSentinelLinks();
  drawSelectedUnitRangeRings();
  drawAwacsOverlay();
  drawAirOpOverlay();
  drawPreview('under units');
  drawCoPresence();
}

/** Sinking ships and submerged submarines are drawn first, so that other ships cover them. */
function drawShips(): void {
  for (const unit of frame.visibleSeaUnits) if (isUnderWater(unit)) drawUnit(unit);
  for (const unit of frame.visibleSeaUnits) if (!isUnderWater(unit)) drawUnit(unit);
  flushSelRings();
}

function isUnderWater(unit: Unit): boolean {
  return unit.dead || isSubmergedSub(unit);
}

/** Draws the aircraft, and then the orbital weapon above them all. */
function drawAircraft(): void {
  let orbital = false;
  for (const unit of frame.visibleAirUnits) {
    if (unit.type === 'DEATHRAY') orbital = true;
    else if (unit.state === 'docked' && isAircraft(unit)) drawDockedAircraft(unit);
    else drawUnit(unit);
  }
  flushSelRings();
  if (!orbital) return;
  for (const unit of frame.visibleAirUnits) if (unit.type === 'DEATHRAY') drawUnit(unit);
}

/** Seconds that an interceptor missile needs to leave its launch cell. */
const CELL_CLIMB_TIME = 0.2;

/** Whether the missile is still inside the ship or vehicle that fired it, which must then cover the missile. */
function mIsSiloClimb(m: Missile): boolean {
  if (m.vlsIntercept) return m.phase === 'rising' && (m.age ?? 0) < CELL_CLIMB_TIME;
  return Boolean(m.zeusMissile) && (!m.phase || m.phase === 'rising');
}

function isFlyingFree(m: Missile): boolean {
  return !mIsSiloClimb(m);
}

/** Shows what the player is about to order, and orders that are on their way. */
function drawPlans(): void {
  drawDragRect();
  drawCarpetRuns();
  drawOrdersUnderWay();
  drawPreview('on top');
}

/** Below this opacity a screen effect can't be seen. */
const FAINT = 0.01;

function drawScreenEffects(ctx: Surface2D): void {
  if (shock.screenFlashAlpha > FAINT) coverScreen(ctx, 'rgb(255,255,240)', shock.screenFlashAlpha);
  if (shock.screenVignetteAlpha > FAINT) coverScreen(ctx, vignetteGradient(ctx), shock.screenVignetteAlpha);
}

function coverScreen(ctx: Surface2D, fill: string | CanvasGradient, alpha: number): void {
  ctx.globalAlpha = alpha;
  ctx.fillStyle = fill;
  ctx.fillRect(0, 0, view.viewW, view.viewH);
  ctx.globalAlpha = 1;
}

const vignette = { gradient: null as CanvasGradient | null, w: 0, h: 0 };

function vignetteGradient(ctx: Surface2D): CanvasGradient {
  const { viewW, viewH } = view;
  if (vignette.gradient && vignette.w === viewW && vignette.h === viewH) return vignette.gradient;
  const gradient = ctx.createRadialGradient(viewW / 2, viewH / 2, viewW * 0.3, viewW / 2, viewH / 2, viewW * 0.7);
  gradient.addColorStop(0, 'rgba(0,0,0,0)');
  gradient.addColorStop(1, 'rgba(0,0,0,1)');
  vignette.gradient = gradient;
  vignette.w = viewW;
  vignette.h = viewH;
  return gradient;
}
