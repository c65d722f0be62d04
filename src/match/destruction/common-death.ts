import { explode } from '../effects/blasts';
import { type SmokeColumn, smokeColumn, spawnNear, spawnSome } from '../effects/bursts';
import { spawnEffect } from '../effects/pool';
import { triggerScreenShake } from '../effects/screen-response';
import type { Building, Entity, Fallen, Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import { cosmeticRandom } from '../world/random';
import type { Point } from '../world/records/geometry';
import { combatTimeout } from '../world/timers';
import type { UnitType } from '../world/units';
import { spawnAircraftDeathParts } from './aircraft-parts';
import { spawnSecondaryExplosion } from './follow-ups';
import { spawnVehicleDeathParts } from './fragments';

import { droneCarrierDeath } from './special-endings';

/** Units that end in a big fireball, as all buildings do. */
const BIG: ReadonlySet<UnitType> = new Set<UnitType>([
  'TANK',
  'HEAVY_TANK',
  'APC',
  'ARTILLERY',
  'TESLA_TANK',
  'SCUD',
  'GUNSHIP',
  'DRONE_CARRIER',
  'THUNDERHAWK',
  'DEATHRAY',
]);

/** Chunks of hull that fly off besides the parts that the wreck has lost. */
const CHUNKS_OF_BIG = 5;
const CHUNKS_OF_SMALL = 4;

const SMOKE_OF_BIG: SmokeColumn = {
  puffs: 6,
  spread: 10,
  rise: 18,
  riseVar: 12,
  drift: 4,
  life: 2.5,
  lifeVar: 1.5,
  every: 0.15,
};
const SMOKE_OF_SMALL: SmokeColumn = { ...SMOKE_OF_BIG, puffs: 4, spread: 8, rise: 16, riseVar: 10 };

/** Small units with at least this many hit points have enough fuel for a second blast. */
const COOKS_OFF_FROM = 300;

/** The explosion of everything without a special death: buildings, vehicles and aircraft. */
export function commonDeath(e: Fallen<Entity>, offscreen: boolean, budget: number): void {
  const isBig = e.isBuilding || BIG.has(e.type);
  hooks.playExplosion?.(e.x, e.y, isBig);
  if (isBig) bigFireball(e);
  else smallFireball(e);
  if (e.isBuilding) {
    collapse(e);
    if (!offscreen) spawnSome(5, 'fire', e.x, e.y, 15);
    blowUpInside(e);
    return;
  }
  const wreck = e.death.vehDeath;
  shedParts(e, isBig, offscreen, budget);
  if (!wreck) for (let i = isBig ? 5 : 4; i > 0; i--) spawnEffect('debris', e.x, e.y);
  if (!isBig) {
    if (!wreck && e.def.hp >= COOKS_OFF_FROM) cookOff(e);
    smokeColumn(e.x, e.y, SMOKE_OF_SMALL);
  }
  if (offscreen || (wreck && !wreck.burning)) return;
  if (isBig) spawnSome(5, 'fire', e.x, e.y, 15);
  else leaveEmbers(e);
}

function bigFireball({ x, y }: Point): void {
  explode('bigexplosion', x, y);
  spawnEffect('shockwave', x, y);
  spawnNear('bigexplosion', x, y, 9);
  triggerScreenShake(6, 0.4, x, y);
  smokeColumn(x, y, SMOKE_OF_BIG);
  spawnEffect('spark', x, y);
  spawnSome(3, 'spark', x, y, 12);
}

function smallFireball({ x, y }: Point): void {
  explode('explosion', x, y);
  triggerScreenShake(3, 0.25, x, y);
  spawnSome(4, 'smoke', x, y, 12);
  spawnEffect('spark', x, y);
}

/** Throws off the parts that the unit loses. `airDeath` and `vehDeath` were decided before. */
function shedParts(unit: Fallen, isBig: boolean, offscreen: boolean, budget: number): void {
  if (unit.death.airDeath) spawnAircraftDeathParts(unit, unit.death.airDeath, offscreen, budget);
  if (unit.drones) droneCarrierDeath(unit);
  if (unit.death.vehDeath) {
    spawnVehicleDeathParts(unit, unit.death.vehDeath, offscreen, budget, isBig ? CHUNKS_OF_BIG : CHUNKS_OF_SMALL);
  }
}

/** Spawns a second blast a moment later, at the place where the body lies then. */
function cookOff(unit: Unit): void {
  combatTimeout(
    () => {
      spawnNear('explosion', unit.x, unit.y, 10);
      spawnSome(2, 'spark', unit.x, unit.y, 7.5);
    },
    200 + 200 * cosmeticRandom(),
  );
}

function leaveEmbers({ x, y }: Point): void {
  for (let i = 0; i < 3; i++) {
    const fire = spawnNear('fire', x, y, 10);
    if (fire) fire.maxLife = 1.5 + cosmeticRandom();
  }
}

// ---------------------------------------------------------------- buildings

function collapse({ x, y, w, h }: Building): void {
  spawnSome(4 + Math.floor(3 * cosmeticRandom()), 'building_chunk', x, y, 15);
  spawnSome(3, 'dustcloud', x, y, 20);
  for (let i = 0; i < 4; i++) spawnEffect('debris', x, y);
  // Dust spreads along the lower edge of the building.
  for (let i = 0; i < 4; i++) {
    const dust = spawnNear('dustcloud', x, y + h / 2, w / 2, 5);
    if (!dust) continue;
    dust.dx = (cosmeticRandom() - 0.5) * 30;
    dust.dy = -2 - 4 * cosmeticRandom();
  }
}

function blowUpInside({ x, y, w, h }: Building): void {
  const spread = 0.8 * Math.max(w, h);
  spawnSecondaryExplosion(x, y, 200, spread);
  spawnSecondaryExplosion(x, y, 500, spread);
  if (cosmeticRandom() < 0.6) spawnSecondaryExplosion(x, y, 800, spread);
}
