import { addFace, type Mesh, type Vertex } from './mesh';
import { type Mount, makeRotor } from './rotorcraft-rotors';
import { addFin, addPod, addTube, addWing, glassNose, podPoint } from './rotorcraft-shapes';
import type { Airframe } from './rotorcraft-stances';
import { partOn, SIDES } from './shapes';

const ROTOR = makeRotor('prop', 15, 3, 1.7);

/**
 * `PIVOT` is the point around which the nacelle on the starboard wingtip turns. `HUB` is how far from it the rotor
 * sits.
 */
const PIVOT: Vertex = [25.5, 23, 9.4];
const HUB = 10.6;

/** The tiltrotor transport: wide wings with a swinging nacelle on each tip, two fins and a ramp at the back. */
export const THUNDERHAWK: Airframe = {
  mid: 27,
  pivot: 4,
  // The order is the same as in the match, since it sets the bits in a mask of lost parts. The gun is listed only for
  // its bit: it turns, so it isn't part of the model.
  parts: ['twingL', 'tfinR', 'gun', 'twingR', 'tfinL', 'tramp'],
  build,
  mounts: (tilt) => [mountOn(-1, tilt), mountOn(1, tilt)],
  gun: [0, 3.7, 0.6],
  lamps: [0, 1, 2, 3, 4, 5, 6, 7].map((i): Vertex => [i % 2 ? 1.8 : -1.8, 29 + 4.2 * Math.floor(i / 2), 8.8]),
};

function mountOn(side: number, tilt: number): Mount {
  const [x, aft, up] = podPoint(PIVOT, tilt, HUB);
  // The two rotors turn in opposite directions, and not in step.
  return {
    rotor: ROTOR,
    hub: [side * x, aft, up],
    rate: side * 6.5,
    phase: side < 0 ? 0 : 0.7,
    partBit: 1 << THUNDERHAWK.parts.indexOf(partOn(side, 'twing')),
  };
}

/** The index of the hull's segment that has the team's colour, behind the cabin. */
const TEAM_BAND = 6;

function build(mesh: Mesh, tilt: number): void {
  const nose = glassNose(2, 3);
  addTube(
    mesh,
    [
      [0, 0.8, 0.7, 1],
      [1.4, 3.8, 2.6, 1.3],
      [3.5, 5.8, 3.9, 1.8],
      [7, 7.4, 5, 2.4],
      [12, 8.2, 5.8, 2.8],
      [40, 8.2, 5.8, 2.8],
      [43.4, 7.3, 5.2, 3.2],
      [45, 6.8, 4.9, 3.4],
      [51, 4, 3, 4.6],
      [54, 2.2, 1.8, 5.2],
    ],
    { coatOf: (segment, place) => (segment === TEAM_BAND ? 'team' : nose(segment, place)) },
  );
  for (const side of SIDES) {
    addTube(
      mesh,
      [
        [15, 1.2, 1, 0],
        [18, 2.4, 2, 0],
        [34, 2.4, 2, 0],
        [38, 1.2, 1, 0.2],
      ],
      { x: side * 8.4 },
    );
  }
  addFace(mesh, 'dark', 'tramp', [-4.6, 48.6, 1.4], [4.6, 48.6, 1.4], [3.4, 55.2, 2.8], [-3.4, 55.2, 2.8]);
  for (const side of SIDES) {
    addWingWithNacelle(mesh, side, tilt);
    addTail(mesh, side);
  }
}

function addWingWithNacelle(mesh: Mesh, side: number, tilt: number): void {
  const part = partOn(side, 'twing');
  const wing = [
    [2, 20.4, 27.4],
    [23, 19.6, 26.4],
  ] as const;
  const coatOf = (band: number, strip: number) => (strip === 2 && band !== 1 ? 'team' : 'body');
  addWing(mesh, side, wing, [8.9, 8.9], [1, 0.6], { strips: 4, part, coatOf });
  const sections = [
    [-5, 1.5],
    [-3.5, 2.7],
    [5, 2.9],
    [8.4, 2.3],
    [10, 1.2],
  ] as const;
  addPod(mesh, [side * PIVOT[0], PIVOT[1], PIVOT[2]], tilt, sections, part);
}

function addTail(mesh: Mesh, side: number): void {
  const stabiliser = [
    [2, 51.6, 56.4],
    [11.2, 52.4, 56.4],
  ] as const;
  addWing(mesh, side, stabiliser, [6.4, 6.4], [0.45, 0.3]);
  const fin = [
    [50.8, 58.8, 3],
    [53.6, 59.8, 12.2],
  ] as const;
  addFin(mesh, side * 11.4, fin, [0.9, 0.5], { part: partOn(side, 'tfin') });
}
