import type { Building } from '../../../world/entity';
import { match } from '../../../world/state';
import { isSeaWar } from '../../military/gather';
import { canAfford, canAffordUnit } from '../../own';
import { aiCapCount, type CapCount } from '../cap-counts';
import { trainFrom, type WeightTable, when } from './choice';
import { hasEnoughExperimentals } from './experimental';
import type { ProductionPass } from './pass';
import { capitalShips, landingCraftWeight, MAX_PT_BOATS, type Navy, takesShips } from './sea';

/** A side orders extra units only with more oil than this, and with this much more than `isleReserve`. */
const SURPLUS_BANK = 2000;
const ISLE_CHANGE = 1000;
/** With more oil than this, each producer gets up to three orders. */
const THREE_ROUNDS_BANK = 5000;
/** With more oil than this, each producer gets up to two orders. */
const TWO_ROUNDS_BANK = 3000;

/** Limits while surplus oil is spent: the most units queued at each producer, and the oil that an order needs. */
const LAND = { queue: 4, soldier: 75, vehicle: 200 };
const AIR = { queue: 5, bank: 250 };
const SEA = { queue: 4, bank: 300 };
const EXPERIMENTAL = { queue: 3, bank: 3000, price: 800 };

// biome-ignore-start format: a table reads as one line
const SOLDIERS: WeightTable = [
  ['INFANTRY', 12],
  ['RANGER', 12],
  ['ROCKET_LAUNCHER', 12],
  ['GRENADIER', 10],
  ['SNIPER', 8],
];
const VEHICLES: WeightTable = [
  ['TANK', 20],
  ['HEAVY_TANK', 18],
  ['ARTILLERY', 15],
  ['ANTIAIR', 10],
  ['APC', 8],
];
const AIRCRAFT: WeightTable = [
  ['HELICOPTER', 20],
  ['FIGHTER', 18],
  ['GUNSHIP', 16],
  ['BOMBER', 14],
];
const ISLE_AIRCRAFT: WeightTable = [...AIRCRAFT, ['THUNDERHAWK', 12]];
const SHIPS: WeightTable = [
  ['DESTROYER', 25],
  ['PT_BOAT', 20],
  ['SUBMARINE', 20],
  ['BATTLESHIP', 15],
];
const EXPERIMENTALS: WeightTable = [
  ['DEATHRAY', 30],
  ['MEGA_TANK', 25],
  ['SPIDER_ARTILLERY', 20],
];
const FLYING_EXPERIMENTALS: WeightTable = [['DEATHRAY', 30]];
// biome-ignore-end format: a table reads as one line

/** Fills the queues of a rich side further, so that its oil becomes an army. */
export function spendSurplus(pass: ProductionPass, navy: Navy): void {
  const { t, docks, isleReserve } = pass;
  const { oil } = t;
  if (oil <= SURPLUS_BANK || t.phase < 2 || oil <= isleReserve + ISLE_CHANGE) return;
  const ptBoats = aiCapCount(t, 'ptOwnedLast', navy.livePtBoats, docks, ({ type }) => type === 'PT_BOAT');
  for (let rounds = roundsFor(oil); rounds > 0; rounds--) {
    if (!pass.isLandFull) trainLandArmy(pass);
    trainMoreAircraft(pass);
    if (navy.mayGrow) trainMoreShips(pass, navy, ptBoats);
    trainMoreExperimentals(pass);
  }
  navy.escorts.record();
  navy.landingCraft.record();
  ptBoats.record();
}

function roundsFor(oil: number): number {
  if (oil > THREE_ROUNDS_BANK) return 3;
  return oil > TWO_ROUNDS_BANK ? 2 : 1;
}

function trainLandArmy({ t, barracks, factories }: ProductionPass): void {
  for (const building of barracks) {
    if (hasRoom(building, LAND.queue) && canAffordUnit(t, LAND.soldier)) trainFrom(t, building, SOLDIERS);
  }
  for (const factory of factories) {
    if (hasRoom(factory, LAND.queue) && canAffordUnit(t, LAND.vehicle)) trainFrom(t, factory, VEHICLES);
  }
}

function trainMoreAircraft(pass: ProductionPass): void {
  const { t, airfields } = pass;
  for (const airfield of airfields) {
    if (!hasRoom(airfield, AIR.queue) || !canAfford(t, AIR.bank)) continue;
    trainFrom(t, airfield, match.islandMaps ? ISLE_AIRCRAFT : AIRCRAFT);
  }
}

function trainMoreShips(pass: ProductionPass, navy: Navy, ptBoats: CapCount): void {
  const { t, docks } = pass;
  for (const dock of docks) {
    if (!takesShips(dock, SEA.queue, navy) || !canAfford(t, SEA.bank)) continue;
    trainFrom(t, dock, match.islandMaps ? islandShips(pass, navy, ptBoats) : SHIPS);
  }
}

/** A dock whose queue is always long orders only from this table, so the capital ships are listed here, too. */
function islandShips(pass: ProductionPass, navy: Navy, ptBoats: CapCount): WeightTable {
  return [
    ['DESTROYER', 22],
    ['ACV', landingCraftWeight(pass.t, navy, 20)],
    ['PT_BOAT', when(!ptBoats.dropped && ptBoats.have() < MAX_PT_BOATS, 15)],
    ['BATTLESHIP', 18],
    ['SUBMARINE', 15],
    ...capitalShips(pass, navy),
  ];
}

function trainMoreExperimentals(pass: ProductionPass): void {
  const { t, experimentalFactories } = pass;
  for (const factory of experimentalFactories) {
    if (hasEnoughExperimentals(pass)) return;
    if (!hasRoom(factory, EXPERIMENTAL.queue) || t.oil <= EXPERIMENTAL.bank) continue;
    if (canAffordUnit(t, EXPERIMENTAL.price)) trainFrom(t, factory, isSeaWar(t) ? FLYING_EXPERIMENTALS : EXPERIMENTALS);
  }
}

function hasRoom({ trainQueue }: Building, queue: number): boolean {
  return trainQueue.length < queue;
}
