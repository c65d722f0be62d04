import type { Entity } from '../world/entity';
import { type SeatKey, SLOT_SIDES } from '../world/match-setup';
import { getOil } from '../world/oil';
import { clock, field, perSeat, sides } from '../world/state';
import { type HistorySample, safeStats } from '../world/statistics';

/** Seconds of game time between two samples of the history. */
const SAMPLE_EVERY = 30;
/**
 * Enough for over four hours. There is a limit because a host sends all samples to its guests when the match is over.
 */
export const MAX_SAMPLES = 512;
const TYPES_LISTED = 10;

/** What was on the map at the last count. A crash report reads this, since the entity list itself may be broken. */
export const entityComp = {
  pUnits: 0,
  pBuildings: 0,
  eUnits: 0,
  eBuildings: 0,
  e2Units: 0,
  e2Buildings: 0,
  totalAlive: 0,
  totalDead: 0,
  /** How many there are of the most common types, beginning with the most common one. */
  byType: {} as Record<string, number>,
};

interface SideCount {
  units: number;
  buildings: number;
  armyValue: number;
}

/** Counts the entities for the crash report, and updates every side's peaks and history. */
export function updateEntityComp(): void {
  try {
    countComposition();
    const counts = countSides();
    for (const side of SLOT_SIDES) raisePeaks(side, counts[side]);
    if (!clock.gameOver && clock.gameTime >= (sides.gameStats.historyNext ?? 0)) takeSamples(counts);
  } catch {
    // An error in the statistics must not stop the match.
  }
}

function countComposition(): void {
  for (const key in entityComp) if (key !== 'byType') entityComp[key as Exclude<keyof typeof entityComp, 'byType'>] = 0;
  const byType = new Map<string, number>();
  for (const e of field.entities) {
    if (e.dead) entityComp.totalDead++;
    else {
      countLiving(e);
      byType.set(e.type, (byType.get(e.type) ?? 0) + 1);
    }
  }
  const largestFirst = [...byType].sort((a, b) => b[1] - a[1]);
  entityComp.byType = Object.fromEntries(largestFirst.slice(0, TYPES_LISTED));
}

function countLiving(e: Entity): void {
  entityComp.totalAlive++;
  const group = GROUPS[e.side];
  if (group) entityComp[`${group}${e.isBuilding ? 'Buildings' : 'Units'}`]++;
}

const GROUPS: { readonly [side: string]: 'p' | 'e' | 'e2' | undefined } = {
  player: 'p',
  player2: 'p',
  enemy: 'e',
  enemy2: 'e2',
};

function countSides(): Record<SeatKey, SideCount> {
  const counts = perSeat<SideCount>(() => ({ units: 0, buildings: 0, armyValue: 0 }));
  for (const e of field.entities) {
    if (e.dead || e.side === 'neutral') continue;
    const count = counts[e.side];
    if (e.isBuilding) count.buildings++;
    else {
      count.units++;
      if (!e.def.critter) count.armyValue += e.def.cost;
    }
  }
  return counts;
}

function raisePeaks(side: SeatKey, { units, buildings, armyValue }: SideCount): void {
  const stats = safeStats(side);
  stats.peakUnits = Math.max(stats.peakUnits, units);
  stats.peakBuildings = Math.max(stats.peakBuildings, buildings);
  stats.peakArmyValue = Math.max(stats.peakArmyValue, armyValue);
}

function takeSamples(counts: Record<SeatKey, SideCount>): void {
  sides.gameStats.historyNext = clock.gameTime + SAMPLE_EVERY;
  for (const side of SLOT_SIDES) {
    const stats = safeStats(side);
    const { units, buildings, armyValue } = counts[side];
    const earned = Math.trunc(stats.totalOilEarned);
    const income = incomeSince(stats.history.at(-1), earned);
    stats.history.push({
      t: Math.trunc(clock.gameTime),
      units,
      buildings,
      oil: Math.trunc(getOil(side)),
      kills: stats.unitsKilled,
      losses: stats.unitsLost,
      earned,
      value: armyValue,
      income,
    });
    stats.peakIncome = Math.max(stats.peakIncome, income);
    if (stats.history.length > MAX_SAMPLES) stats.history.shift();
  }
}

/** Oil earned per second since the last sample. */
function incomeSince(last: HistorySample | undefined, earned: number): number {
  return last && clock.gameTime > last.t ? Math.round((earned - last.earned) / (clock.gameTime - last.t)) : 0;
}
