import type { Entity } from '../world/entity';
import { peaceActive } from '../world/peace';
import { frame } from '../world/state';
import { isHostileInReach } from './interceptor-batteries';
import { interceptorOnline, interceptorSpec } from './interceptor-specs';

/** The stock and the state of a unit's interceptor battery, for the selection panel; empty for a unit without one. */
export function interceptorStatusText(e: Entity): string {
  const spec = interceptorSpec(e);
  if (!spec) return '';
  const { max, reload } = spec;
  const ammo = Math.max(0, Math.min(max, e.ammo ?? max));
  const state = !interceptorOnline(e)
    ? 'OFFLINE'
    : ammo === 0
      ? 'RELOADING'
      : e.interceptCooldown > 0
        ? 'LAUNCHING'
        : 'READY';
  const stock = `Interceptors: ${ammo}/${max} | ${state}`;
  const fullIn = ((max - ammo) * reload) / max - Math.min(reload / max, Math.max(0, e.ammoReloadTimer));
  return ammo < max ? `${stock} (full in ${Math.ceil(fullIn)}s)` : stock;
}

/** Tells that the battery has no aircraft to fire at, or why it may not fire; empty otherwise. */
export function interceptorAirText(e: Entity): string {
  const airRange = interceptorSpec(e)?.airRange ?? 0;
  if (!(airRange > 0) || !interceptorOnline(e)) return '';
  if (peaceActive()) return 'AIR: BLOCKED (peace)';
  const hasTarget = frame.frameAirUnits.some((plane) => isHostileInReach(plane, e, airRange));
  return hasTarget ? '' : `AIR: no target in ${airRange} tiles`;
}

/** The network that the battery shares its sight with; empty for one that can't link. */
export function interceptorNetworkText(e: Entity): string {
  if (!interceptorSpec(e)?.linkRange) return '';
  if (!interceptorOnline(e)) return 'Network: OFFLINE (deploy to link)';
  return e.icNetSize > 1 ? `Network: LINKED (${e.icNetSize} launchers)` : 'Network: STANDALONE';
}
