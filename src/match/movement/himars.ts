import { getAttackRate } from '../combat/reload';
import type { Unit } from '../world/entity';
import type { Point } from '../world/records/geometry';

/** Rockets in a HIMARS' pod. */
export const HIMARS_SALVO_COUNT = 6;

interface HimarsLoad {
  rockets: number;
  max: number;
  reloading: boolean;
  /** How far the pod has reloaded, 0 to 1. */
  progress: number;
}

/** The rockets in a HIMARS' pod, and how far it has reloaded. A guest's machine shows the host's values. */
export function himarsLoad(unit: Unit): HimarsLoad {
  const max = HIMARS_SALVO_COUNT;
  const reloading = unit.salvoReloading ?? unit.attackTimer > 0;
  let rockets = reloading ? 0 : max;
  if (unit.salvoLeft > 0) rockets = Math.min(max, unit.salvoLeft);
  const progress = unit.salvoReloadPct ?? (reloading ? 1 - unit.attackTimer * getAttackRate(unit) : 1);
  return { rockets, max, reloading, progress: Math.max(0, Math.min(1, progress)) };
}

/**
 * The position of the muzzle or the rear end of a HIMARS' pod on the hull (+y to the rear); `dp` is the deploy progress
 * from 0 to 1.
 */
export function himarsPodAnchor(dp: number, which: 'muzzle' | 'blast'): Point {
  const height = which === 'muzzle' ? -8 + 14 * dp : 12 + 9 * dp;
  const angle = -0.17 * dp;
  const arm = height - 12;
  return { x: -arm * Math.sin(angle), y: arm * Math.cos(angle) + 12 };
}
