import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BDEF, type BuildingType, UPGRADE_DATA } from '../../src/match/world/buildings';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { buildingLooks, type Look, unitLooks } from '../../tools/pictures/looks';
import { shareGame } from '../play/shared-page';

const game = shareGame();

interface Subject {
  name: string;
  type: BuildingType | UnitType;
  look: Look;
}

test('the same moment drawn twice looks the same, and no painter leaves its settings on the canvas', async () => {
  await game.page.evaluate(async () => {
    await drovane.startSkirmish();
    drovane.clock.gameRunning = false;
  });
  assert.deepEqual(await game.page.evaluate(findFaults, [...buildings(), ...units()]), []);
});

/** Every building type at its highest level, at which it has the most parts. */
function buildings(): Subject[] {
  return (Object.keys(BDEF) as BuildingType[]).flatMap((type) => {
    const upgradeLevel = UPGRADE_DATA[type]?.maxLevel ?? 1;
    const looks = Object.entries(buildingLooks(type));
    return looks.map(([state, look]) => ({ name: `${type}, ${state}`, type, look: { ...look, upgradeLevel } }));
  });
}

function units(): Subject[] {
  return (Object.keys(UDEF) as UnitType[]).flatMap((type) => {
    const looks = Object.entries(unitLooks(type, 0.5));
    return looks.map(([stance, look]) => ({ name: `${type}, ${stance}`, type, look }));
  });
}

/** Runs in the page: returns what is wrong with the art of each subject. */
function findFaults(subjects: Subject[]): string[] {
  const { buildingPainters, unitPainters, clock, debug, drawAlone, fog, give, makeBuilding, makeUnit } = drovane;
  const SIZE = 300;
  const OPACITY = 0.5;
  const faults = new Set<string>();
  const colourless = new Set<string>();
  const canvas = Object.assign(document.createElement('canvas'), { width: SIZE, height: SIZE });
  const ctx = canvas.getContext('2d', { willReadFrequently: true })!;
  let current = '';

  fog.fogMap!.fill(2);
  debug.lodEnabled = false;
  Object.assign(clock, { gameTime: 10, animTick: 10, simDt: 1 / 60 });
  watch(buildingPainters);
  watch(unitPainters);
  for (const { name, type, look } of subjects) {
    current = name;
    const entity =
      type in buildingPainters
        ? makeBuilding(type as BuildingType, 40, 40, 'player')
        : makeUnit(type as UnitType, 1280, 1280, 'player');
    give(entity, { powered: true, ...look });
    const [first, second] = [takePicture(entity), takePicture(entity)];
    if (first[0] === 0) faults.add(`${name}: leaves a clip`);
    if (first.every((value, i) => i === 0 || value === 0)) faults.add(`${name}: shows nothing`);
    entity.side = 'player2';
    if (!look.dead && takePicture(entity).every((value, i) => value === first[i])) colourless.add(type);
    if (first.some((value, i) => value !== second[i])) faults.add(`${name}: differs from drawing to drawing`);
  }
  // These types don't show the colour of their side.
  for (const type of ['NUCLEAR_PLANT', 'CIVILIAN', 'RABBIT', 'SHEEP', 'DEER']) colourless.delete(type);
  return [...faults, ...[...colourless].map((type) => `${type} looks the same on every side`)];

  function takePicture(entity: Parameters<typeof drawAlone>[1]): Uint32Array {
    ctx.reset();
    ctx.translate(SIZE / 2, SIZE / 2);
    drawAlone(ctx, entity);
    return new Uint32Array(ctx.getImageData(0, 0, SIZE, SIZE).data.buffer);
  }

  /** Makes every painter draw half transparent, to find those that set the opacity themselves. */
  function watch(painters: Record<string, (...args: never[]) => void>): void {
    for (const [type, paint] of Object.entries(painters)) {
      painters[type] = (...args: never[]) => {
        const look: { alpha: number } = args.at(-1)!;
        const { alpha } = look;
        const transform = String(ctx.getTransform());
        ctx.save();
        look.alpha = ctx.globalAlpha = OPACITY;
        paint(...args);
        look.alpha = alpha;
        if (ctx.globalAlpha !== OPACITY) faults.add(`${current}: leaves the opacity at ${ctx.globalAlpha}`);
        if (String(ctx.getTransform()) !== transform) faults.add(`${current}: leaves a transform`);
        markCorner();
        ctx.restore();
        if (ctx.globalAlpha !== alpha) faults.add(`${current}: saves and restores unevenly`);
      };
    }
  }

  /** Paints the first pixel, which stays empty if a painter left a clip behind. */
  function markCorner(): void {
    ctx.resetTransform();
    ctx.fillStyle = '#000';
    ctx.fillRect(0, 0, 1, 1);
  }
}
