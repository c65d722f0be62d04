import type { SideKey } from '../world/match-setup';
import { pending } from '../world/pending';
import type { Shell } from '../world/records/strikes';

/** Fires a shell; the caller may still set its flags and its flight on the record. */
export function spawnShell(
  fromX: number,
  fromY: number,
  toX: number,
  toY: number,
  side: SideKey,
  dmg: number,
  aoeR: number,
  attackerId?: number | null,
): Shell {
  return pending('spawnShell', {
    x: fromX,
    y: fromY,
    tx: toX,
    ty: toY,
    startX: fromX,
    startY: fromY,
    side,
    dmg,
    aoeR,
    attackerId: attackerId ?? null,
    life: 0,
    travel: 0.01,
    arcH: 0,
    smokeTimer: 0,
    isGrenade: undefined,
    arcOffset: undefined,
    tankShell: undefined,
    heavyTankShell: undefined,
    battleshipShell: undefined,
    dreadShell: undefined,
    targetId: undefined,
    noFriendlyFire: undefined,
    _cwHit: undefined,
  });
}

/** Throws a grenade. */
export function spawnGrenade(
  fromX: number,
  fromY: number,
  toX: number,
  toY: number,
  side: SideKey,
  dmg: number,
  aoeR: number,
  attackerId?: number | null,
): void {
  pending('spawnGrenade');
}

/** Flies every shell for `dt` seconds and bursts those that arrive. */
export function updateShells(dt: number): void {
  pending('updateShells');
}
