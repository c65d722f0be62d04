/*
 * Turns the missiles, bombs and shells in flight into bytes for a frame, and those bytes back into
 * records on a guest. The three record functions copy just the members that guests get. The writer
 * then puts out three lists in a fixed order, each behind one form byte, and the reader goes
 * through them in that same order. Each record marks its own form, compact bytes or words, in the
 * low bits of its first byte.
 */
import type { SideKey } from '../../match/world/match-setup';
import type { Bomb, Missile, Shell } from '../../match/world/records/strikes';
import { type Bytes, makeRoom, readBytes, readList, readU8, readU32, refuse, writeList, writeU8 } from './bytes';
import {
  IN_BYTES,
  MISSILE_FLAGS,
  readBomb,
  readMissile,
  readShell,
  writeBomb,
  writeMissile,
  writeShell,
} from './projectile-bytes';
import { BOMB, IN_WORDS, type Members, MISSILE, readWords, SHELL, writeWords } from './projectile-words';
import { type FrameCache, writeShared } from './shared-tick';
import type { SentFlights, Snapshot } from './snapshot';

/** A missile as guests see it. A tactical one also names its launcher and its target. */
export type MissileRecord = Pick<
  Missile,
  'x' | 'y' | 'vx' | 'vy' | 'angle' | 'side' | 'age' | 'smokeTimer' | 'speed' | 'phase'
> &
  Partial<Pick<Missile, (typeof MISSILE_FLAGS)[number] | 'attackerId' | 'homingTargetId'>>;

/**
 * `life` and `travel` have to stay among these shared members, since `withSoundFall` clamps both
 * for bombs and shells alike.
 */
export type Thrown = 'x' | 'y' | 'tx' | 'ty' | 'startX' | 'startY' | 'side' | 'life' | 'travel';
export type BombRecord = Pick<Bomb, Thrown | 'torpedoBomb' | 'moab'>;
export type ShellRecord = Pick<Shell, Thrown | 'arcH' | 'isGrenade' | 'tankShell' | 'heavyTankShell'>;

/**
 * Makes a new object on each call. `writeShared` finds cached bytes by object identity, so frames
 * of one tick share them only when they are given the same record.
 */
export function missileRecord(missile: Missile): MissileRecord {
  const { x, y, vx, vy, angle, side, age, smokeTimer, speed, phase } = missile;
  const record: MissileRecord = { x, y, vx, vy, angle, side, age, smokeTimer, speed, phase };
  // A flag that is off is left out, not stored as false.
  for (const flag of MISSILE_FLAGS) if (missile[flag]) record[flag] = true;
  if (missile.tacticalMissile) {
    record.attackerId = missile.attackerId;
    record.homingTargetId = missile.homingTargetId;
  }
  return record;
}

export function bombRecord({ x, y, tx, ty, startX, startY, side, life, travel, torpedoBomb, moab }: Bomb): BombRecord {
  return { x, y, tx, ty, startX, startY, side, life, travel, torpedoBomb, moab };
}

export function shellRecord(shell: Shell): ShellRecord {
  const { x, y, tx, ty, startX, startY, side, life, travel, arcH, isGrenade, tankShell, heavyTankShell } = shell;
  return { x, y, tx, ty, startX, startY, side, life, travel, arcH, isGrenade, tankShell, heavyTankShell };
}

// ---------------------------------------------------------------- the lists

// Some hosts send other JSON in place of a list, which guests skip.
const NO_LIST = 0;
const LIST = 1;
const OTHER = 2;

/** Writes everything in flight. */
export function mpWireRoundsSection(out: Bytes, { missiles, bombs, shells }: Snapshot, cache?: FrameCache): void {
  // Nothing in the bytes names a list, so this order must match the one in `mpWireRoundsRead`.
  writeRounds(out, missiles, writeMissile, cache);
  writeRounds(out, bombs, writeBomb, cache);
  writeRounds(out, shells, writeShell, cache);
}

function writeRounds<Item extends { side: SideKey }>(
  out: Bytes,
  records: readonly Item[] | undefined,
  write: (out: Bytes, record: Item) => void,
  cache: FrameCache | undefined,
): void {
  makeRoom(out, 1);
  // An empty list still counts as `LIST` and is read back as an empty list. Only a missing one
  // comes back as undefined.
  writeU8(out, records ? LIST : NO_LIST);
  if (!records) return;
  // The form depends on the record alone, never on the receiver, so bytes cached for one team's
  // frame fit another's.
  writeList(out, records, (record) => {
    // The form in bytes has no code for the neutral side.
    writeShared(out, record, cache, record.side === 'neutral' ? writeWords : write);
  });
}

export function mpWireRoundsRead(source: Bytes): SentFlights {
  return {
    missiles: readRounds(source, readMissile, MISSILE),
    bombs: readRounds(source, readBomb, BOMB)?.map(withSoundFall),
    shells: readRounds(source, readShell, SHELL)?.map(withSoundFall),
  };
}

function readRounds<Item>(source: Bytes, read: (source: Bytes) => Item, members: Members<Item>): Item[] | undefined {
  const form = readU8(source);
  if (form > OTHER) refuse();
  // Reading past the content puts `source` at the next list's form byte. The result is undefined,
  // as for a missing list.
  if (form === OTHER) readBytes(source, readU32(source));
  return form === LIST ? readList(source, () => readRound(source, read, members)) : undefined;
}

function readRound<Item>(source: Bytes, read: (source: Bytes) => Item, members: Members<Item>): Item {
  // Only peeks: `source.at` doesn't move, so the chosen reader starts at this same byte.
  const form = source.view.getUint8(source.at) & 0b11;
  if (form === IN_BYTES) return read(source);
  return form === IN_WORDS ? readWords(source, members) : refuse();
}

/** The shortest fall in seconds: not 0, since drawing a fall divides by its seconds. */
const SHORTEST_FALL = 0.01;

/**
 * Changes the freshly read record in place. A `life` of -0.2 becomes 0, and a `travel` of 0
 * becomes 0.01.
 */
function withSoundFall<Item extends BombRecord | ShellRecord>(thrown: Item): Item {
  thrown.life = Math.max(0, thrown.life);
  thrown.travel = Math.max(SHORTEST_FALL, thrown.travel);
  return thrown;
}
