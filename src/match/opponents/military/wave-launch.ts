import type { Unit } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { AI_PERSONALITIES } from '../../world/personalities';
import type { AIBinding, AIState, LaunchOptions, Phase } from '../../world/records/opponents';
import { clock, match } from '../../world/state';
import { UDEF } from '../../world/units';
import { liveDirective } from '../strategy/directive';
import { listArmy } from './army-text';
import { aiSpawnWave } from './blind-waves';
import { aiWaveHitter } from './unit-roles';
import { flyAcrossWater, keepReachable } from './wave-launch/across-water';
import { announce, type Launch } from './wave-launch/launch';
import { sendOwnWays } from './wave-launch/own-ways';
import { sendProngs } from './wave-launch/prongs';
import { findTargets, noteTries, rankTargets, spreadProngs } from './wave-launch/targets';

/** The least size of a wave, in shares of a profile's own: it grows with the phases of the game. */
const SIZE_BY_PHASE: Readonly<Record<Phase, number>> = { 1: 1, 2: 12 / 8, 3: 20 / 8 };
const LEAST_WAVE = 8;
const LEAST_RUSH = 4;

/** Seconds from one launch to the next. */
const LAUNCH_PAUSE_S = 20;
const LEAST_PAUSE_S = 8;

/** Picks targets for a force and sends it off in prongs; true only when the wave left. */
export function launchAttack(
  ai: AIBinding,
  attackers: readonly Unit[],
  phase: Phase,
  { isEarlyRush = false, waveFloor, force = false }: LaunchOptions = {},
): boolean {
  const { st, side } = ai;
  const now = clock.gameTime;
  // The number is taken only when the wave leaves: units of the one before stay committed to it until then.
  st.waveIdPending = st.waveId + 1;
  const launch: Launch = {
    ai,
    attackers,
    phase,
    force,
    now,
    punishSide: now < st.punishUntil ? st.punishSide : null,
    focusSide: liveDirective(st, now)?.focusSide ?? null,
    lastLaunchAt: st.lastAttackLaunchTime,
  };
  if (!isStrongEnough(launch, isEarlyRush ? leastRush(st) : leastWave(st, phase, now, waveFloor))) return false;
  if (!isRested(launch)) return false;
  hooks.aiLog?.(side, `ATTACK launched with ${attackers.length} units: ${listArmy(attackers)}`);

  let targets = findTargets(launch);
  if (targets.length === 0) {
    return aiSpawnWave(st, side, attackers, launch.punishSide ?? launch.focusSide, force);
  }
  if (launch.punishSide) {
    st.punishSide = null;
    hooks.aiLog?.(side, `PUNISH wave at ${launch.punishSide} with ${attackers.length} units`);
  }
  if (match.islandMaps) {
    launch.attackers = sendOwnWays(launch, targets);
    if (launch.attackers.length === 0) return true;
  }
  if (match.islandMaps && launch.attackers.some(movesOnLand)) {
    const reachable = keepReachable(launch, targets);
    if (reachable.length === 0) {
      flyAcrossWater(launch, targets);
      return false;
    }
    targets = reachable;
  }
  rankTargets(launch, targets);
  st.waveId = st.waveIdPending;
  announce(launch, launch.attackers);
  targets = spreadProngs(targets);
  noteTries(launch, targets);
  sendProngs(launch, targets);
  return true;
}

function movesOnLand({ type }: Unit): boolean {
  return UDEF[type].moveType === 'land';
}

// ---------------------------------------------------------------- may it leave?

function leastRush({ personality }: AIState): number {
  return AI_PERSONALITIES[personality].minWaveSize ?? LEAST_RUSH;
}

function leastWave(st: AIState, phase: Phase, now: number, waveFloor = Number.POSITIVE_INFINITY): number {
  const base = AI_PERSONALITIES[st.personality].minWaveSize ?? LEAST_WAVE;
  const override = liveDirective(st, now)?.minWaveOverride ?? Number.POSITIVE_INFINITY;
  return Math.min(Math.round(base * SIZE_BY_PHASE[phase]), override, waveFloor);
}

/** Only what can hurt a building counts: a few tanks among medics are no wave. */
function isStrongEnough({ ai: { st, side }, attackers }: Launch, minimum: number): boolean {
  const total = attackers.length;
  let hitters = 0;
  for (const unit of attackers) if (aiWaveHitter(unit)) hitters++;
  if (hitters > 0 && hitters >= minimum) {
    st.suppressLogged = null;
    return true;
  }
  const cause = `${hitters}/${total}/${minimum}`;
  if (cause !== st.suppressLogged) {
    st.suppressLogged = cause;
    const escorts = total > hitters ? ` + ${total - hitters} escorts` : '';
    hooks.aiLog?.(side, `ATTACK SUPPRESSED: only ${hitters} units (min ${minimum})${escorts}`);
  }
  return false;
}

function isRested({ ai: { st, side }, now, force, punishSide }: Launch): boolean {
  const pause = Math.max(
    LEAST_PAUSE_S,
    Math.round(LAUNCH_PAUSE_S * AI_PERSONALITIES[st.personality].attackIntervalMult),
  );
  // Before the first wave the pause counts from the start of the match.
  const left = pause - (now - Math.max(0, st.lastAttackLaunchTime));
  if (left > 0 && !punishSide && !force) {
    if (!st.atkCooldownLogged) hooks.aiLog?.(side, `ATTACK SUPPRESSED: cooldown ${Math.ceil(left)}s remaining`);
    st.atkCooldownLogged = true;
    return false;
  }
  st.atkCooldownLogged = false;
  st.lastAttackLaunchTime = now;
  return true;
}
