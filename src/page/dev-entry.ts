import { readBattle, readNumber } from '../match/battle-words';
import { clock, view } from '../match/world/state';
import './test-entry';

/*
 * The page of `npm run dev`: the game, with `drovane` in the browser's console. The page's address may describe a
 * battle to open, with the options of `npm run match` and the minute to start at:
 * ?seed=7&seats=normal,aggressive&minute=8. Without options, the menu opens.
 */

followSaves();
window.addEventListener('load', openBattle, { once: true });

/** The page loads again whenever a source file was saved, and shows the same place of the same battle. */
function followSaves(): void {
  new EventSource('/esbuild').addEventListener('change', () => {
    if (location.search && clock.gameRunning) keepCamera();
    location.reload();
  });
}

function keepCamera(): void {
  const address = new URL(location.href);
  address.searchParams.set('camera', [view.camX, view.camY, view.camZoom].join());
  history.replaceState(null, '', address);
}

async function openBattle(): Promise<void> {
  if (!location.search) return;
  const { minute = '0', camera, ...battle } = Object.fromEntries(new URLSearchParams(location.search));
  await drovane.startSkirmish(readBattle(battle));
  if (camera) {
    const [camX, camY, camZoom] = camera.split(',').map(Number);
    Object.assign(view, { camX, camY, camZoom });
  }
  await playOn(readNumber('minute', minute) * 60);
}

/** Game time between two drawn frames on the way to the wanted minute. */
const SLICE_SECONDS = 5;

/**
 * Plays this many seconds of the match, and draws a frame after each slice. The match is paused while a frame is drawn,
 * or the frame loop would advance it, too.
 */
async function playOn(seconds: number): Promise<void> {
  for (let left = seconds; left > 0 && !clock.gameOver; left -= SLICE_SECONDS) {
    clock.gamePaused = false;
    drovane.advance(Math.min(SLICE_SECONDS, left));
    clock.gamePaused = true;
    await new Promise(requestAnimationFrame);
  }
  clock.gamePaused = clock.gameOver;
}
