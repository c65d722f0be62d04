import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { type Building, type Entity, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { buildCombatGrid } from '../../src/match/world/grids';
import { clock, field, fog, match, sides } from '../../src/match/world/state';
import { getEntitiesInRect, getEntityAt, getWallDragLine } from '../../src/page/input/picking';
import { emptyWorld } from '../world/fixture';

beforeEach(() => {
  emptyWorld();
  match.localSide = 'player';
  fog.noFog = true;
  clock.gamePaused = false;
});

/** Begins the next frame, in which every unit and building is found where it stands now. */
function nextFrame(): void {
  clock.perfFrameCount++;
  const [units, buildings] = [false, true].map((isBuilding) =>
    field.entities.filter((e) => e.isBuilding === isBuilding),
  );
  buildCombatGrid(units as Unit[], buildings as Building[]);
}

function typesAt(...points: [x: number, y: number][]): (Entity['type'] | undefined)[] {
  nextFrame();
  return points.map(([x, y]) => getEntityAt(x, y)?.type);
}

test('a click finds a normal unit before a huge one, and a huge one before the building under it', () => {
  const airfield = makeBuilding('AIRFIELD', 30, 30, 'player');
  makeUnit('SPIDER_ARTILLERY', airfield.x, airfield.y, 'player');
  makeUnit('MEGA_TANK', airfield.x + 50, airfield.y, 'player');
  makeUnit('INFANTRY', airfield.x + 20, airfield.y, 'player');
  const { x, y, w, h } = airfield;
  assert.deepEqual(typesAt([x + 21, y], [x - 40, y], [x + 60, y + 20], [x + w / 2, y + h / 2], [x + w / 2 + 1, y]), [
    'INFANTRY',
    'SPIDER_ARTILLERY',
    'MEGA_TANK',
    'AIRFIELD',
    undefined,
  ]);
});

test('a large ship is found from its bow to its stern, by a click and by a selection box', () => {
  for (const [type, bow, stern] of [
    ['DREADNOUGHT', 85, 80],
    ['BATTLESHIP', 42, 44],
    ['ZEUS_SUB', 57, 62],
  ] as const) {
    emptyWorld();
    const { x, y } = Object.assign(makeUnit(type, 900, 900, 'player'), { facingAngle: Math.PI / 2 });
    const clicked = typesAt([x, y + bow], [x, y - stern], [x, y + 2 * bow], [x + bow, y]);
    assert.deepEqual(clicked, [type, type, undefined, undefined]);
    for (const south of [bow, -stern]) {
      const found = getEntitiesInRect(x - 1, y + south - 1, x + 1, y + south + 1);
      assert.deepEqual(
        found.map((entity) => entity.type),
        [type],
      );
    }
  }
});

test('the mouse finds nothing that the fog hides, and on a drone it finds the carrier that sent it', () => {
  const carrier = makeUnit('DRONE_CARRIER', 900, 900, 'player');
  makeUnit('MINI_DRONE', 300, 300, 'player').carrierId = carrier.id;
  makeUnit('TANK', 600, 600, 'enemy');
  assert.deepEqual(typesAt([300, 300], [600, 600]), ['DRONE_CARRIER', 'TANK']);
  fog.noFog = false;
  fog.fogMap = new Uint8Array(160 * 160);
  carrier.dead = true;
  assert.deepEqual(typesAt([300, 300], [600, 600]), [undefined, undefined]);
  assert.deepEqual(getEntitiesInRect(500, 500, 700, 700), []);
});

test('a selection box selects everything that it touches, whichever corner the drag starts from', () => {
  const centre = makeBuilding('COMMAND_CENTER', 10, 10, 'player');
  const corner = { x: centre.x + centre.w / 2, y: centre.y + centre.h / 2 };
  makeUnit('INFANTRY', corner.x + 25, corner.y, 'player');
  makeUnit('INFANTRY', corner.x + 27, corner.y, 'player');
  nextFrame();
  const found = getEntitiesInRect(corner.x + 10, corner.y + 10, corner.x, corner.y - 2);
  assert.deepEqual(
    found.map((entity) => entity.type),
    ['COMMAND_CENTER', 'INFANTRY'],
  );
});

test('a wall line is straight, starts where the mouse was pressed, and marks tiles where no wall can be built', () => {
  sides.slotOil.player = 500;
  const centre = makeBuilding('COMMAND_CENTER', 20, 20, 'player');
  const line = (tx: number, ty: number) => getWallDragLine(15, 10, tx, ty).map((tile) => [tile.tx, tile.ty]);
  assert.deepEqual(line(17, 12), [
    [15, 10],
    [16, 10],
    [17, 10],
  ]);
  assert.deepEqual(line(14, 8), [
    [15, 10],
    [15, 9],
    [15, 8],
  ]);
  const blocked = getWallDragLine(16, 21, 30, 21).filter((tile) => !tile.valid);
  assert.deepEqual([blocked[0]?.tx, blocked.length], [centre.tx, centre.w / 32]);
  sides.slotOil.player = 99;
  assert.ok(getWallDragLine(15, 10, 17, 10).every((tile) => !tile.valid));
});
