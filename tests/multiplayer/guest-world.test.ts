import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carryOut, type Order } from '../../src/match/order';
import { stepHeadlessMatch } from '../../src/match/step';
import { BDEF, type BuildingType } from '../../src/match/world/buildings';
import { type Entity, getById } from '../../src/match/world/entity';
import { EntityFields } from '../../src/match/world/entity-fields';
import { SLOT_SIDES } from '../../src/match/world/match-setup';
import type { SentRecord } from '../../src/match/world/records/guest-records';
import { cheats, field, match } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { mpApplySnapshot } from '../../src/multiplayer/guest/apply-frame';
import { mpHostSnapshotTick, mpSendSnapshot } from '../../src/multiplayer/host/pacing';
import { following } from '../../src/multiplayer/net';
import { serializeEntity } from '../../src/multiplayer/wire/entity-records';
import { decodeSnapshotFrame } from '../../src/multiplayer/wire/frame';
import { targetSeats } from '../../src/relay/frames';
import { hostMatch, sent } from '../../tools/online/headless-host';
import { make, openMeadow, orderTo, trialsFor } from '../every-order';

const TYPES = [...Object.keys(UDEF), ...Object.keys(BDEF)] as (UnitType | BuildingType)[];
const STEPS = 900;
const GUEST = 1 << SLOT_SIDES.indexOf('player2');

/** What hardly comes about in so short a time. */
const BUSY: { readonly [Type in UnitType | BuildingType]?: Partial<Entity> } = {
  INFANTRY: { knockdown: 2, knockSide: -1 },
  MEDIC: { beingRepaired: 0 },
  HIMARS: { salvoLeft: 3 },
  PRISM_TANK: { prismCharging: true, prismCharge: 0.5 },
  THUNDERHAWK: { cargo: [7], cargoType: 'vehicle' },
  AIRCRAFT_CARRIER: { trainQueue: ['FIGHTER', 'RAPIER'], trainTimer: 3, airOp: { x: 9, y: 8 } },
  DREADNOUGHT: { cwAng: [1, 2], cwFire: [0, 0.1], cwLen: [0, 90] },
  DRONE_CARRIER: { dronesStored: 2 },
  AWACS: { awacsStation: { x: 9, y: 8 }, awacsResume: true },
  MISSILE_SHIELD: { interceptCooldown: 3 },
  BUNKER: { garrisoned: [7] },
};

/** Everything there is fights and does whatever it can be told to, before the eyes of a guest who sees it all. */
function recordBattle(): Uint8Array[] {
  openMeadow();
  hostMatch();
  match.mpAllowCheats = true;
  cheats.revealSides.add('player2');
  for (const [action, trial] of Object.entries(trialsFor('player2'))) {
    const one = make(trial[0], 'player2');
    trial[5]?.(one);
    carryOut(orderTo(one, action as Order['action'], trial), 'player2');
  }
  for (const [i, type] of TYPES.entries()) {
    make(type, 'player2', BUSY[type]);
    if (i % 2 === 0) make(type, 'enemy');
  }
  mpSendSnapshot();
  for (let step = 0; step < STEPS; step++) {
    stepHeadlessMatch();
    mpHostSnapshotTick(1 / 60);
  }
  return sent.splice(0).filter((frame) => targetSeats(frame) & GUEST);
}

function openGuest(): void {
  openMeadow();
  Object.assign(match, { isMultiplayer: true, isHost: false, localSide: 'player2' });
}

/** What is told of an entity, without what a guest lets glide, and its legs, which only their owner holds. */
function details(record: SentRecord): Partial<SentRecord> {
  const { x, y, facingAngle, turretAngle, turretAngle2, hp, wq, pb, ...others } = record;
  return JSON.parse(JSON.stringify(record.isBuilding ? others : { hp, ...others }));
}

const frames = recordBattle();

test('a guest holds just what it was told of everything there is', () => {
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
  assert.deepEqual([...seen].sort(), TYPES.sort());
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
  // It can't even be printed.
  { toString: 1 },
  Number.NaN,
  -1,
  0.5,
  1e9,
  true,
  null,
];

test('whatever else a record holds, an entity stays sound', () => {
  const records = new Map<string, SentRecord>();
  for (const frame of frames) {
    for (const record of decodeSnapshotFrame(frame)!.entities) {
      const { type, dead } = record;
      const key = `${type} ${dead}`;
      records.set(key, { ...records.get(key), ...record });
    }
  }
  openGuest();
  const rest = new EntityFields();
  for (const record of records.values()) {
    for (const junk of JUNK) {
      const told = Object.fromEntries(
        Object.entries(record).map(([name, value]) => [name, SURE.has(name) ? value : junk]),
      );
      const entities = [record, told as SentRecord];
      mpApplySnapshot({ type: 'SNAPSHOT', entities, keep: [], stateHash: junk, slotOil: { player: junk } });
      const { mpSe, ...held } = getById(record.id)!;
      for (const [name, value] of Object.entries(held)) {
        const was = rest[name as keyof EntityFields];
        const isSound = typeof was === 'number' ? typeof value === 'number' && !Number.isNaN(value) : true;
        assert.ok(isSound && !JSON.stringify(value)?.includes('<b>'), `${record.type} ${name}: ${value}`);
      }
      // The picture has a mark for each.
      for (const level of [held.vetLevel, held.upgradeLevel]) assert.ok(Number.isInteger(level) && level < 10);
    }
  }
});
