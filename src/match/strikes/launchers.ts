import type { Building } from '../world/entity';
import { peaceStrikeRefusal } from '../world/peace';
import type { Refusal, RefusalCode } from '../world/records/orders';
import { BAD_NEWS, IMPOSSIBLE, REFUSED } from '../world/tones';

/* What keeps silos, Shadow Launchers and Tactical Launchers from striking a place, and the messages about it. */

/** What keeps a launcher from firing. A silo is `busy` while it is built or upgraded. */
export type LauncherBlock = 'busy' | 'constructing' | 'upgrading' | 'unpowered' | 'noAmmo' | 'reloading' | 'outOfRange';

/** What `strikeRefusal` needs to know of a type of launcher. */
interface LauncherRules {
  /** Why the launcher can't strike the place; null when it can. */
  blockOf: (launcher: Building, wx: number, wy: number) => LauncherBlock | null;
  /** Seconds until a launcher that is empty or reloading can strike. */
  waitOf: (launcher: Building) => number;
  reasons: BlockReasons;
}

/**
 * The message for each block that keeps a type of launcher from firing, the most important first. In a text, `%` stands
 * for the seconds to wait. A reason without a code is only shown on this machine.
 */
export type BlockReasons = readonly (readonly [
  block: LauncherBlock,
  text: string,
  code?: RefusalCode,
  color?: string,
])[];

/** The reasons that all types share; a type's own ones go first. */
const COMMON_REASONS: BlockReasons = [
  ['unpowered', 'No power!', 'power', IMPOSSIBLE],
  ['outOfRange', 'Out of range!', 'range', BAD_NEWS],
];

/** Why none of a side's launchers would strike the place; null when one will. Changes nothing. */
export function strikeRefusal(
  launchers: readonly Building[],
  wx: number,
  wy: number,
  { blockOf, waitOf, reasons }: LauncherRules,
): Refusal | null {
  const peace = barredByPeace(launchers, wx, wy);
  if (peace) return peace;
  const blocks = new Set<LauncherBlock>();
  let wait = Number.POSITIVE_INFINITY;
  for (const launcher of launchers) {
    const block = blockOf(launcher, wx, wy);
    if (!block) return null;
    blocks.add(block);
    if (block === 'noAmmo' || block === 'reloading') wait = Math.min(wait, waitOf(launcher));
  }
  return refusalFor((block) => blocks.has(block), wait, reasons);
}

/** The refusal when peace time forbids these launchers to strike there, else null. */
export function barredByPeace(launchers: readonly Building[], wx: number, wy: number): Refusal | null {
  const text = launchers[0] && peaceStrikeRefusal(launchers[0].side, wx, wy);
  return text ? { code: 'peace', text, color: REFUSED } : null;
}

/** The refusal for launchers that can't strike: the first reason that applies to any of them. */
export function refusalFor(isKeptBy: (block: LauncherBlock) => boolean, wait: number, reasons: BlockReasons): Refusal {
  const kept = [...reasons, ...COMMON_REASONS].filter(([block]) => isKeptBy(block));
  const [, text, , color = REFUSED] = kept[0] ?? ['busy', 'No launchers ready!'];
  const code = kept.find((reason) => reason[2])?.[2] ?? 'none';
  return { code, text: text.replace('%', `${Math.ceil(wait)}s`), color };
}
