/*
 * Builds the gunship's fixed airframe from tubes, wings, plates and fins, and hangs one turning
 * main rotor above it. `build` adds the shapes to the mesh it is given, in world pixels behind the
 * nose; for paired shapes, `side` mirrors the same numbers to port and starboard. No shape names a
 * part, which agrees with the empty `parts`. The rotor is not in the mesh: it comes from `mounts`
 * and is drawn as a picture.
 */
import type { Mesh } from './mesh';
import { makeRotor } from './rotorcraft-rotors';
import { addDuct, addFin, addPlate, addTube, addWing, METAL, STORE, teamBand } from './rotorcraft-shapes';
import type { Airframe } from './rotorcraft-stances';
import { SIDES } from './shapes';

const ROTOR = makeRotor('main', 20, 4, 1.9);

/**
 * The heavy gunship: a rear seat above the front seat, a gun under the nose, and stub wings with rockets and missiles.
 */
export const GUNSHIP: Airframe = {
  mid: 12,
  pivot: 3,
  parts: [],
  build,
  // A new mount on each call, but the same ROTOR: its pictures are kept on that object and would
  // be taken again for a new one.
  mounts: () => [{ rotor: ROTOR, hub: [0, 12, 9], rate: 7, phase: 0, partBit: 0 }],
};

function build(mesh: Mesh): void {
  addTube(mesh, [
    [0, 1, 0.8, 1.4],
    [1.6, 2.6, 2, 1.6],
    [4.5, 3.7, 2.9, 2],
    [8, 4.8, 3.5, 2.4],
    [11, 6, 3.8, 2.6],
    [16.5, 6, 3.8, 2.6],
    [20, 4.4, 3.2, 2.9],
    [22.5, 3, 2.5, 3.2],
  ]);
  addCockpit(mesh);
  for (const side of SIDES) {
    addEngine(mesh, side);
    addStubWing(mesh, side);
  }
  addChinGun(mesh);
  addTail(mesh);
}

/** The cockpit's third segment is the frame between the two seats. */
function addCockpit(mesh: Mesh): void {
  addTube(
    mesh,
    [
      [2.2, 0.6, 0.5, 3.6],
      [3.8, 2.1, 1.5, 4],
      [6.4, 2.6, 1.8, 4.5],
      [7.2, 2.7, 2, 4.8],
      [9.8, 2.7, 2, 5.2],
      [11.8, 1.6, 1.2, 5.3],
    ],
    { coatOf: (segment) => (segment === 2 ? 'dark' : 'glass') },
  );
}

function addEngine(mesh: Mesh, side: number): void {
  addTube(
    mesh,
    [
      [9.5, 1.4, 1.3, 4.8],
      [10.8, 1.9, 1.7, 4.8],
      [17, 1.9, 1.7, 4.8],
      [19.5, 1.3, 1.2, 4.8],
    ],
    { x: side * 5.6, front: 'dark', back: 'dark' },
  );
}

function addStubWing(mesh: Mesh, side: number): void {
  const wing = [
    [4.5, 10.5, 14.8],
    [15.2, 11.4, 14.4],
  ] as const;
  // Strip 1 is the outer half, so the team's colour edges the wing's front from x = (4.5 + 15.2) /
  // 2 = 9.85 to the tip.
  const coatOf = (band: number, strip: number) => (band === 0 && strip === 1 ? 'team' : 'body');
  addWing(mesh, side, wing, [2.8, 2.2], [0.6, 0.3], { strips: 2, coatOf });
  addTube(
    mesh,
    [
      [8.6, 1.4, 1.4, 0.7],
      [9.4, 1.6, 1.6, 0.7],
      [15, 1.6, 1.6, 0.7],
      [16.2, 0.9, 0.9, 0.7],
    ],
    { ...STORE, x: side * 12.2, front: 'dark' },
  );
  for (const off of [-0.6, 0.6]) {
    addTube(
      mesh,
      [
        [9.2, 0.1, 0.1, 1.6],
        [10, 0.45, 0.45, 1.6],
        [15, 0.45, 0.45, 1.6],
      ],
      { ...METAL, x: side * (15.6 + off) },
    );
  }
  // The wing's tip is at most 2.2 + 0.3 = 2.5 high, so this plate lies above it.
  addPlate(mesh, side, 'glow', [15, 15.6], [13.4, 14.2], [2.9, 2.9]);
}

function addChinGun(mesh: Mesh): void {
  addTube(
    mesh,
    [
      [1.5, 0.8, 0.8, -0.9],
      [2.4, 1.2, 1.2, -0.9],
      [4.2, 1, 1, -0.9],
    ],
    METAL,
  );
  // A negative `aft` is ahead of the nose. The barrel's back end lies inside the turret, which
  // starts at 1.5.
  addTube(
    mesh,
    [
      [-3.8, 0.3, 0.3, -1],
      [2, 0.35, 0.35, -1],
    ],
    { ...METAL, front: 'dark' },
  );
}

function addTail(mesh: Mesh): void {
  // The first ring repeats the hull's last one. Change both together, or a step shows at the
  // joint.
  addTube(
    mesh,
    [
      [22.5, 3, 2.5, 3.2],
      [27, 2.4, 2, 3.4],
      [28.2, 2.2, 1.9, 3.5],
      [33, 1.7, 1.5, 3.7],
    ],
    { coatOf: teamBand },
  );
  const fin = [
    [31.2, 38.6, 3.2],
    [34.2, 38.2, 9.6],
  ] as const;
  addFin(mesh, 0, fin, [2.8, 1.2], { coat: 'body', cap: 'team' });
  const stabiliser = [
    [1.3, 33.4, 36.6],
    [7.2, 36.4, 38.4],
  ] as const;
  for (const side of SIDES) {
    // The fin is about 1.1 thick on either side at this height, so at 1.35 the opening lies
    // outside it.
    addDuct(mesh, side * 1.35, 35.2, 5.8, 2.3);
    addWing(mesh, side, stabiliser, [4.2, 6.4], [0.3, 0.2], { coatOf: () => 'team' });
  }
}
