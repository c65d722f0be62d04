import { noteBlast } from '../effects/blasts';
import { spawnSome } from '../effects/bursts';
import { spawnEffect } from '../effects/pool';
import { triggerScreenFlash, triggerScreenShake } from '../effects/screen-response';
import { hooks } from '../world/hooks';
import { cosmeticRandom } from '../world/random';
import { isWaterAt } from '../world/tiles';
import { bombWaterFx } from './sea-plumes';

/** Everything that is seen and heard when a bomb explodes. On water, a MOAB looks like any other bomb. */
export function burstBomb(x: number, y: number, isMoab: boolean): void {
  noteBlast(x, y);
  const isWater = isWaterAt(x, y);
  if (isMoab && !isWater) {
    moabBlastFx(x, y);
    return;
  }
  hooks.playExplosion?.(x, y, true);
  if (isWater) {
    bombWaterFx(x, y);
    triggerScreenShake(7, 0.45, x, y);
  } else {
    burstOnLand(x, y);
    triggerScreenShake(10, 0.6, x, y);
  }
}

function burstOnLand(x: number, y: number): void {
  spawnEffect('bigexplosion', x, y);
  spawnEffect('shockwave', x, y);
  for (let i = 0; i < 4; i++) {
    const angle = (i * Math.PI) / 2;
    const distance = 20 + 25 * cosmeticRandom();
    spawnEffect('bigexplosion', x + Math.cos(angle) * distance, y + Math.sin(angle) * distance);
  }
  spawnSome(8, 'smoke', x, y, 35);
  spawnSome(6, 'debris', x, y, 0);
  spawnSome(4, 'fire', x, y, 22.5);
}

/** The blast of a MOAB on land: one effect draws its whole sequence. */
function moabBlastFx(x: number, y: number): void {
  hooks.playExplosion?.(x, y, true);
  spawnEffect('moabblast', x, y);
  spawnEffect('scorch', x, y);
  triggerScreenShake(22, 1.2, x, y);
  triggerScreenFlash(0.5, 0.25, x, y);
}
