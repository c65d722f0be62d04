import { entityComp } from '../../match/economy/census';
import { pathQueueLength } from '../../match/movement/path/queue';
import { opponents, type Turn } from '../../match/opponents/turn';
import { perfTimings } from '../../match/step';
import { SLOT_SIDES } from '../../match/world/match-setup';
import { getOil } from '../../match/world/oil';
import { clock, field, ground, match, sides } from '../../match/world/state';
import { GAME_VERSION } from '../../match/world/version';
import { mpGetCmdLog } from '../../multiplayer/orders/command-log';
import { byId, setText } from '../ui/element';
import { type CrashLogEntry, crashLog } from './crash-log';
import { frameTiming, meanTimings } from './timing';

interface OpponentSummary {
  phase: number;
  aggression: number;
  threatLevel: number;
  attackTimer: number;
  hasAttacked: boolean;
}

interface SideSummary {
  units: number;
  buildings: number;
  oil?: number;
  ai?: OpponentSummary;
}

export interface HeapSize {
  usedMB: number;
  totalMB: number;
  limitMB: number;
}

/** What the match looked like when something went wrong. */
export interface CrashSnapshot {
  fps: number;
  entities: number;
  alive: number;
  dead: number;
  effects: number;
  missiles: number;
  bombs: number;
  shells: number;
  tracks: number;
  wakes: number;
  airTrails: number;
  gameTime: string;
  timeScale: number;
  paused: boolean;
  player: SideSummary;
  enemy: SideSummary;
  enemy2?: SideSummary;
  topTypes: Record<string, number>;
  sides: Record<string, SideSummary> | { error: string };
  ai?: OpponentSummary;
  perf: { slowFrames: number; totalFrames: number; worstFrame: number; worstSub: string };
  frameTiming: Record<string, number>;
  avgTiming?: Record<string, number>;
  pathQueueLen: number;
  power: { used: number; max: number };
  mp?: { host: boolean; side: string };
  map: { mapMode: string; oilRich: boolean; doubleIncome: boolean; size: string };
  memory?: HeapSize;
  /** Why the snapshot failed; all other fields are absent then. */
  snapshotError?: string;
}

/** The fields that hold records; all others hold plain values. */
const RECORDS: ReadonlySet<string> = new Set<keyof CrashSnapshot>([
  'player',
  'enemy',
  'enemy2',
  'topTypes',
  'sides',
  'ai',
  'perf',
  'frameTiming',
  'avgTiming',
  'power',
  'mp',
  'map',
  'memory',
]);

/** Reads a stored snapshot, and drops the fields whose values have the wrong type. */
export function readSnapshot(stored: object): Partial<CrashSnapshot> {
  const fields = Object.entries(stored);
  return Object.fromEntries(
    fields.filter(([name, value]) => value !== null && (typeof value === 'object') === RECORDS.has(name)),
  );
}

/** Averages are given only when more frames than this were recorded. */
const LEAST_FRAMES = 10;
/** Steps that took less time than this are left out, ms. */
const WORTH_TELLING = 0.1;

/** Never throws, since it is called to report another fault. */
export function crashSnapshot(): Partial<CrashSnapshot> {
  try {
    return takeSnapshot();
  } catch (error) {
    return { snapshotError: String((error as Error)?.message ?? error) };
  }
}

function takeSnapshot(): CrashSnapshot {
  const { pUnits, pBuildings, eUnits, eBuildings, e2Units, e2Buildings, totalAlive, totalDead, byType } = entityComp;
  const enemyMind = opponents.aiStates.get('enemy');
  const history = frameTiming.perfHistory;
  return {
    fps: clock.fpsDisplay,
    entities: field.entities.length,
    alive: totalAlive,
    dead: totalDead,
    effects: field.effects.length,
    missiles: field.missiles.length,
    bombs: field.bombs.length,
    shells: field.shells.length,
    tracks: field.tracks.length,
    wakes: field.wakes.length,
    airTrails: field.airTrails.length,
    gameTime: clock.gameTime.toFixed(1),
    timeScale: clock.timeScale,
    paused: clock.gamePaused,
    player: { units: pUnits, buildings: pBuildings, oil: Math.trunc(getOil('player')) },
    enemy: { units: eUnits, buildings: eBuildings, oil: Math.trunc(getOil('enemy')) },
    enemy2: e2Units > 0 || e2Buildings > 0 ? { units: e2Units, buildings: e2Buildings } : undefined,
    topTypes: byType,
    sides: summariseSides(),
    ai: enemyMind ? crashAiSummary(enemyMind) : undefined,
    perf: {
      slowFrames: frameTiming.perfSlowFrames,
      totalFrames: clock.perfFrameCount,
      worstFrame: round(frameTiming.perfWorstFrame, 1),
      worstSub: frameTiming.perfWorstSubsystem,
    },
    frameTiming: worthTelling(perfTimings),
    avgTiming: history.length > LEAST_FRAMES ? worthTelling(meanTimings(history)) : undefined,
    pathQueueLen: pathQueueLength(),
    power: { used: sides.powerUsed, max: sides.powerMax },
    mp: match.isMultiplayer ? { host: match.isHost, side: match.localSide } : undefined,
    map: {
      mapMode: match.mapMode,
      oilRich: match.oilRich,
      doubleIncome: match.doubleIncome,
      size: `${ground.MAP_W}x${ground.MAP_H}`,
    },
    memory: heapSize(),
  };
}

/** An error here costs only the summary of the sides, not the whole snapshot. */
function summariseSides(): CrashSnapshot['sides'] {
  try {
    return crashSideSummary();
  } catch (error) {
    return { error: String((error as Error)?.message ?? error) };
  }
}

/** Every seat that has units, buildings or a computer opponent. */
function crashSideSummary(): Record<string, SideSummary> {
  const rows: Record<string, SideSummary> = {};
  for (const side of SLOT_SIDES) {
    const own = field.entities.filter((entity) => !entity.dead && entity.side === side);
    const entry = opponents.aiStates.get(side);
    if (own.length === 0 && !entry) continue;
    const buildings = own.filter((entity) => entity.isBuilding).length;
    rows[side] = {
      units: own.length - buildings,
      buildings,
      oil: Math.trunc(getOil(side)),
      ai: entry && crashAiSummary(entry),
    };
  }
  return rows;
}

function crashAiSummary({ phaseTimer, military }: Turn): OpponentSummary {
  const { aggression, threatLevel, attackTimer, hasAttacked } = military;
  return {
    phase: phaseTimer < 60 ? 1 : phaseTimer < 150 ? 2 : 3,
    aggression: round(aggression, 2),
    threatLevel: round(threatLevel, 2),
    attackTimer: round(attackTimer, 1),
    hasAttacked,
  };
}

function worthTelling(timings: Record<string, number>): Record<string, number> {
  const told = Object.entries(timings).filter(([, ms]) => ms > WORTH_TELLING);
  return Object.fromEntries(told.map(([key, ms]) => [key, round(ms, 2)]));
}

function round(value: number, digits: number): number {
  return Number(value.toFixed(digits));
}

/** Undefined outside Chromium, the only browser that tells how much memory is used. */
export function heapSize(): HeapSize | undefined {
  const { memory } = performance as Performance & {
    memory?: { usedJSHeapSize: number; totalJSHeapSize: number; jsHeapSizeLimit: number };
  };
  if (!memory) return undefined;
  const inMB = (bytes: number) => round(bytes / 1_048_576, 1);
  return {
    usedMB: inMB(memory.usedJSHeapSize),
    totalMB: inMB(memory.totalJSHeapSize),
    limitMB: inMB(memory.jsHeapSizeLimit),
  };
}

// ---------------------------------------------------------------- the report

const REPORTED_MESSAGE_LENGTH = 300;
const REPORTED_STACK_LINES = 3;

/** The whole log as a text short enough for a message to the game's developers. */
function compactCrashLog(): string {
  const head = [
    `DROVANE CRASH LOG v${GAME_VERSION}`,
    `Exported: ${new Date().toISOString()}`,
    `UA: ${navigator.userAgent}`,
    `Screen: ${screen.width}x${screen.height}`,
    `Entries: ${crashLog.length}`,
    '',
  ];
  return [...head, ...crashLog.toReversed().flatMap(entryLines), mpGetCmdLog()].join('\n');
}

function entryLines({ type, time, message, stack, snapshot }: CrashLogEntry): string[] {
  const { player, enemy, ai, perf, memory } = snapshot;
  const lines = [`--- [${type || 'error'}] ${time || '?'} ---`, `MSG: ${message.slice(0, REPORTED_MESSAGE_LENGTH)}`];
  if (stack) {
    const frames = stack.split('\n').filter((line) => line.trim() !== '');
    lines.push(`STACK: ${frames.slice(0, REPORTED_STACK_LINES).join(' | ')}`);
  }
  const figures = figuresText(snapshot);
  if (figures) lines.push(`STATS: ${figures}`);
  if (player) lines.push(`P: ${holdings(player)}${enemy ? ` | E: ${holdings(enemy)}` : ''}`);
  for (const [side, summary] of sideRows(snapshot)) {
    lines.push(`SIDE ${side}: ${holdings(summary)}${summary.ai ? ` AI ${opponentText(summary.ai)}` : ''}`);
  }
  if (ai) lines.push(`AI: ph=${told(ai.phase)} aggr=${told(ai.aggression)} threat=${told(ai.threatLevel)}`);
  if (perf) {
    const worst = `${told(perf.worstFrame)}ms(${told(perf.worstSub)})`;
    lines.push(`PERF: slow=${told(perf.slowFrames)}/${told(perf.totalFrames)} worst=${worst}`);
  }
  if (memory) lines.push(`MEM: ${told(memory.usedMB)}MB/${told(memory.totalMB)}MB`);
  return [...lines, ''];
}

function figuresText({ fps, gameTime, entities, alive, effects, missiles }: Partial<CrashSnapshot>): string {
  return [
    fps !== undefined && `FPS:${fps}`,
    gameTime !== undefined && `T:${gameTime}s`,
    entities !== undefined && `Ent:${entities}(alive:${told(alive)})`,
    effects !== undefined && `FX:${effects}`,
    missiles !== undefined && `Msl:${missiles}`,
  ]
    .filter(Boolean)
    .join(' ');
}

/** The seats of a snapshot; none if their summary failed. */
export function sideRows({ sides: rows }: Partial<CrashSnapshot>): [side: string, summary: SideSummary][] {
  return Object.entries(rows ?? {}).filter(([, row]) => row?.units !== undefined);
}

export function holdings({ units, buildings, oil }: SideSummary): string {
  return `${told(units)}u/${told(buildings)}b/$${told(oil)}`;
}

export function opponentText({ phase, aggression, threatLevel, hasAttacked }: OpponentSummary): string {
  const parts = [`ph=${told(phase)}`, `aggr=${told(aggression)}`, `threat=${told(threatLevel)}`];
  return [...parts, ...(hasAttacked ? ['attacked'] : [])].join(' ');
}

/** The value, or `?` when it is missing: an older build may have stored less. */
export function told(value: unknown): string {
  return String(value ?? '?');
}

// ---------------------------------------------------------------- taking it out of the game

const CONFIRM_MS = 1500;

/** For the button COPY LOG. */
export function copyCrashLog(): void {
  navigator.clipboard?.writeText(compactCrashLog()).then(
    () => confirmOn('crash-copy', 'COPIED!'),
    // If copying fails, the button doesn't say COPIED!, and the player can still press SAVE TO FILE.
    () => {},
  );
}

/** For the button SAVE TO FILE. */
export function saveCrashLog(): void {
  const time = new Date().toISOString().replace(/[:.]/g, '-').slice(0, 19);
  const link = document.createElement('a');
  link.href = URL.createObjectURL(new Blob([compactCrashLog()], { type: 'text/plain' }));
  link.download = `drovane-crashlog-${time}.txt`;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), CONFIRM_MS);
  confirmOn('crash-save', 'SAVED!');
}

function confirmOn(id: string, text: string): void {
  const pressed = byId(id);
  const label = pressed.dataset.label ?? '';
  setText(pressed, text);
  setTimeout(() => setText(pressed, label), CONFIRM_MS);
}
