import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { BDEF, type BuildingType, UPGRADE_DATA } from '../../src/match/world/buildings';
import { type SeatKey, SLOT_COLORS, TILE } from '../../src/match/world/match-setup';
import { openingSlots } from '../../src/match/world/seats';
import { FOOT_SOLDIERS } from '../../src/match/world/type-sets';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { buildingLooks, type Look, unitLooks } from './looks';

interface Subject {
  type: BuildingType | UnitType;
  side?: SeatKey;
  look?: Look;
  /** What a wall is made of, and where it joins other walls: bits for north, south, west and east. */
  material?: number;
  joints?: number;
}

/** Subjects side by side. */
interface Picture {
  caption: string;
  zoom?: number;
  subjects: Subject[];
}

/** The pictures of one type. */
interface Group {
  title: string;
  /** World pixels to show around the footprint, or around a unit's middle. */
  margin: number;
  isAfloat: boolean;
  pictures: Picture[];
}

const BUILDINGS = Object.keys(BDEF) as BuildingType[];
const UNITS = Object.keys(UDEF) as UnitType[];
const ZOOMS = [0.5, 1, 2];
const HEADINGS = [0, 1, 2, 3, 4, 5, 6, 7].map((eighth) => (eighth * Math.PI) / 4);
const WALL_MATERIALS = ['concrete', 'reinforced concrete', 'steel'];

/** Saves sheets of all buildings and units. Ends the match on the page. */
export async function takeArtSheets(page: Page, folder: string): Promise<void> {
  await layTable(page);
  const sheetPage = await page
    .context()
    .browser()!
    .newPage({ viewport: { width: 1900, height: 900 } });
  for (const [name, groups] of Object.entries(artSheets())) {
    await sheetPage.setContent(await sheetText(page, groups));
    await sheetPage.screenshot({ path: join(folder, `${name}.png`), fullPage: true });
    console.log(`${name}.png`);
  }
  await sheetPage.close();
}

function artSheets(): Record<string, Group[]> {
  const upgradable = BUILDINGS.filter((type) => UPGRADE_DATA[type]);
  const sheets: Record<string, Group[]> = {
    'art-buildings-colours': BUILDINGS.map((type) => buildingGroup(type, inAllColours(type))),
    'art-buildings-levels': upgradable.map((type) => buildingGroup(type, atAllLevels(type))),
    'art-walls': WALL_MATERIALS.map((title, material) => ({
      ...buildingGroup('WALL', inAllShapes(material)),
      title,
    })),
  };
  for (const zoom of ZOOMS) {
    sheets[`art-buildings-states-zoom-${zoom}`] = BUILDINGS.map((type) => buildingGroup(type, inAllStates(type, zoom)));
  }
  for (const kind of ['walkers', 'vehicles', 'aircraft', 'ships']) {
    sheets[`art-${kind}`] = UNITS.filter((type) => kindOf(type) === kind).map(unitGroup);
  }
  return sheets;
}

function buildingGroup(type: BuildingType, pictures: Picture[]): Group {
  const { name, w, h } = BDEF[type];
  // Plants and factories reach far beyond their footprints.
  const margin = Math.min(50, 14 + 0.4 * TILE * Math.max(w, h));
  return { title: name, margin, isAfloat: type === 'OIL_PLATFORM' || type === 'NAVAL_DOCK', pictures };
}

function unitGroup(type: UnitType): Group {
  const { name, moveType, ring } = UDEF[type];
  // Soldiers are drawn far above the spot where they stand.
  const reach = ring * (FOOT_SOLDIERS.has(type) ? 3 : 2.2);
  const margin = Math.min(95, Math.max(22, reach));
  return { title: name, margin, isAfloat: moveType === 'sea', pictures: onAllHeadings(type) };
}

function inAllColours(type: BuildingType): Picture[] {
  const seats = openingSlots().sort((a, b) => a.colorIdx - b.colorIdx);
  return seats.map(({ side, colorIdx }) => ({ caption: SLOT_COLORS[colorIdx].name, subjects: [{ type, side }] }));
}

function atAllLevels(type: BuildingType): Picture[] {
  const levels = Array.from({ length: UPGRADE_DATA[type]!.maxLevel }, (_, i) => i + 1);
  return [1, 2].flatMap((zoom) =>
    levels.map((upgradeLevel) => ({
      caption: `level ${upgradeLevel}`,
      zoom,
      subjects: [{ type, look: { upgradeLevel } }],
    })),
  );
}

function inAllStates(type: BuildingType, zoom: number): Picture[] {
  return Object.entries(buildingLooks(type)).map(([caption, look]) => ({ caption, zoom, subjects: [{ type, look }] }));
}

function inAllShapes(material: number): Picture[] {
  const shapes = Array.from({ length: 16 }, (_, joints) => joints);
  return shapes.map((joints) => {
    const sides = ['north', 'south', 'west', 'east'].filter((_, bit) => joints & (1 << bit));
    return { caption: sides.join(' ') || 'alone', zoom: 2, subjects: [{ type: 'WALL', material, joints }] };
  });
}

function kindOf(type: UnitType): string {
  const { moveType } = UDEF[type];
  if (moveType === 'land') return FOOT_SOLDIERS.has(type) ? 'walkers' : 'vehicles';
  return moveType === 'air' ? 'aircraft' : 'ships';
}

function onAllHeadings(type: UnitType): Picture[] {
  const stances = Object.keys(unitLooks(type, 0));
  const colours = (['player', 'enemy'] as const).slice(0, UDEF[type].critter || UDEF[type].civilian ? 1 : 2);
  const zoom = FOOT_SOLDIERS.has(type) ? 2 : 1;
  return stances.flatMap((stance) =>
    colours.map((side) => ({
      caption: stance,
      zoom,
      subjects: HEADINGS.map((heading) => ({ type, side, look: unitLooks(type, heading)[stance] })),
    })),
  );
}

// ---------------------------------------------------------------- the sheet

async function sheetText(page: Page, groups: Group[]): Promise<string> {
  const images = await page.evaluate(paintAll, groups);
  const sections = groups.map(({ title, pictures }, g) => {
    const figures = pictures.map(
      ({ caption }, p) => `<figure><img src="${images[g][p]}"><figcaption>${caption}</figcaption></figure>`,
    );
    return `<section><h2>${title}</h2>${figures.join('')}</section>`;
  });
  return `<style>
    body { margin: 8px; background: #222; color: #ddd; font: 12px sans-serif; }
    h2 { margin: 10px 0 2px; font-size: 14px; }
    figure { display: inline-block; margin: 0 4px 4px 0; text-align: center; }
    img { display: block; }
  </style>${sections.join('')}`;
}

/** Prepares the page for the pictures: a stopped match of all eight colours, without fog. */
async function layTable(page: Page): Promise<void> {
  await page.evaluate(async () => {
    const { clock, debug, fog, match, startSkirmish } = drovane;
    await startSkirmish({ seed: 1, seats: Array.from({ length: 8 }, () => 'normal' as const), localSide: 'player' });
    clock.gameRunning = false;
    Object.assign(clock, { gameTime: 10, animTick: 10, simDt: 1 / 60 });
    fog.fogMap!.fill(2);
    debug.lodEnabled = false;
    match.localSide = 'player';
  });
}

/** Runs in the page, so it can't use anything else from this file. Returns an image address for each picture. */
function paintAll(groups: Group[]): string[][] {
  const { buildingPainters, drawAlone, field, frame, give, makeBuilding, makeUnit, sides } = drovane;
  const GRASS = '#46592f';
  const SEA = '#1d4560';
  /** The subjects stand on the tile in this column and this row, which is far enough from the map's edges. */
  const COLUMN = 40;

  return groups.map((group) => group.pictures.map((picture) => paint(group, picture)));

  function paint({ margin, isAfloat }: Group, { subjects, zoom = 1 }: Picture): string {
    const entities = subjects.map(place);
    const { w, h } = entities[0];
    const cell = w + 2 * margin;
    const canvas = document.createElement('canvas');
    canvas.width = Math.ceil(cell * subjects.length * zoom);
    canvas.height = Math.ceil((h + 2 * margin) * zoom);
    const ctx = canvas.getContext('2d')!;
    ctx.fillStyle = isAfloat ? SEA : GRASS;
    ctx.fillRect(0, 0, canvas.width, canvas.height);
    for (const [i, entity] of entities.entries()) {
      dress(subjects[i], entity);
      ctx.setTransform(zoom, 0, 0, zoom, (i + 0.5) * cell * zoom, canvas.height / 2);
      drawAlone(ctx, entity, zoom);
    }
    return canvas.toDataURL();
  }

  /** Makes the entity and marks it as detected, so that stealth aircraft and submarines are drawn, too. */
  function place({ type, side = 'player', look }: Subject) {
    const entity =
      type in buildingPainters
        ? makeBuilding(type as BuildingType, COLUMN, COLUMN, side)
        : makeUnit(type as UnitType, COLUMN * 32, COLUMN * 32, side);
    field.entities = [];
    frame.detectedStealthIds.add(entity.id);
    frame.detectedSubIds.add(entity.id);
    return give(entity, { powered: true, ...look });
  }

  /** Sets what the art reads besides the entity: the material of walls and the walls next to it. */
  function dress({ side = 'player', material = 0, joints = 0 }: Subject, { tx, ty }: { tx: number; ty: number }): void {
    sides.techResearch[side].wallMaterial = material;
    const neighbours = [
      [0, -1],
      [0, 1],
      [-1, 0],
      [1, 0],
    ].filter((_, bit) => joints & (1 << bit));
    frame.wallTileSet = new Set(neighbours.map(([dx, dy]) => (tx + dx) * 10000 + ty + dy));
  }
}
