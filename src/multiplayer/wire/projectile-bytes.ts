import { type SeatKey, type SideKey, SLOT_SIDES } from '../../match/world/match-setup';
import type { Bomb, Missile } from '../../match/world/records/strikes';
import {
  type Bytes,
  finite,
  makeRoom,
  readF64,
  readI16,
  readI32,
  readU8,
  readU16,
  readU32,
  refuse,
  writeF64,
  writeU8,
  writeU16,
  writeU32,
} from './bytes';
import type { BombRecord, MissileRecord, ShellRecord, Thrown } from './projectiles';

/*
 * How projectiles are sent. A record begins with a head: two bits that distinguish this form from JSON, two for the
 * length of each number, and one for each flag. Numbers are rounded to what the picture needs, so that most fit into
 * two bytes.
 */

/** The lowest two bits of a record in this form. */
export const IN_BYTES = 0;

// The codes in the head for the form in which a number is sent.
const ABSENT = 0;
const SHORT = 1;
const LONG = 2;
const DOUBLE = 3;
const FORM_BITS = 0b11;

/**
 * The flags by which guests tell missiles apart. These 26 fill the six bytes of the head: one more needs a longer head,
 * and with it a new `MP_WIRE_VERSION`.
 */
export const MISSILE_FLAGS = [
  'infantryRocket',
  'siloMissile',
  'siloUpgraded',
  'siloNuke',
  'scudMissile',
  'himarsRocket',
  'subMissile',
  'subTorpedo',
  'navalMissile',
  'destroyerMissile',
  'torpedoMissile',
  'fighterMissile',
  'destroyerAA',
  'spiderBlack',
  'interceptor',
  'vlsIntercept',
  'battleshipMissile',
  'zeusMissile',
  'coldLaunch',
  'tacticalMissile',
  'airLaunched',
  'siloSplitter',
  'splitNuke',
  'splitConv',
  'a2aLong',
  'a2aShort',
] as const satisfies readonly (keyof Missile)[] & { length: 26 };

/** No missile of this game coasts or dives, but another host's may. */
export const PHASES: Readonly<Record<NonNullable<Missile['phase']> | 'coast' | 'dive', number>> = {
  rising: 1,
  turning: 2,
  boost: 3,
  cruising: 4,
  cruise: 5,
  coast: 6,
  dive: 7,
  split: 8,
};

/** More bytes than any record takes. */
const MOST_BYTES = 128;

export function writeMissile(out: Bytes, missile: MissileRecord): void {
  makeRoom(out, MOST_BYTES);
  const headAt = out.at;
  out.at += 6;
  let forms = writeNumber(out, missile.x) << 2;
  forms |= writeNumber(out, missile.y) << 4;
  forms |= writeNumber(out, missile.vx, 100) << 6;
  forms |= writeNumber(out, missile.vy, 100) << 8;
  forms |= writeNumber(out, missile.angle, 1000) << 10;
  writeU8(out, 1 + SLOT_SIDES.indexOf(missile.side as SeatKey));
  forms |= writeNumber(out, missile.age, 100) << 12;
  forms |= writeNumber(out, missile.smokeTimer, 100) << 14;
  forms |= writeNumber(out, missile.speed, 100) << 16;
  writeU8(out, missile.phase ? PHASES[missile.phase] : 0);
  forms |= writeNumber(out, missile.attackerId) << 18;
  forms |= writeNumber(out, missile.homingTargetId) << 20;
  let flags = 0;
  for (let i = 0; i < MISSILE_FLAGS.length; i++) if (missile[MISSILE_FLAGS[i]]) flags |= 1 << i;
  out.view.setUint32(headAt, forms | (flags << 22), true);
  out.view.setUint16(headAt + 4, flags >> 10, true);
}

export function readMissile(source: Bytes): MissileRecord {
  const head = readU32(source);
  const moreFlags = readU16(source);
  const missile: MissileRecord = {
    x: readNumber(source, head >> 2),
    y: readNumber(source, head >> 4),
    vx: readNumber(source, head >> 6, 100),
    vy: readNumber(source, head >> 8, 100),
    angle: readNumber(source, head >> 10, 1000),
    side: readSide(source),
    age: readNumber(source, head >> 12, 100),
    smokeTimer: readOptional(source, head >> 14, 100),
    speed: readOptional(source, head >> 16, 100),
    phase: readPhase(source),
    attackerId: readOptional(source, head >> 18),
    homingTargetId: readOptional(source, head >> 20),
  };
  const flags = (head >>> 22) | (moreFlags << 10);
  for (let left = flags; left !== 0; left &= left - 1) missile[MISSILE_FLAGS[31 - Math.clz32(left & -left)]] = true;
  return missile;
}

export function writeBomb(out: Bytes, bomb: BombRecord): void {
  const headAt = out.at;
  const forms = writeThrown(out, bomb);
  writeHead(out, headAt, forms | bitFor(bomb.torpedoBomb, 18) | bitFor(bomb.moab, 19));
}

export function readBomb(source: Bytes): BombRecord {
  const head = readHead(source);
  const bomb = readThrown(source, head) as BombRecord;
  bomb.torpedoBomb = hasFlag(head, 18);
  bomb.moab = hasFlag(head, 19);
  return bomb;
}

export function writeShell(out: Bytes, shell: ShellRecord): void {
  const headAt = out.at;
  const forms = writeThrown(out, shell) | (writeNumber(out, shell.arcH, 100) << 18);
  const flags = bitFor(shell.isGrenade, 20) | bitFor(shell.tankShell, 21) | bitFor(shell.heavyTankShell, 22);
  writeHead(out, headAt, forms | flags);
}

export function readShell(source: Bytes): ShellRecord {
  const head = readHead(source);
  const shell = readThrown(source, head) as ShellRecord;
  shell.arcH = readNumber(source, head >> 18, 100);
  shell.isGrenade = hasFlag(head, 20);
  shell.tankShell = hasFlag(head, 21);
  shell.heavyTankShell = hasFlag(head, 22);
  return shell;
}

/** Leaves room for the head, writes what bombs and shells have in common, and returns the head's bits for that. */
function writeThrown(out: Bytes, thrown: Pick<Bomb, Thrown>): number {
  makeRoom(out, MOST_BYTES);
  out.at += 3;
  let forms = writeNumber(out, thrown.x) << 2;
  forms |= writeNumber(out, thrown.y) << 4;
  forms |= writeNumber(out, thrown.tx) << 6;
  forms |= writeNumber(out, thrown.ty) << 8;
  forms |= writeNumber(out, thrown.startX) << 10;
  forms |= writeNumber(out, thrown.startY) << 12;
  writeU8(out, 1 + SLOT_SIDES.indexOf(thrown.side as SeatKey));
  forms |= writeNumber(out, thrown.life, 100) << 14;
  return forms | (writeNumber(out, thrown.travel, 100) << 16);
}

function readThrown(source: Bytes, head: number): Pick<Bomb, Thrown> {
  return {
    x: readNumber(source, head >> 2),
    y: readNumber(source, head >> 4),
    tx: readNumber(source, head >> 6),
    ty: readNumber(source, head >> 8),
    startX: readNumber(source, head >> 10),
    startY: readNumber(source, head >> 12),
    side: readSide(source),
    life: readNumber(source, head >> 14, 100),
    travel: readNumber(source, head >> 16, 100),
  };
}

function writeHead(out: Bytes, at: number, head: number): void {
  out.view.setUint16(at, head, true);
  out.view.setUint8(at + 2, head >> 16);
}

function readHead(source: Bytes): number {
  return readU16(source) | (readU8(source) << 16);
}

function bitFor(isSet: boolean | undefined, place: number): number {
  return isSet ? 1 << place : 0;
}

function hasFlag(head: number, place: number): boolean {
  return (head & (1 << place)) !== 0;
}

/** Writes a number in the shortest form that fits, and returns that form. */
function writeNumber(out: Bytes, value: number | null | undefined, parts = 1): number {
  if (value === null || value === undefined) return ABSENT;
  const count = Math.round(value * parts);
  if (count === (count << 16) >> 16) {
    writeU16(out, count);
    return SHORT;
  }
  if (count === (count | 0)) {
    writeU32(out, count);
    return LONG;
  }
  writeF64(out, value);
  return DOUBLE;
}

function readNumber(source: Bytes, head: number, parts = 1): number {
  const form = head & FORM_BITS;
  if (form === ABSENT) refuse();
  if (form === DOUBLE) return finite(readF64(source));
  return (form === SHORT ? readI16(source) : readI32(source)) / parts;
}

function readOptional(source: Bytes, head: number, parts = 1): number | undefined {
  return (head & FORM_BITS) === ABSENT ? undefined : readNumber(source, head, parts);
}

function readSide(source: Bytes): SideKey {
  return SLOT_SIDES[readU8(source) - 1] ?? refuse();
}

const PHASE_NAMES = [undefined, ...Object.keys(PHASES)] as Missile['phase'][];

function readPhase(source: Bytes): Missile['phase'] {
  const code = readU8(source);
  return code < PHASE_NAMES.length ? PHASE_NAMES[code] : refuse();
}
