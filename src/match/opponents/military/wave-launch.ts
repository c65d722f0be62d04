import type { Unit } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { match } from '../../world/state';
import { UDEF } from '../../world/units';
import { liveDirective } from '../strategy/directive';
import { punishedSide } from '../strategy/losses';
import { type Phase, sizePhase, type Turn } from '../turn';
import { aiSpawnWave } from './blind-waves';
import { listArmy } from './log-texts';
import { aiWaveHitter } from './unit-roles';
import { flyAcrossWater, keepReachable } from './wave-launch/across-water';
import { announce, type Launch } from './wave-launch/launch';
import { sendOwnWays } from './wave-launch/own-ways';
import { sendProngs } from './wave-launch/prongs';
import { findTargets, noteTries, rankTargets, spreadProngs } from './wave-launch/targets';

interface LaunchOptions {
  isEarlyRush?: boolean;
  /** A wave of this size may leave, even if the usual minimum is larger. */
  waveFloor?: number;
  /** Skips the cooldown. */
  force?: boolean;
}

/**
 * For each phase, the factor for the smallest wave. For profiles without `minWaveSize`: the smallest wave and the
 * smallest rush.
 */
const SIZE_BY_PHASE: Readonly<Record<Phase, number>> = { 1: 1, 2: 12 / 8, 3: 20 / 8 };
const LEAST_WAVE = 8;
const LEAST_RUSH = 4;

/** Seconds between two launches, before the profile scales them, and the least that remains after scaling. */
const LAUNCH_PAUSE_S = 20;
const LEAST_PAUSE_S = 8;

/** Picks targets for a force and sends a group at each; returns true only if the wave left. */
export function launchAttack(
  t: Turn,
  attackers: readonly Unit[],
  { isEarlyRush = false, waveFloor, force = false }: LaunchOptions = {},
): boolean {
  const { side, military, strategy } = t;
  // The wave takes its number only when it leaves: until then, units stay committed to the previous wave.
  military.waveIdPending = military.waveId + 1;
  const launch: Launch = {
    t,
    attackers,
    force,
    punishSide: punishedSide(t),
    focusSide: liveDirective(t)?.focusSide ?? null,
    lastLaunchAt: military.lastAttackLaunchTime,
  };
  if (!isStrongEnough(launch, isEarlyRush ? leastRush(t) : leastWave(t, waveFloor))) return false;
  if (!takeLaunchTurn(launch)) return false;
  hooks.aiLog?.(side, `ATTACK launched with ${attackers.length} units: ${listArmy(attackers)}`);

  let targets = findTargets(launch);
  if (targets.length === 0) {
    return aiSpawnWave(t, attackers, launch.punishSide ?? launch.focusSide, force);
  }
  if (launch.punishSide) {
    strategy.punishSide = null;
    hooks.aiLog?.(side, `PUNISH wave at ${launch.punishSide} with ${attackers.length} units`);
  }
  if (match.islandMaps) {
    launch.attackers = sendOwnWays(launch, targets);
    if (launch.attackers.length === 0) return military.waveId === military.waveIdPending;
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
  military.waveId = military.waveIdPending;
  announce(launch, launch.attackers, targets[0]);
  targets = spreadProngs(targets);
  noteTries(launch, targets);
  sendProngs(launch, targets);
  return true;
}

function movesOnLand({ type }: Unit): boolean {
  return UDEF[type].moveType === 'land';
}

// ---------------------------------------------------------------- may it leave?

function leastRush(t: Turn): number {
  return t.pDef.minWaveSize ?? LEAST_RUSH;
}

function leastWave(t: Turn, waveFloor = Number.POSITIVE_INFINITY): number {
  const base = t.pDef.minWaveSize ?? LEAST_WAVE;
  const override = liveDirective(t)?.minWaveOverride ?? Number.POSITIVE_INFINITY;
  return Math.min(Math.round(base * SIZE_BY_PHASE[sizePhase(t)]), override, waveFloor);
}

/** Counts only the units that can hurt buildings: a few tanks among many medics are no wave. */
function isStrongEnough({ t, attackers }: Launch, minimum: number): boolean {
  const total = attackers.length;
  let hitters = 0;
  for (const unit of attackers) if (aiWaveHitter(unit)) hitters++;
  if (hitters > 0 && hitters >= minimum) {
    t.military.suppressLogged = null;
    return true;
  }
  const cause = `${hitters}/${total}/${minimum}`;
  if (cause !== t.military.suppressLogged) {
    t.military.suppressLogged = cause;
    const escorts = total > hitters ? ` + ${total - hitters} escorts` : '';
    hooks.aiLog?.(t.side, `ATTACK SUPPRESSED: only ${hitters} units (min ${minimum})${escorts}`);
  }
  return false;
}

/** Returns false during the pause after the last launch. Otherwise starts the next pause. */
function takeLaunchTurn({ t, force, punishSide }: Launch): boolean {
  const { now, military } = t;
  const pause = Math.max(LEAST_PAUSE_S, Math.round(LAUNCH_PAUSE_S * t.pDef.attackIntervalMult));
  // Before the first wave the pause counts from the start of the match.
  const left = pause - (now - Math.max(0, military.lastAttackLaunchTime));
  if (left > 0 && !punishSide && !force) {
    if (!military.atkCooldownLogged) hooks.aiLog?.(t.side, `ATTACK SUPPRESSED: cooldown ${Math.ceil(left)}s remaining`);
    military.atkCooldownLogged = true;
    return false;
  }
  military.atkCooldownLogged = false;
  military.lastAttackLaunchTime = now;
  return true;
}
