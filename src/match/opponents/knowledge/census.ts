import type { Building, Entity, Unit } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { CompositionBucket, ThreatCensus } from '../../world/records/opponents';
import type { Missile } from '../../world/records/strikes';
import type { InterceptorBattery, UnitType } from '../../world/units';

/** The land types that count as artillery and as heavy vehicles. */
export function _aiCompSets(): { arty: ReadonlySet<UnitType>; heavy: ReadonlySet<UnitType> } {
  return pending('_aiCompSets', { arty: new Set(), heavy: new Set() });
}

/** Sorts units into the buckets that counter-building answers. */
export function _aiCompCount(units: readonly Unit[]): CompositionBucket {
  return pending('_aiCompCount', {
    airCount: 0,
    landCount: 0,
    air: 0,
    naval: 0,
    infantry: 0,
    artillery: 0,
    heavyVeh: 0,
    vehicles: 0,
  });
}

/** Everything on the map that threatens, counted once a frame for all opponents. The record is shared. */
export function _aiThreatCensus(units: readonly Unit[], buildings: readonly Building[]): ThreatCensus {
  return pending('_aiThreatCensus', { turrets: [], launchers: [], drones: [] });
}

/** The missiles that an interceptor battery would engage. The list is shared. */
export function _aiThreatMissiles(missiles: readonly Missile[], spec: Readonly<InterceptorBattery>): Missile[] {
  return pending('_aiThreatMissiles', []);
}

/** Whether the side sees an enemy missile, a Shadow Drone or a launcher. */
export function _aiMissileThreatSeen(
  side: SideKey,
  missiles: readonly Missile[],
  units: readonly Unit[],
  buildings: readonly Building[],
  spec: Readonly<InterceptorBattery>,
  sees: (target: Entity | Missile) => boolean,
): boolean {
  return pending('_aiMissileThreatSeen', false);
}
