import { _loadAnimatedSpriteSet } from './buildings/caches';
import type { SpriteFrames, SpriteKind, SpriteSetStatus } from './types';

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

/** Announces every animated set; each decodes once its kind of sprite art is switched on. */
export function registerSpriteSets(): void {
  register('rocket', 'units', 'rocketsoldiergraphics', _rktFrames, _rktSprites, {
    idle: 'character_idle',
    run: 'character_run',
    attack: 'character_attack',
    death: 'character_death',
  });
  register('infantry', 'units', 'infantrygraphics', _infFrames, _infSprites, {
    idle: 'infantry_idle',
    runRight: 'infantry_runright',
    runLeft: 'infantry_runningleft',
    attack: 'infantry_attack',
    death: 'infantry_death',
  });
  register('medic', 'units', 'medic', _medFrames, _medSprites, {
    idle: 'medicidle',
    walk: 'medicwalk',
    death: 'medicdeath',
  });
  register('sniper', 'units', 'sniper', _sniperFrames, _sniperSprites, {
    idle: 'sniperidle',
    run: 'sniperrunleft',
    death: 'sniperdeath',
  });
  register('engineer', 'units', 'engineer', _engFrames, _engSprites, {
    idle: 'engineeridle',
    walk: 'engineerwalk',
    death: 'engineerdeath',
  });
  register('power_plant', 'buildings', 'powerplant', _powerPlantFrames, _powerPlantSprites, { anim: 'Power Plant' });
  register('radar', 'buildings', 'radar', _radarFrames, _radarSprites, { anim: 'radar' });
  register('barracks', 'buildings', 'barracks', _barracksFrames, _barracksSprites, { anim: 'Barracks' });
  register('nuclear_plant', 'buildings', 'nuclearpowerplant', _nuclearPlantFrames, _nuclearPlantSprites, {
    anim: 'Nuclear Plant',
  });
}

function register<Key extends string>(
  name: string,
  kind: SpriteKind,
  folder: string,
  frames: SpriteFrames<Key>,
  status: SpriteSetStatus,
  names: Record<Key, string>,
): void {
  const files: Record<string, string> = {};
  for (const key of Object.keys(names) as Key[]) files[key] = `assets/${folder}/${names[key]}.webp`;
  _loadAnimatedSpriteSet(name, files, frames, status, kind);
}

function noFrames<Key extends string>(...keys: Key[]): SpriteFrames<Key> {
  const frames = {} as SpriteFrames<Key>;
  for (const key of keys) frames[key] = [];
  return frames;
}
