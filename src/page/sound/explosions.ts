import { pending } from '../../match/world/pending';

/** An explosion at a world point; `big` picks the heavy blast. */
export function playExplosion(wx: number, wy: number, big?: boolean): void {
  pending('playExplosion');
}

/** A missile's impact; a strategic one (`silo`) is heard everywhere. */
export function playMissileImpact(wx: number, wy: number, silo?: boolean): void {
  pending('playMissileImpact');
}

/** One burst of a Shadow Drone's roar. */
export function playShadowDroneBuzz(wx: number, wy: number): void {
  pending('playShadowDroneBuzz');
}
