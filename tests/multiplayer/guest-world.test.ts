import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Entity, getById } from '../../src/match/world/entity';
import { EntityFields } from '../../src/match/world/entity-fields';
import { fieldOf, fieldsOf } from '../../src/match/world/fields';

import type { SentRecord } from '../../src/match/world/records/guest-records';
import { field, match } from '../../src/match/world/state';
import { mpApplySnapshot } from '../../src/multiplayer/guest/apply-frame';
import { following } from '../../src/multiplayer/net';
import { serializeEntity } from '../../src/multiplayer/wire/entity-records';
import { decodeSnapshotFrame } from '../../src/multiplayer/wire/frame';
import { openMeadow } from '../every-order';
import { recordBattle, TYPES } from './great-battle';

function openGuest(): void {
  openMeadow();
  Object.assign(match, { isMultiplayer: true, isHost: false, localSide: 'player2' });
}

/** An entity's record without the values that a guest smooths, and without the waypoints, which only its owner gets. */
function details(record: SentRecord): Partial<SentRecord> {
  const { x, y, facingAngle, turretAngle, turretAngle2, hp, wq, pb, ...others } = record;
  return JSON.parse(JSON.stringify(record.isBuilding ? others : { hp, ...others }));
}

/** What a player sees of a unit or building, or reads in its panel. */
const SHOWN = [
  ...([
    'state',
    'targetId',
    'kills',
    'vetLevel',
    'attack',
    'maxHp',
    'vision',
    'deployed',
    'cargo',
    'salvoLeft',
  ] as const),
  ...([
    'subSurfaced',
    'weaponsHold',
    'torpLoaded',
    'zeusLoaded',
    'samAmmo',
    'cwAmmo',
    'bsMissileAmmo',
    'a2aS',
  ] as const),
  ...(['homeBaseId', 'returningToBase', 'deckSlot', 'deckPhase', 'airOp', 'awacsStation', 'droneIds'] as const),
  ...(['upgradeLevel', 'trainQueue', 'rallyPoint', 'researchKey', 'researchQueue', 'garrisoned'] as const),
];
const shownOf = (one: Entity) => {
  const fields = SHOWN.map((name) => `${name} ${JSON.stringify(fieldOf(one, name))}`);
  return [...fields, `powered ${one.isBuilding && one.powered}`];
};

const frames = recordBattle();
/** What the host's machine shows at the end of the battle. */
const truth = new Map(field.entities.filter(({ dead }) => !dead).map((one) => [one.id, shownOf(one)]));

test('a guest’s units and buildings match the host’s records exactly, for every type', () => {
  openGuest();
  const told = new Map<number, SentRecord>();
  const seen = new Set<Entity['type']>();
  for (const frame of frames) {
    const snapshot = decodeSnapshotFrame(frame)!;
    const { entities, keep, full } = snapshot;
    for (const record of entities) told.set(record.id, record);
    mpApplySnapshot(snapshot);
    const named = [...entities.map(({ id }) => id), ...keep];
    for (const id of named) {
      const { type, dead } = told.get(id)!;
      if (dead) continue;
      seen.add(type);
      assert.deepEqual(details(serializeEntity(getById(id)!)), details(told.get(id)!), type);
    }
    if (full) assert.deepEqual([...field.entityMap.keys()].sort(), named.sort());
    assert.equal(following.mpDesyncStreak, 0);
  }
  assert.deepEqual([...seen].sort(), TYPES.toSorted());
  for (const [id, shown] of truth) assert.deepEqual(shownOf(getById(id)!), shown, getById(id)!.type);
});

const SURE: ReadonlySet<string> = new Set([
  'id',
  'type',
  'x',
  'y',
  'hp',
  'side',
  'state',
  'facingAngle',
  'isBuilding',
  'dead',
]);
const JUNK: readonly unknown[] = [
  '<b>',
  ['<b>', '<b>', '<b>', '<b>', '<b>'],
  [{ x: '<b>' }],
  { x: '<b>', y: 1 },
  // `String()` throws an error for this value.
  { toString: 1 },
  Number.NaN,
  -1,
  0.5,
  1e9,
  true,
  null,
];

test('nonsense in a record breaks no unit or building', () => {
  const records = new Map<string, SentRecord>();
  for (const frame of frames) {
    for (const record of decodeSnapshotFrame(frame)!.entities) {
      const { type, dead } = record;
      const key = `${type} ${dead}`;
      records.set(key, { ...records.get(key), ...record });
    }
  }
  openGuest();
  const rest = new EntityFields() as Entity;
  for (const record of records.values()) {
    for (const junk of JUNK) {
      const told = Object.fromEntries(
        Object.entries(record).map(([name, value]) => [name, SURE.has(name) ? value : junk]),
      );
      const entities = [record, told as SentRecord];
      mpApplySnapshot({ type: 'SNAPSHOT', entities, keep: [], stateHash: junk, slotOil: { player: junk } });
      const { mpSe, ...held } = fieldsOf(getById(record.id)!);
      for (const [name, value] of Object.entries(held)) {
        const was = fieldOf(rest, name);
        const isSound = typeof was === 'number' ? typeof value === 'number' && !Number.isNaN(value) : true;
        assert.ok(isSound && !JSON.stringify(value)?.includes('<b>'), `${record.type} ${name}: ${value}`);
      }
      // A mark is drawn for each level, so a level must be a small whole number.
      for (const level of [held.vetLevel, held.upgradeLevel]) assert.ok(Number.isInteger(level) && level! < 10);
    }
  }
});
