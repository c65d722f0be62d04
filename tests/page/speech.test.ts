import assert from 'node:assert/strict';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { before, test } from 'node:test';
import { audio } from '../../src/page/sound/audio';
import { loadSpeech, SPEECH } from '../../src/page/sound/speech';
import {
  playInfantryCommand,
  playPendingWelcome,
  playTankCommand,
  playWelcomeMessage,
} from '../../src/page/sound/voices';
import { ROOT } from '../../tools/setup/paths';
import { speakers } from '../../tools/voices/speakers';
import { endSounds, fakeSoundGraph, openStudio, playing } from './sound-graph';

/** The limit for all speech files together. */
const MOST_BYTES = 2e6;

const anySound = async () => new AudioBuffer({ length: 1, sampleRate: 100 });
before(() => {
  Object.assign(fakeSoundGraph(), { decodeAudioData: anySound });
  openStudio();
});

function heard(play: () => void): number {
  const before = playing.length;
  play();
  return playing.length - before;
}

test('all speech files exist and are small enough, and each line plays at the right moment', async (t) => {
  let bytes = 0;
  let lines = 0;
  globalThis.fetch = async (file) => {
    const packed = await readFile(join(ROOT, String(file)));
    bytes += packed.length;
    lines++;
    return new Response(packed);
  };
  assert.equal(heard(playWelcomeMessage), 0, 'a match can begin before any speech is loaded');
  await loadSpeech(audio.audioCtx!);
  assert.equal(lines, Object.values(speakers).flatMap((speaker) => speaker.lines).length);
  assert.equal(lines, Object.values(SPEECH).flat().length);
  assert.ok(bytes < MOST_BYTES, `${bytes} bytes`);

  assert.deepEqual([heard(playPendingWelcome), heard(playPendingWelcome)], [1, 0]);
  const orders = [playInfantryCommand, playInfantryCommand, playTankCommand];
  assert.deepEqual(orders.map(heard), [1, 0, 1], 'tanks answer even right after soldiers');
  const later = performance.now() + 5000;
  t.mock.method(performance, 'now', () => later);
  assert.deepEqual(orders.map(heard), [1, 0, 1], 'a later order is answered, too');

  const { gain } = audio.battle!;
  assert.ok(gain.value < 0 && gain.value >= -6, 'the battle is quieter behind a voice, but not silent');
  endSounds();
  assert.equal(gain.value, 0, 'after the voice, the battle is as loud as before');
});
