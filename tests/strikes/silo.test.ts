/*
 * Follows a silo's strike from the order to the fallout. `fireMissiles` only starts the opening of
 * the lid; the missile appears later, out of `updateBuildings`, and is then moved by
 * `updateMissiles`. `play` therefore runs both in every step, the flight first and the buildings
 * after it. The tests look at the refusal of an order, the missile of each level, the loss of the
 * silo and the way a Splitter spreads its warheads.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { updateBuildings } from '../../src/match/economy/building-tick';
import { fireMissiles, siloStrikeRefusal } from '../../src/match/strikes/silo';
import { siloRiseDist } from '../../src/match/strikes/silo-round';
import { splitterSplit } from '../../src/match/strikes/splitter';
import { type Building, makeBuilding } from '../../src/match/world/entity';
import { type SideKey, T_GRASS } from '../../src/match/world/match-setup';
import { field, sides } from '../../src/match/world/state';
import { lost } from '../combat/field';
import { dummy, HERE, openRange, wait } from './range';

beforeEach(() => openRange(T_GRASS));

const STEP = 1 / 60;

/** A finished silo 800 px west of `HERE`. */
function makeSilo(fields: Partial<Building> = {}, side: SideKey = 'player'): Building {
  return Object.assign(makeBuilding('MISSILE_LAUNCHER', 6, 19, side), { powered: true, ...fields });
}

/**
 * `wait` leaves buildings alone, so they are updated here, in the same step of 1/60 s that `wait`
 * uses by default.
 */
function play(seconds: number, everyStep?: () => void): void {
  wait(seconds, () => {
    updateBuildings(STEP);
    everyStep?.();
  });
}

test('one silo that can fire is enough; otherwise the player learns why none can fire', () => {
  const reloading = makeSilo({ attackTimer: 12.3 });
  const later = makeSilo({ attackTimer: 20 });
  const building = makeSilo({ constructing: true });
  const dark = makeSilo({ powered: false });
  const ready = makeSilo();
  const cases: [silos: Building[], east: number, text: string | undefined][] = [
    [[reloading, dark, ready], 0, undefined],
    [[dark, building, later, reloading], 0, 'Reloading! (13s)'],
    [[dark, building], 0, 'Silo is upgrading!'],
    [[ready, dark], 3000, 'No power!'],
    [[ready], 3000, 'Out of range!'],
    [[], 0, 'No launchers ready!'],
  ];
  for (const [silos, east, text] of cases) {
    // Reloading is named before power and upgrading, with the shortest wait rounded up: 12.3 s
    // gives 13, although the silo with 20 s comes earlier in the list. The distance is the last
    // reason: with one silo ready but too far away and another dark, the player reads about the
    // power.
    assert.equal(siloStrikeRefusal(silos, HERE.x + east, HERE.y)?.text, text);
  }
});

test('an upgrade after the order doesn’t change the missile that a silo fires', () => {
  const cases = [
    // `reload`: seconds until the next order. `damage`: in the middle of the blast. `clouds`: number of fallout clouds.
    { level: 1, reload: 25, damage: 440, clouds: 0 },
    { level: 2, reload: 35, damage: 660, clouds: 0 },
    { level: 3, reload: 120, damage: 990, clouds: 7 },
  ];
  for (const { level, reload, damage, clouds } of cases) {
    openRange(T_GRASS);
    const silo = makeSilo({ upgradeLevel: level });
    const target = dummy('TANK', 'enemy', 0);
    fireMissiles([silo], HERE.x, HERE.y);
    // The 0.9 s on top of the reload are the time in which the lid opens.
    assert.equal(silo.attackTimer.toFixed(1), (reload + 0.9).toFixed(1));
    // The level changes between order and launch. The missile must keep the level of the order, or
    // each round of this loop would fire a Splitter.
    silo.upgradeLevel = 4;
    play(0.8);
    assert.equal(field.missiles.length, 0, 'the lid is still opening');
    play(0.2);
    assert.equal(field.missiles.length, 1);
    let hit = 0;
    // Keeps only the first damage, because the fallout of a level 3 missile could add to it in
    // later steps.
    play(8, () => (hit ||= lost(target)));
    assert.deepEqual([hit, field.radiationClouds.length, lost(silo)], [damage, clouds, 0], `level ${level}`);
    assert.equal(sides.gameStats.player[level < 3 ? 'missilesFired' : 'nukesFired'], 1);
  }
});

test('a silo that is lost before its lid is open launches nothing', () => {
  const silo = makeSilo();
  fireMissiles([silo], HERE.x, HERE.y);
  play(0.5);
  // Halfway through the 0.9 s of the lid; the 2 s that follow go well past the moment of the
  // launch.
  silo.dead = true;
  play(2);
  assert.equal(field.missiles.length, 0);
});

test('a Splitter opens after seven tenths of its way, and its nine warheads come down around the aim', () => {
  const silo = makeSilo({ upgradeLevel: 4 });
  fireMissiles([silo], HERE.x, HERE.y);
  let openedAt = 0;
  const landings = new Map<object, [x: number, y: number]>();
  play(10, () => {
    for (const m of field.missiles) {
      if (m.phase !== 'split') continue;
      // `p0x` is where a warhead's own path begins, so the first one seen gives the place where
      // the Splitter opened. With 800 px to go, that is at most 240 px before the aim, less up to
      // 12 px for the length of a step.
      openedAt ||= HERE.x - m.p0x!;
      landings.set(m, [m.x - HERE.x, m.y - HERE.y]);
    }
  });
  assert.equal(field.missiles.length, 0);
  const way = HERE.x - silo.x;
  assert.ok(openedAt < 0.3 * way && openedAt > 0.3 * way - 12, `opened ${openedAt} px before its aim`);
  // Sorted by distance from the aim, the first three warheads form the inner ring at 130 px and
  // the other six the outer one at 250 px.
  const rings = [...landings.values()].map(([x, y]) => Math.hypot(x, y)).sort((a, b) => a - b);
  assert.equal(rings.length, 9);
  // The last recorded position is up to one step before the landing.
  assert.ok(
    rings.slice(0, 3).every((r) => Math.abs(r - 130) < 12) && rings.slice(3).every((r) => Math.abs(r - 250) < 12),
  );
  // Three times the 7 clouds that a single level 3 missile leaves.
  assert.equal(field.radiationClouds.length, 21);
});

test('a Splitter shot open on its way up still sends its warheads towards its aim', () => {
  const silo = makeSilo({ upgradeLevel: 4 });
  fireMissiles([silo], HERE.x, HERE.y);
  play(1.5);
  // Taken out of the list first, so that the count below sees only the nine warheads.
  const bus = field.missiles.pop()!;
  assert.equal(bus.phase, 'rising');
  splitterSplit(bus);
  // With a corner pointing ahead, a triangle of radius 130 reaches 130 px beyond the aim. Turned
  // the other way round it would reach only 65.
  const ahead = Math.max(...field.missiles.filter((m) => m.splitNuke).map((m) => m.tx - HERE.x));
  assert.equal(field.missiles.length, 9);
  assert.ok(ahead > 125, 'the triangle of nuclear warheads points along the line of attack');
});

test('a missile has risen out of its tube after 1.2 seconds', () => {
  // The distance grows up to 57 px and then stays there, however old the missile gets.
  assert.deepEqual(
    [0, 1.2, 9].map((age) => Math.round(siloRiseDist({ age }))),
    [0, 57, 57],
  );
});
