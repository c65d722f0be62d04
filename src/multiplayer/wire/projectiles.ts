import { type SideKey, SLOT_SIDES } from '../../match/world/match-setup';
import type { Bomb, Missile, Shell } from '../../match/world/records/strikes';
import {
  type Bytes,
  makeRoom,
  readI16,
  readI32,
  readList,
  readU8,
  readU16,
  readU32,
  refuse,
  writeList,
  writeU8,
  writeU16,
  writeU32,
} from './bytes';
import { type FrameCache, writeShared } from './shared-tick';
import type { SentFlights, Snapshot } from './snapshot';

/** The kinds of missiles that guests tell apart. Only those that a missile is are sent. */
const MISSILE_FLAGS = [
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
] as const satisfies readonly (keyof Missile)[];

/** A missile as guests see it. A tactical one tells whose it is and what it is after. */
export type MissileRecord = Pick<
  Missile,
  'x' | 'y' | 'vx' | 'vy' | 'angle' | 'side' | 'age' | 'smokeTimer' | 'speed' | 'phase'
> &
  Partial<Pick<Missile, (typeof MISSILE_FLAGS)[number] | 'attackerId' | 'homingTargetId'>>;

type Thrown = 'x' | 'y' | 'tx' | 'ty' | 'startX' | 'startY' | 'side' | 'life' | 'travel';
export type BombRecord = Pick<Bomb, Thrown | 'torpedoBomb' | 'moab'>;
export type ShellRecord = Pick<Shell, Thrown | 'arcH' | 'isGrenade' | 'tankShell' | 'heavyTankShell'>;

export function missileRecord(missile: Missile): MissileRecord {
  const { x, y, vx, vy, angle, side, age, smokeTimer, speed, phase } = missile;
  const record: MissileRecord = { x, y, vx, vy, angle, side, age, smokeTimer, speed, phase };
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

const NO_LIST = 0;
const LIST = 1;

/** Writes everything in flight. */
export function mpWireRoundsSection(out: Bytes, { missiles, bombs, shells }: Snapshot, cache?: FrameCache): void {
  writeRounds(out, missiles, writeMissile, cache);
  writeRounds(out, bombs, writeBomb, cache);
  writeRounds(out, shells, writeShell, cache);
}

function writeRounds<Item extends object>(
  out: Bytes,
  records: readonly Item[] | undefined,
  write: (out: Bytes, record: Item) => void,
  cache: FrameCache | undefined,
): void {
  makeRoom(out, 1);
  writeU8(out, records ? LIST : NO_LIST);
  if (records) writeList(out, records, (record) => writeShared(out, record, cache, write));
}

export function mpWireRoundsRead(source: Bytes): SentFlights {
  return {
    missiles: readRounds(source, readMissile),
    bombs: readRounds(source, readBomb),
    shells: readRounds(source, readShell),
  };
}

function readRounds<Item>(source: Bytes, read: (source: Bytes) => Item): Item[] | undefined {
  const form = readU8(source);
  if (form > LIST) refuse();
  return form === LIST ? readList(source, read) : undefined;
}

/*
 * The bytes of a record begin with a head of bits. Two for each number say how it follows; one for each flag is the
 * flag itself. Numbers are sent to as many parts of one as the picture needs, so that most fit into two bytes.
 */
const ABSENT = 0;
const SHORT = 1;
const LONG = 2;
const FORM_BITS = 3;

/** More than any record takes. */
const MOST_BYTES = 64;
const SIDES: readonly SideKey[] = [...SLOT_SIDES, 'neutral'];
const PHASES: readonly Missile['phase'][] = ['rising', 'turning', 'boost', 'cruising', 'cruise', 'split'];

function writeMissile(out: Bytes, missile: MissileRecord): void {
  makeRoom(out, MOST_BYTES);
  const headAt = out.at;
  out.at += 6;
  let forms = writeNumber(out, missile.x) << 2;
  forms |= writeNumber(out, missile.y) << 4;
  forms |= writeNumber(out, missile.vx, 100) << 6;
  forms |= writeNumber(out, missile.vy, 100) << 8;
  forms |= writeNumber(out, missile.angle, 1000) << 10;
  writeU8(out, 1 + SIDES.indexOf(missile.side));
  forms |= writeNumber(out, missile.age, 100) << 12;
  forms |= writeNumber(out, missile.smokeTimer, 100) << 14;
  forms |= writeNumber(out, missile.speed, 100) << 16;
  writeU8(out, 1 + PHASES.indexOf(missile.phase));
  forms |= writeNumber(out, missile.attackerId) << 18;
  forms |= writeNumber(out, missile.homingTargetId) << 20;
  let flags = 0;
  for (let i = 0; i < MISSILE_FLAGS.length; i++) if (missile[MISSILE_FLAGS[i]]) flags |= 1 << i;
  out.view.setUint32(headAt, forms | (flags << 22), true);
  out.view.setUint16(headAt + 4, flags >> 10, true);
}

function readMissile(source: Bytes): MissileRecord {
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
    phase: PHASES[readU8(source) - 1],
    attackerId: readOptional(source, head >> 18),
    homingTargetId: readOptional(source, head >> 20),
  };
  const flags = (head >>> 22) | (moreFlags << 10);
  for (let left = flags; left !== 0; left &= left - 1) missile[MISSILE_FLAGS[31 - Math.clz32(left & -left)]] = true;
  return missile;
}

function writeBomb(out: Bytes, bomb: BombRecord): void {
  const headAt = out.at;
  const forms = writeThrown(out, bomb);
  writeHead(out, headAt, forms | flag(bomb.torpedoBomb, 18) | flag(bomb.moab, 19));
}

function readBomb(source: Bytes): BombRecord {
  const head = readHead(source);
  const bomb = readThrown(source, head) as BombRecord;
  bomb.torpedoBomb = hasFlag(head, 18);
  bomb.moab = hasFlag(head, 19);
  return bomb;
}

function writeShell(out: Bytes, shell: ShellRecord): void {
  const headAt = out.at;
  const forms = writeThrown(out, shell) | (writeNumber(out, shell.arcH, 100) << 18);
  const flags = flag(shell.isGrenade, 20) | flag(shell.tankShell, 21) | flag(shell.heavyTankShell, 22);
  writeHead(out, headAt, forms | flags);
}

function readShell(source: Bytes): ShellRecord {
  const head = readHead(source);
  const shell = readThrown(source, head) as ShellRecord;
  shell.arcH = readNumber(source, head >> 18, 100);
  shell.isGrenade = hasFlag(head, 20);
  shell.tankShell = hasFlag(head, 21);
  shell.heavyTankShell = hasFlag(head, 22);
  return shell;
}

/** Leaves room for the head, and gives the part of it that bombs and shells have in common. */
function writeThrown(out: Bytes, thrown: Pick<Bomb, Thrown>): number {
  makeRoom(out, MOST_BYTES);
  out.at += 3;
  let forms = writeNumber(out, thrown.x) << 2;
  forms |= writeNumber(out, thrown.y) << 4;
  forms |= writeNumber(out, thrown.tx) << 6;
  forms |= writeNumber(out, thrown.ty) << 8;
  forms |= writeNumber(out, thrown.startX) << 10;
  forms |= writeNumber(out, thrown.startY) << 12;
  writeU8(out, 1 + SIDES.indexOf(thrown.side));
  forms |= writeNumber(out, thrown.life, 100) << 14;
  return forms | (writeNumber(out, thrown.travel, 100) << 16);
}

/** Who draws a fall divides by its seconds. */
const SHORTEST_FALL = 0.01;

function readThrown(source: Bytes, head: number): Pick<Bomb, Thrown> {
  return {
    x: readNumber(source, head >> 2),
    y: readNumber(source, head >> 4),
    tx: readNumber(source, head >> 6),
    ty: readNumber(source, head >> 8),
    startX: readNumber(source, head >> 10),
    startY: readNumber(source, head >> 12),
    side: readSide(source),
    life: Math.max(0, readNumber(source, head >> 14, 100)),
    travel: Math.max(SHORTEST_FALL, readNumber(source, head >> 16, 100)),
  };
}

function writeHead(out: Bytes, at: number, head: number): void {
  out.view.setUint16(at, head, true);
  out.view.setUint8(at + 2, head >> 16);
}

function readHead(source: Bytes): number {
  return readU16(source) | (readU8(source) << 16);
}

function flag(isSet: boolean | undefined, place: number): number {
  return isSet ? 1 << place : 0;
}

function hasFlag(head: number, place: number): boolean {
  return (head & (1 << place)) !== 0;
}

/** Gives the number's form. */
function writeNumber(out: Bytes, value: number | null | undefined, parts = 1): number {
  if (value === null || value === undefined) return ABSENT;
  const count = Math.round(value * parts);
  if (count === (count << 16) >> 16) {
    writeU16(out, count);
    return SHORT;
  }
  writeU32(out, count);
  return LONG;
}

function readNumber(source: Bytes, head: number, parts = 1): number {
  const form = head & FORM_BITS;
  if (form !== SHORT && form !== LONG) refuse();
  return (form === SHORT ? readI16(source) : readI32(source)) / parts;
}

function readOptional(source: Bytes, head: number, parts = 1): number | undefined {
  return (head & FORM_BITS) === ABSENT ? undefined : readNumber(source, head, parts);
}

function readSide(source: Bytes): SideKey {
  return SIDES[readU8(source) - 1] ?? refuse();
}
