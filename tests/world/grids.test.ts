/*
 * Checks the grids that find units and buildings near a point against plain loops over all units,
 * and pins down what callers may rely on. A search can return more than lies within the radius, so
 * the tests filter by distance before they compare. The grids are snapshots: they are built from a
 * list of entities, and the searches then read what was filed.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { type Building, type Entity, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import {
  airGridQuery,
  blastAddBuildings,
  bldgGridBegin,
  bldgGridEnd,
  bldgGridNote,
  buildCombatGrid,
  buildSpatialGrid,
  combatFirstSeenInto,
  combatQuery,
  combatQueryCopy,
  combatQueryHostile,
  gridQuery,
  reachDSq,
} from '../../src/match/world/grids';
import { random, seedChance } from '../../src/match/world/random';
import { field } from '../../src/match/world/state';
import { areAllies, seatTeamKey } from '../../src/match/world/teams';
import { emptyWorld } from './fixture';

beforeEach(() => emptyWorld());

/**
 * Runs one full pass over the buildings and returns whether the grid had to be rebuilt.
 */
function notePass(buildings: Building[]): boolean {
  bldgGridBegin();
  for (const building of buildings) bldgGridNote(building);
  return bldgGridEnd();
}

test('a search around a point finds the same units as a check of every unit, even beyond the edge of the map', () => {
  seedChance(7);
  // Yields −90 up to 5210, while the map spans 0 to 5120, so some units and search points lie
  // outside it.
  const place = () => random() * 5300 - 90;
  for (let i = 0; i < 600; i++) {
    const unit = makeUnit('TANK', place(), place(), i % 9 ? 'player' : 'enemy');
    unit.tk = seatTeamKey(unit.side);
  }
  const units = field.entities as Unit[];
  buildCombatGrid(units, []);
  for (let i = 0; i < 200; i++) {
    const [x, y, r] = [place(), place(), random() * 700];
    const isNear = (e: Entity) => (e.x - x) ** 2 + (e.y - y) ** 2 <= r * r;
    const byId = (a: Entity, b: Entity) => a.id - b.id;
    // Sorted by id because a search doesn't promise the order in which the units were made.
    assert.deepEqual(combatQueryCopy(x, y, r).filter(isNear).sort(byId), units.filter(isNear));
    const hostile = (e: Entity) => isNear(e) && !areAllies(e.side, 'player');
    const met = combatQueryHostile(x, y, r, seatTeamKey('player'));
    // The hostile hits are filtered before the second search starts, as arguments are evaluated
    // from left to right; the comparison holds even if both searches share a list. Here the order
    // must match too.
    assert.deepEqual(met.filter(hostile), combatQuery(x, y, r).filter(hostile));
  }
  const walked = combatQuery(1000, 1000, 300);
  // A snapshot is needed, since comparing the list with itself would prove nothing.
  const before = [...walked];
  for (let x = 1000; x < 5000; x += 100) combatQueryCopy(x, 4000, 300);
  assert.deepEqual(walked, before, 'a copy must not change the list that another loop still reads');

  // The first centre appears twice, so overlapping hits are certain and a missing check for
  // duplicates would show.
  const centres = [units[0], units[1], units[0]];
  const plain = centres.flatMap(({ x, y }) => combatQueryCopy(x, y, 900));
  const firstSeen: Entity[] = [];
  combatFirstSeenInto(firstSeen, centres, 900, (entity): entity is Entity => !entity.dead);
  assert.deepEqual(new Set(firstSeen), new Set(plain));
  assert.equal(firstSeen.length, new Set(plain).size, 'each unit is listed once');
});

test('a search for enemies finds nobody among one team, unless a new unit has no team key yet', () => {
  const guard = makeUnit('TANK', 100, 100, 'player');
  guard.tk = seatTeamKey('player');
  buildCombatGrid([guard], []);
  assert.equal(combatQueryHostile(100, 100, 50, guard.tk).length, 0);
  buildCombatGrid([guard, makeUnit('TANK', 100, 100, 'enemy')], []);
  // The result includes the guard itself: with a keyless unit about, the search doesn't sort out
  // friends, so callers still have to check who is an ally.
  assert.equal(combatQueryHostile(100, 100, 50, guard.tk).length, 2);
});

test('aircraft have a grid of their own, and dead, docked or garrisoned units are in no grid', () => {
  makeUnit('TANK', 63.9, 10, 'player');
  makeUnit('HELICOPTER', 63.9, 10, 'player');
  makeUnit('TANK', 63.9, 10, 'player').dead = true;
  makeUnit('INFANTRY', 63.9, 10, 'player').state = 'garrisoned';
  makeUnit('FIGHTER', 63.9, 10, 'player').state = 'docked';
  buildSpatialGrid(field.entities);
  // Radius 65 reaches back from 128 to 63 and finds the tank at 63.9; radius 60 ends at 68 and
  // misses it.
  assert.deepEqual([gridQuery(128, 10, 65).length, gridQuery(128, 10, 60).length], [1, 0]);
  assert.equal(airGridQuery(128, 10, 65).length, 1);
  assert.equal(gridQuery(Number.NaN, 10, 65).length, 0);
});

test('a blast at the wall of a large building hits the building once', () => {
  const airfield = makeBuilding('AIRFIELD', 16, 10, 'enemy');
  buildCombatGrid([], [airfield]);
  notePass([airfield]);
  // Ten pixels left of the wall, a blast of radius 20 touches the building but not its centre, so
  // the ordinary search comes back empty.
  const x = airfield.x - airfield.w / 2 - 10;
  const struck = combatQueryCopy(x, airfield.y, 20);
  assert.equal(struck.length, 0);
  assert.deepEqual(blastAddBuildings(struck, x, airfield.y, 20), [airfield]);
  const whole = combatQueryCopy(airfield.x, airfield.y, 300);
  assert.deepEqual(
    blastAddBuildings(whole, airfield.x, airfield.y, 300),
    [airfield],
    'its centre was in reach already',
  );
});

test('the grid of buildings is rebuilt only after a change', () => {
  const buildings = [makeBuilding('BARRACKS', 10, 10, 'player'), makeBuilding('WALL', 20, 20, 'player')];
  // The first pass fills the grid, the same list again changes nothing, and a building that is
  // merely no longer noted counts as a change.
  assert.deepEqual([notePass(buildings), notePass(buildings), notePass(buildings.slice(1))], [true, false, true]);
});

test('the distance to a building is measured to its edge', () => {
  const factory = makeBuilding('VEHICLE_FACTORY', 10, 10, 'player');
  // Of the 100 pixels to the right, 32 lie inside the factory, which leaves 68; the 10 downward
  // are within its height and add nothing. The result is squared.
  assert.equal(reachDSq({ x: factory.x + 100, y: factory.y + 10 }, factory), 68 ** 2);
});
