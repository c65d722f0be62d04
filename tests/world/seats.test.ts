/*
 * Checks who plays, who belongs together and what each side is credited with. Seats come from the
 * fixture, where single fields are overridden to make teams, co-pilots or a seat taken over by the
 * computer. Alliances, start positions, oil, statistics and standings are then derived from those
 * seats and compared with exact values.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { makeUnit } from '../../src/match/world/entity';
import { type SideKey, SLOT_BASES } from '../../src/match/world/match-setup';
import { canAfford, getOil, setOil, spendOil } from '../../src/match/world/oil';
import {
  controlSideOf,
  getActiveSlots,
  getAISlots,
  isAISlot,
  partnerSideOf,
  sideDisplayName,
} from '../../src/match/world/seats';
import { buildStandings, sbRowsFromWire, sbRowsToWire } from '../../src/match/world/standings';
import { getSpawnBase, resolveSpawnAssignments, scaleSlotBases } from '../../src/match/world/start-positions';
import { field, ground, match, sides } from '../../src/match/world/state';
import { statsDamage, statsOilSpent, statsTrained } from '../../src/match/world/statistics';
import { areAllies, isEnemySide, isPlayerSide, seatTeamKey } from '../../src/match/world/teams';
import { emptyWorld } from './fixture';

beforeEach(() => emptyWorld());

test('sides are allies if they are the same, in one team, or if one of them is neutral', () => {
  emptyWorld({ player: { team: 3 }, player2: { team: 3 }, enemy: { team: 1 } });
  // `enemy2` and `enemy3` have no team here, and two sides without a team are rivals, not members
  // of a common one.
  const cases: [SideKey | null, SideKey | null, boolean][] = [
    ['player', 'player2', true],
    ['player', 'enemy', false],
    ['enemy2', 'enemy3', false],
    ['enemy2', 'enemy2', true],
    ['neutral', 'enemy', true],
    [null, 'player', false],
    [null, null, false],
  ];
  for (const [a, b, expected] of cases) {
    assert.equal(areAllies(a, b), expected, `${a} and ${b}`);
    if (!a || !b) continue;
    const [keyA, keyB] = [seatTeamKey(a), seatTeamKey(b)];
    // Team keys must give the same answer as `areAllies`: equal keys mean friends, and key 0 is
    // friendly to all. Null sides are skipped above.
    assert.equal(keyA === keyB || keyA === 0 || keyB === 0, expected, `team keys of ${a} and ${b}`);
  }
  // `isPlayerSide` is true for neutral as well, so it doesn't prove that a side has a seat.
  assert.deepEqual([isPlayerSide('neutral'), isEnemySide('neutral'), isEnemySide('enemy')], [true, false, true]);
});

test('a computer can play for a player who dropped out, but the seat still counts as a player’s', () => {
  emptyWorld({ player2: { type: 'human', aiTakeover: true } });
  // The two functions differ on purpose here: `isAISlot` is true for the seat, while `getAISlots`
  // leaves it out.
  assert.equal(isAISlot('player2'), true);
  assert.deepEqual(
    getAISlots().map((slot) => slot.side),
    ['enemy'],
  );
});

test('a co-pilot commands the partner’s side, and has no side of its own in the match', () => {
  emptyWorld({ player2: { type: 'human', name: 'Bea', coOf: 'player' } });
  match.mpSharedControl = true;
  assert.deepEqual(
    [controlSideOf('player2'), partnerSideOf('player'), partnerSideOf('player2'), sideDisplayName('player')],
    ['player', 'player2', 'player', 'Player + Bea'],
  );
  // Shared control decides whether `coOf` counts: with it the co-pilot's seat is left out, without
  // it the same seat is active again.
  assert.equal(getActiveSlots().length, 2);
  match.mpSharedControl = false;
  assert.equal(getActiveSlots().length, 3);
});

test('start positions scale with the map, and rivals begin far apart', () => {
  ground.MAP_W = 320;
  scaleSlotBases();
  // Both coordinates follow the map's width; `MAP_H` is still 160.
  assert.deepEqual([SLOT_BASES[1].x, SLOT_BASES[1].y], [296, 290]);
  ground.MAP_W = 160;
  // Scaling rewrites the shared `SLOT_BASES`, so it has to run again once the width is back, or
  // the positions below would be those of the larger map.
  scaleSlotBases();
  match.spawnAssignments = { 1: 0 };
  resolveSpawnAssignments();
  assert.equal(match.spawnAssignments[1], undefined, 'a closed seat gives its position back');
  assert.deepEqual(getSpawnBase(0), { x: 8, y: 145, label: 'Bottom-Left' });
  assert.deepEqual(getSpawnBase(2), { x: 148, y: 5, label: 'Top-Right' });
});

test('a side’s oil and the oil that it has spent never fall below zero', () => {
  setOil('player', 100);
  assert.equal(canAfford(100), true);
  spendOil(100);
  // NaN must not be stored, since each comparison of size with it is false and sums with it remain
  // NaN.
  setOil('player', Number.NaN);
  assert.equal(getOil('player'), 0);
  setOil('player', -50);
  assert.equal(getOil('player'), 0);
  statsOilSpent('player', -400);
  assert.equal(sides.gameStats.player.oilSpent, 0);
});

test('statistics count only damage that was really done, and none to friends', () => {
  emptyWorld({ player: { team: 1 }, player2: { type: 'human', team: 1 } });
  const victim = makeUnit('TANK', 100, 100, 'player');
  victim.hp = 80;
  statsDamage(victim, 500, makeUnit('TANK', 0, 0, 'enemy'));
  statsDamage(victim, 500, makeUnit('TANK', 0, 0, 'player2'));
  statsDamage(makeUnit('DEER', 0, 0, 'neutral'), 10, victim);
  const { player, player2, enemy } = sides.gameStats;
  // Each blow counts for the 80 hit points left, not for 500. Counting doesn't lower `hp`, so two
  // blows make 160 taken, and a caller must count before it subtracts the damage. The ally's blow
  // and the deer earn nothing.
  assert.deepEqual([player.damageTaken, enemy.damageDealt, player2.damageDealt, player.damageDealt], [160, 80, 0, 0]);
  statsTrained('player', 'MEGA_TANK');
  assert.deepEqual([player.unitsBuilt, player.trainedExperimental, player.trainedVehicles], [1, 1, 0]);
});

test('standings count only living units, and list teams before players without a team', () => {
  emptyWorld({ player: { team: 0 }, enemy: { team: 2 } });
  makeUnit('TANK', 100, 100, 'enemy').dead = true;
  makeUnit('TANK', 100, 100, 'enemy');
  makeUnit('DEER', 100, 100, 'neutral');
  // The enemy's team 2 puts it first although the player's seat comes earlier; team 0 means no
  // team. The deer gets no row.
  const rows = buildStandings(getActiveSlots(), field.entities, sides.gameStats, () => 8, 'player');
  assert.deepEqual(
    rows.map(({ side, units, local }) => [side, units, local]),
    [
      ['enemy', 1, false],
      ['player', 0, true],
    ],
  );
});

test('a guest accepts standings only for players of its own match, and corrects invalid numbers', () => {
  emptyWorld({ enemy: { team: 2 } });
  // Rows without a list or for a seat that isn't active are dropped. In the others, the text '4'
  // becomes 4, 7.6 is rounded to 8, 2e12 is cut to 1e9, and −5 and the object become 0.
  const wire = [['player', 3, '4', 7.6, 0], ['player2', 9, 9, 9, 0], 'enemy', ['enemy', 2e12, -5, {}, 61], [null]];
  const rows = sbRowsFromWire(wire, getActiveSlots(), 'player');
  assert.deepEqual(sbRowsToWire(rows), [
    ['enemy', 1e9, 0, 0, 61],
    ['player', 3, 4, 8, 0],
  ]);
  // An object with a length isn't an array and yields no rows.
  assert.deepEqual(sbRowsFromWire({ length: 1 }, getActiveSlots(), 'player'), []);
});
