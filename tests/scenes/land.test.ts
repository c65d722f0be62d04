/*
 * Renders small match scenes in a browser page and judges them by their pixels. Each test sends a
 * function into the page, where the globals stage and drovane set up a scene, take pictures before
 * and after one change, and measure the difference. Only plain results come back to be asserted
 * here. The tests share one stage, so each scene begins with clear().
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Point } from '../../src/match/world/records/geometry';
import type { UnitType } from '../../src/match/world/units';
import { shareStage } from './stage';

const game = shareStage();

test('fog hides unknown land, dims what is out of sight, and shows enemy buildings where they were seen', async () => {
  const { hidden, lit, dim, beyond, ghost } = await game.page.evaluate(() => {
    const { clear, compare, look, middle, put } = stage;
    const { advance, bldgMemory, fog } = drovane;
    clear();
    fog.noFog = false;
    // Zero marks the whole map as unknown, so the first picture must be black.
    fog.fogMap!.fill(0);
    /** The brightness of the ground beside the building, from 0 to 255. */
    const measure = ({ data, width }: ImageData) => data[4 * ((width / 2) * width + width / 2 + 60) + 1];
    const unknown = look();
    const radar = put('RADAR', {}, 'player2');
    const scout = put('SCOUT');
    advance(0.2);
    const seen = look();
    // Moving the scout away takes the ground out of sight, and moving the radar away means that
    // only its remembered image can still be drawn there.
    scout.x = radar.x = 0;
    advance(0.2);
    const remembered = look();
    bldgMemory.clear();
    // The pictures differ only by the remembered building. Its bounds are measured from the
    // middle, so a centred one from -30 to 30 adds up to 0, while one shifted by 5 would give 10.
    const { left, right, top, bottom } = compare(look(), remembered);
    // The camera zooms out, while the upper left corner of the view stays.
    const wide = look({ x: middle.x + 100, y: middle.y + 100 }, 0.625);
    // Pixels are stored as red, green, blue and alpha, so at(-3) is the green value of the last
    // pixel, in the lower right corner that only the wider view reaches.
    return {
      hidden: measure(unknown),
      lit: measure(seen),
      dim: measure(remembered),
      beyond: wide.data.at(-3)!,
      ghost: [left + right, top + bottom],
    };
  });
  assert.deepEqual([hidden, beyond], [0, 0]);
  assert.ok(dim > 20 && lit > dim + 20, `brightness ${dim} out of sight, ${lit} in sight`);
  assert.deepEqual(ghost, [0, 0], 'the remembered building is drawn where it was seen');
});

test('ships pass under a bridge, and tanks drive over it', async () => {
  const isSeen = await game.page.evaluate(() => {
    const { clear, compare, look } = stage;
    const { advance, makeUnit } = drovane;
    const bridge = { x: 66 * 32, y: 136 * 32 };
    return (['DESTROYER', 'TANK'] as const).map((type) => {
      clear();
      // Taken anew for each type, so that the unit is the only thing that can differ.
      const empty = look(bridge);
      makeUnit(type, bridge.x, bridge.y, 'player');
      advance(1 / 60);
      return compare(empty, look(bridge)).size > 0;
    });
  });
  assert.deepEqual(isSeen, [false, true]);
});

test('tanks, ships and jets leave a trail behind them', async () => {
  const trails = await game.page.evaluate(() => {
    const { clear, compare, look, middle } = stage;
    const { advance, clock, command, field, makeUnit } = drovane;
    const ways: [type: UnitType, from: number, length: number, seconds: number][] = [
      ['TANK', middle.x, 200, 6],
      // A lake lies east of the land.
      ['DESTROYER', middle.x + 832, 250, 3],
      ['FIGHTER', middle.x, 900, 1.5],
    ];
    return ways.map(([type, x, length, seconds]) => {
      clear();
      clock.timeScale = 1;
      const unit = makeUnit(type, x, middle.y, 'player', 0);
      command({ action: 'MOVE', unitIds: [unit.id], wx: x + length, wy: middle.y });
      advance(seconds);
      // Stopping the clock keeps the trail from fading or growing between the pictures.
      clock.timeScale = 0;
      const marked = look(unit);
      // A print that the tank no longer covers.
      const print = field.tracks.splice(0).at(-8);
      // The splice above has emptied the tracks in place, so after this line no kind of trail is
      // left for the next picture.
      Object.assign(field, { wakes: [], airTrails: [] });
      const unmarked = look(unit);
      const { left, right } = compare(unmarked, marked);
      // The unit heads east, so its trail lies to the left. Bounds of -55 and 4 pass; -20 is too
      // short, and 30 would reach out in front.
      if (left > -40 || right > 9) return 'not behind it';
      // Ships and jets leave no prints, so the check of the print's direction is for the tank
      // alone.
      if (!print) return 'behind it';
      // The tank drives east, so its left and right tracks make a print taller than wide.
      field.tracks.push(print);
      const d = compare(unmarked, look(unit));
      return d.bottom - d.top > d.right - d.left ? 'behind it' : 'turned aside';
    });
  });
  assert.deepEqual(trails, ['behind it', 'behind it', 'behind it']);
});

test('wrecks and bodies stay where they fell', async () => {
  const sizes = await game.page.evaluate(() => {
    const { clear, compare, look, middle } = stage;
    const { advance, clock, command, field, makeUnit } = drovane;
    clear();
    clock.timeScale = 1;
    const duels = [
      ['ARTILLERY', 'TANK'],
      ['SNIPER', 'INFANTRY'],
    ] as const;
    const victims = duels.map(([type, victim], i) => {
      const x = middle.x + 150 * i;
      // With y growing downward, an angle of half pi faces south, toward the victim 100 px below.
      const shooter = makeUnit(type, x, middle.y - 100, 'player', Math.PI / 2);
      const target = makeUnit(victim, x, middle.y, 'player2');
      target.hp = 1;
      command({ action: 'ATTACK', unitIds: [shooter.id], targetId: target.id });
      return target;
    });
    // After this time, the victims no longer count as units.
    advance(15);
    clock.timeScale = 0;
    // Read after the fight, so the camera looks at the spot where each victim ended up.
    const places = victims.map(({ x, y }) => ({ x, y }));
    const full = places.map((place) => look(place));
    // With the remains gone, whatever differs from the earlier pictures is the wreck or the body
    // itself.
    field.remains = [];
    return places.map((place, i) => compare(look(place), full[i]).size);
  });
  assert.ok(Math.min(...sizes) > 50, `${sizes}`);
});

test('units and buildings are drawn even when only their edge is in view', async () => {
  const missing = await game.page.evaluate(() => {
    const { clear, compare, face, look, put } = stage;
    const { advance } = drovane;
    clear();
    // This one picture is compared with views from other places too, so the bare ground must look
    // the same in all of them.
    const empty = look();
    const types = ['COMMAND_CENTER', 'RADAR', 'AIRCRAFT_CARRIER', 'SPIDER_ARTILLERY', 'MEGA_TANK', 'BOMBER'] as const;
    return types.flatMap((type) => {
      clear();
      const entity = put(type, { noSelect: true });
      const { x, y } = entity;
      const lookAt = (place: Point) => {
        face(place);
        advance(1 / 60);
        return compare(empty, look(place));
      };
      // The extents measured here place the camera so that 10 px of the entity stay in view. With
      // right at 40, the camera goes to x + 130, its left edge lies at x + 30, and the strip from
      // 30 to 40 must show.
      const { left, right, top, bottom } = lookAt({ x, y });
      // The view's edges are 100 px from its middle.
      const views = {
        left: { x: x + right + 90, y },
        right: { x: x + left - 90, y },
        upper: { x, y: y + bottom + 90 },
        lower: { x, y: y + top - 90 },
      };
      return Object.entries(views).flatMap(([edge, place]) =>
        lookAt(place).size > 0 ? [] : `${type} at the ${edge} edge`,
      );
    });
  });
  assert.deepEqual(missing, []);
});
