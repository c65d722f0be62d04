import { pending } from '../../match/world/pending';

/** Where a shot went, kept for the guests of a match. */
export interface ShotSound {
  /** The target point. */
  tx?: number;
  ty?: number;
  /** The rounds of a burst. */
  n?: number;
  /** The far ends of a beam, as a flat list of x, y pairs. */
  c?: number[];
  /** The bearing in radians. */
  a?: number;
}

/** A shot of a unit or building type at a world point. */
export function playShot(wx: number, wy: number, entityType: string, shot?: ShotSound): void {
  pending('playShot');
}

export function playDeathrayShot(wx: number, wy: number): void {
  pending('playDeathrayShot');
}

export function playPrismShot(wx: number, wy: number): void {
  pending('playPrismShot');
}

export function playSniperShot(wx: number, wy: number): void {
  pending('playSniperShot');
}

export function playArtilleryTowerShot(wx: number, wy: number): void {
  pending('playArtilleryTowerShot');
}
