import { type Span, spread, within } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import { type SplashSize, spawnSplash } from '../effects/splash';
import { cosmeticRandom } from '../world/random';

/*
 * The water plumes of everything that explodes in the sea. Nothing here changes the match, so guests can show the same.
 */

/** A plume with smaller ones and steam around it. Lengths are px, times seconds. */
interface Plume {
  size: SplashSize;
  ring: number;
  ringSize: SplashSize;
  ringAt: Span;
  /** By how many radians the smaller plumes may lie off their even spacing. */
  unevenness: number;
  steam: number;
  steamAcross: number;
  steamDown: number;
  steamLife: Span;
}

const BY_MISSILE = { unevenness: 0.5, steamAcross: 15, steamDown: 11, steamLife: [0.8, 0.6] } as const;
const BY_SHELL = { unevenness: 2 * Math.PI, steamAcross: 12, steamDown: 9, steamLife: [0.7, 0.5] } as const;

const ROCKET: Plume = { ...BY_MISSILE, size: 'medium', ring: 2, ringSize: 'small', ringAt: [8, 10], steam: 2 };
const MISSILE: Plume = { ...BY_MISSILE, size: 'large', ring: 4, ringSize: 'medium', ringAt: [16, 22], steam: 5 };
const GRENADE: Plume = { ...BY_SHELL, size: 'medium', ring: 2, ringSize: 'small', ringAt: [10, 12], steam: 1 };
const SHELL: Plume = { ...BY_SHELL, size: 'large', ring: 3, ringSize: 'medium', ringAt: [18, 22], steam: 3 };
const BOMB: Plume = { ...MISSILE, ringAt: [20, 25], steam: 4, steamAcross: 20, steamDown: 15 };

/** The plume of a missile, or the `small` one of a rocket, at `k` times its size. */
export function missileWaterFx(x: number, y: number, small: boolean, k = 1): void {
  raise(small ? ROCKET : MISSILE, x, y, k);
}

/** The plume of a bomb. */
export function bombWaterFx(x: number, y: number): void {
  raise(BOMB, x, y);
}

/** The plume of a lobbed shell or a grenade. */
export function shellWaterFx(x: number, y: number, isGrenade: boolean): void {
  raise(isGrenade ? GRENADE : SHELL, x, y);
}

/** The plume of a gun's shell, which comes in flat. */
export function tankShellWaterFx(x: number, y: number, isHeavy: boolean): void {
  spawnSplash(x, y, isHeavy ? 'large' : 'medium');
  if (isHeavy) spawnSplash(x + spread(7), y + spread(5), 'small');
}

function raise(plume: Readonly<Plume>, x: number, y: number, k = 1): void {
  spawnSplash(x, y, plume.size);
  for (let i = 0; i < plume.ring; i++) {
    const angle = (i / plume.ring) * 2 * Math.PI + plume.unevenness * cosmeticRandom();
    const distance = within(plume.ringAt) * k;
    spawnSplash(x + Math.cos(angle) * distance, y + Math.sin(angle) * distance, plume.ringSize);
  }
  for (let i = 0; i < plume.steam; i++) {
    const steam = spawnEffect('smoke', x + spread(plume.steamAcross * k), y + spread(plume.steamDown * k));
    if (!steam) continue;
    steam.dy = -14 - 10 * cosmeticRandom();
    steam.maxLife = within(plume.steamLife);
  }
}
