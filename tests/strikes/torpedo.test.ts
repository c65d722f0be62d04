/*
 * Runs torpedoes, dropped from the air or fired by a dived boat, against ships, other boats and
 * the shore. Each case opens its own sea and may turn part of `ground.tileMap` into land before
 * the launch. Once in the water, a torpedo is one of `field.missiles`, so `wait` moves it; a
 * falling one must be moved by `updateBombs` first.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { spawnTorpedoBomb, updateBombs } from '../../src/match/strikes/bombs';
import { fireSubTorpedo } from '../../src/match/strikes/torpedo';
import type { Unit } from '../../src/match/world/entity';
import { T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import { field, ground } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { lost } from '../combat/field';
import { dummy, HERE, openRange, wait } from './range';

test('a dropped torpedo starts towards its target, and not towards the shore', () => {
  for (const towards of [-1, 1]) {
    openRange(T_WATER);
    const prey = dummy('PT_BOAT', 'enemy', 100 * towards);
    // The land begins right behind the torpedo.
    ground.tileMap = ground.tileMap!.map((kind, i) =>
      ((i % ground.MAP_W) + 0.5 - HERE.x / TILE) * towards < -1 ? T_GRASS : kind,
    );
    // The second point lies 16 px on the far side from the prey, in the one column of water left
    // before the land. With the prey in the east, columns up to 30 are grass and the torpedo
    // starts at the edge of columns 31 and 32. The half tile in the condition above makes the map
    // for the west an exact mirror image.
    spawnTorpedoBomb(HERE.x, HERE.y, HERE.x - 16 * towards, HERE.y, 'player', 90, 25, null);
    // `wait` doesn't move bombs, so the fall is stepped here with the same 1/60 s.
    wait(6, () => updateBombs(1 / 60));
    assert.equal(lost(prey), 90);
  }
});

interface Run {
  prey: UnitType;
  /** Called after every step of the torpedo's run. */
  meanwhile?: (prey: Unit, boat: Unit) => void;
  /** Px from the boat to the shore in the east. */
  shoreAt?: number;
  /**
   * Whether the prey loses the full 90. The ship beside it must stay unharmed in every run.
   */
  hits: boolean;
}

const RUNS: Record<string, Run> = {
  'a ship that turns away': { prey: 'PT_BOAT', meanwhile: (prey) => (prey.y += 1), hits: true },
  'another dived boat, even if the boat that fired was sunk': {
    prey: 'SUBMARINE',
    // The boat is lost after the first step, with the torpedo already on its way, so the run must
    // not depend on the boat that fired.
    meanwhile: (_, boat) => (boat.dead = true),
    hits: true,
  },
  'nobody once its target is lost': { prey: 'PT_BOAT', meanwhile: (prey) => (prey.dead = true), hits: false },
  'nobody beyond the shore': { prey: 'ACV', shoreAt: 96, hits: false },
};

for (const [whom, { prey: type, meanwhile, shoreAt, hits }] of Object.entries(RUNS)) {
  test(`a dived boat's torpedo strikes ${whom}`, () => {
    openRange(T_WATER);
    const boat = dummy('SUBMARINE', 'player', 0);
    const prey = dummy(type, 'enemy', 144);
    // Ten px from the prey and hostile too, so it would be hit by a torpedo that struck whatever
    // came near. The ship that turns away even passes it.
    const alongside = dummy('PT_BOAT', 'enemy', 144, 10);
    if (shoreAt) {
      // A shore at 96 px begins at column 35. The prey, at 144 px, stands in column 36 and so on
      // land, where the torpedo can't follow.
      const shore = (HERE.x + shoreAt) / TILE;
      ground.tileMap = ground.tileMap!.map((kind, i) => (i % ground.MAP_W >= shore ? T_GRASS : kind));
    }
    fireSubTorpedo(boat, prey, 90);
    wait(5, () => meanwhile?.(prey, boat));
    assert.deepEqual([field.missiles.length, lost(prey), lost(alongside)], [0, hits ? 90 : 0, 0]);
  });
}
