/*
 * Checks which teams are still in the match and what the player is told when it ends. The tests
 * put buildings into frame.frameBuildings by hand and call checkTeamVictory directly, then read
 * its results from standing.activeTeams, from the statistics of the sides and from two hooks that
 * record their calls. All of this is shared state, so openContest lays out a fresh field before
 * each test and again for each case of a table.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, test } from 'node:test';
import { checkTeamVictory, standing } from '../../src/match/combat/victory';
import type { BuildingType } from '../../src/match/world/buildings';
import { makeBuilding } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { type SeatKey, T_GRASS } from '../../src/match/world/match-setup';
import { clock, frame, match, sides, type VictoryCondition } from '../../src/match/world/state';
import { openField } from './field';

beforeEach(openContest);
after(() => Object.assign(hooks, { showEndScreen: undefined, playUI: undefined }));

function openContest(): void {
  openField(() => T_GRASS);
  Object.assign(match, { sandboxMode: false, victoryCondition: 'command' });
}

test('the victory condition decides which buildings keep a side in the match', () => {
  const cases: [VictoryCondition, BuildingType, stands: boolean][] = [
    ['command', 'COMMAND_CENTER', true],
    ['command', 'VEHICLE_FACTORY', false],
    ['buildings', 'OIL_DERRICK', true],
    ['base', 'GUN_TURRET', true],
    ['base', 'OIL_DERRICK', false],
    ['base', 'WALL', false],
  ];
  for (const [rule, building, stands] of cases) {
    openContest();
    // This has to follow openContest, which sets the condition back to 'command'.
    match.victoryCondition = rule;
    frame.frameBuildings = [makeBuilding('COMMAND_CENTER', 5, 5, 'player'), makeBuilding(building, 20, 20, 'enemy')];
    checkTeamVictory();
    // A side without a team counts as a team of its own, named by an s and the side: enemy becomes
    // senemy.
    assert.equal(standing.activeTeams.has('senemy'), stands, `${building} under ${rule}`);
  }
});

test('a match ends for the player when at most one team is left, or when their own is out', () => {
  const cases: [left: SeatKey[], ending: string[]][] = [
    [['player', 'enemy', 'enemy2'], []],
    [['player', 'enemy'], []],
    [['player'], ['won', 'victory']],
    [
      ['enemy', 'enemy2'],
      ['lost', 'defeat'],
    ],
    [['enemy'], ['lost', 'defeat']],
    [[], ['lost', 'defeat']],
  ];
  for (const [left, ending] of cases) {
    openContest();
    const noticed: string[] = [];
    hooks.showEndScreen = (win) => noticed.push(win ? 'won' : 'lost');
    hooks.playUI = (tone) => noticed.push(tone);
    frame.frameBuildings = left.map((side, i) => makeBuilding('COMMAND_CENTER', 5 + 10 * i, 5, side));
    checkTeamVictory();
    // The order counts too: the end screen comes before the tone. While two teams are left the
    // list must stay empty, so an ending that comes too early also fails here.
    assert.deepEqual(noticed, ending, `sides still standing: ${left}`);
  }
});

test('a defeated side keeps the time of its defeat, and its team plays on with an ally', () => {
  for (const slot of match.gameSlots) if (slot.side.startsWith('enemy')) Object.assign(slot, { type: 'ai', team: 2 });
  frame.frameBuildings = [
    makeBuilding('COMMAND_CENTER', 5, 5, 'player'),
    makeBuilding('COMMAND_CENTER', 20, 20, 'enemy2'),
  ];
  // The fraction shows that the time is cut to whole seconds: 125.7 becomes 125, where rounding
  // would give 126. The second check at 200 must not overwrite it.
  clock.gameTime = 125.7;
  checkTeamVictory();
  clock.gameTime = 200;
  checkTeamVictory();
  assert.deepEqual([...standing.activeTeams].sort(), ['splayer', 't2']);
  assert.equal(sides.gameStats.enemy.eliminatedAt, 125);
  assert.equal(sides.gameStats.enemy2.eliminatedAt, 0);
});
