import { BDEF, type BuildingType } from '../../match/world/buildings';
import { SLOT_SIDES } from '../../match/world/match-setup';
import type { EntityRecord, SentRecord } from '../../match/world/records/guest-records';
import { UDEF, type UnitType } from '../../match/world/units';
import {
  type Bytes,
  bytesOf,
  finite,
  makeRoom,
  readBytes,
  readF32,
  readF64,
  readI16,
  readList,
  readU8,
  readU16,
  readU32,
  refuse,
  writeBytes,
  writeF32,
  writeF64,
  writeText,
  writeU8,
  writeU16,
  writeU32,
} from './bytes';
import { MARK, markOf, readSlots, withBytes, writeSlots } from './entity-slots';
import { RECORD } from './record-names';
import { decodeText } from './text';

const UNITS = Object.keys(UDEF) as UnitType[];
const BUILDINGS = Object.keys(BDEF) as BuildingType[];
/** A type is sent as its index in this list, which is the same on every machine of a version. */
const TYPES = [...UNITS, ...BUILDINGS];
const TYPE_CODES = new Map(TYPES.map((type, code) => [type, code]));
const FULL_HP = [...UNITS.map((type) => UDEF[type].hp), ...BUILDINGS.map((type) => BDEF[type].hp)];
const TYPE_BITS = 13;
/** The bits of `MARK` from this one on are sent in the same two bytes as the type, above its `TYPE_BITS`. */
const MARKS_ABOVE_TYPE = 24;

/** Stands for the neutral side. All others are sent as their indexes in `SLOT_SIDES`. */
const NEUTRAL = 254;

const STATES: Readonly<Record<EntityRecord['state'], number>> = {
  idle: 0,
  moving: 1,
  attacking: 2,
  attackground: 3,
  patrol: 4,
  docked: 5,
  garrisoned: 6,
};
const STATE_NAMES = Object.keys(STATES) as EntityRecord['state'][];
const STATE_BITS = 0b111;

// The bits above the state tell how other members are sent.
/** `WHOLE_HP`: hit points are a whole number. `ALL_HP`: they are full, and not sent. Neither bit: a fraction. */
const HP_BITS = 0b11 << 3;
const WHOLE_HP = 1 << 3;
const ALL_HP = 1 << 4;
/** Both coordinates are sent in tenths of a pixel, in two bytes each; beyond `NEAR_PX`, they are sent as floats. */
const NEAR = 1 << 5;
const NEAR_PX = 0xffff / 10;
const SECOND_BYTE = 1 << 6;
const MOST_FORMS = 0x7f;
/** This value of the whole byte means that none of these bits is set, and that there is no state. */
const PLAIN = 0xff;

const COMMA = ','.charCodeAt(0);

/** More bytes than any record has before its JSON. */
const MOST_BYTES = 96;

/** Writes a record. How a member is sent depends on its value, so that every value arrives exactly as it was. */
export function packRecord(out: Bytes, record: EntityRecord): void {
  let marks = 0;
  let json = '';
  for (const name in record) {
    const mark = markOf(record, name);
    if (mark === MARK.json) json += memberText(name, record[name as keyof EntityRecord]);
    marks |= mark;
  }
  marks = withBytes(marks);
  makeRoom(out, MOST_BYTES);
  writeCore(out, record, marks);
  writeSlots(out, record, marks);
  // The comma before the first member is replaced by the opening brace.
  if (marks & MARK.json) writeText(out, `{${json.slice(1)}}`, 2);
}

/** Nearly all values are numbers or `true`, which don't need the slower `JSON.stringify`. */
function memberText(name: string, value: unknown): string {
  if (value === undefined) return '';
  const text = value === true || Number.isFinite(value) ? value : JSON.stringify(value);
  return `,"${RECORD.sent.get(name) ?? name}":${text}`;
}

function writeCore(out: Bytes, record: EntityRecord, marks: number): void {
  const { id, type, x, y, hp, side, state, facingAngle } = record;
  const code = TYPE_CODES.get(type)!;
  const near = x >= 0 && x <= NEAR_PX && y >= 0 && y <= NEAR_PX ? NEAR : 0;
  const hpForm = hp === FULL_HP[code] ? ALL_HP : hp === (hp & 0xffff) ? WHOLE_HP : 0;
  writeU32(out, id);
  writeU16(out, code | ((marks >> MARKS_ABOVE_TYPE) << TYPE_BITS));
  writeU8(out, side === 'neutral' ? NEUTRAL : SLOT_SIDES.indexOf(side));
  writeU8(out, STATES[state] | hpForm | near | (marks & MARK.secondByte ? SECOND_BYTE : 0));
  writeU8(out, marks);
  if (near) {
    writeU16(out, Math.round(x * 10));
    writeU16(out, Math.round(y * 10));
  } else {
    writeF32(out, x);
    writeF32(out, y);
  }
  if (hpForm === WHOLE_HP) writeU16(out, hp);
  if (hpForm === 0) writeF64(out, hp);
  writeU16(out, Math.round(facingAngle * 100));
}

type Members = Record<string, unknown>;

/** Records that still lack their JSON members, and the texts of these, separated by commas. */
interface Unfinished {
  records: EntityRecord[];
  texts: Bytes;
}

/**
 * Reads all records. Their JSON is parsed together at the end: parsing it text by text took longer than all the rest.
 */
export function unpackRecords(source: Bytes): SentRecord[] {
  const unfinished: Unfinished = { records: [], texts: bytesOf(new Uint8Array(4096)) };
  const records = readList(source, () => unpackRecord(source, unfinished));
  const texts = decodeText(unfinished.texts.all.subarray(0, unfinished.texts.at));
  const members: Members[] = JSON.parse(`[${texts}]`);
  if (members.length !== unfinished.records.length) refuse();
  for (let i = 0; i < members.length; i++) addMembers(unfinished.records[i] as object as Members, members[i]);
  return records;
}

function unpackRecord(source: Bytes, unfinished: Unfinished): EntityRecord {
  const id = readU32(source);
  const typeWord = readU16(source);
  const sideCode = readU8(source);
  const formByte = readU8(source);
  const form = formByte === PLAIN ? STATE_BITS : formByte;
  const flags = readU8(source);
  const code = typeWord & ((1 << TYPE_BITS) - 1);
  const type = TYPES[code];
  const side = sideCode === NEUTRAL ? 'neutral' : SLOT_SIDES[sideCode];
  const isBuilding = (flags & MARK.isBuilding) !== 0;
  if (!type || !side || isBuilding !== code >= UNITS.length) refuse();
  if (form > MOST_FORMS || (form & HP_BITS) === HP_BITS) refuse();

  const isNear = (form & NEAR) !== 0;
  const record: EntityRecord = {
    id,
    type,
    x: readPx(source, isNear),
    y: readPx(source, isNear),
    hp: form & ALL_HP ? FULL_HP[code] : form & WHOLE_HP ? readU16(source) : finite(readF64(source)),
    side,
    // Some hosts send no state for buildings.
    state: STATE_NAMES[form & STATE_BITS] ?? 'idle',
    facingAngle: readI16(source) / 100,
    isBuilding,
    dead: flags & MARK.dead ? true : undefined,
  };
  const marks = flags | ((typeWord >> TYPE_BITS) << MARKS_ABOVE_TYPE) | (form & SECOND_BYTE ? MARK.secondByte : 0);
  readSlots(source, record, marks);
  if (flags & MARK.json) {
    const text = readBytes(source, readU16(source));
    makeRoom(unfinished.texts, 1 + text.length);
    if (unfinished.texts.at > 0) writeU8(unfinished.texts, COMMA);
    writeBytes(unfinished.texts, text);
    unfinished.records.push(record);
  }
  return record;
}

/**
 * No map is this large, so places farther out are refused. At huge numbers, adding 1 changes nothing, and a loop over
 * tiles would never end.
 */
const FARTHEST_PX = 1 << 16;

function readPx(source: Bytes, isNear: boolean): number {
  if (isNear) return readU16(source) / 10;
  const px = readF32(source);
  return Math.abs(px) <= FARTHEST_PX ? Math.round(px * 10) / 10 : refuse();
}

/** Adds the JSON members, except those that were already read from the bytes. */
function addMembers(record: Members, members: Readonly<Members>): void {
  for (const sent in members) {
    const name = RECORD.own.get(sent) ?? sent;
    if (!(name in record)) record[name] = members[sent];
  }
}
