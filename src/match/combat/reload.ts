import type { Entity } from '../world/entity';
import { researchFireRateBonus } from '../world/research';
import { sides } from '../world/state';

/** Shots per second. A reload takes 1 divided by this rate. */
export function getAttackRate(e: Entity): number {
  const rate = e.isBuilding ? e.def.attackRate || 1 : e.def.attackRate;
  const fireControl = e.side === 'neutral' ? 0 : (sides.techResearch[e.side]?.fireControl ?? 0);
  return rate * (1 + researchFireRateBonus(fireControl));
}

/** The field in which each reload clock keeps how far it ran past 0. */
const OVERSHOOT = {
  attackTimer: 'attackTimerOver',
  attackTimer2: 'attackTimer2Over',
  bsSalvoCooldown: 'bsSalvoCooldownOver',
  spiderShellTimer: 'spiderShellTimerOver',
} as const;

type ReloadClock = keyof typeof OVERSHOOT;

/** An entity or its armament: whatever has that clock. */
type With<Clock extends ReloadClock> = Record<Clock | (typeof OVERSHOOT)[Clock], number>;

/** Counts a reload clock down. The part of the step that was left over is credited to the next reload. */
export function reloadTick<Clock extends ReloadClock>(owner: With<Clock>, key: Clock, dt: number): void {
  const clocks: Record<string, number> = owner;
  const left = clocks[key] - dt;
  clocks[key] = Math.max(left, 0);
  clocks[OVERSHOOT[key]] = creditOf(left, dt);
}

/**
 * `reloadTick` for the main gun. This runs for every entity in every step, and finding a field by its name would take
 * many times as long.
 */
export function reloadMainGun(e: Entity, dt: number): void {
  const left = e.attackTimer - dt;
  e.attackTimer = Math.max(left, 0);
  e.attackTimerOver = creditOf(left, dt);
}

function creditOf(left: number, dt: number): number {
  return left < 0 ? Math.min(-left, dt) : 0;
}

/**
 * Starts a reload, shortened by the time left over from the last one, so that a gun's rate is the same at any frame
 * rate.
 */
export function reloadStart<Clock extends ReloadClock>(owner: With<Clock>, key: Clock, period: number): void {
  const clocks: Record<string, number> = owner;
  const credit = clocks[OVERSHOOT[key]];
  clocks[OVERSHOOT[key]] = 0;
  clocks[key] = period > credit ? period - credit : 0;
}
