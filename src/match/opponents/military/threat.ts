import { BDEF, type BuildingType } from '../../world/buildings';
import type { Building, Entity, Unit } from '../../world/entity';
import { combatFirstSeenInto } from '../../world/grids';
import { hooks } from '../../world/hooks';
import { type SideKey, SLOT_SIDES, TILE } from '../../world/match-setup';
import { clamp } from '../../world/numbers';
import { peaceBlockedAt } from '../../world/peace';
import { field, frame } from '../../world/state';
import { areAllies } from '../../world/teams';
import { VICTORY_OUTLYING } from '../../world/type-sets';
import { UDEF } from '../../world/units';
import { aiChatEvent } from '../chat/candidates';
import { isInMatch, isInRuins } from '../defeat';
import { aiCompCount, aiMissileThreatSeen, aiThreatCensus, aiThreatMissiles } from '../knowledge/census';
import { aiIntelSideArmy, INTEL_PARTIAL_TYPES } from '../knowledge/rival-intel';
import { aiCanTarget, aiSeenEnemyUnits, aiStealthSeen } from '../knowledge/sight';
import { runStrategicAnalyst } from '../strategy/analyst';
import { aiAnalystEvents } from '../strategy/crisis';
import { liveDirective } from '../strategy/directive';
import { aiAnalystPunish } from '../strategy/losses';
import type { Phase, Turn } from '../turn';
import { listArmy } from './log-texts';
import { aiRageBar } from './rage';

// ---------------------------------------------------------------- the stage of its game

/** Seconds of play after which an opponent's second and third phase begin; its profile scales them. */
const PHASE_2_AT = 40;
const PHASE_3_AT = 100;

/** Updates the side's phase, and logs each new phase. */
export function updatePhase(t: Turn): void {
  t.phase = phaseAt(t.phaseTimer / (t.pDef.phaseAccel ?? 1));
  if (t.phase === t.lastLoggedPhase) return;
  t.lastLoggedPhase = t.phase;
  const seconds = Math.floor(t.phaseTimer);
  hooks.aiLog?.(t.side, `PHASE ${t.phase} reached (timer=${seconds}s) personality=${t.personality}`);
}

function phaseAt(seconds: number): Phase {
  if (seconds < PHASE_2_AT) return 1;
  return seconds < PHASE_3_AT ? 2 : 3;
}

// ---------------------------------------------------------------- who is at the door?

/** Enemy units within this many tiles of a home building are intruders. */
const HOME_RADIUS = 10;

/** Counts the enemies near the base and sums up the known enemy forces. Runs every 2 s. */
export function assessThreat(t: Turn): void {
  const { side, military, now } = t;
  const intruders = countIntruders(t);
  sumUpEnemy(t);
  if (seesMissileThreat(t)) military.missileThreatAt = now;

  const before = military.threatLevel;
  military.threatLevel = intruders === 0 ? Math.max(0, before - 1) : levelOf(intruders);
  if (military.threatLevel < 2) return;
  military.chatThreatSide = strongestIntruder(military.threatSides) ?? military.chatThreatSide;
  if (before < 2) aiChatEvent(side, 'attacked', { n: intruders, to: military.chatThreatSide });
}

function levelOf(intruders: number): number {
  if (intruders >= 8) return 3;
  return intruders >= 4 ? 2 : 1;
}

/** Counts the enemy units close to the base, in total and for each side. */
function countIntruders({ side, military: { threatSides }, buildings }: Turn): number {
  const isIntruder = (entity: Entity): entity is Unit => {
    if (entity.isBuilding || entity.dead || areAllies(side, entity.side)) return false;
    // In peace, rivals may stand right behind the border and do no harm.
    return !peaceBlockedAt(side, entity.x, entity.y) && aiStealthSeen(side, entity);
  };
  const intruders: Unit[] = [];
  combatFirstSeenInto(intruders, buildings.filter(isOfTheBase), HOME_RADIUS * TILE, isIntruder);
  for (const rival of threatSides.keys()) threatSides.set(rival, 0);
  for (const intruder of intruders) threatSides.set(intruder.side, (threatSides.get(intruder.side) ?? 0) + 1);
  return intruders.length;
}

/** Derricks, walls and the turrets that guard derricks don't count: a raid on them is no threat to the base. */
function isOfTheBase({ dead, type, derrickGuard }: Building): boolean {
  return !dead && !VICTORY_OUTLYING.has(type) && !derrickGuard;
}

/** The side with the most intruders; of equal sides, the first in `counts`. */
function strongestIntruder(counts: ReadonlyMap<SideKey, number>): SideKey | null {
  let strongest: SideKey | null = null;
  let most = 0;
  for (const [side, count] of counts) {
    if (count <= most) continue;
    most = count;
    strongest = side;
  }
  return strongest;
}

function sumUpEnemy(t: Turn): void {
  const { knowledge, military } = t;
  const { airCount, landCount, air, naval, infantry, artillery, heavyVeh, vehicles } = aiCompCount(
    aiSeenEnemyUnits(t, knowledge.seenEnemyBuf),
  );
  military.playerAirCount = airCount;
  military.playerLandCount = landCount;
  Object.assign(military.playerComp, { air, naval, infantry, artillery, heavyVeh, vehicles });
  military.playerComp.turrets = countTurrets(t);
}

/** Counts the armed enemy buildings that the side knows. With `partial` intel, it knows all buildings of some types. */
function countTurrets(t: Turn): number {
  const { side, knowledge } = t;
  const isInformed = t.pDef.intel === 'partial';
  const knowsAll = (type: BuildingType) => isInformed && INTEL_PARTIAL_TYPES.has(type);
  let count = 0;
  for (const { type, side: rival } of knowledge.knownEnemyBldgMap.values()) {
    if (BDEF[type].attackType !== 'none' && !knowsAll(type) && !isInRuins(rival)) count++;
  }
  if (!isInformed) return count;
  for (const turret of aiThreatCensus(frame.frameAlive, frame.frameBuildings).turrets) {
    if (!knowsAll(turret.type) || turret.dead || areAllies(side, turret.side)) continue;
    if (!isInRuins(turret.side)) count++;
  }
  return count;
}

function seesMissileThreat(t: Turn): boolean {
  const battery = UDEF.AEGIS.interceptors;
  if (!battery) return false;
  const { drones, launchers } = aiThreatCensus(frame.frameAlive, frame.frameBuildings);
  const missiles = aiThreatMissiles(field.missiles, battery);
  return aiMissileThreatSeen(t.side, missiles, drones, launchers, battery, (target) => aiCanTarget(t, target));
}

// ---------------------------------------------------------------- how much it wants to attack

/** Updates `aggression`: how much the side wants to attack, from 0 to 1. Runs every 4 s. */
export function updateAggression(t: Turn): void {
  const { side, military, units } = t;
  const army = units?.length ?? 0;
  const enemyArmy = believedEnemyArmy(t, army);
  const economy = clamp((countOwnDerricks(side) - countKnownDerricks(t)) / 6, -0.15, 0.15);
  const strength = clamp((army - enemyArmy) / 20, -0.1, 0.1);
  military.aggression = clamp(
    military.baseAggression + economy + strength + lossPenalty(t) + weaknessBonus(enemyArmy),
    0,
    1,
  );
}

function countOwnDerricks(side: SideKey): number {
  let count = 0;
  for (const building of buildingsOf(side)) if (building.type === 'OIL_DERRICK' && !building.dead) count++;
  return count;
}

function countKnownDerricks({ knowledge }: Turn): number {
  let count = 0;
  for (const { type, side } of knowledge.knownEnemyBldgMap.values()) {
    if (type === 'OIL_DERRICK' && !isInRuins(side)) count++;
  }
  return count;
}

function believedEnemyArmy(t: Turn, army: number): number {
  let total = 0;
  for (const rival of SLOT_SIDES) {
    if (!areAllies(t.side, rival) && isInMatch(rival)) total += aiIntelSideArmy(t, rival, army).est;
  }
  return total;
}

function buildingsOf(side: SideKey) {
  return (side !== 'neutral' && frame.frameSideBuildings[side]) || [];
}

/** Buildings lost since the last check lower aggression; new ones don't raise it. */
function lossPenalty({ side, military }: Turn): number {
  const count = buildingsOf(side).length;
  const before = military.lastBuildingCount || count;
  military.lastBuildingCount = count;
  return clamp((count - before) * 0.05, -0.2, 0);
}

function weaknessBonus(enemyArmy: number): number {
  if (enemyArmy < 5) return 0.2;
  return enemyArmy < 10 ? 0.1 : 0;
}

/** No directive lowers a rusher's aggression below this. */
const RUSHER_AGGRESSION = 0.6;

/** Sets the aggression that a directive asks for. Runs every turn. */
export function applyDirectiveAggression(t: Turn): void {
  const wanted = t.directive?.aggressionOverride ?? null;
  if (wanted === null) return;
  t.military.aggression = t.pDef.earlyRush ? Math.max(RUSHER_AGGRESSION, wanted) : wanted;
}

// ---------------------------------------------------------------- when to make a new plan

/** Seconds until the strategist's first analysis, and between later ones. */
const FIRST_ANALYSIS_S = 20;
const ANALYSIS_S = 60;

/** Re-plans in a crisis and looks for a rival to punish. Runs right after every threat assessment. */
export function reviewCrisis(t: Turn): void {
  if (aiAnalystEvents(t)) analyse(t);
  aiAnalystPunish(t, t.units.length);
}

/** Lets the strategist make a new plan every `ANALYSIS_S` seconds. Runs every turn. */
export function scheduleAnalyst(t: Turn): void {
  const { side, units, pDef, strategy, military } = t;
  strategy.analystTimer += t.dt;
  // Runs up to half a turn early, so that rounding never delays the new plan. Otherwise the old one would expire first,
  // and an army that it holds back would leave.
  if (strategy.analystTimer + t.dt / 2 < (strategy.analystFirstRun ? ANALYSIS_S : FIRST_ANALYSIS_S)) return;
  analyse(t);
  hooks.aiLog?.(side, `ARMY: ${listArmy(units)}`);
  if (military.rageMeter === null) return;
  const threshold = pDef.rageThreshold;
  const bar = aiRageBar(threshold, units.length, pDef.calm ?? false);
  const lowered = bar < threshold ? ` (bar ${bar}: ${units.length} units)` : '';
  hooks.aiLog?.(side, `RAGE: ${Math.floor(military.rageMeter)}/${threshold}${lowered}`);
}

function analyse(t: Turn): void {
  const { strategy } = t;
  strategy.analystTimer = 0;
  strategy.analystFirstRun = true;
  runStrategicAnalyst(t);
  t.directive = liveDirective(t);
}
