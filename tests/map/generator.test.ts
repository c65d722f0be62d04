import assert from 'node:assert/strict';
import { test } from 'node:test';
import { findBodies, LAND } from '../../src/match/map/bodies';
import { fnv1a } from '../../src/match/map/generator/chance';
import { applyLoadedMap, chooseMap, decodeDrovanemap, encodeMapToDrovanemap } from '../../src/match/map/map-file';
import { MAP_MODES, type MapModeKey, T_WATER } from '../../src/match/world/match-setup';
import { findNearestOil, rebuildOilCache } from '../../src/match/world/oil-spots';
import type { Point } from '../../src/match/world/records/geometry';
import { getActiveSlots } from '../../src/match/world/seats';
import { clearSpawnAssignments, resolveSpawnAssignments } from '../../src/match/world/start-positions';
import { ground, match } from '../../src/match/world/state';
import { mapOf, seatPlayers, starts } from './fixture';

const MODES = Object.keys(MAP_MODES) as MapModeKey[];

test('a seed gives the same map on every machine', () => {
  const known: [MapModeKey, number, string, number][] = [
    ['classic', 160, 'b4fda292', 16],
    ['mirror', 160, 'fa76e1d5', 16],
    ['team-island', 160, '4c57c187', 48],
    ['peninsulas', 160, '6bccc269', 16],
    ['oil-basin', 160, '8d7b6aa6', 4],
    ['river-delta', 320, '18a96036', 16],
    ['great-river', 320, '60fbd7d8', 16],
    ['archipelago', 320, '03289a42', 48],
  ];
  for (const [mode, size, hash, seaOil] of known) {
    seatPlayers(mode, size, [0, 3]);
    assert.equal(fnv1a(mapOf(12345)).toString(16).padStart(8, '0'), hash, `${mode} ${size}`);
    assert.equal(ground.seaOilTiles.size, seaOil, `offshore oil of ${mode} ${size}`);
  }
});

test('every map mode is playable and fair in both sizes', () => {
  for (const mode of MODES) {
    for (const size of [160, 320]) {
      for (const positions of [
        [1, 2],
        [5, 0, 6],
        [0, 1, 2, 3, 4, 5, 6, 7],
      ]) {
        seatPlayers(mode, size, positions);
        const tiles = mapOf(size + positions.length);
        const label = `${mode} ${size} with ${positions.length} seats`;
        assertDryBases(tiles, size, label);
        assertBodies(tiles, size, label);
        assertLikeOil(label);
      }
    }
  }
});

test('a saved map keeps its land, and new starts get a dry base with oil, too', () => {
  const duel = { positions: [4, 6], teams: [] };
  const teams = { positions: [5, 0, 7, 2], teams: [1, 2, 1, 2] };
  for (const mode of ['classic', 'continental', 'archipelago', 'team-island', 'mirror'] as const) {
    for (const size of [160, 320]) {
      for (const [saved, played] of [
        [duel, duel],
        [teams, teams],
        [duel, teams],
        [teams, duel],
      ]) {
        const label = `${mode} ${size}, saved for ${saved.positions.length}, played by ${played.positions.length}`;
        seatPlayers(mode, size, saved.positions, saved.teams);
        const before = [mapOf(1), starts()] as const;
        const { map } = decodeDrovanemap(encodeMapToDrovanemap());
        seatPlayers('classic', 160, played.positions, played.teams);
        clearSpawnAssignments();
        chooseMap(map!);
        resolveSpawnAssignments();
        assert.ok(applyLoadedMap());
        rebuildOilCache();
        const tiles = ground.tileMap as Uint8Array;
        if (saved === played) assert.deepEqual([tiles, starts()], before, label);
        if (mode !== 'mirror' && mode !== 'team-island') assertSameShores(tiles, before[0], size, label);
        assertDryBases(tiles, size, label);
        assertBodies(tiles, size, label);
        assertLikeOil(label);
        match.sandboxMode = true;
        assert.ok(applyLoadedMap());
        match.sandboxMode = false;
        assert.deepEqual(ground.tileMap, before[0], `${label}, in a sandbox`);
      }
    }
  }
});

/** Water may have become land only at the players' homes. */
function assertSameShores(tiles: Uint8Array, saved: Uint8Array, size: number, label: string): void {
  const homes = starts();
  const isAtHome = (tile: number) =>
    homes.some(({ x, y }) => Math.abs(x - (tile % size)) < 22 && Math.abs(y - Math.floor(tile / size)) < 20);
  const isChanged = (tile: number, i: number) => (tile === T_WATER) !== (saved[i] === T_WATER) && !isAtHome(i);
  assert.equal(tiles.findIndex(isChanged), -1, `${label}: changed shore`);
}

/** No tile under a start base is water. */
function assertDryBases(tiles: Uint8Array, size: number, label: string): void {
  for (const { x, y } of starts()) {
    for (let ty = Math.max(0, y - 1); ty <= Math.min(size - 1, y + 8); ty++) {
      for (let tx = Math.max(0, x - 6); tx <= Math.min(size - 1, x + 7); tx++) {
        assert.notEqual(tiles[ty * size + tx], T_WATER, `${label}: water at ${tx}, ${ty}`);
      }
    }
  }
}

/** On land maps all starts are connected; on island maps none are, except team-mates on team islands. */
function assertBodies(tiles: Uint8Array, size: number, label: string): void {
  const { labels } = findBodies(tiles, size, LAND);
  const bodies = starts().map(({ x, y }) => labels[(y + 1) * size + x + 1]);
  const isOneTeam = match.mapMode === 'team-island';
  const expected = getActiveSlots().map(({ side, team }) => (match.islandMaps ? (isOneTeam && team) || side : ''));
  assert.deepEqual(
    bodies.map((body) => bodies.indexOf(body)),
    expected.map((home) => expected.indexOf(home)),
    `${label}: bodies of land`,
  );
}

/** The third and fifth nearest deposit are near every start, and about equally far for all. */
function assertLikeOil(label: string): void {
  for (const nth of [3, 5]) {
    const reaches = starts().map(({ x, y }: Point) => findNearestOil(x + 1, y + 1, nth)[nth - 1].dist);
    assert.ok(Math.max(...reaches) <= 22, `${label}: deposit ${nth} is ${Math.max(...reaches)} tiles away`);
    assert.ok(Math.max(...reaches) - Math.min(...reaches) <= 14, `${label}: deposit ${nth} is unfair`);
  }
}

test('team islands join team-mates and nobody else', () => {
  seatPlayers('team-island', 160, [0, 1, 2, 3, 4], [1, 2, 1, 2, 0]);
  const { labels } = findBodies(mapOf(99), 160, LAND);
  const [a, b, c, d, e] = starts().map(({ x, y }) => labels[(y + 1) * 160 + x + 1]);
  assert.deepEqual([a === c, b === d, new Set([a, b, e]).size], [true, true, 3]);
});

test('the rich oil setting adds deposits, but changes no shore', () => {
  seatPlayers('lakelands', 160, [0, 3]);
  const plain = mapOf(7);
  match.oilRich = true;
  const rich = mapOf(7);
  assert.deepEqual(
    rich.map((tile) => (tile === T_WATER ? 1 : 0)),
    plain.map((tile) => (tile === T_WATER ? 1 : 0)),
  );
  const oil = (tiles: Uint8Array) => tiles.filter((tile) => tile === 2).length;
  assert.ok(oil(rich) >= 1.5 * oil(plain), `${oil(plain)} deposits, then ${oil(rich)}`);
});
