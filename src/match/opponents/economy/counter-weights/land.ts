import type { Building } from '../../../world/entity';
import { match } from '../../../world/state';
import { UDEF } from '../../../world/units';
import { aiSentinelWeight } from '../../military/sentinel-batteries';
import type { Turn } from '../../turn';
import { AI_VEH_RESERVE_REACH } from '../saving';
import { drawUnit, order, type WeightTable, weigh, when } from './choice';
import { countListed, type ProductionPass } from './pass';

/** The most units queued at one producer, on land maps and among islands. */
const QUEUE = 3;
const ISLE_QUEUE = 2;
/** Oil kept for an idle vehicle factory, and how much more there must be before the barracks train soldiers. */
const VEHICLE_RESERVE = 400;
const SOLDIER_CHANGE = 150;
/** With more oil than this, a barracks orders two soldiers at once. */
const PAIR_BANK = 400;
/** Vehicles are ordered only with this much more oil than `isleReserve`, if there is a reserve. */
const ISLE_VEHICLE_CHANGE = 300;

const MAX_ENGINEERS = 5;
const MAX_MEDICS = 6;
const MAX_SCOUTS = 3;
const MIN_ANTIAIR_CAP = 4;
/** After a wave that lost more than this share of its units, artillery is favoured for this many seconds. */
const LOST_WAVE_RATIO = 0.5;
const LOST_WAVE_S = 60;

// ---------------------------------------------------------------- barracks

export function trainSoldiers(pass: ProductionPass): void {
  const { t, barracks, isleReserve } = pass;

  for (const building of barracks) {
    if (isBusy(building)) continue;
    if (pass.isLandFull || leavesOilToFactory(pass)) return;
    const weights = weigh(t, soldiers(pass));
    const type = drawUnit(weights);
    if (!type || (isleReserve > 0 && t.oil - UDEF[type].cost < isleReserve)) continue;
    order(t, building, type);
    if (match.islandMaps || t.oil <= PAIR_BANK || isBusy(building)) continue;
    const second = drawUnit(weights);
    if (second) order(t, building, second);
  }
}

function isBusy({ trainQueue }: Building): boolean {
  return trainQueue.length >= (match.islandMaps ? ISLE_QUEUE : QUEUE);
}

/** Whether the barracks wait so that an idle factory gets the oil. A poor side never waits: it needs an army. */
function leavesOilToFactory({ t, factories }: ProductionPass): boolean {
  const { oil } = t;
  const isNear = oil >= AI_VEH_RESERVE_REACH && oil < VEHICLE_RESERVE + SOLDIER_CHANGE;
  return isNear && factories.some(({ trainQueue }) => trainQueue.length === 0);
}

function soldiers({ t, enemy }: ProductionPass): WeightTable {
  const { units } = t;
  // While the home lacks guards, every new soldier must be able to fight.
  const mayServe = t.economy.garShort <= 0;
  return [
    ['INFANTRY', 15],
    ['RANGER', 14],
    ['SNIPER', 10],
    ['ENGINEER', when(mayServe && countListed(units, 'ENGINEER') < MAX_ENGINEERS, 8)],
    ['MEDIC', when(mayServe && countListed(units, 'MEDIC') < MAX_MEDICS, 6)],
    ['ROCKET_LAUNCHER', 12 + when(enemy.airHeavy, 8) + when(enemy.armorHeavy, 6)],
    ['GRENADIER', 10 + when(enemy.infSwarm, 8)],
    ['MORTAR', 9 + when(enemy.armorHeavy, 4) + when(enemy.infSwarm, 6) + when(enemy.turtling, 5)],
    ['ROBOT_DOG', 6 + when(enemy.turtling, 5)],
  ];
}

// ---------------------------------------------------------------- vehicle factories

export function trainVehicles(pass: ProductionPass): void {
  const { t, factories, isleReserve } = pass;
  const { count } = pass.batteries;
  for (const factory of factories) {
    if (isBusy(factory)) continue;
    if (pass.isLandFull) break;
    if (isleReserve > 0 && t.oil < isleReserve + ISLE_VEHICLE_CHANGE) continue;
    const batteries = count.have();
    const type = drawUnit(weigh(t, vehicles(pass, batteries)));
    if (!type || !order(t, factory, type) || type !== 'SENTINEL') continue;
    // A single battery has no partner to link with, so a second one follows.
    if (batteries + 1 < pass.batteries.cap && !isBusy(factory)) order(t, factory, 'SENTINEL');
  }
  count.record();
}

function vehicles(pass: ProductionPass, batteries: number): WeightTable {
  const { cap, count, threat } = pass.batteries;
  const sentinel = count.dropped ? 0 : aiSentinelWeight(cap, batteries, threat);
  return match.islandMaps ? islandVehicles(sentinel) : landVehicles(pass, sentinel);
}

function islandVehicles(sentinel: number): WeightTable {
  return [
    ['APC', 25],
    ['ANTIAIR', 25],
    ['TANK', 20],
    ['ARTILLERY', 15],
    ['SCOUT', 10],
    ['MOBILE_RADAR', 5],
    ['SENTINEL', sentinel],
  ];
}

function landVehicles({ t, enemy }: ProductionPass, sentinel: number): WeightTable {
  const { units } = t;
  const lacksAntiAir = countListed(units, 'ANTIAIR') < Math.max(MIN_ANTIAIR_CAP, 2 * t.military.playerComp.air);
  const lacksScouts = countListed(units, 'SCOUT') < MAX_SCOUTS;
  const lostWave = hasLostWave(t);
  return [
    ['TANK', 18 + when(enemy.infSwarm, 6)],
    ['HEAVY_TANK', 16],
    ['ARTILLERY', 12 + when(enemy.armorHeavy, 6) + when(enemy.turtling, 10) + when(lostWave, 12)],
    ['ANTIAIR', when(lacksAntiAir, 10 + when(enemy.airHeavy, 12))],
    ['APC', 10 + when(enemy.artyHeavy, 4)],
    ['TESLA_TANK', 8 + when(enemy.armorHeavy, 8)],
    ['PRISM_TANK', 6],
    ['SCOUT', when(lacksScouts, when(t.economy.garShort <= 0, 7) + when(enemy.artyHeavy, 6))],
    ['SCUD', 5 + when(enemy.turtling, 8) + when(lostWave, 8)],
    ['HIMARS', 4],
    ['MOBILE_RADAR', 4],
    ['SENTINEL', sentinel],
  ];
}

function hasLostWave({ now, military }: Turn): boolean {
  const last = military.lastWaveResult;
  return !!last && last.lossRatio > LOST_WAVE_RATIO && now - last.time < LOST_WAVE_S;
}
