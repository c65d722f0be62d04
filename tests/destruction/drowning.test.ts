/*
 * Throws a dead soldier and a wrecked tank eastwards into a river, and then onto a bridge in the
 * same place, with moveDead doing the motion. Only the tile differs between the two runs, so it
 * alone decides whether the body sinks or its remains stay.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { makeDeathContext } from '../../src/match/destruction/cause';
import { moveDead } from '../../src/match/destruction/dead-motion';
import { spawnDeathEffects } from '../../src/match/destruction/funnel';
import { fallen, makeUnit } from '../../src/match/world/entity';
import { T_BRIDGE, T_WATER } from '../../src/match/world/match-setup';
import { field, ground, view } from '../../src/match/world/state';
import { countEffects, emptyWorld } from '../world/fixture';

const RIVER_TX = 33;

test('bodies and wrecks thrown into a river sink with a splash; on a bridge they stay', () => {
  Object.assign(view, { viewW: 800, viewH: 600, camX: 700, camY: 700, camZoom: 1 });
  for (const type of ['INFANTRY', 'TANK'] as const) {
    for (const tile of [T_WATER, T_BRIDGE]) {
      emptyWorld();
      // The map is one array with 160 tiles to a row. The end of fill is exclusive, so columns 33
      // to 39 are set in each row.
      for (let ty = 0; ty < ground.MAP_H; ty++) ground.tileMap!.fill(tile, ty * 160 + RIVER_TX, ty * 160 + 40);
      const body = fallen(makeUnit(type, 1040, 1000, 'player'));
      body.dead = true;
      spawnDeathEffects(body, makeDeathContext('bullet'));
      // This replaces the motion that the death itself gave. From 1040 the body has 16 pixels to
      // go to the river at 1056; the soldier flies there, the tank slides.
      Object.assign(body.death, { corpseVX: 140, corpseVZ: type === 'TANK' ? 0 : 200, corpseLanded: false });
      // Effects of the death itself are dropped, so the counts below show what the motion added.
      Object.assign(field, { effects: [] });
      for (let step = 0; step < 180; step++) moveDead(body, 1 / 60);
      assert.ok(body.x > RIVER_TX * 32);
      const isGone = tile === T_WATER;
      assert.equal(body.death.drowned, isGone);
      assert.equal(field.remains.length, isGone ? 0 : 1);
      assert.equal(countEffects('splash'), isGone ? 1 : 0);
      if (isGone) assert.equal(countEffects('bloodsplat'), 0);
      field.remains = [];
    }
  }
});
