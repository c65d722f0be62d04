import { getBuildingIncome } from '../economy/power';
import { issueAttack } from '../orders/attacks';
import { issueMove } from '../orders/moves';
import { type Building, getById, type Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import { type SeatKey, TILE } from '../world/match-setup';
import { getOil, setOil } from '../world/oil';
import { AI_PERSONALITIES } from '../world/personalities';
import type { AIEntry, AIState, AITick, PendingAttackOrder } from '../world/records/opponents';
import { getSlot } from '../world/seats';
import { clock, frame, match, sides } from '../world/state';
import { safeStats } from '../world/statistics';
import { UDEF } from '../world/units';
import { answerShelling, leashRaid } from './calm/answers';
import { orderCamps } from './calm/camps';
import { aiCalmDecay } from './calm/grievances';
import { assessPressure } from './calm/pressure';
import { aiChatEvent } from './chat/candidates';
import { aiChatCrisisCheck } from './chat/match-events';
import { runBuildCheck } from './economy/build-check';
import { aiDropPlacements, aiReleasePlacements, updateProvocation } from './economy/placement-queue';
import { reequip } from './economy/re-equip';
import { aiUnitAffordable, reserves } from './economy/saving';
import { produceUnits } from './economy/unit-production';
import { repairAndUpgrade } from './economy/upkeep';
import { aiFoeSpawns, aiKnownEnemyBuildings, lookAround } from './knowledge/sight';
import { commandCarpetBombers, commandCarriers, commandHeavyBombers } from './military/air-passes';
import { huntWithHarpoons, reengageIdle } from './military/defence';
import { retreatBrokenGroups } from './military/escalation';
import { stationEscorts } from './military/escorts';
import { defendBase } from './military/focus-fire';
import { huntLaunchers, opportunityAttack } from './military/opportunity';
import { updateRage } from './military/rage';
import { airRaid, harassmentRaid } from './military/raids';
import { aiLandOrderFit } from './military/reach';
import { interceptAircraft, rosterAirPatrol, scoutByAir, scoutByLand } from './military/scouting';
import { answerShips } from './military/sea-defence';
import { commandBatteries } from './military/sentinel-batteries';
import { raidWithShadowDrones } from './military/shadow-raids';
import { allIn, followUpNukes, sweepCongestion } from './military/sorties';
import { launchStagedWave } from './military/staged-waves';
import { applyDirectiveAggression, reviewCrisis, scheduleAnalyst, updatePhase } from './military/threat';
import { landTransports, loadTransports } from './military/transports';
import { aiFlankTick, aiWaveCommitFor } from './military/wave-orders';
import { earlyRush, scheduledWave } from './military/wave-schedule';
import { liveDirective } from './strategy/directive';
import { strikeWithSilos } from './strikes/silo-pass';
import { strikeWithTacticals } from './strikes/tactical-pass';

/** Orders of a launched wave handed over in one frame; the rest waits, so that a large wave costs no long frame. */
const AI_ATTACK_DRAIN_PER_FRAME = 10;
/** What a side without a working extractor earns, in oil a second: enough to build one again. */
const BASELINE_INCOME = 2;
/** Seconds after its rage in which a turtle's transports still cross. */
const AI_TURTLE_TRANSPORT_EXTRA_S = 90;
/** Seconds between build checks. */
const BUILD_INTERVAL = 3;
/** Six by six sectors. */
const FOG_SECTORS = 36;

/**
 * One frame of one opponent's thinking. Later passes read what earlier ones of the same frame wrote, so their order
 * is part of the game. A pass with a fixed period is called here when it is due; the others mind their own clocks.
 * What a pass may not do now, it decides itself.
 */
export function runAI(dt: number, side: SeatKey, entry: AIEntry): void {
  const st = entry.state;
  const buildings = frame.frameSideBuildings[side] ?? [];
  if (isBeaten(side, frame.frameSideUnits[side] ?? [], buildings)) {
    aiDropPlacements(st);
    return;
  }
  st.oil = getOil(side);
  aiReleasePlacements(st);
  earn(st, side, buildings, dt);
  handOverOrders(st);

  const t = beginTick(dt, side, entry);
  judge(t);
  defend(t);
  commandSpecialists(t);
  attack(t);
  keepTemper(t);
  raid(t);
  scout(t);
  buildUp(t);
}

// ---------------------------------------------------------------- still in the match?

function isBeaten(side: SeatKey, units: readonly Unit[], buildings: readonly Building[]): boolean {
  if (units.length === 0 && buildings.length === 0) return true;
  return (aiCcDefeatRule() && !buildings.some(isLivingCommandCenter)) || aiSideOut(side);
}

function isLivingCommandCenter(building: Building): boolean {
  return building.type === 'COMMAND_CENTER' && !building.dead;
}

/** Whether a side that loses its Command Center has lost the match. */
export function aiCcDefeatRule(): boolean {
  return aiCcLossIsDefeat(match.victoryCondition);
}

export function aiCcLossIsDefeat(victoryCondition: string | null | undefined): boolean {
  return victoryCondition !== 'buildings' && victoryCondition !== 'base';
}

/** Whether the match has put a side out. Nobody is put out of a sandbox. */
export function aiSideOut(side: SeatKey): boolean {
  return !match.sandboxMode && (sides.gameStats[side]?.eliminatedAt ?? 0) > 0;
}

// ---------------------------------------------------------------- oil

function earn(st: AIState, side: SeatKey, buildings: readonly Building[], dt: number): void {
  // A human seat is paid by the game, also while an opponent plays it.
  const humanPaid = getSlot(side)?.type === 'human';
  const paying = aiDerrickIncome(buildings, humanPaid, st, safeStats(side), dt, oilMultiplier(st));
  if (paying === 0 && !humanPaid) st.oil += BASELINE_INCOME * dt;
  setOil(side, st.oil);
}

/** Pays a step's income of the side's extractors; answers how many paid. */
export function aiDerrickIncome(
  buildings: readonly Building[],
  humanPaid: boolean,
  st: AIState,
  stats: { totalOilEarned: number },
  dt: number,
  multiplier: number,
): number {
  if (humanPaid) return 0;
  let paying = 0;
  for (const building of buildings) {
    if (building.type !== 'OIL_DERRICK' && building.type !== 'OIL_PLATFORM') continue;
    if (building.constructing || building.upgrading) continue;
    const income = getBuildingIncome(building) * dt * multiplier;
    st.oil += income;
    stats.totalOilEarned += income;
    paying++;
  }
  return paying;
}

/** A profile's advantage in income, which grows in two steps so that its opening stays fair. */
function oilMultiplier(st: AIState): number {
  const full = AI_PERSONALITIES[st.personality].oilMultiplier;
  if (!full || clock.gameTime < 300) return 1;
  return clock.gameTime < 1200 ? 1 + (full - 1) / 2 : full;
}

// ---------------------------------------------------------------- orders of launched waves

function handOverOrders(st: AIState): void {
  const orders = st.pendingAttackOrders;
  if (orders.length === 0) return;
  const count = Math.min(orders.length, AI_ATTACK_DRAIN_PER_FRAME);
  for (let i = 0; i < count; i++) handOver(st, orders[i]);
  orders.splice(0, count);
}

function handOver(st: AIState, order: PendingAttackOrder): void {
  const unit = order.u;
  if (unit.dead || !aiLandOrderFit(order)) return;
  enrol(unit, order, st.waveId);
  if (order.type === 'move') issueMove(unit, order.x, order.y, true);
  else if (order.targetId !== null && isAlive(order.targetId)) issueAttack(unit, order.targetId, true);
}

/** Marks a unit as one of a wave, and for how long. */
function enrol(unit: Unit, order: PendingAttackOrder, waveId: number): void {
  unit.flankTargetId = order.flankTargetId;
  unit.flankTimer = 0;
  unit.waveId = waveId;
  unit.waveAge = 0;
  unit.waveTargetId = order.targetId ?? order.escortId ?? order.flankTargetId;
  const goal = getById(unit.waveTargetId) ?? (order.type === 'move' ? order : null);
  unit.waveCommit = goal ? aiWaveCommitFor(Math.hypot(goal.x - unit.x, goal.y - unit.y), UDEF[unit.type].speed) : 0;
}

function isAlive(id: number): boolean {
  return getById(id)?.dead === false;
}

// ---------------------------------------------------------------- the passes

const tick = {} as AITick;

function beginTick(dt: number, side: SeatKey, { state: st, helpers, baseX, baseY }: AIEntry): AITick {
  tick.dt = dt;
  tick.now = clock.gameTime;
  tick.side = side;
  tick.st = st;
  tick.h = helpers;
  tick.units = frame.frameSideUnits[side] ?? [];
  tick.idle = frame.frameSideIdle[side] ?? [];
  tick.buildings = frame.frameSideBuildings[side] ?? [];
  tick.baseX = baseX;
  tick.baseY = baseY;
  const commandCenter = getById(st.cmdCenter);
  tick.bx = commandCenter?.x ?? baseX * TILE;
  tick.by = commandCenter?.y ?? baseY * TILE;
  tick.phase = st.phase;
  tick.pDef = AI_PERSONALITIES[st.personality];
  tick.directive = liveDirective(st, clock.gameTime);
  tick.capLeft = Number.POSITIVE_INFINITY;
  tick.crossingOpen = st.rageCooldownUntil > 0 && clock.gameTime < st.rageCooldownUntil + AI_TURTLE_TRANSPORT_EXTRA_S;
  return tick;
}

/** Where does the threat lie, how strong is it, what is the plan? */
function judge(t: AITick): void {
  const { st, dt, h } = t;
  st.phaseTimer += dt;
  st.lastBuildCheck += dt;
  if (isDue(st, 'lastArcCheck', dt, 20)) {
    h.updateDefenseArc();
    h.detectChokePoints();
  }
  st.attackTimer += dt;
  st.unitProduceTimer += dt;
  st.scoutTimer -= dt;
  st.harassTimer -= dt;
  st.buildingDamageRallyCD = Math.max(0, st.buildingDamageRallyCD - dt);
  updatePhase(t);
  if (isDue(st, 'threatTimer', dt, 2)) {
    h.assessThreat();
    reviewCrisis(t);
  }
  if (isDue(st, 'aggressionTimer', dt, 4)) h.updateAggression();
  // A crisis may have brought a new plan.
  t.directive = liveDirective(st, t.now);
  applyDirectiveAggression(t);
  scheduleAnalyst(t);
  t.directive = liveDirective(st, t.now);
}

function defend(t: AITick): void {
  const { st, dt } = t;
  if (isDue(st, 'retreatTimer', dt, 0.5)) t.h.tacticalRetreat(t.bx, t.by);
  aiFlankTick(t.units, dt);
  st.defenseTimer -= dt;
  if (st.defenseTimer <= 0) {
    st.defenseTimer = 0.5;
    defendBase(t);
  }
  if (isDue(st, 'congestionTimer', dt, 20)) sweepCongestion(t);
  if (isDue(st, 'reengageTimer', dt, 2)) reengageIdle(t);
  if (isDue(st, 'harpoonHuntTimer', dt, 3)) {
    huntWithHarpoons(t);
    answerShips(t);
  }
}

/** Units that only their own pass orders. */
function commandSpecialists(t: AITick): void {
  const { st, dt } = t;
  if (isDue(st, 'sentinelTimer', dt, 3)) commandBatteries(t);
  if (isDue(st, 'fleetEscortTimer', dt, 4)) stationEscorts(t);
  if (isDue(st, 'carrierTimer', dt, 2)) commandCarriers(t);
  if (isDue(st, 'b120Timer', dt, 3)) commandCarpetBombers(t);
  if (isDue(st, 'b2Timer', dt, 3)) commandHeavyBombers(t);
}

function attack(t: AITick): void {
  allIn(t);
  followUpNukes(t);
  earlyRush(t);
  scheduledWave(t);
  launchStagedWave(t);
  if (isDue(t.st, 'groupRetreatTimer', t.dt, 3)) retreatBrokenGroups(t);
  aiChatCrisisCheck(t.st, t.side, countWithoutWalls(t.buildings));
}

function countWithoutWalls(buildings: readonly Building[]): number {
  let count = 0;
  for (const building of buildings) if (building.type !== 'WALL' && !building.dead) count++;
  return count;
}

/** What the enemy has done to it, and how it feels about that. */
function keepTemper(t: AITick): void {
  const { st, dt } = t;
  const calm = t.pDef.calm;
  if (calm && isDue(st, 'calmCampTimer', dt, 20) && st.threatBearing !== null) orderCamps(t);
  updateProvocation(t);
  reequip(t);
  if (calm) {
    if (isDue(st, 'calmAssessTimer', dt, 2)) assessPressure(t);
    aiCalmDecay(st.grudge, dt);
    if (isDue(st, 'calmLeashTimer', dt, 2)) leashRaid(t);
  }
  updateRage(t);
}

function raid(t: AITick): void {
  opportunityAttack(t);
  huntLaunchers(t);
  if (t.pDef.calm) answerShelling(t);
  harassmentRaid(t);
  airRaid(t);
  loadTransports(t);
  landTransports(t);
}

function scout(t: AITick): void {
  const { st, dt } = t;
  if (!st.fogSectors) {
    st.fogSectors = new Array<number>(FOG_SECTORS).fill(0);
    st.knownEnemyBldgMap = new Map();
  }
  st.foeSpawns ??= aiFoeSpawns(frame.frameBuildings, t.side);
  if (isDue(st, 'fogUpdateTimer', dt, 2)) lookAround(t);
  scoutByLand(t);
  scoutByAir(t);
  if (isDue(st, 'airInterceptTimer', dt, 2)) {
    rosterAirPatrol(t);
    interceptAircraft(t);
  }
}

function buildUp(t: AITick): void {
  const { st } = t;
  if (st.lastBuildCheck > buildInterval(st.oil)) {
    st.lastBuildCheck = 0;
    runBuildCheck(t);
  }
  // Upkeep follows each build check and spends what that has left.
  if (st.lastBuildCheck <= 0.01) repairAndUpgrade(t);
  raidWithShadowDrones(t);
  strikeWithSilos(t);
  strikeWithTacticals(t);
  produceUnits(t);
}

/** A full purse is spent faster. */
function buildInterval(oil: number): number {
  if (oil > 2000) return BUILD_INTERVAL * 0.5;
  return oil > 1000 ? BUILD_INTERVAL * 0.7 : BUILD_INTERVAL;
}

type ClockKey = { [key in keyof AIState]: AIState[key] extends number ? key : never }[keyof AIState];

/** Advances a clock; true, and back to 0, when its period is over. */
function isDue(st: { [key in ClockKey]: number }, key: ClockKey, dt: number, period: number): boolean {
  st[key] += dt;
  if (st[key] < period) return false;
  st[key] = 0;
  return true;
}

// ---------------------------------------------------------------- what the passes share

/** Whether a unit can be paid for without touching what is kept for other goals. */
export function canAffordUnit(t: AITick, cost: number): boolean {
  return aiUnitAffordable(getOil(t.side), cost, reserves(t.st));
}

/** The living enemy buildings the side knows. The list is shared by the passes of one tick and made once. */
export function aiEnemyBuildings(t: AITick): readonly Building[] {
  const { st } = t;
  if (st.enemyBldFrame !== t.now) {
    st.enemyBldFrame = t.now;
    aiKnownEnemyBuildings(st, t.side, st.enemyBldBuf);
  }
  return st.enemyBldBuf;
}

const CARRIER_STRIKE = /^CARRIER STRIKE (\d+)/;

/** Writes a line of the carrier pass to the opponent's log, and lets the opponent talk about a strike. */
export function logCarrier(side: SeatKey, message: string): void {
  hooks.aiLog?.(side, message);
  const strike = CARRIER_STRIKE.exec(message);
  if (!strike) return;
  const target = /#(\d+)/.exec(message);
  aiChatEvent(side, 'carrier_strike', {
    n: Number(strike[1]),
    name: target ? (getById(Number(target[1]))?.side ?? null) : null,
  });
}
