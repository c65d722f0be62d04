import type { VictoryCondition } from './state';

/** The edge of a tile, in world pixels. */
export const TILE = 32;

export const ZOOM_MIN = 0.3;
export const ZOOM_MAX = 2.0;
export const ZOOM_STEP = 0.1;
/** Below this zoom, the map view is drawn, which shows units and buildings as blips. */
export const ZOOM_BLIP = 0.45;

/** Kinds of tile. */
export const T_GRASS = 0;
export const T_WATER = 1;
export const T_OIL = 2;
export const T_BRIDGE = 3;
export type TileKind = typeof T_GRASS | typeof T_WATER | typeof T_OIL | typeof T_BRIDGE;

/** What a side knows of a tile. */
export const FOG_HIDDEN = 0;
export const FOG_SEEN = 1;
export const FOG_VISIBLE = 2;

/** Teams are numbered from 1 to this; 0 is no team. */
export const TEAMS = 8;

/** The sides that have a seat. */
export type SeatKey = 'player' | 'player2' | 'player3' | 'player4' | 'enemy' | 'enemy2' | 'enemy3' | 'enemy4';

/** Whom something belongs to; `neutral` is the side of animals and civilians, allied with everyone. */
export type SideKey = SeatKey | 'neutral';

/**
 * The seats in their order on the wire. This order also decides between equal rivals. The slot table has its own order.
 */
export const SLOT_SIDES: readonly SeatKey[] = [
  'player',
  'player2',
  'player3',
  'player4',
  'enemy',
  'enemy2',
  'enemy3',
  'enemy4',
];

export type MapSize = 'normal' | 'large';

/** Tiles along each edge of the map. */
export const MAP_TILES: Readonly<Record<MapSize, number>> = { normal: 160, large: 320 };

export type MapModeKey =
  | 'classic'
  | 'continental'
  | 'islands'
  | 'team-island'
  | 'mirror'
  | 'plains'
  | 'river-delta'
  | 'lakelands'
  | 'inland-sea'
  | 'great-river'
  | 'land-bridge'
  | 'peninsulas'
  | 'archipelago'
  | 'oil-basin';

interface MapMode {
  label: string;
  desc: string;
  /** The map lies in an ocean, and the bases move inland. */
  ocean: boolean;
  islands: boolean;
  terrain: TerrainKey;
}

/** The map modes, in the order in which the menu lists them. */
// biome-ignore format: flags first, then the words
export const MAP_MODES: Readonly<Record<MapModeKey, Readonly<MapMode>>> = {
  classic: {
    label: 'Classic', ocean: false, islands: false, terrain: 'classic',
    desc: 'Open land with rivers, bridges and lakes.',
  },
  continental: {
    label: 'Continental', ocean: true, islands: false, terrain: 'classic',
    desc: 'One large landmass with ocean all round its edges.',
  },
  islands: {
    label: 'Islands', ocean: false, islands: true, terrain: 'classic',
    desc: 'Every base on an island of its own. Ships and aircraft decide.',
  },
  'team-island': {
    label: 'Team Islands', ocean: false, islands: true, terrain: 'classic',
    desc: 'One island for each team. Allies share their ground.',
  },
  mirror: {
    label: 'Mirror', ocean: false, islands: false, terrain: 'classic',
    desc: 'Both halves of the map are the same. A fair duel.',
  },
  plains: {
    label: 'Plains', ocean: false, islands: false, terrain: 'classic',
    desc: 'Open ground without rivers and hardly any water.',
  },
  'river-delta': {
    label: 'River Delta', ocean: false, islands: false, terrain: 'classic',
    desc: 'Many rivers and bridges cut the land into strips.',
  },
  lakelands: {
    label: 'Lakelands', ocean: false, islands: false, terrain: 'classic',
    desc: 'Scattered lakes shape the roads between the bases.',
  },
  'inland-sea': {
    label: 'Inland Sea', ocean: false, islands: false, terrain: 'classic',
    desc: 'A sea in the middle, the bases on its shores.',
  },
  'great-river': {
    label: 'Great River', ocean: false, islands: false, terrain: 'classic',
    desc: 'One wide river with few crossings parts the map.',
  },
  'land-bridge': {
    label: 'Land Bridge', ocean: true, islands: false, terrain: 'classic',
    desc: 'Two coasts joined by one neck of land.',
  },
  peninsulas: {
    label: 'Peninsulas', ocean: true, islands: false, terrain: 'classic',
    desc: 'Every base on a headland of one continent.',
  },
  archipelago: {
    label: 'Archipelago', ocean: false, islands: true, terrain: 'classic',
    desc: 'Home islands among many small ones that hold oil.',
  },
  'oil-basin': {
    label: 'Oil Basin', ocean: false, islands: false, terrain: 'classic',
    desc: 'Little oil at home, rich fields in the centre.',
  },
};

type TerrainKey = 'classic' | 'desert' | 'arctic';

export type Rgb = readonly [red: number, green: number, blue: number];

/** The colours of a kind of ground; a `Var` field tells how much each channel of the colour may vary. */
export interface TerrainPalette {
  grassRGB: Rgb;
  grassVar: Rgb;
  waterShore: Rgb;
  waterDeep: Rgb;
  dirtRGB: Rgb;
  dirtVar: readonly [number];
  drySandRGB: Rgb;
  drySandVar: readonly [number];
  wetSandRGB: Rgb;
  wetSandVar: readonly [number];
  detailType: 'grass' | 'scrub' | 'frost';
  bladeRGB: Rgb;
  bladeAlpha: number;
  patchRGB: Rgb;
  patchAlpha: number;
  rockRGB: Rgb;
  dappleRGB: Rgb;
  dappleAlpha: number;
  flowerColors: readonly [string, string, string];
  bushGreenBase: number;
  bushRedBase: number;
  bushBlueBase: number;
  foamAlpha: number;
  /** Minimap colours of tiles in sight; the `Seen` colours are for tiles that are only remembered. */
  mmWater: string;
  mmWaterSeen: string;
  mmGrass: string;
  mmGrassSeen: string;
}

// biome-ignore format: a palette is read as a block
export const TERRAIN_PALETTES: Readonly<Record<TerrainKey, Readonly<TerrainPalette>>> = {
  classic: {
    grassRGB: [74, 94, 39], grassVar: [46, 36, 22], waterShore: [46, 122, 158], waterDeep: [14, 62, 104],
    dirtRGB: [150, 130, 84], dirtVar: [20], drySandRGB: [206, 186, 136], drySandVar: [14],
    wetSandRGB: [160, 142, 102], wetSandVar: [12], detailType: 'grass', bladeRGB: [52, 96, 34], bladeAlpha: 0.55,
    patchRGB: [108, 88, 56], patchAlpha: 0.35, rockRGB: [128, 124, 116], dappleRGB: [30, 56, 22],
    dappleAlpha: 0.1, flowerColors: ['#e8d44a', '#e8e4f0', '#c86a8a'], bushGreenBase: 84, bushRedBase: 54,
    bushBlueBase: 30, foamAlpha: 0.13, mmWater: '#1a5f8a', mmWaterSeen: '#0d3a55', mmGrass: '#3d6b23',
    mmGrassSeen: '#2a4a16',
  },
  desert: {
    grassRGB: [170, 142, 90], grassVar: [32, 24, 22], waterShore: [48, 134, 146], waterDeep: [14, 78, 98],
    dirtRGB: [186, 156, 104], dirtVar: [16], drySandRGB: [222, 200, 148], drySandVar: [14],
    wetSandRGB: [168, 144, 98], wetSandVar: [12], detailType: 'scrub', bladeRGB: [112, 110, 52],
    bladeAlpha: 0.6, patchRGB: [126, 98, 58], patchAlpha: 0.35, rockRGB: [150, 130, 104],
    dappleRGB: [92, 74, 40], dappleAlpha: 0.08, flowerColors: ['#d8b040', '#e0d8c0', '#c07048'],
    bushGreenBase: 96, bushRedBase: 110, bushBlueBase: 56, foamAlpha: 0.13, mmWater: '#1a6a7a',
    mmWaterSeen: '#0d4555', mmGrass: '#8a7a30', mmGrassSeen: '#6a5a20',
  },
  arctic: {
    grassRGB: [196, 208, 218], grassVar: [14, 14, 14], waterShore: [74, 124, 156], waterDeep: [22, 58, 88],
    dirtRGB: [172, 178, 184], dirtVar: [14], drySandRGB: [206, 212, 218], drySandVar: [10],
    wetSandRGB: [146, 158, 168], wetSandVar: [10], detailType: 'frost', bladeRGB: [132, 150, 150],
    bladeAlpha: 0.45, patchRGB: [150, 164, 178], patchAlpha: 0.3, rockRGB: [124, 132, 142],
    dappleRGB: [112, 132, 156], dappleAlpha: 0.08, flowerColors: ['#d8e4f0', '#b8c8dc', '#f0f4f8'],
    bushGreenBase: 96, bushRedBase: 88, bushBlueBase: 92, foamAlpha: 0.18, mmWater: '#2a5070',
    mmWaterSeen: '#152a40', mmGrass: '#a0b0c0', mmGrassSeen: '#7a8a96',
  },
};

/** A player colour: shades for units and buildings, for the interface, and for the glow of weapons and windows. */
export interface SlotColor {
  name: string;
  /** Body, light, accent and dark shade. */
  col: string;
  lcol: string;
  acol: string;
  dcol: string;
  minimap: string;
  minimapUnit: string;
  hud: string;
  /** The CSS filter that turns a blue picture into this colour. */
  filter: string | null;
  glow: string;
  glowLt: string;
  glowBr: string;
  glowDk: string;
  glowHalo: string;
  /** The beginning of an `rgba(…)` text: the code that uses it adds the opacity and the closing bracket. */
  glowRgba: string;
  /** As "r,g,b" texts: the low, medium, bright and saturated shade. */
  rgbLo: string;
  rgbMd: string;
  rgbBr: string;
  rgbSat: string;
}

/** The player colours; a slot's `colorIdx` is an index in this list. */
// biome-ignore format: a colour is read as a block
export const SLOT_COLORS: readonly Readonly<SlotColor>[] = [
  {
    name: 'Blue',
    col: '#1e4d99', lcol: '#5599ff', acol: '#aaddff', dcol: '#0a2a55',
    minimap: '#4488ff', minimapUnit: '#88ccff', hud: '#88ccff', filter: null,
    glow: '#508cff', glowLt: '#8db4ff', glowBr: '#b9d1ff', glowDk: '#345ba6', glowHalo: '#508cff44',
    glowRgba: 'rgba(80,140,255,', rgbLo: '80,160,255', rgbMd: '115,179,255',
    rgbBr: '194,222,255', rgbSat: '56,112,255',
  },
  {
    name: 'Green',
    col: '#1e6630', lcol: '#55cc55', acol: '#aaffbb', dcol: '#0a3a15',
    minimap: '#44cc44', minimapUnit: '#88ff88', hud: '#88ff88', filter: 'hue-rotate(263deg)',
    glow: '#50ff8c', glowLt: '#8dffb4', glowBr: '#b9ffd1', glowDk: '#34a65b', glowHalo: '#50ff8c44',
    glowRgba: 'rgba(80,255,140,', rgbLo: '80,255,140', rgbMd: '115,255,163',
    rgbBr: '194,255,215', rgbSat: '56,255,98',
  },
  {
    name: 'Red',
    col: '#991e1e', lcol: '#ff5555', acol: '#ffcc88', dcol: '#551a1a',
    minimap: '#ff4444', minimapUnit: '#ff8888', hud: '#ff8888', filter: 'hue-rotate(143deg)',
    glow: '#ff501e', glowLt: '#ff8d6d', glowBr: '#ffb9a5', glowDk: '#a63414', glowHalo: '#ff501e44',
    glowRgba: 'rgba(255,80,30,', rgbLo: '255,80,30', rgbMd: '255,115,75',
    rgbBr: '255,194,176', rgbSat: '255,56,21',
  },
  {
    name: 'Purple',
    col: '#5e1e99', lcol: '#aa55ff', acol: '#ddaaff', dcol: '#2a0a55',
    minimap: '#cc44ff', minimapUnit: '#dd88ff', hud: '#dd88ff', filter: 'hue-rotate(54deg)',
    glow: '#b450ff', glowLt: '#ce8dff', glowBr: '#e1b9ff', glowDk: '#7534a6', glowHalo: '#b450ff44',
    glowRgba: 'rgba(180,80,255,', rgbLo: '180,80,255', rgbMd: '195,115,255',
    rgbBr: '229,194,255', rgbSat: '126,56,255',
  },
  {
    name: 'Orange',
    col: '#995522', lcol: '#ffaa44', acol: '#ffddaa', dcol: '#553311',
    minimap: '#ff8833', minimapUnit: '#ffaa66', hud: '#ffaa66', filter: 'hue-rotate(173deg)',
    glow: '#ff8c32', glowLt: '#ffb47a', glowBr: '#ffd1ad', glowDk: '#a65b20', glowHalo: '#ff8c3244',
    glowRgba: 'rgba(255,140,50,', rgbLo: '255,140,50', rgbMd: '255,163,91',
    rgbBr: '255,215,183', rgbSat: '255,98,35',
  },
  {
    name: 'Cyan',
    col: '#1e6666', lcol: '#55ccbb', acol: '#aaffee', dcol: '#0a3333',
    minimap: '#33cccc', minimapUnit: '#66eedd', hud: '#66eedd', filter: 'hue-rotate(318deg)',
    glow: '#3cdcc8', glowLt: '#80e8db', glowBr: '#b1f1e9', glowDk: '#278f82', glowHalo: '#3cdcc844',
    glowRgba: 'rgba(60,220,200,', rgbLo: '60,220,200', rgbMd: '99,227,211',
    rgbBr: '187,243,236', rgbSat: '42,220,140',
  },
  {
    name: 'Yellow',
    col: '#666622', lcol: '#ccbb44', acol: '#ffeeaa', dcol: '#333311',
    minimap: '#ddcc22', minimapUnit: '#eedd66', hud: '#eedd66', filter: 'hue-rotate(195deg)',
    glow: '#dcc832', glowLt: '#e8db7a', glowBr: '#f1e9ad', glowDk: '#8f8220', glowHalo: '#dcc83244',
    glowRgba: 'rgba(220,200,50,', rgbLo: '220,200,50', rgbMd: '227,211,91',
    rgbBr: '243,236,183', rgbSat: '220,140,35',
  },
  {
    name: 'Pink',
    col: '#991e55', lcol: '#ff55aa', acol: '#ffaadd', dcol: '#550a2a',
    minimap: '#ff55aa', minimapUnit: '#ff88cc', hud: '#ff88cc', filter: 'hue-rotate(113deg)',
    glow: '#ff50aa', glowLt: '#ff8dc8', glowBr: '#ffb9dd', glowDk: '#a6346e', glowHalo: '#ff50aa44',
    glowRgba: 'rgba(255,80,170,', rgbLo: '255,80,170', rgbMd: '255,115,187',
    rgbBr: '255,194,225', rgbSat: '255,56,119',
  },
];

/** A start position in tiles. */
interface SlotBase {
  label: string;
  x: number;
  y: number;
}

/** The start positions on a map of 160 tiles: the corners, then the edges. */
export const SLOT_BASES_NORMAL: readonly Readonly<SlotBase>[] = [
  { label: 'Bottom-Left', x: 8, y: 145 },
  { label: 'Bottom-Right', x: 148, y: 145 },
  { label: 'Top-Left', x: 8, y: 5 },
  { label: 'Top-Right', x: 148, y: 5 },
  { label: 'Left-Center', x: 8, y: 75 },
  { label: 'Top-Center', x: 78, y: 5 },
  { label: 'Right-Center', x: 148, y: 75 },
  { label: 'Bottom-Center', x: 78, y: 145 },
];

/** The same positions on the current map; `scaleSlotBases` fits them to its size. */
export const SLOT_BASES: readonly SlotBase[] = SLOT_BASES_NORMAL.map((base) => ({ ...base }));

export const STARTING_OIL_OPTIONS: readonly number[] = [500, 1000, 2500, 5000, 10000];

/** Minutes. */
export const PEACE_TIME_OPTIONS: readonly number[] = [0, 5, 10, 15, 20];

/** The buildings that keep a side in the match, as the lobby names them. */
export const VICTORY_CONDITIONS: Readonly<Record<VictoryCondition, string>> = {
  command: 'COMMAND CENTER',
  buildings: 'ALL BUILDINGS',
  base: 'BASE BUILDINGS',
};
