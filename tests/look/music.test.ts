import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { shareMatch } from '../play/shared-page';

const game = shareMatch({ hasSound: true });
after(() => {
  assert.deepEqual(game.errors, []);
});

/** Waits until the music runs or stands, and tells what the top bar shows of it. */
async function buttonWhen(isPaused: boolean): Promise<string> {
  await game.page.waitForFunction((wanted) => drovane.music.musicAudio?.paused === wanted, isPaused);
  return game.page.locator('#mus-toggle').innerText();
}

const player = () =>
  game.page.evaluate(() => {
    const { musicAudio, musicShuffled, musicTrackIdx } = drovane.music;
    const { src, currentTime, volume } = musicAudio!;
    return { file: src.slice(src.lastIndexOf('/') + 1), currentTime, volume, track: musicShuffled[musicTrackIdx] + 1 };
  });

test('a match has music: it plays on from track to track and waits while the match is paused', async () => {
  const { page } = game;
  await page.waitForFunction(() => drovane.music.musicAudio!.currentTime > 0.2);
  assert.equal(await buttonWhen(false), '❚❚');
  const first = await player();
  assert.equal(first.file, `game_music${first.track}.mp3`);
  // It stands back until the welcome is spoken.
  await page.waitForFunction(() => Math.abs(drovane.music.musicAudio!.volume - 0.15 * 0.38) < 1e-6);

  await page.keyboard.press('Control+n');
  const second = await player();
  assert.notEqual(second.track, first.track);
  await page.getByText(`Track ${second.track} / 8`).waitFor();

  await page.keyboard.press('Escape');
  assert.equal(await buttonWhen(true), '❚❚');
  await page.keyboard.press('Control+n');
  assert.equal((await player()).track, second.track, 'the keys of the match rest with it');
  await page.keyboard.press('Escape');
  assert.equal(await buttonWhen(false), '❚❚');

  await page.waitForFunction(() => drovane.music.musicAudio!.duration > 0);
  await page.evaluate(() => {
    const { musicAudio } = drovane.music;
    musicAudio!.currentTime = musicAudio!.duration - 0.1;
  });
  await page.waitForFunction((last) => drovane.music.musicTrackIdx !== last, 1);
  assert.equal(await buttonWhen(false), '❚❚');
});

test('the top bar stops and changes the music, and its volume follows the slider and the mute', async () => {
  const { page } = game;
  await page.click('#mus-toggle');
  assert.equal(await buttonWhen(true), '▶');
  const before = await player();
  await page.click('#mus-prev');
  assert.equal(await buttonWhen(true), '▶', 'another track is only laid on');
  assert.notEqual((await player()).track, before.track);
  await page.click('#mus-toggle');
  assert.equal(await buttonWhen(false), '❚❚');

  await page.locator('#mus-vol').fill('50');
  assert.equal(await page.locator('#opt-music').inputValue(), '50');
  assert.ok(Math.abs((await player()).volume - 0.5 * 0.38) < 1e-6);
  await page.keyboard.press('Control+m');
  assert.equal((await player()).volume, 0);
  await page.keyboard.press('Control+m');
  assert.ok((await player()).volume > 0);
});

test('the way to the menu rewinds the music, and no match opens with what was heard last', async () => {
  const { page } = game;
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'MAIN MENU' }).click();
  await page.click('#game-confirm-yes');
  assert.equal(await buttonWhen(true), '❚❚');
  await page.click('#mainmenu-btn');
  await page.waitForFunction(() => !drovane.music.musicPlaying);
  assert.equal((await player()).currentTime, 0);

  const repeats = await page.evaluate(() => {
    const { music, musicStartMatch } = drovane;
    let count = 0;
    for (let i = 0; i < 100; i++) {
      const last = music.musicShuffled[music.musicTrackIdx];
      musicStartMatch();
      if (music.musicShuffled[0] === last || new Set(music.musicShuffled).size !== 8) count++;
    }
    return count;
  });
  assert.equal(repeats, 0);
});
