import { _loadAnimatedSpriteSet } from './buildings/caches';
import {
  _barracksFrames,
  _barracksSprites,
  _engFrames,
  _engSprites,
  _infFrames,
  _infSprites,
  _medFrames,
  _medSprites,
  _nuclearPlantFrames,
  _nuclearPlantSprites,
  _powerPlantFrames,
  _powerPlantSprites,
  _radarFrames,
  _radarSprites,
  _rktFrames,
  _rktSprites,
  _sniperFrames,
  _sniperSprites,
} from './sprite-sets';
import type { SpriteFrames, SpriteKind, SpriteSetStatus } from './types';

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
