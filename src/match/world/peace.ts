import { type SideKey, TILE } from './match-setup';
import { clock, ground, match } from './state';
import { areAllies } from './teams';

/** Whether the peace time still runs. Until it ends, enemies can't hurt each other or build on each other's ground. */
export function peaceActive(): boolean {
  return match.peaceTime > 0 && ground.peaceCells !== null && clock.gameTime < match.peaceTime * 60;
}

/** Seconds of peace left. */
export function peaceRemaining(): number {
  return peaceActive() ? match.peaceTime * 60 - clock.gameTime : 0;
}

/** Whether the peace time closes the tile to the side, because the tile belongs to an enemy. */
export function peaceBlocked(side: SideKey | null | undefined, tx: number, ty: number): boolean {
  if (!peaceActive() || tx < 0 || ty < 0 || tx >= ground.MAP_W || ty >= ground.MAP_H) return false;
  const owner = ground.peaceCells?.[ty * ground.MAP_W + tx];
  return owner != null && !areAllies(side, owner);
}

/** `peaceBlocked` for a place in world pixels. */
export function peaceBlockedAt(side: SideKey | null | undefined, wx: number, wy: number): boolean {
  return peaceBlocked(side, Math.floor(wx / TILE), Math.floor(wy / TILE));
}

/** The message for a player who may not strike there during the peace time; null if the strike is allowed. */
export function peaceStrikeRefusal(side: SideKey | null | undefined, wx: number, wy: number): string | null {
  return peaceBlockedAt(side, wx, wy) ? 'Peace time: target is outside your territory' : null;
}

/** Whether the peace time protects the target from the attacker. */
export function peaceShields(
  attackerSide: SideKey | null | undefined,
  target: { side: SideKey } | null | undefined,
): boolean {
  return !!attackerSide && !!target?.side && peaceActive() && !areAllies(attackerSide, target.side);
}
