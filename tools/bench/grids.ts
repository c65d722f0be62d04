/*
 * Races the game's combat grid against three spatial index packages and reports our median time
 * per frame beside that of the fastest package. All of them get the same units and the same search
 * points, and each frame builds the index anew before searching it, so the cost of building counts
 * as well.
 */
import Flatbush from 'flatbush';
import GridIndex from 'grid-index';
import KDBush from 'kdbush';
import { makeUnit } from '../../src/match/world/entity';
import { buildCombatGrid, combatQuery } from '../../src/match/world/grids';
import { field, ground } from '../../src/match/world/state';
import { type Figures, race } from './figures';

/**
 * Must be at least `QUERIES`, because each search is centred on a different unit.
 */
const ENTITIES = 2000;
const RADIUS_PX = 320;
/** In a large battle, each frame searches for nearby units hundreds of times. */
const QUERIES = 500;
const FRAMES = 60;

/** One frame's work: rebuild the index, since everything moves, then search it. Returns how many entities it found. */
type FrameWork = () => number;

/** Compares our grid with well-maintained packages for spatial search, in ms per frame. */
export async function benchGrids(): Promise<Figures> {
  // The units are made while `field` holds empty collections, and the former ones are put back
  // afterwards, so the test units don't stay in the match.
  const before = { entities: field.entities, entityMap: field.entityMap };
  field.entities = [];
  field.entityMap = new Map();
  const units = Array.from({ length: ENTITIES }, () =>
    makeUnit('TANK', Math.random() * ground.WORLD_W, Math.random() * ground.WORLD_H, 'player'),
  );
  Object.assign(field, before);

  const ours = medianMs(() => {
    // `combatQuery` is given no index, so it depends on the grid having been built first.
    buildCombatGrid(units, []);
    return askAll((x, y) => combatQuery(x, y, RADIUS_PX).length);
  });

  const peers: Record<string, FrameWork> = {
    flatbush: () => {
      // Flatbush and KDBush need the number of items in advance, and can be searched only after
      // `finish()`. Flatbush stores boxes, so a unit is a box without size.
      const index = new Flatbush(ENTITIES);
      for (const { x, y } of units) index.add(x, y, x, y);
      index.finish();
      return askAll((x, y) => index.search(x - RADIUS_PX, y - RADIUS_PX, x + RADIUS_PX, y + RADIUS_PX).length);
    },
    kdbush: () => {
      const index = new KDBush(ENTITIES);
      for (const { x, y } of units) index.add(x, y);
      index.finish();
      return askAll((x, y) => index.range(x - RADIUS_PX, y - RADIUS_PX, x + RADIUS_PX, y + RADIUS_PX).length);
    },
    'grid-index': () => {
      // The second argument is the number of cells along a side, not their size: a cell is
      // `WORLD_W / 32` px wide.
      const index = new GridIndex(ground.WORLD_W, 32, 0);
      for (const [i, { x, y }] of units.entries()) index.insert(i, x, y, x, y);
      return askAll((x, y) => index.query(x - RADIUS_PX, y - RADIUS_PX, x + RADIUS_PX, y + RADIUS_PX).length);
    },
  };
  // Picks the package with the lowest median; in a tie, the earlier one stays.
  const [winner, peer] = Object.entries(peers)
    .map(([name, work]) => [name, medianMs(work)] as const)
    .reduce((best, next) => (next[1] < best[1] ? next : best));
  return { gridQueries: race(ours, peer, winner) };

  function askAll(ask: (x: number, y: number) => number): number {
    let met = 0;
    for (let i = 0; i < QUERIES; i++) met += ask(units[i].x, units[i].y);
    return met;
  }
}

function medianMs(work: FrameWork): number {
  const times: number[] = [];
  for (let frame = 0; frame < FRAMES; frame++) {
    const start = performance.now();
    // Each search is centred on a unit and should find at least that one, so 500 searches must
    // find 500 or more in total.
    if (work() < QUERIES) throw new Error('An index lost its entities.');
    times.push(performance.now() - start);
  }
  // With 60 frames this is the 31st shortest time, so a few slow frames, such as the first ones,
  // hardly matter.
  return times.sort((a, b) => a - b)[FRAMES >> 1];
}
