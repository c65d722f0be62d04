import type { Entity } from '../world/entity';
import { random } from '../world/random';
import {
  type BlastGeometry,
  type BlastShoveResult,
  DEATH_KIND,
  type DeathContext,
  type InfantryDeathOutcome,
} from '../world/records/effects';
import { blastGeometry, blastSeverity, POINT_BLANK } from './blast-geometry';

/** One bit for each limb that a body can lose. Each lost limb flies off as a piece. */
export const CORPSE_LIMB = { HEAD: 1, ARM_L: 2, ARM_R: 4, LEG_L: 8, LEG_R: 16 } as const;

/** In how many poses a body can lie. */
const CORPSE_POSES = 4;

/**
 * A high explosive burns soldiers to ash if it has at least this power, which only nuclear warheads have, and if the
 * soldier's `prox` is at least the second number.
 */
const NUKE_ASH_POWER = 6;
const NUKE_ASH_PROX = 0.55;

/** How a blast throws a soldier. An ordinary blast under his feet has severity 1. */
export const BLAST_SHOVE = {
  /** The least power and severity that move anybody. */
  minPower: 0.8,
  minSeverity: 0.2,
  /**
   * Speeds in px/s: the speed at severity 0, what each point of severity adds, and the limit, even for several blasts
   * together.
   */
  speedBase: 80,
  speedPerSev: 240,
  speedMax: 320,
  /** From this severity on, the soldier also falls down: for `downMin` seconds, rising to `downMax` at severity 1. */
  downSeverity: 0.35,
  downMin: 0.7,
  downMax: 1.3,
  /** The share of his speed that a sliding soldier keeps each second, and the speed in px/s at which he stops. */
  decay: 0.02,
  stop: 4,
} as const;

/** Limits for a single death, since one blast may kill many soldiers in the same frame. */
const MOST_BLOOD = 60;
const MOST_IMPULSE = 190;
const MOST_PARTS = 10;

/** Above the first severity, a body is usually blown to pieces; above the second, it usually loses limbs. */
const GIBS_FROM = 1;
const DISMEMBERS_FROM = 0.6;

/** Decides what happens to a soldier's body. */
export function infantryDeathResult(e: Entity, d: DeathContext | null | undefined): InfantryDeathOutcome {
  const blast = blastGeometry(e, d);
  const roll = blast.R;
  const outcome: InfantryDeathOutcome = {
    corpse: 'intact',
    burning: false,
    blood: 0,
    parts: 0,
    impulse: 0,
    ix: blast.ix,
    iy: blast.iy,
    spin: (roll() - 0.5) * 6,
    lost: 0,
    loft: 0,
    pose: 0,
    spread: 0,
  };
  switch (blast.kind) {
    case DEATH_KIND.BULLET:
    case DEATH_KIND.SPECIAL:
      outcome.blood = 8 + Math.floor(roll() * 7);
      break;
    case DEATH_KIND.HEAVY_BULLET:
      outcome.blood = 16 + Math.floor(roll() * 9);
      outcome.impulse = 20 + roll() * 25;
      outcome.loft = 40 + roll() * 25;
      break;
    case DEATH_KIND.FIRE:
      outcome.blood = 4 + Math.floor(roll() * 4);
      outcome.burning = true;
      break;
    default:
      if (burnsToAsh(blast)) outcome.corpse = 'ashed';
      else blowUp(outcome, blast);
  }
  outcome.pose = Math.floor(roll() * CORPSE_POSES) % CORPSE_POSES;
  return outcome;
}

function burnsToAsh({ kind, power, prox }: BlastGeometry): boolean {
  return kind === DEATH_KIND.HIGH_EXPLOSIVE && power >= NUKE_ASH_POWER && prox >= NUKE_ASH_PROX;
}

function blowUp(outcome: InfantryDeathOutcome, blast: BlastGeometry): void {
  const { prox, R: roll } = blast;
  const severity = blastSeverity(blast);
  const isPointBlank = prox >= POINT_BLANK;
  const gore = isPointBlank ? Math.max(1, severity) : severity;
  outcome.corpse = whatIsLeft(roll(), severity, isPointBlank);
  outcome.impulse = Math.min(MOST_IMPULSE, (40 + roll() * 60) * (0.4 + gore));
  outcome.blood = Math.min(MOST_BLOOD, Math.round((22 + roll() * 16) * (0.6 + gore)));
  if (outcome.corpse === 'gibbed') outcome.parts = Math.min(MOST_PARTS, 6 + Math.floor(roll() * 4));
  else if (outcome.corpse === 'dismembered') outcome.parts = Math.min(MOST_PARTS, 3 + Math.floor(roll() * 3));
  if (severity > 0) {
    const odds = blast.kind === DEATH_KIND.HIGH_EXPLOSIVE ? 0.34 : 0.16;
    outcome.burning = roll() < odds * Math.min(1.6, 0.5 + severity);
  }
  if (outcome.corpse !== 'gibbed') outcome.loft = 60 + outcome.impulse * (0.75 + roll() * 0.5);
  if (outcome.corpse === 'dismembered') outcome.lost = lostLimbs(gore, roll);
  // After a direct hit the pieces fly in all directions, otherwise mostly away from the blast.
  outcome.spread = isPointBlank ? Math.PI * 2 : Math.PI * (0.55 + 0.9 * prox);
}

function whatIsLeft(roll: number, severity: number, isPointBlank: boolean): InfantryDeathOutcome['corpse'] {
  if (isPointBlank || severity > GIBS_FROM) return roll < 0.85 ? 'gibbed' : roll < 0.95 ? 'dismembered' : 'thrown';
  return severity > DISMEMBERS_FROM && roll < 0.75 ? 'dismembered' : 'thrown';
}

/** The limbs that can come off; the likelier ones are listed more than once. */
const LIMB_BAG = [
  CORPSE_LIMB.ARM_L,
  CORPSE_LIMB.ARM_R,
  CORPSE_LIMB.LEG_L,
  CORPSE_LIMB.LEG_R,
  CORPSE_LIMB.ARM_L,
  CORPSE_LIMB.LEG_R,
  CORPSE_LIMB.HEAD,
];

const MOST_PICKS = 24;

function lostLimbs(gore: number, roll: () => number): number {
  const wanted = Math.min(3, Math.max(1, 1 + Math.floor((gore - 0.6) * 5 + roll() * 1.2)));
  let lost = 0;
  for (let count = 0, picks = 0; count < wanted && picks < MOST_PICKS; picks++) {
    const limb = LIMB_BAG[Math.floor(roll() * LIMB_BAG.length) % LIMB_BAG.length];
    if (lost & limb) continue;
    lost |= limb;
    count++;
  }
  return lost;
}

/** How a blast throws a soldier who survived it. This moves a living unit, so it uses `random`. */
export function infantryShoveResult(e: Entity, d: DeathContext | null | undefined): BlastShoveResult {
  const shove: BlastShoveResult = { speed: 0, ix: 0, iy: 0, down: 0 };
  if (!d || d.ox === null || d.oy === null || (d.power || 1) < BLAST_SHOVE.minPower) return shove;
  if (d.kind !== DEATH_KIND.EXPLOSION && d.kind !== DEATH_KIND.HIGH_EXPLOSIVE) return shove;
  const blast = blastGeometry(e, d, random);
  const severity = blastSeverity(blast);
  if (severity < BLAST_SHOVE.minSeverity) return shove;
  shove.ix = blast.ix;
  shove.iy = blast.iy;
  shove.speed = Math.min(BLAST_SHOVE.speedMax, BLAST_SHOVE.speedBase + BLAST_SHOVE.speedPerSev * severity);
  shove.down = secondsDown(severity);
  return shove;
}

function secondsDown(severity: number): number {
  const { downSeverity, downMin, downMax } = BLAST_SHOVE;
  if (severity < downSeverity) return 0;
  return downMin + (downMax - downMin) * Math.min(1, (severity - downSeverity) / (1 - downSeverity));
}
