import type { SpritePicture } from '../types';
import { loadFrames, loadPicture, spriteDecodeDone, spriteDecodeWhenOn } from './decoding';

/** The naval dock's still pictures; absent until they have loaded. */
export const navalDockImg = { normal: null as SpritePicture | null, destroyed: null as SpritePicture | null };

const DOCK_FILES = {
  normal: 'assets/navalbasegraphics/Naval Base.webp',
  destroyed: 'assets/navalbasegraphics/Naval base destroyed.webp',
} as const;

/** The experimental factory at work; its first frame shows it idle. */
export const expFactoryImg = {
  activeFrames: [] as SpritePicture[],
  idle: null as SpritePicture | null,
  loaded: false,
};

const FACTORY_FILE = 'assets/experimentalfactorygraphics/Experimental Factory active.webp';

/** Registers the pictures of single buildings; nothing is fetched before building sprites are switched on. */
export function registerBuildingPictures(): void {
  spriteDecodeWhenOn('buildings', () => {
    for (const state of ['normal', 'destroyed'] as const) {
      void loadPicture(DOCK_FILES[state]).then((image) => {
        navalDockImg[state] = image;
        spriteDecodeDone();
      });
    }
  });
  spriteDecodeWhenOn('buildings', async () => {
    await loadFrames('Experimental Factory', FACTORY_FILE, expFactoryImg.activeFrames);
    expFactoryImg.idle = expFactoryImg.activeFrames[0] ?? null;
    expFactoryImg.loaded = true;
    spriteDecodeDone();
  });
}
