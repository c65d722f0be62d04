import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { applyBlastShove, tickBlastShove } from '../../src/match/destruction/blast-shove';
import { makeDeathContext } from '../../src/match/destruction/cause';
import { spawnDeathEffects } from '../../src/match/destruction/funnel';
import { goreManifest } from '../../src/match/destruction/gore';
import { corpseFlightTick } from '../../src/match/destruction/infantry-deaths';
import { ageEffects } from '../../src/match/effects/ageing';
import { fallen, makeUnit, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { T_WATER } from '../../src/match/world/match-setup';
import { seedChance } from '../../src/match/world/random';
import type { DeathKind, InfantryDeathOutcome } from '../../src/match/world/records/effects';
import { field, ground, view } from '../../src/match/world/state';
import { countEffects, emptyWorld } from '../world/fixture';

beforeEach(() => {
  emptyWorld();
  seedChance(3);
  Object.assign(field, { effects: [], remains: [], blasts: [] });
  Object.assign(view, { viewW: 800, viewH: 600, camX: 600, camY: 700, camZoom: 1 });
});

const from = (kind: DeathKind, distance: number, power = 1) =>
  makeDeathContext(kind, { x: 1000 - distance, y: 1000, power });

test('the pieces thrown from a killed soldier match the limbs that the body has lost', () => {
  const outcome = (corpse: string, lost: number, parts: number) => ({ corpse, lost, parts }) as InfantryDeathOutcome;
  assert.deepEqual(goreManifest(outcome('dismembered', 1 | 2, 5)), ['head', 'arm', 'gear', 'chunk', 'chunk']);
  assert.deepEqual(goreManifest(outcome('gibbed', 0, 3)), ['head', 'torso', 'leg']);
  assert.deepEqual(goreManifest(outcome('thrown', 0, 0)), []);
});

test('a killed soldier leaves a body or its pieces, and blood', () => {
  for (let i = 0; i < 40; i++) {
    Object.assign(field, { effects: [], remains: [] });
    const soldier = makeUnit('INFANTRY', 1000, 1000, 'player');
    spawnDeathEffects(soldier, from('explosion', i), 1);
    assert.equal(countEffects('bloodpool'), 1);
    const isGibbed = soldier.death!.corpseState === 'gibbed';
    assert.equal(field.remains.length, isGibbed ? 0 : 1);
    if (isGibbed) assert.ok(countEffects('gore') >= 6 && soldier.death!.corpseLanded);
    const thrown = countEffects('gore');
    for (let t = 0; t < 4 * 60; t++) ageEffects(1 / 60);
    assert.equal(field.remains.filter(({ kind }) => kind === 'part').length, thrown);
    // If the same soldier dies again, nothing of the first death is left.
    spawnDeathEffects(soldier, makeDeathContext('bullet'), 1);
    assert.deepEqual(
      [soldier.death!.corpseState, soldier.death!.corpseLost, soldier.death!.corpseVX],
      ['intact', 0, 0],
    );
  }
  const ashes = makeUnit('INFANTRY', 1000, 1000, 'player');
  Object.assign(field, { effects: [], remains: [] });
  spawnDeathEffects(ashes, from('highExplosive', 20, 6.75), 1);
  assert.deepEqual([field.remains.length, field.remains[0].kind, countEffects('blood')], [1, 'ash', 0]);
  field.remains = [];
  ground.tileMap!.fill(T_WATER);
  spawnDeathEffects(makeUnit('INFANTRY', 1000, 1000, 'player'), from('highExplosive', 20, 6.75), 1);
  assert.deepEqual(field.remains, [], 'no ash is left on the sea');
});

test('the pieces of a soldier killed at the edge of the map stay on the map', () => {
  view.camX = 0;
  for (let i = 0; i < 10; i++) {
    spawnDeathEffects(makeUnit('INFANTRY', 12, 1000, 'player'), makeDeathContext('explosion', { x: 22, y: 1000 }), 1);
  }
  for (let t = 0; t < 4 * 60; t++) ageEffects(1 / 60);
  const parts = field.remains.filter((remain) => remain.kind === 'part');
  assert.ok(parts.length > 0 && parts.every(({ x }) => x > 0));
});

test('a thrown body bounces once and then lies still', () => {
  const body = fallen(makeUnit('INFANTRY', 1000, 1000, 'player'));
  give(body, { dead: true, corpseVZ: 200, corpseSpin: 2 });
  let highest = 0;
  let seconds = 0;
  for (; !body.death.corpseLanded && seconds < 5; seconds += 1 / 60) {
    corpseFlightTick(body, 1 / 60);
    highest = Math.max(highest, body.death.corpseZ);
  }
  assert.ok(Math.abs(highest - 48) < 3, `${highest} px high`);
  assert.ok(Math.abs(seconds - 1.22) < 0.1, `${seconds} s`);
  assert.equal(countEffects('bloodsplat'), 2);
});

const slide = (soldier: Unit, seconds: number) => {
  for (let i = 0; i < seconds * 60; i++) tickBlastShove(soldier, 1 / 60);
};

test('blasts throw surviving soldiers, but never into a river', () => {
  const soldier = makeUnit('INFANTRY', 1000, 1000, 'player');
  applyBlastShove(soldier, from('explosion', 10));
  applyBlastShove(soldier, from('explosion', 10));
  assert.equal(Math.round(soldier.blastVX), 320);
  assert.ok(soldier.knockdown > 1 && soldier.knockSide === 1);
  slide(soldier, 2);
  assert.ok(Math.abs(soldier.x - 1082) < 3, `thrown to ${soldier.x}`);
  assert.deepEqual([soldier.blastVX, soldier.knockdown], [0, 0]);

  // A river, one tile wide, runs from north to south at x = 1024.
  for (let ty = 0; ty < ground.MAP_H; ty++) ground.tileMap![ty * ground.MAP_W + 32] = T_WATER;
  const onTheBank = makeUnit('INFANTRY', 1015, 1000, 'player');
  Object.assign(onTheBank, { blastVX: 200, blastVY: 200 });
  slide(onTheBank, 2);
  assert.ok(onTheBank.x < 1024 && onTheBank.y > 1040, `${onTheBank.x}, ${onTheBank.y}`);

  const aboard = makeUnit('INFANTRY', 1000, 1000, 'player');
  aboard.state = 'garrisoned';
  const dog = makeUnit('ROBOT_DOG', 1000, 1000, 'player');
  for (const unit of [aboard, dog]) {
    applyBlastShove(unit, from('explosion', 10));
    assert.equal(unit.blastVX, 0);
  }
});
