import type { SpriteFrames, SpriteSetStatus } from './types';

/** Frames of the animated sprites by animation; empty until the set has decoded. */
export const _rktFrames = noFrames('idle', 'run', 'attack', 'death');
export const _infFrames = noFrames('idle', 'runRight', 'runLeft', 'attack', 'death');
export const _medFrames = noFrames('idle', 'walk', 'death');
export const _sniperFrames = noFrames('idle', 'run', 'death');
export const _engFrames = noFrames('idle', 'walk', 'death');
export const _powerPlantFrames = noFrames('anim');
export const _radarFrames = noFrames('anim');
export const _barracksFrames = noFrames('anim');
export const _nuclearPlantFrames = noFrames('anim');

export const _rktSprites: SpriteSetStatus = { loaded: false };
export const _infSprites: SpriteSetStatus = { loaded: false };
export const _medSprites: SpriteSetStatus = { loaded: false };
export const _sniperSprites: SpriteSetStatus = { loaded: false };
export const _engSprites: SpriteSetStatus = { loaded: false };
export const _powerPlantSprites: SpriteSetStatus = { loaded: false };
export const _radarSprites: SpriteSetStatus = { loaded: false };
export const _barracksSprites: SpriteSetStatus = { loaded: false };
export const _nuclearPlantSprites: SpriteSetStatus = { loaded: false };

function noFrames<Key extends string>(...keys: Key[]): SpriteFrames<Key> {
  const frames = {} as SpriteFrames<Key>;
  for (const key of keys) frames[key] = [];
  return frames;
}
