import { shapePiece, spawnNear } from '../effects/bursts';
import { nearby } from '../effects/chance';
import { deathOffscreen } from '../effects/in-view';
import { spawnEffect } from '../effects/pool';
import { addRemains, REMAINS_LIFE } from '../effects/remains';
import { triggerScreenShake } from '../effects/screen-response';
import type { Fallen, Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import { cosmeticRandom } from '../world/random';
import type { DeathContext, InfantryDeathOutcome } from '../world/records/effects';
import { getSlot } from '../world/seats';
import { isWaterAt } from '../world/tiles';
import type { UnitType } from '../world/units';
import { sprayVel } from './blast-geometry';
import { goreManifest, launchGore } from './gore';
import { infantryDeathResult } from './infantry';

/** Gravity of a thrown body, px/s². */
const CORPSE_GRAVITY = 420;

/**
 * The most drops of blood for a death out of view. The pool of blood is always spawned, since the player may look there
 * later.
 */
const BLOOD_OUT_OF_VIEW = 4;

/** Shows the death of a soldier: his body, the pieces that fly, and the marks on the ground. */
export function infantryDeath(soldier: Fallen, cause: DeathContext, offscreen: boolean, budget: number): void {
  const death = infantryDeathResult(soldier, cause);
  if (death.corpse === 'ashed') {
    burnToAsh(soldier, death, offscreen, budget);
    return;
  }
  const { x, y } = soldier;
  hooks.playSquelch?.(x, y);
  bleed(soldier, death, offscreen ? Math.min(BLOOD_OUT_OF_VIEW, death.blood) : death.blood, budget);
  if (death.parts > 0 && !offscreen) throwPieces(soldier, death, budget);
  layBody(soldier, death, fallAngle(soldier, death));
  if (death.corpse !== 'gibbed') {
    addRemains({ kind: 'corpse', e: soldier, ci: colourOf(soldier), age: 0, life: REMAINS_LIFE });
  }
  if (death.burning && !offscreen) {
    const fire = spawnEffect('fire', x, y);
    if (fire) fire.maxLife = 3.2 + 2.4 * cosmeticRandom();
  }
  triggerScreenShake(death.corpse === 'intact' ? 1.5 : 2.6, 0.15, x, y);
}

function bleed({ x, y }: Unit, { impulse, ix, iy }: InfantryDeathOutcome, blood: number, budget: number): void {
  for (let i = Math.max(1, Math.round(blood * budget)); i > 0; i--) {
    const droplet = spawnEffect('blood', x, y);
    if (droplet && impulse > 0) Object.assign(droplet, sprayVel(ix, iy, 1.5, 0.2 * impulse, 0.5 * impulse));
  }
  spawnEffect('bloodpool', x, y);
}

function throwPieces(soldier: Unit, death: InfantryDeathOutcome, budget: number): void {
  const { x, y } = soldier;
  // The mist is optional, so it only appears while there are few effects.
  const mist = budget === 1 ? spawnEffect('bloodmist', x, y) : null;
  if (mist && death.corpse === 'gibbed') mist.size = (mist.size ?? 1) * 1.5;
  const colour = colourOf(soldier);
  for (const limbType of goreManifest(death)) {
    const piece = spawnNear('gore', x, y, 3);
    if (piece) launchGore(piece, limbType, death, colour);
  }
}

/** A soldier falls away from the blast. Without a blast, he falls in the direction that he was facing. */
function fallAngle(soldier: Unit, { impulse, ix, iy }: InfantryDeathOutcome): number {
  const turn = cosmeticRandom() - 0.5;
  return impulse > 0 ? Math.atan2(iy, ix) + turn * 0.9 : soldier.facingAngle + turn * 1.2;
}

/** Sets every field of the body, so that no values of an earlier death remain. */
function layBody(soldier: Fallen, death: InfantryDeathOutcome, angle: number): void {
  const impulse = Math.max(0, death.impulse);
  soldier.death.corpseState = death.corpse;
  soldier.death.burning = death.burning;
  soldier.death.fallAngle = angle;
  soldier.death.corpseSpin = death.spin;
  soldier.death.corpseLost = death.lost;
  soldier.death.corpsePose = death.pose;
  soldier.death.corpseZ = 0;
  soldier.death.corpseVZ = death.loft;
  soldier.death.corpseRot = 0;
  soldier.death.corpseLanded = !(death.loft > 0);
  soldier.death.corpseVX = death.ix * impulse;
  soldier.death.corpseVY = death.iy * impulse;
}

function colourOf({ side }: Unit): number {
  return getSlot(side)?.colorIdx ?? 0;
}

const ASH_GREYS = ['#1b1917', '#3a3632', '#5a544d', '#2a2725'];

/** A soldier burnt to ash doesn't bleed or make a sound. */
function burnToAsh(soldier: Fallen, death: InfantryDeathOutcome, offscreen: boolean, budget: number): void {
  const { x, y } = soldier;
  const { ix, iy } = death;
  const ang = Math.atan2(iy, ix);
  layBody(soldier, death, ang);
  soldier.death.corpseSpin = 0;
  if (!isWaterAt(x, y)) {
    addRemains({ kind: 'ash', x, y, ang, seed: cosmeticRandom(), age: 0, life: REMAINS_LIFE });
  }
  if (offscreen) return;
  const flecks = Math.max(2, Math.round(7 * budget));
  for (let i = 0; i < flecks; i++) {
    const fleck = spawnEffect('partdebris', nearby(x, 2.5), y - 9 * cosmeticRandom());
    if (!fleck) return;
    shapePiece(fleck, 'circle', 0.7 + 1.3 * cosmeticRandom(), 0.7 + 1.3 * cosmeticRandom(), ASH_GREYS[i % 4]);
    Object.assign(fleck, sprayVel(ix, iy, 1.2, 50, 120));
    fleck.vz = 25 + 55 * cosmeticRandom();
  }
}

// ---------------------------------------------------------------- thrown bodies

/** Above the first speed, a body that hits the ground bounces; above the second, it sprays blood; px/s. */
const BOUNCES_ABOVE = 150;
const SPATTERS_ABOVE = 120;

/** Moves a thrown body up or down for one frame, and turns it. */
export function corpseFlightTick(e: Fallen, dt: number): void {
  if (e.death.corpseLanded || (e.death.corpseVZ === 0 && e.death.corpseZ === 0)) return;
  e.death.corpseZ += e.death.corpseVZ * dt;
  e.death.corpseVZ -= CORPSE_GRAVITY * dt;
  e.death.corpseRot += e.death.corpseSpin * 1.6 * dt;
  // A body that still moves up hasn't landed, even if its height is 0.
  if (e.death.corpseZ > 0 || e.death.corpseVZ > 0) return;
  const hit = -e.death.corpseVZ;
  e.death.corpseZ = 0;
  const isWet = isWaterAt(e.x, e.y);
  if (!isWet && !deathOffscreen(e.x, e.y)) spatter(e, hit);
  if (!isWet && hit > BOUNCES_ABOVE) {
    e.death.corpseVZ = 0.28 * hit;
    e.death.corpseSpin *= 0.4;
  } else {
    e.death.corpseVZ = 0;
    e.death.corpseLanded = true;
  }
}

function spatter({ x, y }: Unit, hit: number): void {
  const mark = spawnEffect('bloodsplat', x, y);
  if (mark) mark.size = 0.9;
  if (hit > SPATTERS_ABOVE) for (let i = 0; i < 3; i++) spawnEffect('blood', x, y);
}

// ---------------------------------------------------------------- animals

const FUR: { readonly [type in UnitType]?: readonly string[] } = {
  SHEEP: ['#e0dbd0', '#ece6da', '#d8d0c0'],
  DEER: ['#a07848', '#c0a870', '#d8d0c0'],
};

const RABBIT_FUR = ['#8b7355', '#a89070', '#d8d0c0'];

/** An animal's death, which looks the same whatever the cause. */
export function critterDeath(animal: Fallen): void {
  const { x, y, type } = animal;
  hooks.playSquelch?.(x, y);
  for (let i = 0; i < 8; i++) spawnEffect('blood', x, y);
  spawnEffect('bloodpool', x, y);
  const fur = FUR[type] ?? RABBIT_FUR;
  const tufts = 3 + Math.floor(3 * cosmeticRandom());
  for (let i = 0; i < tufts; i++) {
    const tuft = spawnNear('partdebris', x, y, 3);
    if (!tuft) break;
    shapePiece(tuft, 'circle', 1.5 + 1.5 * cosmeticRandom(), 1.5 + 1.5 * cosmeticRandom(), fur[i % fur.length]);
  }
  const limbs = 1 + Math.floor(2 * cosmeticRandom());
  for (let i = 0; i < limbs; i++) {
    const limb = spawnNear('partdebris', x, y, 2);
    if (!limb) break;
    const colour = type === 'SHEEP' ? '#3a3530' : '#6a5540';
    shapePiece(limb, 'rect', 2 + 2 * cosmeticRandom(), 1.5 + 1.5 * cosmeticRandom(), colour);
  }
  animal.death.fallAngle = animal.facingAngle + (cosmeticRandom() - 0.5) * 1.2;
  triggerScreenShake(0.5, 0.1, x, y);
}

// ---------------------------------------------------------------- the Bastion

type BastionPiece =
  | 'head'
  | 'armL'
  | 'armR'
  | 'gunL'
  | 'gunR'
  | 'torso'
  | 'pack'
  | 'pelvis'
  | 'legL'
  | 'legR'
  /** Everything above the hips in one piece. */
  | 'upper';

/** What a Bastion loses when it is torn apart, blown to pieces or cut in half. */
const BW_THROW: Readonly<Record<'dis' | 'gib' | 'half', readonly BastionPiece[]>> = {
  dis: ['head', 'armL', 'armR', 'gunL', 'gunR'],
  gib: ['head', 'armL', 'armR', 'gunL', 'gunR', 'torso', 'pack', 'pelvis', 'legL', 'legR'],
  half: ['upper'],
};

/**
 * Where each piece sits on the walker, in px: `BW_PIECE_Z` is the height, `BW_PIECE_X` the distance to the right of the
 * middle.
 */
const BW_PIECE_Z: Readonly<Record<BastionPiece, number>> = {
  head: 30,
  gunL: 18,
  gunR: 18,
  armL: 24,
  armR: 24,
  torso: 22,
  pack: 22,
  pelvis: 13,
  legL: 8,
  legR: 8,
  upper: 22,
};

const BW_PIECE_X: { readonly [piece in BastionPiece]?: number } = {
  armL: -10,
  armR: 10,
  gunL: -11,
  gunR: 11,
  legL: -5,
  legR: 5,
};

const HOW_IT_FALLS = { gibbed: 'gib', ashed: 'gib', dismembered: 'dis', thrown: 'half', intact: 'whole' } as const;

/** A Bastion is drawn from this many sides. */
const BASTION_FACINGS = 16;

/** Shows the death of a Bastion, which is decided by the same rules as a soldier's. */
export function bastionDeath(e: Fallen, dctx: DeathContext | null | undefined, offscreen: boolean): void {
  const death = infantryDeathResult(e, dctx);
  const fall = HOW_IT_FALLS[death.corpse];
  const colour = colourOf(e);
  e.death.bwDeath = fall;
  if (fall !== 'gib') addRemains({ kind: 'bwbody', e, ci: colour, age: 0, life: REMAINS_LIFE });
  if (fall === 'whole' || offscreen) return;
  const turns = Math.round((e.facingAngle / (Math.PI * 2)) * BASTION_FACINGS);
  const facing = ((turns % BASTION_FACINGS) + BASTION_FACINGS) % BASTION_FACINGS;
  for (const name of BW_THROW[fall]) {
    const across = BW_PIECE_X[name] ?? 0;
    const x = e.x - Math.sin(e.facingAngle) * across;
    const piece = spawnEffect('gore', x, e.y + Math.cos(e.facingAngle) * across * 0.65);
    if (!piece) continue;
    launchGore(piece, `bw:${name}:${facing}`, death, colour);
    piece.limbFlip = 1;
    // A flying piece is drawn at half its height.
    piece.sz = 2 * BW_PIECE_Z[name];
    if (name !== 'upper') continue;
    // Half a walker is heavy, so it is thrown less far.
    piece.vx *= 0.55;
    piece.vy *= 0.55;
    piece.vz *= 0.7;
    piece.spinRate = (piece.spinRate ?? 0) * 0.4;
  }
}
