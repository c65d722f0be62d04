import type { SkirmishOptions } from './start';
import { MAP_MODES, MAP_TILES } from './world/match-setup';
import { AI_PERSONALITIES } from './world/personalities';

/** The options of a battle as text, from a command line or the page's address. `readBattle` fills in what is absent. */
interface BattleWords {
  seed?: string;
  map?: string;
  size?: string;
  /** One entry for each seat, separated by commas: a personality, or `human` for a seat that waits for orders. */
  seats?: string;
}

/** Turns text into options of a skirmish. An unknown word throws an error that lists the known ones. */
export function readBattle({ seed, map, size, seats }: BattleWords): SkirmishOptions {
  return {
    seed: readNumber('seed', seed ?? '7'),
    mapMode: readKey(MAP_MODES, 'map', map ?? 'classic'),
    mapSize: readKey(MAP_TILES, 'size', size ?? 'normal'),
    seats: (seats ?? 'normal,normal').split(',').map(readSeat),
  };
}

function readSeat(seat: string): NonNullable<SkirmishOptions['seats']>[number] {
  return seat === 'human' ? { type: 'human' } : readKey(AI_PERSONALITIES, 'seats', seat);
}

export function readNumber(name: string, text: string): number {
  const number = Number(text);
  if (text !== '' && number >= 0 && Number.isFinite(number)) return number;
  throw new Error(`"${name}" takes a number, not "${text}".`);
}

export function readKey<K extends string>(table: Readonly<Record<K, unknown>>, name: string, text: string): K {
  if (Object.hasOwn(table, text)) return text as K;
  throw new Error(`"${name}" knows no "${text}", only ${Object.keys(table).join(', ')}.`);
}
