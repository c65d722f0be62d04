import { effectBudget, STEAM, smokeColumn, spawnSome, thinned } from '../effects/bursts';
import { nearby } from '../effects/chance';
import { deathOffscreen } from '../effects/in-view';
import { spawnEffect } from '../effects/pool';
import { triggerScreenShake } from '../effects/screen-response';
import { spawnSplash } from '../effects/splash';
import type { Fallen, Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import { cosmeticRandom } from '../world/random';
import { field } from '../world/state';
import { isWaterAt } from '../world/tiles';
import type { UnitType } from '../world/units';
import { AIR_GROUND_SHADOW } from './falls';

const AIR_IMPACT_DEBRIS = 7;
const AIR_IMPACT_SPARKS = 6;
const AIR_IMPACT_FIRES = 4;
const AIR_IMPACT_SPRAY = 4;
const AIR_IMPACT_STEAM = 5;

/**
 * Shows an aircraft hitting the ground or the water, which may be far from where it was shot down. The crash does no
 * damage, because `cosmeticRandom` decides where the aircraft falls.
 */
export function spawnAircraftCrashImpact(e: Fallen): void {
  const { x, y } = e;
  const isBig = e.death.airDeath?.catastrophic ?? false;
  const isWet = isWaterAt(x, y);
  const budget = deathOffscreen(x, y) ? 0 : effectBudget(field.effects.length);
  e.death.burning = !isWet;
  hooks.playExplosion?.(x, y, isBig && !isWet);
  if (isWet) plunge(e, isBig, budget);
  else hitGround(e, isBig, budget);
}

/** The large splash is spawned even out of view, for a player who moves the view there a moment later. */
function plunge({ x, y }: Unit, isBig: boolean, budget: number): void {
  triggerScreenShake(isBig ? 5 : 3.5, 0.28, x, y);
  spawnSplash(x, y, 'large');
  if (budget === 0) return;
  for (let i = thinned(AIR_IMPACT_SPRAY, budget); i > 0; i--) spawnSplash(nearby(x, 15), nearby(y, 11), 'small');
  smokeColumn(x, y, { ...STEAM, puffs: AIR_IMPACT_STEAM, spread: 13, spreadY: 10 }, budget);
}

/** The burn mark is made out of view as well: the player may look there later. */
function hitGround({ x, y, type }: Unit, isBig: boolean, budget: number): void {
  triggerScreenShake(isBig ? 10 : 6.5, isBig ? 0.5 : 0.35, x, y);
  const mark = spawnEffect('scorch', x, y);
  if (mark?.scorchR) mark.scorchR *= airImpactScorchScale(type);
  if (budget === 0) return;
  spawnEffect(isBig ? 'bigexplosion' : 'explosion', x, y);
  if (isBig) spawnEffect('shockwave', x, y);
  spawnSome(thinned(AIR_IMPACT_DEBRIS, budget), 'debris', x, y, 13);
  spawnSome(thinned(AIR_IMPACT_SPARKS, budget), 'spark', x, y, 17);
  spawnSome(thinned(AIR_IMPACT_FIRES, budget), 'fire', x, y, 12);
  const column = spawnEffect('smoke', x, y);
  if (!column) return;
  column.dy = -22 - 14 * cosmeticRandom();
  column.maxLife = 2.4 + 1.2 * cosmeticRandom();
}

const AIR_SCORCH_MIN = 0.6;
const AIR_SCORCH_MAX = 1.8;
/** An aircraft leaves a burn mark of ordinary size if half the width of its shadow is this, px. */
const PLAIN_WIDTH = 14;

/** Factor that makes the burn mark as wide as the aircraft. */
function airImpactScorchScale(type: UnitType): number {
  const width = AIR_GROUND_SHADOW[type]!.rx / PLAIN_WIDTH;
  return Math.max(AIR_SCORCH_MIN, Math.min(AIR_SCORCH_MAX, width));
}
