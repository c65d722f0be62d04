import { isPumping } from './building-states';
import type { Building, Entity } from './entity';
import type { SeatKey, SideKey } from './match-setup';
import { type Slot, sideDisplayName } from './seats';
import type { SideStats } from './statistics';

/** One side's line on the standings board. */
export interface StandingsRow {
  side: SeatKey;
  name: string;
  team: number;
  colorIdx: number;
  units: number;
  buildings: number;
  /** Oil a second. */
  income: number;
  /** Game time in seconds at which the side was eliminated; 0 while it plays. */
  eliminatedAt: number;
  local: boolean;
  /** A computer opponent holds the seat of a dropped player. */
  ai: boolean;
}

/** Counts what every side has. Allies stand together, sides without a team come last. */
export function buildStandings(
  slots: readonly Slot[],
  ents: readonly Entity[],
  stats: { readonly [side in SeatKey]?: Pick<SideStats, 'eliminatedAt'> },
  incomeOf: (building: Building) => number,
  localSide: SideKey | null,
): StandingsRow[] {
  const rows = slots.map((slot) => emptyRow(slot, stats[slot.side]?.eliminatedAt ?? 0, localSide));
  const rowOf = new Map<SideKey, StandingsRow>(rows.map((row) => [row.side, row]));
  for (const entity of ents) {
    const row = rowOf.get(entity.side);
    if (!row || entity.dead) continue;
    if (!entity.isBuilding) {
      row.units++;
      continue;
    }
    row.buildings++;
    if (isPumping(entity)) row.income += incomeOf(entity);
  }
  return sortByTeam(rows);
}

/** Sorts the rows in place by team number; sides without a team come last. */
function sortByTeam(rows: StandingsRow[]): StandingsRow[] {
  return rows.sort((a, b) => (a.team || Infinity) - (b.team || Infinity) || 0);
}

function emptyRow(slot: Slot, eliminatedAt: number, localSide: SideKey | null): StandingsRow {
  return {
    side: slot.side,
    name: sideDisplayName(slot.side) || slot.name,
    team: slot.team,
    colorIdx: slot.colorIdx,
    units: 0,
    buildings: 0,
    income: 0,
    eliminatedAt,
    local: slot.side === localSide,
    ai: slot.aiTakeover,
  };
}

// ---------------------------------------------------------------- from the host to its guests

/** One side's figures: the side, its units, its buildings, its income and when it was eliminated. */
type WireRow = [side: SeatKey, units: number, buildings: number, income: number, eliminatedAt: number];

const LARGEST_FIGURE = 1_000_000_000;

/**
 * The figures that a guest can't count for itself. Names and colours aren't sent: every guest has them from the lobby.
 */
export function sbRowsToWire(rows: readonly StandingsRow[]): WireRow[] {
  return rows.map((row) => [row.side, row.units, row.buildings, Math.round(row.income), Math.round(row.eliminatedAt)]);
}

/** The host's figures as rows. Rows of unknown seats are dropped, and values that aren't numbers become 0. */
export function sbRowsFromWire(wire: unknown, slots: readonly Slot[], localSide: SideKey | null): StandingsRow[] {
  if (!Array.isArray(wire)) return [];
  const rows: StandingsRow[] = [];
  for (const entry of wire as unknown[]) {
    if (!Array.isArray(entry)) continue;
    const [side, units, buildings, income, eliminatedAt] = entry as unknown[];
    const slot = slots.find((seat) => seat.side === side);
    if (!slot) continue;
    rows.push({
      ...emptyRow(slot, figure(eliminatedAt), localSide),
      units: figure(units),
      buildings: figure(buildings),
      income: figure(income),
    });
  }
  return sortByTeam(rows);
}

function figure(sent: unknown): number {
  const value = typeof sent === 'number' || typeof sent === 'string' ? Number(sent) : 0;
  return Number.isFinite(value) ? Math.min(LARGEST_FIGURE, Math.max(0, Math.round(value))) : 0;
}
