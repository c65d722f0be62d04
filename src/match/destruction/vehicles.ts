import type { Unit } from '../world/entity';
import { type BlastGeometry, DEATH_KIND, type DeathContext, type VehicleDeathOutcome } from '../world/records/effects';
import { TURRETED } from '../world/type-sets';
import { blastGeometry, blastSeverity, POINT_BLANK } from './blast-geometry';

/**
 * A vehicle that leaves a wreck stays on the field for this many seconds of game time. It must be fewer than 5, because
 * `sweepDeadEntities` removes everything that has been dead for longer.
 */
export const WRECK_LINGER = 4;

/**
 * Limits for a single wreck, since one blast may destroy many vehicles at once. `impulse` and `turretVZ` are in px/s,
 * `turretSpin` is in rad/s.
 */
const VEH_DEBRIS_CAP = {
  tracks: 2,
  wheels: 8,
  panels: 8,
  chunks: 6,
  impulse: 150,
  turretSpin: 10,
  turretVZ: 220,
} as const;

/** Above this severity, the ammunition may explode. `MOST_COOK_OFF` is the highest chance of this. */
const COOKS_OFF_FROM = 1;
const MOST_COOK_OFF = 0.3;

/**
 * After a direct hit, the vehicle is only pushed with this share of the impulse, because the blast doesn't come from
 * one side.
 */
const POINT_BLANK_SHOVE = 0.2;

/** Decides what happens to a destroyed vehicle, without changing the vehicle. */
export function vehicleDeathResult(e: Unit, d: DeathContext | null | undefined): VehicleDeathOutcome {
  const blast = blastGeometry(e, d);
  const { kind, prox, R: roll } = blast;
  const isTurreted = TURRETED.has(e.type);
  const death: VehicleDeathOutcome = {
    catastrophic: false,
    turret: 'attached',
    turretSpin: 0,
    turretVZ: 0,
    tracks: 0,
    trackMask: 0,
    wheels: 0,
    panels: 0,
    chunks: 0,
    cookoffDelay: 0,
    burning: false,
    impulse: 0,
    shove: 0,
    ix: blast.ix,
    iy: blast.iy,
    hullSpin: (roll() - 0.5) * 1.2,
    spread: Math.PI * 2,
  };
  switch (kind) {
    case DEATH_KIND.BULLET:
    case DEATH_KIND.SPECIAL:
    case DEATH_KIND.HEAVY_BULLET:
      shootToPieces(death, kind === DEATH_KIND.HEAVY_BULLET, isTurreted, roll);
      break;
    case DEATH_KIND.FIRE:
      death.burning = true;
      death.panels = Math.floor(roll() * 3);
      break;
    default:
      blowApart(death, blast, isTurreted);
  }
  const isOnHull = prox >= POINT_BLANK && kind !== DEATH_KIND.HEAVY_BULLET;
  death.shove = death.impulse * (isOnHull ? POINT_BLANK_SHOVE : 1);
  if (death.tracks === 2) death.trackMask = 3;
  else if (death.tracks === 1) death.trackMask = roll() < 0.5 ? 1 : 2;
  return death;
}

/** After gunfire the wreck still looks like a vehicle. */
function shootToPieces(death: VehicleDeathOutcome, isHeavy: boolean, isTurreted: boolean, roll: () => number): void {
  if (isTurreted && roll() < (isHeavy ? 0.28 : 0.1)) death.turret = 'shifted';
  const most = isHeavy ? 3 : 2;
  // Something always comes off.
  death.panels = Math.max(1, Math.floor(roll() * most));
  death.wheels = Math.floor(roll() * most);
  if (isHeavy) death.impulse = 10 + 18 * roll();
  death.burning = roll() < (isHeavy ? 0.22 : 0.14);
}

function blowApart(death: VehicleDeathOutcome, blast: BlastGeometry, isTurreted: boolean): void {
  const roll = blast.R;
  const severity = blastSeverity(blast);
  death.catastrophic = severity > COOKS_OFF_FROM && roll() < Math.min(MOST_COOK_OFF, 0.15 * severity);
  const turret = turretAfter(roll(), severity, death.catastrophic);
  if (isTurreted) death.turret = turret;
  if (death.turret === 'blown') launchTurret(death, severity, roll);

  // Even a small direct hit tears parts off the hull, but only a big blast throws the turret off.
  const isOnHull = blast.prox >= POINT_BLANK;
  const scale = Math.min(2.2, isOnHull ? Math.max(1, severity) : severity);
  const cap = VEH_DEBRIS_CAP;
  death.tracks = Math.min(cap.tracks, Math.floor(roll() * (0.7 + 1.5 * scale)));
  death.wheels = Math.min(cap.wheels, 1 + Math.floor(roll() * (1 + 3.6 * scale)));
  death.panels = Math.min(cap.panels, 2 + Math.floor(roll() * (1 + 3.2 * scale)));
  death.chunks = Math.min(cap.chunks, Math.floor(roll() * (1 + 3 * scale)));
  death.impulse = Math.min(cap.impulse, (25 + 45 * roll()) * (0.4 + scale));
  death.spread = isOnHull ? Math.PI * 2 : 2.2;

  if (death.catastrophic) {
    death.cookoffDelay = 250 + 900 * roll();
    death.chunks = Math.min(cap.chunks, death.chunks + 2);
    death.panels = Math.min(cap.panels, death.panels + 1);
    death.tracks = 2;
    death.burning = true;
  } else if (severity > 0) {
    const odds = blast.kind === DEATH_KIND.HIGH_EXPLOSIVE ? 0.5 : 0.32;
    death.burning = roll() < odds * Math.min(1.6, 0.5 + severity);
  }
}

function turretAfter(roll: number, severity: number, isCatastrophic: boolean): VehicleDeathOutcome['turret'] {
  if (isCatastrophic) return 'blown';
  if (severity > 1.15) return roll < 0.7 ? 'blown' : roll < 0.93 ? 'shifted' : 'attached';
  return roll < (severity > 0.6 ? 0.7 : 0.25) ? 'shifted' : 'attached';
}

function launchTurret(death: VehicleDeathOutcome, severity: number, roll: () => number): void {
  const spin = Math.min(VEH_DEBRIS_CAP.turretSpin, 3 + 9 * roll());
  death.turretSpin = roll() < 0.5 ? -spin : spin;
  death.turretVZ = Math.min(VEH_DEBRIS_CAP.turretVZ, 90 + 160 * roll() * Math.min(1.6, severity));
}
