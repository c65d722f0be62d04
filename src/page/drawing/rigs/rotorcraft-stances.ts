import type { Material, Mesh, Rig, Vertex } from './mesh';
import type { Mount } from './rotorcraft-rotors';
import type { BakedPicture } from './shelf';

/*
 * Helicopters are drawn in a few fixed stances, which differ in bank, pitch and tilt. Each stance has its own model.
 * Rotors, guns and lamps lean with the airframe.
 */

export interface Lean {
  /** Radians; positive is starboard down. */
  bank: number;
  /** Radians; positive is nose down. */
  pitch: number;
  /** How far the tiltrotor's nacelles are tilted: 0 is up, 1 fully forward. */
  tilt: number;
}

export interface Airframe {
  /** How far behind the nose the unit's position lies. A helicopter's main rotor is there, too. */
  mid: number;
  /** The height of the axis around which the airframe leans. */
  pivot: number;
  /** The parts that it can lose, in the order of the bits in a mask of lost parts. */
  parts: readonly string[];
  build(mesh: Mesh, tilt: number): void;
  mounts(tilt: number): readonly Mount[];
  /** Where the gun under the nose is mounted. */
  gun?: Vertex;
  /** Lamps, of which one is lit for each unit aboard. */
  lamps?: readonly Vertex[];
}

export interface Stance extends Lean {
  rig: Rig;
  /** The airframe's `mid`. */
  mid: number;
  /** The rotors, the gun and the lamps, at their places in this stance. */
  mounts: readonly Mount[];
  gun: Vertex | null;
  lamps: readonly Vertex[];
  /** One shadow for all teams and headings, since neither changes it. */
  shadow: BakedPicture | null | undefined;
}

export function stancesOf(airframe: Airframe, leans: readonly Lean[]): Stance[] {
  const { mid, parts, build, mounts, gun, lamps = [] } = airframe;
  return leans.map((lean) => ({
    ...lean,
    mid,
    rig: {
      scale: 1,
      mid,
      materials: MATERIALS,
      greying: 0.18,
      parts,
      build(mesh) {
        build(mesh, lean.tilt);
        mesh.vertices = mesh.vertices.map((vertex) => leaning(airframe, lean, vertex));
      },
      mesh: null,
    },
    mounts: mounts(lean.tilt).map((mount) => ({ ...mount, hub: leaning(airframe, lean, mount.hub) })),
    gun: gun ? leaning(airframe, lean, gun) : null,
    lamps: lamps.map((lamp) => leaning(airframe, lean, lamp)),
    shadow: undefined,
  }));
}

/** Where a point of the level model is when the airframe leans. */
function leaning({ mid, pivot }: Airframe, { bank, pitch }: Lean, [x, aft, up]: Vertex): Vertex {
  const above = up - pivot;
  const across = x * Math.cos(bank) + above * Math.sin(bank);
  const height = above * Math.cos(bank) - x * Math.sin(bank);
  const ahead = mid - aft;
  return [
    across,
    mid - (ahead * Math.cos(pitch) + height * Math.sin(pitch)),
    height * Math.cos(pitch) - ahead * Math.sin(pitch),
  ];
}

/** Body, wings and tail are in shades of the team's colour. */
const MATERIALS: Readonly<Record<string, Material>> = {
  body: { coat: ['lcol', 0.9], shine: 0.2 },
  flank: { coat: ['lcol', 0.78], shine: 0.2 },
  team: { coat: ['dcol', 1.55], shine: 0.25 },
  teamDark: { coat: ['dcol', 1.1], shine: 0.2 },
  glow: { coat: ['acol', 1.1], shine: 0 },
  glass: { coat: [30, 48, 66], shine: 1, sharp: true },
  metal: { coat: [72, 75, 80], shine: 0.45 },
  dark: { coat: [24, 26, 29], shine: 0.1 },
  skid: { coat: [48, 51, 56], shine: 0.3 },
  store: { coat: [74, 80, 66], shine: 0.2 },
  torpedo: { coat: [44, 46, 48], shine: 0.35 },
  warhead: { coat: [168, 82, 44], shine: 0.1 },
  spinner: { coat: [120, 124, 128], shine: 0.5 },
};

// ---------------------------------------------------------------- which lean to show

/** Forward flight at five banks from port to starboard, then the hover. */
export const HELICOPTER_LEANS: readonly Lean[] = [
  { bank: -0.3, pitch: 0.1, tilt: 0 },
  { bank: -0.15, pitch: 0.1, tilt: 0 },
  { bank: 0, pitch: 0.1, tilt: 0 },
  { bank: 0.15, pitch: 0.1, tilt: 0 },
  { bank: 0.3, pitch: 0.1, tilt: 0 },
  { bank: 0, pitch: 0, tilt: 0 },
];
/** Indices in `HELICOPTER_LEANS`, in the order in which their pictures are taken in advance. */
export const HELICOPTER_ORDER = [2, 5, 1, 3, 0, 4];
export const HOVER = 5;

/** In radians. A smaller bank or pitch counts as level. */
const LEVEL_BANK = 0.075;
const LEVEL_PITCH = 0.05;

export function helicopterLean({ bank, pitch }: Readonly<Lean>): number {
  if (Math.abs(bank) < LEVEL_BANK && pitch < LEVEL_PITCH) return HOVER;
  let nearest = 0;
  for (let i = 1; i < HOVER; i++) {
    if (Math.abs(bank - HELICOPTER_LEANS[i].bank) < Math.abs(bank - HELICOPTER_LEANS[nearest].bank)) nearest = i;
  }
  return nearest;
}

/**
 * Cruising: banked to port, level, and banked to starboard. Then slower, with the nacelles up, one third forward and
 * two thirds forward.
 */
export const TILTROTOR_LEANS: readonly Lean[] = [
  { bank: -0.26, pitch: 0.08, tilt: 1 },
  { bank: 0, pitch: 0.08, tilt: 1 },
  { bank: 0.26, pitch: 0.08, tilt: 1 },
  { bank: 0, pitch: 0, tilt: 0 },
  { bank: 0, pitch: 0.03, tilt: 1 / 3 },
  { bank: 0, pitch: 0.05, tilt: 2 / 3 },
];
export const TILTROTOR_ORDER = [1, 3, 0, 2, 4, 5];

const CRUISE_TILT = 0.83;
const CRUISE_BANK = 0.13;

export function tiltrotorLean({ bank, tilt }: Readonly<Lean>): number {
  if (tilt > CRUISE_TILT) {
    if (bank < -CRUISE_BANK) return 0;
    return bank > CRUISE_BANK ? 2 : 1;
  }
  if (tilt < 1 / 6) return 3;
  return tilt < 0.5 ? 4 : 5;
}
