import { getLivingUnit, type Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import { match } from '../world/state';
import { walkableDropNear } from '../world/tiles';
import { INFO, REFUSED } from '../world/tones';
import { stepOut } from './garrison';
import { landBodyUnder } from './path/terrain-bodies';

/**
 * Units leave a transport on a ring with this radius, in px. Each gets free ground at most this many tiles from its
 * place on the ring.
 */
const UNLOAD_RING = 50;
const UNLOAD_SEARCH = 5;

/** Lets a transport's cargo out where it is; returns how many units got out. Those without free ground stay aboard. */
export function thunderhawkUnload(u: Unit): number {
  const manifest = u.cargo;
  if (u.dead || !manifest?.length) return 0;
  const staying: number[] = [];
  let shore = walkableDropNear(u.x, u.y, 'land', UNLOAD_SEARCH, u.side);
  let landed = 0;
  manifest.forEach((id, place) => {
    const unit = getLivingUnit(id);
    if (!unit) return;
    const angle = (2 * Math.PI * place) / manifest.length;
    const x = u.x + UNLOAD_RING * Math.cos(angle);
    const y = u.y + UNLOAD_RING * Math.sin(angle);
    const spot = walkableDropNear(x, y, unit.moveType, UNLOAD_SEARCH, unit.side);
    shore ??= spot;
    if (spot && shore) {
      // In a strait the nearest ground may lie on the other side, where the unit would be alone.
      stepOut(unit, landBodyUnder(spot) === landBodyUnder(shore) ? spot : shore);
      landed++;
    } else staying.push(id);
  });
  u.cargo = staying;
  if (!staying.length) u.cargoType = null;
  if (u.side === match.localSide) tellUnloaded(landed);
  return landed;
}

function tellUnloaded(landed: number): void {
  if (landed) hooks.showNotification?.(`Unloaded ${landed} unit${landed > 1 ? 's' : ''}`, INFO);
  else hooks.showNotification?.('Nowhere to unload!', REFUSED);
}
