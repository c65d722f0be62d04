import { ease } from '../../match/world/numbers';
import { cosmeticRandom } from '../../match/world/random';
import { whenPicturesAreLost } from '../drawing/pictures/lost';
import { byId } from '../ui/element';

const WIDTH = 320;
const HEIGHT = 180;
const OCTAVES = 4;

/** Paints a random coastline behind the menu. The style sheet stretches it and lets it drift. */
export function menuPaintBackdrop(): void {
  const seed = Math.floor(cosmeticRandom() * 1e9);
  const land = menuNoise(seed);
  const cover = menuNoise(seed + 77);
  const sharp = new OffscreenCanvas(WIDTH, HEIGHT);
  const pen = sharp.getContext('2d');
  const backdrop = byId<HTMLCanvasElement>('lobby-bg-canvas');
  backdrop.width = WIDTH;
  backdrop.height = HEIGHT;
  const shown = backdrop.getContext('2d');
  if (!pen || !shown) return;

  const image = pen.createImageData(WIDTH, HEIGHT);
  for (let y = 0, at = 0; y < HEIGHT; y++) {
    for (let x = 0; x < WIDTH; x++, at += 4) {
      const [red, green, blue] = groundColour(land(x / 70, y / 70), cover(x / 26, y / 26));
      image.data[at] = red;
      image.data[at + 1] = green;
      image.data[at + 2] = blue;
      image.data[at + 3] = 255;
    }
  }
  pen.putImageData(image, 0, 0);
  shown.filter = 'blur(3px)';
  shown.drawImage(sharp, 0, 0);
}

whenPicturesAreLost(menuPaintBackdrop);

/** The colour of the ground at height `h` with plant cover `v`, both 0 to 1. */
function groundColour(h: number, v: number): [number, number, number] {
  if (h < 0.43) return [24, 46, 92];
  if (h < 0.47) return [38, 74, 128];
  if (h < 0.485) return [112, 104, 72];
  if (v > 0.6) return [30, 62, 36];
  return [Math.round(42 + 26 * v), Math.round(82 + 30 * v), Math.round(44 + 10 * v)];
}

/** Value noise over four octaves, 0 to 1, the same for the same seed. */
function menuNoise(seed: number): (x: number, y: number) => number {
  return (x, y) => {
    let sum = 0;
    let amplitude = 0.5;
    let frequency = 1;
    for (let octave = 0; octave < OCTAVES; octave++) {
      sum += amplitude * smoothValue(x * frequency, y * frequency, seed);
      amplitude /= 2;
      frequency *= 2;
    }
    return sum / 0.9375;
  };
}

function smoothValue(x: number, y: number, seed: number): number {
  const x0 = Math.floor(x);
  const y0 = Math.floor(y);
  const fx = ease(x - x0);
  const fy = ease(y - y0);
  const a = latticeValue(x0, y0, seed);
  const b = latticeValue(x0 + 1, y0, seed);
  const c = latticeValue(x0, y0 + 1, seed);
  const d = latticeValue(x0 + 1, y0 + 1, seed);
  return a + (b - a) * fx + (c - a) * fy + (a - b - c + d) * fx * fy;
}

function latticeValue(x: number, y: number, seed: number): number {
  let h = (Math.imul(x, 374761393) + Math.imul(y, 668265263) + Math.imul(seed, 1442695041)) | 0;
  h = Math.imul(h ^ (h >>> 13), 1274126177);
  return ((h ^ (h >>> 16)) >>> 0) / 4294967296;
}
