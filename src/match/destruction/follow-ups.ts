import { spawnSome } from '../effects/bursts';
import { nearby } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import { triggerScreenShake } from '../effects/screen-response';
import { clock } from '../world/state';
import { combatTimeout } from '../world/timers';

/* Explosions that follow a death. Delays are in milliseconds of the match's clock. */

/** Another explosion at a random place, in a square of `spread` px around the point. */
export function spawnSecondaryExplosion(x: number, y: number, delay: number, spread: number): void {
  combatTimeout(() => {
    if (clock.gameOver) return;
    const ex = nearby(x, spread / 2);
    const ey = nearby(y, spread / 2);
    spawnEffect('explosion', ex, ey);
    spawnEffect('spark', ex, ey);
    spawnSome(2, 'smoke', ex, ey, 10);
    triggerScreenShake(2, 0.15, ex, ey);
  }, delay);
}

/** Fuel or ammunition explodes: sparks within `sparkPx`, and a light shake. */
export function popLater(
  x: number,
  y: number,
  delay: number,
  sparkPx: number,
  shake: number,
  shakeSeconds: number,
): void {
  combatTimeout(() => {
    spawnEffect('explosion', x, y);
    spawnSome(2, 'spark', x, y, sparkPx);
    triggerScreenShake(shake, shakeSeconds, x, y);
  }, delay);
}
