import assert from 'node:assert/strict';
import { test } from 'node:test';
import { rollCall } from '../../src/match/roll-call';
import { type SkirmishOptions, startHeadlessMatch } from '../../src/match/start';
import { frameTick60Of, stepHeadlessMatch } from '../../src/match/step';
import { makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import type { SideKey } from '../../src/match/world/match-setup';
import { clock, field, frame, match, selection, sides } from '../../src/match/world/state';

function play(seconds: number): void {
  for (let i = 0; i < Math.round(seconds * 60) && stepHeadlessMatch(); i++);
}

/** Starts a match with an empty field. */
function startEmpty(): void {
  startHeadlessMatch({ seed: 3, localSide: 'player', seats: [{ type: 'human' }, 'normal'] });
  match.sandboxMode = true;
  field.entities.length = 0;
  field.entityMap.clear();
}

test('a match with the same seed ends the same, even after a different match', () => {
  const playOut = (options: SkirmishOptions, seconds: number) => {
    startHeadlessMatch(options);
    play(seconds);
    return rollCall();
  };
  const duel = { seed: 5, seats: ['extreme', 'aggressive'] } as const;
  const first = playOut(duel, 240);
  playOut({ seed: 6, mapMode: 'islands', mapSize: 'large', oilRich: true, seats: ['calm', 'techer', 'normal'] }, 60);
  assert.deepEqual(playOut(duel, 240), first);
});

test('every seat that plays starts with the oil set in the lobby and the same base, all others with nothing', () => {
  startHeadlessMatch({ startingOil: 5000, seats: ['normal', { type: 'human' }, { type: 'open' }, 'normal'] });
  const { player, player2, enemy, enemy2, enemy4 } = sides.slotOil;
  assert.deepEqual([player, player2, enemy, enemy2, enemy4], [5000, 5000, 0, 5000, 0]);
  assert.equal(field.entities[0]?.id, 1);

  const basesOf = (...seats: SideKey[]) => seats.map((side) => field.entities.filter((one) => one.side === side));
  const [first, ...others] = basesOf('player', 'player2', 'enemy2').map((base) => base.map(({ type }) => type));
  for (const other of others) assert.deepEqual(other, first);
  assert.deepEqual(basesOf('enemy', 'enemy4'), [[], []]);
  play(1);
  assert.ok(sides.slotOil.player2 > player2, 'the base earns oil');
});

test('an error inside a step reaches the caller and stops the match', () => {
  startEmpty();
  field.entities.push(null as unknown as Unit);
  assert.throws(stepHeadlessMatch, TypeError);
  field.entities.length = 0;
  assert.throws(stepHeadlessMatch, /No match is running/);
});

test('the list of living units leaves out the dead and the garrisoned', () => {
  startEmpty();
  const soldier = makeUnit('INFANTRY', 900, 900, 'player');
  const inside = makeUnit('INFANTRY', 900, 900, 'player');
  const body = makeUnit('INFANTRY', 900, 900, 'player');
  const sheep = makeUnit('SHEEP', 990, 990, 'neutral');
  const wall = makeBuilding('WALL', 40, 50, 'enemy');
  inside.state = 'garrisoned';
  Object.assign(body, { dead: true, hp: 0 });
  selection.selectedIds = new Set([soldier.id, inside.id, body.id, 9999]);
  stepHeadlessMatch();

  assert.deepEqual(frame.frameAlive, [soldier, sheep]);
  assert.deepEqual(frame.frameSideUnits.player, [soldier]);
  assert.deepEqual(frame.frameLandUnits, [soldier, inside, body, sheep]);
  assert.deepEqual(frame.frameSideBuildings.enemy, [wall]);
  assert.ok(frame.wallTileSet.has(400050));
  assert.deepEqual([...selection.selectedIds], [soldier.id]);
});

test('a hunter detects a dived submarine within its vision, but never a dived Zeus', () => {
  startEmpty();
  const boat = makeUnit('SUBMARINE', 1600, 1600, 'player2');
  const zeus = makeUnit('ZEUS_SUB', 1600, 1600, 'player2');
  for (const dived of [boat, zeus]) give(dived, { subSurfaced: false, subDiveProgress: 0 });
  const destroyer = makeUnit('DESTROYER', 1600 + 9 * 32 + 20, 1600, 'player');
  destroyer.vision = 9 * 32;
  stepHeadlessMatch();
  assert.deepEqual([...frame.detectedSubIds], []);
  destroyer.x = 1600 + 9 * 32 - 20;
  stepHeadlessMatch();
  assert.deepEqual([...frame.detectedSubIds], [boat.id]);
});

test('a frame counts as 1/60 s unless the display is clearly faster', () => {
  const cases = [
    [0, 1],
    [0.0164, 1],
    [0.05, 1],
    [1 / 120, 0.5],
  ] as const;
  for (const [dt, share] of cases) assert.equal(frameTick60Of(dt), share, `${dt} s`);
});

test('a frozen match updates the fog, but its clock stands still', () => {
  startEmpty();
  clock.timeScale = 0;
  const at = clock.gameTime;
  clock.fogFrameCounter = 0;
  play(0.1);
  assert.equal(clock.gameTime, at);
  assert.equal(clock.fogFrameCounter, 2);
});
