import { surface } from '../surface';
import { buildAnimTiles } from './animated-tiles';

/** What one bake of the ground left behind. Every bake makes all of it anew. */
interface KeptGround {
  picture: typeof surface.terrainCanvas;
  atlas: typeof surface.bridgeOverlayCanvas;
  foamSegs: typeof surface.foamSegs;
  waterDist: typeof surface.waterDist;
  palette: typeof surface.cachedPal;
  bridgeTiles: number[];
  bridgeAtlasCols: number;
}

/** Remembers the ground that is shown now, for a restart on the same map. */
export function keepGroundPicture(): KeptGround | null {
  if (!surface.terrainCanvas) return null;
  return {
    picture: surface.terrainCanvas,
    atlas: surface.bridgeOverlayCanvas,
    foamSegs: surface.foamSegs,
    waterDist: surface.waterDist,
    palette: surface.cachedPal,
    bridgeTiles: [...surface.bridgeTiles],
    bridgeAtlasCols: surface.bridgeAtlasCols,
  };
}

/** Whether the remembered ground is still the one that is shown, with nothing lost. */
export function isGroundPictureSound(kept: KeptGround): boolean {
  return (
    kept.picture === surface.terrainCanvas &&
    (kept.atlas === null || !isLost(kept.atlas)) &&
    kept.atlas === surface.bridgeOverlayCanvas &&
    kept.foamSegs === surface.foamSegs &&
    kept.waterDist === surface.waterDist &&
    kept.palette === surface.cachedPal
  );
}

/** Restores what the last match may have changed apart from the picture. `ground` itself is restored already. */
export function restoreGroundPicture(kept: KeptGround): void {
  surface.bridgeTiles = [...kept.bridgeTiles];
  surface.bridgeAtlasCols = kept.bridgeAtlasCols;
  buildAnimTiles();
}

/** Browsers take surfaces back when memory runs short. */
function isLost(picture: HTMLCanvasElement): boolean {
  return picture.width === 0 || (picture.getContext('2d')?.isContextLost() ?? true);
}
