import { HUNTER_REACH, isHunted } from '../../match/frame-lists';
import { isNoticed, stealthRadius } from '../../match/vision/stealth';
import { isDived, type Unit } from '../../match/world/entity';
import { combatQuery } from '../../match/world/grids';
import { carrierInHangar } from '../../match/world/hangar';
import { type SeatKey, TILE } from '../../match/world/match-setup';
import type { TeamVisionGrid } from '../records/host';
import { mpSeatSees } from './team-vision';

/** The host lets teams detect hidden units from this many px farther away, since guests see an older picture. */
const MP_STEALTH_SLACK = 3 * TILE;

/** Whether a seat may know of another team's unit now. */
export function mpSeatSeesUnit(unit: Unit, side: SeatKey, vision: TeamVisionGrid): boolean {
  return mpSeatSees(unit.x, unit.y, vision) && !isInside(unit) && mpSeatDetects(unit, side);
}

/** Units in a bunker, a transport or a hangar are never shown to enemies. */
function isInside(unit: Unit): boolean {
  return !unit.dead && (unit.state === 'garrisoned' || carrierInHangar(unit));
}

/** Whether a seat's team detects a hidden aircraft or submarine; true for units that don't hide. */
function mpSeatDetects(unit: Unit, side: SeatKey): boolean {
  const { def, x, y, dead } = unit;
  if (isDived(unit)) {
    const reach = HUNTER_REACH + MP_STEALTH_SLACK;
    return !def.zeusSub && isHunted(unit, combatQuery(x, y, reach), side, MP_STEALTH_SLACK);
  }
  // An aircraft that has been shot down no longer hides.
  if (dead || stealthRadius(unit) === 0) return true;
  const radius = stealthRadius(unit) + MP_STEALTH_SLACK;
  return isNoticed(unit, combatQuery(x, y, radius), side, radius);
}
