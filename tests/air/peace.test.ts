import assert from 'node:assert/strict';
import { test } from 'node:test';
import { airPeaceTurnBack } from '../../src/match/air/fuel';
import { airOpSet } from '../../src/match/air/missions';
import { carrierRecall } from '../../src/match/air/recovery';
import { issueAttack } from '../../src/match/orders/attacks';
import { setPatrol } from '../../src/match/orders/formations';
import { issueMove } from '../../src/match/orders/moves';
import { type Aircraft, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { TILE } from '../../src/match/world/match-setup';
import { peaceBlockedAt } from '../../src/match/world/peace';
import { ground, match } from '../../src/match/world/state';
import { UDEF } from '../../src/match/world/units';
import { buildAirfield, notes, park, play, startFlyingDay } from './flying-day';

/** Starts peace time. `player` owns the columns from `west` up to `east` and from `eastAgain` on. */
function drawBorder(east: number, west = 0, eastAgain = Infinity): void {
  match.peaceTime = 60;
  ground.peaceCells = Array.from({ length: ground.MAP_W * ground.MAP_H }, (_, i) => {
    const tx = i % ground.MAP_W;
    return (tx >= west && tx < east) || tx >= eastAgain ? 'player' : 'player2';
  });
}

test('jets refuse orders across a peace border with one message, and a jet that reaches the border turns back', () => {
  startFlyingDay();
  const base = buildAirfield();
  const jets = park(base, 'FIGHTER', 'FIGHTER', 'BOMBER');
  const border = 80;
  drawBorder(border);
  for (const jet of jets) assert.equal(issueMove(jet, (border + 5) * TILE, 900), false);
  assert.deepEqual(notes, ['Peace time: target is outside your territory']);

  const jet = makeUnit('FIGHTER', border * TILE - 2, 900, 'player');
  Object.assign(jet, { state: 'moving', facingAngle: 0, path: [{ x: border * TILE + 200, y: 900 }] });
  assert.ok(airPeaceTurnBack(jet, jet.x, jet.y, 1 / 60));
  assert.ok(jet.path[0].x < border * TILE - 200);
  assert.ok(Math.hypot(jet.vx, jet.vy) > 4, 'the jet never stands still');
});

test('jets land on an Airfield from the east when the way in from the west crosses a peace border', () => {
  startFlyingDay();
  const base = buildAirfield();
  const [jet] = park(base, 'FIGHTER');
  issueMove(jet, base.x - 400, base.y + 900);
  play(12);
  match.peaceTime = 60;
  const edge = Math.floor((base.x - 180) / TILE);
  ground.peaceCells = Array.from({ length: ground.MAP_W * ground.MAP_H }, (_, i) => {
    const isNorth = i < ground.MAP_W * 80;
    return isNorth && i % ground.MAP_W < edge ? 'player2' : 'player';
  });
  assert.ok(peaceBlockedAt('player', base.x - 287, base.y - 45));
  carrierRecall(jet, base);
  assert.equal(jet.flight.airDir, -1);
  play(60, () => jet.state === 'docked');
  assert.equal(jet.state, 'docked');
});

test('jets land on their Airfield in peace time, however near the borders and the edge of the map are', () => {
  // The Airfield's west end lies at column 70.
  for (const [place, west, east] of [
    [0, 70, 78],
    [0, 67, 81],
    [0, 65, 83],
    [-67, 0, 13],
  ]) {
    startFlyingDay();
    const base = buildAirfield(place);
    drawBorder(east, west);
    const types = ['FIGHTER', 'BOMBER', 'STEALTH_BOMBER', 'AWACS', 'RAPIER', 'B2'] as const;
    const jets = types.map((type, i) => makeUnit(type, base.x, base.y + 90 * i, 'player') as Aircraft);
    for (const jet of jets) {
      jet.homeBaseId = base.id;
      carrierRecall(jet, base);
    }
    play(120, () => jets.every(({ state }) => state === 'docked'));
    assert.deepEqual(
      jets.filter(({ state }) => state !== 'docked').map(({ type }) => type),
      [],
      `between columns ${west} and ${east}`,
    );
  }
});

test('a jet whose order leads across a peace border turns back there and keeps flying', () => {
  const orders: Record<string, (jet: Unit) => void> = {
    move: (jet) => issueMove(jet, 100 * TILE, jet.y),
    patrol: (jet) => setPatrol(jet, 100 * TILE, jet.y),
    attack: (jet) => issueAttack(jet, makeBuilding('RADAR', 85, 60, 'player2').id),
  };
  for (const [name, give] of Object.entries(orders)) {
    startFlyingDay();
    drawBorder(80, 0, 90);
    const jet = makeUnit('FIGHTER', 70 * TILE, 60.5 * TILE, 'player');
    give(jet);
    play(10);
    const { x, y } = jet;
    let farthest = 0;
    play(5, () => {
      farthest = Math.max(farthest, Math.hypot(jet.x - x, jet.y - y));
      return false;
    });
    assert.ok(farthest > 2 * TILE, `${name}: ${Math.round(farthest)} px`);
  }
});

test('the player is told once when a peace border stops a group of aircraft on their way', () => {
  const move = (craft: Unit) => issueMove(craft, 100 * TILE, craft.y);
  const attack = (craft: Unit) => issueAttack(craft, makeBuilding('RADAR', 85, 60, 'player2').id);
  for (const [type, give] of [
    ['THUNDERHAWK', move],
    ['HELICOPTER', attack],
    ['FIGHTER', move],
  ] as const) {
    startFlyingDay();
    drawBorder(80, 0, 90);
    for (const ty of [60, 63]) give(makeUnit(type, 74 * TILE, ty * TILE, 'player'));
    play(20);
    assert.deepEqual(notes, [`Peace time: ${UDEF[type].name} cannot cross the border`]);
  }
});

test('the player is not told again and again of a peace border on the way to an Air Operation', () => {
  startFlyingDay();
  const base = buildAirfield();
  park(base, 'FIGHTER');
  drawBorder(95, 0, 100);
  airOpSet(base, 120 * TILE, base.y);
  play(60);
  assert.equal(notes.length, 1);
});
