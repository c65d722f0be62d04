import { airStatus, carrierWingScan } from '../../match/air/bases';
import { AIR_MISSION_MAX_WPS, AIR_OP_TYPES, airOpInReach } from '../../match/air/missions';
import { type Entity, getById, getLivingAircraft } from '../../match/world/entity';
import { hooks } from '../../match/world/hooks';
import type { SideKey } from '../../match/world/match-setup';
import { peaceStrikeRefusal } from '../../match/world/peace';
import type { Point } from '../../match/world/records/geometry';
import { clock, match, selection } from '../../match/world/state';
import { nearestInWorld } from '../../match/world/tiles';
import { INFO, REFUSED, REFUSED_MS } from '../../match/world/tones';
import { UDEF } from '../../match/world/units';
import { type Armed, putAway } from './armed';
import { command } from './command';
import { idsOf } from './selected';

/*
 * The player clicks the route of a mission on the map, waypoint by waypoint. The aircraft picked on the base's roster
 * then fly it. The same planner places the point of an Air Operation, which takes one click.
 */

const OUT_OF_REACH_MS = 4000;

/** A mission whose route the player still has to click. */
export function newMission(baseId: number, patrol = false): Armed<'mission'> {
  return { kind: 'mission', baseId, waypoints: [], patrol };
}

/** Switches what the aircraft do after the route: patrol back and forth, or circle over the last waypoint. */
export function togglePatrolEnd(mission: Armed<'mission'>): void {
  mission.patrol = !mission.patrol;
  clock.uiDirty = true;
}

// ---------------------------------------------------------------- clicks on the map

export function addWaypoint({ waypoints }: Armed<'mission'>, at: Readonly<Point>): void {
  const point = nearestInWorld(at.x, at.y);
  if (waypoints.length >= AIR_MISSION_MAX_WPS || refuseInPeace(match.localSide, point)) return;
  waypoints.push(point);
  clock.uiDirty = true;
}

/** Removes the last waypoint, or closes the planner when there is none. */
export function dropWaypoint({ waypoints }: Armed<'mission'>): void {
  if (!waypoints.pop()) putAway();
  clock.uiDirty = true;
}

function refuseInPeace(side: SideKey, { x, y }: Point): boolean {
  const refusal = peaceStrikeRefusal(side, x, y);
  if (refusal) hooks.showNotification?.(refusal, REFUSED, REFUSED_MS);
  return refusal !== null;
}

/** Sets the Air Operation point of each base in `baseIds` that is still selected. */
export function placeAirOperation({ baseIds }: Armed<'airOperation'>, at: Readonly<Point>): void {
  const selected = baseIds.filter((id) => selection.selectedIds.has(id));
  const bases = selected.map(getById).filter((base) => base !== null && !base.dead) as Entity[];
  const point = nearestInWorld(at.x, at.y);
  if (bases[0] && refuseInPeace(bases[0].side, point)) return;
  for (const base of bases) {
    command({ action: 'SET_AIR_OP', baseId: base.id, ...point });
    // Picked aircraft stay home, but after ALL READY hardly any would be left to fly out. The host may still have other
    // picks, from a co-pilot or from before this player rejoined, so the order is given even if nothing changes here.
    const unitIds = areAllPicked(base) ? [] : [...(selection.airPick.get(base.id) ?? [])];
    command({ action: 'AIR_PICK', baseId: base.id, unitIds });
  }
  if (bases.length > 0) {
    const whose = bases.length > 1 ? ` for ${bases.length} bases` : '';
    hooks.showNotification?.(`Air Operation set${whose}: ready jets fly out and hold there`, INFO);
  }
  const stuck = typesOutOfReach(bases, point);
  if (stuck.length > 0) {
    hooks.showNotification?.(
      `Out of fuel reach for the ${stuck.join(' and the ')}: it stays home`,
      REFUSED,
      OUT_OF_REACH_MS,
    );
  }
  putAway();
}

/** The picks that were made by ALL READY and not changed since. */
const picksOfAllReady = new WeakSet<ReadonlySet<number>>();

/** Picks every aircraft of the base that could start now. */
export function pickAllReady(base: Entity): void {
  const ready = carrierWingScan(base).filter((a) => airStatus(a) === 'Ready');
  if (ready.length === 0) return;
  command({ action: 'AIR_PICK', baseId: base.id, unitIds: idsOf(ready) });
  const picks = selection.airPick.get(base.id);
  if (picks) picksOfAllReady.add(picks);
}

/** Whether ALL READY made the picks, or they are all aircraft that the Air Operation could ever send. */
function areAllPicked(base: Entity): boolean {
  const picks = selection.airPick.get(base.id);
  if (!picks || picks.size === 0) return false;
  const wing = carrierWingScan(base).filter(({ type }) => AIR_OP_TYPES.includes(type));
  return picksOfAllReady.has(picks) || wing.every(({ id }) => picks.has(id));
}

/** The names of the aircraft types that the Air Operation would send, but that can't reach the point. */
function typesOutOfReach(bases: readonly Entity[], point: Point): string[] {
  const names = new Set<string>();
  for (const base of bases) {
    const wing = carrierWingScan(base);
    for (const type of AIR_OP_TYPES) {
      if (wing.some((a) => a.type === type) && !airOpInReach(base, type, point)) names.add(UDEF[type].name);
    }
  }
  return [...names];
}

/** Clears a base's Air Operation point. */
export function airOpClear(base: Entity | null): void {
  if (base) command({ action: 'SET_AIR_OP', baseId: base.id, x: null, y: null });
}

// ---------------------------------------------------------------- launching

/** The aircraft picked on a base's roster that could start now. */
export function readyPicks(baseId: number): number[] {
  return [...(selection.airPick.get(baseId) ?? [])].filter((id) => {
    const aircraft = getLivingAircraft(id);
    return aircraft !== null && airStatus(aircraft) === 'Ready';
  });
}

/**
 * Sends the picked aircraft along the route and returns how many start. Without waypoints or ready aircraft, the
 * planner stays open.
 */
export function launchMission({ baseId, waypoints, patrol }: Armed<'mission'>): number {
  if (waypoints.length === 0) return 0;
  const unitIds = readyPicks(baseId);
  if (unitIds.length === 0) {
    hooks.showNotification?.('No picked aircraft are ready', REFUSED);
    return 0;
  }
  const { taken } = command({ action: 'AIR_LAUNCH', baseId, unitIds, wps: waypoints, patrol });
  command({ action: 'AIR_PICK', baseId, unitIds: [] });
  putAway();
  return taken.length;
}
