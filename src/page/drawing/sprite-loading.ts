import { loadAnimatedSpriteSet } from './buildings/caches';
import {
  barracksFrames,
  barracksSprites,
  engFrames,
  engSprites,
  infFrames,
  infSprites,
  medFrames,
  medSprites,
  nuclearPlantFrames,
  nuclearPlantSprites,
  powerPlantFrames,
  powerPlantSprites,
  radarFrames,
  radarSprites,
  rktFrames,
  rktSprites,
  sniperFrames,
  sniperSprites,
} from './sprite-sets';
import type { SpriteFrames, SpriteKind, SpriteSetStatus } from './types';

/** Announces every animated set; each decodes once its kind of sprite art is switched on. */
export function registerSpriteSets(): void {
  register('rocket', 'units', 'rocketsoldiergraphics', rktFrames, rktSprites, {
    idle: 'character_idle',
    run: 'character_run',
    attack: 'character_attack',
    death: 'character_death',
  });
  register('infantry', 'units', 'infantrygraphics', infFrames, infSprites, {
    idle: 'infantry_idle',
    runRight: 'infantry_runright',
    runLeft: 'infantry_runningleft',
    attack: 'infantry_attack',
    death: 'infantry_death',
  });
  register('medic', 'units', 'medic', medFrames, medSprites, {
    idle: 'medicidle',
    walk: 'medicwalk',
    death: 'medicdeath',
  });
  register('sniper', 'units', 'sniper', sniperFrames, sniperSprites, {
    idle: 'sniperidle',
    run: 'sniperrunleft',
    death: 'sniperdeath',
  });
  register('engineer', 'units', 'engineer', engFrames, engSprites, {
    idle: 'engineeridle',
    walk: 'engineerwalk',
    death: 'engineerdeath',
  });
  register('power_plant', 'buildings', 'powerplant', powerPlantFrames, powerPlantSprites, { anim: 'Power Plant' });
  register('radar', 'buildings', 'radar', radarFrames, radarSprites, { anim: 'radar' });
  register('barracks', 'buildings', 'barracks', barracksFrames, barracksSprites, { anim: 'Barracks' });
  register('nuclear_plant', 'buildings', 'nuclearpowerplant', nuclearPlantFrames, nuclearPlantSprites, {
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
  loadAnimatedSpriteSet(name, files, frames, status, kind);
}
