import assert from 'node:assert/strict';
import { before, beforeEach, test } from 'node:test';
import { hooks } from '../../src/match/world/hooks';
import { FOG_VISIBLE } from '../../src/match/world/match-setup';
import type { ShotKind } from '../../src/match/world/records/guest-records';
import { fog, ground, match, view } from '../../src/match/world/state';
import { connectPage } from '../../src/page/loop/connect';
import { audio } from '../../src/page/sound/audio';
import { MAX_CONCURRENT_SOUNDS } from '../../src/page/sound/engine';
import { playExplosion, playMissileImpact } from '../../src/page/sound/explosions';
import { playDeathrayShot, playShot } from '../../src/page/sound/gunfire';
import { playUI } from '../../src/page/sound/interface-tones';
import { playSAMLaunch } from '../../src/page/sound/launches';
import { type SoundClass, sndCutoff, sndPan, sndVol } from '../../src/page/sound/placement';
import { deathCries, makeRecordings } from '../../src/page/sound/recordings';
import { playSquelch } from '../../src/page/sound/voices';
import { emptyWorld } from '../world/fixture';
import { endSounds, fakeSoundGraph, heardFrom, openStudio, playing } from './sound-graph';

/** The middle of the view, where the player listens. */
const HERE = { x: 2000, y: 2000 };

let clock: ReturnType<typeof fakeSoundGraph>;
before(() => {
  clock = fakeSoundGraph();
});

beforeEach(() => {
  emptyWorld();
  Object.assign(match, { isMultiplayer: false, isHost: false });
  fog.fogMap = new Uint8Array(ground.MAP_W * ground.MAP_H).fill(FOG_VISIBLE);
  lookFrom(1);
  endSounds();
  audio.audioMuted = false;
  // A sound suppresses others of its kind for a moment. After 10 s, the previous test's sounds no longer do so.
  clock.currentTime += 10;
});

function lookFrom(camZoom: number) {
  const { viewW, viewH } = view;
  Object.assign(view, { camZoom, camX: HERE.x - viewW / 2 / camZoom, camY: HERE.y - viewH / 2 / camZoom });
}

/** How many sounds `play` starts; the layers of a sound don't count. */
function voicesOf(play: () => void): number {
  const before = audio.activeSoundCount;
  play();
  return audio.activeSoundCount - before;
}

test('distance and zooming out make a sound quieter and duller', () => {
  const cases: [kind: SoundClass, distance: number, zoom: number, volume: number, cutoff: number][] = [
    ['cannon', 280, 1, 1, 20000],
    ['cannon', 1140, 1, 0.33, 4260],
    ['cannon', 2000, 1, 0, 910],
    ['rifle', 1000, 1, 0, 420],
    ['cannon', 0, 2, 1.1, 20000],
    ['cannon', 0, 0.75, 0.85, 15000],
    ['cannon', 0, 0.3, 0.7, 11200],
    ['ui', 3000, 1, 1, 20000],
  ];
  for (const [kind, distance, zoom, volume, cutoff] of cases) {
    lookFrom(zoom);
    const what = `${kind} from ${distance} at zoom ${zoom}`;
    assert.ok(Math.abs(sndVol(HERE.x + distance, HERE.y, kind) - volume) < 0.005, what);
    assert.ok(Math.abs(sndCutoff(HERE.x + distance, HERE.y, kind) / cutoff - 1) < 0.01, what);
  }
  lookFrom(1);
  assert.deepEqual(
    [-9999, 0, 9999].map((dx) => sndPan(HERE.x + dx)),
    [-0.55, 0, 0.55],
  );
});

test('the number of sounds at once is limited, and one weapon doesn’t suppress the sound of another', () => {
  const shoot = (type: ShotKind, dx = 0) => voicesOf(() => playShot(HERE.x + dx, HERE.y, type));
  assert.equal(shoot('INFANTRY', 950), 0, 'out of earshot');
  assert.deepEqual([shoot('INFANTRY'), shoot('INFANTRY'), shoot('RANGER')], [1, 0, 1]);
  assert.deepEqual([shoot('SUBMARINE'), shoot('ZEUS_SUB')], [1, 0], 'two torpedoes at once make one sound');
  for (let i = 0; i < 100; i++) {
    clock.currentTime += 1;
    playExplosion(HERE.x, HERE.y, i % 2 > 0);
  }
  assert.equal(audio.activeSoundCount, MAX_CONCURRENT_SOUNDS);
  endSounds();
  assert.equal(audio.activeSoundCount, 0);
  assert.equal(shoot('TANK'), 1);
});

test('a dying soldier’s cry is heard, but doesn’t count toward the limit of sounds', () => {
  deathCries.push(new AudioBuffer({ length: 1, sampleRate: 100 }));
  const before = playing.length;
  assert.equal(
    voicesOf(() => playSquelch(HERE.x, HERE.y)),
    1,
  );
  assert.equal(playing.length - before, 3);
});

test('a missile’s impact in the fog is heard only if it is a strategic strike', () => {
  const impact = (silo: boolean) => {
    clock.currentTime += 1;
    return voicesOf(() => playMissileImpact(HERE.x, HERE.y, silo));
  };
  assert.deepEqual([impact(false), impact(true)], [1, 1]);
  fog.fogMap!.fill(0);
  assert.deepEqual([impact(false), impact(true)], [0, 1]);
  audio.audioMuted = true;
  assert.deepEqual([impact(false), impact(true)], [0, 0]);
});

test('a strategic strike, a Deathray and the base alarm are heard even when the limit of sounds is reached', () => {
  playMissileImpact(HERE.x, HERE.y);
  for (let i = 0; i < 100; i++) {
    clock.currentTime += 0.01;
    playShot(HERE.x, HERE.y, `GUN ${i}` as ShotKind);
  }
  assert.equal(audio.activeSoundCount, MAX_CONCURRENT_SOUNDS);
  clock.currentTime += 0.1;
  const before = playing.length;
  playMissileImpact(HERE.x, HERE.y);
  assert.equal(playing.length, before, 'at the limit, an ordinary missile is silent');
  playMissileImpact(HERE.x, HERE.y, true);
  assert.equal(playing.length, before + 2);
  playDeathrayShot(HERE.x, HERE.y);
  assert.equal(playing.length, before + 3);
  playUI('baseattack');
  assert.equal(playing.length, before + 5);
});

test('a host records shots for its guests even if its own player can’t hear them', () => {
  const recorded: unknown[] = [];
  hooks.recordAttack = (...event) => recorded.push(event);
  Object.assign(match, { isMultiplayer: true, isHost: true });
  fog.fogMap!.fill(0);
  playShot(10, 20, 'TANK', { tx: 1, ty: 2 });
  playSAMLaunch(30, 40);
  match.isHost = false;
  playSAMLaunch(50, 60);
  hooks.recordAttack = undefined;
  assert.deepEqual(recorded, [
    [10, 20, 'TANK', undefined, { tx: 1, ty: 2 }],
    [30, 40, 'SAM_LAUNCH'],
  ]);
});

test('when several messages come at once, each kind of tone plays only once', () => {
  const notes = (tone: string) => {
    const before = playing.length;
    playUI(tone);
    return playing.length - before;
  };
  assert.deepEqual([notes('complete'), notes('complete'), notes('error'), notes('no such tone')], [4, 0, 1, 0]);
  clock.currentTime += 0.35;
  assert.equal(notes('complete'), 4);
  audio.audioMuted = true;
  assert.equal(notes('victory'), 0);
  audio.audioMuted = false;
  assert.equal(notes('victory'), 5, 'a muted tone doesn’t suppress the next one');
});

/** Sounds that tell the player something, and are equally loud wherever the camera is. */
const NEWS = ['playUI', 'playResearchComplete', 'playMissileIncoming'];

// This test comes last, since the sounds that it mixes down stay so for the rest of the file.
test('every sound plays each time, is fainter from afar and never comes from the wrong side', async (t) => {
  t.mock.method(performance, 'now', () => clock.currentTime * 1000);
  const before = { ...hooks };
  t.after(() => {
    for (const name of Object.keys(hooks)) delete hooks[name as keyof typeof hooks];
    Object.assign(hooks, before);
  });
  openStudio();
  await makeRecordings(audio.audioCtx!.sampleRate);
  connectPage();
  const { playShot, playUI, playCivMumble, ...others } = hooks;
  const sounds = Object.entries(others).filter(([name]) => name.startsWith('play')) as [string, Play][];
  for (const type of ['INFANTRY', 'TANK', 'HELICOPTER', 'SUBMARINE'] as const) {
    sounds.push([`the shot of ${type}`, (x, y) => playShot!(x, y, type)]);
  }
  sounds.push(['playUI', () => playUI!('select')]);

  for (const [name, play] of sounds) {
    const listen = async (dx: number) => {
      clock.currentTime += 10;
      play(HERE.x + dx, HERE.y);
      const heard = playing.map(heardFrom);
      endSounds();
      assert.equal(audio.activeSoundCount, 0, `${name} still counts as playing after its end`);
      // Gives the sound the time to be mixed down.
      await new Promise(setImmediate);
      return heard;
    };
    await listen(0);
    const near = await listen(0);
    assert.ok(near.length > 0, `${name} is heard only once`);
    if (NEWS.includes(name)) continue;
    const loudest = Math.max(...near.map(({ level }) => level));
    for (const side of [-1, 1]) {
      const far = await listen(side * 700);
      assert.ok(far.length > 0, `${name} isn’t heard from afar`);
      for (const { level, pan, cutoff } of far) {
        assert.ok(level < 0.95 * loudest, `${name} isn’t fainter from afar`);
        assert.ok(pan * side >= 0, `${name} comes from the wrong side`);
        assert.ok(pan === 0 || cutoff < near[0].cutoff, `${name} isn’t muffled from afar`);
      }
    }
    fog.fogMap!.fill(0);
    assert.deepEqual(await listen(0), [], `${name} is heard under the fog`);
    fog.fogMap!.fill(FOG_VISIBLE);
  }
});

type Play = (x: number, y: number) => void;
