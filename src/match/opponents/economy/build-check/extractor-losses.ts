import type { BuildingType } from '../../../world/buildings';
import { hooks } from '../../../world/hooks';
import { match } from '../../../world/state';
import type { Turn } from '../../turn';
import {
  AI_CONTEST_THRESH,
  AI_CONTEST_WINDOW,
  AI_CONTEST_WINDOW_ISLE,
  AI_FUTILE_THRESH,
  AI_FUTILE_WINDOW,
  aiTileLossCount,
} from '../extractors/losses';

interface LossBook {
  type: BuildingType;
  built: 'derrickBuiltAt' | 'platformBuiltAt';
  lost: 'derrickDestroyLog' | 'platformDestroyLog';
  label: string;
}

const AI_EXTRACTOR_LOSS_BOOKS: readonly LossBook[] = [
  { type: 'OIL_DERRICK', built: 'derrickBuiltAt', lost: 'derrickDestroyLog', label: 'DERRICK' },
  { type: 'OIL_PLATFORM', built: 'platformBuiltAt', lost: 'platformDestroyLog', label: 'PLATFORM' },
];

/** At most this many losses are remembered for each tile. */
const MAX_LOSSES = 20;

/** Notes which extractors were lost since the last build check. Where many are lost, none are built for a while. */
export function bookLostExtractors(t: Turn): void {
  const { economy } = t;
  for (const book of AI_EXTRACTOR_LOSS_BOOKS) {
    const built = economy[book.built];
    if (built.size === 0) continue;
    const standing = new Set<string>();
    for (const { type, dead, tx, ty } of t.buildings) if (type === book.type && !dead) standing.add(`${tx},${ty}`);
    for (const tile of built.keys()) {
      if (standing.has(tile)) continue;
      built.delete(tile);
      noteLoss(t, book, tile);
      hooks.aiLog?.(t.side, describeLoss(economy[book.lost].get(tile), book.label, tile, t.now));
    }
  }
}

function noteLoss({ now, economy }: Turn, book: LossBook, tile: string): void {
  const losses = economy[book.lost].get(tile) ?? [];
  if (losses.length >= MAX_LOSSES) losses.shift();
  losses.push(now);
  economy[book.lost].set(tile, losses);
}

function describeLoss(losses: readonly number[] | undefined, label: string, tile: string, now: number): string {
  const contestWindow = match.islandMaps ? AI_CONTEST_WINDOW_ISLE : AI_CONTEST_WINDOW;
  const count = aiTileLossCount(losses, now, AI_FUTILE_WINDOW);
  let outcome = 'still open';
  if (count >= AI_FUTILE_THRESH) outcome = `set aside — ${count} losses in ${AI_FUTILE_WINDOW}s`;
  else if (aiTileLossCount(losses, now, contestWindow) >= AI_CONTEST_THRESH) outcome = `paused ${contestWindow}s`;
  return `${label} LOST at (${tile}) — loss #${count}/${AI_FUTILE_WINDOW}s, tile ${outcome}`;
}
