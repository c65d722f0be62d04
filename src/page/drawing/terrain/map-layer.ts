import { pending } from '../../../match/world/pending';
import { ground, view } from '../../../match/world/state';
import { surface } from '../surface';

/** Ground, moving water and fog of the view. */
export function drawMap(): void {
  pending('drawMap');
  const { ctx } = surface;
  ctx.fillStyle = '#33452b';
  ctx.fillRect(-view.camX, -view.camY, ground.WORLD_W, ground.WORLD_H);
}

/** Lists the tiles that the map layer animates. */
export function _buildAnimTiles(): void {
  pending('_buildAnimTiles');
}

/** The list is missing or was built from something that has been replaced. */
export function _animTilesStale(): boolean {
  return pending('_animTilesStale', false);
}

/** The bridge decks, over the ships that pass under them. */
export function drawBridgeOverlay(): void {
  pending('drawBridgeOverlay');
}

/** The colour text of an oil sheen. */
export function _getOilRgba(r: number, g: number, b: number): string {
  return pending('_getOilRgba', `rgba(${r},${g},${b},0.75)`);
}
