/*
 * Drives the sandbox tools against live match state instead of mocks. Each test starts on a new
 * sandbox, places entities through the spawn tool or makeUnit and makeBuilding, lets a tool act on
 * a point, a box or an entity, and then reads the result from the shared field, sides and entity
 * fields. Most tools act within the call, so the match is advanced only where a test needs time to
 * pass.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { sbGrabBegin, sbGrabEnd, sbGrabMove } from '../../src/match/sandbox/tools/carrying';
import type { SpawnType } from '../../src/match/sandbox/tools/catalogue';
import { sbDeleteAt, sbDeleteBox, sbRemove } from '../../src/match/sandbox/tools/removal';
import { sbSpawn } from '../../src/match/sandbox/tools/spawning';
import { SB_STRIKES, type StrikeKind, sbStrike } from '../../src/match/sandbox/tools/strikes';
import { sbHealAt, sbKillAt, sbPick } from '../../src/match/sandbox/tools/touch';
import { sbClearEffects } from '../../src/match/sandbox/world';
import { type Building, type Entity, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { TILE } from '../../src/match/world/match-setup';
import { cheats, field, match, sides } from '../../src/match/world/state';
import { isWalkable } from '../../src/match/world/tiles';
import { COAST, play, startSandbox } from './ground';

beforeEach(() => startSandbox());

/**
 * World x where the ground stops carrying tanks. Offsets added to it reach into the sea, where the
 * cases below place ships.
 */
const SHORE = COAST * TILE;

/**
 * Relies on sbSpawn appending to field.entities: the last entry is the new entity. The cast to T
 * is unchecked, so the caller must name the class that fits the type.
 */
function spawned<T extends Entity>(type: SpawnType, x = 1000, y = 1000, rank = {}): T {
  assert.equal(sbSpawn(type, 'player', x, y, 1, rank), 1, type);
  return field.entities.at(-1) as T;
}

test('several units fill the space around a point; a single one is placed exactly there or not at all', () => {
  const cases: [SpawnType, x: number, count: number, placed: number][] = [
    ['TANK', 1000, 5, 5],
    ['TANK', 1000, 50, 20],
    ['TANK', SHORE + 10, 1, 0],
    // Four of the seven columns around the point lie in the sea, including the middle one.
    ['TANK', SHORE + 10, 20, 20],
    ['DESTROYER', SHORE + 500, 1, 1],
    ['HELICOPTER', SHORE + 500, 1, 1],
    ['HELICOPTER', -40, 1, 0],
    ['TECH_CENTER', 1000, 5, 1],
    ['BUNKER', 1000, 10, 10],
    ['OIL_DERRICK', 1000, 5, 0],
  ];
  for (const [type, x, count, placed] of cases) {
    // Each case needs empty ground, because entities left by the previous one could take up space
    // and change the count.
    startSandbox();
    assert.equal(sbSpawn(type, 'player', x, 1000, count), placed, `${count} ${type} at ${x}`);
  }
  // The last case placed nothing on its new field, and this same point took five tanks in the
  // first case, so a result of 0 can come only from the mode.
  match.sandboxMode = false;
  assert.equal(sbSpawn('TANK', 'player', 1000, 1000, 1), 0);
});

test('a building can be placed even beside enemies, and works at once', () => {
  makeBuilding('COMMAND_CENTER', 40, 40, 'enemy');
  const shield = spawned<Building>('MISSILE_SHIELD', 45 * TILE, 41 * TILE, { level: 4 });
  // The requested level counts from one and upgradeLevel from zero, so level 4 is stored as 3.
  assert.deepEqual([shield.constructing, shield.powered, shield.upgradeLevel, shield.ammo], [false, true, 3, 8]);
});

test('a placed unit is as strong as its rank makes it, and has at least the rank that research gives', () => {
  const elite = spawned<Unit>('TANK', 1000, 1000, { vet: 3 });
  // An unranked tank of the other side supplies the base values, so the test holds when the tank's
  // figures are rebalanced.
  const { hp, attack } = makeUnit('TANK', 2000, 2000, 'enemy');
  assert.deepEqual([elite.kills, elite.hp, elite.attack], [8, Math.round(hp * 1.45), Math.round(attack * 1.45)]);
  sides.techResearch.player.veteranCore = true;
  // The elite tank still stands at this point, so units don't block each other's placement. No
  // rank is requested here, which leaves research as the source of level 1.
  assert.equal(spawned<Unit>('TANK').vetLevel, 1);
});

test('a placed jet is assigned to an airfield, where it can rearm', () => {
  const airfield = spawned<Building>('AIRFIELD', 2000, 2000);
  assert.equal(spawned<Unit>('B2').homeBaseId, airfield.id);
});

test('a click finds the nearest unit, or else the building, but never a soldier inside it', () => {
  const bunker = spawned<Building>('BUNKER');
  const soldier = makeUnit('INFANTRY', bunker.x, bunker.y, 'player');
  assert.equal(sbPick(bunker.x + 5, bunker.y), soldier);
  // Only the state changes; the soldier keeps its position, so the next pick must skip it by
  // state.
  soldier.state = 'garrisoned';
  assert.equal(sbPick(bunker.x + 5, bunker.y), bunker);
  // The edge itself is already outside: half the width from the centre finds nothing.
  assert.equal(sbPick(bunker.x + bunker.w / 2, bunker.y), null);
});

test('removing a building also removes the units inside and frees its ground, but doesn’t count as a loss', () => {
  const bunker = spawned<Building>('BUNKER');
  const airfield = spawned<Building>('AIRFIELD', 2000);
  const soldier = makeUnit('INFANTRY', bunker.x, bunker.y, 'player');
  const parked = makeUnit('FIGHTER', airfield.x, airfield.y, 'player');
  const flying = makeUnit('FIGHTER', 3000, 3000, 'player');
  bunker.garrisoned!.push(soldier.id);
  soldier.state = 'garrisoned';
  // Both jets share the home base, so the docked state alone decides which of them goes with the
  // airfield.
  parked.homeBaseId = flying.homeBaseId = airfield.id;
  parked.state = 'docked';

  assert.equal(sbDeleteAt(bunker.x, bunker.y), true);
  assert.equal(sbRemove(airfield), true);
  assert.deepEqual([soldier.dead, parked.dead, flying.dead], [true, true, false]);
  assert.ok(isWalkable(bunker.tx, bunker.ty, 'land'));
  assert.deepEqual([sides.gameStats.player.unitsLost, sides.gameStats.player.buildingsLost], [0, 0]);
  // The dead flags are set at once, but the entity list is checked only after the match has
  // advanced.
  play(0.1);
  assert.ok(!field.entities.includes(bunker));
});

test("a delete box removes every side's units but no animals, whichever corner it starts from", () => {
  const sheep = makeUnit('SHEEP', 1000, 1000, 'neutral');
  sbSpawn('TANK', 'player', 1000, 1000, 5);
  sbSpawn('TANK', 'enemy', 1200, 1000, 5);
  // The corners run from lower right to upper left. The box spans 900 to 1300 by 900 to 1100,
  // which holds both groups of five and the sheep.
  assert.equal(sbDeleteBox(1300, 1100, 900, 900), 10);
  assert.equal(sheep.dead, false);
});

test('a dragged unit is put down where it can stand, or else goes back, and then holds its position again', () => {
  const tank = spawned<Unit>('TANK');
  tank.order.holdPos = { x: tank.x, y: tank.y };
  // The second case builds on the first: the tank moves from 1000 to 1500, is then refused at sea
  // and returns to 1500. Both therefore end with the same position.
  for (const [x, stays] of [
    [1500, true],
    [SHORE + 100, false],
  ] as const) {
    const carry = sbGrabBegin(tank.x, tank.y)!;
    sbGrabMove(carry, x, 1000);
    // While carried, the unit follows the pointer even over the sea; the ground is judged only on
    // release.
    assert.equal(tank.x, x);
    assert.equal(sbGrabEnd(carry, x, 1000), stays);
    assert.deepEqual([tank.x, tank.order.holdPos], [1500, { x: 1500, y: 1000 }]);
  }
  const { x, y } = spawned<Building>('BUNKER', 2000);
  assert.equal(sbGrabBegin(x, y), null);
});

test('a unit can be healed, and killed unless it is in god mode', () => {
  const tank = spawned<Unit>('TANK');
  tank.hp = 1;
  assert.ok(sbHealAt(tank.x, tank.y));
  assert.equal(tank.hp, tank.maxHp);
  cheats.godSides.add('player');
  sbKillAt(tank.x, tank.y);
  assert.equal(tank.dead, false);
  cheats.godSides.clear();
  sbKillAt(tank.x, tank.y);
  // Exactly one loss: the attempt in god mode didn't count, while a real kill does, unlike a
  // removal.
  assert.deepEqual([tank.dead, sides.gameStats.player.unitsLost], [true, 1]);
});

test('every strike does damage, or none when damage is off', () => {
  for (const kind of Object.keys(SB_STRIKES) as StrikeKind[]) {
    for (const damage of [true, false]) {
      startSandbox();
      const center = spawned<Building>('COMMAND_CENTER');
      play(0.1);
      sbStrike(kind, center.x, center.y, damage, 'enemy');
      // Read straight after the strike, without advancing the match, so the damage must land
      // within the call.
      assert.equal(center.hp < center.maxHp, damage, `${kind}, ${damage}`);
      assert.equal(field.radiationClouds.length > 0, kind === 'nuke' && damage);
      sbClearEffects();
      assert.equal(field.radiationClouds.length, 0);
    }
  }
});
