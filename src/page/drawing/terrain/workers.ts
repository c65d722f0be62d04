import type { TerrainPalette } from '../../../match/world/match-setup';
import { ground } from '../../../match/world/state';
import type { GroundPiece } from '../types';
import type { GroundFields } from './fields';
import { cutGround } from './pieces';

/** What a worker must know of the map: it can't read the page's own records. */
export interface PaintOrder {
  ground: Partial<typeof ground>;
  fields: GroundFields;
}

/** More workers wouldn't be faster: each has to draw all kinds of plants first, and the memory is too slow for more. */
const MOST_WORKERS = 4;

/**
 * Lets workers paint the ground on the processor's other cores. Each finished piece goes to `take`, in any order, until
 * `take` returns false. The workers start and draw their plants while the coast is still being measured. Fails where
 * the page may not start workers, for example when it was opened straight from disk.
 */
export async function paintInWorkers(
  palette: Readonly<TerrainPalette>,
  measuring: Promise<GroundFields | null>,
  take: (piece: GroundPiece) => boolean,
): Promise<void> {
  const workers: Worker[] = [];
  try {
    const failure = new Promise<never>((_, reject) => {
      const count = Math.min(MOST_WORKERS, Math.max(1, navigator.hardwareConcurrency - 1));
      while (workers.length < count) {
        const worker = new Worker('paint-worker.js');
        worker.onerror = ({ message }) => reject(new Error(message));
        worker.postMessage(palette);
        workers.push(worker);
      }
    });
    const fields = await Promise.race([measuring, failure]);
    if (fields) await Promise.race([shareOut(workers, fields, take), failure]);
  } finally {
    for (const worker of workers) worker.terminate();
  }
}

/** A worker that is done with an area gets the next one. */
function shareOut(
  workers: readonly Worker[],
  fields: GroundFields,
  take: (piece: GroundPiece) => boolean,
): Promise<void> {
  const { MAP_W, MAP_H, WORLD_W, WORLD_H, tileMap, tileVariation } = ground;
  const order: PaintOrder = { ground: { MAP_W, MAP_H, WORLD_W, WORLD_H, tileMap, tileVariation }, fields };
  const waiting = cutGround();
  let left = waiting.length;
  return new Promise((resolve) => {
    for (const worker of workers) {
      const giveNext = () => {
        const area = waiting.shift();
        if (area) worker.postMessage(area);
      };
      worker.onmessage = ({ data }: MessageEvent<GroundPiece>) => {
        left--;
        if (!take(data) || left === 0) resolve();
        else giveNext();
      };
      worker.postMessage(order);
      giveNext();
    }
  });
}
