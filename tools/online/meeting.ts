import { join } from 'node:path';
import { build } from 'esbuild';
import type { Browser, Page } from 'playwright-core';
import { type OpenGame, openGame } from '../setup/page';
import type { Line } from './line';

/** A player's machine: its page, where `drovane` and `rig` can be used, and its line to the relay. */
export interface Player extends OpenGame {
  line: Line;
  /** What multiplayer has written into the page's console. */
  log: string[];
}

/** The time that a busy machine may take to load the match on all pages. */
const START_MS = 120_000;

/** The host shows more of the battle. Guests get small windows, because many share one processor. */
const WINDOWS = { host: { width: 1280, height: 720 }, guest: { width: 800, height: 600 } };

/** Opens a page for each line, the host's first. */
export async function openPlayers(browser: Browser, lines: Line[]): Promise<Player[]> {
  const script = await inPageScript();
  const players: Player[] = [];
  for (const [i, line] of lines.entries()) {
    const game = await openGame({ ...(i === 0 ? WINDOWS.host : WINDOWS.guest), browser });
    await game.page.evaluate(script);
    await game.page.evaluate((address) => {
      drovane.net.onlineWsUrl = address;
      rig.watch();
    }, line.address);
    await game.page.fill('#lobby-name', i === 0 ? 'Host' : `Guest ${i}`);
    const log: string[] = [];
    game.page.on('console', (message) => message.text().startsWith('[MP]') && log.push(message.text()));
    players.push({ ...game, line, log });
  }
  return players;
}

async function inPageScript(): Promise<string> {
  const entryPoints = [join(import.meta.dirname, 'in-page.ts')];
  const { outputFiles } = await build({ entryPoints, bundle: true, write: false, format: 'iife', target: 'chrome120' });
  return outputFiles[0].text;
}

export interface Seats {
  /** How many computers play too. */
  opponents: number;
  /** Whether the guests are one team. */
  allied: boolean;
}

/** Leads everybody into the host's lobby and from there into the match. */
export async function startMatch([host, ...guests]: Player[], { opponents, allied }: Seats): Promise<void> {
  const { page } = host;
  const code = await openRoom(page);
  await seatOpponents(page, guests.length, opponents);
  for (const [i, guest] of guests.entries()) {
    await joinRoom(guest.page, code);
    // The guests join one after the other, so that the first guest gets the second seat.
    const seat = page.locator('.slot-row', { hasText: `Guest ${i + 1}` });
    await seat.locator('.slot-team').selectOption(allied ? '1' : '0');
  }
  await page.evaluate(() => Object.assign(drovane.match, { startingOil: 10_000, oilRich: true }));
  while (await page.evaluate(() => drovane.match.matchState === 'lobby')) {
    // The host can't start until every guest has sent its version.
    await page.click('#lobby-start-btn');
    await page.waitForTimeout(500);
  }
  for (const player of [host, ...guests]) {
    await player.page.waitForFunction(() => drovane.clock.gameRunning, null, { timeout: START_MS });
  }
}

/** Opens a lobby from the main menu, and returns its code. */
export async function openRoom(host: Page): Promise<string> {
  await host.click('#menu-mp-btn');
  await host.click('text=HOST ONLINE');
  await host.waitForSelector('#lobby-copy-btn:visible');
  return (await host.textContent('#lobby-room-code')) ?? '';
}

/** Joins the lobby with this code from the main menu. The code is typed in lower case, as people do. */
export async function joinRoom(guest: Page, code: string): Promise<void> {
  await guest.click('#menu-mp-btn');
  await guest.click('text=JOIN ONLINE');
  await guest.waitForSelector('#lobby-join-status:has-text("Connected")');
  await guest.keyboard.type(`${code.toLowerCase()}\n`);
}

/** The guests get the first seats, computers the next ones, and the rest is closed. */
async function seatOpponents(page: Page, guests: number, opponents: number): Promise<void> {
  const pickers = page.locator('#mp-slot-config .slot-type');
  for (let seat = 1; seat < (await pickers.count()); seat++) {
    const isComputer = seat > guests && seat <= guests + opponents;
    await pickers.nth(seat).selectOption(seat <= guests ? 'open' : isComputer ? 'ai_aggressive' : 'closed');
  }
}
