/*
 * Turns command-line options into the settings of one online match, has `playOnline` play it, and
 * prints the result. All checks of the options come before the match, so a wrong one rejects the
 * promise of `run` before anything is played. The number that `run` resolves to tells whether the
 * match had errors.
 */
import { parseArgs } from 'node:util';
import { readNumber } from '../src/match/battle-words';
import { MAX_PLAYERS } from '../src/relay/protocol';
import { playOnline, type Trouble } from './online/game';

const HELP = `npm run online -- [--guests 2] [--allied] [--opponents 1] [--units 60] [--minutes 1]
Plays a match over a relay between real pages that need no people. Then it shows how much the guests' worlds differed
from the host's, and how much time and data that took. Every side begins with --units units.
  --delay 60, --jitter 40, --loss 0.02   for the guests' connections: the delay in ms, up to how many ms more it can be,
                                         and the share of snapshots that gets lost
  --cut PLAYER@SECOND:SECONDS            cuts a player's connection at that second of the match, for that many seconds;
                                         player 0 is the host, 1 the first guest
  --hold PLAYER@SECOND:SECONDS           the same, but messages are only held back, and then arrive all at once
  --json                                 prints the result as JSON, in the last line`;

/**
 * The host takes one of the places itself.
 */
const MOST_OTHERS = MAX_PLAYERS - 1;

export async function run(args: string[]): Promise<number> {
  // `parseArgs` knows only strings and booleans, so numbers stay text here, defaults too, until
  // `readNumber` reads them. It throws on an unknown option, even next to `--help`.
  const { values } = parseArgs({
    args,
    options: {
      guests: { type: 'string', default: '2' },
      allied: { type: 'boolean', default: false },
      opponents: { type: 'string', default: '1' },
      units: { type: 'string', default: '60' },
      minutes: { type: 'string', default: '1' },
      delay: { type: 'string', default: '60' },
      jitter: { type: 'string', default: '40' },
      loss: { type: 'string', default: '0.02' },
      cut: { type: 'string', multiple: true, default: [] },
      hold: { type: 'string', multiple: true, default: [] },
      json: { type: 'boolean', default: false },
      help: { type: 'boolean', default: false },
    },
  });
  if (values.help) {
    console.log(HELP);
    return 0;
  }
  const guests = readNumber('guests', values.guests);
  const opponents = readNumber('opponents', values.opponents);
  if (guests < 1 || guests + opponents > MOST_OTHERS) {
    throw new Error(`A host plays with one guest or more, and has room for ${MOST_OTHERS} guests and opponents.`);
  }
  const troubles = [
    ...values.cut.map((text) => readTrouble('cut', text)),
    ...values.hold.map((text) => readTrouble('hold', text)),
  ];
  // Players count from the host as 0, so with 2 guests the numbers 0 to 2 pass and `3@20:10` is
  // refused. Opponents have no number here.
  const stranger = troubles.find(({ player }) => player > guests);
  if (stranger) throw new Error(`There is no guest ${stranger.player}, only ${guests}.`);
  const result = await playOnline({
    guests,
    allied: values.allied,
    opponents,
    units: readNumber('units', values.units),
    minutes: readNumber('minutes', values.minutes),
    weather: {
      delayMs: readNumber('delay', values.delay),
      jitterMs: readNumber('jitter', values.jitter),
      loss: readNumber('loss', values.loss),
    },
    troubles,
  });
  // Without an indent, `JSON.stringify` puts everything on one line, which lets a script read just
  // the last line.
  console.log(values.json ? JSON.stringify(result) : result);
  // The result is printed first, so a match with errors still shows its measurements.
  return result.errors.length > 0 ? 1 : 0;
}

function readTrouble(kind: Trouble['kind'], text: string): Trouble {
  // For `1@20:10` the match becomes [NaN, 1, 20, 10], and the skipped first entry is the whole
  // text. Without a match the list is empty and `seconds` stays undefined, while a 0 is accepted.
  // The player is a single digit.
  const [, player, atSecond, seconds] = /^(\d)@(\d+):(\d+)$/.exec(text)?.map(Number) ?? [];
  if (seconds === undefined) throw new Error(`--${kind} takes PLAYER@SECOND:SECONDS, such as 1@20:10, not "${text}".`);
  return { kind, player, atSecond, seconds };
}
