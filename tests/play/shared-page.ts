import { after, before } from 'node:test';
import type { BuildingType } from '../../src/match/world/buildings';
import type { Building, Entity, Unit } from '../../src/match/world/entity';
import type { UnitType } from '../../src/match/world/units';
import { type OpenGame, openGame } from './page';

/** The page that all test files of a folder share. Each file finds it as the previous one left it. */
const game = {} as OpenGame;
let filesLeft = 0;
/** Whether any file needs sound. */
let isHeard = false;

/** The page for the tests of one file. The first file opens it, the last one closes it. */
export function shareGame({ hasSound = false } = {}): OpenGame {
  filesLeft++;
  isHeard ||= hasSound;
  before(async () => {
    if (game.page) await game.page.setViewportSize({ width: 1280, height: 800 });
    else Object.assign(game, await openGame({ hasSound: isHeard }));
    game.errors.length = 0;
  });
  after(async () => {
    if (--filesLeft === 0) await game.close();
  });
  return game;
}

/** As `shareGame`, with a match that has just begun. */
export function shareMatch(needs?: { hasSound: boolean }): OpenGame {
  shareGame(needs);
  before(async () => {
    await game.page.evaluate(() => drovane.startSkirmish({ seed: 4 }));
    await game.page.waitForSelector('#loading-overlay', { state: 'hidden' });
  });
  return game;
}

/** What `shareMeadow` offers inside the page. */
interface Meadow {
  /** Places a unit or building of the player’s on free ground. */
  make(type: UnitType): Unit;
  make(type: BuildingType): Building;
  make(type: UnitType | BuildingType): Entity;
  /** Selects only `chosen`. */
  select(chosen: readonly Entity[]): void;
}

declare global {
  var meadow: Meadow;
}

/** Like `shareMatch`, but on open grass without fog, with only the Command Centers and plenty of power. */
export function shareMeadow(): OpenGame {
  shareMatch();
  before(() =>
    game.page.evaluate(() => {
      const { advance, clock, field, fog, ground, makeBuilding, makeUnit, selection, unitPainters } = drovane;
      for (const one of field.entities) one.dead = one.type !== 'COMMAND_CENTER';
      ground.tileMap = ground.tileMap!.map(() => 0);
      fog.noFog = true;
      for (let i = 0; i < 6; i++) makeBuilding('NUCLEAR_PLANT', 10 + 6 * i, 5, 'player');
      advance(0.5);

      let places = 0;
      const make = (type: UnitType | BuildingType): Entity => {
        const [tx, ty] = [20 + 12 * (places % 10), 20 + 12 * (Math.floor(places++ / 10) % 10)];
        if (type in unitPainters) return makeUnit(type as UnitType, 32 * tx, 32 * ty, 'player');
        return makeBuilding(type as BuildingType, tx, ty, 'player');
      };
      const select = (chosen: readonly Entity[]) => {
        selection.selectedIds = new Set(chosen.map(({ id }) => id));
        clock.uiDirty = true;
      };
      globalThis.meadow = { make, select } as Meadow;
    }),
  );
  return game;
}
