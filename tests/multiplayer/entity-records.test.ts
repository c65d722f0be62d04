import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isDeepStrictEqual } from 'node:util';
import { startHeadlessMatch } from '../../src/match/start';
import { stepHeadlessMatch } from '../../src/match/step';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Entity, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { type Fields, give } from '../../src/match/world/fields';
import { type SideKey, T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import type { EntityRecord } from '../../src/match/world/records/guest-records';
import { field, ground, match } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { entityHash, serializeEntity } from '../../src/multiplayer/wire/entity-records';
import { decodeSnapshotFrame, encodeSnapshotFrame } from '../../src/multiplayer/wire/frame';
import { emptyWorld } from '../world/fixture';

const unit = (type: UnitType, state: Fields = {}) => give(makeUnit(type, 900, 900, 'player'), state);
const building = (type: BuildingType, state: Fields = {}) =>
  give(makeBuilding(type, 20, 20, 'player'), { powered: true, ...state });

/** An entity's record without the members that every record has. */
function details(entity: Entity): Partial<EntityRecord> {
  const { id, type, x, y, hp, side, state, facingAngle, isBuilding, ...others } = serializeEntity(entity);
  return others;
}

test('a record has the fields of its type, and others only while they are in use', () => {
  emptyWorld();
  const turretAngle = 1.57;
  const fall = { mode: 'breakup' } as NonNullable<Fields['airDeath']>;
  const noWay = { cf: 0, cvx: 0, cvy: 0, cs: 0, cbank: 0, ct: 0 };
  const jet = { turretAngle, ammo: 12, homeBaseId: null, deckSlot: null };
  const cases: [Entity, Partial<EntityRecord>][] = [
    [unit('INFANTRY'), { turretAngle }],
    [unit('INFANTRY', { knockdown: 1.234, knockSide: -1 }), { turretAngle, kd: 1.2, ks: -1 }],
    [unit('INFANTRY', { knockdown: 1, dead: true, corpseVX: 7.77 }), { turretAngle, dead: true, dvx: 7.8 }],
    [unit('HIMARS'), { turretAngle, salvoLeft: 0, salvoReloading: false, salvoReloadPct: 1 }],
    [
      unit('HIMARS', { attackTimer: 1 / UDEF.HIMARS.attackRate }),
      { turretAngle, salvoLeft: 0, salvoReloading: true, salvoReloadPct: 0 },
    ],
    [unit('FIGHTER'), { ...jet, fu: 100 }],
    [unit('FIGHTER', { dead: true, airDeath: fall }), { ...jet, dead: true, cm: 'breakup', ...noWay }],
    [unit('FIGHTER', { dead: true, airDeath: fall, deadTimer: 0.5 }), { ...jet, dead: true }],
    [building('POWER_PLANT'), {}],
    [building('BUNKER'), { garrisoned: [] }],
    [building('MISSILE_LAUNCHER', { attackTimer: 0.2 }), { attackTimer: 1 }],
    [building('TACTICAL_LAUNCHER'), { ammo: 0, ammoQueue: 0, sq: null, ta: 1, attackTimer: 0 }],
  ];
  for (const [entity, expected] of cases) assert.deepEqual(details(entity), expected, entity.type);
});

test('guests are told at once of visible changes, but not of those that they can work out themselves', () => {
  emptyWorld();
  const isNews = (entity: Entity, change: Fields) => {
    const before = entityHash(entity);
    give(entity, change);
    return entityHash(entity) !== before;
  };
  const tank = unit('TANK');
  const factory = building('VEHICLE_FACTORY', { trainQueue: ['TANK'], trainTimer: 3.1 });
  const boat = unit('SUBMARINE');
  assert.ok(isNews(tank, { facingAngle: 1 }));
  assert.ok(isNews(tank, { hp: tank.hp - 0.5 }));
  assert.ok(isNews(boat, { subDiveProgress: 0.9 }));
  assert.ok(isNews(factory, { trainQueue: ['TANK', 'TANK'] }));
  assert.ok(isNews(factory, { trainTimer: 4.1 }));
  assert.ok(isNews(tank, { dead: true }));
  assert.ok(!isNews(factory, { trainTimer: 4.9 }));
  assert.ok(!isNews(tank, { x: 950, corpseVX: 3, deadTimer: 1 }));
});

/** Starts a match on a map with a lake in the north and a meadow in the south. */
function startMatch(seed = 5): void {
  startHeadlessMatch({ seed, seats: [{ type: 'human' }] });
  match.sandboxMode = true;
  ground.tileMap!.fill(T_GRASS).fill(T_WATER, 0, (ground.MAP_W * ground.MAP_H) / 2);
}

/** One unit of each type, at least `tiles` to the east of the middle (west if negative); ships are on the lake. */
function placeArmy(side: SideKey, tiles: number): Unit[] {
  return (Object.keys(UDEF) as UnitType[]).map((type, i) => {
    const x = ground.WORLD_W / 2 + tiles * (1 + (i % 8) / 2) * TILE;
    const y = ground.WORLD_H * (UDEF[type].moveType === 'sea' ? 0.25 : 0.75) + (Math.floor(i / 8) - 3) * 3 * TILE;
    return makeUnit(type, x, y, side);
  });
}

function play(seconds: number): void {
  for (let i = 0; i < 60 * seconds; i++) stepHeadlessMatch();
}

test('the records that a guest reads during a battle match the units on the host', () => {
  const deaths = new Set<string | undefined>();
  const hasSeenAll = () => ['spin', 'sink', 'explosion'].every((kind) => deaths.has(kind));
  // How an aircraft comes down is random, so one battle may not show everything.
  for (let second = 0; second < 20 || (second < 200 && !hasSeenAll()); second++) {
    if (second % 20 === 0) {
      startMatch(5 + second);
      placeArmy('player', -4);
      placeArmy('player2', 4);
    }
    play(1);
    const entities = field.entities.map(serializeEntity);
    const frame = encodeSnapshotFrame({ type: 'SNAPSHOT', ht: 0, slotOil: {}, gameTime: 0, timeScale: 1, entities });
    assert.deepEqual(plain(decodeSnapshotFrame(frame)?.entities), plain(entities));
    for (const [i, record] of entities.entries()) {
      assertTold(record, field.entities[i]);
      deaths.add(record.cm).add(record.sm).add(record.dk);
    }
  }
  assert.ok(hasSeenAll(), [...deaths].join());
});

/** A copy as JSON would keep it, without undefined fields. */
const plain = (value: unknown) => JSON.parse(JSON.stringify(value));

/** Compares every member of the record with the entity's field of the same name, if there is one. */
function assertTold(record: EntityRecord, entity: Entity): void {
  for (const name in record) {
    const told = record[name as keyof EntityRecord];
    const actual = entity[name as keyof Entity];
    if (actual === undefined || name === 'facingAngle') continue;
    const isSame = typeof told === 'number' ? Math.abs(told - Number(actual)) < 0.051 : isDeepStrictEqual(told, actual);
    assert.ok(isSame, `${entity.type}'s ${name}: ${told}, not ${actual}`);
  }
}

test('a unit that stands still is not sent again', () => {
  startMatch();
  // Leaves out the types that are never still: jets, animals, civilians and Drone Carriers.
  const army = placeArmy('player', 8).filter(({ type }) => {
    const { fixedWing, critter, civilian, maxDrones } = UDEF[type];
    return !fixedWing && !critter && !civilian && !maxDrones;
  });
  play(5);
  const before = army.map(entityHash);
  play(5);
  const told = army.filter((unit, i) => entityHash(unit) !== before[i]);
  assert.deepEqual(told.map(serializeEntity), []);
});
