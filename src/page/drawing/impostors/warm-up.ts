import { BDEF, type BuildingType } from '../../../match/world/buildings';
import { type Entity, makeBuilding, makeUnit } from '../../../match/world/entity';
import { clock, field } from '../../../match/world/state';
import { UDEF, type UnitType } from '../../../match/world/units';
import { bakeCloud, nukePrims } from '../effects/great-blasts';
import { bakePuffs } from '../effects/ground';
import { bakeScorches } from '../effects/scorches';
import { stockGroundBlocks } from '../terrain/ground-blocks';
import { lodProbeBuilding } from './building-probes';
import { lodProbeType } from './probes';

/** The pause between two measurements, so that the menu answers at once. */
const PAUSE_MS = 60;

/**
 * While the player is in the menu, measures the art of every type and bakes the art of nuclear blasts, aircraft trails
 * and scorch marks. Whatever isn't done when a match begins causes a hitch when it first comes into view.
 */
export function measureArtWhileIdle(): void {
  const stocks = Array.from({ length: STOCKS }, () => stockSome);
  const waiting = [bakeCloud, nukePrims, ...makeSamples(), bakePuffs, bakeScorches, ...stocks];
  requestIdleCallback(measureNext);

  function measureNext(): void {
    const sample = waiting.pop();
    if (!sample || clock.gameRunning) return;
    // Each frame may measure only one type, and `animTick` tells frames apart.
    clock.animTick = performance.now() / 1000;
    if (typeof sample === 'function') sample();
    else if (sample.isBuilding) lodProbeBuilding(sample);
    else lodProbeType(sample);
    setTimeout(requestIdleCallback, PAUSE_MS, measureNext);
  }
}

/** Surfaces that are made ahead for the ground of the first view: how many at a time, and how many times. */
const STOCK = 12;
const STOCKS = 4;

function stockSome(): void {
  for (let i = 0; i < STOCK; i++) stockGroundBlocks();
}

/** One entity of each type, outside any match. */
function makeSamples(): Entity[] {
  const { entities, entityMap, nextEntityId } = field;
  Object.assign(field, { entities: [], entityMap: new Map() });
  try {
    const buildings = Object.keys(BDEF).map((type) => makeBuilding(type as BuildingType, 0, 0, 'player'));
    const units = Object.keys(UDEF).map((type) => makeUnit(type as UnitType, 0, 0, 'player'));
    return [...buildings, ...units];
  } finally {
    Object.assign(field, { entities, entityMap, nextEntityId });
  }
}
