import type { TerrainPalette } from '../../match/world/match-setup';
import type { AnimTileIndex, GroundPiece, Picture, Surface2D } from './types';

/**
 * The surfaces that the page draws on, and pictures that many painters share. All world drawing goes to `ctx`. While a
 * picture is baked, `ctx` belongs to that picture, so read `surface.ctx` anew on every call and never keep it.
 */
export const surface = {
  /** The boot sets `canvas` and `ctx` before anything is drawn, so painters needn't check for null. */
  canvas: null as unknown as HTMLCanvasElement,
  ctx: null as unknown as Surface2D,
  /** An entity is being drawn into a picture of its own, not onto the screen. */
  isBaking: false,
  /** The blur of a unit's glow in the picture being baked, as a multiple of that on the screen; 0 for no glow. */
  bakedGlow: 0,
  minimapCanvas: null as HTMLCanvasElement | null,
  mmCtx: null as Surface2D | null,

  /** The baked ground in pieces; null before the first bake. */
  terrainCanvas: null as GroundPiece[] | null,
  /** Shore foam by tile index: x0, y0, x1, y1 of each segment in world pixels. */
  foamSegs: null as Map<number, Float32Array> | null,
  waterDist: null as Float32Array | null,
  /** The palette of the last bake. */
  cachedPal: null as Readonly<TerrainPalette> | null,
  bridgeTiles: [] as number[],
  bridgeOverlayCanvas: null as Picture | null,
  bridgeAtlasCols: 0,
  animTiles: null as AnimTileIndex | null,

  /** The generic sprites by key, and whether each of them has either loaded or failed. */
  SPRITES: {} as Record<string, HTMLImageElement>,
  spritesReady: false,

  /** While true, vehicles are drawn without their turrets. Set only while a picture of the hull alone is baked. */
  noTurret: false,
  /** The scale of the parked aircraft being drawn, 1 at any other time. */
  ovScale: 1,
};
