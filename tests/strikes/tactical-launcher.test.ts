/*
 * Orders strikes from tactical launchers and checks how their stockpile, queue and Auto Target use
 * up the missiles. A launcher that is ready fires at once; further strikes wait in its
 * `strikeQueue` and take a missile from `ammo` only when they are fired. `serve` does the regular
 * work of the launchers between the steps of the flight, while `strike` sends an order through
 * `carryOut` as a player's click does. Purchases, refusals and research are tested on the same
 * launchers.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { reloadTick } from '../../src/match/combat/reload';
import { carryOut } from '../../src/match/order';
import { updateTacticalAutoTarget } from '../../src/match/strikes/tactical-auto-target';
import {
  buyTacticalMissile,
  tacticalFireOrQueue,
  tacticalInboundTargets,
  updateTacticalStrikeQueue,
} from '../../src/match/strikes/tactical-launcher';
import { type Building, type Entity, makeBuilding } from '../../src/match/world/entity';
import { T_GRASS, TILE } from '../../src/match/world/match-setup';
import { getOil, setOil } from '../../src/match/world/oil';
import { field, fog, sides } from '../../src/match/world/state';
import { lost } from '../combat/field';
import { dummy, HERE, openRange, wait } from './range';

const DAMAGE = 180;

beforeEach(() => {
  openRange(T_GRASS);
  fog.noFog = true;
});

/** A launcher `east` px from `HERE`, with `ammo` missiles. */
function launcher(ammo: number, east = 0, fields: Partial<Building> = {}): Building {
  return Object.assign(makeBuilding('TACTICAL_LAUNCHER', (HERE.x + east) / TILE, HERE.y / TILE, 'player'), {
    powered: true,
    ammo,
    ...fields,
  });
}

/** Lets the launchers work for `seconds`. */
function serve(seconds: number, ...launchers: Building[]): void {
  // The order within a step matters: the timer runs down first, then a waiting strike may use the
  // launcher, and Auto Target gets its turn only after that.
  wait(seconds, () => {
    for (const one of launchers) {
      reloadTick(one, 'attackTimer', 1 / 60);
      updateTacticalStrikeQueue(one);
      updateTacticalAutoTarget(one);
    }
  });
}

/**
 * Sends the place and the id of the target: the place is where the click fell, the id lets a
 * strike that waits find a target that has moved.
 */
function strike(one: Building, { x, y, id }: Entity) {
  return carryOut({ action: 'TACTICAL', launcherIds: [one.id], wx: x, wy: y, targetId: id }, 'player');
}

test('every click on a tank fires one missile, as long as there are any', () => {
  const one = launcher(5);
  const tank = dummy('TANK', 'enemy', 600);
  // Four clicks go through silently. The fifth takes the last missile and comes with a note, and
  // the sixth is refused with the same words.
  const answers = Array.from({ length: 6 }, () => strike(one, tank));
  assert.deepEqual(
    answers.map(({ taken, isLast }) => [taken.length, isLast]),
    [...Array(4).fill([1, false]), [1, true], [0, undefined]],
  );
  const empty = 'Stockpile empty — all missiles on their way';
  assert.deepEqual([answers[3].note, answers[4].note?.text, answers[5].refusal?.text], [undefined, empty, empty]);
  wait(1 / 60);
  // The count includes strikes that still wait in the queue, not just the missile in the air.
  assert.deepEqual(
    tacticalInboundTargets('player').map(({ e, count }) => [e.id, count]),
    [[tank.id, 5]],
  );
  // All five clicks were made at the old place, 300 px away, yet all five missiles have to hit: 5
  // × 180 = 900.
  tank.y += 300;
  serve(12, one);
  assert.equal(lost(tank), 5 * DAMAGE, 'the strikes that waited follow the tank');
});

test('a queued strike waits for power, and costs no missile if its target dies first', () => {
  const one = launcher(3);
  const [first, second] = [dummy('TANK', 'enemy', 500), dummy('TANK', 'enemy', -500)];
  // The first strike leaves at once and takes `ammo` from 3 to 2; the second one at `first` and
  // the one at `second` wait.
  for (const tank of [first, first, second]) strike(one, tank);
  first.dead = true;
  one.powered = false;
  serve(3, one);
  assert.deepEqual([one.ammo, one.strikeQueue.length], [2, 2]);
  // With power again, the strike at the dead tank is dropped for free and the next one is fired.
  // One missile is left, not zero.
  one.powered = true;
  serve(4, one);
  assert.deepEqual([one.ammo, one.strikeQueue.length, lost(second)], [1, 0, DAMAGE]);
});

test('a refused strike gives one reason, the one that the player can remove most easily', () => {
  const cases: [launchers: Partial<Building>[], says: string][] = [
    [[{ ammo: 0 }, { attackTimer: 1 }], 'No missiles! Buy one first.'],
    [[{ powered: false }, { upgrading: true }], 'Launcher is upgrading!'],
    [[{ powered: false }, { constructing: true }], 'No power!'],
    [[{ constructing: true }], 'No launchers ready!'],
    [[{}], 'Out of range!'],
  ];
  for (const [states, says] of cases) {
    const launchers = states.map((fields) => launcher(1, 0, fields));
    // At 41 tiles every launcher here is out of range, as the last case shows. Each of the other
    // reasons is therefore named before the distance.
    assert.equal(tacticalFireOrQueue(launchers, HERE.x + 41 * TILE, HERE.y).refusal?.text, says);
  }
});

test('a purchase buys one missile for each launcher that isn’t full, while the oil lasts', () => {
  const cases: [oil: number, launchers: Partial<Building>[], bought: number, says?: string][] = [
    [150, [{}, {}], 1],
    [900, [{ ammo: 9, ammoQueue: 1 }, { constructing: true }], 0, 'Stockpile full!'],
    [100, [{}, { constructing: true }], 0, 'Not enough oil! ($150 per missile)'],
    [900, [], 0],
  ];
  for (const [oil, states, bought, says] of cases) {
    setOil('player', oil);
    // Oil for one missile and two launchers: one is bought and nothing is refused. A missile on
    // order counts as stock, so 9 and 1 make a full launcher. An empty list buys nothing and gives
    // no reason.
    const { taken, refusal } = buyTacticalMissile(states.map((fields) => launcher(0, 0, fields)));
    assert.deepEqual([taken.length, getOil('player'), refusal?.text], [bought, oil - 150 * bought, says]);
  }
});

test('Auto Target fires one missile at a time, at tanks before walls and never at aircraft', () => {
  const one = launcher(4, 0, { upgradeLevel: 2 });
  // The wall is only 4 tiles away and the helicopter 200 px, the tank 700 px. If the nearest
  // target were chosen, the tank wouldn't be the first to be hit.
  const wall = makeBuilding('WALL', HERE.x / TILE + 4, HERE.y / TILE, 'enemy');
  wall.hp = wall.maxHp = 1e6;
  dummy('HELICOPTER', 'enemy', 0, 200);
  const tank = dummy('TANK', 'enemy', 700);
  serve(2, one);
  assert.deepEqual([one.ammo, field.missiles.length], [3, 1], 'it waits for the first to land');
  serve(4, one);
  assert.ok(lost(tank) > 0 && lost(wall) === 0);
  tank.dead = true;
  serve(8, one);
  assert.ok(lost(wall) > 0);
});

test('research gives tactical missiles more range and damage', () => {
  // The range has to grow past 41 tiles, where the launchers above are refused, to at least 43.
  // The damage goes from 180 to 225, a quarter more.
  Object.assign(sides.techResearch.player, { tacticalRange: 1, tacticalDamage: 2 });
  const tank = dummy('TANK', 'enemy', 43 * TILE);
  tacticalFireOrQueue([launcher(1)], tank.x, tank.y, tank.id);
  wait(8);
  assert.equal(lost(tank), 225);
});
