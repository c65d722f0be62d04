import { surface } from '../surface';
import { buildAnimTiles } from './animated-tiles';

/** The results of one bake of the ground. Every bake replaces all of them. */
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

/** Whether the kept ground is still the one that is shown, and none of its pictures is lost. */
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

/**
 * Restores the list of bridges and the animated tiles, which the last match may have changed. The caller has already
 * restored `ground`.
 */
export function restoreGroundPicture(kept: KeptGround): void {
  surface.bridgeTiles = [...kept.bridgeTiles];
  surface.bridgeAtlasCols = kept.bridgeAtlasCols;
  buildAnimTiles();
}

/** Whether the picture is lost: browsers take its memory back when they need it. */
function isLost(picture: HTMLCanvasElement): boolean {
  return picture.width === 0 || (picture.getContext('2d')?.isContextLost() ?? true);
}
