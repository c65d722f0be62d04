import { mapReuseDrop } from '../../match/map/reuse';
import { clock } from '../../match/world/state';
import { loop, resumeAfterCrash } from '../loop/frame-loop';
import { doMainMenuReturn, restartGame } from '../loop/leaving';
import { abandonStart, isMatchLoading } from '../loop/match-start';
import { showLobby, showMainLobby } from '../menus/main-menu';
import { button } from '../ui/controls';
import { type Child, el } from '../ui/element';
import { type CrashLogEntry, crashLog, crashRateReset, forgetCrashes } from './crash-log';
import {
  type CrashSnapshot,
  copyCrashLog,
  type HeapSize,
  heapSize,
  holdings,
  opponentText,
  saveCrashLog,
  sideRows,
  told,
} from './crash-report';
import { frameTiming, meanTimings, SLOW_MS, slowestFirst, watchdog } from './timing';

const BAR_COLOURS: Readonly<Record<string, string>> = {
  ai: '#ff6644',
  units: '#44aaff',
  combat: '#ff44aa',
  render: '#44ff66',
  effects: '#ffcc22',
  fog: '#8866ff',
  buildings: '#ff8844',
  pathQueue: '#44ffcc',
  shells: '#aa44ff',
  missiles: '#ff4466',
  hud: '#66aaff',
  spatialGrid: '#88cc44',
};

let layer: HTMLElement | null = null;
const body = () => layer?.querySelector('#crash-body');

/** Makes the crash overlay, hidden. */
export function mountCrashOverlay(): void {
  layer = el(
    'div',
    { id: 'crash-overlay', attrs: { role: 'alertdialog', 'aria-label': 'Game crash log' } },
    el(
      'div',
      { id: 'crash-box', class: 'plate' },
      el('h2', { class: 'nameplate' }, 'GAME CRASH LOG'),
      el('div', { id: 'crash-body', class: 'recess', attrs: { tabindex: '0' } }),
      el(
        'div',
        { id: 'crash-buttons' },
        button('COPY LOG', copyCrashLog, { id: 'crash-copy', data: { label: 'COPY LOG' } }),
        button('SAVE TO FILE', saveCrashLog, { id: 'crash-save', data: { label: 'SAVE TO FILE' } }),
        button('PERF LOG', showPerfLog),
        button('CLEAR LOG', clearCrashLog),
        button('DISMISS', crashDismiss),
        button('RESTART GAME', crashRestart, { class: 'crash-restart' }),
        button('EXIT', crashExit, { tone: 'primary' }),
      ),
    ),
  );
  document.body.append(layer);
}

/** Shows every entry. The match keeps running behind the overlay, unless the frame loop itself threw the error. */
export function showCrashOverlay(): void {
  const entries = crashLog.toReversed().map(entryBlock);
  show(entries.length > 0 ? entries : ['No crash entries.']);
}

function show(content: Child[]): void {
  body()?.replaceChildren(...content.filter((child) => child instanceof Node || typeof child === 'string'));
  layer?.classList.add('show');
}

// ---------------------------------------------------------------- what an entry tells

function entryBlock({ type, time, message, stack, snapshot }: CrashLogEntry): HTMLElement {
  return el(
    'article',
    {},
    el('h3', {}, el('b', { class: `crash-${type}` }, `[${type.toUpperCase()}]`), ` ${time}`),
    el('p', {}, message),
    stack !== '' && el('pre', {}, stack),
    ...snapshotLines(snapshot),
  );
}

function snapshotLines(snapshot: Partial<CrashSnapshot>): Child[] {
  const { topTypes = {}, ai, power, pathQueueLen, perf, map, mp, memory, avgTiming = {} } = snapshot;
  const types = Object.entries(topTypes).map(([type, count]) => `${type}:${count}`);
  const averages = byValue(avgTiming).map(([key, ms]) => `${key}:${ms}ms`);
  return [
    line(countsText(snapshot)),
    ...sideLines(snapshot),
    types.length > 0 && line(`Top types: ${types.join(', ')}`),
    ai &&
      line(
        `AI: phase=${told(ai.phase)} aggr=${told(ai.aggression)} threat=${told(ai.threatLevel)}` +
          ` atkTimer=${told(ai.attackTimer)} ${ai.hasAttacked ? '[attacked]' : '[no attack yet]'}`,
      ),
    (power || pathQueueLen !== undefined) &&
      line(`Power: ${told(power?.used)}/${told(power?.max)} PathQueue: ${told(pathQueueLen)}`),
    perf &&
      line(
        `Perf: slowFrames=${told(perf.slowFrames)}/${told(perf.totalFrames)}` +
          ` worstFrame=${told(perf.worstFrame)}ms (${told(perf.worstSub)})`,
      ),
    ...timingBars(snapshot.frameTiming ?? {}),
    averages.length > 0 && line(`Avg timing (last ~2s): ${averages.join(', ')}`),
    line(`Map: ${told(map?.size)}`),
    mp && line(`MP: ${mp.host ? 'HOST' : 'GUEST'} side=${told(mp.side)}`),
    memory && line(memoryText(memory)),
  ];
}

function line(text: string): HTMLElement {
  return el('p', { class: 'crash-line' }, text);
}

function countsText(s: Partial<CrashSnapshot>): string {
  return [
    `FPS:${told(s.fps)}`,
    `GameTime:${told(s.gameTime)}s`,
    `Speed:${s.timeScale ?? 1}x`,
    `Entities:${told(s.entities)} (alive:${told(s.alive)} dead:${told(s.dead)})`,
    `Effects:${told(s.effects)} Missiles:${told(s.missiles)} Shells:${told(s.shells)} Bombs:${told(s.bombs)}`,
    `Tracks:${told(s.tracks)} Wakes:${told(s.wakes)} Trails:${told(s.airTrails)}`,
  ].join(' | ');
}

/** The units, buildings and oil of every seat. If counting them failed, only those of the player and some enemies. */
function sideLines(snapshot: Partial<CrashSnapshot>): Child[] {
  const rows = sideRows(snapshot);
  if (rows.length > 0) {
    const seats = rows.map(([side, summary]) => {
      const mind = summary.ai ? ` (AI ${opponentText(summary.ai)})` : '';
      return el('span', { class: 'crash-side' }, el('b', {}, side), ` ${holdings(summary)}${mind}`);
    });
    return [el('p', { class: 'crash-line' }, 'Sides: ', ...seats)];
  }
  const { player, enemy, enemy2 } = snapshot;
  if (!player && !enemy) return [];
  const text = (name: string, of: typeof player) =>
    line(`${name}: ${told(of?.units)} units, ${told(of?.buildings)} buildings, $${told(of?.oil)}`);
  return [
    text('Player', player),
    text('Enemy', enemy),
    enemy2 && line(`Enemy2: ${told(enemy2.units)}u/${told(enemy2.buildings)}b`),
  ];
}

function timingBars(timings: Record<string, number>): Child[] {
  if (Object.keys(timings).length === 0) return [];
  const bars = slowestFirst(timings).map(([key, ms]) => bar(key, ms * 4, `${key}: ${ms}`));
  const total = timings.total !== undefined && line(`TOTAL: ${timings.total}ms`);
  return [line('Last frame timing (ms):'), el('div', { class: 'crash-bars' }, ...bars), total];
}

function bar(key: string, px: number, text: string): HTMLElement {
  const mark = el('i', {});
  mark.style.width = `${Math.min(80, Math.max(4, px))}px`;
  mark.style.background = BAR_COLOURS[key] ?? '#888';
  return el('span', {}, mark, text);
}

function byValue(timings: Record<string, number>): [key: string, ms: number][] {
  return Object.entries(timings).sort((a, b) => b[1] - a[1]);
}

function memoryText({ usedMB, totalMB, limitMB }: HeapSize): string {
  return `Memory: ${told(usedMB)}MB / ${told(totalMB)}MB (limit ${told(limitMB)}MB)`;
}

// ---------------------------------------------------------------- the performance log

const LEAST_FRAMES = 10;
const WARNINGS_SHOWN = 10;

/** For the button PERF LOG: replaces the shown entries with a report of how long the frames took. */
function showPerfLog(): void {
  const { perfHistory, perfSlowFrames, perfWorstFrame, perfWorstSubsystem } = frameTiming;
  const warnings = crashLog.filter(({ type }) => type === 'perf_warn');
  const memory = heapSize();
  show([
    el('h3', {}, el('b', { class: 'crash-perf_warn' }, '[PERFORMANCE REPORT]')),
    line(`Frames: ${clock.perfFrameCount} total, ${perfSlowFrames} slow (>${SLOW_MS}ms)`),
    line(`Worst frame: ${perfWorstFrame.toFixed(1)}ms — ${perfWorstSubsystem || 'n/a'}`),
    ...(perfHistory.length > LEAST_FRAMES ? averageLines() : []),
    warnings.length > 0 && line(`Performance Warnings (${warnings.length}):`),
    ...warnings.slice(-WARNINGS_SHOWN).map(({ time, message }) => line(`${time} — ${message}`)),
    memory && line(memoryText(memory)),
  ]);
}

function averageLines(): HTMLElement[] {
  const means = meanTimings(frameTiming.perfHistory);
  const bars = slowestFirst(means)
    .filter(([, ms]) => ms >= 0.01)
    .map(([key, ms]) => bar(key, ms * 8, `${key}: ${ms.toFixed(2)}ms`));
  const fps = Math.round(1000 / Math.max(1, means.total));
  return [
    line('Average subsystem timing (last ~2s):'),
    el('div', { class: 'crash-bars' }, ...bars),
    line(`Avg frame total: ${means.total.toFixed(2)}ms (~${fps} FPS)`),
  ];
}

// ---------------------------------------------------------------- the buttons

function clearCrashLog(): void {
  forgetCrashes();
  show(['Log cleared.']);
}

/** Returns to the match, and resumes it if it had stopped. If the match was still loading, goes to the menu. */
function crashDismiss(): void {
  if (isMatchLoading()) {
    crashExit();
    return;
  }
  hide();
  watchdog.crashWatchdogTime = performance.now();
  crashRateReset();
  resumeAfterCrash();
}

/**
 * The old map may have caused the crash, so the restart makes it anew instead of reusing it. In the menu, there is no
 * match to restart.
 */
function crashRestart(): void {
  if (!clock.gameRunning && !isMatchLoading()) {
    crashDismiss();
    return;
  }
  leaveCrash();
  crashRateReset();
  mapReuseDrop();
  restartGame();
}

/** Goes to the menu, even if leaving the match throws an error as well. */
function crashExit(): void {
  leaveCrash();
  clock.gameRunning = false;
  try {
    doMainMenuReturn();
  } catch (error) {
    console.warn(`[CRASH] main menu teardown failed: ${(error as Error).message}`);
    showLobby();
    showMainLobby();
  }
}

function leaveCrash(): void {
  hide();
  abandonStart();
  loop.crashLoopStopped = false;
  crashLog.length = 0;
}

function hide(): void {
  layer?.classList.remove('show');
}
