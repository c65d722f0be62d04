import { after, before } from 'node:test';
import type { BuildingType } from '../../src/match/world/buildings';
import type { Entity } from '../../src/match/world/entity';
import type { Fields } from '../../src/match/world/fields';
import type { SideKey } from '../../src/match/world/match-setup';
import type { Point } from '../../src/match/world/records/geometry';
import type { UnitType } from '../../src/match/world/units';
import type { OpenGame } from '../play/page';
import { shareGame } from '../play/shared-page';

/** What clearly differs between two pictures. Lengths are world pixels, places count from the picture's middle. */
export interface Difference {
  size: number;
  left: number;
  right: number;
  top: number;
  bottom: number;
  /** The direction of the changed area's longer side, in radians; a half turn makes no difference. */
  slant: number;
  /** How much more the changed pixels stand out from the bare ground than before; below 0 for less. */
  weight: number;
  /** How much of each colour the changed pixels have gained, on average. */
  red: number;
  green: number;
  blue: number;
  /** Whether something differs at each of these places, give or take 3 px. */
  at: (...places: [x: number, y: number][]) => boolean;
}

declare global {
  /** For functions that run in the page, once the stage is set. */
  var stage: ReturnType<typeof makeStage>;
}

/**
 * The folder's page with an empty field, on which a test can put single things and look at them. All files that use it
 * share one match.
 */
export function shareStage(): OpenGame {
  const game = shareGame();
  before(async () => {
    if (await game.page.evaluate(() => globalThis.stage?.isSet())) return;
    await game.page.evaluate(() => drovane.startSkirmish({ seed: 4, seats: [{ type: 'human' }, { type: 'human' }] }));
    await game.page.evaluate(`globalThis.stage = (${makeStage})()`);
  });
  // The game's view fills the window again.
  after(async () => {
    if (!game.page.isClosed()) await game.page.evaluate(() => void dispatchEvent(new Event('resize')));
  });
  return game;
}

/** Runs in the page. */
function makeStage() {
  const { advance, clock, draw, field, fog, give, ground, hand, makeBuilding, makeUnit, match } = drovane;
  const { pings, pointer, selection, shock, view } = drovane;
  const pen = (document.getElementById('game-canvas') as HTMLCanvasElement).getContext('2d')!;
  const { entityMap } = field;
  /** A tile with much open land around it, west of a lake. */
  const [TX, TY] = [38, 124];
  const middle = { x: TX * 32, y: TY * 32 };
  /** The width and height of a picture, in screen pixels. */
  const SIDE = 250;
  /** Not 1, because a length that ignores the zoom would then still be right. */
  const ZOOM = 1.25;
  /** A colour of a pixel has clearly changed if it differs by this much, of 255. */
  const CLEARLY = 16;

  match.sandboxMode = true;
  clear();
  const bare = look().data;
  return { middle, isSet, clear, put, face, look, compare };

  /** Whether the match is still the one for which the stage was made. */
  function isSet(): boolean {
    return field.entityMap === entityMap && match.sandboxMode;
  }

  /** Empties the field, lifts the fog and stops time. */
  function clear(): void {
    const lists = ['entities', 'effects', 'remains', 'missiles', 'shells', 'bombs'] as const;
    const traces = ['tracks', 'wakes', 'airTrails'] as const;
    for (const list of [...lists, ...traces]) field[list].length = 0;
    field.entityMap.clear();
    ground.buildingGrid!.fill(0);
    clock.timeScale = 0;
    // Time never goes back. After ten full turns, whatever pulses is at the same point again.
    const tenTurns = 20 * Math.PI;
    for (const time of ['gameTime', 'animTick'] as const) {
      clock[time] = (Math.floor(clock[time] / tenTurns) + 1) * tenTurns;
    }
    Object.assign(fog, { noFog: true, fogBlurDirty: true });
    fog.fogMap!.fill(2);
    hand.armed = null;
    pings.minimapPings.length = 0;
    Object.assign(pointer, { mouseOnCanvas: false, isDragging: false });
    selection.selectedIds.clear();
    for (const group of Object.values(selection.controlGroups)) group.clear();
    Object.assign(shock, { screenFlashAlpha: 0, shakeX: 0 });
    Object.assign(view, { camZoom: 1, viewW: 600, viewH: 600, camX: middle.x - 300, camY: middle.y - 300 });
  }

  /** Puts an entity into the middle of the field. Units look to the right. */
  function put(type: UnitType | BuildingType, fields: Fields = {}, side: SideKey = 'player'): Entity {
    const entity =
      type in drovane.buildingPainters
        ? makeBuilding(type as BuildingType, TX - 1, TY - 1, side)
        : makeUnit(type as UnitType, middle.x, middle.y, side, 0);
    advance(1 / 60);
    return give(entity, { powered: true, ...fields });
  }

  /** Turns the camera to a place. Units that were out of view show only after the next step. */
  function face({ x, y }: Readonly<Point>, zoom = ZOOM): void {
    const reach = SIDE / zoom / 2;
    Object.assign(view, { camZoom: zoom, viewW: SIDE, viewH: SIDE, camX: x - reach, camY: y - reach });
  }

  /** A picture of a place and what is around it: 100 px to each side, or more from farther away. */
  function look(place: Readonly<Point> = middle, zoom = ZOOM): ImageData {
    face(place, zoom);
    // Cached pictures are made over several frames, which the game tells apart by `animTick`.
    for (let i = 0; i < 3; i++) {
      clock.animTick += 1e-6;
      draw();
    }
    return pen.getImageData(0, 0, SIDE, SIDE);
  }

  function compare({ data: old }: ImageData, { data: now }: ImageData, zoom = ZOOM): Difference {
    const hasChanged = new Uint8Array(SIDE * SIDE);
    const found = { size: 0, weight: 0, red: 0, green: 0, blue: 0 };
    const box = { left: Infinity, right: -Infinity, top: Infinity, bottom: -Infinity };
    const sums = { x: 0, y: 0, xx: 0, yy: 0, xy: 0 };
    const contrast = (a: Uint8ClampedArray, b: Uint8ClampedArray, i: number) =>
      Math.max(Math.abs(a[i] - b[i]), Math.abs(a[i + 1] - b[i + 1]), Math.abs(a[i + 2] - b[i + 2]));
    for (let i = 0; i < now.length; i += 4) {
      if (contrast(old, now, i) < CLEARLY) continue;
      const x = (((i / 4) % SIDE) + 0.5 - SIDE / 2) / zoom;
      const y = (Math.floor(i / 4 / SIDE) + 0.5 - SIDE / 2) / zoom;
      hasChanged[i / 4] = 1;
      found.size++;
      found.weight += (contrast(now, bare, i) - contrast(old, bare, i)) / 255;
      found.red += now[i] - old[i];
      found.green += now[i + 1] - old[i + 1];
      found.blue += now[i + 2] - old[i + 2];
      box.left = Math.min(box.left, x);
      box.right = Math.max(box.right, x);
      box.top = Math.min(box.top, y);
      box.bottom = Math.max(box.bottom, y);
      sums.x += x;
      sums.y += y;
      sums.xx += x * x;
      sums.yy += y * y;
      sums.xy += x * y;
    }
    const n = found.size || 1;
    for (const colour of ['red', 'green', 'blue'] as const) found[colour] /= n;
    const wider = sums.xx - sums.yy - (sums.x ** 2 - sums.y ** 2) / n;
    const slant = Math.atan2(2 * (sums.xy - (sums.x * sums.y) / n), wider) / 2;
    const isChanged = ([x, y]: [number, number]) => {
      const [column, row] = [x, y].map((px) => Math.round(px * zoom + SIDE / 2));
      for (let dy = -4; dy <= 4; dy++) {
        for (let dx = -4; dx <= 4; dx++) if (hasChanged[(row + dy) * SIDE + column + dx]) return true;
      }
      return false;
    };
    return { ...found, ...box, slant, at: (...places) => places.every(isChanged) };
  }
}
