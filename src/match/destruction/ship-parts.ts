import { type SmokeColumn, STEAM, smokeColumn, spawnNear, spawnSome, thinned } from '../effects/bursts';
import { nearby } from '../effects/chance';
import { spawnEffect } from '../effects/pool';
import { triggerScreenFlash, triggerScreenShake } from '../effects/screen-response';
import { spawnSplash } from '../effects/splash';
import type { Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import { cosmeticRandom } from '../world/random';
import type { NavalDeathOutcome } from '../world/records/effects';
import { slotColourOf } from '../world/teams';
import type { UnitType } from '../world/units';
import { sprayAlong } from './blast-geometry';
import { spawnSecondaryExplosion } from './follow-ups';
import { navalHullScale } from './ships';

const SHIP_DEATH_SPRAY = 5;
const SHIP_DEATH_SPARKS = 6;
/** A hull of at least this size always ends in a big blast; see `navalHullScale`. */
const NAVAL_BIG_BLAST_HULL = 0.6;

/** The parts that each type loses, in this order. After the last part of the list, torn plates fly off. */
const SHIP_SIGNATURE_PARTS: { readonly [type in UnitType]?: readonly string[] } = {
  DESTROYER: ['mast', 'funnel', 'deckgun', 'deckgun', 'torpedotube', 'torpedotube'],
  BATTLESHIP: ['vls', 'bridge'],
  PT_BOAT: ['torpedotube', 'torpedotube', 'sternengine', 'sternengine'],
  SUBMARINE: ['sail', 'diveplane', 'diveplane', 'diveplane', 'diveplane'],
  ACV: ['ductedfan', 'ductedfan'],
  AEGIS: ['vls', 'mast', 'deckgun'],
  DREADNOUGHT: ['vls', 'vls', 'vls', 'bridge', 'mast'],
};
const SHIP_PART_FALLBACK = 'plate';

/** Shows the death of a ship or submarine; `budget` is the share of optional effects to spawn. */
export function spawnShipDeathParts(
  e: Unit,
  r: NavalDeathOutcome | null | undefined,
  offscreen: boolean,
  budget: number,
): void {
  if (!r) return;
  if (r.submerged) burstUnderWater(e);
  else blowUp(e, r);
  // The large splash is spawned even out of view, for a player who moves the view there a moment later.
  spawnSplash(e.x, e.y, 'large');
  if (!offscreen) {
    if (r.submerged) smokeColumn(e.x, e.y, BUBBLES, budget);
    else showBlast(e, r, budget);
    churn(e, budget);
    for (let i = 1; i <= r.turretsLost; i++) throwTurret(e, r, i);
    for (let i = 0; i < r.parts; i++) throwPart(e, r, i);
    burnDeck(e, thinned(r.fires, budget));
  }
  for (let i = 0; i < r.secondaries; i++) {
    spawnSecondaryExplosion(e.x, e.y, 260 + 420 * i + 260 * cosmeticRandom(), 22);
  }
}

// ---------------------------------------------------------------- the blast

/** A dull sound and a splash: no fire reaches the surface. */
function burstUnderWater({ x, y }: Unit): void {
  hooks.playExplosion?.(x, y, false);
  triggerScreenShake(2.5, 0.3, x, y);
  spawnSplash(x, y, 'large');
}

function blowUp(ship: Unit, death: NavalDeathOutcome): void {
  const { x, y } = ship;
  const isBig = isBigBlast(ship, death);
  hooks.playExplosion?.(x, y, isBig);
  triggerScreenShake(isBig ? 9 : 5.5, isBig ? 0.6 : 0.38, x, y);
  if (death.magazine) triggerScreenFlash(0.12, 0.16, x, y);
}

function isBigBlast({ type }: Unit, { mode }: NavalDeathOutcome): boolean {
  return mode === 'breakup' || navalHullScale(type) >= NAVAL_BIG_BLAST_HULL;
}

function showBlast(ship: Unit, death: NavalDeathOutcome, budget: number): void {
  const { x, y } = ship;
  const isBig = isBigBlast(ship, death);
  spawnEffect(isBig ? 'bigexplosion' : 'explosion', x, y);
  if (isBig) spawnEffect('shockwave', x, y);
  spawnSome(thinned(SHIP_DEATH_SPARKS, budget), 'spark', x, y, 17);
  smokeColumn(x, y, SMOKE, budget);
}

const SMOKE: SmokeColumn = {
  puffs: 5,
  spread: 15,
  spreadY: 13,
  rise: 18,
  riseVar: 12,
  drift: 14,
  life: 2.4,
  lifeVar: 1.4,
  every: 0.12,
};
const SHIP_DEATH_STEAM: SmokeColumn = { ...STEAM, puffs: 4, spread: 14, spreadY: 12 };
/** Air from a destroyed submarine rises to the surface. */
const BUBBLES: SmokeColumn = {
  puffs: 6,
  spread: 13,
  rise: 10,
  riseVar: 8,
  drift: 14,
  life: 0.6,
  lifeVar: 0.5,
  every: 0,
};

/** Spray and steam around the hull. */
function churn(ship: Unit, budget: number): void {
  for (let i = thinned(SHIP_DEATH_SPRAY, budget); i > 0; i--) {
    spawnSplash(nearby(ship.x, 18), nearby(ship.y, 15), 'small');
  }
  smokeColumn(ship.x, ship.y, SHIP_DEATH_STEAM, budget);
}

// ---------------------------------------------------------------- what flies and burns

/** Throws turret number `mount`, counted from the bow, into the air. The hull is then drawn without this turret. */
function throwTurret(ship: Unit, death: NavalDeathOutcome, mount: number): void {
  const turret = spawnEffect('vehTurret', ship.x, ship.y);
  if (!turret) return;
  turret.vehType = ship.type;
  turret.turretIdx = mount;
  turret.teamColorIdx = slotColourOf(ship.side);
  sprayAlong(turret, death, 1.1, 0.2, 0.3);
}

function throwPart(ship: Unit, death: NavalDeathOutcome, index: number): void {
  const part = spawnNear('shipPart', ship.x, ship.y, 12, 11);
  if (!part) return;
  part.shipType = ship.type;
  part.shipPartId = shipPartAt(ship.type, index);
  part.teamColorIdx = slotColourOf(ship.side);
  sprayAlong(part, death, 2.2, 0.3, 0.6);
}

/** The id of a type's part by its place in the list. */
function shipPartAt(type: UnitType, i: number): string {
  return SHIP_SIGNATURE_PARTS[type]?.[i] ?? SHIP_PART_FALLBACK;
}

function burnDeck({ x, y }: Unit, fires: number): void {
  for (let i = 0; i < fires; i++) {
    const fire = spawnNear('fire', x, y, 11, 10);
    if (fire) fire.maxLife = 1.4 + 1.6 * cosmeticRandom();
  }
}
