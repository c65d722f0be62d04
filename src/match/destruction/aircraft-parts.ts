import { AIR_PART_FALLBACK, decideFate } from '../effects/airframe-break';
import { type SmokeColumn, smokeColumn, spawnNear, spawnSome, thinned } from '../effects/bursts';
import { eitherWay, nearby } from '../effects/chance';
import { deathOffscreen } from '../effects/in-view';
import { spawnEffect } from '../effects/pool';
import { triggerScreenShake } from '../effects/screen-response';
import type { Fallen, Unit } from '../world/entity';
import { cosmeticRandom } from '../world/random';
import type { AircraftDeathOutcome } from '../world/records/effects';
import { slotColourOf } from '../world/teams';
import { ROTOR_UNITS } from '../world/type-sets';
import type { UnitTable, UnitType } from '../world/units';
import { AIR_DEBRIS_CAP } from './aircraft';
import { sprayAlong } from './blast-geometry';
import { popLater } from './follow-ups';

/**
 * The parts that each type loses, in this order. Left and right parts alternate, so that neither side loses all its
 * parts first. After the last part of the list, torn pieces of skin fly off.
 */
export const AIR_SIGNATURE_PARTS: { readonly [type in UnitType]?: readonly string[] } = {
  GUNSHIP: ['stubwing', 'stubwing', 'pylon', 'pylon'],
  FIGHTER: ['fwingL', 'fstabR', 'ffinL', 'fwingR', 'fstabL', 'ffinR'],
  RAPIER: ['rwingL', 'rstabR', 'rfinL', 'rwingR', 'rstabL', 'rfinR'],
  BOMBER: ['btipL', 'bengineR', 'belevonL', 'btipR', 'bengineL', 'belevonR'],
  DEATHRAY: ['solarwing', 'solarwing'],
  DRONE_CARRIER: ['thrusterpod', 'thrusterpod', 'thrusterpod', 'thrusterpod', 'thrusterpod', 'thrusterpod'],
  STEALTH_BOMBER: ['sbwing', 'sbwing', 'sbnacelle', 'sbnacelle', 'sbfin', 'sbtail'],
  B2: ['b2tipL', 'b2engR', 'b2flapL', 'b2tipR', 'b2engL', 'b2flapR'],
  AWACS: ['awwingL', 'awdome', 'awwingR', 'awtail'],
  THUNDERHAWK: ['twingL', 'tfinR', 'chingun', 'twingR', 'tfinL', 'tramp'],
  MINI_DRONE: ['rotorquad', 'rotorquad', 'rotorquad', 'rotorquad'],
};

/**
 * These types are drawn without their lost parts. The `id` of an aircraft decides which part it loses first, so that a
 * group doesn't lose the same parts at the same time.
 */
const LOSES_IN_TURN: ReadonlySet<UnitType> = new Set<UnitType>([
  'FIGHTER',
  'RAPIER',
  'BOMBER',
  'B2',
  'THUNDERHAWK',
  'AWACS',
]);

/** How a type comes apart. Fewer effects are spawned when the field is already full of them. */
interface AirVoice {
  /** A pressure wave. */
  shock?: true;
  sparks: number;
  smoke: number;
  fires: number;
  /** Strength of the screen shake in px, and its duration in seconds. */
  shake: readonly [number, number];
  /** Side of the square over which the effects appear, px. */
  spread: number;
  /** Factor for the speed of the parts. */
  speed: number;
  /** Number of small explosions that follow, one after the other. */
  pops?: number;
  /** The share of the parts that fly off at the moment of death. The others come off during the fall. */
  atOnce: number;
}

/** A fighter is gone in one bright burst; a heavy bomber comes apart all the way down. */
const AIR_DEATH_VOICE: UnitTable<{ moveType: 'air' }, Readonly<AirVoice>> = {
  FIGHTER: { shock: true, sparks: 9, smoke: 1, fires: 0, shake: [5, 0.26], spread: 14, speed: 1.55, atOnce: 1 },
  RAPIER: { shock: true, sparks: 11, smoke: 1, fires: 0, shake: [5.5, 0.28], spread: 16, speed: 1.6, atOnce: 1 },
  BOMBER: { sparks: 2, smoke: 7, fires: 3, shake: [7.5, 0.6], spread: 48, speed: 0.6, pops: 2, atOnce: 0.34 },
  GUNSHIP: { sparks: 6, smoke: 4, fires: 2, shake: [5.5, 0.4], spread: 30, speed: 1, pops: 1, atOnce: 0.5 },
  HELICOPTER: { sparks: 5, smoke: 3, fires: 1, shake: [3.5, 0.3], spread: 22, speed: 1.05, atOnce: 0.5 },
  HARPOON: { sparks: 5, smoke: 3, fires: 2, shake: [3.5, 0.3], spread: 20, speed: 1.1, pops: 1, atOnce: 0.5 },
  THUNDERHAWK: { sparks: 4, smoke: 8, fires: 3, shake: [8, 0.6], spread: 44, speed: 0.7, pops: 2, atOnce: 0.35 },
  DRONE_CARRIER: {
    shock: true,
    sparks: 6,
    smoke: 9,
    fires: 4,
    shake: [9, 0.7],
    spread: 56,
    speed: 0.75,
    pops: 2,
    atOnce: 0.35,
  },
  STEALTH_BOMBER: { sparks: 3, smoke: 8, fires: 3, shake: [8, 0.65], spread: 50, speed: 0.62, pops: 2, atOnce: 0.34 },
  B2: { sparks: 3, smoke: 9, fires: 3, shake: [8.5, 0.65], spread: 54, speed: 0.6, pops: 2, atOnce: 0.34 },
  AWACS: { sparks: 3, smoke: 9, fires: 3, shake: [8.5, 0.65], spread: 52, speed: 0.58, pops: 2, atOnce: 0.34 },
  DEATHRAY: { shock: true, sparks: 8, smoke: 4, fires: 1, shake: [6, 0.45], spread: 40, speed: 0.9, atOnce: 0.5 },
  SPY_DRONE: { sparks: 3, smoke: 1, fires: 0, shake: [1.5, 0.15], spread: 12, speed: 1.2, atOnce: 1 },
  MINI_DRONE: { sparks: 3, smoke: 1, fires: 0, shake: [1.2, 0.12], spread: 10, speed: 1.3, atOnce: 1 },
  SHADOW_DRONE: { sparks: 2, smoke: 2, fires: 1, shake: [2, 0.18], spread: 14, speed: 1.25, atOnce: 1 },
};
/**
 * Shows the death of an aircraft: the parts that fly off, sparks, smoke and fire. `budget` is the share of optional
 * effects to spawn.
 */
export function spawnAircraftDeathParts(
  e: Fallen,
  outcome: AircraftDeathOutcome,
  offscreen: boolean,
  budget: number,
): void {
  const voice = AIR_DEATH_VOICE[e.type]!;
  // A Drone Carrier has thruster pods and no rotors, so each lost rotor counts as one more part.
  const hasRotors = ROTOR_UNITS.has(e.type) && !e.def.maxDrones;
  const parts = e.def.maxDrones ? outcome.parts + outcome.rotorsLost : outcome.parts;
  const atOnce = splitAllotment(e, Math.min(AIR_DEBRIS_CAP.parts, parts), voice.atOnce);
  triggerScreenShake(voice.shake[0], voice.shake[1], e.x, e.y);
  if (offscreen) return;
  if (voice.shock) spawnEffect('shockwave', e.x, e.y);
  if (hasRotors) for (let i = 0; i < outcome.rotorsLost; i++) throwRotor(e, outcome, i);
  for (let i = 0; i < atOnce; i++) spawnAirPart(e, outcome, i, e.death.crashAlt, voice);
  flare(e, voice, budget);
  for (let i = 0; i < (voice.pops ?? 0); i++) {
    const delay = 220 + 260 * i + 180 * cosmeticRandom();
    popLater(nearby(e.x, voice.spread / 2), nearby(e.y, voice.spread / 2), delay, 8, 2, 0.14);
  }
}

/** How many parts leave now; the others leave during the fall. */
function splitAllotment(plane: Fallen, parts: number, share: number): number {
  const atOnce = plane.death.crashFall > 0 ? Math.min(parts, Math.max(1, Math.round(parts * share))) : parts;
  plane.death.crashShed = parts - atOnce;
  plane.death.crashShedIdx = atOnce;
  plane.death.crashShedT = 0;
  return atOnce;
}

/** `flare` fills in `puffs` and `spread`. */
const SMOKE: SmokeColumn = {
  puffs: 0,
  spread: 0,
  rise: 14,
  riseVar: 12,
  drift: 14,
  life: 2.2,
  lifeVar: 1.4,
  every: 0.12,
};

function flare({ x, y }: Unit, { sparks, smoke, fires, spread }: Readonly<AirVoice>, budget: number): void {
  spawnSome(thinned(sparks, budget), 'spark', x, y, 0.7 * spread);
  smokeColumn(x, y, { ...SMOKE, puffs: smoke, spread: spread / 2 }, budget);
  spawnSome(thinned(fires, budget), 'fire', x, y, spread / 2);
}

// ---------------------------------------------------------------- rotors

/** A rotor's radius in px, and its number of blades. */
type Rotor = readonly [radius: number, blades: number];

/** The two rotors that each type can lose, the main rotor first. A Drone Carrier has no rotors. */
const AIR_ROTOR_GEO: UnitTable<{ body: 'rotors'; maxDrones?: never }, readonly [Rotor, Rotor]> = {
  HELICOPTER: [
    [17, 4],
    [2.9, 6],
  ],
  HARPOON: [
    [14, 4],
    [3.4, 4],
  ],
  GUNSHIP: [
    [20, 4],
    [5.5, 3],
  ],
  THUNDERHAWK: [
    [15, 3],
    [15, 3],
  ],
  SPY_DRONE: [
    [8, 4],
    [8, 4],
  ],
};
function throwRotor(plane: Fallen, death: AircraftDeathOutcome, i: number): void {
  const disc = spawnNear('rotordebris', plane.x, plane.y, 15, 10);
  if (!disc) return;
  const [radius, blades] = AIR_ROTOR_GEO[plane.type]![i === 0 ? 0 : 1];
  disc.rotorLen = radius;
  disc.rotorBlades = blades;
  disc.rotorSpin = eitherWay(8 + 12 * cosmeticRandom());
  disc.sz = Math.max(disc.sz, plane.death.crashAlt);
  // A Thunderhawk's big rotors on the wingtips fly higher and last longer.
  if (plane.type === 'THUNDERHAWK') {
    disc.vz = 40 + 60 * cosmeticRandom();
    disc.maxLife = Math.max(disc.maxLife, 2.5 + 1.5 * cosmeticRandom());
  }
  sprayAlong(disc, death, 1.8, 0.3, 0.6);
}

// ---------------------------------------------------------------- airframe parts

/**
 * Makes one more part fly off a falling aircraft. Out of view the part isn't shown, but it still counts as lost,
 * because the aircraft is drawn without its lost parts.
 */
export function shedAircraftPart(e: Fallen): void {
  const death = e.death.airDeath;
  if (!death || e.death.crashShed <= 0) return;
  e.death.crashShed--;
  const index = e.death.crashShedIdx++;
  if (!deathOffscreen(e.x, e.y)) spawnAirPart(e, death, index, e.death.crashAlt, AIR_DEATH_VOICE[e.type]!);
}

function spawnAirPart(
  plane: Unit,
  death: AircraftDeathOutcome,
  index: number,
  height: number,
  { spread, speed }: Readonly<AirVoice>,
): void {
  const part = spawnNear('acPart', plane.x, plane.y, spread / 2);
  if (!part) return;
  part.acType = plane.type;
  part.acPartId = airPartAt(plane.type, index, LOSES_IN_TURN.has(plane.type) ? plane.id : 0);
  part.teamColorIdx = slotColourOf(plane.side);
  part.sz = Math.max(0, height);
  part.vx *= speed;
  part.vy *= speed;
  // 2.2 radians are narrow enough that no part flies back toward the blast.
  sprayAlong(part, death, 2.2, 0.35 * speed, 0.7 * speed);
  decideFate(part, 1);
}

/** The id of the part at place `index` in the type's list. `turn` moves the place where the list starts. */
export function airPartAt(type: UnitType, index: number, turn: number): string {
  const parts = AIR_SIGNATURE_PARTS[type];
  if (!parts || index >= parts.length) return AIR_PART_FALLBACK;
  return parts[(index + turn) % parts.length];
}
