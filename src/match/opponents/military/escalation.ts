import type { Unit } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { type SideKey, TILE } from '../../world/match-setup';
import { sides } from '../../world/state';
import { aiOrderHome } from '../economy/docks';
import { notesOn } from '../notes';
import type { Turn } from '../turn';
import type { WaveNote } from './memory';
import { aiCarrierHomed } from './unit-roles';

/*
 * An opponent remembers its waves. Late in a match, when a few small waves have achieved little, it holds the next one
 * back until that one is large. A group that is losing far from home is called back as a whole.
 */

// ---------------------------------------------------------------- the account

/** How many waves are remembered. */
const HISTORY = 6;

/** The enemy buildings a side has destroyed so far. */
export function aiBuildingKills(side: SideKey): number {
  return (side !== 'neutral' && sides.gameStats[side]?.buildingsDestroyed) || 0;
}

/** Writes down that a wave left. Groups that leave at the same moment count as one wave. */
export function aiWaveNote({ now, military }: Turn, size: number, kills: number): void {
  military.hasAttacked = true;
  const history = military.waveHist;
  const last = history.at(-1);
  if (last?.t === now) {
    last.size += size;
    return;
  }
  if (last && last.gain === null) last.gain = Math.max(0, kills - last.k0);
  history.push({ t: now, size, k0: kills, gain: null });
  if (history.length > HISTORY) history.splice(0, history.length - HISTORY);
}

// ---------------------------------------------------------------- larger waves

/** The match second from which waves are held back, and the seconds for which a past wave counts. */
const AI_ESCALATE_AT = 1800;
const AI_ESCALATE_WINDOW = 600;
/**
 * The next wave is held back after this many waves in a row had fewer units than this and, on average, destroyed fewer
 * buildings than this.
 */
const AI_ESCALATE_AFTER = 3;
const AI_ESCALATE_SMALL = 20;
const AI_ESCALATE_WAVE_KILLS = 2;
/** An escalated wave should have at least this many units, but after this many seconds it leaves with fewer. */
const AI_ESCALATE_MIN = 24;
const AI_ESCALATE_MASS_MAX_S = 150;
const MASS_LOG_EVERY_S = 30;

/** The size that the next wave should reach after small ones have achieved little; 0 if any size will do. */
export function aiWaveEscalation(hist: readonly WaveNote[], now: number, kills: number): number {
  if (now < AI_ESCALATE_AT) return 0;
  const waves = hist.filter(({ t }) => now - t <= AI_ESCALATE_WINDOW).slice(-AI_ESCALATE_AFTER);
  if (waves.length < AI_ESCALATE_AFTER) return 0;
  let largest = 0;
  let gain = 0;
  for (const wave of waves) {
    largest = Math.max(largest, wave.size);
    gain += wave.gain ?? Math.max(0, kills - wave.k0);
  }
  if (largest >= AI_ESCALATE_SMALL || gain >= AI_ESCALATE_WAVE_KILLS * AI_ESCALATE_AFTER) return 0;
  return Math.max(AI_ESCALATE_MIN, 2 * largest);
}

/** Whether a force waits until it is as large as `wanted`. If `wanted` is 0, it never waits. */
export function massForWave(t: Turn, force: number, wanted: number): boolean {
  const { side, now, military } = t;
  if (wanted === 0) {
    military.massSince = null;
    return false;
  }
  if (military.massSince === null) {
    military.massSince = now;
    const sizes = military.waveHist.slice(-AI_ESCALATE_AFTER).map(({ size }) => size);
    const outcome = `recent waves ${sizes.join('/')} units achieved little`;
    hooks.aiLog?.(side, `WAVE ESCALATION: ${outcome} -- massing for ${wanted}`);
  }
  const massed = now - military.massSince;
  if (force < wanted && massed < AI_ESCALATE_MASS_MAX_S) {
    if (now - military.massLogAt >= MASS_LOG_EVERY_S) {
      military.massLogAt = now;
      hooks.aiLog?.(side, `MASSING ${force}/${wanted}`);
    }
    return true;
  }
  military.massSince = null;
  hooks.aiLog?.(side, `ESCALATED WAVE with ${force} units (target ${wanted}, massed ${Math.round(massed)}s)`);
  return false;
}

// ---------------------------------------------------------------- lost attacks

/** Attackers farther from home than this, in tiles, count as a group if there are at least this many. */
const FAR_OUT = 25;
const LEAST_GROUP = 4;
/** A unit below this share of its health is badly hurt. */
const HURT_BELOW = 0.35;
/** A group has lost when more than this share of its units is badly hurt. */
const LOST_ABOVE = 0.5;

/** Calls a group of attackers home when too many are badly hurt. Runs every 3 s. */
export function retreatBrokenGroups(t: Turn): void {
  const group = t.units.filter((unit) => isFarAttacker(t, unit));
  if (group.length < LEAST_GROUP) return;
  const lossRatio = group.filter(isBadlyHurt).length / group.length;
  if (lossRatio <= LOST_ABOVE) return;
  t.military.lastWaveResult = { time: t.now, lossRatio };
  for (const unit of group) {
    notesOn(unit).aiRetreating = true;
    aiOrderHome(unit, t.bx, t.by);
    unit.order.pressesOn = true;
  }
}

function isFarAttacker({ bx, by }: Turn, unit: Unit): boolean {
  if (unit.dead || unit.state !== 'attacking' || notesOn(unit).aiRetreating) return false;
  return (unit.x - bx) ** 2 + (unit.y - by) ** 2 > (FAR_OUT * TILE) ** 2 && !aiCarrierHomed(unit);
}

function isBadlyHurt(unit: Unit): boolean {
  return unit.hp < unit.maxHp * HURT_BELOW;
}
