import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import {
  applyLoadedMap,
  chooseMap,
  decodeDrovanemap,
  dropLoadedMap,
  encodeMapToDrovanemap,
  loadMapFromFile,
} from '../../src/match/map/map-file';
import { hooks } from '../../src/match/world/hooks';
import { type MapModeKey, T_GRASS, T_WATER } from '../../src/match/world/match-setup';
import { ground, match } from '../../src/match/world/state';
import { mapOf, seatPlayers, starts } from './fixture';

beforeEach(() => {
  for (const name of Object.keys(hooks) as (keyof typeof hooks)[]) delete hooks[name];
  seatPlayers('continental', 160, [0, 3]);
  mapOf(4242);
});

test('a saved map is unchanged when it is loaded and played again', () => {
  const name = 'Zwei "Küsten"\n二つの海岸';
  const { map } = decodeDrovanemap(encodeMapToDrovanemap(name));
  assert.ok(map);
  assert.equal(map.name, name);
  assert.deepEqual(map.tileData, ground.tileMap);
  assert.deepEqual(map.seaOil, [...ground.seaOilTiles]);
  const { tileMap, seaOilTiles } = ground;
  match.loadedMapData = { ...map, exact: true };
  assert.equal(applyLoadedMap(), true);
  assert.deepEqual(ground.tileMap, tileMap);
  assert.deepEqual(ground.seaOilTiles, seaOilTiles);
  assert.notEqual(ground.tileMap, tileMap);
});

test('a saved map without a recipe keeps its bases, and the game still finds out whether it has islands', () => {
  const cases: [MapModeKey, moreOcean: boolean, islandMaps: boolean][] = [
    ['lakelands', false, false],
    ['continental', true, false],
    ['archipelago', false, true],
  ];
  for (const size of [160, 320]) {
    for (const [mode, ...kind] of cases) {
      seatPlayers(mode, size, [0, 1]);
      mapOf(77);
      const saved = starts();
      const { map } = decodeDrovanemap(encodeMapToDrovanemap(mode));
      delete map!.recipe;
      chooseMap(map!);
      // The first call may turn water at new starts into land; the second must still find the same kind of map.
      for (const look of ['first', 'second']) {
        assert.ok(applyLoadedMap());
        assert.deepEqual([match.moreOcean, match.islandMaps], kind, `${mode} ${size}, ${look} look`);
        assert.deepEqual(starts(), saved);
      }
      dropLoadedMap();
      assert.deepEqual([match.moreOcean, match.islandMaps], [false, false]);
    }
  }
});

test('a damaged map file is refused with the reason', () => {
  const sound = JSON.parse(encodeMapToDrovanemap('Sound'));
  const wrongTile = Buffer.alloc(160 * 160);
  wrongTile[25599] = 4;
  const cases: [unknown, string | RegExp][] = [
    [null, 'Not an .drovanemap file (format: unknown)'],
    [[], 'Not an .drovanemap file (format: unknown)'],
    [{ ...sound, format: 'png' }, 'Not an .drovanemap file (format: png)'],
    [{ ...sound, version: '2' }, 'Unsupported version: 2'],
    [{ ...sound, version: 3 }, 'Unsupported version: 3'],
    [{ ...sound, width: { toString: 7 }, height: 4096 }, 'Invalid width: unknown (must be 160 or 320)'],
    [{ ...sound, height: 320 }, 'Width and height must match (got 160x320)'],
    [{ ...sound, tileData: '' }, 'Missing or invalid tileData'],
    [{ ...sound, tileData: '%%' }, /^Invalid base64 tileData: ./],
    [{ ...sound, width: 320, height: 320 }, 'tileData size mismatch: expected 102400, got 25600'],
    [{ ...sound, tileData: wrongTile.toString('base64') }, 'Invalid tile value 4 at index 25599'],
  ];
  for (const [file, reason] of cases) {
    const { error } = decodeDrovanemap(JSON.stringify(file));
    if (typeof reason === 'string') assert.equal(error, reason);
    else assert.match(error ?? '', reason);
  }
  assert.match(decodeDrovanemap('{"format":').error ?? '', /^Invalid JSON: ./);
});

test('a refused file leaves the game as it was', async () => {
  const before = { ...ground };
  const said: string[] = [];
  hooks.alertPlayer = (text) => said.push(text);
  hooks.loadMapText = async () => ({ success: true, data: '{"format":"drovanemap","version":9}' });
  assert.equal(await loadMapFromFile(), false);
  assert.deepEqual(said, ['Invalid map file: Unsupported version: 9']);
  assert.deepEqual({ ...ground }, before);
  assert.equal(match.mapMode, 'continental');
});

test('an impossible recipe in a map file is ignored', () => {
  const file = JSON.parse(encodeMapToDrovanemap('Recipe'));
  const { recipe } = file;
  const [start] = recipe.starts;
  const cases: object[] = [
    [],
    { seed: 0 },
    { mapMode: 'toString' },
    { oilRich: 1 },
    { starts: [] },
    { starts: Array(9).fill(start) },
    { starts: [null] },
    { starts: [{ ...start, x: 158 }] },
    { starts: [{ ...start, position: 8 }] },
    { starts: [{ ...start, team: '1' }] },
  ];
  const read = (sent: object) => decodeDrovanemap(JSON.stringify({ ...file, recipe: sent })).map?.recipe;
  assert.deepEqual(read(recipe), recipe);
  for (const wrong of cases) {
    assert.equal(read(Array.isArray(wrong) ? wrong : { ...recipe, ...wrong }), undefined, JSON.stringify(wrong));
  }
});

test('offshore oil in a map file counts only on water', () => {
  const file = JSON.parse(encodeMapToDrovanemap('Oil'));
  const water = ground.tileMap?.indexOf(T_WATER) as number;
  const grass = ground.tileMap?.indexOf(T_GRASS) as number;
  file.seaOil = [water + 1, grass, water, 1.5, -1, 'x', water, 1e9];
  assert.deepEqual(decodeDrovanemap(JSON.stringify(file)).map?.seaOil, [water, water + 1]);
});

test('a loaded map that is all sea gets dry bases and offshore oil, and a map of the wrong size is dropped', () => {
  const notices: string[] = [];
  hooks.showNotification = (text) => notices.push(text);
  const sea = { name: 'Sea', width: 160, height: 160, tileData: new Uint8Array(25600).fill(T_WATER) };
  match.loadedMapData = sea;
  assert.equal(applyLoadedMap(), true);
  assert.equal(applyLoadedMap(), true);
  assert.deepEqual(notices, ['Loaded map had water at base positions — cleared to land']);
  assert.equal(ground.tileMap?.[133 * 160 + 27], T_GRASS);
  assert.ok(ground.seaOilTiles.size >= 8);

  match.loadedMapData = { ...sea, width: 320, height: 320, tileData: new Uint8Array(320 * 320) };
  assert.equal(applyLoadedMap(), false);
  assert.equal(match.loadedMapData, null);
});
