/*
 * Builds the light helicopter's mesh and places its main rotor, the only one that turns. The tail
 * rotor is just a dark opening on each face of the fin, part of the mesh like the cabin, pods and
 * skids. No shape names a part, so nothing here can be lost separately.
 */
import type { Mesh } from './mesh';
import { makeRotor } from './rotorcraft-rotors';
import {
  addDuct,
  addFin,
  addPlate,
  addSkids,
  addTube,
  addWing,
  glassNose,
  METAL,
  STORE,
  teamBand,
} from './rotorcraft-shapes';
import type { Airframe } from './rotorcraft-stances';
import { SIDES } from './shapes';

const ROTOR = makeRotor('main', 17, 4, 1.5);

/** The light helicopter: a round glass cabin on skids, a gun pod on either side, and its tail rotor inside the fin. */
export const HELICOPTER: Airframe = {
  mid: 11,
  pivot: 3,
  parts: [],
  build,
  mounts: () => [{ rotor: ROTOR, hub: [0, 11, 9.4], rate: 7, phase: 0, partBit: 0 }],
};

function build(mesh: Mesh): void {
  // Glass covers the top as far back as 5.5 and the sides as far as 9, since the sides get one
  // segment more.
  addTube(
    mesh,
    [
      [0, 0.4, 0.4, 1.2],
      [1.2, 2.9, 2.1, 1.5],
      [3.2, 4.9, 3.3, 1.9],
      [5.5, 6.1, 4, 2.2],
      [9, 6.8, 4.4, 2.4],
      [12.5, 6.5, 4.3, 2.5],
      [15.5, 5.5, 3.8, 2.8],
      [18, 4, 3, 3.3],
      [20, 2.9, 2.3, 3.8],
    ],
    { coatOf: glassNose(3, 4) },
  );
  addEngines(mesh);
  addTail(mesh);
  for (const side of SIDES) addGunPod(mesh, side);
  addSkids(mesh, 7.6, [3, 16.5], -2.8, [5.4, 13]);
}

function addEngines(mesh: Mesh): void {
  addTube(
    mesh,
    [
      [9, 1.6, 0.8, 6.2],
      [11, 3.2, 1.3, 6.3],
      [15, 3.4, 1.4, 6.4],
      [17.5, 2.9, 1.2, 6.2],
      [19, 1.8, 0.7, 5.6],
    ],
    { side: 'body' },
  );
  // The housing's top is about 7.4 high here, so the plates start at 7.5 to lie over it, and slope
  // down outward as it does.
  for (const side of SIDES) addPlate(mesh, side, 'dark', [1.2, 2.8], [17.4, 18.7], [7.5, 6.7]);
}

function addTail(mesh: Mesh): void {
  // The boom starts at 19.5 with the ring that ends the cabin at 20, so the two overlap.
  addTube(
    mesh,
    [
      [19.5, 2.9, 2.3, 3.8],
      [23, 2.4, 1.9, 4],
      [24.4, 2.2, 1.8, 4.1],
      [27.5, 1.9, 1.6, 4.3],
      [30, 1.6, 1.4, 4.4],
    ],
    { coatOf: teamBand },
  );
  const fin = [
    [27.5, 35.5, 4],
    [31.5, 35.2, 11],
  ] as const;
  addFin(mesh, 0, fin, [2.4, 0.9], { coat: 'body', cap: 'team' });
  const stabiliser = [
    [1.4, 22.8, 25.4],
    [6.2, 23.6, 25.8],
  ] as const;
  const endPlate = [
    [23.2, 26.1, 3.4],
    [23.8, 26, 5.6],
  ] as const;
  for (const side of SIDES) {
    addDuct(mesh, side * 1.02, 32.4, 6.6, 2.5);
    addWing(mesh, side, stabiliser, [4.3, 4.3], [0.3, 0.2]);
    // The plate's inner face is at about 6.3 - 0.25 = 6.05 in front, so the stabiliser's tip at
    // 6.2 ends inside it.
    addFin(mesh, side * 6.3, endPlate, [0.5, 0.4], { cap: 'team' });
  }
}

function addGunPod(mesh: Mesh, side: number): void {
  // Both ends of this arm are hidden: the inner one in the cabin, the outer one in the pod, which
  // spans 8.5 to 10.7.
  addPlate(mesh, side, 'metal', [5.8, 9.4], [9.4, 10.6], [1.4, 1]);
  addTube(
    mesh,
    [
      [5.6, 0.5, 0.5, 0.6],
      [6.6, 1.1, 1.1, 0.6],
      [12, 1.1, 1.1, 0.6],
      [13.2, 0.5, 0.5, 0.6],
    ],
    { ...STORE, x: side * 9.6 },
  );
  addTube(
    mesh,
    [
      [3.4, 0.28, 0.28, 0.6],
      [5.8, 0.28, 0.28, 0.6],
    ],
    { ...METAL, x: side * 9.6, front: 'dark' },
  );
}
