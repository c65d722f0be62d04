/*
 * Writes a projectile as a mark, a length and JSON text, and reads it back through a table that
 * holds one check for each member. The table decides what `readWords` keeps: a bad position or
 * side refuses the whole record, while a bad optional number or phase just becomes undefined.
 */
import { type SideKey, SLOT_SIDES } from '../../match/world/match-setup';
import type { Bomb, Missile } from '../../match/world/records/strikes';
import { isRecord } from '../../match/world/unchecked';
import { ifSound, keyOf, number, oneOf } from '../checks';
import { type Bytes, makeRoom, readBytes, readU32, refuse, writeText, writeU8 } from './bytes';
import { MISSILE_FLAGS, PHASES } from './projectile-bytes';
import type { BombRecord, MissileRecord, ShellRecord, Thrown } from './projectiles';
import { decodeText } from './text';

/*
 * A projectile that has no form in bytes is sent as JSON. That can hold anything, so each known member is checked when
 * it is read, and others are ignored.
 */

/** The first byte of such a record. */
export const IN_WORDS = 3;

export function writeWords(out: Bytes, record: object): void {
  makeRoom(out, 1);
  writeU8(out, IN_WORDS);
  writeText(out, JSON.stringify(record), 4);
}

export function readWords<Item>(source: Bytes, members: Members<Item>): Item {
  // Skips the mark, so `source` must still stand on it. Its low two bits are 3, where a head in
  // bytes has 0.
  source.at++;
  const told: unknown = JSON.parse(decodeText(readBytes(source, readU32(source))));
  if (!isRecord(told)) refuse();
  const record = {} as Item;
  // Goes by the table's names, not the sent ones, so a missing member still reaches its check, as
  // undefined.
  for (const name in members) record[name] = members[name](told[name]);
  return record;
}

/** How each member of a record is read. */
export type Members<Item> = { readonly [Name in keyof Item]-?: (sent: unknown) => Item[Name] };

const needed = (sent: unknown): number => (number(sent) ? sent : refuse());
const wanted = (sent: unknown): number | undefined => ifSound(sent, number, undefined);
/**
 * A missing flag becomes false here, whereas `readMissile` leaves it out.
 */
const isSet = (sent: unknown): boolean => sent === true;

/**
 * In bytes, a side outside `SLOT_SIDES` becomes 0, which `readSide` refuses; here 'neutral'
 * passes.
 */
const isSide = oneOf<SideKey>(...SLOT_SIDES, 'neutral');
const side = (sent: unknown): SideKey => (isSide(sent) ? sent : refuse());

const isPhase = keyOf(PHASES);
const phase = (sent: unknown): Missile['phase'] => (isPhase(sent) ? (sent as Missile['phase']) : undefined);

/**
 * `Object.fromEntries` loses the flags' names, hence the cast.
 */
export const MISSILE = {
  ...{ x: needed, y: needed, vx: needed, vy: needed, angle: needed, side, age: needed, smokeTimer: wanted },
  ...{ speed: wanted, phase, attackerId: wanted, homingTargetId: wanted },
  ...Object.fromEntries(MISSILE_FLAGS.map((name) => [name, isSet])),
} as Members<MissileRecord>;

const THROWN: Members<Pick<Bomb, Thrown>> = {
  ...{ x: needed, y: needed, tx: needed, ty: needed, startX: needed, startY: needed },
  ...{ side, life: needed, travel: needed },
};
export const BOMB: Members<BombRecord> = { ...THROWN, torpedoBomb: isSet, moab: isSet };
export const SHELL: Members<ShellRecord> = {
  ...{ ...THROWN, arcH: needed, isGrenade: isSet, tankShell: isSet, heavyTankShell: isSet },
};
