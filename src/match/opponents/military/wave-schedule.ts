import type { Unit } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { UDEF } from '../../world/units';
import { punishedSide } from '../strategy/losses';
import type { Turn } from '../turn';
import { aiBuildingKills, aiWaveEscalation, massForWave } from './escalation';
import { gather } from './gather';
import { AI_PUNISH_WAVE_FLOOR, AI_RAGE_STOCK_FROM, AI_TURTLE_PUNISH_RAGE } from './rage';
import { stageWave } from './staged-waves';
import { launchAttack } from './wave-launch';
import { type CalmAnswer, calmAnswer, calmShare, launchCalmAnswer } from './wave-schedule/calm-answer';

/** The fewest free units for a wave, and the fewest that leave while the others defend the base. */
const LEAST_GATHERED = 3;
const LEAST_FORCE = 2;
/** A force of at least this many gathers at a rally point first. */
const LEAST_STAGED = 8;

/**
 * Seconds between waves in each phase, and the pause after a lost wave. Profiles scale both, but the pause never gets
 * shorter than `LEAST_LOSS_PAUSE_S`.
 */
const WAVE_EVERY_S = { 1: 40, 2: 30, 3: 20 } as const;
const LOSS_PAUSE_S = 20;
const LEAST_LOSS_PAUSE_S = 8;

// ---------------------------------------------------------------- the rush

/**
 * Sends the first units of a rushing side as soon as there are enough for a wave. Runs every turn until its first
 * attack.
 */
export function earlyRush(t: Turn): void {
  const { pDef, units, military } = t;
  if (!pDef.earlyRush || military.hasAttacked || units.length < LEAST_GATHERED) return;
  const force = gather(t, t.idle, 'rush');
  if (force.length < LEAST_GATHERED || !launchAttack(t, force, { isEarlyRush: true })) return;
  hooks.aiLog?.(t.side, `EARLY RUSH with ${force.length} units`);
  military.attackTimer = 0;
}

// ---------------------------------------------------------------- the wave

/**
 * Sends the next wave when it is due, or at once if there is a rival to punish or an attack to answer. Runs every turn.
 */
export function scheduledWave(t: Turn): void {
  const held = isAttackHeld(t);
  logHold(t, held);
  const punishes = mayPunish(t);
  const answer = calmAnswer(t);
  if (!punishes && !answer && (held || !isWaveDue(t))) return;
  sendWave(t, punishes, answer);
  // Each chance to punish allows one attempt.
  if (punishes) t.strategy.punishSide = null;
}

function sendWave(t: Turn, punishes: boolean, answer: CalmAnswer | null): void {
  const { pDef, military } = t;
  const isAnswer = punishes || answer !== null;
  if (!isAnswer) military.isOpeningOver = true;
  const gathered = gather(t, t.units, 'wave');
  if (gathered.length < LEAST_GATHERED) {
    military.attackTimer = Math.max(0, waveInterval(t) - 1);
    return;
  }
  // The next wave waits the full interval, even if this one stays at home.
  military.attackTimer = 0;
  const wanted = pDef.calm ? 0 : aiWaveEscalation(military.waveHist, t.now, aiBuildingKills(t.side));
  let force = gathered.slice(countDefenders(t, gathered.length, wanted > 0));
  if (massForWave(t, force.length, wanted)) return;
  if (answer) force = calmShare(t, answer, force);
  addAntiAir(t, force);
  if (force.length < LEAST_FORCE) return;

  if (t.phase >= 2 && force.length >= LEAST_STAGED && !military.staged && !isAnswer) stageWave(t, force);
  else if (answer) launchCalmAnswer(t, answer, force);
  else launchAttack(t, force, { waveFloor: punishes ? AI_PUNISH_WAVE_FLOOR : undefined });
}

/** How many of the gathered units stay home; only the minimum while the side gathers for a large wave. */
function countDefenders({ pDef }: Turn, gathered: number, isMassing: boolean): number {
  return isMassing ? pDef.minDefenders : Math.max(pDef.minDefenders, Math.floor(gathered * pDef.defenderPct));
}

// ---------------------------------------------------------------- when it leaves

function isWaveDue(t: Turn): boolean {
  const { pDef, military } = t;
  if (pDef.turtle && military.rageMeter !== null && military.rageMeter < pDef.rageThreshold) return false;
  const lossPause = Math.max(LEAST_LOSS_PAUSE_S, Math.round(LOSS_PAUSE_S * pDef.attackIntervalMult));
  if (t.now - military.lastWaveLossTime < lossPause) return false;
  const isFirst = !military.hasAttacked && !military.isOpeningOver;
  return military.attackTimer >= (isFirst ? pDef.firstAttack : waveInterval(t));
}

function waveInterval({ pDef, phase }: Turn): number {
  return Math.round(WAVE_EVERY_S[phase] * pDef.attackIntervalMult);
}

/** Whether the strategist keeps the army home. A rusher is never held, and neither is a very large army. */
export function isAttackHeld({ pDef, units, directive }: Turn): boolean {
  return !pDef.earlyRush && units.length <= AI_RAGE_STOCK_FROM && directive?.attackHold === true;
}

function logHold({ side, directive, units, military }: Turn, held: boolean): void {
  if (held && !military.loggedHold) {
    hooks.aiLog?.(side, `ATTACK HELD by directive ${directive?.strategy} (units:${units.length})`);
  }
  military.loggedHold = held;
}

/** Whether a wave may leave at once to punish a rival that has just lost its army. A turtle also needs enough rage. */
function mayPunish(t: Turn): boolean {
  const { pDef, military } = t;
  if (!punishedSide(t) || pDef.calm) return false;
  return !pDef.turtle || (military.rageMeter ?? 0) >= pDef.rageThreshold * AI_TURTLE_PUNISH_RAGE;
}

// ---------------------------------------------------------------- cover from the air

/**
 * A force of at least `COVERED_FORCE` units gets anti-air units if the side sees more than `AIRCRAFT_SEEN` enemy
 * aircraft: one for every `COVERED_BY_ONE` land units.
 */
const COVERED_FORCE = 6;
const AIRCRAFT_SEEN = 2;
const COVERED_BY_ONE = 5;

function addAntiAir({ idle, phase, military }: Turn, force: Unit[]): void {
  if (phase < 2 || force.length < COVERED_FORCE || military.playerComp.air <= AIRCRAFT_SEEN) return;
  let onLand = 0;
  let antiAir = 0;
  for (const { type } of force) {
    if (UDEF[type].moveType === 'land') onLand++;
    if (type === 'ANTIAIR') antiAir++;
  }
  let missing = Math.floor(onLand / COVERED_BY_ONE) - antiAir;
  for (const unit of idle) {
    if (missing <= 0) return;
    if (unit.type !== 'ANTIAIR' || force.includes(unit)) continue;
    force.push(unit);
    missing--;
  }
}
