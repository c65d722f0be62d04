import { holdFire } from '../../../movement/submarines';
import { isFinished } from '../../../world/building-states';
import type { Building } from '../../../world/entity';
import { isSubmarine } from '../../../world/entity';
import { match } from '../../../world/state';
import { UDEF } from '../../../world/units';
import { aiCalmZeusHold } from '../../calm/deterrent';
import { aiMissileThreatRecent, aiSeenEnemyUnits } from '../../knowledge/sight';
import { aiAegisWeight } from '../../military/escorts';
import { isSeaWar } from '../../military/gather';
import { aiIsFleetEscort } from '../../military/unit-roles';
import { getAllBuildings } from '../../own';
import { aiCarrierEnemyNavy } from '../../strategy/carrier-purchase';
import type { Turn } from '../../turn';
import { ZEUS_DERRICKS } from '../build-check/save-chain';
import { aiCapCount, type CapCount } from '../cap-counts';
import { AI_OPEN_SEA_TILES, AI_ZEUS_MIN_WATER, aiDockWater } from '../dock-waters';
import { aiAcvWeight, aiSeaNavyCap } from '../docks';
import { nextCarrierDock } from '../unit-production/carrier';
import { order, trainFrom, type WeightTable, when } from './choice';
import { countLiving, countQueued, type ProductionPass } from './pass';

/** What the docks need to know about the side's ships. */
export interface Navy {
  /** Whether the navy was below its cap when the pass began. */
  mayGrow: boolean;
  /** Ships other than escorts. */
  fleet: number;
  escorts: CapCount;
  landingCraft: CapCount;
  liveLandingCraft: number;
  livePtBoats: number;
  /** Where the next carrier is to be built. */
  carrierDock: Building | null;
}

/** The most ships queued at one dock, and at the dock that keeps a place for a carrier. */
const QUEUE = 3;
const QUEUE_BESIDE_CARRIER = 2;
/** Seconds of play before the first ship. */
const SHIPS_FROM_S = 50;
const ISLE_SHIPS_FROM_S = 25;
/** With more oil than this, an island dock orders two ships at once. */
const PAIR_BANK = 600;

/** The most ships among islands, and how many more each tier of wealth allows. */
const ISLE_NAVY = 30;
const ISLE_NAVY_PER_TIER = 10;
/**
 * The most ships on land maps: for naval dominance, against an enemy without ships, and against an enemy fleet. On open
 * sea, `aiSeaNavyCap` may allow more.
 */
const DOMINANT_NAVY = 20;
const IDLE_NAVY = 3;
const ANSWER_NAVY = 8;
/** The most ships among islands for a side that stays small: its troops cross in one landing craft at a time. */
const SMALL_NAVY = 4;
/** Waters with fewer tiles than this hold only this many ships. */
const POND = { tiles: 80, ships: 3 };
const LAKE = { tiles: 200, ships: 8 };

export const MAX_PT_BOATS = 6;
/** With fewer landing craft than this, an island side is more likely to order one. */
const FIRST_LANDING_CRAFT = 3;
/** The most landing craft on land maps. */
const MAX_LAND_LANDING_CRAFT = 2;
/** A Dreadnought needs this many working derricks, and more than this many times its price in oil. */
const DREADNOUGHT_DERRICKS = 5;
const DREADNOUGHT_BANK = 1.2;

export function trainShips(pass: ProductionPass): Navy {
  const { t, docks } = pass;
  const navy = reviewNavy(pass);
  const isOpen = t.phaseTimer >= (match.islandMaps ? ISLE_SHIPS_FROM_S : SHIPS_FROM_S);
  if (navy.mayGrow && isOpen) {
    for (const dock of docks) if (takesShips(dock, QUEUE, navy)) trainAt(dock, pass, navy);
  }
  if (match.islandMaps && t.pDef.staysSmall) replaceLandingCraft(pass, navy);
  navy.escorts.record();
  navy.landingCraft.record();
  return navy;
}

/** A side that stays small orders a landing craft when it has none, however many warships it has. */
function replaceLandingCraft({ t, docks }: ProductionPass, navy: Navy): void {
  const { landingCraft } = navy;
  if (landingCraft.dropped || landingCraft.have() > 0) return;
  const dock = docks.find((one) => takesShips(one, QUEUE, navy));
  if (dock) order(t, dock, 'ACV');
}

function trainAt(dock: Building, pass: ProductionPass, navy: Navy): void {
  const { t } = pass;
  trainFrom(t, dock, match.islandMaps ? islandShips(pass, navy) : landShips(pass, navy));
  if (match.islandMaps && t.oil > PAIR_BANK && takesShips(dock, QUEUE, navy)) {
    trainFrom(t, dock, secondIslandShips(t, navy));
  }
}

/** Whether a dock can queue one more ordinary ship; `most` is the longest queue allowed. */
export function takesShips(dock: Building, most: number, { carrierDock }: Navy): boolean {
  const queue = dock === carrierDock ? QUEUE_BESIDE_CARRIER : most;
  return dock.trainQueue.length < queue && (dock.waterBodySize ?? 0) >= AI_ZEUS_MIN_WATER;
}

// ---------------------------------------------------------------- how large the navy may get

function reviewNavy({ t, docks }: ProductionPass): Navy {
  const { units } = t;
  let escorts = 0;
  let fleet = 0;
  for (const unit of units) {
    if (unit.dead || unit.def.moveType !== 'sea') continue;
    if (aiIsFleetEscort(unit)) escorts++;
    else fleet++;
  }
  if (t.pDef.calm) holdZeusFire(t);
  const liveLandingCraft = countLiving(units, 'ACV');
  return {
    mayGrow: escorts + fleet < navyCap(t, measureWaters(t, docks)),
    fleet,
    escorts: aiCapCount(t, 'aegisOwnedLast', escorts, docks, aiIsFleetEscort),
    landingCraft: aiCapCount(t, 'acvOwnedLast', liveLandingCraft, docks, ({ type }) => type === 'ACV'),
    liveLandingCraft,
    livePtBoats: countLiving(units, 'PT_BOAT'),
    carrierDock: nextCarrierDock(t),
  };
}

function holdZeusFire(t: Turn): void {
  const isHeld = aiCalmZeusHold(t);
  for (const unit of t.units) if (unit.type === 'ZEUS_SUB' && !unit.dead && isSubmarine(unit)) holdFire(unit, isHeld);
}

/**
 * The size of the largest water at a dock, in tiles. Each dock's water is measured only once, since neither docks nor
 * shores move.
 */
function measureWaters({ economy }: Turn, docks: readonly Building[]): number {
  let largest = 0;
  for (const dock of docks) {
    dock.waterBodySize ??= aiDockWater(dock.x, dock.y + dock.h / 2);
    largest = Math.max(largest, dock.waterBodySize);
  }
  economy.openSea = largest >= AI_OPEN_SEA_TILES;
  return largest;
}

function navyCap(t: Turn, water: number): number {
  let cap = match.islandMaps ? isleNavy(t) : landNavy(t);
  if (water < POND.tiles) cap = Math.min(cap, POND.ships);
  else if (water < LAKE.tiles) cap = Math.min(cap, LAKE.ships);
  return match.islandMaps ? cap : aiSeaNavyCap(cap, water, t.pDef);
}

function isleNavy({ pDef, economy }: Turn): number {
  return pDef.staysSmall ? SMALL_NAVY : ISLE_NAVY + ISLE_NAVY_PER_TIER * economy.richTier;
}

function landNavy(t: Turn): number {
  const { side, directive, knowledge } = t;
  if (directive?.strategy === 'naval_dominance') return DOMINANT_NAVY;
  const { ships } = aiCarrierEnemyNavy(side, aiSeenEnemyUnits(t, knowledge.seenEnemyBuf));
  return ships === 0 ? IDLE_NAVY : Math.min(ANSWER_NAVY, ships + 3);
}

// ---------------------------------------------------------------- which ships

function islandShips(pass: ProductionPass, navy: Navy): WeightTable {
  const landingCraft = 25 + when(navy.liveLandingCraft < FIRST_LANDING_CRAFT, 15);
  return [
    ['DESTROYER', 22],
    ['SUBMARINE', 18],
    ['PT_BOAT', when(navy.livePtBoats < MAX_PT_BOATS, 10)],
    ['ACV', landingCraftWeight(pass.t, navy, landingCraft)],
    ['BATTLESHIP', 20],
    ...capitalShips(pass, navy),
  ];
}

function secondIslandShips(t: Turn, navy: Navy): WeightTable {
  return [
    ['DESTROYER', 30],
    ['PT_BOAT', when(navy.livePtBoats < MAX_PT_BOATS, 25)],
    ['ACV', landingCraftWeight(t, navy, 20)],
    ['SUBMARINE', 15],
    ['BATTLESHIP', 10],
  ];
}

export function landingCraftWeight({ pDef }: Turn, { landingCraft }: Navy, weight: number): number {
  return landingCraft.dropped || pDef.staysSmall ? 0 : aiAcvWeight(landingCraft.have(), weight, !!pDef.turtle);
}

function landShips(pass: ProductionPass, navy: Navy): WeightTable {
  const isCutOff = pass.t.military.crossWaterSuppressions > 0;
  const [zeus, ...others] = capitalShips(pass, navy);
  return [
    ['DESTROYER', 28],
    ['SUBMARINE', 22],
    ['PT_BOAT', 22],
    ['BATTLESHIP', 28],
    zeus,
    ['ACV', when(isCutOff && navy.liveLandingCraft < MAX_LAND_LANDING_CRAFT, 20)],
    ...others,
  ];
}

/** The Zeus and the Dreadnought need many derricks; the Aegis escorts the fleet. */
export function capitalShips({ t, docks }: ProductionPass, { escorts, fleet }: Navy): WeightTable {
  const derricks = getAllBuildings(t, 'OIL_DERRICK').filter(isFinished).length;
  const dreadnoughts = countLiving(t.units, 'DREADNOUGHT') + countQueued(docks, 'DREADNOUGHT');
  const canPayDreadnought = t.oil > DREADNOUGHT_BANK * UDEF.DREADNOUGHT.cost && derricks >= DREADNOUGHT_DERRICKS;
  const escort = escorts.dropped ? 0 : aiAegisWeight(fleet, escorts.have(), aiMissileThreatRecent(t));
  return [
    ['ZEUS_SUB', when(t.oil > UDEF.ZEUS_SUB.cost && derricks >= ZEUS_DERRICKS, 14)],
    ['AEGIS', escort],
    ['DREADNOUGHT', when(dreadnoughts < dreadnoughtCap(t) && canPayDreadnought, 12)],
  ];
}

/** Where only ships and aircraft reach the enemy, a rich side may have more than one Dreadnought. */
function dreadnoughtCap(t: Turn): number {
  return isSeaWar(t) ? 1 + t.economy.richTier : 1;
}
