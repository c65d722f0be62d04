import type { BuildingType } from '../world/buildings';
import { type Building, getLivingBuilding } from '../world/entity';
import type { SideKey } from '../world/match-setup';
import type { StrikeRefusal } from '../world/records/strikes';
import { peaceStrikeRefusal } from '../world/rules';

/*
 * Silos, Shadow Launchers and Tactical Launchers are told a place, and answer whether they strike it.
 */

/** The live launchers of one type and one side among the ids; the first one decides the side. */
export function launchersOfType(
  ids: number | readonly number[],
  type: BuildingType,
): { launchers: Building[]; side: SideKey | null } {
  const launchers: Building[] = [];
  for (const id of typeof ids === 'number' ? [ids] : ids) {
    const launcher = getLivingBuilding(id);
    if (launcher?.type !== type) continue;
    if (launchers.length === 0 || launcher.side === launchers[0]!.side) launchers.push(launcher);
  }
  return { launchers, side: launchers[0]?.side ?? null };
}

/** What keeps a launcher from firing. A silo is `busy` while it is built or upgraded. */
export type LauncherBlock = 'busy' | 'constructing' | 'upgrading' | 'unpowered' | 'noAmmo' | 'reloading' | 'outOfRange';

/** The colours of what a launcher answers. */
export const REFUSED = '#ffaa44';
export const FAILED = '#ff4444';
export const TOO_FAR = '#ff6644';

/** What one type of launcher says of itself. */
interface LauncherRules {
  /** Null for one that can strike the place. */
  blockOf: (launcher: Building, wx: number, wy: number) => LauncherBlock | null;
  /** Seconds until one that is empty or reloads can strike. */
  waitOf: (launcher: Building) => number;
  texts: BlockTexts;
}

/** The texts of a type for what keeps it, in the order in which they count; `%` stands for the seconds to wait. */
export type BlockTexts = readonly (readonly [block: LauncherBlock, text: string])[];

/** Why none of the launchers would strike the place; null when one will. Changes nothing. */
export function strikeRefusal(
  launchers: readonly Building[],
  side: SideKey | null | undefined,
  wx: number,
  wy: number,
  { blockOf, waitOf, texts }: LauncherRules,
): StrikeRefusal | null {
  const peace = side && peaceStrikeRefusal(side, wx, wy);
  if (peace) return { text: peace, color: REFUSED };
  const blocks = new Set<LauncherBlock>();
  let wait = Number.POSITIVE_INFINITY;
  for (const launcher of launchers) {
    const block = blockOf(launcher, wx, wy);
    if (!block) return null;
    blocks.add(block);
    if (block === 'noAmmo' || block === 'reloading') wait = Math.min(wait, waitOf(launcher));
  }
  return refusalFor((block) => blocks.has(block), wait, texts);
}

/** What the player reads when launchers are kept by this and that. */
export function refusalFor(
  isKeptBy: (block: LauncherBlock) => boolean,
  wait: number,
  texts: BlockTexts,
): StrikeRefusal {
  for (const [block, text] of texts) {
    if (isKeptBy(block)) return { text: text.replace('%', `${Math.ceil(wait)}s`), color: REFUSED };
  }
  if (isKeptBy('unpowered')) return { text: 'No power!', color: FAILED };
  if (isKeptBy('outOfRange')) return { text: 'Out of range!', color: TOO_FAR };
  return { text: 'No launchers ready!', color: REFUSED };
}
