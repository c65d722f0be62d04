import { isEntityVisible } from '../../../match/vision/queries';
import { BDEF } from '../../../match/world/buildings';
import { isBoxInView } from '../../../match/world/camera';
import type { Building } from '../../../match/world/entity';
import { FOG_SEEN, FOG_VISIBLE, T_BRIDGE, TILE } from '../../../match/world/match-setup';
import { fog, ground, selection, view } from '../../../match/world/state';
import { isEnemySide } from '../../../match/world/teams';
import { getTile } from '../../../match/world/tiles';
import { drawBuildingArt } from '../buildings/pipeline';
import { drawBlip } from '../impostors/blips';
import { lodTryDraw } from '../impostors/draw';
import { notesOfEach } from '../memory';
import { drawBuildingOverlays } from '../overlays/building-marks';
import { surface } from '../surface';

/** Buildings up to this many world pixels outside the view are drawn, since their art may reach into it. */
const BLDG_CULL_PAD = 20;

/** Seconds that a destroyed building takes to fade. */
const DEATH_FADE = 2;

/** Opacity of a building that stands on ground out of sight. Enemy buildings are never dimmed. */
const FOG_DIM = 0.65;

/** Draws one building: as a blip in the map view, otherwise from its cached picture or in full. */
export function drawBuilding(e: Building): void {
  if (isEnemySide(e.side) && !isEntityVisible(e)) return;
  if (bldgCulled(e)) return;
  const sight = sightOf(e);
  if (drawBlip(e, e.x - view.camX, e.y - view.camY, sight)) return;
  // A cached picture can't be dimmed.
  if (sight !== FOG_SEEN && lodTryDraw(e)) return;

  const { ctx } = surface;
  const fade = e.dead ? Math.max(0, 1 - e.deadTimer / DEATH_FADE) : 1;
  ctx.globalAlpha = sight === FOG_SEEN ? fade * FOG_DIM : fade;
  drawBuildingArt(e);
  drawBuildingOverlays(e);
  ctx.globalAlpha = 1;
}

/**
 * The fog at the building's middle. An enemy building is only drawn while it is in sight, so it counts as visible even
 * if fog covers its middle.
 */
function sightOf(e: Building): number {
  if (isEnemySide(e.side)) return FOG_VISIBLE;
  return fog.fogMap?.[Math.floor(e.y / TILE) * ground.MAP_W + Math.floor(e.x / TILE)] ?? FOG_VISIBLE;
}

/** Whether drawing the building would show nothing: it lies outside the view and isn't selected. */
export function bldgCulled(e: Building): boolean {
  if (selection.selectedIds.has(e.id)) return false;
  return !isBoxInView(e.x - e.w / 2, e.y - e.h / 2, e.x + e.w / 2, e.y + e.h / 2, BLDG_CULL_PAD);
}

/** Whether the building is in the player's sight, so that it isn't dimmed. */
export function isSeenClearly(e: Building): boolean {
  return isEnemySide(e.side) ? isEntityVisible(e) : sightOf(e) === FOG_VISIBLE;
}

/** The map never changes during a match, so `isNearBridge` is worked out once for each building. */
const groundOf = notesOfEach(() => ({ isNearBridge: null as boolean | null }));

/** Whether a bridge touches the footprint. Such a building is drawn after the bridge. */
export function isNearBridge(building: Building): boolean {
  if (surface.bridgeTiles.length === 0) return false;
  const ground = groundOf(building);
  return (ground.isNearBridge ??= computeNearBridge(building));
}

function computeNearBridge(e: Building): boolean {
  const def = BDEF[e.type];
  if (!def) return false;
  for (let ty = e.ty - 1; ty <= e.ty + def.h; ty++) {
    for (let tx = e.tx - 1; tx <= e.tx + def.w; tx++) if (getTile(tx, ty) === T_BRIDGE) return true;
  }
  return false;
}
