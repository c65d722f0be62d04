import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { shareMatch } from '../play/shared-page';

const game = shareMatch({ hasSound: true });
after(() => {
  assert.deepEqual(game.errors, []);
});

/** Waits until the music is paused or plays, as `isPaused` says, and returns the text of its button in the top bar. */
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

test('in a match, music plays from track to track, and waits while the match is paused', async () => {
  const { page } = game;
  await page.waitForFunction(() => drovane.music.musicAudio!.currentTime > 0.2);
  assert.equal(await buttonWhen(false), '❚❚');
  const first = await player();
  assert.equal(first.file, `game_music${first.track}.mp3`);
  // The music is quieter until the welcome has been spoken.
  await page.waitForFunction(() => Math.abs(drovane.music.musicAudio!.volume - 0.15 * 0.38) < 1e-6);

  await page.keyboard.press('Control+n');
  const second = await player();
  assert.notEqual(second.track, first.track);
  await page.getByText(`Track ${second.track} / 8`).waitFor();
  for (let i = 0; i < 7; i++) await page.keyboard.press('Control+n');
  assert.match((await player()).file, /^game_music\d/, 'after the last track, the music goes on');

  await page.keyboard.press('Escape');
  assert.equal(await buttonWhen(true), '❚❚');
  const third = await player();
  await page.keyboard.press('Control+n');
  assert.equal((await player()).track, third.track, 'in a pause no key changes the track');
  await page.keyboard.press('Escape');
  assert.equal(await buttonWhen(false), '❚❚');

  await page.waitForFunction(() => drovane.music.musicAudio!.duration > 0);
  await page.evaluate(() => {
    const { musicAudio } = drovane.music;
    musicAudio!.currentTime = musicAudio!.duration - 0.1;
  });
  await page.waitForFunction((last) => drovane.music.musicTrackIdx !== last, 0);
  assert.equal(await buttonWhen(false), '❚❚');
});

test('buttons in the top bar stop and change the music, and a slider and the mute key set its volume', async () => {
  const { page } = game;
  await page.click('#mus-toggle');
  assert.equal(await buttonWhen(true), '▶');
  const before = await player();
  await page.click('#mus-prev');
  assert.equal(await buttonWhen(true), '▶', 'a new track waits while the music is stopped');
  assert.notEqual((await player()).track, before.track);
  await page.click('#mus-toggle');
  assert.equal(await buttonWhen(false), '❚❚');

  await page.locator('#mus-vol').fill('50');
  assert.equal(await page.locator('#opt-music').inputValue(), '50');
  assert.ok(Math.abs((await player()).volume - 0.5 * 0.38) < 1e-6);

  const { x, y } = await page.evaluate(() => {
    const { connect } = AudioNode.prototype;
    AudioNode.prototype.connect = function (this: AudioNode, to: AudioNode) {
      // Other gain nodes are connected only to the one that sets the volume of all sounds.
      if (this instanceof GainNode && to instanceof GainNode) Object.assign(globalThis, { ofAllSounds: to.gain });
      return Reflect.apply(connect, this, [to]);
    } as typeof connect;
    const base = drovane.field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
    const { camX, camY, camZoom } = drovane.view;
    const { top } = document.getElementById('game-canvas')!.getBoundingClientRect();
    return { x: (base.x - camX) * camZoom, y: (base.y - camY) * camZoom + top };
  });
  await page.mouse.click(x, y);
  // Otherwise, the next Escape would only clear the selection.
  await page.keyboard.press('Escape');
  const volumes = async () => {
    const ofSounds = await page.evaluate(
      () => (globalThis as unknown as { ofAllSounds: AudioParam }).ofAllSounds.value,
    );
    return [ofSounds, (await player()).volume].map((volume) => Math.round(volume * 100));
  };
  assert.deepEqual(await volumes(), [38, 19]);
  await page.locator('#opt-volume').evaluate((slider: HTMLInputElement) => {
    slider.value = '80';
    slider.dispatchEvent(new Event('input'));
  });
  assert.deepEqual(await volumes(), [80, 40]);
  await page.keyboard.press('Control+m');
  assert.deepEqual(await volumes(), [0, 0]);
  await page.waitForSelector('text=Sound: OFF');
  assert.match(await page.evaluate(() => localStorage['drovane-settings']), /"audioMuted":true/);
  await page.keyboard.press('Control+m');
  assert.deepEqual(await volumes(), [80, 40]);
});

test('shots and explosions are heard, and an attack on the base is announced', async () => {
  const { shots, explosions, news, isAlarmLit } = await game.page.evaluate(() => {
    const { advance, command, draw, field, makeBuilding, makeUnit } = drovane;
    const base = field.entities.find((e) => e.type === 'COMMAND_CENTER' && e.side === 'player')!;
    let sounds = 0;
    for (const Source of [AudioBufferSourceNode, OscillatorNode]) {
      const { start } = Source.prototype;
      Source.prototype.start = function (...times: []) {
        sounds++;
        return start.apply(this, times);
      };
    }
    /** Counts the sounds while a new unit, away from all others, carries out an order. */
    const listen = (
      unit: 'INFANTRY' | 'ROBOT_DOG',
      order: { action: 'ATTACK'; targetId: number } | { action: 'SELF_DESTRUCT' },
    ) => {
      const { id } = makeUnit(unit, base.x + 300, base.y + 160, 'player');
      // Only what happens in sight is heard.
      advance(0.5);
      sounds = 0;
      command({ ...order, unitIds: [id] });
      advance(1);
      return sounds;
    };
    const explosions = listen('ROBOT_DOG', { action: 'SELF_DESTRUCT' });
    const target = makeBuilding('RADAR', Math.floor(base.x / 32) + 11, Math.floor(base.y / 32) + 5, 'player2');
    const shots = listen('INFANTRY', { action: 'ATTACK', targetId: target.id });
    const plant = makeBuilding('POWER_PLANT', Math.floor(base.x / 32) + 14, Math.floor(base.y / 32) - 6, 'player');
    plant.constructing = false;
    makeUnit('TANK', plant.x + 80, plant.y, 'player2');
    advance(3);
    draw();
    const news = document.getElementById('notif-area')!.textContent!;
    return { shots, explosions, news, isAlarmLit: !document.getElementById('h-alert')!.hidden };
  });
  assert.ok(shots > 0, 'no shot is heard');
  assert.ok(explosions > 0, 'no explosion is heard');
  assert.match(news, /UNDER ATTACK/);
  assert.ok(isAlarmLit);
});

test('leaving for the menu rewinds the music, and no match begins with the track that was heard last', async () => {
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
