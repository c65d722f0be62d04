import { surface } from '../surface';
import { _buildAnimTiles } from './animated-tiles';

/** What one bake of the ground left behind. Every bake makes all of it anew. */
interface KeptGround {
  picture: typeof surface.terrainCanvas;
  atlas: typeof surface._bridgeOverlayCanvas;
  foamSegs: typeof surface._foamSegs;
  waterDist: typeof surface._waterDist;
  palette: typeof surface._cachedPal;
  bridgeTiles: number[];
  bridgeAtlasCols: number;
}

/** Remembers the bake on show for a restart on the same map. */
export function keepGroundPicture(): KeptGround | null {
  if (!surface.terrainCanvas) return null;
  return {
    picture: surface.terrainCanvas,
    atlas: surface._bridgeOverlayCanvas,
    foamSegs: surface._foamSegs,
    waterDist: surface._waterDist,
    palette: surface._cachedPal,
    bridgeTiles: [...surface._bridgeTiles],
    bridgeAtlasCols: surface._bridgeAtlasCols,
  };
}

/** Whether a remembered bake is still the one on show, in full. */
export function isGroundPictureSound(kept: KeptGround): boolean {
  return (
    kept.picture === surface.terrainCanvas &&
    (kept.atlas === null || !isLost(kept.atlas)) &&
    kept.atlas === surface._bridgeOverlayCanvas &&
    kept.foamSegs === surface._foamSegs &&
    kept.waterDist === surface._waterDist &&
    kept.palette === surface._cachedPal
  );
}

/** Puts back what the last match may have changed beside the picture. The ground's own records are back already. */
export function restoreGroundPicture(kept: KeptGround): void {
  surface._bridgeTiles = [...kept.bridgeTiles];
  surface._bridgeAtlasCols = kept.bridgeAtlasCols;
  _buildAnimTiles();
}

/** Browsers take surfaces back when memory runs short. */
function isLost(picture: HTMLCanvasElement): boolean {
  return picture.width === 0 || (picture.getContext('2d')?.isContextLost() ?? true);
}
