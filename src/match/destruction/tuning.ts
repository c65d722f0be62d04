import type { BuildingType } from '../world/buildings';
import type { GoreLimbType } from '../world/records/effects';
import type { UnitType } from '../world/units';

// ---------------------------------------------------------------- soldiers

/** Bits of the limbs that a body lies without; each of them flies off as a piece. */
export const CORPSE_LIMB = { HEAD: 1, ARM_L: 2, ARM_R: 4, LEG_L: 8, LEG_R: 16 } as const;

/** How many ways there are to lie. */
export const CORPSE_POSES = 4;

/** A high explosive of this power, which only a nuclear warhead has, burns a soldier this near to ash. */
export const NUKE_ASH_POWER = 6;
export const NUKE_ASH_PROX = 0.55;
/** Seconds in which the charred figure falls in and its heap of ash grows. */
export const ASH_CRUMBLE_TIME = 0.45;

/** What a soldier comes apart into, first things first: few pieces still read as a person. */
export const GIB_MANIFEST: readonly GoreLimbType[] = [
  'head',
  'torso',
  'leg',
  'arm',
  'pelvis',
  'leg',
  'arm',
  'helmet',
  'gear',
  'chunk',
];

/** How far a piece flies in one and the same blast; 1 for any other. */
export const GORE_MASS: { readonly [piece in GoreLimbType]?: number } = {
  head: 1.25,
  helmet: 1.4,
  arm: 1.1,
  leg: 0.9,
  torso: 0.55,
  pelvis: 0.6,
  gear: 1,
  chunk: 1.3,
};

/** Flesh thumps down where scrap sails: px/s². */
export const GORE_GRAVITY = 420;
/** Ceiling of a piece's upward speed, px/s. */
export const GORE_VZ_MAX = 300;
/** Seconds: the longest flight, 2 × 300 / 420, with room to bounce to a stop. */
export const GORE_LIFE_MIN = 4.2;
/** With so many effects alive, flying pieces leave no drips, splats, embers or sparks. */
export const GORE_TRAIL_MAX_EFFECTS = 420;
/** px/s² on a thrown body. */
export const CORPSE_GRAVITY = 420;

// ---------------------------------------------------------------- soldiers who live through it

/** How a blast throws a soldier: its severity there is 1 for an ordinary charge under his feet. */
export const BLAST_SHOVE = {
  /** The least power and severity that move anybody. */
  minPower: 0.8,
  minSeverity: 0.2,
  /** px/s; the ceiling holds for the sum of several throws too. */
  speedBase: 80,
  speedPerSev: 240,
  speedMax: 320,
  /** From this severity he falls as well, for `downMin` seconds, and for `downMax` at severity 1. */
  downSeverity: 0.35,
  downMin: 0.7,
  downMax: 1.3,
  /** The share of the slide's speed that is left after a second, and the px/s at which it ends. */
  decay: 0.02,
  stop: 4,
} as const;

/** Whoever can be seen lying on his back. */
export const BLAST_KNOCKABLE: ReadonlySet<UnitType | BuildingType> = new Set<UnitType>([
  'INFANTRY',
  'RANGER',
  'SNIPER',
  'ENGINEER',
  'MEDIC',
  'ROCKET_LAUNCHER',
  'GRENADIER',
  'MORTAR',
  'CIVILIAN',
]);

// ---------------------------------------------------------------- the Bastion

type BastionPiece =
  | 'head'
  | 'armL'
  | 'armR'
  | 'gunL'
  | 'gunR'
  | 'torso'
  | 'pack'
  | 'pelvis'
  | 'legL'
  | 'legR'
  /** Everything above the hips in one piece. */
  | 'upper';

/** What it loses when it is torn apart, blown to pieces or cut in half. */
export const BW_THROW: Readonly<Record<'dis' | 'gib' | 'half', readonly BastionPiece[]>> = {
  dis: ['head', 'armL', 'armR', 'gunL', 'gunR'],
  gib: ['head', 'armL', 'armR', 'gunL', 'gunR', 'torso', 'pack', 'pelvis', 'legL', 'legR'],
  half: ['upper'],
};

/** Where each piece sits on the walker: height, and px to the right of its facing. */
export const BW_PIECE_Z: Readonly<Record<BastionPiece, number>> = {
  head: 30,
  gunL: 18,
  gunR: 18,
  armL: 24,
  armR: 24,
  torso: 22,
  pack: 22,
  pelvis: 13,
  legL: 8,
  legR: 8,
  upper: 22,
};
export const BW_PIECE_X: { readonly [piece in BastionPiece]?: number } = {
  armL: -10,
  armR: 10,
  gunL: -11,
  gunR: 11,
  legL: -5,
  legR: 5,
};

// ---------------------------------------------------------------- wreckage

/** What pulls the heavier pieces down, px/s². */
export const VEH_TURRET_GRAVITY = 260;
export const VEH_TRACK_GRAVITY = 200;
export const VEH_PART_GRAVITY = 215;
export const AIR_PART_GRAVITY = 185;
export const SHIP_PART_GRAVITY = 230;

/**
 * The shortest lives of the pieces, in seconds. Each must be longer than the longest flight, or a piece vanishes at
 * the top of its arc: a turret thrown at 220 px/s flies 2.75 s under the lightest pull, 160 px/s².
 */
export const VEH_TURRET_LIFE_MIN = 3.6;
export const VEH_PART_LIFE_MIN = 2.4;
export const AIR_PART_LIFE_MIN = 3.2;
export const SHIP_PART_LIFE_MIN = 3;

/** The burn mark of a hull that is visibly smaller or bigger than a Tank. */
export const VEH_SCORCH_SCALE: { readonly [type in UnitType | BuildingType]?: number } = {
  SCOUT: 0.7,
  HEAVY_TANK: 1.25,
  MEGA_TANK: 1.75,
  SPIDER_ARTILLERY: 2,
};

// ---------------------------------------------------------------- what stays lying

/** Seconds from the death until its remains are gone, and the last of them in which they fade. */
export const REMAINS_LIFE = 20;
export const REMAINS_FADE = 2.5;
export const MAX_REMAINS = 240;
/** Seconds after which a body is no longer drawn by its entity, which leaves the field then, but as remains. */
export const CORPSE_HANDOVER = 4;
