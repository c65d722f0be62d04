import type { Entity } from '../../match/world/entity';
import { turnBetween } from '../../match/world/geometry';
import type { Point } from '../../match/world/records/geometry';
import type { EntityRecord } from '../../match/world/records/guest-records';
import { BUILDING_MEMBERS } from './building-members';
import { tellDeath } from './death-members';
import { hundredths, tenths } from './forms';
import type { Member } from './members';
import { UNIT_MEMBERS, WRECK_MEMBERS } from './unit-members';

/** The current state of an entity, living or dead, as guests get it. */
export function serializeEntity(entity: Entity): EntityRecord {
  const { id, type, x, y, hp, side, state, facingAngle, isBuilding } = entity;
  const heading = Math.abs(facingAngle) > Math.PI ? turnBetween(0, facingAngle) : facingAngle;
  record = { id, type, x: tenths(x), y: tenths(y), hp, side, state, facingAngle: hundredths(heading), isBuilding };
  if (entity.dead) {
    record.dead = true;
    tellDeath(entity, write);
  }
  if (entity.isBuilding) write(entity, BUILDING_MEMBERS[entity.type]);
  else write(entity, (entity.dead ? WRECK_MEMBERS : UNIT_MEMBERS)[entity.type]);
  return record;
}

/** The record that is being written. */
let record: EntityRecord;

function write<Whole>(whole: Whole, members: readonly Member<Whole>[]): void {
  for (let i = 0; i < members.length; i++) {
    const { name, form, of } = members[i];
    const told = form.tell(of(whole));
    // Lists are copied, since the match goes on changing the originals.
    if (told !== undefined) record[name] = (Array.isArray(told) ? told.slice() : told) as never;
  }
}

// ---------------------------------------------------------------- whether there is news

/**
 * A number that changes whenever guests must be told of a change at once. Changes that a guest makes by itself don't
 * count, or every entity would be sent in every frame. All dead entities have the same number, since they only fall,
 * slide and sink.
 */
export function entityHash(entity: Entity): number {
  if (entity.dead) return DEAD;
  sum[0] = 0;
  addNumber(entity.x * 10);
  addNumber(entity.y * 10);
  addNumber(entity.hp * 100);
  addNumber(entity.facingAngle * 100);
  addText(entity.state);
  if (entity.isBuilding) addNews(entity, BUILDING_MEMBERS[entity.type]);
  else addNews(entity, UNIT_MEMBERS[entity.type]);
  return sum[0];
}

const DEAD = 1;

/** An array, since a plain variable would allocate memory for every large number. */
const sum = new Int32Array(1);

function addNews<Whole>(whole: Whole, members: readonly Member<Whole>[]): void {
  for (let i = 0; i < members.length; i++) {
    const { news, form, of } = members[i];
    if (news === 'atOnce') add(form.tell(of(whole)));
    else if (news === 'clock') addNumber(Math.ceil(of(whole) as number));
  }
}

/** Adds a value, or everything in a list. */
function add(value: unknown): void {
  if (typeof value === 'number') addNumber(value * 100);
  else if (typeof value === 'string') addText(value);
  else if (typeof value === 'boolean') addNumber(value ? 1 : 2);
  else if (Array.isArray(value)) for (let i = 0; i < value.length; i++) add(value[i]);
  else if (value) addPlace(value as Point);
  else addNumber(ABSENT);
}

const ABSENT = 0x5bd1e995;

function addPlace({ x, y }: Point): void {
  addNumber(x);
  addNumber(y);
}

/** A number for each text, in the order in which they first appear. */
const textCodes = new Map<string, number>();

function addText(text: string): void {
  let code = textCodes.get(text);
  if (code === undefined) {
    code = textCodes.size;
    textCodes.set(text, code);
  }
  addNumber(code);
}

/** Spreads every bit over all others, so that two changes hardly ever cancel each other out. */
function addNumber(value: number): void {
  const mixed = Math.imul(sum[0] ^ Math.round(value), 0x9e3779b1);
  sum[0] = mixed ^ (mixed >>> 15);
}
