import type { Missile } from '../world/records/strikes';

/** The shape of a silo's missile, in px from its centre. */
interface RoundGeometry {
  nose: number;
  tail: number;
  r: number;
}

const PLAIN_ROUND: Readonly<RoundGeometry> = { nose: 25, tail: 22, r: 3.1 };
const UPGRADED_ROUND: Readonly<RoundGeometry> = { nose: 31, tail: 28, r: 3.8 };
const NUCLEAR_ROUND: Readonly<RoundGeometry> = { nose: 34, tail: 38, r: 6.2 };

type SiloRound = Partial<Pick<Missile, 'siloNuke' | 'siloUpgraded'>>;

export function siloRoundGeo(round: SiloRound): Readonly<RoundGeometry> {
  if (round.siloNuke) return NUCLEAR_ROUND;
  return round.siloUpgraded ? UPGRADED_ROUND : PLAIN_ROUND;
}

/** Pixels that a missile has climbed out of its tube. */
export function siloRiseDist(round: SiloRound & Pick<Missile, 'age'>): number {
  const age = Math.max(0, Math.min(1.2, round.age || 0));
  const { nose, tail } = siloRoundGeo(round);
  return ((20 * age + 25 * age * age) * (nose + tail + 10)) / 60;
}
