import type { Entity, Unit } from '../../world/entity';
import { NEVER } from '../../world/entity-fields';
import { hooks } from '../../world/hooks';
import type { AITick } from '../../world/records/opponents';
import { peaceActive } from '../../world/rules';
import { opponents } from '../../world/state';
import { aiChatEvent } from '../chat/candidates';
import { aiCalmTooSlowForWave } from '../economy/wealth';
import { gather } from './gather';
import { declareCalmWar, endCalmWarWindow, settleCalmWar } from './rage/calm-war';
import { sailWithTheWar } from './rage/war-fleet';
import { aiWaveHitter } from './unit-roles';

/*
 * Every opponent keeps a meter of its anger. Blows at home fill it; when it is full, everything that can be spared
 * goes out in one wave, and then the meter rests. For a turtle this is how its army leaves home.
 */

/** Up to this many units the meter must be full, and a directive's hold binds the attacks. */
export const AI_RAGE_STOCK_FROM = 150;
/** Units over which the bar falls, and the least share of the threshold it falls to. */
const AI_RAGE_STOCK_SPAN = 400;
const AI_RAGE_STOCK_FLOOR = 0.35;
/** Seconds without another rage wave after water has turned one back. */
const AI_RAGE_WATER_RETRY_S = 45;
/** The share of the threshold from which a turtle punishes a rival, and the least size of such a wave. */
export const AI_TURTLE_PUNISH_RAGE = 0.5;
export const AI_PUNISH_WAVE_FLOOR = 6;
/** The share of the threshold from which an opponent that holds its fire releases its warhead. */
export const AI_HOLD_FIRE_RAGE = 1;

/** Seconds after a rage wave in which the meter rests and other passes may strike with it. */
const UNLEASH_S = 45;
/** So many units, all able to hurt a building, make a rage wave. */
const LEAST_RAGE_WAVE = 15;

/** Counts a death toward the rage of the side that lost it. */
export function aiRageNoteDeath(victim: Entity): void {
  const st = opponents.aiStates.get(victim.side)?.state;
  if (!st) return;
  if (victim.isBuilding) st.rageBldDeaths++;
  else st.rageUnitDeaths++;
}

/** The value of the meter at which a rage wave goes; a large army lowers it. */
export function aiRageBar(threshold: number, armySize: number, calm: boolean): number {
  if (calm || armySize <= AI_RAGE_STOCK_FROM) return threshold;
  const share = Math.max(AI_RAGE_STOCK_FLOOR, 1 - (armySize - AI_RAGE_STOCK_FROM) / AI_RAGE_STOCK_SPAN);
  return Math.round(threshold * share);
}

/** Fills the rage meter and unleashes the wave. Runs every tick and minds its own clock. */
export function updateRage(t: AITick): void {
  const { st, pDef } = t;
  if (!pDef.counterAttack) return;
  if (st.rageMeter === null) {
    st.rageMeter = 0;
    forgetDeaths(t);
  }
  if (isResting(t)) {
    st.rageMeter = Math.max(0, st.rageMeter - t.dt);
    forgetDeaths(t);
  } else {
    st.rageMeter = filled(t, st.rageMeter);
  }
  const threshold = pDef.rageThreshold;
  st.rageMeter = Math.min(threshold, st.rageMeter);
  const bar = aiRageBar(threshold, t.units.length, pDef.calm ?? false);
  if (!peaceActive() && st.rageMeter >= bar && t.now >= st.rageWaterUntil) unleash(t, threshold, bar);
}

function forgetDeaths({ st }: AITick): void {
  st.rageUnitDeaths = 0;
  st.rageBldDeaths = 0;
}

function isResting({ st, pDef, now }: AITick): boolean {
  if (peaceActive() || now < st.rageCooldownUntil || now < st.rageSuppressUntil) return true;
  return pDef.calm === true && now < st.calmRestUntil;
}

// ---------------------------------------------------------------- what makes it angry

/** A second, with enemies at home; a directive that holds the army calms it. */
const ATTACK_RAGE = 2;
const HEAVY_ATTACK_RAGE = 4;
const HELD_SHARE = 0.3;
/** A calm opponent in despair of that degree, 0 to 1, fills its meter by so much a second for each whole degree. */
const AI_CALM_ESC_ONE = 0.35;
const AI_CALM_ESC_RAGE = 6;

const BUILDING_RAGE = 5;
const UNIT_RAGE = 2;
const MOST_UNIT_RAGE = 20;
const MISSILE_RAGE = 25;
const MISSILE_FRESH_S = 5;

function filled(t: AITick, meter: number): number {
  let rage = meter + attackRage(t) * t.dt + repelBonus(t);
  commentOnRepel(t);
  rage += deathRage(t) + missileRage(t);
  return isImpatient(t, rage) ? rage + IMPATIENCE * t.dt : rage;
}

function attackRage({ st, pDef, directive }: AITick): number {
  const share = directive?.attackHold ? HELD_SHARE : 1;
  const heavy = st.threatLevel >= 3 ? HEAVY_ATTACK_RAGE * share : 0;
  if (pDef.calm && st.calmDesp >= AI_CALM_ESC_ONE) return heavy + AI_CALM_ESC_RAGE * st.calmDesp;
  return st.threatLevel >= 2 ? heavy + ATTACK_RAGE * share : heavy;
}

function deathRage(t: AITick): number {
  const { st, pDef } = t;
  const units = !pDef.turtle || st.threatLevel > 0 ? Math.min(MOST_UNIT_RAGE, UNIT_RAGE * st.rageUnitDeaths) : 0;
  const buildings = BUILDING_RAGE * st.rageBldDeaths;
  forgetDeaths(t);
  return units + buildings;
}

/** Each impact counts once. */
function missileRage({ st, pDef, now }: AITick): number {
  if (now - st.hitByMissile >= MISSILE_FRESH_S) return 0;
  st.hitByMissile = NEVER;
  return !pDef.calm || now - st.calmStrikeAt < MISSILE_FRESH_S ? MISSILE_RAGE : 0;
}

/** What a large army that stands around adds a second, late in a match and while the meter is low. */
const IMPATIENCE = 0.5;
const IMPATIENT_FROM_S = 600;
const IMPATIENT_ARMY = 100;
const IMPATIENT_IDLE = 50;
const IMPATIENT_BELOW = 50;

function isImpatient({ pDef, units, idle, now }: AITick, rage: number): boolean {
  if (now <= IMPATIENT_FROM_S || pDef.turtle || rage >= IMPATIENT_BELOW) return false;
  return units.length > IMPATIENT_ARMY && idle.length > IMPATIENT_IDLE;
}

// ---------------------------------------------------------------- an attack driven off

/** How often it looks whether an attack is over, what that is worth, and the seconds between two such gains. */
const REPEL_CHECK_S = 5;
const REPEL_RAGE = 15;
const REPEL_PAUSE_S = 15;

function repelBonus(t: AITick): number {
  const { st, now } = t;
  st.defCounterTimer += t.dt;
  if (st.defCounterTimer < REPEL_CHECK_S) return 0;
  st.defCounterTimer = 0;
  const isRepelled = st.prevThreatForCounter >= 2 && st.threatLevel === 0 && now - st.lastRepelBonus > REPEL_PAUSE_S;
  st.prevThreatForCounter = st.threatLevel;
  if (!isRepelled) return 0;
  st.lastRepelBonus = now;
  boastOfRepel(t);
  return REPEL_RAGE;
}

/** It talks about an attack that ended so many seconds ago, and not again for a while. */
const BOAST_AFTER_S = 4;
const BOAST_WITHIN_S = 30;
const BOAST_PAUSE_S = 90;

function commentOnRepel(t: AITick): void {
  const { st, now } = t;
  if (st.threatLevel >= 2) {
    st.chatThreatAt = now;
    return;
  }
  const ended = now - st.chatThreatAt;
  if (ended < BOAST_AFTER_S || ended > BOAST_WITHIN_S || now - st.chatRepelAt <= BOAST_PAUSE_S) return;
  st.chatRepelAt = now;
  st.chatThreatAt = NEVER;
  boastOfRepel(t);
}

function boastOfRepel({ st, side }: AITick): void {
  aiChatEvent(side, 'repelled', { name: st.chatThreatSide ?? st.baseHitBy });
}

// ---------------------------------------------------------------- the wave

/** What a wave that can't leave puts the meter back to: below the bar, and never above this. */
const SET_BACK = 10;
const SET_BACK_TO = 80;

function unleash(t: AITick, threshold: number, bar: number): void {
  const { st, side, pDef, directive, units } = t;
  if (directive?.attackHold && !pDef.calm && bar === threshold) {
    st.rageMeter = threshold - SET_BACK;
    if (!st.rageHeldLogged) {
      const meter = `${st.rageMeter}/${threshold}`;
      hooks.aiLog?.(side, `RAGE HELD by directive (${meter}, waiting for hold to expire)`);
    }
    st.rageHeldLogged = true;
    return;
  }
  st.rageHeldLogged = false;
  const force = gatherRageWave(t);
  if (force.filter(aiWaveHitter).length < LEAST_RAGE_WAVE) {
    setBack(t, bar);
    return;
  }
  const lowered = bar < threshold ? ` (bar ${bar}/${threshold}: ${units.length} units at home)` : '';
  hooks.aiLog?.(side, `RAGE FULL! Sending ${force.length} units in massive counter-attack${lowered}`);
  if (pDef.calm) declareCalmWar(t);
  const suppressions = st.crossWaterSuppressions;
  const hasLeft = t.h.launchAttack(force, t.phase, { waveFloor: LEAST_RAGE_WAVE, force: true });
  const isTurnedBack = !hasLeft && st.crossWaterSuppressions > suppressions;
  // A turtle's landing craft wait for just this moment.
  if (hasLeft || (isTurnedBack && pDef.turtle)) {
    goToWar(t, force.length);
    return;
  }
  if (pDef.calm) endCalmWarWindow(st);
  setBack(t, bar);
  if (isTurnedBack) st.rageWaterUntil = t.now + AI_RAGE_WATER_RETRY_S;
}

function gatherRageWave({ st, units, pDef }: AITick): Unit[] {
  const force = gather(st, units, 'rage');
  return pDef.calm ? force.filter((unit) => !aiCalmTooSlowForWave(unit)) : force;
}

function setBack({ st }: AITick, bar: number): void {
  st.rageMeter = Math.min(SET_BACK_TO, bar - SET_BACK);
}

function goToWar(t: AITick, size: number): void {
  const { st, side, pDef, directive, now } = t;
  if (pDef.calm) settleCalmWar(t);
  else aiChatEvent(side, 'rage_unleashed', { name: directive?.focusSide ?? null, n: size });
  if (pDef.turtle) sailWithTheWar(t);
  st.attackTimer = 0;
  st.hasAttacked = true;
  st.rageMeter = 0;
  st.rageCooldownUntil = now + UNLEASH_S;
  st.aggression = 1;
}
