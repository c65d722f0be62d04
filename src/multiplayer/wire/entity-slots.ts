import type { EntityRecord } from '../../match/world/records/guest-records';
import {
  type Bytes,
  finite,
  readF64,
  readI8,
  readI16,
  readU8,
  readU16,
  readU32,
  refuse,
  writeF64,
  writeU8,
  writeU16,
  writeU32,
} from './bytes';

/*
 * Members that many records have are sent in bytes of their own, all others as JSON. The code handles them one by one:
 * it runs for every entity of every snapshot, and with a table it took twice as long.
 */

/**
 * One bit for each member that a record has, in four bytes. The lowest byte is sent with every record, and the highest
 * together with the type. The two in between are optional: each is sent only if one of its bits is set.
 */
export const MARK = {
  dead: 1 << 0,
  isBuilding: 1 << 1,
  /** Members without bytes of their own, and values that such bytes can't hold exactly. */
  json: 1 << 2,
  /** Speeds. Only some hosts send them, and guests skip them. */
  vx: 1 << 3,
  vy: 1 << 4,
  ammo: 1 << 5,
  targetId: 1 << 6,
  /** The first optional byte is sent. */
  firstByte: 1 << 7,

  kills: 1 << 8,
  vetLevel: 1 << 9,
  mh: 1 << 10,
  noHomeBase: 1 << 11,
  homeBaseId: 1 << 12,
  noDeckSlot: 1 << 13,
  deckSlot: 1 << 14,
  salvo: 1 << 15,

  ammoReloadTimer: 1 << 16,
  interceptCooldown: 1 << 17,
  attackTimer2: 1 << 18,
  targetId2: 1 << 19,
  icNet: 1 << 20,
  dta: 1 << 21,
  dtr: 1 << 22,
  /** The second optional byte is sent. This bit itself is sent with the state. */
  secondByte: 1 << 23,

  turretAngle: 1 << 24,
  turretAngle2: 1 << 25,
  cw: 1 << 26,
};

/** Adds `firstByte` and `secondByte` if the optional bytes have to be sent. */
export function withBytes(marks: number): number {
  return marks | (marks & 0xff00 ? MARK.firstByte : 0) | (marks & 0xff0000 ? MARK.secondByte : 0);
}

/** The mark for a member; 0 if it needs none. */
export function markOf(record: EntityRecord, member: string): number {
  switch (member) {
    case 'id':
    case 'type':
    case 'x':
    case 'y':
    case 'hp':
    case 'side':
    case 'state':
    case 'facingAngle':
      return 0;
    case 'isBuilding':
      return record.isBuilding ? MARK.isBuilding : 0;
    case 'dead':
      return record.dead ? MARK.dead : 0;
    case 'ammo':
      return isWhole(record.ammo, 0, 0xffff) ? MARK.ammo : MARK.json;
    case 'targetId':
      return isWhole(record.targetId, 0, 0xffffffff) ? MARK.targetId : MARK.json;
    case 'kills':
      return isWhole(record.kills, 0, 0xffff) ? MARK.kills : MARK.json;
    case 'vetLevel':
      return isWhole(record.vetLevel, 0, 0xff) ? MARK.vetLevel : MARK.json;
    case 'mh':
      return Number.isFinite(record.mh) ? MARK.mh : MARK.json;
    case 'homeBaseId':
      if (record.homeBaseId === null) return MARK.noHomeBase;
      return isWhole(record.homeBaseId, 0, 0xffffffff) ? MARK.homeBaseId : MARK.json;
    case 'deckSlot':
      if (record.deckSlot === null) return MARK.noDeckSlot;
      return isWhole(record.deckSlot, -0x80, 0x7f) ? MARK.deckSlot : MARK.json;
    case 'salvoLeft':
    case 'salvoReloading':
    case 'salvoReloadPct':
      return isWhole(record.salvoLeft, 0, 0xff) && isWhole(record.salvoReloadPct, 0, 100, 100) ? MARK.salvo : MARK.json;
    case 'turretAngle':
      return isWhole(record.turretAngle, -0x8000, 0x7fff, 100) ? MARK.turretAngle : MARK.json;
    case 'turretAngle2':
      return isWhole(record.turretAngle2, -0x8000, 0x7fff, 100) ? MARK.turretAngle2 : MARK.json;
    case 'cw':
      return MARK.cw;
    case 'ammoReloadTimer':
      return isWhole(record.ammoReloadTimer, 0, 0xffff, 100) ? MARK.ammoReloadTimer : MARK.json;
    case 'interceptCooldown':
      return isWhole(record.interceptCooldown, 0, 0xffff, 100) ? MARK.interceptCooldown : MARK.json;
    case 'attackTimer2':
      return isWhole(record.attackTimer2, 0, 0xffff, 100) ? MARK.attackTimer2 : MARK.json;
    case 'targetId2':
      return isWhole(record.targetId2, 0, 0xffffffff) ? MARK.targetId2 : MARK.json;
    case 'icNet':
      return isWhole(record.icNet, 0, 0xff) ? MARK.icNet : MARK.json;
    case 'dta':
      return isWhole(record.dta, 0, 0xff) ? MARK.dta : MARK.json;
    case 'dtr':
      return isWhole(record.dtr, 0, 0xffff, 10) ? MARK.dtr : MARK.json;
    default:
      return MARK.json;
  }
}

/** Whether `value * parts` is a whole number from `min` to `max`. */
function isWhole(value: number | undefined, min: number, max: number, parts = 1): boolean {
  if (value === undefined) return false;
  const count = Math.round(value * parts);
  return count >= min && count <= max && count / parts === value;
}

/** This bit is set in the byte with a salvo's reload progress while the reload runs. */
const RELOADING = 0x80;

export function writeSlots(out: Bytes, record: EntityRecord, marks: number): void {
  if (marks & MARK.ammo) writeU16(out, record.ammo!);
  if (marks & MARK.targetId) writeU32(out, record.targetId!);
  if (marks & MARK.firstByte) writeFirst(out, record, marks);
  if (marks & MARK.turretAngle) writeU16(out, Math.round(record.turretAngle! * 100));
  if (marks & MARK.turretAngle2) writeU16(out, Math.round(record.turretAngle2! * 100));
  if (marks & MARK.cw) writeGuns(out, record.cw!);
  if (marks & MARK.secondByte) writeSecond(out, record, marks);
}

function writeFirst(out: Bytes, record: EntityRecord, marks: number): void {
  writeU8(out, marks >> 8);
  if (marks & MARK.kills) writeU16(out, record.kills!);
  if (marks & MARK.vetLevel) writeU8(out, record.vetLevel!);
  if (marks & MARK.mh) writeF64(out, record.mh!);
  if (marks & MARK.homeBaseId) writeU32(out, record.homeBaseId!);
  if (marks & MARK.deckSlot) writeU8(out, record.deckSlot!);
  if (marks & MARK.salvo) {
    writeU8(out, record.salvoLeft!);
    writeU8(out, Math.round(record.salvoReloadPct! * 100) | (record.salvoReloading ? RELOADING : 0));
  }
}

function writeSecond(out: Bytes, record: EntityRecord, marks: number): void {
  writeU8(out, (marks & ~MARK.secondByte) >> 16);
  if (marks & MARK.ammoReloadTimer) writeU16(out, Math.round(record.ammoReloadTimer! * 100));
  if (marks & MARK.interceptCooldown) writeU16(out, Math.round(record.interceptCooldown! * 100));
  if (marks & MARK.attackTimer2) writeU16(out, Math.round(record.attackTimer2! * 100));
  if (marks & MARK.targetId2) writeU32(out, record.targetId2!);
  if (marks & MARK.icNet) writeU8(out, record.icNet!);
  if (marks & MARK.dta) writeU8(out, record.dta!);
  if (marks & MARK.dtr) writeU16(out, Math.round(record.dtr! * 10));
}

function writeGuns(out: Bytes, [aim0, aim1, firing, reach0, reach1]: NonNullable<EntityRecord['cw']>): void {
  writeU16(out, aim0);
  writeU16(out, aim1);
  writeU8(out, firing);
  writeU16(out, reach0);
  writeU16(out, reach1);
}

/** Reads the marked members into a record. The two optional bytes of marks are read here, too. */
export function readSlots(source: Bytes, record: EntityRecord, marks: number): void {
  if (marks & MARK.vx) readI16(source);
  if (marks & MARK.vy) readI16(source);
  if (marks & MARK.ammo) record.ammo = readU16(source);
  if (marks & MARK.targetId) record.targetId = readU32(source);
  if (marks & MARK.firstByte) readFirst(source, record, readU8(source) << 8);
  if (marks & MARK.turretAngle) record.turretAngle = readI16(source) / 100;
  if (marks & MARK.turretAngle2) record.turretAngle2 = readI16(source) / 100;
  if (marks & MARK.cw) record.cw = readGuns(source);
  if (marks & MARK.secondByte) readSecond(source, record, readU8(source) << 16);
}

function readFirst(source: Bytes, record: EntityRecord, marks: number): void {
  if (marks & MARK.kills) record.kills = readU16(source);
  if (marks & MARK.vetLevel) record.vetLevel = readU8(source);
  if (marks & MARK.mh) record.mh = finite(readF64(source));
  if (marks & MARK.noHomeBase) record.homeBaseId = null;
  if (marks & MARK.homeBaseId) record.homeBaseId = readU32(source);
  if (marks & MARK.noDeckSlot) record.deckSlot = null;
  if (marks & MARK.deckSlot) record.deckSlot = readI8(source);
  if (marks & MARK.salvo) {
    record.salvoLeft = readU8(source);
    const reload = readU8(source);
    record.salvoReloading = reload >= RELOADING;
    record.salvoReloadPct = (reload % RELOADING) / 100;
  }
}

function readSecond(source: Bytes, record: EntityRecord, marks: number): void {
  if (marks & MARK.secondByte) refuse();
  if (marks & MARK.ammoReloadTimer) record.ammoReloadTimer = readU16(source) / 100;
  if (marks & MARK.interceptCooldown) record.interceptCooldown = readU16(source) / 100;
  if (marks & MARK.attackTimer2) record.attackTimer2 = readU16(source) / 100;
  if (marks & MARK.targetId2) record.targetId2 = readU32(source);
  if (marks & MARK.icNet) record.icNet = readU8(source);
  if (marks & MARK.dta) record.dta = readU8(source);
  if (marks & MARK.dtr) record.dtr = readU16(source) / 10;
}

function readGuns(source: Bytes): NonNullable<EntityRecord['cw']> {
  return [readI16(source), readI16(source), readU8(source), readU16(source), readU16(source)];
}
