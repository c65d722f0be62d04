/*
 * Builds the walker's shapes once and flattens them into one list, which the renderer poses and
 * paints on each call. The first `bastionBody` call makes the solids through `bwMeshes`, then
 * `assemble` goes through the row tables and resolves every row to a solid, a joint and a group
 * for its side. Corners are stored relative to the joint that carries the solid, with y forward
 * and z up, so a new pose changes only the joint frames. Both results are cached and shared by all
 * walkers, so neither the list nor its solids may be changed by a caller.
 */
import { bwCat, bwRx, bwRy, bwRz, bwT, type JointFrame } from './frames';
import { BW, type JointName } from './pose';
import { axle, type BastionSolid, block, merged, moved, post, prism, profile } from './solids';

/*
 * The walker's body: its solids, the joint that carries each of them, and the groups into which the body breaks. Sizes
 * are in the model's own unit, see `BW.scale`.
 */

export type MaterialName = 'gm' | 'dk' | 'st' | 'tm' | 'td' | 'bl' | 'hz' | 'gl';

/**
 * A group can be drawn without the others through the `only` set of `bwRender`. It is independent
 * of the joint: the pack rides on the torso's joint but breaks off as its own group.
 */
export type PartGroup = 'pelvis' | 'torso' | 'pack' | 'head' | `${'leg' | 'arm' | 'gun'}${'L' | 'R'}`;

export interface PlacedSolid {
  solid: BastionSolid;
  joint: JointName;
  /**
   * 'gl' is special to the renderer: it gets the visor's glowing or dead colour instead of shading
   * by light.
   */
  material: MaterialName;
  group: PartGroup;
  /**
   * Whether the faces turned to the light add their outlines to the shadow on the ground. The
   * solid itself is painted either way.
   */
  casts: boolean;
  /** If the solid is a gun's barrel: its number. The barrels turn around the gun's axis. */
  barrel?: number;
}

/**
 * Derived from the builder, so a row that names a solid which `buildMeshes` doesn't return fails
 * to compile.
 */
type Meshes = ReturnType<typeof buildMeshes>;
let meshes: Meshes | null = null;

/** All solids by name; those that differ by side as [left, right]. */
function bwMeshes(): Meshes {
  meshes ??= buildMeshes();
  return meshes;
}

let body: readonly PlacedSolid[] | null = null;

/** The whole body. Solids equally near to the viewer are painted in this order. */
export function bastionBody(): readonly PlacedSolid[] {
  body ??= assemble(bwMeshes());
  return body;
}

// ---------------------------------------------------------------- the solids

const LEFT = -1;
const RIGHT = 1;

/**
 * The left one has to come first, because `assemble` picks index 0 for the left side. `make` gets
 * -1 or 1 and multiplies sideways offsets and mirrored angles by it.
 */
function pair(make: (side: number) => BastionSolid): readonly [BastionSolid, BastionSolid] {
  return [make(LEFT), make(RIGHT)];
}

function at(solid: BastionSolid, x: number, y: number, z: number, turn?: JointFrame): BastionSolid {
  // The turn acts first, around the solid's own origin, and the shift follows. In the opposite
  // order the turn would also swing the offset around the joint.
  return moved(solid, turn ? bwCat(bwT(x, y, z), turn) : bwT(x, y, z));
}

function buildMeshes() {
  // Motor and clamps are centred on the muzzle's height, -0.3, the axis around which `barrelPlace`
  // puts the barrels. The barrels run from y = 8 to 16, just short of the muzzle at 16.1, so a
  // change of length concerns both places.
  const { muzzle } = BW;
  const vent = block(0.7, 4.2, 0.7, { cut: 0 });
  const fin = block(9.4, 0.6, 0.7, { cut: 0 });
  const stack = post(0.95, 5, 6, 0.85);
  // Turned by 30 degrees, so that the hexagon has corners at its top and bottom; the motor's are
  // at its left and right.
  const clamp = (radius: number, length: number) => prism(radius, length, { sides: 6, turn: Math.PI / 6 });
  return {
    pelvis: profile([-2, 9, 6, 1.4], [1.6, 10.4, 6.6, 1.6], [2.2, 8, 5, 1.2]),
    cod: at(block(4.8, 1.6, 4, { z0: -3.4, cut: 0, topW: 1.2 }), 0, 3.3, 0, bwRx(0.18)),
    tasset: pair((s) => at(block(1.3, 5.6, 4.8, { z0: -4.6, cut: 0, topD: 0.92 }), 5.9 * s, 0, 0.6, bwRy(-0.28 * s))),
    hipCap: pair((s) => at(axle(2.3, 1.8), 6 * s, 0, -0.3)),

    thigh: profile([-7.2, 3.2, 3.4, 0.9], [-1, 3.8, 4, 1], [0.8, 3.4, 3.6, 0.9]),
    thighPl: pair((s) =>
      merged(
        at(block(4, 1.5, 5.4, { z0: -6.2, cut: 0.5, topW: 1.1 }), 0, 2, 0, bwRx(0.06)),
        at(block(1.3, 3.8, 4.6, { z0: -5.8, cut: 0 }), 2.1 * s, 0, 0),
      ),
    ),
    kneeJ: axle(1.9, 4),
    kneeCap: at(block(3.4, 1.4, 3.8, { z0: -2, cut: 0.6, topW: 0.7, topD: 0.8 }), 0, 2.1, 0, bwRx(-0.2)),
    shin: profile([-7.3, 3.4, 3.8, 0.9], [-4, 4.2, 5, 1.2], [-0.6, 3.8, 4.4, 1.1]),
    greave: at(block(3.6, 1.3, 4.8, { z0: -6.4, cut: 0.5, topW: 1.1, topD: 0.9 }), 0, 2.6, 0, bwRx(0.08)),
    piston: at(post(0.5, 5.6, 4), 0, -2.5, -6.6),
    ankleJ: axle(1.4, 3.6),
    foot: profile([-2.2, 5.8, 9, 1.5, 0, 1.3], [-1, 5.4, 8, 1.4, 0, 1.1], [0.4, 3.8, 4.6, 1.2]),
    toe: at(block(5, 2.8, 1.7, { z0: -2.2, cut: 0.9, topW: 0.84, topD: 0.7, topY: -0.3 }), 0, 5.3, 0),
    heel: at(block(2.6, 2.4, 1.5, { z0: -2.2, cut: 0 }), 0, -3.5, 0),

    abdomen: profile([-0.8, 7, 5.2, 1.4], [2.6, 7.6, 5.6, 1.5]),
    ribs: at(block(8, 6, 0.5, { cut: 1.5 }), 0, 0, 0.9),
    chest: profile(
      [2, 11.5, 7.6, 1.8],
      [6, 17, 10.4, 2.6, 0, 0.6],
      [10.4, 15.4, 9.2, 2.8, 0, -0.3],
      [11.6, 11.6, 7, 2.3, 0, -0.8],
    ),
    chestPl: at(block(9.4, 1.8, 7, { cut: 0.9, topW: 1.16, topD: 0.85 }), 0, 6.1, 2.6, bwRx(0.2)),
    upPl: pair((s) =>
      at(block(5.6, 1.6, 4.2, { cut: 0.6, topW: 0.9 }), 5 * s, 5.5, 6.9, bwCat(bwRz(-0.28 * s), bwRx(0.34))),
    ),
    collar: at(profile([0, 11.4, 4.2, 1.2], [2.6, 9.6, 3.2, 1]), 0, -2.4, 10.2),
    vents: merged(at(vent, -8.45, 0.6, 5), at(vent, 8.45, 0.6, 5)),
    stencil: at(block(2.2, 0.3, 0.9, { cut: 0 }), -2.6, 7, 7.4, bwRx(0.34)),
    pack: at(profile([0, 11.6, 5.4, 1.5], [8.4, 10.6, 4.8, 1.4]), 0, -7.1, 2.6),
    fins: merged(at(fin, 0, -9.95, 5), at(fin, 0, -9.95, 7.4)),
    stacks: merged(at(stack, -3.4, -8.3, 9.2), at(stack, 3.4, -8.3, 9.2)),
    packPl: at(block(8.4, 4, 0.8, { cut: 0.8 }), 0, -7.1, 11),

    neck: at(post(1.5, 2.2, 6), 0, 0, -1.2),
    helm: profile([0, 5.8, 6.2, 1.6, 0, 0.4], [2.4, 6.2, 6.2, 1.9, 0, 0.4], [3.9, 4.4, 4.4, 1.4, 0, -0.3]),
    face: at(block(5, 1.3, 2.6, { cut: 0.5, topW: 0.84 }), 0, 3.45, 0.1, bwRx(0.42)),
    visor: at(block(3.8, 0.5, 0.6, { cut: 0 }), 0, 4.05, 1.35, bwRx(0.42)),
    ant: at(post(0.16, 3.6, 3), -2, -1.8, 3.4),

    shJ: pair((s) => at(axle(2.2, 3), 0.4 * s, 0, 0)),
    pauld: pair((s) =>
      at(profile([-2.8, 6.8, 8.8, 1.9], [0.6, 7.2, 9, 2.3, 0.4 * s], [2.6, 5, 6.8, 1.9, s]), 1.3 * s, 0, 0),
    ),
    pTrim: pair((s) => at(block(7.2, 9.2, 0.7, { cut: 0 }), 1.3 * s, 0, -3.4)),
    pStripe: pair((s) => at(block(0.3, 3.2, 1.4, { cut: 0 }), 4.92 * s, 2, -1.6)),
    uarm: profile([-6, 3, 3.2, 0.8], [-0.5, 3.4, 3.6, 0.9]),
    bicep: pair((s) => at(block(1.2, 3.4, 4, { z0: -5, cut: 0 }), 1.9 * s, 0, 0)),
    elbowJ: axle(1.8, 3.8),

    housing: profile([-2.6, 4.8, 8.4, 1.3, 0, 2], [1.6, 5, 8.6, 1.4, 0, 2], [2.8, 3.4, 6.6, 1.1, 0, 1.6]),
    gunBox: pair((s) => at(block(2.2, 5.2, 4, { z0: -2.4, cut: 0 }), 3.4 * s, 1.6, 0)),
    rail: at(block(1.2, 5, 1, { cut: 0 }), 0, 2, 2.8),
    motor: at(prism(2.05, 1.8, { sides: 6 }), 0, 6.2, muzzle[2]),
    clamps: merged(at(clamp(2.1, 0.8), 0, 11.4, muzzle[2]), at(clamp(2.2, 1), 0, 15, muzzle[2])),
    barrel: prism(0.46, 8, { from: 8, sides: 3 }),
  };
}

// ---------------------------------------------------------------- the body

type Row = readonly [name: keyof Meshes, joint: string, material: MaterialName, group: string, casts?: 'casts'];

const HIPS: readonly Row[] = [
  ['pelvis', 'pelvis', 'dk', 'pelvis', 'casts'],
  ['cod', 'pelvis', 'gm', 'pelvis'],
];

/** Names of joints and groups get an L or R at the end, for their side, except those in `SINGLE`. */
const LEG: readonly Row[] = [
  ['tasset', 'pelvis', 'tm', 'pelvis'],
  ['hipCap', 'pelvis', 'gm', 'pelvis'],
  ['thigh', 'thigh', 'dk', 'leg', 'casts'],
  ['thighPl', 'thigh', 'tm', 'leg'],
  ['kneeJ', 'shin', 'gm', 'leg'],
  ['kneeCap', 'shin', 'tm', 'leg'],
  ['shin', 'shin', 'gm', 'leg', 'casts'],
  ['greave', 'shin', 'tm', 'leg'],
  ['piston', 'shin', 'st', 'leg'],
  ['ankleJ', 'foot', 'dk', 'leg'],
  ['foot', 'foot', 'dk', 'leg', 'casts'],
  ['toe', 'foot', 'gm', 'leg'],
  ['heel', 'foot', 'gm', 'leg'],
];

const CHEST: readonly Row[] = [
  ['abdomen', 'torso', 'dk', 'torso'],
  ['ribs', 'torso', 'gm', 'torso'],
  ['chest', 'torso', 'gm', 'torso', 'casts'],
  ['chestPl', 'torso', 'tm', 'torso'],
];

/**
 * Kept apart from the tables around it because it comes in a pair, while its neighbours are
 * single. Its joint and group have no side, so only the solid differs.
 */
const UPPER_PLATE: Row = ['upPl', 'torso', 'tm', 'torso'];

const BACK_AND_HEAD: readonly Row[] = [
  ['collar', 'torso', 'td', 'torso'],
  ['vents', 'torso', 'dk', 'torso'],
  ['stencil', 'torso', 'hz', 'torso'],
  ['pack', 'torso', 'dk', 'pack', 'casts'],
  ['fins', 'torso', 'gm', 'pack'],
  ['stacks', 'torso', 'st', 'pack', 'casts'],
  ['packPl', 'torso', 'tm', 'pack'],
  ['neck', 'head', 'dk', 'head'],
  ['helm', 'head', 'gm', 'head', 'casts'],
  ['face', 'head', 'dk', 'head'],
  ['visor', 'head', 'gl', 'head'],
  ['ant', 'head', 'st', 'head'],
];

const ARM: readonly Row[] = [
  ['shJ', 'sh', 'dk', 'arm'],
  ['pauld', 'sh', 'tm', 'arm', 'casts'],
  ['pTrim', 'sh', 'dk', 'arm'],
  ['pStripe', 'sh', 'hz', 'arm'],
  ['uarm', 'arm', 'dk', 'arm', 'casts'],
  ['bicep', 'arm', 'gm', 'arm'],
  ['elbowJ', 'elbow', 'gm', 'arm'],
  ['housing', 'gun', 'gm', 'gun', 'casts'],
  ['gunBox', 'gun', 'td', 'gun'],
  ['rail', 'gun', 'dk', 'gun'],
  ['motor', 'gun', 'dk', 'gun'],
  ['clamps', 'gun', 'gm', 'gun'],
];

const BARREL: Row = ['barrel', 'gun', 'bl', 'gun'];
/**
 * Has to agree with the step of `barrelPlace`: six barrels at 60 degrees each make a full circle.
 */
const BARRELS = 6;

/** Joints and groups without a side. */
const SINGLE = new Set(['pelvis', 'torso', 'head', 'pack']);

function assemble(all: Meshes): PlacedSolid[] {
  const placed: PlacedSolid[] = [];
  const add = (rows: readonly Row[], side: number, barrel?: number) => {
    // For the right side, 'leg' becomes 'legR', while 'torso' stays as it is.
    const named = (name: string) => (SINGLE.has(name) ? name : name + (side === LEFT ? 'L' : 'R'));
    for (const [name, joint, material, group, casts] of rows) {
      const mesh = all[name];
      // A single solid has `faces`; a pair is an array and has none, so its side is picked by
      // index.
      const solid = 'faces' in mesh ? mesh : mesh[side === LEFT ? 0 : 1];
      // `Row` holds joint and group as plain strings, so the compiler doesn't check the finished
      // names. A new row needs names that exist in `JointName` and `PartGroup` once the side is
      // added.
      placed.push({
        solid,
        joint: named(joint) as JointName,
        material,
        group: named(group) as PartGroup,
        casts: casts !== undefined,
        barrel,
      });
    }
  };
  // The side has no effect here: these rows use single solids and names from `SINGLE`. The same
  // holds for `CHEST` and `BACK_AND_HEAD`.
  add(HIPS, LEFT);
  for (const side of [LEFT, RIGHT]) add(LEG, side);
  add(CHEST, LEFT);
  for (const side of [LEFT, RIGHT]) add([UPPER_PLATE], side);
  add(BACK_AND_HEAD, LEFT);
  for (const side of [LEFT, RIGHT]) {
    add(ARM, side);
    // All twelve entries share one solid, and the number alone sets them apart: without spin,
    // barrel 2 sits at 120 degrees. Number 0 is a barrel too, so tests must compare with
    // undefined.
    for (let barrel = 0; barrel < BARRELS; barrel++) add([BARREL], side, barrel);
  }
  return placed;
}
