import { carrierCanQueue } from '../../../air/wing-places';
import { isFinished } from '../../../world/building-states';
import type { BuildingType } from '../../../world/buildings';
import { hooks } from '../../../world/hooks';
import { getOil } from '../../../world/oil';
import { frame, match } from '../../../world/state';
import { AI_CALM_OPENING_S } from '../../calm/home-fire';
import { getAllBuildings } from '../../own';
import { sizePhase, type Turn } from '../../turn';
import { aiCalmTerritory } from '../extractors/reach';
import { aiCalmProvoked } from '../placement-queue';
import { AI_HOME_FULL_S, aiIsleCapExtra } from '../saving';
import { aiAirPressAt, aiAirPressSites } from '../turrets/raids';
import { AI_ISLE_CAP_TIER, aiResearchSink, aiRichTier } from '../wealth';
import { incomeOf } from './census';
import type { BuildCheck } from './findings';

type TargetKey = Extract<keyof BuildCheck, `${string}Target`>;
type Targets = { readonly [key in TargetKey]?: number };

/** What a base should have in each phase. */
// biome-ignore format: a row reads as the three phases
const ON_LAND: Readonly<Record<TargetKey, readonly [number, number, number]>> = {
  derrickTarget: [5, 9, 14], barracksTarget: [1, 2, 3], factoryTarget: [1, 2, 3], airfieldTarget: [1, 2, 3],
  dockTarget: [0, 1, 1], radarTarget: [1, 1, 1], gunTarget: [3, 7, 12], aaTarget: [1, 4, 6],
  missileTarget: [1, 3, 6], bunkerTarget: [0, 2, 4], teslaTarget: [1, 4, 8], samTarget: [0, 2, 4],
  shieldTarget: [0, 2, 3], artTowerTarget: [0, 2, 4],
};
// biome-ignore format: as above
const ON_ISLANDS: typeof ON_LAND = {
  ...ON_LAND,
  barracksTarget: [1, 2, 2], factoryTarget: [0, 1, 2], dockTarget: [1, 2, 3], gunTarget: [2, 4, 6],
  missileTarget: [1, 4, 8], teslaTarget: [0, 2, 4],
};

/** Extra Missile Launchers for a side that puts technology first. */
const TECH_LAUNCHERS = 3;
/** How much more the most peaceful side invests in turrets than the most aggressive one, as a share. */
const RESTRAINT_WEIGHT = 0.4;
const MAX_GUNS = 16;
const MAX_AA = 8;

/**
 * How many production buildings the working derricks can pay for. The first row whose `derricks` and `phase` are
 * reached applies.
 */
const FED_BY_DERRICKS: readonly { derricks: number; phase: number; land: Targets; islands: Targets }[] = [
  {
    derricks: 10,
    phase: 3,
    land: { barracksTarget: 4, factoryTarget: 4, airfieldTarget: 4 },
    islands: { barracksTarget: 3, factoryTarget: 2, airfieldTarget: 4, dockTarget: 3 },
  },
  {
    derricks: 6,
    phase: 2,
    land: { barracksTarget: 3, factoryTarget: 2, airfieldTarget: 3 },
    islands: { barracksTarget: 2, factoryTarget: 1, airfieldTarget: 3, dockTarget: 2 },
  },
];

/**
 * The income, in oil a second, for which an island side wants one more dock and one more airfield; its profile scales
 * the number. With many platforms, a side earns more than a few producers could spend.
 */
const ISLE_INCOME_PER_PRODUCER = 500;

/** What each tier of wealth adds on every map. */
const PER_RICH_TIER: Targets = {
  airfieldTarget: 1,
  gunTarget: 3,
  aaTarget: 2,
  samTarget: 2,
  teslaTarget: 2,
  artTowerTarget: 1,
  bunkerTarget: 1,
  shieldTarget: 1,
};
/** What each tier of wealth also adds on land maps. */
const PER_RICH_TIER_ON_LAND: Targets = { barracksTarget: 1, factoryTarget: 1 };

/** A side whose fleet may grow this large needs a second dock. */
const REAL_FLEET = 12;

/** The targets that a directive may raise. */
const TARGET_OF: { readonly [type in BuildingType]?: TargetKey } = {
  OIL_DERRICK: 'derrickTarget',
  MISSILE_LAUNCHER: 'missileTarget',
  GUN_TURRET: 'gunTarget',
  TESLA_COIL: 'teslaTarget',
  SAM_TOWER: 'samTarget',
  MISSILE_SHIELD: 'shieldTarget',
  AA_TURRET: 'aaTarget',
  BUNKER: 'bunkerTarget',
  AIRFIELD: 'airfieldTarget',
  NAVAL_DOCK: 'dockTarget',
};

/** Seconds between two lines about the same thing in the log. */
const LOG_PAUSE_S = 60;

/** Works out how many buildings of each type the side wants. Later rules overrule earlier ones. */
export function setTargets(t: Turn): void {
  startFromPhase(t);
  answerEnemyArmy(t);
  claimTerritory(t);
  growWithIncome(t);
  answerAirRaids(t);
  growWithWealth(t);
  keepToProfile(t);
  useFullIsland(t);
  followDirective(t);
  keepToCaps(t);
  relieveFullAirfields(t);
}

function startFromPhase(t: Turn): void {
  const { check } = t;
  const phase = sizePhase(t);
  const table = match.islandMaps ? ON_ISLANDS : ON_LAND;
  for (const key in table) check[key as TargetKey] = table[key as TargetKey][phase - 1];
  if (phase >= 2 && t.pDef.techFirst) check.missileTarget += TECH_LAUNCHERS;
}

function answerEnemyArmy({ military, check }: Turn): void {
  const { aggression, playerLandCount, playerAirCount } = military;
  const factor = 1 + (1 - aggression) * RESTRAINT_WEIGHT;
  const guns = check.gunTarget + extraFor(playerLandCount, 5, 10);
  const antiAir = check.aaTarget + extraFor(playerAirCount, 2, 5);
  check.gunTarget = Math.min(MAX_GUNS, Math.round(guns * factor));
  check.aaTarget = Math.min(MAX_AA, Math.round(antiAir * factor));
}

function extraFor(seen: number, some: number, many: number): number {
  if (seen > many) return 3;
  return seen > some ? 1 : 0;
}

function claimTerritory(t: Turn): void {
  const { now, phase, pDef, side, check, economy } = t;
  if (!pDef.derrickReach || phase < 3) return;
  const { derricks, max, margin } = aiCalmTerritory(now, aiCalmProvoked(t));
  check.derrickTarget += derricks;
  if (economy.calmTerrMax === max) return;
  economy.calmTerrMax = max;
  const claim = `TERRITORY: out to ${max} tiles where rivals are ${margin}x as far`;
  hooks.aiLog?.(side, `${claim}, derrick target ${check.derrickTarget}`);
}

function growWithIncome(t: Turn): void {
  const { check } = t;
  const working = check.numDerricks - (check.pendingTypes.get('OIL_DERRICK') ?? 0);
  const step = FED_BY_DERRICKS.find(({ derricks, phase }) => working >= derricks && sizePhase(t) >= phase);
  if (!step) return;
  const least = match.islandMaps ? step.islands : step.land;
  for (const key in least) raise(t, key as TargetKey, least[key as TargetKey]);
  if (match.islandMaps) add(t, { airfieldTarget: 1, dockTarget: 1 }, countFedProducers(t));
}

function countFedProducers({ pDef, buildings }: Turn): number {
  return Math.floor((incomeOf(buildings) / ISLE_INCOME_PER_PRODUCER) * pDef.econMult * pDef.prodMult);
}

function answerAirRaids(t: Turn): void {
  const { phase, check } = t;
  check.aaPress = aiAirPressSites(aiAirPressAt(t));
  check.aaTarget += check.aaPress;
  if (phase >= 2) check.samTarget += Math.ceil(check.aaPress / 2);
}

function growWithWealth(t: Turn): void {
  const { side, pDef, economy } = t;
  economy.richTier = aiRichTier(getOil(side));
  if (sizePhase(t) < 3) return;
  add(t, PER_RICH_TIER, economy.richTier);
  if (!match.islandMaps) add(t, PER_RICH_TIER_ON_LAND, economy.richTier);
  else add(t, { dockTarget: 1, factoryTarget: pDef.reequip ? 1 : 0 }, economy.richTier);
}

function keepToProfile(t: Turn): void {
  const { pDef, phase, check, economy } = t;
  if (pDef.noMissiles) check.missileTarget = 0;
  if (!match.islandMaps) {
    if (phase === 3 && economy.openSea && (pDef.seaNavy ?? 0) >= REAL_FLEET) raise(t, 'dockTarget', 2);
    if (pDef.noNaval) check.dockTarget = 0;
  }
  limit(t, 'barracksTarget', pDef.maxBarracks);
  limit(t, 'factoryTarget', pDef.maxFactories);
  keepToCaps(t);
}

/** Runs once more after the directive, so that the directive can't exceed these caps. */
function keepToCaps(t: Turn): void {
  limit(t, 'derrickTarget', t.pDef.derrickCap);
  limit(t, 'airfieldTarget', t.pDef.maxAirfields);
}

/** A rich side whose island is full puts its oil into a larger army and the late research. */
function useFullIsland(t: Turn): void {
  const { now, pDef, side, buildings, economy } = t;
  const { islandMaps } = match;
  const isRich = islandMaps && economy.richTier >= AI_ISLE_CAP_TIER;
  const income = isRich ? incomeOf(buildings) : 0;
  const unitsOnMap = isRich ? countUnitsOnMap() : 0;
  const isHomeFull = now - economy.homeFullAt < AI_HOME_FULL_S;
  const room = aiIsleCapExtra(pDef, islandMaps, economy.richTier, income, isHomeFull, unitsOnMap);
  const isSinkOpen = aiResearchSink(pDef, islandMaps, economy.richTier, isHomeFull);

  const bank = `home full, bank ${Math.floor(getOil(side))}`;
  if (isSinkOpen && !economy.researchSink && now - economy.rsLogAt >= LOG_PAUSE_S) {
    economy.rsLogAt = now;
    hooks.aiLog?.(side, `RESEARCH SINK: ${bank} -- the late research tiers are open`);
  }
  if (room > 0 && economy.isleCapExtra === 0 && now - economy.isleArmyLogAt >= LOG_PAUSE_S) {
    economy.isleArmyLogAt = now;
    const rate = Math.round(income);
    hooks.aiLog?.(side, `ISLAND ARMY: ${bank}, income ${rate}/s: room for ${room} more units (map ${unitsOnMap})`);
  }
  economy.isleCapExtra = room;
  economy.researchSink = isSinkOpen;
}

function countUnitsOnMap(): number {
  let count = 0;
  for (const units of Object.values(frame.frameSideUnits)) count += units.length;
  return count;
}

function followDirective(t: Turn): void {
  const { directive, pDef, now } = t;
  if (!directive || (pDef.calm && now < AI_CALM_OPENING_S)) return;
  for (const type in TARGET_OF) {
    const key = TARGET_OF[type as BuildingType];
    if (key) raise(t, key, directive.buildOverrides[type as BuildingType]);
  }
}

/** If no airfield can take another aircraft, the side wants one more airfield, whatever the caps say. */
function relieveFullAirfields(t: Turn): void {
  if (t.check.numAirfield === 0) return;
  const airfields = getAllBuildings(t, 'AIRFIELD').filter(isFinished);
  if (airfields.every((airfield) => !carrierCanQueue(airfield))) raise(t, 'airfieldTarget', airfields.length + 1);
}

function raise({ check }: Turn, key: TargetKey, least = 0): void {
  check[key] = Math.max(check[key], least);
}

function limit({ check }: Turn, key: TargetKey, most = Number.POSITIVE_INFINITY): void {
  check[key] = Math.min(check[key], most);
}

function add({ check }: Turn, targets: Targets, times: number): void {
  for (const key in targets) check[key as TargetKey] += (targets[key as TargetKey] ?? 0) * times;
}
