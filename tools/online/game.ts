import { setTimeout as pause } from 'node:timers/promises';
import { spreadOf } from '../bench/figures';
import { openRelayServer } from '../relay';
import { openBrowser } from '../setup/page';
import { compareWorlds } from './comparison';
import { type Line, openLine, type Weather } from './line';
import { openPlayers, type Player, type Seats, startMatch } from './meeting';
import type { Notes } from './witness';

interface OnlineGame extends Seats {
  guests: number;
  /** How many units every side begins with. */
  units: number;
  minutes: number;
  /** How bad the guests' lines are; the host's is perfect. */
  weather: Weather;
  troubles: Trouble[];
}

/** What happens to somebody's line, and when. */
export interface Trouble {
  kind: 'hold' | 'cut';
  /** 0 is the host. */
  player: number;
  atSecond: number;
  seconds: number;
}

const PERFECT: Weather = { delayMs: 0, jitterMs: 0, loss: 0 };

/** Plays a match between real pages, and returns how it went. */
export async function playOnline(game: OnlineGame) {
  const relay = await openRelayServer(0, { trustProxy: false });
  const browser = await openBrowser();
  const lines: Line[] = [];
  try {
    for (let i = 0; i <= game.guests; i++) lines.push(await openLine(relay.port, i === 0 ? PERFECT : game.weather));
    const players = await openPlayers(browser, lines);
    await startMatch(players, game).catch((error) => {
      throw new Error([error.message, ...errorsOf(players)].join('\n'));
    });
    await play(players, game);
    return await sumUp(players, game.minutes);
  } finally {
    await browser.close();
    for (const line of lines) line.close();
    await relay.close();
  }
}

/** Lets everybody play for `minutes`, and causes each trouble at its time. */
async function play(players: Player[], { minutes, units, troubles }: OnlineGame): Promise<void> {
  await players[0].page.evaluate((size) => rig.raiseArmies(size), units);
  for (const { page, line } of players) {
    await page.evaluate(() => {
      rig.play();
      rig.noteAnew();
    });
    Object.assign(line.received, { bytes: 0, frames: 0 });
  }
  const began = Date.now();
  const untilSecond = (second: number) => pause(Math.max(0, began + 1000 * second - Date.now()));
  for (const { kind, player, atSecond, seconds } of troubles.toSorted((one, other) => one.atSecond - other.atSecond)) {
    await untilSecond(atSecond);
    players[player].line[kind](1000 * seconds);
  }
  await untilSecond(60 * minutes);
}

async function sumUp(players: Player[], minutes: number) {
  // The notes come as one text, because the browser's driver would copy such large objects piece by piece.
  const texts = await Promise.all(players.map(({ page }) => page.evaluate(() => JSON.stringify(rig.notes))));
  const [host, ...followers] = texts.map((text): Notes => JSON.parse(text));
  const [, ...guests] = players;
  const perSecond = (count: number) => Math.round(count / minutes / 60);
  const countLog = (words: string) => guests.flatMap(({ log }) => log).filter((line) => line.includes(words)).length;
  return {
    guests: guests.length,
    minutes,
    frames: guests.reduce((sum, { line }) => sum + line.received.frames, 0),
    bytesPerSecond: guests.map(({ line }) => perSecond(line.received.bytes)),
    snapshotMs: spreadOf(host.tickMs),
    applyMs: spreadOf(followers.flatMap(({ applyMs }) => applyMs)),
    displayFramesPerSecond: [host, ...followers].map(({ displayFrames }) => perSecond(displayFrames)),
    apart: compareWorlds(host, followers),
    desyncs: countLog('DESYNC DETECTED'),
    resyncs: countLog('requesting'),
    errors: errorsOf(players),
  };
}

/** The browser logs an error when the relay can't be reached, which is expected after a cut. */
const BROKEN_LINE = /^WebSocket connection to .* failed/;

function errorsOf(players: Player[]): string[] {
  return players.flatMap(({ errors }) => errors).filter((error) => !BROKEN_LINE.test(error));
}
