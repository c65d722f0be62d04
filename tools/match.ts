import { parseArgs } from 'node:util';
import { type SkirmishOptions, startHeadlessMatch } from '../src/match/start';
import { perfTimings, stepHeadlessMatch } from '../src/match/step';
import { hooks } from '../src/match/world/hooks';
import { MAP_MODES, MAP_TILES, type SeatKey } from '../src/match/world/match-setup';
import { AI_PERSONALITIES } from '../src/match/world/personalities';
import { getActiveSlots } from '../src/match/world/seats';
import { clock, field, sides, view } from '../src/match/world/state';
import { spreadOf } from './bench/figures';

const STEPS_PER_SECOND = 60;

const HELP = `npm run match -- [--seed 7] [--map classic] [--size normal] [--seats normal,aggressive] [--minutes 15] [--json]
A match between computer opponents without a page. With --json the last line is its result.`;

/** Plays one match to its end, or until the time is up, as fast as the machine allows. */
export async function run(args: string[]): Promise<number> {
  const { values } = parseArgs({
    args,
    options: {
      seed: { type: 'string', default: '7' },
      map: { type: 'string', default: 'classic' },
      size: { type: 'string', default: 'normal' },
      seats: { type: 'string', default: 'normal,normal' },
      minutes: { type: 'string', default: '15' },
      json: { type: 'boolean', default: false },
      help: { type: 'boolean', default: false },
    },
  });
  if (values.help) {
    console.log(HELP);
    return 0;
  }
  const options = {
    seed: numberFrom('seed', values.seed),
    mapMode: keyOf(MAP_MODES, 'map', values.map),
    mapSize: keyOf(MAP_TILES, 'size', values.size),
    seats: values.seats.split(',').map((seat) => keyOf(AI_PERSONALITIES, 'seats', seat)),
  };
  const result = playMatch(options, numberFrom('minutes', values.minutes) * 60);
  console.log(values.json ? JSON.stringify(result) : result);
  return result.errors.length > 0 ? 1 : 0;
}

function numberFrom(option: string, text: string): number {
  const number = Number(text);
  if (text !== '' && number >= 0 && Number.isFinite(number)) return number;
  throw new Error(`--${option} takes a number, not "${text}".`);
}

function keyOf<K extends string>(table: Readonly<Record<K, unknown>>, option: string, text: string): K {
  if (Object.hasOwn(table, text)) return text as K;
  throw new Error(`--${option} knows no "${text}", only ${Object.keys(table).join(', ')}.`);
}

function playMatch(options: SkirmishOptions, seconds: number) {
  const maxSteps = Math.round(seconds * STEPS_PER_SECOND);
  const stepMs = new Float64Array(maxSteps);
  const aiMs = new Float64Array(maxSteps);
  const errors: string[] = [];
  let peakEntities = 0;
  let steps = 0;
  hooks.now = () => performance.now();
  try {
    // Nobody watches, so nothing is made for the eye.
    Object.assign(view, { viewW: 0, viewH: 0 });
    startHeadlessMatch(options);
    for (let goesOn = true; goesOn && steps < maxSteps; steps++) {
      goesOn = stepHeadlessMatch();
      stepMs[steps] = perfTimings.total;
      aiMs[steps] = perfTimings.ai;
      peakEntities = Math.max(peakEntities, field.entities.length);
      if (steps % (60 * STEPS_PER_SECOND) === 0) showProgress();
    }
  } catch (error) {
    errors.push((error as Error).stack ?? String(error));
  }
  return {
    seed: options.seed,
    map: options.mapMode,
    gameSeconds: Math.round(clock.gameTime * 100) / 100,
    winner: winner(),
    errors,
    peakEntities,
    stepMs: { ...spreadOf(stepMs.subarray(0, steps)), ai: spreadOf(aiMs.subarray(0, steps)) },
    sides: Object.fromEntries(getActiveSlots().map((slot) => [slot.side, sumUp(slot.side)])),
  };
}

/** Goes past the output, which a program may be reading. */
function showProgress(): void {
  const minute = Math.round(clock.gameTime / 60);
  const strengths = getActiveSlots().map(({ side }) => {
    const { units, buildings, oil } = sumUp(side);
    return `${side} ${units} units, ${buildings} buildings, ${oil} oil`;
  });
  console.error(`minute ${minute}: ${strengths.join(' | ')}`);
}

/** The first side of the team that is left; null while two teams stand, or when none does. */
function winner(): SeatKey | null {
  if (!clock.gameOver) return null;
  return getActiveSlots().find(({ side }) => !sides.gameStats[side].eliminatedAt)?.side ?? null;
}

function sumUp(side: SeatKey) {
  // The course of the whole match would bury the totals.
  const { history, ...statistics } = sides.gameStats[side];
  const own = field.entities.filter((entity) => entity.side === side && !entity.dead);
  const buildings = own.filter((entity) => entity.isBuilding).length;
  return { ...statistics, oil: Math.floor(sides.slotOil[side]), units: own.length - buildings, buildings };
}
