/*
 * Turns the end of a shell's flight into sound, particles and screen shake, with one entry for
 * shells fired flat and one for those lobbed or thrown. Both play their sound first, then check
 * the tile: over water a plume takes the place of the burst on land. No state is kept between
 * calls, and the damage is dealt by the caller.
 */
import { explode } from '../effects/blasts';
import { spawnSome } from '../effects/bursts';
import { spawnEffect } from '../effects/pool';
import { triggerScreenShake } from '../effects/screen-response';
import { hooks } from '../world/hooks';
import { cosmeticRandom } from '../world/random';
import { isWaterAt } from '../world/tiles';
import { shellWaterFx, tankShellWaterFx } from './sea-plumes';
import { layPuffs, type Puffs } from './trails';

/* What is seen and heard when a shell explodes. Nothing here changes the match, so guests can show the same. */

// ---------------------------------------------------------------- fired flat

const HEAVY_PUFFS: Puffs = { across: 12.5, down: 12.5, life: 0.6, moreLife: 0.3, drift: 4, fall: -6, moreFall: -6 };
const LIGHT_PUFFS: Puffs = { across: 9, down: 9, life: 0.5, moreLife: 0.3, drift: 3, fall: -5, moreFall: -5 };

/** The burst of a gun's shell. */
export function burstTankShell(x: number, y: number, isHeavy: boolean): void {
  hooks.playExplosion?.(x, y, false);
  if (isWaterAt(x, y)) {
    tankShellWaterFx(x, y, isHeavy);
    return;
  }
  explode('explosion', x, y);
  if (isHeavy) {
    spawnSome(3, 'spark', x, y, 6);
    layPuffs(3, x, y, HEAVY_PUFFS);
    spawnEffect('debris', x, y);
  } else {
    spawnSome(2, 'spark', x, y, 4);
    layPuffs(2, x, y, LIGHT_PUFFS);
  }
}

// ---------------------------------------------------------------- lobbed and thrown

/** The burst of a lobbed shell or a grenade. */
export function burstShell(x: number, y: number, isGrenade: boolean): void {
  hooks.playExplosion?.(x, y, true);
  if (isWaterAt(x, y)) {
    shellWaterFx(x, y, isGrenade);
    // The two land bursts trigger their own shake, so this branch needs its own. It is weaker than
    // theirs: 3 against 4 for a grenade, 6 against 8 for a shell.
    triggerScreenShake(isGrenade ? 3 : 6, isGrenade ? 0.25 : 0.4, x, y);
  } else if (isGrenade) {
    burstGrenadeOnLand(x, y);
  } else {
    burstShellOnLand(x, y);
  }
}

function burstGrenadeOnLand(x: number, y: number): void {
  explode('bigexplosion', x, y);
  triggerScreenShake(4, 0.3, x, y);
  for (let i = 0; i < 2; i++) {
    const angle = cosmeticRandom() * 2 * Math.PI;
    // From 10 to just under 25 px out. Both angles are drawn independently, so the two flashes may
    // overlap.
    const distance = 10 + 15 * cosmeticRandom();
    spawnEffect('explosion', x + Math.cos(angle) * distance, y + Math.sin(angle) * distance);
  }
  spawnSome(4, 'smoke', x, y, 20);
  spawnSome(3, 'debris', x, y, 0);
}

function burstShellOnLand(x: number, y: number): void {
  explode('bigexplosion', x, y);
  spawnEffect('shockwave', x, y);
  triggerScreenShake(8, 0.5, x, y);
  for (let i = 0; i < 4; i++) {
    // Fixed quarter turns put one flash on each side of the centre; only the distance varies, from
    // 18 to just under 40 px.
    const angle = (i * Math.PI) / 2;
    const distance = 18 + 22 * cosmeticRandom();
    spawnEffect('explosion', x + Math.cos(angle) * distance, y + Math.sin(angle) * distance);
  }
  spawnSome(10, 'smoke', x, y, 40);
  spawnSome(8, 'debris', x, y, 0);
  spawnSome(5, 'fire', x, y, 27.5);
}
