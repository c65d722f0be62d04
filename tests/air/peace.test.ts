import assert from 'node:assert/strict';
import { test } from 'node:test';
import { airPeaceTurnBack } from '../../src/match/air/fuel';
import { carrierRecall } from '../../src/match/air/recovery';
import { issueMove } from '../../src/match/orders/moves';
import { makeUnit } from '../../src/match/world/entity';
import { TILE } from '../../src/match/world/match-setup';
import { peaceBlockedAt } from '../../src/match/world/peace';
import { ground, match } from '../../src/match/world/state';
import { buildAirfield, notes, park, play, startFlyingDay } from './flying-day';

/** The first player's ground ends at that column of tiles. */
function drawBorder(tx: number): void {
  match.peaceTime = 60;
  ground.peaceCells = Array.from({ length: ground.MAP_W * ground.MAP_H }, (_, i) =>
    i % ground.MAP_W < tx ? 'player' : 'player2',
  );
}

test('jets stay on their side of a border: orders beyond it are refused once for all, and one held there turns back', () => {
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
  assert.ok(Math.hypot(jet.vx, jet.vy) > 4, 'it never stands still');
});

test('an Airfield whose west lies beyond the border is landed on from the east', () => {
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
