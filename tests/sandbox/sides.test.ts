import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { dbgTogglePlayerAI } from '../../src/match/opponents/takeover';
import { opponents } from '../../src/match/opponents/turn';
import { sbSetFrozen, setUp } from '../../src/match/sandbox/mode';
import { sbAIOn, sbMaxResearch, sbPlayAs, sbSetAI, sbSetTeam } from '../../src/match/sandbox/sides';
import { sbRemove } from '../../src/match/sandbox/tools/removal';
import { sbSetUnitMode } from '../../src/match/sandbox/units-ai';
import { sbClearMap, sbReveal, sbSetFog } from '../../src/match/sandbox/world';
import { bldgMemory } from '../../src/match/vision/remembered-buildings';
import { makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { FOG_HIDDEN, FOG_SEEN, FOG_VISIBLE, TILE } from '../../src/match/world/match-setup';
import { getSlot } from '../../src/match/world/seats';
import { clock, field, fog, match, selection, sides } from '../../src/match/world/state';
import { play, startSandbox } from './ground';

beforeEach(() => startSandbox());

function unit(type: Unit['type'], x: number, side: Unit['side']): Unit {
  return makeUnit(type, x, 2000, side);
}

test('a side with a Command Center gets a full computer opponent, any other side one that only commands its units', () => {
  makeBuilding('COMMAND_CENTER', 40, 40, 'enemy');
  assert.equal(sbSetAI('enemy', true, 'techer'), 'ok');
  assert.equal(sbSetAI('enemy2', true), 'units');
  assert.deepEqual(
    [getSlot('enemy')?.type, getSlot('enemy')?.personality, getSlot('enemy2')?.type],
    ['ai', 'techer', 'human'],
  );
  assert.ok(sbAIOn('enemy') && sbAIOn('enemy2'));
  for (const side of ['enemy', 'enemy2'] as const) assert.equal(sbSetAI(side, false), 'ok');
  assert.ok(!sbAIOn('enemy') && !sbAIOn('enemy2'));
  assert.equal(getSlot('enemy')?.type, 'human');
});

test('a computer opponent goes on without its Command Center, and moves its base to a new one', () => {
  const first = makeBuilding('COMMAND_CENTER', 40, 40, 'enemy');
  makeBuilding('POWER_PLANT', 46, 40, 'enemy');
  sbSetAI('enemy', true);
  sbRemove(first);
  play(10);
  assert.ok(field.entities.filter(({ side }) => side === 'enemy').length > 2);
  const second = makeBuilding('COMMAND_CENTER', 20, 80, 'enemy');
  play(0.1);
  const { cmdCenter, baseX, baseY } = opponents.aiStates.get('enemy')!;
  assert.deepEqual([cmdCenter, baseX, baseY], [second.id, 21, 81]);
});

test('hunting units attack the nearest enemy that they can reach and harm, guarding units only enemies near their post', () => {
  const hunter = unit('TANK', 2500, 'player');
  const guard = unit('TANK', 400, 'player2');
  unit('HELICOPTER', 1000, 'enemy').y += 900;
  unit('SHEEP', 500, 'neutral');
  const ally = unit('TANK', 1100, 'enemy3');
  const far = unit('TANK', 2000, 'enemy');
  unit('TANK', 1800, 'enemy');
  unit('DESTROYER', 2950, 'enemy');
  for (const side of ['player', 'player2', 'enemy3'] as const) sbSetTeam(side, 1);
  sbSetUnitMode('player2', 'guard');
  for (const side of ['player', 'player2'] as const) sbSetAI(side, true);
  play(1.1);
  assert.equal(hunter.targetId, far.id);
  assert.equal(guard.targetId, null);

  guard.x += 4 * TILE;
  play(1.1);
  assert.equal(guard.state, 'moving');
  // Farther away than the guard itself can see.
  far.x = 715;
  guard.state = 'idle';
  play(1.1);
  assert.equal(guard.targetId, far.id);
  assert.equal(ally.targetId, null);
});

test('a computer that plays for the player sets up launchers and fires them', () => {
  const cases: [string, ask: () => void][] = [
    ['Units AI', () => sbSetAI('player', true)],
    [
      'Player AI',
      () => {
        makeBuilding('COMMAND_CENTER', 40, 40, 'player');
        dbgTogglePlayerAI();
      },
    ],
  ];
  for (const [computer, ask] of cases) {
    for (const type of ['SCUD', 'HIMARS'] as const) {
      startSandbox();
      const target = makeBuilding('POWER_PLANT', 60, 50, 'enemy');
      unit(type, target.x - 6.5 * TILE, 'player').y = target.y;
      ask();
      play(30);
      assert.ok(target.hp < target.maxHp, `${type}, ${computer}`);
    }
  }
});

test('in a frozen sandbox nothing fires, moves or is bought, but power is counted; afterwards the old speed returns', () => {
  makeBuilding('COMMAND_CENTER', 20, 20, 'enemy');
  makeBuilding('POWER_PLANT', 60, 20, 'player');
  sbSetAI('enemy', true);
  const [one, other] = [unit('TANK', 1000, 'player'), unit('TANK', 1040, 'enemy')];
  clock.timeScale = 2;
  sbSetFrozen(true);
  play(2);
  assert.deepEqual([one.hp, other.hp, one.x, other.x], [one.maxHp, other.maxHp, 1000, 1040]);
  assert.equal(sides.slotOil.enemy, 99999);
  assert.ok(sides.powerMax > 0);
  sbSetFrozen(false);
  assert.equal(clock.timeScale, 2);
  play(2);
  assert.ok(one.hp < one.maxHp);
});

test('completing all research also improves existing units and buildings, but only once', () => {
  const tank = unit('TANK', 1000, 'player');
  const wall = makeBuilding('WALL', 60, 60, 'player');
  const { vision } = tank;
  for (const _ of [1, 2]) sbMaxResearch('player');
  assert.equal(tank.vision, vision + 3 * TILE);
  assert.equal(wall.maxHp, 700);
  assert.deepEqual([sides.techResearch.player.veteranCore, sides.techResearch.player.buildingArmor], [true, 5]);
});

test('after a change of sides, the fog shows what the new side sees', () => {
  fog.fogMap = new Uint8Array(160 * 160);
  const seen = (x: number) => fog.fogMap![Math.floor(2000 / TILE) * 160 + x / TILE];
  unit('TANK', 960, 'player');
  unit('TANK', 1920, 'enemy');
  sbSetFog(true);
  play(0.2);
  assert.deepEqual([seen(960), seen(1920)], [FOG_VISIBLE, FOG_HIDDEN]);
  selection.selectedIds.add(1);
  sbPlayAs('enemy');
  assert.equal(selection.selectedIds.size, 0);
  play(0.2);
  assert.equal(match.localSide, 'enemy');
  assert.deepEqual([seen(960), seen(1920), seen(0)], [FOG_SEEN, FOG_VISIBLE, FOG_HIDDEN]);
  sbReveal();
  assert.equal(seen(0), FOG_SEEN);
  sbSetFog(false);
  assert.equal(seen(0), FOG_VISIBLE);
});

test('nothing is remembered of a building that was deleted under the fog', (t) => {
  t.after(() => {
    setUp.fogOn = false;
    hooks.bakeBuildingGhost = undefined;
  });
  setUp.fogOn = true;
  hooks.bakeBuildingGhost = ({ x, y, w, h, type, side }, key) => ({ x, y, w, h, type, side, key });
  startSandbox();
  const scout = unit('TANK', 1000, 'player');
  const headquarters = makeBuilding('COMMAND_CENTER', 34, 62, 'enemy');
  play(0.2);
  sbRemove(scout);
  play(0.2);
  assert.equal(bldgMemory.size, 1);
  sbRemove(headquarters);
  assert.equal(bldgMemory.size, 0);
});

test('a cleared map keeps its animals', () => {
  unit('SHEEP', 500, 'neutral');
  unit('TANK', 1000, 'player');
  unit('TANK', 1000, 'enemy');
  assert.equal(sbClearMap(), 2);
  play(0.1);
  assert.ok(field.entities.length > 0 && field.entities.every(({ side }) => side === 'neutral'));
});
