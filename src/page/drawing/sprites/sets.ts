import type { SpriteFrames, SpriteSetStatus } from '../types';

/** Frames of the animated sprites by animation; empty until the set has decoded. */
export const rktFrames = noFrames('idle', 'run', 'attack', 'death');
export const infFrames = noFrames('idle', 'runRight', 'runLeft', 'attack', 'death');
export const medFrames = noFrames('idle', 'walk', 'death');
export const sniperFrames = noFrames('idle', 'run', 'death');
export const engFrames = noFrames('idle', 'walk', 'death');
export const powerPlantFrames = noFrames('anim');
export const radarFrames = noFrames('anim');
export const barracksFrames = noFrames('anim');
export const nuclearPlantFrames = noFrames('anim');

export const rktSprites: SpriteSetStatus = { loaded: false };
export const infSprites: SpriteSetStatus = { loaded: false };
export const medSprites: SpriteSetStatus = { loaded: false };
export const sniperSprites: SpriteSetStatus = { loaded: false };
export const engSprites: SpriteSetStatus = { loaded: false };
export const powerPlantSprites: SpriteSetStatus = { loaded: false };
export const radarSprites: SpriteSetStatus = { loaded: false };
export const barracksSprites: SpriteSetStatus = { loaded: false };
export const nuclearPlantSprites: SpriteSetStatus = { loaded: false };

function noFrames<Key extends string>(...keys: Key[]): SpriteFrames<Key> {
  const frames = {} as SpriteFrames<Key>;
  for (const key of keys) frames[key] = [];
  return frames;
}
