/*
 * Builds the naval helicopter's mesh and places its two rotors. `build` adds the hull, two casings
 * on the roof, the tail and then a torpedo on either side. The torpedoes alone carry part names,
 * to go with the two racks in `parts`; the remaining shapes belong to the airframe itself. Both
 * rotors stay outside the mesh and are drawn from `mounts`.
 */
import { addFace, type Mesh } from './mesh';
import { makeRotor } from './rotorcraft-rotors';
import { addFin, addPlate, addTube, addWing, glassNose, teamBand } from './rotorcraft-shapes';
import type { Airframe } from './rotorcraft-stances';
import { partOn, SIDES } from './shapes';

const TAIL_ROTOR = makeRotor('tail', 3.4, 4, 0.7);
const MAIN_ROTOR = makeRotor('main', 14, 4, 1.4);

/** The naval helicopter: compact, a torpedo on either side, the tail rotor to port and a stabiliser to starboard. */
export const HARPOON: Airframe = {
  mid: 10,
  pivot: 3,
  parts: ['rackL', 'rackR'],
  build,
  // At a rate of -24 the tail rotor turns backwards about 3.8 times a second, and its picture is
  // mirrored so that the ghosts still trail the blades. Neither rotor depends on a part, hence the
  // zero bits.
  mounts: () => [
    { rotor: TAIL_ROTOR, hub: [-1.5, 28.6, 7.6], rate: -24, phase: 0, partBit: 0 },
    { rotor: MAIN_ROTOR, hub: [0, 10, 8.8], rate: 7, phase: 0, partBit: 0 },
  ],
};

function build(mesh: Mesh): void {
  addTube(
    mesh,
    [
      [0, 0.5, 0.5, 1.2],
      [1.1, 2.6, 2, 1.5],
      [3, 4, 3.1, 1.9],
      [6, 4.8, 3.8, 2.3],
      [12, 5.1, 4.1, 2.5],
      [15.2, 4, 3.3, 2.9],
      [17.5, 2.4, 2.1, 3.5],
    ],
    { coatOf: glassNose(2, 3) },
  );
  for (const side of SIDES) {
    addTube(
      mesh,
      [
        [8, 0.7, 0.6, 5.8],
        [9.2, 1.5, 1.2, 5.9],
        [13.5, 1.5, 1.2, 5.9],
        [15.5, 1, 0.8, 5.7],
      ],
      { x: side * 2, side: 'body', back: 'dark' },
    );
  }
  addTail(mesh);
  for (const side of SIDES) addTorpedo(mesh, side);
}

function addTail(mesh: Mesh): void {
  addTube(
    mesh,
    [
      [17.5, 2.4, 2.1, 3.5],
      [20.5, 2.1, 1.8, 3.7],
      [21.7, 1.9, 1.7, 3.8],
      [26, 1.4, 1.3, 4],
    ],
    { coatOf: teamBand },
  );
  const pylon = [
    [24.5, 29.8, 3.8],
    [27.4, 30.6, 9.2],
  ] as const;
  addFin(mesh, 0, pylon, [1.4, 0.8]);
  const stabiliser = [
    [0.6, 26.4, 28.6],
    [5.4, 26.9, 28.8],
  ] as const;
  // A fixed side of 1 puts this wing to starboard only, across the fin from the tail rotor at x =
  // -1.5.
  addWing(mesh, 1, stabiliser, [7.9, 7.9], [0.3, 0.15]);
}

/** A torpedo on its rack, under the bulge on the helicopter's side. */
function addTorpedo(mesh: Mesh, side: number): void {
  addTube(
    mesh,
    [
      [8.5, 0.8, 0.5, 0.7],
      [9.6, 1.5, 0.9, 0.7],
      [13.2, 1.5, 0.9, 0.7],
      [14.5, 0.8, 0.5, 0.8],
    ],
    { x: side * 5.2 },
  );
  addPlate(mesh, side, 'metal', [5.6, 7.4], [8.4, 12], [1.1, 1.5]);
  // The bulge and the metal plate above get no part, so they stay with the airframe when the
  // torpedo is gone.
  const part = partOn(side, 'rack');
  addTube(
    mesh,
    [
      [3.8, 0.35, 0.35, 0.2],
      [4.3, 0.9, 0.9, 0.2],
      [5.3, 1.25, 1.25, 0.2],
      [12.6, 1.25, 1.25, 0.2],
      [14.4, 0.5, 0.5, 0.2],
    ],
    { x: side * 7.6, part, coatOf: (segment) => (segment < 2 ? 'warhead' : 'torpedo') },
  );
  const x = side * 7.6;
  // A flat tail that starts 0.1 ahead of the tube's end, so no gap shows. Its corners are
  // symmetric around `x`, so one order of corners serves both sides.
  addFace(
    mesh,
    'torpedo',
    part,
    [x - 1.2, 14.3, 0.3],
    [x + 1.2, 14.3, 0.3],
    [x + 0.9, 15.4, 0.3],
    [x - 0.9, 15.4, 0.3],
  );
}
