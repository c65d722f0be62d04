import type { Building, Unit } from '../../world/entity';
import { type SeatKey, type SideKey, SLOT_SIDES } from '../../world/match-setup';
import { getOil } from '../../world/oil';
import { getSlot } from '../../world/seats';
import { frame, match } from '../../world/state';
import { areAllies, teamKeyOf } from '../../world/teams';
import { EXPERIMENTAL_TYPES, TRANSPORT_TYPES } from '../../world/type-sets';
import { UDEF } from '../../world/units';
import { isInRuins } from '../defeat';
import type { KnownBuilding } from '../knowledge/memory';
import { aiIntelBuildings, aiIntelSideArmy, aiIntelThreatProfile } from '../knowledge/rival-intel';
import type { Phase, Turn } from '../turn';

/** A building with two others within this many pixels is a cluster, which one missile can hit. */
const CLUSTER_PX = 400;

/** Finished missile launchers, by their level. */
interface LauncherCount {
  lv1: number;
  lv2: number;
  lv3: number;
  total: number;
}

/** The side's own forces. Only finished buildings count, except in `myBuildings`. */
interface OwnForces {
  myUnits: number;
  myBuildings: number;
  /** The share of health left to the side's weakest Command Center; 1 without one. */
  myCCHp: number;
  myDerricks: number;
  myPlatforms: number;
  myShadowLaunchers: number;
  myMissileLaunchers: LauncherCount;
  myMissileShields: number;
  myNavalDock: boolean;
  myFactories: number;
  myAirfield: boolean;
  myExpFactory: number;
  myNavalUnits: number;
  myAirUnits: number;
  myExpUnits: number;
  myIdleUnits: number;
  myTransports: number;
}

/** What the side knows of the enemy. */
interface EnemyPicture {
  enemyShields: number;
  enemyAA: number;
  enemyBuildings: number;
  enemyDerricks: number;
  enemyLaunchers: number;
  enemyClustered: boolean;
  /** The enemies that still have units, in seat order. */
  liveSides: SeatKey[];
  /** The estimated armies of all enemies together, in units. */
  enemyUnits: number;
  /** The enemy with the largest army. */
  enemyRivalSide?: SeatKey;
  enemyNavalUnits: number;
  /** The largest army of one team. */
  enemyUnitsMax: number;
  /**
   * The enemy army with which the side compares its own. With several enemies, it is that of the largest team, because
   * enemies also fight each other.
   */
  enemyUnitsRival: number;
  threatProfile: ReturnType<typeof aiIntelThreatProfile>;
}

/** All that the strategist knows when it decides. */
export interface AnalystSnapshot extends OwnForces, EnemyPicture {
  myOil: number;
  myPhase: Phase;
  isIsland: boolean;
  gameTime: number;
  /** The side has fewer buildings than at the strategist's last run. */
  recentLosses: boolean;
  aggression: number;
  threatLevel: number;
  /** How often the side has chosen `missile_blitz` since it last had a finished launcher. */
  mlBlitzFailCount: number;
  crossWaterSuppressions: number;
  isDefensive: boolean;
}

/** Sums up the match as one opponent knows it. */
export function buildAnalystSnapshot(t: Turn): AnalystSnapshot {
  const { side, buildings, units, strategy, military, now } = t;
  const buildingsBefore = strategy.analystLastBldCount || buildings.length;
  strategy.analystLastBldCount = buildings.length;
  return {
    ...countOwn(buildings, units),
    ...pictureEnemy(t, units.length),
    myOil: getOil(side),
    myPhase: t.phase,
    isIsland: match.islandMaps,
    gameTime: now,
    recentLosses: buildings.length < buildingsBefore,
    aggression: military.aggression,
    threatLevel: military.threatLevel,
    mlBlitzFailCount: strategy.stratLedger.get('missile_blitz')?.fruitless ?? 0,
    crossWaterSuppressions: military.crossWaterSuppressions,
    isDefensive: t.pDef.turtle ?? false,
  };
}

// ---------------------------------------------------------------- its own side

function countOwn(buildings: readonly Building[], units: readonly Unit[]): OwnForces {
  const finished = buildings.filter((building) => !building.constructing);
  const ofType = (type: Building['type']) => finished.filter((building) => building.type === type);
  const unitsThat = (test: (unit: Unit) => boolean) => units.filter(test).length;
  const ccShares = ofType('COMMAND_CENTER').map(({ hp, maxHp }) => (maxHp > 0 ? hp / maxHp : 1));
  return {
    myUnits: units.length,
    myBuildings: buildings.length,
    myCCHp: Math.min(1, ...ccShares),
    myDerricks: ofType('OIL_DERRICK').length,
    myPlatforms: ofType('OIL_PLATFORM').length,
    myShadowLaunchers: ofType('SHADOW_LAUNCHER').length,
    myMissileLaunchers: countLaunchers(ofType('MISSILE_LAUNCHER')),
    myMissileShields: ofType('MISSILE_SHIELD').length,
    myNavalDock: ofType('NAVAL_DOCK').length > 0,
    myFactories: ofType('VEHICLE_FACTORY').length,
    myAirfield: ofType('AIRFIELD').length > 0,
    myExpFactory: ofType('EXPERIMENTAL_FACTORY').length,
    myNavalUnits: unitsThat(({ type }) => UDEF[type].moveType === 'sea'),
    myAirUnits: unitsThat(({ type }) => UDEF[type].moveType === 'air'),
    myExpUnits: unitsThat(({ type }) => EXPERIMENTAL_TYPES.has(type)),
    myIdleUnits: unitsThat(({ state }) => state === 'idle'),
    myTransports: unitsThat(({ type }) => TRANSPORT_TYPES.has(type)),
  };
}

function countLaunchers(launchers: readonly Building[]): LauncherCount {
  const count: LauncherCount = { lv1: 0, lv2: 0, lv3: 0, total: launchers.length };
  for (const { upgradeLevel } of launchers) count[upgradeLevel >= 3 ? 'lv3' : upgradeLevel === 2 ? 'lv2' : 'lv1']++;
  return count;
}

// ---------------------------------------------------------------- the enemy

function pictureEnemy(t: Turn, ownArmy: number): EnemyPicture {
  const known = aiIntelBuildings(t);
  const liveSides = SLOT_SIDES.filter(
    (rival) => !areAllies(t.side, rival) && !isInRuins(rival) && frame.frameSideUnits[rival]?.length > 0,
  );
  const armies = weighArmies(t, liveSides, ownArmy);
  return {
    enemyShields: known.shields,
    enemyAA: known.aa,
    enemyBuildings: known.total,
    enemyDerricks: known.derricks,
    enemyLaunchers: known.launchers,
    enemyClustered: isClustered(known.positions),
    liveSides,
    ...armies,
    enemyUnitsRival: liveSides.length > 1 ? armies.enemyUnitsMax : armies.enemyUnits,
    threatProfile: aiIntelThreatProfile(t, liveSides, known.launchers),
  };
}

function weighArmies(t: Turn, liveSides: readonly SeatKey[], ownArmy: number) {
  const sum = { enemyUnits: 0, enemyNavalUnits: 0, enemyUnitsMax: 0, enemyRivalSide: undefined as SeatKey | undefined };
  const armyOfTeam = new Map<string, number>();
  let largest = 0;
  for (const rival of liveSides) {
    const { est, mix } = aiIntelSideArmy(t, rival, ownArmy);
    sum.enemyUnits += est;
    if (mix) sum.enemyNavalUnits += Math.round(est * mix.naval);
    if (est > largest) {
      largest = est;
      sum.enemyRivalSide = rival;
    }
    const team = teamOf(rival);
    armyOfTeam.set(team, (armyOfTeam.get(team) ?? 0) + est);
  }
  sum.enemyUnitsMax = Math.max(0, ...armyOfTeam.values());
  return sum;
}

function teamOf(side: SideKey): string {
  return teamKeyOf(getSlot(side));
}

/** Whether some known building has two others close by. Sorting by x leaves only a few to compare. */
function isClustered(known: readonly KnownBuilding[]): boolean {
  const inOrder = known.toSorted((a, b) => a.x - b.x);
  return inOrder.some((_, i) => countNear(inOrder, i, 1) + countNear(inOrder, i, -1) >= 2);
}

function countNear(inOrder: readonly KnownBuilding[], from: number, step: 1 | -1): number {
  const { x, y } = inOrder[from];
  let count = 0;
  for (let i = from + step; i >= 0 && i < inOrder.length && count < 2; i += step) {
    const dx = inOrder[i].x - x;
    if (Math.abs(dx) >= CLUSTER_PX) break;
    if (dx ** 2 + (inOrder[i].y - y) ** 2 < CLUSTER_PX ** 2) count++;
  }
  return count;
}
