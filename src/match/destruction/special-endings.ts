import { doDamage } from '../combat/damage';
import { explode } from '../effects/blasts';
import { type SmokeColumn, shapePiece, smokeColumn, spawnNear, spawnSome, thinned } from '../effects/bursts';
import { nearby } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import { triggerScreenFlash, triggerScreenShake, triggerScreenVignette } from '../effects/screen-response';
import type { Building, Entity, Fallen, Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { blastAddBuildings, combatQueryCopy, reachDSq } from '../world/grids';
import { hooks } from '../world/hooks';
import { SLOT_COLORS } from '../world/match-setup';
import { peaceShields } from '../world/peace';
import { cosmeticRandom } from '../world/random';
import { DEATH_KIND, type DeathContext, type DogLimbType } from '../world/records/effects';
import type { Point } from '../world/records/geometry';
import { field, match } from '../world/state';
import { slotColourOf } from '../world/teams';
import { combatTimeout } from '../world/timers';
import { spawnAircraftDeathParts } from './aircraft-parts';
import { blastPower, makeDeathContext } from './cause';
import { spawnSecondaryExplosion } from './follow-ups';
import { bastionDeath } from './infantry-deaths';

/** The death of a Shadow Drone that was shot down; at its target, its warhead explodes instead. */
export function shadowDroneDeath(drone: Fallen, offscreen: boolean, budget: number): void {
  const { x, y } = drone;
  hooks.playExplosion?.(x, y, false);
  if (!offscreen) {
    spawnEffect('explosion', x, y);
    spawnSome(thinned(5, budget), 'smoke', x, y, 12);
    spawnEffect('debris', x, y);
    spawnNear('fire', x, y, 4);
    spawnEffect('spark', x, y);
  }
  if (drone.death.airDeath) spawnAircraftDeathParts(drone, drone.death.airDeath, offscreen, budget);
}

// ---------------------------------------------------------------- a chain of blasts

/** More blasts around a place, one after the other. The delays are in milliseconds of the match's clock. */
interface Chain {
  blasts: number;
  spread: number;
  delay: number;
  delayStep: number;
  delayVar: number;
  shake: number;
  shakeSeconds: number;
  /** What each blast throws, within `throwPx`. */
  sparks: number;
  debris: number;
  throwPx: number;
  /**
   * The smoke of each blast: number of puffs, their distance in px, their upward speed in px/s, and their life in
   * seconds.
   */
  puffs: number;
  smokePx: number;
  rise: number;
  riseVar: number;
  smokeLife: number;
}

function chainBlasts({ x, y }: Point, chain: Readonly<Chain>): void {
  for (let i = 0; i < chain.blasts; i++) {
    const bx = nearby(x, chain.spread);
    const by = nearby(y, chain.spread);
    const delay = chain.delay + chain.delayStep * i + chain.delayVar * cosmeticRandom();
    combatTimeout(() => chainBlast(bx, by, chain), delay);
  }
}

function chainBlast(x: number, y: number, chain: Readonly<Chain>): void {
  spawnEffect('bigexplosion', x, y);
  spawnEffect('shockwave', x, y);
  triggerScreenShake(chain.shake, chain.shakeSeconds, x, y);
  hooks.playExplosion?.(x, y, true);
  spawnSome(chain.sparks, 'spark', x, y, chain.throwPx);
  spawnSome(chain.debris, 'debris', x, y, chain.throwPx);
  for (let i = 0; i < chain.puffs; i++) {
    const puff = spawnNear('smoke', x, y, chain.smokePx);
    if (!puff) return;
    puff.dy = -chain.rise - chain.riseVar * cosmeticRandom();
    puff.maxLife = chain.smokeLife + cosmeticRandom();
  }
}

// ---------------------------------------------------------------- Spider Artillery

const SPIDER_SMOKE: SmokeColumn = {
  puffs: 10,
  spread: 20,
  rise: 22,
  riseVar: 16,
  drift: 6,
  life: 3.5,
  lifeVar: 1.5,
  every: 0.12,
};

const SPIDER_CHAIN: Chain = {
  blasts: 5,
  spread: 30,
  delay: 120,
  delayStep: 120,
  delayVar: 150,
  shake: 5,
  shakeSeconds: 0.3,
  sparks: 4,
  debris: 3,
  throwPx: 15,
  puffs: 2,
  smokePx: 10,
  rise: 18,
  riseVar: 10,
  smokeLife: 2.5,
};

/** A Spider walks, so it has no tracks or wheels to lose: its legs fly, and its ammunition goes off in a chain. */
export function spiderDeath(spider: Unit, offscreen: boolean): void {
  const { x, y } = spider;
  hooks.playExplosion?.(x, y, true);
  explode('bigexplosion', x, y);
  spawnEffect('shockwave', x, y);
  triggerScreenShake(12, 0.8, x, y);
  triggerScreenFlash(0.15, 0.2, x, y);
  spawnSome(6, 'spiderLeg', x, y, 15);
  spawnSome(18, 'spark', x, y, 30);
  spawnSome(10, 'debris', x, y, 20);
  if (!offscreen) spawnSome(8, 'fire', x, y, 25);
  smokeColumn(x, y, SPIDER_SMOKE);
  chainBlasts(spider, SPIDER_CHAIN);
}

// ---------------------------------------------------------------- walkers and dogs

/** A walker is a machine, so it doesn't bleed. */
export function walkerDeath(walker: Fallen, cause: DeathContext, offscreen: boolean): void {
  const { x, y } = walker;
  const chest = y - 10;
  hooks.playExplosion?.(x, y, false);
  explode('explosion', x, chest);
  spawnEffect('scorch', x, y);
  for (let i = 0; i < 8; i++) {
    spawnNear('spark', x, chest, 12);
    if (i < 4) spawnEffect('debris', x, chest);
  }
  if (walker.type === 'BASTION') bastionDeath(walker, cause, offscreen);
}

const DOG_LIMBS: readonly DogLimbType[] = ['leg_front', 'leg_front', 'leg_rear', 'leg_rear', 'head', 'body'];

/** A robot dog is a machine: it leaves no blood, no body and no fire. */
export function robotDogDeath(dog: Fallen): void {
  const { x, y } = dog;
  dog.death.corpseState = 'gibbed';
  hooks.playExplosion?.(x, y, false);
  explode('explosion', x, y);
  triggerScreenShake(4, 0.3, x, y);
  for (const limbType of DOG_LIMBS) {
    const limb = spawnNear('dogLimb', x, y, 6, 4);
    if (!limb) continue;
    limb.limbType = limbType;
    limb.limbFlip = cosmeticRandom() < 0.5 ? 1 : -1;
  }
  spawnSome(10, 'spark', x, y, 15);
  spawnSome(6, 'debris', x, y, 10);
  for (let i = 0; i < 4; i++) {
    const puff = spawnNear('smoke', x, y, 10);
    if (puff) puff.dy = -10 - 8 * cosmeticRandom();
  }
  arc(dog);
  spawnEffect('scorch', x, y);
}

/** The dog's torn wires go on sparking for a while. */
function arc({ x, y }: Point): void {
  for (let i = 0; i < 3; i++) {
    const ax = nearby(x, 15);
    const ay = nearby(y, 15);
    combatTimeout(
      () => {
        spawnEffect('spark', ax, ay);
        spawnNear('spark', ax, ay, 5);
      },
      100 + 150 * i + 100 * cosmeticRandom(),
    );
  }
}

// ---------------------------------------------------------------- Nuclear Plant

/** Radius of the blast in px, and its damage at the centre. */
const MELTDOWN_PX = 180;
const MELTDOWN_DAMAGE = 300;

/** The radiation cloud: its radius, px; the damage every half second; how long it lasts, seconds. */
const FALLOUT = { radius: 120, damage: 8, duration: 20 };

const MELTDOWN_SMOKE: SmokeColumn = {
  puffs: 14,
  spread: 25,
  rise: 28,
  riseVar: 20,
  drift: 8,
  life: 4,
  lifeVar: 2,
  every: 0.1,
};

const MELTDOWN_CHAIN: Chain = {
  blasts: 8,
  spread: 50,
  delay: 150,
  delayStep: 100,
  delayVar: 200,
  shake: 8,
  shakeSeconds: 0.4,
  sparks: 5,
  debris: 4,
  throwPx: 20,
  puffs: 3,
  smokePx: 12.5,
  rise: 20,
  riseVar: 12,
  smokeLife: 3,
};

/** The reactor explodes, hurts everything around it and leaves a radiation cloud. */
export function meltDown(plant: Building): void {
  showMeltdown(plant);
  // Guests do no damage here: the host tells them what was hurt.
  if (!match.isMultiplayer || match.isHost) hurtAround(plant);
  field.radiationClouds.push({
    x: plant.x,
    y: plant.y,
    ...FALLOUT,
    age: 0,
    dotTimer: 0,
    side: plant.side,
    nuke: false,
    attackerId: 0,
    seed: cosmeticRandom() * Math.PI * 2,
  });
}

function showMeltdown(plant: Building): void {
  const { x, y } = plant;
  hooks.playExplosion?.(x, y, true);
  triggerScreenShake(20, 1.2, x, y);
  triggerScreenFlash(0.4, 0.3, x, y);
  triggerScreenVignette(0.35, 1.5, x, y);
  explode('bigexplosion', x, y);
  for (const px of [10, 12, 14]) spawnNear('bigexplosion', x, y, px);
  spawnEffect('shockwave', x, y);
  spawnSome(15, 'debris', x, y, 40);
  spawnSome(8, 'building_chunk', x, y, 35);
  spawnSome(12, 'fire', x, y, 50);
  smokeColumn(x, y, MELTDOWN_SMOKE);
  spawnSome(20, 'spark', x, y, 40);
  const burn = spawnEffect('scorch', x, y);
  if (burn?.scorchR) burn.scorchR *= 2.6;
  chainBlasts(plant, MELTDOWN_CHAIN);
  combatTimeout(() => {
    const ring = spawnEffect('shockwave', x, y);
    if (ring) ring.maxLife = 0.8;
    triggerScreenShake(10, 0.6, x, y);
  }, 300);
}

function hurtAround(plant: Building): void {
  const { x, y, side } = plant;
  const cause = makeDeathContext(DEATH_KIND.HIGH_EXPLOSIVE, {
    x,
    y,
    power: blastPower(MELTDOWN_PX),
    attackerSide: side,
  });
  // Uses its own list of targets, because a reactor may explode while another blast still goes through the shared list.
  for (const target of blastAddBuildings(combatQueryCopy(x, y, MELTDOWN_PX), x, y, MELTDOWN_PX)) {
    if (target.dead || target === plant || target.state === 'docked') continue;
    const distanceSq = distanceSqTo(target, plant);
    if (distanceSq > MELTDOWN_PX * MELTDOWN_PX || peaceShields(side, target)) continue;
    doDamage(target, Math.round(MELTDOWN_DAMAGE * (1 - Math.sqrt(distanceSq) / MELTDOWN_PX)), null, cause);
  }
}

function distanceSqTo(target: Entity, from: Point): number {
  return target.isBuilding ? reachDSq(from, target) : distSq(target, from);
}

// ---------------------------------------------------------------- Drone Carrier

const CARRIER_SMOKE: SmokeColumn = {
  puffs: 8,
  spread: 20,
  spreadY: 15,
  rise: 20,
  riseVar: 15,
  drift: 8,
  life: 3,
  lifeVar: 2,
  every: 0.12,
};

interface HullPiece {
  count: number;
  px: number;
  py: number;
  /** Width and height in px. Each `…Var` field is the most that chance adds to the field before it. */
  w: number;
  wVar: number;
  h: number;
  hVar: number;
  /** Speeds in px/s: upwards, and along the ground. */
  lift: number;
  liftVar: number;
  speed: number;
  speedVar: number;
}

const HULL_PLATE: HullPiece = {
  ...{ count: 4, px: 20, py: 15, w: 6, wVar: 8, h: 4, hVar: 6 },
  ...{ lift: 70, liftVar: 80, speed: 50, speedVar: 80 },
};
const DECK_CHUNK: HullPiece = {
  ...{ count: 3, px: 10, py: 8, w: 8, wVar: 5, h: 3, hVar: 3 },
  ...{ lift: 50, liftVar: 60, speed: 40, speedVar: 70 },
};
const CRADLE_PAD: HullPiece = {
  ...{ count: 4, px: 12, py: 8, w: 3, wVar: 0, h: 3, hVar: 0 },
  ...{ lift: 80, liftVar: 60, speed: 60, speedVar: 80 },
};

/** What a Drone Carrier adds to the explosion of `commonDeath`. */
export function droneCarrierDeath(carrier: Unit): void {
  const { x, y } = carrier;
  spawnNear('bigexplosion', x, y, 15, 10);
  spawnEffect('shockwave', x, y);
  triggerScreenShake(8, 0.5, x, y);
  const { dcol, col } = SLOT_COLORS[slotColourOf(carrier.side)];
  throwHull(carrier, HULL_PLATE, dcol);
  throwHull(carrier, DECK_CHUNK, col);
  for (const outward of [-1, 1]) throwNacelle(carrier, outward);
  throwHull(carrier, CRADLE_PAD, '#445566');
  smokeColumn(x, y, CARRIER_SMOKE);
  spawnSome(6, 'fire', x, y, 20, 15);
  spawnSecondaryExplosion(x, y, 250, 35);
  spawnSecondaryExplosion(x, y, 500, 40);
  spawnSecondaryExplosion(x, y, 800, 35);
}

function throwHull({ x, y }: Point, kind: Readonly<HullPiece>, colour: string): void {
  for (let i = 0; i < kind.count; i++) {
    const piece = spawnNear('partdebris', x, y, kind.px, kind.py);
    if (!piece) return;
    const w = kind.w + kind.wVar * cosmeticRandom();
    shapePiece(piece, 'rect', w, kind.h + kind.hVar * cosmeticRandom(), colour);
    const angle = cosmeticRandom() * Math.PI * 2;
    const speed = kind.speed + kind.speedVar * cosmeticRandom();
    piece.vx = Math.cos(angle) * speed;
    piece.vy = Math.sin(angle) * speed;
    piece.vz = kind.lift + kind.liftVar * cosmeticRandom();
  }
}

function throwNacelle({ x, y }: Point, outward: number): void {
  const nacelle = spawnEffect('partdebris', x + outward * 30, y);
  if (!nacelle) return;
  shapePiece(nacelle, 'circle', 6, 6, '#333');
  nacelle.vx = outward * (50 + 60 * cosmeticRandom());
  nacelle.vy = (cosmeticRandom() - 0.5) * 40;
  nacelle.vz = 60 + 40 * cosmeticRandom();
}
