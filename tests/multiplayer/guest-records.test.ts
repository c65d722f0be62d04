/*
 * Checks how a guest's world changes when snapshots from the host arrive: units and buildings
 * appear, die, replace others and vanish, and oil, ground and research follow the host. The tests
 * feed handmade records to `mpApplySnapshot` and then look at the world. Deaths and hits can wait
 * in a queue until the guest's delayed picture reaches them, so some tests empty it with
 * `mpFxDrain`. The world is global and is therefore set up anew before each test, with this
 * machine as the guest `player2`.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { doDamage } from '../../src/match/combat/damage';
import { refillFrameLists } from '../../src/match/frame-lists';
import { carryOut } from '../../src/match/order';
import { updateFog } from '../../src/match/vision/fog';
import { rememberedBuildingAt, updateBuildingMemory } from '../../src/match/vision/remembered-buildings';
import { rewriteFog } from '../../src/match/vision/whole-map';
import { BDEF, type BuildingType } from '../../src/match/world/buildings';
import { type Building, getById, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { fieldOf } from '../../src/match/world/fields';
import { hooks } from '../../src/match/world/hooks';
import { FOG_SEEN, T_WATER, TILE } from '../../src/match/world/match-setup';
import { getOil } from '../../src/match/world/oil';
import type { EntityRecord, SentRecord } from '../../src/match/world/records/guest-records';
import { getLocalSlot } from '../../src/match/world/seats';
import { clock, field, ground, match, sides, view } from '../../src/match/world/state';
import { teamKeyOf } from '../../src/match/world/teams';
import { isWalkable } from '../../src/match/world/tiles';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { mpApplySnapshot } from '../../src/multiplayer/guest/apply-frame';
import { mpFxDrain } from '../../src/multiplayer/guest/event-queue';
import { mpGuestVisualTick } from '../../src/multiplayer/guest/visual-tick';
import { page } from '../../src/multiplayer/hooks';
import { following, net } from '../../src/multiplayer/net';
import { serializeEntity } from '../../src/multiplayer/wire/entity-records';
import { groundRecord, type SentSnapshot } from '../../src/multiplayer/wire/snapshot';
import { openMeadow } from '../every-order';
import { openLine } from './machine';

const ID = 5000;

/** How often the guest has asked for the whole world. */
let requests = 0;

beforeEach(() => {
  openMeadow();
  Object.assign(match, { isMultiplayer: true, isHost: false, localSide: 'player2' });
  // The last request lies infinitely far back, so no waiting time between requests can hold up the
  // first one.
  net.mpResyncRequested = Number.NEGATIVE_INFINITY;
  requests = 0;
  net.mpWs = openLine(() => requests++);
});

/** The host's record of a unit or building in the middle of the map. */
function record(type: UnitType | BuildingType, rest: Partial<EntityRecord> = {}): SentRecord {
  const isBuilding = type in BDEF;
  const { hp } = isBuilding ? BDEF[type as BuildingType] : UDEF[type as UnitType];
  const place = { x: 80 * TILE, y: 80 * TILE, facingAngle: 0 };
  // `rest` comes last, so a test can override the id, the place or another default.
  return { id: ID, type, side: 'player2', hp, state: 'idle', isBuilding, ...place, ...rest };
}

/**
 * By default there is neither `seq` nor `full`, so entities that are left out of the snapshot stay
 * in the guest's world.
 */
function apply(entities: SentRecord[], rest: Partial<SentSnapshot> = {}): void {
  mpApplySnapshot({ type: 'SNAPSHOT', ht: 1000, gameTime: 0, entities, keep: [], ...rest });
}

test('a guest gets oil, speed and fallout from the host, and learns when its team is eliminated', () => {
  // The guest changes the speed through this hook, so the test has to provide one that sets the
  // clock.
  page.setGameSpeed = (speed) => {
    clock.timeScale = speed;
  };
  const cloud = { x: 900, y: 900, radius: 60, damage: 1, duration: 20, age: 2, seed: 1 };
  apply([], {
    slotOil: { player2: 777, enemy: 55 },
    timeScale: 2,
    radClouds: [cloud],
    elimTeams: [teamKeyOf(getLocalSlot())],
  });
  const { localEliminated, timeScale } = clock;
  const clouds = field.radiationClouds.map(({ x, y }) => [x, y]);
  assert.deepEqual([getOil('player2'), getOil('enemy')], [777, 55], 'the guest learns how much oil both allies have');
  assert.deepEqual([timeScale, clouds, localEliminated], [2, [[900, 900]], true]);
});

test('a unit that is already dead when a guest first sees it goes on falling, sinking or sliding as on the host', () => {
  const fall = { cm: 'spin', cf: 2, cvx: 10 } as const;
  // A type, the fields of its first record, and what the entity must have afterwards. The same
  // fall is still in the air at a `ct` of 0.3, but has hit the ground at 2.
  const cases: [UnitType, Partial<EntityRecord>, object][] = [
    ['FIGHTER', { ...fall, ct: 0.3 }, { crashFall: 2, crashVX: 10, crashT: 0.3, crashHit: false }],
    ['FIGHTER', { ...fall, ct: 2 }, { crashAlt: 0, crashHit: true }],
    ['FIGHTER', { cm: 'breakup' }, { crashFall: 0 }],
    ['DESTROYER', { sm: 'sink', sd: 3.2, sl: 0.5, slr: 0.2, st: 1 }, { sinkTime: 3.2, sinkT: 1, sinkList: 0.2 }],
    ['INFANTRY', { dvx: 8, dz: 5, deadTimer: 0.1 }, { corpseVX: 8, corpseZ: 5, corpseLanded: false, deadTimer: 0.1 }],
  ];
  for (const [i, [type, told, expected]] of cases.entries()) {
    apply([record(type, { id: ID + i, dead: true, ...told })]);
    const body = getById(ID + i)!;
    assert.ok(body.dead);
    for (const [name, value] of Object.entries(expected)) assert.equal(fieldOf(body, name), value, `${type} ${name}`);
  }
});

test('a guest lets a shot-down aircraft fall by itself, but the wreck ends up where it lies on the host', () => {
  // With a `cvx` of 60 and a `cs` of 5, one step of 1/60 s moves the wreck by 1 and turns it by
  // 5/60.
  const dead = { dead: true, cm: 'spin', cf: 0.5, ct: 0, cvx: 60, cs: 5 } as const;
  const { x } = record('FIGHTER', dead);
  apply([record('FIGHTER', dead)]);
  const body = getById(ID)!;
  // The host is ahead of what the guest shows.
  apply([record('FIGHTER', { ...dead, x: x + 20, facingAngle: 2, ct: 0.3 })]);
  // This record has no fall fields any more: on the host, the wreck lies still at x + 40.
  apply([record('FIGHTER', { dead: true, x: x + 40, facingAngle: 3 })]);
  const step = () => {
    refillFrameLists(1 / 60);
    mpGuestVisualTick(1 / 60);
  };
  step();
  // Neither later record has moved the body. It has made a single step from where the guest first
  // saw it.
  assert.deepEqual([body.x, body.facingAngle], [x + 1, 5 / 60]);
  for (let steps = 0; steps < 200; steps++) step();
  assert.equal(body.x, x + 40);
});

test('a guest shows a death with its usual delay, and until then the host can take the death back', () => {
  const tank = record('TANK');
  apply([tank]);
  // The guest shows the moment 900 while the records are from 1000, so the death has to wait, and
  // the hit points with it.
  following.mpRenderHt = 900;
  apply([record('TANK', { dead: true, hp: 0 })]);
  const held = getById(ID)!;
  assert.deepEqual([held.dead, held.hp], [false, tank.hp]);
  // A record of the living tank cancels the waiting death, so emptying the queue kills nothing.
  apply([tank]);
  mpFxDrain(0, true);
  assert.ok(!held.dead);
  apply([record('TANK', { dead: true, hp: 0, dk: 'explosion' })]);
  mpFxDrain(0, true);
  assert.deepEqual([held.dead, held.hp, held.deathKind], [true, 0, 'explosion']);
});

test('a guest sees no meltdown of a sold nuclear plant, and no second blast of a drone that blew up', () => {
  let explosions = 0;
  hooks.playExplosion = () => explosions++;
  for (const type of ['NUCLEAR_PLANT', 'SHADOW_DRONE'] as const) {
    apply([record(type)]);
    // The guest has seen the entity alive, so he witnesses this death. The record names no `dk`,
    // and he must not make up an explosion from the type alone.
    apply([record(type, { dead: true, hp: 0 })]);
    assert.ok(getById(ID)!.dead);
    // The reset removes the body, so that the next type can use the same id.
    apply([], { reset: true });
  }
  assert.deepEqual([explosions, field.radiationClouds], [0, []]);
});

test('a guest sees no blast when a Robot Dog is killed by its own player or dies in a bunker', () => {
  // The damage goes to the bunker, and the dog inside dies with it.
  const killIn = (dog: Unit) => {
    const bunker = makeBuilding('BUNKER', 90, 90, 'player2');
    bunker.garrisoned!.push(dog.id);
    dog.state = 'garrisoned';
    doDamage(bunker, 9999, null);
  };
  const cases: [blowsUp: boolean, end: (dog: Unit) => void][] = [
    [true, ({ id }) => carryOut({ action: 'SELF_DESTRUCT', unitIds: [id] }, 'player2')],
    [false, ({ id }) => carryOut({ action: 'KILL_UNITS', unitIds: [id] }, 'player2')],
    [false, killIn],
  ];
  for (const [blowsUp, end] of cases) {
    const dog = makeUnit('ROBOT_DOG', 2000, 2000, 'player2');
    // This dog plays the host's part. It is serialized before and after its end, and both records
    // are applied under `ID`, so that the guest has an entity of his own.
    const before = serializeEntity(dog);
    end(dog);
    refillFrameLists(1 / 60);
    const after = serializeEntity(dog);
    apply([{ ...before, id: ID } as SentRecord]);
    const blasts: unknown[] = [];
    // The hook is set only after the first dog's end, whose own explosion must not count here. It
    // notes whether an explosion is big: one is expected in each case, and it is big only after
    // `SELF_DESTRUCT`.
    hooks.playExplosion = (_x, _y, isBig) => blasts.push(isBig);
    apply([{ ...after, id: ID } as SentRecord]);
    assert.deepEqual([getById(ID)!.dead, blasts], [true, [blowsUp]], String(end));
    apply([], { reset: true });
  }
});

test('after reloading the page, a guest still remembers the enemy base that was scouted', () => {
  // A bare object takes the place of the drawing, so the test needs no canvas.
  hooks.bakeBuildingGhost = ({ x, y, w, h, type, side }, key) => ({ cv: {}, key, x, y, w, h, type, side });
  // The map counts as explored, although no unit of the guest is near the base.
  rewriteFog(() => FOG_SEEN);
  const base = record('BARRACKS', { side: 'enemy' });
  apply([base], { reset: true });
  refillFrameLists(1 / 60);
  updateBuildingMemory();
  assert.equal(rememberedBuildingAt(base.x, base.y)?.type, 'BARRACKS');
});

test('a guest sees a hit on an enemy building only if the building is in sight at that moment', () => {
  // The view is huge, so that a hit isn't left out for being off the screen.
  Object.assign(view, { viewW: 9999, viewH: 9999 });
  const base = record('BARRACKS', { side: 'enemy' });
  // Applies new hit points, plays what is waiting and takes the effects out of the list, so that
  // each call counts only its own hits.
  const hitsAt = (hp: number) => {
    apply([{ ...base, hp }]);
    mpFxDrain(0, true);
    return field.effects.splice(0).filter(({ type }) => type === 'hit').length;
  };
  // The first record only creates the building; there are no earlier hit points to compare with.
  hitsAt(200);
  assert.equal(hitsAt(100), 0);
  // The scout brings the building into sight, but only once the fog is updated.
  makeUnit('SCOUT', base.x + 100, base.y, 'player2');
  updateFog();
  assert.equal(hitsAt(50), 1);
});

test('the host’s entities replace those that a guest has under the same ids', () => {
  const place = { tx: 79, ty: 79 };
  const isFree = () => isWalkable(place.tx, place.ty, 'land');
  // The guest's own building gets the id under which the host will send a tank.
  field.nextEntityId = ID;
  const own = makeBuilding('POWER_PLANT', place.tx, place.ty, 'player');
  assert.ok(own.id === ID && !isFree());
  // The ids arrive out of order. The last tank replaces the building, whose tiles must become
  // free.
  apply([record('TANK', { id: ID + 2 }), record('TANK', { id: ID + 1, x: 900 }), record('TANK')]);
  assert.deepEqual(
    [ID, ID + 1, ID + 2].map((id) => getById(id)?.type),
    ['TANK', 'TANK', 'TANK'],
  );
  // The counter has to pass the highest id received, or the next entity made here would take an id
  // that is in use.
  assert.ok(field.nextEntityId > ID + 2 && isFree());
  // The list and the map must agree, with nothing of the replaced building left in either.
  assert.deepEqual(new Set(field.entities), new Set(field.entityMap.values()));
});

test('a new building still blocks its tiles after the dead one in the same place is removed', () => {
  const plant = record('POWER_PLANT');
  const stands = (id: number) => {
    const { tx, ty } = getById(id) as Building;
    return !isWalkable(tx, ty, 'land');
  };
  apply([plant]);
  apply([{ ...plant, dead: true }]);
  // The new building stands on the tiles of the dead one, which is still in the world. Removing
  // the dead one later must not free them.
  apply([{ ...plant, id: ID + 1 }]);
  apply([], { removed: [ID] });
  assert.ok(!getById(ID) && stands(ID + 1));
  // Here one snapshot both removes a living building and puts its successor on the same tiles.
  apply([{ ...plant, id: ID + 2 }], { reset: true });
  assert.ok(!getById(ID + 1) && stands(ID + 2));
});

test('a guest removes a unit after three full snapshots without it, or at once after a reset', () => {
  const others = field.entities.map(({ id }) => id);
  const tanks = [record('TANK'), record('TANK', { id: ID + 1 })];
  apply(tanks, { reset: true, seq: 4 });
  assert.deepEqual([...field.entityMap.keys()], [ID, ID + 1]);
  // Without other entities at the start, the check above wouldn't prove that a reset removes them.
  assert.ok(others.length > 0);

  // `keep` names the first tank as still there, so only the second one is missing.
  const miss = (seq: number) => apply([], { full: true, seq, keep: [ID] });
  miss(5);
  miss(6);
  // This snapshot isn't full, so it doesn't count as a miss. Otherwise the second tank would be
  // gone already.
  apply([], { keep: [] });
  assert.ok(getById(ID + 1));
  miss(7);
  assert.ok(getById(ID) && !getById(ID + 1));

  // Snapshot 8 was lost. The units in `keep` may have changed in it, so the guest asks for the whole world.
  assert.equal(requests, 0);
  miss(9);
  assert.ok(getById(ID));
  assert.equal(requests, 1);
});

test('a guest gets the host’s ground, and repaints the terrain only if the ground differs', () => {
  let paintings = 0;
  page.bakeTerrain = () => paintings++;
  // The meadow has no oil at sea.
  ground.seaOilTiles.clear();
  // The record is taken from the guest's own world, so it equals the ground that he has.
  const sent = groundRecord();
  // This map is one tile short and must not be accepted.
  apply([], { ...sent, tileMap: sent.tileMap.slice(1) });
  assert.ok(!following.mpMapReceived);
  apply([], sent as object);
  assert.ok(following.mpMapReceived && paintings === 0);
  const tileMap = sent.tileMap.with(7, T_WATER);
  // The second time, the ground is the same and needs no painting. Of the oil tiles only 7 stays:
  // it has just become water, while 8 isn't water, and -1 and 1e9 lie outside the map.
  for (let i = 0; i < 2; i++) apply([], { ...sent, tileMap, seaOil: [7, 8, -1, 1e9] });
  assert.equal(paintings, 1);
  assert.deepEqual([ground.tileMap![7], [...ground.seaOilTiles]], [T_WATER, [7]]);
});

test('research lets a guest’s units see farther, both old and new ones', () => {
  const levels = { ...sides.techResearch.player2, targetingOptics: 2 };
  apply([record('TANK')]);
  const eyes = getById(ID)!.vision;
  apply([record('TANK', { id: ID + 1 })], { techResearch: { player2: levels } });
  // The levels are sent again, but must not be added twice. Each tank ends up seeing 2 tiles
  // farther than `eyes`, one for each level.
  apply([record('TANK', { id: ID + 2 })], { techResearch: { player2: levels } });
  for (const id of [ID, ID + 1, ID + 2]) assert.equal(getById(id)!.vision, eyes + 2 * TILE);
});
