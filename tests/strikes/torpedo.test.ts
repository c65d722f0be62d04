import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fireSubTorpedo } from '../../src/match/strikes/torpedo';
import type { Unit } from '../../src/match/world/entity';
import { T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import { field, ground } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { lost } from '../combat/field';
import { dummy, HERE, openRange, wait } from './range';

interface Run {
  prey: UnitType;
  /** What happens in every step of the run. */
  meanwhile?: (prey: Unit, boat: Unit) => void;
  /** Land begins so many px east of the boat. */
  shoreAt?: number;
  hits: boolean;
}

const RUNS: Record<string, Run> = {
  'a ship that turns away': { prey: 'PT_BOAT', meanwhile: (prey) => (prey.y += 1), hits: true },
  'a dived boat, though its own was sunk meanwhile': {
    prey: 'SUBMARINE',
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
    const alongside = dummy('PT_BOAT', 'enemy', 144, 10);
    if (shoreAt) {
      const shore = (HERE + shoreAt) / TILE;
      ground.tileMap = ground.tileMap!.map((kind, i) => (i % ground.MAP_W >= shore ? T_GRASS : kind));
    }
    fireSubTorpedo(boat, prey, 90);
    wait(5, () => meanwhile?.(prey, boat));
    assert.deepEqual([field.missiles.length, lost(prey), lost(alongside)], [0, hits ? 90 : 0, 0]);
  });
}
