import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Building, Entity } from '../../src/match/world/entity';
import { shareMeadow } from '../play/shared-page';

const game = shareMeadow();

test('clicks and drags on the map select units and give orders, zoomed out and zoomed in', async () => {
  const inVain = await game.page.evaluate(() => {
    const { advance, clock, draw, field, ground, hand, makeBuilding, makeUnit, pointer, selection, sides, view } =
      drovane;
    // Stops the units, so that they stay under the mouse.
    clock.timeScale = 0;
    sides.slotOil.player = 100_000;
    const { WORLD_W, WORLD_H } = ground;
    const [canvas, minimap] = ['game-canvas', 'minimap'].map((id) => document.getElementById(id)!);
    const corner = { x: 80 * 32, y: 70 * 32 };

    /** World pixels east and south of the scene's corner. */
    type Place = readonly [east: number, south: number];
    const isAt = (one: { x: number; y: number } | null | undefined, [east, south]: Place) =>
      !!one && Math.hypot(one.x - corner.x - east, one.y - corner.y - south) < 32;
    const fire = (type: string, [east, south]: Place, keys: MouseEventInit = {}) => {
      const { camX, camY, camZoom } = view;
      const clientX = (corner.x + east - camX) * camZoom;
      const clientY = (corner.y + south - camY) * camZoom + 36;
      canvas.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX, clientY, ...keys }));
    };
    const drag = (from: Place, to: Place, keys: MouseEventInit = {}) => {
      fire('mousemove', from, keys);
      fire('mousedown', from, keys);
      fire('mousemove', to, { buttons: keys.button === 1 ? 4 : 1, ...keys });
      fire('mouseup', to, keys);
    };
    const click = (place: Place, keys?: MouseEventInit) => drag(place, place, keys);

    const areSelected = (...wanted: Entity[]) =>
      selection.selectedIds.size === wanted.length && wanted.every(({ id }) => selection.selectedIds.has(id));
    const send = (one: Entity, place: Place, keys?: MouseEventInit) => {
      meadow.select([one]);
      click(place, { button: 2, ...keys });
    };
    const isOnWay = ({ state, path }: Entity, place: Place) => state === 'moving' && isAt(path.at(-1), place);

    const cursorAt = (place: Place) => {
      fire('mousemove', place);
      draw();
      return canvas.style.cursor;
    };

    const playAt = (zoom: number) => {
      Object.assign(view, { camZoom: zoom, camX: corner.x - 240 / zoom, camY: corner.y - 20 / zoom });
      const unit = (
        type: Parameters<typeof makeUnit>[0],
        [east, south]: Place,
        side: 'player' | 'player2' = 'player',
      ) => makeUnit(type, corner.x + east, corner.y + south, side);
      const building = (type: Parameters<typeof makeBuilding>[0], tx: number, ty: number) =>
        makeBuilding(type, 80 + tx, 70 + ty, 'player');
      const tank = unit('TANK', [50, 60]);
      const soldiers = [130, 170, 210].map((east) => unit('INFANTRY', [east, 60]));
      const [first, second, third] = soldiers;
      const foe = unit('TANK', [300, 60], 'player2');
      const transport = unit('THUNDERHAWK', [50, 160]);
      const artillery = unit('ARTILLERY', [130, 160]);
      const jet = unit('FIGHTER', [320, 160]);
      const bomber = unit('STEALTH_BOMBER', [400, 160]);
      const bunker = building('BUNKER', 12, 1);
      unit('MEDIC', [410, 60]).state = 'garrisoned';
      const barracks = building('BARRACKS', 15, 1);
      const silo = building('MISSILE_LAUNCHER', 19, 1);
      const base = building('AIRFIELD', 18, 7);
      // The next two are out of view. This Airfield is nearer to the jet than `base` is.
      building('AIRFIELD', 7, -8);
      unit('TANK', [-1000, 60]);
      advance(1 / 60);

      const here: Place = [200, 300];
      const there: Place = [280, 400];
      const [west, east, north, south]: Place[] = [
        [304, 400],
        [496, 400],
        [400, 304],
        [400, 496],
      ];
      const built = (type: string) => field.entities.filter((one): one is Building => one.type === type && !one.dead);
      const mission = { kind: 'mission', baseId: base.id, waypoints: [], patrol: false } as const;
      const countMarks = () => field.effects.filter(({ type }) => type.endsWith('_marker')).length;
      let marks = 0;
      const stops = () => hand.armed?.kind === 'mission' && hand.armed.waypoints.length;

      const deeds: [deed: string, act: () => void, isDone: () => unknown][] = [
        ['a click selects a unit', () => click([50, 60]), () => areSelected(tank)],
        ['a click on another unit selects only that one', () => click([130, 60]), () => areSelected(first)],
        ['a box selects the units in it', () => drag([150, 30], [230, 90]), () => areSelected(second, third)],
        [
          'a box with Shift adds units to the selection',
          () => drag([80, 90], [30, 30], { shiftKey: true }),
          () => areSelected(second, third, tank),
        ],
        [
          'a click with Shift deselects a unit',
          () => click([170, 60], { shiftKey: true }),
          () => areSelected(third, tank),
        ],
        ['a click on a manned bunker selects the bunker', () => click([410, 60]), () => areSelected(bunker)],
        ['a click on an enemy clears the selection', () => click([300, 60]), () => areSelected()],
        [
          'a double click selects all soldiers',
          () => {
            click([130, 60]);
            fire('dblclick', [130, 60]);
          },
          () => areSelected(...soldiers),
        ],
        ['a box without units selects buildings', () => drag([470, 20], [500, 50]), () => areSelected(barracks)],
        [
          'a double click on a tank selects only the tanks in view',
          () => fire('dblclick', [50, 60]),
          () => areSelected(tank),
        ],

        [
          'the cursor is a crosshair over an enemy, but not elsewhere',
          () => {},
          () => [[300, 60] as const, [130, 60] as const, here].map(cursorAt).join() === 'crosshair,default,default',
        ],
        ['a right click on the ground sends a unit there', () => send(tank, here), () => isOnWay(tank, here)],
        [
          'a right click with Shift adds a second destination',
          () => send(tank, there, { shiftKey: true }),
          () => isOnWay(tank, here) && tank.order.waypoints?.length === 1,
        ],
        [
          'a right click with Alt sends a unit that fights on its way',
          () => send(tank, there, { altKey: true }),
          () => isOnWay(tank, there) && !tank.order.playerOrder,
        ],
        [
          'a right click with Ctrl makes artillery fire at the ground',
          () => send(artillery, here, { ctrlKey: true }),
          () => isAt({ x: artillery.order.attackGroundX!, y: artillery.order.attackGroundY! }, here),
        ],
        ['a right click on an enemy attacks it', () => send(tank, [300, 60]), () => tank.targetId === foe.id],
        [
          'a right click on a bunker sends soldiers into it',
          () => send(first, [400, 50]),
          () => first.order.garrisonTarget === bunker.id,
        ],
        [
          'a right click on a transport makes it fetch soldiers, the nearest first',
          () => {
            meadow.select([third, second]);
            click([50, 160], { button: 2 });
          },
          () => transport.order.loadTargets?.join() === `${second.id},${third.id}`,
        ],
        [
          'a right click on an Airfield sends a jet to that one',
          () => send(jet, [700, 300]),
          () => jet.homeBaseId === base.id,
        ],
        [
          'the last right click sets where a factory’s new units go',
          () => {
            send(barracks, there);
            send(barracks, here);
          },
          () => isAt(barracks.rallyPoint, here) && barracks.rallyPath?.length !== 2,
        ],
        [
          'a right click with Shift adds a second place for new units to go',
          () => send(barracks, there, { shiftKey: true }),
          () => barracks.rallyPath?.length === 2 && isAt(barracks.rallyPath[1], there),
        ],

        [
          'every order leaves a marker on the map',
          () => {
            const before = countMarks();
            send(tank, here);
            send(tank, here, { altKey: true });
            send(tank, [300, 60]);
            send(artillery, here, { ctrlKey: true });
            hand.armed = { kind: 'patrol' };
            send(tank, here);
            marks = countMarks() - before;
          },
          () => marks === 5 && isAt(tank.order.patrolB, here),
        ],
        [
          'a right click cancels the placing of a building and sends no unit',
          () => {
            hand.armed = { kind: 'building', type: 'RADAR' };
            send(third, here);
          },
          () => !hand.armed && third.state === 'idle',
        ],
        [
          'a click places a building under the mouse, and with Shift the player can place another',
          () => {
            hand.armed = { kind: 'building', type: 'RADAR' };
            click(here, { shiftKey: true });
            click([300, 300]);
          },
          () => !hand.armed && isAt(built('RADAR')[0], here) && built('RADAR').length === 2,
        ],
        [
          'a drag lays walls from its start to its end, in each direction',
          () => {
            hand.armed = { kind: 'wall', type: 'WALL' };
            for (const end of [west, east, north]) drag([400, 400], end, { shiftKey: true });
            drag([400, 400], south);
          },
          () =>
            !hand.armed &&
            built('WALL').length === 13 &&
            [west, east, north, south].every((end) => built('WALL').some((wall) => isAt(wall, end))),
        ],
        [
          'a bomber flies its run in the direction of the drag',
          () => {
            hand.armed = { kind: 'carpet', shooterIds: [bomber.id] };
            drag(here, [300, 310]);
          },
          () => Math.abs(bomber.flight!.carpetRun!.ang - 0.1) < 0.05,
        ],
        [
          'a missile flies to the place that was clicked',
          () => {
            hand.armed = { kind: 'silo', shooterIds: [silo.id] };
            click(here);
          },
          () => isAt({ x: silo.siloOrder!.tx, y: silo.siloOrder!.ty }, here),
        ],
        [
          'each click adds a stop to a planned flight',
          () => {
            hand.armed = { ...mission, waypoints: [] };
            click(here);
            click(there);
          },
          () => stops() === 2,
        ],
        ['a right click removes the last stop', () => click(here, { button: 2 }), () => stops() === 1],
        [
          'a right click cancels a planned flight without stops',
          () => {
            click(here, { button: 2 });
            click(here, { button: 2 });
          },
          () => !hand.armed,
        ],
        [
          'a right click on the minimap sends a unit there',
          () => {
            meadow.select([transport]);
            const { left, top, width, height } = minimap.getBoundingClientRect();
            const spot = { clientX: left + 0.3 * width, clientY: top + 0.6 * height };
            minimap.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, ...spot }));
          },
          // A pixel of the minimap covers many on the map, so a click there is less exact.
          () => Math.hypot(transport.path[0].x - 0.3 * WORLD_W, transport.path[0].y - 0.6 * WORLD_H) < 40,
        ],
        [
          'a drag with the middle button moves the map along with the mouse',
          () => drag(here, [320, 240], { button: 1 }),
          () => isAt(pointer.mouseWorld, here),
        ],
        [
          'a pinch on a touchpad zooms in',
          () =>
            canvas.dispatchEvent(new WheelEvent('wheel', { ctrlKey: true, deltaY: -20, clientX: 900, clientY: 200 })),
          () => view.camZoom > zoom,
        ],
      ];
      const failed = deeds.flatMap(([deed, act, isDone]) => {
        act();
        return isDone() ? [] : `${deed} (zoom ${zoom})`;
      });
      hand.armed = null;
      for (const one of field.entities) one.dead ||= !['COMMAND_CENTER', 'NUCLEAR_PLANT'].includes(one.type);
      advance(0.5);
      return failed;
    };
    const failed = [0.6, 1.2].flatMap(playAt);
    Object.assign(view, { camZoom: 1 });
    clock.timeScale = 1;
    return failed;
  });
  assert.deepEqual(inVain, []);
});
