import { rememberedBuildingAt } from '../../../match/vision/queries';
import { BDEF, type BuildingType } from '../../../match/world/buildings';
import type { SideKey } from '../../../match/world/match-setup';
import { clock, match, modes, pointer, view } from '../../../match/world/state';
import { areAllies } from '../../../match/world/teams';
import { UDEF } from '../../../match/world/units';
import { getEntityAt } from '../../input/picking';
import { surface } from '../surface';

/** The name of what lies under the cursor, the same size at every zoom. */
export function drawHoverPlate(): void {
  if (isBusy()) return;
  const { x, y } = pointer.mouseWorld;
  const entity = getEntityAt(x, y);
  if (!entity) {
    const known = rememberedBuildingAt(x, y);
    if (known) writeBuildingName(known.type as BuildingType, known.side, known.x, known.y, known.h);
    return;
  }
  if (entity.dead || entity.noSelect || entity.type === 'CIVILIAN') return;
  if (entity.isBuilding) writeBuildingName(entity.type, entity.side, entity.x, entity.y, entity.h);
  else writePlate(UDEF[entity.type].name, entity.side, entity.x, entity.y - 14);
}

/** An armed click, a pause or the end of the match leaves no room for names. */
function isBusy(): boolean {
  if (!pointer.mouseOnCanvas || clock.gameOver || clock.gamePaused) return true;
  if (modes.buildMode || modes.missileMode || modes.shadowDroneMode) return true;
  return modes.tacticalMode || modes.carpetMode;
}

function writeBuildingName(type: BuildingType, side: SideKey, x: number, y: number, h: number): void {
  const def = BDEF[type];
  if (def) writePlate(def.name, side, x, y - h / 2);
}

function writePlate(name: string, side: SideKey, wx: number, wy: number): void {
  const { ctx } = surface;
  const k = 1 / view.camZoom;
  const x = wx - view.camX;
  const y = wy - view.camY - 14 * k;
  ctx.font = `bold ${10 * k}px monospace`;
  ctx.textAlign = 'center';
  ctx.textBaseline = 'alphabetic';
  const width = ctx.measureText(name).width;
  ctx.fillStyle = 'rgba(0,0,0,0.7)';
  ctx.fillRect(x - width / 2 - 4 * k, y - 10 * k, width + 8 * k, 14 * k);
  ctx.fillStyle = areAllies(side, match.localSide) ? '#88ddaa' : '#ff8866';
  ctx.fillText(name, x, y);
}
