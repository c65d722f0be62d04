import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import type { Page } from 'playwright-core';
import { takeArtSheets } from './pictures/art';
import { openGame } from './setup/page';

const MINUTES = [0, 3, 8, 15];
/** From the whole neighbourhood to single soldiers. */
const ZOOMS = [0.4, 1, 2];
/** Long enough for panels to settle, and for pictures that the game makes over several frames. */
const SETTLE_MS = 700;

const HELP = `npm run pictures -- FOLDER [--art]
Saves screenshots of the real page in FOLDER, from the menu to minute 15 of a match.
  --art  adds sheets of all buildings and units, in their colours, levels and states`;

export async function run(args: string[]): Promise<number> {
  const { values, positionals } = parseArgs({
    args,
    allowPositionals: true,
    options: { art: { type: 'boolean', default: false }, help: { type: 'boolean', default: false } },
  });
  if (values.help) {
    console.log(HELP);
    return 0;
  }
  const [folder] = positionals;
  if (!folder) throw new Error('Name the folder for the pictures: npm run pictures -- FOLDER');
  mkdirSync(folder, { recursive: true });
  const { page, errors, close } = await openGame({ width: 1600, height: 900 });
  try {
    await takePictures(page, folder);
    if (values.art) await takeArtSheets(page, folder);
  } finally {
    await close();
  }
  for (const error of errors) console.error(error);
  return errors.length > 0 ? 1 : 0;
}

async function takePictures(page: Page, folder: string): Promise<void> {
  const save = async (name: string) => {
    await page.waitForTimeout(SETTLE_MS);
    await page.screenshot({ path: join(folder, `${name}.png`) });
    console.log(`${name}.png`);
  };

  await save('menu');
  await page.getByRole('button', { name: 'SKIRMISH' }).click();
  await save('set-up');
  // Two computers play, so that both sides build and fight. With this victory condition, the match goes on when a
  // Command Center falls.
  await page.evaluate(() =>
    drovane.startSkirmish({
      seed: 7,
      seats: ['aggressive', 'normal'],
      localSide: 'player',
      victoryCondition: 'buildings',
    }),
  );
  for (const minute of MINUTES) {
    if (!(await playTo(page, minute))) throw new Error(`The match was over before minute ${minute}: try another seed.`);
    for (const zoom of ZOOMS) {
      await lookAtBase(page, zoom);
      await save(`match-${String(minute).padStart(2, '0')}min-zoom-${zoom}`);
    }
  }
}

/** Plays the match up to this minute and pauses it for the pictures. False if the match ended earlier. */
function playTo(page: Page, minute: number): Promise<boolean> {
  return page.evaluate((seconds) => {
    const { clock, advance } = drovane;
    clock.timeScale = 1;
    const goesOn = advance(Math.max(0, seconds - clock.gameTime));
    clock.timeScale = 0;
    return goesOn;
  }, minute * 60);
}

/** Shows the player's base. The game itself keeps the camera inside the map, so no limits are needed here. */
async function lookAtBase(page: Page, zoom: number): Promise<void> {
  await page.evaluate((camZoom) => {
    const { view, field, ground, match } = drovane;
    const own = field.entities.filter((entity) => entity.isBuilding && !entity.dead && entity.side === match.localSide);
    const centre = own.find((entity) => entity.type === 'COMMAND_CENTER') ?? own[0];
    const { x, y } = centre ?? { x: ground.WORLD_W / 2, y: ground.WORLD_H / 2 };
    Object.assign(view, { camZoom, camX: x - view.viewW / 2 / camZoom, camY: y - view.viewH / 2 / camZoom });
  }, zoom);
}
