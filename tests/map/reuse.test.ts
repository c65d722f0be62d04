import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import {
  mapReuseArm,
  mapReuseDrop,
  mapReuseKeepGen,
  mapReuseKeepTerrain,
  mapReuseTake,
} from '../../src/match/map/reuse';
import { hooks } from '../../src/match/world/hooks';
import { T_WATER } from '../../src/match/world/match-setup';
import { ground, match } from '../../src/match/world/state';
import { mapOf, seatPlayers } from './fixture';

const picture = { sound: true };

beforeEach(() => {
  hooks.keepGroundPicture = () => picture;
  hooks.isGroundPictureSound = (kept) => kept === picture && picture.sound;
  picture.sound = true;
  mapReuseDrop();
  seatPlayers('classic', 160, [0, 3]);
  mapOf(11);
  mapReuseKeepGen();
  mapReuseKeepTerrain();
});

test('every restart plays the same map, without changes from the last match', () => {
  const first = ground.tileMap?.slice();
  for (let restart = 0; restart < 2; restart++) {
    const before = ground.tileMap;
    before?.fill(T_WATER);
    ground.seaOilTiles.clear();
    mapReuseArm();
    assert.equal(mapReuseTake(), true);
    assert.notEqual(ground.tileMap, before);
    assert.deepEqual(ground.tileMap, first);
    assert.ok(ground.seaOilTiles.size > 0);
  }
});

test('a restart makes a new map when a team, a start, the oil or the picture has changed', () => {
  const changes: [string, () => void][] = [
    ['a start without `mapReuseArm`', () => {}],
    [
      'another team',
      () => {
        match.gameSlots[0].team = 3;
        mapReuseArm();
      },
    ],
    [
      'another start',
      () => {
        match.spawnAssignments[0] = 1;
        mapReuseArm();
      },
    ],
    [
      'rich oil',
      () => {
        match.oilRich = true;
        mapReuseArm();
      },
    ],
    [
      'a lost picture',
      () => {
        picture.sound = false;
        mapReuseArm();
      },
    ],
  ];
  for (const [name, change] of changes) {
    seatPlayers('classic', 160, [0, 3]);
    picture.sound = true;
    mapReuseKeepGen();
    mapReuseKeepTerrain();
    change();
    assert.equal(mapReuseTake(), false, name);
    mapReuseArm();
    assert.equal(mapReuseTake(), false, `${name}: the kept map is gone`);
  }
});
