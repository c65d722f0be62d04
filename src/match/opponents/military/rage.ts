import type { Entity, Unit } from '../../world/entity';
import { NEVER } from '../../world/entity-fields';
import { hooks } from '../../world/hooks';
import { peaceActive } from '../../world/peace';
import { AI_CALM_ESC_ONE } from '../calm/home-fire';
import { aiChatEvent } from '../chat/candidates';
import { aiCalmTooSlowForWave } from '../economy/wealth';
import type { Turn } from '../turn';
import { opponentOf } from '../turn';
import { gather } from './gather';
import { declareCalmWar, endCalmWarWindow, settleCalmWar } from './rage/calm-war';
import { sailWithTheWar } from './rage/war-fleet';
import { aiWaveHitter } from './unit-roles';
import { launchAttack } from './wave-launch';

/*
 * Every opponent keeps a meter of its anger. Attacks on its home fill it; when it is full, everything that can be
 * spared goes out in one wave, and then the meter rests. For a turtle this is how its army leaves home.
 */

/** With up to this many units, a rage wave needs a full meter, and a directive can hold the army back. */
export const AI_RAGE_STOCK_FROM = 150;
/**
 * Each further unit lowers the meter value at which a rage wave starts. That value would reach 0 after this many units,
 * but it never falls below this share of the threshold.
 */
const AI_RAGE_STOCK_SPAN = 400;
const AI_RAGE_STOCK_FLOOR = 0.35;
/** After water has stopped a rage wave, no other one starts for this many seconds. */
const AI_RAGE_WATER_RETRY_S = 45;
/** From this share of the threshold on, a turtle sends a wave to punish a rival. */
export const AI_TURTLE_PUNISH_RAGE = 0.5;
/** A wave that punishes a rival needs only this many units. */
export const AI_PUNISH_WAVE_FLOOR = 6;
/** From this share of the threshold on, an opponent that holds its fire may launch its warhead. */
export const AI_HOLD_FIRE_RAGE = 1;

/** For this many seconds after a rage wave, the meter rests and other forces join the attack. */
const UNLEASH_S = 45;
/** A rage wave needs at least this many units that can hurt a building. */
const LEAST_RAGE_WAVE = 15;

/** Counts a lost unit or building toward the rage of its side. */
export function aiRageNoteDeath(victim: Entity): void {
  const t = opponentOf(victim.side);
  if (!t) return;
  if (victim.isBuilding) t.military.rageBldDeaths++;
  else t.military.rageUnitDeaths++;
}

/** The value of the meter at which a rage wave starts. A large army lowers it, except for a calm side. */
export function aiRageBar(threshold: number, armySize: number, calm: boolean): number {
  if (calm || armySize <= AI_RAGE_STOCK_FROM) return threshold;
  const share = Math.max(AI_RAGE_STOCK_FLOOR, 1 - (armySize - AI_RAGE_STOCK_FROM) / AI_RAGE_STOCK_SPAN);
  return Math.round(threshold * share);
}

/** Fills the rage meter, and unleashes the wave when it is full enough. Runs every turn. */
export function updateRage(t: Turn): void {
  const { pDef, military } = t;
  if (!pDef.counterAttack) return;
  if (military.rageMeter === null) {
    military.rageMeter = 0;
    forgetDeaths(t);
  }
  if (isResting(t)) {
    military.rageMeter = Math.max(0, military.rageMeter - t.dt);
    forgetDeaths(t);
  } else {
    military.rageMeter = filled(t, military.rageMeter);
  }
  const threshold = pDef.rageThreshold;
  military.rageMeter = Math.min(threshold, military.rageMeter);
  const bar = aiRageBar(threshold, t.units.length, pDef.calm ?? false);
  if (!peaceActive() && military.rageMeter >= bar && t.now >= military.rageWaterUntil) unleash(t, threshold, bar);
}

function forgetDeaths({ military }: Turn): void {
  military.rageUnitDeaths = 0;
  military.rageBldDeaths = 0;
}

function isResting({ pDef, now, military, calm }: Turn): boolean {
  if (peaceActive() || now < military.rageCooldownUntil || now < military.rageSuppressUntil) return true;
  return pDef.calm === true && now < calm.calmRestUntil;
}

// ---------------------------------------------------------------- what makes it angry

/** Rage per second under attack, what a heavy attack adds, and the share left while a directive holds the army. */
const ATTACK_RAGE = 2;
const HEAVY_ATTACK_RAGE = 4;
const HELD_SHARE = 0.3;
/** Rage per second that full desperation (1) gives a calm opponent. */
const AI_CALM_ESC_RAGE = 6;

const BUILDING_RAGE = 5;
const UNIT_RAGE = 2;
const MOST_UNIT_RAGE = 20;
const MISSILE_RAGE = 25;
const MISSILE_FRESH_S = 5;

function filled(t: Turn, meter: number): number {
  let rage = meter + attackRage(t) * t.dt + repelBonus(t);
  commentOnRepel(t);
  rage += deathRage(t) + missileRage(t);
  return isImpatient(t, rage) ? rage + IMPATIENCE * t.dt : rage;
}

function attackRage({ pDef, directive, military, calm }: Turn): number {
  const share = directive?.attackHold ? HELD_SHARE : 1;
  const heavy = military.threatLevel >= 3 ? HEAVY_ATTACK_RAGE * share : 0;
  if (pDef.calm && calm.calmDesp >= AI_CALM_ESC_ONE) return heavy + AI_CALM_ESC_RAGE * calm.calmDesp;
  return military.threatLevel >= 2 ? heavy + ATTACK_RAGE * share : heavy;
}

function deathRage(t: Turn): number {
  const { pDef, military } = t;
  const units =
    !pDef.turtle || military.threatLevel > 0 ? Math.min(MOST_UNIT_RAGE, UNIT_RAGE * military.rageUnitDeaths) : 0;
  const buildings = BUILDING_RAGE * military.rageBldDeaths;
  forgetDeaths(t);
  return units + buildings;
}

/** Each missile hit counts once. */
function missileRage({ pDef, now, military, calm }: Turn): number {
  if (now - military.hitByMissile >= MISSILE_FRESH_S || military.hitByMissile === military.rageMissileAt) return 0;
  military.rageMissileAt = military.hitByMissile;
  return !pDef.calm || now - calm.calmStrikeAt < MISSILE_FRESH_S ? MISSILE_RAGE : 0;
}

/** Rage per second when a large army is mostly idle. */
const IMPATIENCE = 0.5;
/**
 * A side is impatient only after this match second, with more units and more idle units than these, and with the meter
 * below this.
 */
const IMPATIENT_FROM_S = 600;
const IMPATIENT_ARMY = 100;
const IMPATIENT_IDLE = 50;
const IMPATIENT_BELOW = 50;

function isImpatient({ pDef, units, idle, now }: Turn, rage: number): boolean {
  if (now <= IMPATIENT_FROM_S || pDef.turtle || rage >= IMPATIENT_BELOW) return false;
  return units.length > IMPATIENT_ARMY && idle.length > IMPATIENT_IDLE;
}

// ---------------------------------------------------------------- an attack driven off

/**
 * Seconds between checks for a repelled attack, the rage that such an attack adds, and the seconds before another one
 * can add any.
 */
const REPEL_CHECK_S = 5;
const REPEL_RAGE = 15;
const REPEL_PAUSE_S = 15;

function repelBonus(t: Turn): number {
  const { now, military } = t;
  military.defCounterTimer += t.dt;
  if (military.defCounterTimer < REPEL_CHECK_S) return 0;
  military.defCounterTimer = 0;
  const isRepelled =
    military.prevThreatForCounter >= 2 && military.threatLevel === 0 && now - military.lastRepelBonus > REPEL_PAUSE_S;
  military.prevThreatForCounter = military.threatLevel;
  if (!isRepelled) return 0;
  military.lastRepelBonus = now;
  boastOfRepel(t);
  return REPEL_RAGE;
}

/** The earliest and the latest boast, in seconds after an attack, and the seconds between two boasts. */
const BOAST_AFTER_S = 4;
const BOAST_WITHIN_S = 30;
const BOAST_PAUSE_S = 90;

function commentOnRepel(t: Turn): void {
  const { now, military } = t;
  if (military.threatLevel >= 2) {
    military.chatThreatAt = now;
    return;
  }
  const ended = now - military.chatThreatAt;
  if (military.threatLevel > 0 || ended < BOAST_AFTER_S || ended > BOAST_WITHIN_S) return;
  if (now - military.chatRepelAt <= BOAST_PAUSE_S) return;
  military.chatRepelAt = now;
  military.chatThreatAt = NEVER;
  boastOfRepel(t);
}

function boastOfRepel({ side, military }: Turn): void {
  aiChatEvent(side, 'repelled', { to: military.chatThreatSide ?? military.baseHitBy });
}

// ---------------------------------------------------------------- the wave

/**
 * When a rage wave can't leave, the meter falls to this much below the value that starts a wave, or to the second
 * number if that is lower.
 */
const SET_BACK = 10;
const SET_BACK_TO = 80;

function unleash(t: Turn, threshold: number, bar: number): void {
  const { side, pDef, directive, units, military } = t;
  if (directive?.attackHold && !pDef.calm && bar === threshold) {
    military.rageMeter = threshold - SET_BACK;
    if (!military.rageHeldLogged) {
      const meter = `${military.rageMeter}/${threshold}`;
      hooks.aiLog?.(side, `RAGE HELD by directive (${meter}, waiting for hold to expire)`);
    }
    military.rageHeldLogged = true;
    return;
  }
  military.rageHeldLogged = false;
  const force = gatherRageWave(t);
  if (force.filter(aiWaveHitter).length < LEAST_RAGE_WAVE) {
    setBack(t, bar);
    return;
  }
  const lowered = bar < threshold ? ` (bar ${bar}/${threshold}: ${units.length} units at home)` : '';
  hooks.aiLog?.(side, `RAGE FULL! Sending ${force.length} units in massive counter-attack${lowered}`);
  if (pDef.calm) declareCalmWar(t);
  const suppressions = military.crossWaterSuppressions;
  const hasLeft = launchAttack(t, force, { waveFloor: LEAST_RAGE_WAVE, force: true });
  const isTurnedBack = !hasLeft && military.crossWaterSuppressions > suppressions;
  // A turtle's landing craft cross only in a war, so the war begins even if water stops the wave.
  if (hasLeft || (isTurnedBack && pDef.turtle)) {
    goToWar(t);
    return;
  }
  if (pDef.calm) endCalmWarWindow(t);
  setBack(t, bar);
  if (isTurnedBack) military.rageWaterUntil = t.now + AI_RAGE_WATER_RETRY_S;
}

function gatherRageWave(t: Turn): Unit[] {
  const { units, pDef } = t;
  const force = gather(t, units, 'rage');
  return pDef.calm ? force.filter((unit) => !aiCalmTooSlowForWave(unit)) : force;
}

function setBack({ military }: Turn, bar: number): void {
  military.rageMeter = Math.min(SET_BACK_TO, bar - SET_BACK);
}

function goToWar(t: Turn): void {
  const { pDef, now, military } = t;
  if (pDef.calm) settleCalmWar(t);
  if (pDef.turtle) sailWithTheWar(t);
  military.attackTimer = 0;
  military.hasAttacked = true;
  military.rageMeter = 0;
  military.rageCooldownUntil = now + UNLEASH_S;
  military.aggression = 1;
}
