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
import { endSounds, fakeSoundGraph, playing } from './sound-graph';

/** What everything that the game says may weigh. */
const MOST_BYTES = 2e6;

const anySound = async () => new AudioBuffer({ length: 1, sampleRate: 100 });
before(() => {
  Object.assign(fakeSoundGraph(), { decodeAudioData: anySound });
  Object.assign(globalThis, {
    OfflineAudioContext: class {
      startRendering = anySound;
    },
  });
});

function heard(play: () => void): number {
  const before = playing.length;
  play();
  return playing.length - before;
}

test('the game brings all that it says along, and says it when it is asked to', async () => {
  let bytes = 0;
  let lines = 0;
  globalThis.fetch = async (file) => {
    const packed = await readFile(join(ROOT, String(file)));
    bytes += packed.length;
    lines++;
    return new Response(packed);
  };
  assert.equal(heard(playWelcomeMessage), 0, 'a match begins before anything is read');
  await loadSpeech(audio.audioCtx!);
  assert.equal(lines, Object.values(speakers).flatMap((speaker) => speaker.lines).length);
  assert.equal(lines, Object.values(SPEECH).flat().length);
  assert.ok(bytes < MOST_BYTES, `${bytes} bytes`);

  assert.deepEqual([heard(playPendingWelcome), heard(playPendingWelcome)], [1, 0]);
  const orders = [playInfantryCommand, playInfantryCommand, playTankCommand];
  assert.deepEqual(orders.map(heard), [1, 0, 1], 'each family has a gap of its own');

  const { gain } = audio.battle!;
  assert.ok(gain.value < 0 && gain.value >= -6, 'the battle steps back behind a voice, and stays a battle');
  endSounds();
  assert.equal(gain.value, 0, 'and returns');
});
