import { surface } from '../surface';

/*
 * When a graphics card is reset or its driver stops, every canvas becomes blank. Modules that keep pictures on canvases
 * register here how to forget them, and paint them again when they are needed.
 */

const forgetters: (() => void)[] = [];

export function whenPicturesAreLost(forget: () => void): void {
  forgetters.push(forget);
}

/**
 * Calls all registered functions when canvases can be painted on again. The playfield's canvas reports that, since it
 * is drawn in every frame.
 */
export function watchForLostPictures(): void {
  surface.canvas.addEventListener('contextrestored', () => {
    for (const forget of forgetters) forget();
  });
}
