import type { SpriteFrames, SpriteKind, SpriteSetStatus } from '../types';
import { loadFrames, spriteDecodeDone, spriteDecodeWhenOn } from './decoding';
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
} from './sets';

/** Registers every animated set; each is decoded when its kind of sprite art is switched on. */
export function registerSpriteSets(): void {
  loadAnimatedSpriteSet('rocket', 'units', 'rocketsoldiergraphics', rktFrames, rktSprites, {
    idle: 'character_idle',
    run: 'character_run',
    attack: 'character_attack',
    death: 'character_death',
  });
  loadAnimatedSpriteSet('infantry', 'units', 'infantrygraphics', infFrames, infSprites, {
    idle: 'infantry_idle',
    runRight: 'infantry_runright',
    runLeft: 'infantry_runningleft',
    attack: 'infantry_attack',
    death: 'infantry_death',
  });
  loadAnimatedSpriteSet('medic', 'units', 'medic', medFrames, medSprites, {
    idle: 'medicidle',
    walk: 'medicwalk',
    death: 'medicdeath',
  });
  loadAnimatedSpriteSet('sniper', 'units', 'sniper', sniperFrames, sniperSprites, {
    idle: 'sniperidle',
    run: 'sniperrunleft',
    death: 'sniperdeath',
  });
  loadAnimatedSpriteSet('engineer', 'units', 'engineer', engFrames, engSprites, {
    idle: 'engineeridle',
    walk: 'engineerwalk',
    death: 'engineerdeath',
  });
  loadAnimatedSpriteSet('power_plant', 'buildings', 'powerplant', powerPlantFrames, powerPlantSprites, {
    anim: 'Power Plant',
  });
  loadAnimatedSpriteSet('radar', 'buildings', 'radar', radarFrames, radarSprites, { anim: 'radar' });
  loadAnimatedSpriteSet('barracks', 'buildings', 'barracks', barracksFrames, barracksSprites, { anim: 'Barracks' });
  loadAnimatedSpriteSet('nuclear_plant', 'buildings', 'nuclearpowerplant', nuclearPlantFrames, nuclearPlantSprites, {
    anim: 'Nuclear Plant',
  });
}

/** Decodes a set of animations when its kind of sprite art is switched on, and marks it loaded. */
function loadAnimatedSpriteSet<Key extends string>(
  name: string,
  kind: SpriteKind,
  folder: string,
  frames: SpriteFrames<Key>,
  status: SpriteSetStatus,
  names: Record<Key, string>,
): void {
  spriteDecodeWhenOn(kind, async () => {
    const keys = Object.keys(names) as Key[];
    const load = (key: Key) => loadFrames(`${name} ${key}`, `assets/${folder}/${names[key]}.webp`, frames[key]);
    await Promise.all(keys.map(load));
    status.loaded = true;
    spriteDecodeDone();
  });
}
