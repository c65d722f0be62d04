import { rememberedBuildingAt } from '../../../match/vision/remembered-buildings';
import { BDEF, type BuildingType } from '../../../match/world/buildings';
import type { SideKey } from '../../../match/world/match-setup';
import { clock, match, pointer, view } from '../../../match/world/state';
import { areAllies } from '../../../match/world/teams';
import { type ArmedKind, hand } from '../../input/armed';
import { getEntityAt } from '../../input/picking';
import { surface } from '../surface';
import { screenPixel, setMapLetters } from './screen-size';
import { topOfMarks } from './unit-marks';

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
  else writePlate(entity.def.name, entity.side, entity.x, entity.y - 14, topOfMarks(entity));
}

/** Orders whose preview covers the place at the pointer where a name would be written. */
const NAMELESS: ReadonlySet<ArmedKind> = new Set(['building', 'wall', 'silo', 'drone', 'tactical', 'carpet']);

function isBusy(): boolean {
  if (!pointer.mouseOnCanvas || clock.gameOver || clock.gamePaused) return true;
  return hand.armed !== null && NAMELESS.has(hand.armed.kind);
}

function writeBuildingName(type: BuildingType, side: SideKey, x: number, y: number, h: number): void {
  const def = BDEF[type];
  if (def) writePlate(def.name, side, x, y - h / 2);
}

/** Writes a name above the place and above the marks that end at `marksTop`, but always inside the view. */
function writePlate(name: string, side: SideKey, wx: number, wy: number, marksTop = wy): void {
  const { ctx } = surface;
  const letters = setMapLetters(ctx);
  ctx.textAlign = 'center';
  ctx.textBaseline = 'alphabetic';
  const width = ctx.measureText(name).width + 0.8 * letters;
  const above = Math.min(wy - 14 * screenPixel(), marksTop - 0.35 * letters) - view.camY;
  const y = Math.max(letters, above);
  const x = Math.max(width / 2, Math.min(view.viewW / view.camZoom - width / 2, wx - view.camX));
  ctx.fillStyle = 'rgba(0,0,0,0.7)';
  ctx.fillRect(x - width / 2, y - letters, width, 1.35 * letters);
  ctx.fillStyle = areAllies(side, match.localSide) ? '#88ddaa' : '#ff8866';
  ctx.fillText(name, x, y);
}
