import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { makeDeathContext } from '../../src/match/destruction/cause';
import { moveDead } from '../../src/match/destruction/dead-motion';
import { spawnDeathEffects } from '../../src/match/destruction/funnel';
import { spawnShipDeathParts } from '../../src/match/destruction/ship-parts';
import { applySinkPhase, navalDeathResult, navalHullScale, sinkListAt } from '../../src/match/destruction/ships';
import { fallen, makeUnit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { T_BRIDGE, T_GRASS, T_WATER } from '../../src/match/world/match-setup';
import { seedChance } from '../../src/match/world/random';
import type { DeathKind, NavalDeathOutcome } from '../../src/match/world/records/effects';
import { clock, field, ground, view } from '../../src/match/world/state';
import { runDueTimers } from '../../src/match/world/timers';
import type { UnitType } from '../../src/match/world/units';
import { countEffects, emptyWorld } from '../world/fixture';

beforeEach(() => {
  emptyWorld();
  ground.tileMap!.fill(T_WATER);
  seedChance(3);
  Object.assign(field, { effects: [], remains: [], blasts: [] });
  Object.assign(view, { viewW: 800, viewH: 600, camX: 600, camY: 700, camZoom: 1 });
});

test('the bigger a ship, the heavier a hit must be to break it up', () => {
  const cases: [UnitType, DeathKind, power: number, breakup: number, settle: number, burning: number][] = [
    ['PT_BOAT', 'bullet', 1, 0.68, 0.22, 0.3],
    ['DESTROYER', 'bullet', 1, 0, 0.54, 0.3],
    ['DESTROYER', 'fire', 1, 0, 0.54, 1],
    ['DESTROYER', 'explosion', 1, 0.12, 0.28, 0.6],
    ['BATTLESHIP', 'explosion', 1, 0, 0.08, 0.6],
    ['BATTLESHIP', 'highExplosive', 2, 1, 0, 0.9],
  ];
  for (const [type, kind, power, ...expected] of cases) {
    const ship = makeUnit(type, 1000, 1000, 'player');
    const cause = makeDeathContext(kind, { x: 1000, y: 1000, power });
    const all = Array.from({ length: 4000 }, () => navalDeathResult(ship, cause));
    const share = (fits: (death: NavalDeathOutcome) => boolean) => all.filter(fits).length / all.length;
    const seen = [
      share(({ mode }) => mode === 'breakup'),
      share(({ mode }) => mode === 'settle'),
      share(({ burning }) => burning),
    ];
    assert.ok(
      seen.every((odds, i) => Math.abs(odds - expected[i]) < 0.03),
      `${type}, ${kind}: ${seen}`,
    );
    for (const death of all) {
      const isBroken = death.mode === 'breakup';
      assert.ok(death.sinkTime <= 3.2 && Math.abs(death.listAngle) <= 1.4 && death.parts <= 7 && death.impulse <= 130);
      assert.ok(isBroken === (death.sinkTime === 0) && (!isBroken || death.secondaries === 0));
      assert.ok(death.fires <= 5 && death.fires > 0 === death.burning);
      if (death.magazine) assert.ok(isBroken && death.turretsLost === (type === 'BATTLESHIP' ? 2 : 0));
    }
  }
  const scales = (['PT_BOAT', 'DESTROYER', 'AEGIS', 'BATTLESHIP', 'DREADNOUGHT'] as const).map(navalHullScale);
  assert.deepEqual(
    scales.map((scale) => Math.round(scale * 100)),
    [0, 36, 55, 100, 100],
  );
});

test('a ship heels over while it sinks, and its fire goes out once it has sunk', () => {
  const ship = fallen(makeUnit('DESTROYER', 1000, 1000, 'player'));
  give(ship, { dead: true, burning: true });
  const phase = {
    mode: 'sink',
    sinkTime: 2,
    listAngle: -0.8,
    listRate: 0.5,
    bowFirst: true,
    submerged: false,
  } as const;
  applySinkPhase(ship, phase);
  for (let i = 0; i < 20; i++) moveDead(ship, 0.05);
  assert.ok(Math.abs(ship.death.sinkList - sinkListAt(1, -0.8, 0.5)) < 1e-9 && ship.death.burning);
  for (let i = 0; i < 25; i++) moveDead(ship, 0.05);
  assert.deepEqual([ship.death.sinkList, ship.death.burning, ship.death.sinkLinger], [-0.8, false, 1]);
  applySinkPhase(ship, { ...phase, mode: 'breakup', sinkTime: 0 });
  assert.deepEqual(
    [ship.death.sinkTime, ship.death.sinkListTarget, ship.death.sinkBowFirst, ship.death.sinkLinger],
    [0, 0, false, 0],
  );
});

test('a destroyed hovercraft sinks only on water, a ship also under a bridge', () => {
  const cases: [UnitType, typeof T_GRASS | typeof T_WATER | typeof T_BRIDGE, boolean][] = [
    ['ACV', T_WATER, true],
    ['ACV', T_GRASS, false],
    ['ACV', T_BRIDGE, false],
    ['DESTROYER', T_BRIDGE, true],
  ];
  for (const [type, tile, sinks] of cases) {
    ground.tileMap!.fill(tile);
    const ship = makeUnit(type, 1000, 1000, 'player');
    spawnDeathEffects(ship, makeDeathContext('bullet'));
    assert.equal(ship.death!.navalDeath !== null, sinks, `${type} on ${tile}`);
  }
});

const SUNK: NavalDeathOutcome = {
  ...{ mode: 'sink', sinkTime: 2, listAngle: 1, listRate: 1, bowFirst: true, turretsLost: 0, parts: 7, fires: 2 },
  ...{ secondaries: 2, magazine: false, submerged: false, burning: true, impulse: 50, ix: 1, iy: 0 },
};

test('a sinking ship loses deck parts, a dived submarine only splashes, and explosions follow even out of view', () => {
  const destroyer = makeUnit('DESTROYER', 1000, 1000, 'player');
  spawnShipDeathParts(destroyer, SUNK, false, 1);
  const deck = field.effects.filter(({ type }) => type === 'shipPart').map(({ shipPartId }) => shipPartId);
  assert.deepEqual(deck, ['mast', 'funnel', 'deckgun', 'deckgun', 'torpedotube', 'torpedotube', 'plate']);
  assert.deepEqual(
    [countEffects('explosion'), countEffects('bigexplosion'), countEffects('fire'), countEffects('splash')],
    [1, 0, 2, 6],
  );

  field.effects = [];
  const boat = makeUnit('SUBMARINE', 1000, 1000, 'player');
  spawnShipDeathParts(boat, { ...SUNK, submerged: true, parts: 0, fires: 0 }, false, 1);
  assert.deepEqual(
    [countEffects('explosion'), countEffects('spark'), countEffects('fire'), countEffects('splash')],
    [0, 0, 0, 7],
  );

  clock.gameTime += 10;
  runDueTimers();
  field.effects = [];
  spawnShipDeathParts(destroyer, SUNK, true, 1);
  assert.deepEqual([field.effects.length, countEffects('splash')], [1, 1]);
  clock.gameTime += 2;
  runDueTimers();
  assert.equal(countEffects('explosion'), 2);
});
