import { getById, getLivingBuilding } from '../world/entity';
import { TILE } from '../world/match-setup';
import { getOil } from '../world/oil';
import { random } from '../world/random';
import { clock, frame, match } from '../world/state';
import { tileOf } from '../world/tiles';
import { answerShelling, leashRaid } from './calm/answers';
import { orderCamps } from './calm/camps';
import { aiCalmDecay } from './calm/grievances';
import { assessPressure } from './calm/pressure';
import { aiChatCrisisCheck } from './chat/match-events';
import { isBeaten } from './defeat';
import { runBuildCheck } from './economy/build-check';
import { detectChokePoints, updateDefenseArc } from './economy/defence-arc';
import { earn } from './economy/income';
import { aiDropPlacements, aiReleasePlacements, updateProvocation } from './economy/placement-queue';
import { reequip } from './economy/re-equip';
import { produceUnits } from './economy/unit-production';
import { repairAndUpgrade } from './economy/upkeep';
import { lookAround, rememberStarts } from './knowledge/sight';
import { huntWithHarpoons, reengageIdle, tacticalRetreat } from './military/defence';
import { retreatBrokenGroups } from './military/escalation';
import { stationEscorts } from './military/escorts';
import { defendBase } from './military/focus-fire';
import { huntLaunchers, opportunityAttack } from './military/opportunity';
import { updateRage } from './military/rage';
import { airRaid, harassmentRaid } from './military/raids';
import { interceptAircraft, rosterAirPatrol, scoutByAir, scoutByLand } from './military/scouting';
import { answerShips } from './military/sea-defence';
import { commandBatteries } from './military/sentinel-batteries';
import { raidWithShadowDrones } from './military/shadow-raids';
import { allIn, followUpNukes, sweepCongestion } from './military/sorties';
import { launchStagedWave } from './military/staged-waves';
import {
  applyDirectiveAggression,
  assessThreat,
  reviewCrisis,
  scheduleAnalyst,
  updateAggression,
  updatePhase,
} from './military/threat';
import { landTransports, loadTransports } from './military/transports';
import { aiFlankTick, handOverOrders } from './military/wave-orders';
import { earlyRush, scheduledWave } from './military/wave-schedule';
import { commandCarpetBombers } from './strategy/carpet-bombers';
import { commandCarriers } from './strategy/carrier-pass';
import { liveDirective } from './strategy/directive';
import { commandHeavyBombers } from './strategy/heavy-bombers';
import { strikeWithSilos } from './strikes/silo-pass';
import { strikeWithTacticals } from './strikes/tactical-pass';
import type { Turn } from './turn';

/** Passes that run one after the other, in every turn or every few seconds. */
interface Step {
  passes: readonly ((t: Turn) => void)[];
  /** Seconds from one run to the next, and the name of the clock that counts them. */
  every?: number | ((t: Turn) => number);
  clock?: string;
  /** The first run comes in the first turn, not at a random moment. */
  atOnce?: boolean;
  /** Only calm opponents run these passes. */
  calm?: boolean;
}

/**
 * What an opponent does in a turn. Later passes read what earlier ones of the same turn wrote, so their order matters.
 * Passes without `every` may keep clocks of their own, and each pass decides itself whether it may act now.
 */
const SCHEDULE: readonly Step[] = [
  { passes: [aiReleasePlacements, earn, handOverOrders, runClocks] },

  // Where does the threat lie, how strong is it, what is the plan?
  { every: 20, clock: 'lastArcCheck', atOnce: true, passes: [updateDefenseArc, detectChokePoints] },
  { passes: [updatePhase] },
  { every: 2, clock: 'threatTimer', passes: [assessThreat, reviewCrisis] },
  { every: 4, clock: 'aggressionTimer', passes: [updateAggression] },
  { passes: [applyDirectiveAggression, scheduleAnalyst] },

  // Defence
  { every: 0.5, clock: 'retreatTimer', passes: [tacticalRetreat] },
  { passes: [aiFlankTick] },
  { every: 0.5, clock: 'defenseTimer', passes: [defendBase] },
  { every: 20, clock: 'congestionTimer', passes: [sweepCongestion] },
  { every: 2, clock: 'reengageTimer', passes: [reengageIdle] },
  { every: 3, clock: 'harpoonHuntTimer', passes: [huntWithHarpoons, answerShips] },

  // Units that get their orders only from a pass of their own
  { every: 3, clock: 'sentinelTimer', passes: [commandBatteries] },
  { every: 4, clock: 'fleetEscortTimer', passes: [stationEscorts] },
  { every: 2, clock: 'carrierTimer', passes: [commandCarriers] },
  { every: 3, clock: 'b120Timer', passes: [commandCarpetBombers] },
  { every: 3, clock: 'b2Timer', passes: [commandHeavyBombers] },

  // Attack
  { passes: [allIn, followUpNukes, earlyRush, scheduledWave, launchStagedWave] },
  { every: 3, clock: 'groupRetreatTimer', passes: [retreatBrokenGroups] },
  { passes: [aiChatCrisisCheck] },

  // What the enemy has done to the side, and how the side feels about that
  { every: 20, clock: 'calmCampTimer', calm: true, passes: [orderCamps] },
  { passes: [updateProvocation, reequip] },
  { every: 2, clock: 'calmAssessTimer', calm: true, passes: [assessPressure] },
  { calm: true, passes: [aiCalmDecay] },
  { every: 2, clock: 'calmLeashTimer', calm: true, passes: [leashRaid] },
  { passes: [updateRage] },

  // Raids
  { passes: [opportunityAttack, huntLaunchers] },
  { calm: true, passes: [answerShelling] },
  { passes: [harassmentRaid, airRaid, loadTransports, landTransports] },

  // Scouts
  { passes: [rememberStarts] },
  { every: 2, clock: 'fogUpdateTimer', passes: [lookAround] },
  { passes: [scoutByLand, scoutByAir] },
  { every: 2, clock: 'airInterceptTimer', passes: [rosterAirPatrol, interceptAircraft] },

  // Building, strikes and training. The build check comes first; repairs and upgrades get the oil that it leaves.
  { every: buildInterval, clock: 'lastBuildCheck', passes: [runBuildCheck, repairAndUpgrade] },
  { passes: [raidWithShadowDrones, strikeWithSilos, strikeWithTacticals, produceUnits] },
];

/** One turn of one opponent; `dt` in match seconds. */
export function runAI(t: Turn, dt: number): void {
  beginTurn(t, dt);
  if (isBeaten(t)) {
    aiDropPlacements(t);
    return;
  }
  for (const step of SCHEDULE) {
    if (step.calm && !t.pDef.calm) continue;
    if (advanceClock(t, step)) for (const pass of step.passes) pass(t);
  }
}

/** For this many seconds after its rage, a turtle's transports may still cross the water. */
const AI_TURTLE_TRANSPORT_EXTRA_S = 90;

function beginTurn(t: Turn, dt: number): void {
  const { side, military } = t;
  t.dt = dt;
  t.now = clock.gameTime;
  t.oil = getOil(side);
  t.units = frame.frameSideUnits[side];
  t.idle = frame.frameSideIdle[side];
  t.buildings = frame.frameSideBuildings[side];
  if (match.sandboxMode) moveHome(t);
  const commandCenter = getById(t.cmdCenter);
  t.bx = commandCenter?.x ?? t.baseX * TILE;
  t.by = commandCenter?.y ?? t.baseY * TILE;
  t.directive = liveDirective(t);
  t.capLeft = Number.POSITIVE_INFINITY;
  t.crossingOpen = military.rageCooldownUntil > 0 && t.now < military.rageCooldownUntil + AI_TURTLE_TRANSPORT_EXTRA_S;
}

/** In a sandbox, the side may be given another Command Center, anywhere on the map. */
function moveHome(t: Turn): void {
  if (getLivingBuilding(t.cmdCenter)) return;
  const home = t.buildings.find(({ type, dead }) => type === 'COMMAND_CENTER' && !dead);
  if (home) Object.assign(t, { cmdCenter: home.id, baseX: tileOf(home.x), baseY: tileOf(home.y) });
}

/**
 * Advances a step's clock; true when its time has come. The first run comes at a random moment: with all clocks at 0,
 * every opponent would run every pass in the same frame.
 */
function advanceClock(t: Turn, { clock: name, every = 0, atOnce = false }: Step): boolean {
  if (!name) return true;
  const period = typeof every === 'number' ? every : every(t);
  const since = (t.clocks[name] ?? (atOnce ? period : random() * period)) + t.dt;
  t.clocks[name] = since < period ? since : 0;
  return since >= period;
}

/** Advances the clocks that the passes themselves read and reset. */
function runClocks(t: Turn): void {
  const { dt, military, economy } = t;
  t.phaseTimer += dt;
  economy.unitProduceTimer += dt;
  military.attackTimer += dt;
  military.scoutTimer -= dt;
  military.harassTimer -= dt;
  military.buildingDamageRallyCD = Math.max(0, military.buildingDamageRallyCD - dt);
}

/** Seconds between build checks. */
const BUILD_INTERVAL = 3;

/** With much oil, build checks come more often. */
function buildInterval({ oil }: Turn): number {
  if (oil > 2000) return BUILD_INTERVAL * 0.5;
  return oil > 1000 ? BUILD_INTERVAL * 0.7 : BUILD_INTERVAL;
}
