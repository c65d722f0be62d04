import { explode } from '../effects/blasts';
import { spawnNear, spawnSome, thinned } from '../effects/bursts';
import { nearby } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import { triggerScreenFlash, triggerScreenShake } from '../effects/screen-response';
import type { Fallen, Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import { cosmeticRandom } from '../world/random';
import type { Effect, EffectKind, VehicleDeathOutcome } from '../world/records/effects';
import { slotColourOf } from '../world/teams';
import { combatTimeout } from '../world/timers';
import { WHEELED_TYPES } from '../world/type-sets';
import type { UnitTable, UnitType } from '../world/units';
import { sprayAlong } from './blast-geometry';
import { popLater } from './follow-ups';
import { WRECK_GEO, type WreckGeo } from './wreck-geometry';

/** The pieces of the biggest hulls are bigger. */
const VEH_TRACK_SCALE: { readonly [type in UnitType]?: number } = { HEAVY_TANK: 1.2, MEGA_TANK: 1.6 };

/** A hull and how it came apart. */
interface Breakup {
  unit: Unit;
  death: VehicleDeathOutcome;
  geo: Readonly<WreckGeo>;
  scale: number;
  colour: number;
  isWheeled: boolean;
  /** The share of optional pieces worth spawning. */
  budget: number;
}

/**
 * Throws all pieces of a destroyed vehicle. The outcome `r` was decided before, so the pieces in the air match the
 * wreck on the ground.
 */
export function spawnVehicleDeathParts(
  e: Unit,
  r: VehicleDeathOutcome | null | undefined,
  offscreen: boolean,
  budget: number,
  extraChunks: number,
): void {
  if (!r) return;
  if (!offscreen) {
    const hull: Breakup = {
      unit: e,
      death: r,
      geo: WRECK_GEO[e.type]!,
      scale: VEH_TRACK_SCALE[e.type] ?? 1,
      colour: slotColourOf(e.side),
      isWheeled: WHEELED_TYPES.has(e.type),
      budget,
    };
    if (r.turret === 'blown') throwTurret(hull);
    if (!hull.isWheeled) throwTracks(hull);
    throwWheels(hull);
    throwPanels(hull);
    throwChunks(hull, thinned(r.chunks + extraChunks, budget));
    throwSignature(hull);
  }
  if (r.cookoffDelay > 0) cookOff(e, r.cookoffDelay);
  if (r.burning && !offscreen) popFuel(e, budget);
}

// ---------------------------------------------------------------- what was fitted to the hull

/** Throws the turret mostly up, and a little away from the blast. */
function throwTurret({ unit, death, colour }: Breakup): void {
  const turret = spawnEffect('vehTurret', unit.x, unit.y);
  if (!turret) return;
  turret.vehType = unit.type;
  turret.turretIdx = unit.type === 'MEGA_TANK' && cosmeticRandom() < 0.5 ? 2 : 1;
  turret.teamColorIdx = colour;
  turret.spinRate = death.turretSpin;
  turret.vz = death.turretVZ;
  sprayAlong(turret, death, 1.1, 0.2, 0.3);
}

function throwTracks(hull: Breakup): void {
  const { unit, death, geo } = hull;
  for (let run = 1; run <= 2; run++) {
    if (!(death.trackMask & run)) continue;
    const side = run === 1 ? -geo.to : geo.to;
    const track = leaveHull(hull, 'vehTrack', side, (cosmeticRandom() - 0.5) * geo.hh * 0.5);
    if (!track) continue;
    track.trackLen = geo.hh * (1.1 + 0.5 * cosmeticRandom());
    track.trackW = (geo.tw || 5) * 0.95;
    // The track lies along the hull at first.
    track.partRot = unit.facingAngle + Math.PI + (cosmeticRandom() - 0.5) * 0.5;
    launch(track, hull, TRACK_MASS);
  }
}

const MOST_TYRES = 8;

/** Wheeled vehicles have no tracks to lose, so they lose more wheels. */
function throwWheels(hull: Breakup): void {
  const { death, geo, isWheeled, budget } = hull;
  const lost = isWheeled ? Math.min(MOST_TYRES, death.wheels + death.tracks) : death.wheels;
  const count = thinned(lost, budget);
  for (let i = 0; i < count; i++) {
    const wheel = leaveHull(hull, 'vehPart', eitherSide(geo.to), nearby(0, 0.85 * geo.hh));
    if (!wheel) continue;
    wheel.vehPartId = isWheeled ? 'tyre' : i === 1 ? 'sprocket' : 'roadwheel';
    launch(wheel, hull, WHEEL_MASS);
    wheel.partRolls = true;
  }
}

const TRACKED_PANELS = [
  ...['skirt', 'skirt', 'fender', 'glacis', 'enginedeck'],
  ...['hatch', 'plate', 'exhaust', 'fender', 'plate'],
];
const WHEELED_PANELS = [
  ...['door', 'door', 'bonnet', 'bumper', 'fender'],
  ...['hatch', 'plate', 'enginedeck', 'plate', 'exhaust'],
];
const AT_THE_EDGE: ReadonlySet<string> = new Set(['skirt', 'fender', 'door']);
const AT_THE_FRONT: ReadonlySet<string> = new Set(['glacis', 'bonnet', 'bumper']);

function throwPanels(hull: Breakup): void {
  const { death, geo, isWheeled, budget } = hull;
  const deck = shuffled(isWheeled ? WHEELED_PANELS : TRACKED_PANELS);
  const count = thinned(death.panels, budget);
  for (let i = 0; i < count; i++) {
    const id = deck[i % deck.length];
    const across = AT_THE_EDGE.has(id) ? eitherSide(geo.hw) : nearby(0, 0.5 * geo.hw);
    const along = AT_THE_FRONT.has(id) ? -0.8 * geo.hh : nearby(0, 0.7 * geo.hh);
    const panel = leaveHull(hull, 'vehPart', across, along);
    if (!panel) continue;
    panel.vehPartId = id;
    launch(panel, hull, PANEL_MASS);
  }
}

function shuffled(cards: readonly string[]): string[] {
  const deck = [...cards];
  for (let i = deck.length - 1; i > 0; i--) {
    const j = Math.floor(cosmeticRandom() * (i + 1));
    [deck[i], deck[j]] = [deck[j], deck[i]];
  }
  return deck;
}

function eitherSide(px: number): number {
  return cosmeticRandom() < 0.5 ? -px : px;
}

/**
 * Spawns a piece at the place where it was fitted: `across` px to the right of the hull's middle, and `along` px toward
 * the rear.
 */
function leaveHull({ unit }: Breakup, kind: EffectKind, across: number, along: number): Effect | null {
  const cos = Math.cos(unit.facingAngle + Math.PI / 2);
  const sin = Math.sin(unit.facingAngle + Math.PI / 2);
  return spawnEffect(kind, unit.x + across * cos - along * sin, unit.y + across * sin + along * cos);
}

/** Factors for the speed of thrown pieces, higher for light ones. */
const WHEEL_MASS = 1.25;
const PANEL_MASS = 1;
const TRACK_MASS = 0.5;

/** The least impulse of a thrown piece, even without a blast, and its highest upward speed; px/s. */
const LEAST_IMPULSE = 26;
const MOST_LIFT = 210;

function launch(piece: Effect, { unit, death, scale, colour }: Breakup, mass: number): void {
  piece.teamColorIdx = colour;
  piece.partScale = scale;
  piece.vehType = unit.type;
  const angle = Math.atan2(death.iy, death.ix) + (cosmeticRandom() - 0.5) * death.spread;
  const impulse = Math.max(LEAST_IMPULSE, death.impulse);
  const speed = impulse * (0.5 + 0.8 * cosmeticRandom()) * mass;
  piece.vx = Math.cos(angle) * speed;
  piece.vy = Math.sin(angle) * speed;
  const lift = (45 + impulse * (0.6 + 0.8 * cosmeticRandom())) * (0.7 + 0.3 * mass);
  piece.vz = Math.min(MOST_LIFT, lift);
  const spin = (3 + 7 * cosmeticRandom() + 0.03 * impulse) * (mass === TRACK_MASS ? 0.5 : 1);
  piece.spinRate = cosmeticRandom() < 0.5 ? spin : -spin;
  piece.partRot ??= cosmeticRandom() * Math.PI * 2;
  piece.partRest = false;
  piece.partHit = false;
  piece.partHot = death.burning && cosmeticRandom() < 0.4;
}

// ---------------------------------------------------------------- what flies besides

/** Throws chunks of the hull away from the blast. */
function throwChunks({ unit, death, scale }: Breakup, count: number): void {
  for (let i = 0; i < count; i++) {
    const chunk = spawnNear('debris', unit.x, unit.y, 7 * scale);
    if (chunk) sprayAlong(chunk, death, 2.6, 0.5, 0.9);
  }
}

/** Parts by which the vehicle is recognised: `always` is thrown every time, one of `maybe` in most cases. */
const VEH_SIGNATURE_PARTS: UnitTable<
  { body: 'tracks' | 'wheels' },
  { readonly always?: string; readonly maybe: readonly string[] }
> = {
  TANK: { maybe: ['stowagebin', 'fueldrum'] },
  HEAVY_TANK: { always: 'stowagebin', maybe: ['fueldrum', 'spade'] },
  MEGA_TANK: { always: 'stowagebin', maybe: ['fueldrum', 'warhead'] },
  APC: { maybe: ['stowagebin', 'sparewheel'] },
  SCOUT: { always: 'sparewheel', maybe: ['fueldrum'] },
  ARTILLERY: { always: 'spade', maybe: ['sparewheel', 'stowagebin'] },
  ANTIAIR: { always: 'aabarrel', maybe: ['sensordome', 'stowagebin'] },
  HIMARS: { always: 'rocketpod', maybe: ['rocket', 'stowagebin'] },
  SENTINEL: { always: 'rocketpod', maybe: ['sensordome', 'rocket'] },
  SCUD: { always: 'warhead', maybe: ['rocket', 'sparewheel'] },
  MOBILE_RADAR: { always: 'radardish', maybe: ['sensordome', 'stowagebin'] },
  PRISM_TANK: { always: 'prismhead', maybe: ['stowagebin'] },
  TESLA_TANK: { always: 'teslacoil', maybe: ['teslacoil', 'stowagebin'] },
};
const MAYBE_ODDS = 0.6;

function throwSignature(hull: Breakup): void {
  const parts = VEH_SIGNATURE_PARTS[hull.unit.type];
  if (!parts) return;
  if (parts.always) throwSignaturePart(hull, parts.always);
  if (cosmeticRandom() < MAYBE_ODDS) {
    throwSignaturePart(hull, parts.maybe[Math.floor(cosmeticRandom() * parts.maybe.length)]);
  }
}

function throwSignaturePart({ unit, death, colour }: Breakup, id: string): void {
  const part = spawnNear('vehPart', unit.x, unit.y, 5, 6);
  if (!part) return;
  part.vehPartId = id;
  part.teamColorIdx = colour;
  sprayAlong(part, death, 1.7, 0.4, 0.75);
}

// ---------------------------------------------------------------- what goes off later

/** The ammunition explodes. That is heard from far away, so it happens out of view as well. */
function cookOff(unit: Unit, delay: number): void {
  const x = nearby(unit.x, 5);
  const y = nearby(unit.y, 5);
  combatTimeout(() => {
    spawnEffect('bigexplosion', x, y);
    spawnEffect('shockwave', x, y);
    triggerScreenShake(6, 0.35, x, y);
    hooks.playExplosion?.(x, y, true);
    spawnSome(3, 'spark', x, y, 13);
    raiseSmoke(x, y, 0, 26, 14);
  }, delay);
}

function popFuel(unit: Unit, budget: number): void {
  const tries = Math.max(1, Math.round(2 * budget));
  for (let i = 0; i < tries; i++) {
    if (cosmeticRandom() > 0.55) continue;
    const delay = 700 + 800 * i + 500 * cosmeticRandom();
    popLater(nearby(unit.x, 9), nearby(unit.y, 9), delay, 7, 1.5, 0.12);
  }
}

/** A puff that rises at `rise` px/s and up to `riseVar` more. */
function raiseSmoke(x: number, y: number, px: number, rise: number, riseVar: number): void {
  const puff = spawnNear('smoke', x, y, px);
  if (!puff) return;
  puff.dy = -rise - riseVar * cosmeticRandom();
  puff.maxLife = 3 + cosmeticRandom();
}

// ---------------------------------------------------------------- Mega Tank

const MEGA_CHUNKS = 8;

/** A Mega Tank has its own, bigger explosion, and throws more pieces of its hull. */
export function megaTankDeath(tank: Fallen, offscreen: boolean, budget: number): void {
  const { x, y } = tank;
  hooks.playExplosion?.(x, y, true);
  explode('bigexplosion', x, y);
  spawnEffect('shockwave', x, y);
  triggerScreenShake(10, 0.7, x, y);
  triggerScreenFlash(0.12, 0.15, x, y);
  spawnSome(12, 'spark', x, y, 25);
  spawnSome(6, 'fire', x, y, 20);
  for (let i = 0; i < 8; i++) raiseSmoke(x, y, 15, 18, 12);
  spawnVehicleDeathParts(tank, tank.death.vehDeath, offscreen, budget, MEGA_CHUNKS);
}
