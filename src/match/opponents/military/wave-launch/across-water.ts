import type { Unit } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import { UDEF } from '../../../world/units';
import { aiLandReachable } from '../reach';
import { aiWaveHitter } from '../unit-roles';
import { queueStrike } from '../wave-orders';
import { announce, type Launch, type WaveTarget } from './launch';
import { homeOf } from './targets';

const AIR_PRONGS = 2;
/** The fewest armed aircraft for a raid. */
const LEAST_AIR_RAID = 2;

/** The targets that a land unit can walk to from home. */
export function keepReachable({ t }: Launch, targets: readonly WaveTarget[]): WaveTarget[] {
  const home = homeOf(t);
  return targets.filter(({ e }) => aiLandReachable(home.x, home.y, e));
}

/**
 * Stops a wave that can't walk to any target: the land units wait for a transport, and the aircraft may attack alone.
 */
export function flyAcrossWater(launch: Launch, targets: WaveTarget[]): void {
  const { t, attackers, force, lastLaunchAt } = launch;
  const aircraft = attackers.filter(isAircraft);
  const isWar = force || t.calm.calmRaidSide !== null || !t.pDef.turtle;
  if (isWar && aircraft.filter(aiWaveHitter).length >= LEAST_AIR_RAID) sendAircraft(launch, aircraft, targets);
  // A forced wave that stays at home doesn't start the pause before the next ordinary wave.
  if (force) t.military.lastAttackLaunchTime = lastLaunchAt;
  t.military.crossWaterSuppressions++;
  hooks.aiLog?.(
    t.side,
    `ATTACK SUPPRESSED: land units cross-water, saving for transport (×${t.military.crossWaterSuppressions})`,
  );
}

function isAircraft({ type }: Unit): boolean {
  return UDEF[type].moveType === 'air';
}

function sendAircraft(launch: Launch, aircraft: readonly Unit[], targets: WaveTarget[]): void {
  const { t } = launch;
  hooks.aiLog?.(t.side, `AIR RAID (cross-water): sending ${aircraft.length} air units to attack enemy island`);
  if (t.calm.calmRaidSide !== null) {
    t.military.waveId = t.military.waveIdPending;
    t.calm.calmRaidSent = aircraft.length;
    t.calm.calmRaidSentIds = aircraft.map(({ id }) => id);
  }
  targets.sort((a, b) => b.score - a.score);
  announce(launch, aircraft, targets[0]);
  const prongs = Math.min(AIR_PRONGS, targets.length);
  const size = Math.floor(aircraft.length / prongs);
  for (const [i, unit] of aircraft.entries()) {
    queueStrike(t, unit, targets[Math.min(prongs - 1, Math.floor(i / size))].e);
  }
}
