import { registerSpriteSets } from './animated';
import { registerBuildingPictures } from './building-pictures';
import { spriteDecodeWhenOn } from './decoding';
import { loadSprites } from './stills';
import { vsInit } from './vehicle-sheets';

/**
 * Registers all sprite art. Nothing is fetched until the sprites of units or buildings are switched on, since the game
 * can draw everything by code.
 */
export function registerSprites(): void {
  vsInit();
  registerSpriteSets();
  registerBuildingPictures();
  for (const kind of ['units', 'buildings'] as const) spriteDecodeWhenOn(kind, loadSprites);
}
