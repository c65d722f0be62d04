/*
 * Orders aircraft at the side's working airfields, drawing types at random from weight tables that
 * depend on the map and on what has been seen of the enemy. Each airfield with room gets one
 * ordinary draw, then among islands a check that a transport exists, then a second draw if oil is
 * plentiful. The steps share the airfield's queue, so its length is tested again before each
 * further order.
 */
import type { Building } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import { match } from '../../../world/state';
import type { Turn } from '../../turn';
import { aiAirPressAt, aiAirPressSites } from '../turrets/raids';
import { order, trainFrom, type WeightTable, when } from './choice';
import { countListed, countLiving, countQueued, type ProductionPass } from './pass';

/** The most aircraft queued at one airfield, on land maps and among islands. */
const QUEUE = 3;
const ISLE_QUEUE = 4;
/** With more oil than this, an airfield orders two aircraft at once. */
const PAIR_BANK = 600;
const ISLE_PAIR_BANK = 400;

const MAX_SPY_DRONES = 3;
/** Once water has stopped this many attacks, transports get more weight. */
const CUT_OFF_AFTER = 3;

/**
 * The weights add up to 100, so each is a percentage until the side's own multipliers are applied.
 */
const SECOND_PICK: WeightTable = [
  ['FIGHTER', 30],
  ['GUNSHIP', 25],
  ['HELICOPTER', 20],
  ['BOMBER', 15],
  ['THUNDERHAWK', 10],
];

export function trainAircraft(pass: ProductionPass): void {
  const { t, airfields } = pass;
  const limit = match.islandMaps ? ISLE_QUEUE : QUEUE;
  for (const airfield of airfields) {
    if (airfield.trainQueue.length >= limit) continue;
    trainFrom(t, airfield, match.islandMaps ? islandAircraft(pass) : landAircraft(pass));
    if (match.islandMaps) ensureTransport(pass, airfield);
    const isRich = t.oil > (match.islandMaps ? ISLE_PAIR_BANK : PAIR_BANK);
    // With a limit of 3 and two aircraft queued, a successful first order fills the queue and this
    // draw is skipped.
    if (isRich && airfield.trainQueue.length < limit) trainFrom(t, airfield, SECOND_PICK);
  }
}

/** Without a single transport an island army stays at home. */
function ensureTransport({ t, airfields }: ProductionPass, airfield: Building): void {
  // A forced order bypasses the weight table, so a side that bans the type with a factor of 0 must
  // be caught here.
  if (t.pDef.unitWeights.THUNDERHAWK === 0 || airfield.trainQueue.length >= ISLE_QUEUE) return;
  // Queues at all airfields count, so one pass doesn't force a transport at each of them.
  if (countLiving(t.units, 'THUNDERHAWK') > 0 || countQueued(airfields, 'THUNDERHAWK') > 0) return;
  if (order(t, airfield, 'THUNDERHAWK')) {
    hooks.aiLog?.(t.side, 'FORCED THUNDERHAWK: no transport aircraft, training one');
  }
}

function islandAircraft({ t, enemy }: ProductionPass): WeightTable {
  // Against an air-heavy enemy that also raids, the Fighter weighs 18 + 10 + 30 = 58, the
  // Helicopter still 20.
  const isRaided = aiAirPressSites(aiAirPressAt(t)) > 0;
  return [
    ['HELICOPTER', 20],
    ['FIGHTER', 18 + when(enemy.airHeavy, 10) + when(isRaided, 30)],
    ['GUNSHIP', 16],
    ['BOMBER', 14],
    ['HARPOON', when(enemy.naval, 12)],
    ['THUNDERHAWK', t.military.crossWaterSuppressions >= CUT_OFF_AFTER ? 35 : 25],
    ['SPY_DRONE', spyDroneWeight(t)],
    ['DRONE_CARRIER', 10],
  ];
}

function landAircraft({ t, enemy }: ProductionPass): WeightTable {
  return [
    ['HELICOPTER', 20],
    ['FIGHTER', 18 + when(enemy.airHeavy, 10)],
    ['GUNSHIP', 15 + when(enemy.turtling, 5) + when(enemy.armorHeavy, 8)],
    ['BOMBER', 15 + when(enemy.turtling, 10)],
    ['HARPOON', when(enemy.naval, 10)],
    ['SPY_DRONE', spyDroneWeight(t)],
    ['DRONE_CARRIER', 8],
    ['THUNDERHAWK', 6],
  ];
}

/** A calm side trains no spy drones. */
function spyDroneWeight({ pDef, units }: Turn): number {
  return when(!pDef.calm && countListed(units, 'SPY_DRONE') < MAX_SPY_DRONES, 3);
}
