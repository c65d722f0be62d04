import { createHash } from 'node:crypto';
import { parseArgs } from 'node:util';
import { readBattle, readKey, readNumber } from '../src/match/battle-words';
import { rollCall } from '../src/match/roll-call';
import { type SkirmishOptions, startHeadlessMatch } from '../src/match/start';
import { perfTimings, stepHeadlessMatch } from '../src/match/step';
import { hooks } from '../src/match/world/hooks';
import type { SeatKey } from '../src/match/world/match-setup';
import { getActiveSlots, openingSlots } from '../src/match/world/seats';
import { clock, field, sides, view } from '../src/match/world/state';
import { clockText } from '../src/page/ui/clock-text';
import { spreadOf } from './bench/figures';

const STEPS_PER_SECOND = 60;

const HELP = `npm run match -- [--seed 7] [--map classic] [--size normal] [--seats normal,aggressive] [--minutes 15]
Plays a match between computer opponents, without a page. To watch the same match, run \`npm run dev\` and add the options
to the page's address: ?seed=7&map=classic&size=normal&seats=normal,aggressive
  --log SIDE  prints what that opponent decides, and why; the first three sides are player, player2 and enemy
  --to STEP   stops after this many steps of 1/60 s; two matches with the same fingerprint are in the same state
  --json      prints the result as JSON, in the last line`;

/** Plays one match to its end, or until the time is up, as fast as the machine allows. */
export async function run(args: string[]): Promise<number> {
  const { values } = parseArgs({
    args,
    options: {
      seed: { type: 'string' },
      map: { type: 'string' },
      size: { type: 'string' },
      seats: { type: 'string' },
      minutes: { type: 'string', default: '15' },
      to: { type: 'string' },
      log: { type: 'string' },
      json: { type: 'boolean', default: false },
      help: { type: 'boolean', default: false },
    },
  });
  if (values.help) {
    console.log(HELP);
    return 0;
  }
  const options = readBattle(values);
  const minutes = readNumber('minutes', values.minutes);
  const maxSteps = values.to ? readNumber('to', values.to) : minutes * 60 * STEPS_PER_SECOND;
  if (values.log) printLog(values.log, options);
  const result = playMatch(options, Math.round(maxSteps));
  console.log(values.json ? JSON.stringify(result) : result);
  return result.errors.length > 0 ? 1 : 0;
}

/** Prints what one computer opponent decides, and why. */
function printLog(side: string, { seats }: SkirmishOptions): void {
  const playing = openingSlots().slice(0, seats?.length);
  readKey(Object.fromEntries(playing.map((slot) => [slot.side, slot])), 'log', side);
  hooks.aiLog = (teller, message) => {
    if (teller === side) console.log(`[${clockText(clock.gameTime)}] ${message}`);
  };
}

function playMatch(options: SkirmishOptions, maxSteps: number) {
  const stepMs = new Float64Array(maxSteps);
  const aiMs = new Float64Array(maxSteps);
  const errors: string[] = [];
  let peakEntities = 0;
  let steps = 0;
  hooks.now = () => performance.now();
  try {
    // With an empty view, the match makes no effects that only a player would see.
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
    steps,
    fingerprint: createHash('sha1').update(rollCall().join()).digest('hex').slice(0, 12),
    winner: winner(),
    errors,
    peakEntities,
    stepMs: { ...spreadOf(stepMs.subarray(0, steps)), ai: spreadOf(aiMs.subarray(0, steps)) },
    sides: Object.fromEntries(getActiveSlots().map((slot) => [slot.side, sumUp(slot.side)])),
  };
}

/** Prints the progress to stderr, since a program may be reading the result from stdout. */
function showProgress(): void {
  const minute = Math.round(clock.gameTime / 60);
  const strengths = getActiveSlots().map(({ side }) => {
    const { units, buildings, oil } = sumUp(side);
    return `${side} ${units} units, ${buildings} buildings, ${oil} oil`;
  });
  console.error(`minute ${minute}: ${strengths.join(' | ')}`);
}

/** The first side of the winning team; null while the match goes on, or if no side is left. */
function winner(): SeatKey | null {
  if (!clock.gameOver) return null;
  return getActiveSlots().find(({ side }) => !sides.gameStats[side].eliminatedAt)?.side ?? null;
}

function sumUp(side: SeatKey) {
  // `history` is left out, because it is so long that it would hide the totals.
  const { history, ...statistics } = sides.gameStats[side];
  const own = field.entities.filter((entity) => entity.side === side && !entity.dead);
  const buildings = own.filter((entity) => entity.isBuilding).length;
  return { ...statistics, oil: Math.floor(sides.slotOil[side]), units: own.length - buildings, buildings };
}
