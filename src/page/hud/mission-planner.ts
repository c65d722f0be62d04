import { airStatus, carrierWingScan } from '../../match/air/bases';
import { AIR_MISSION_MAX_WPS, AIR_OP_TYPES, airLaunchMission, airOpInReach, airOpSet } from '../../match/air/missions';
import { disarmPositionOrders, showNothingArmed } from '../../match/orders/aiming';
import { type Entity, getById, getLivingUnit } from '../../match/world/entity';
import { hooks } from '../../match/world/hooks';
import type { SideKey } from '../../match/world/match-setup';
import type { Point } from '../../match/world/records/geometry';
import { peaceStrikeRefusal } from '../../match/world/rules';
import { clock, ground, match, modes } from '../../match/world/state';

import { UDEF } from '../../match/world/units';
import { mpSendCmd } from '../../multiplayer/orders/sending';
import { disarmClickModes } from '../input/click-modes';
import { isGuest } from '../input/left-click';

/*
 * The route of a mission is clicked on the map, waypoint by waypoint, and flown by the aircraft picked on the roster.
 * The same planner places the point of an Air Operation, which takes one click.
 */

const REFUSED = '#ffaa44';
const REFUSED_MS = 2500;
const OUT_OF_REACH_MS = 4000;
const TOLD = '#88ccff';

// ---------------------------------------------------------------- arming

/** Arms the mission planner for a base. Whatever else waited for a click goes. */
export function airPlanArm(baseId: number): void {
  disarmClickModes();
  disarmPositionOrders();
  forgetPlan();
  modes.airPlanMode = true;
  modes.airPlanBaseId = baseId;
  hooks.setMapCursor?.('crosshair');
  clock.uiDirty = true;
}

/** Arms it for the one click that places the Air Operation point, of all of `ids` when those are several. */
export function airOpArm(baseId: number, ids: readonly number[] = []): void {
  airPlanArm(baseId);
  modes.airPlanOp = true;
  modes.airOpBaseIds = ids.length > 1 ? [...ids] : null;
}

/** Disarms the mission planner. What is picked stays picked. */
export function airPlanDisarm(): void {
  forgetPlan();
  showNothingArmed();
}

function forgetPlan(): void {
  modes.airPlanMode = false;
  modes.airPlanBaseId = null;
  modes.airPlanWps = [];
  modes.airPlanPatrol = false;
  modes.airPlanOp = false;
  modes.airOpBaseIds = null;
}

// ---------------------------------------------------------------- clicks on the map

/** A map click while the planner is armed. */
export function airPlanAddWp(wx: number, wy: number): void {
  if (modes.airPlanOp) {
    airOpPlace(wx, wy);
    return;
  }
  if (!modes.airPlanMode || modes.airPlanWps.length >= AIR_MISSION_MAX_WPS) return;
  const point = insideMap(wx, wy);
  if (isBarred(match.localSide, point)) return;
  modes.airPlanWps.push(point);
  clock.uiDirty = true;
}

function insideMap(x: number, y: number): Point {
  return { x: Math.max(0, Math.min(x, ground.WORLD_W)), y: Math.max(0, Math.min(y, ground.WORLD_H)) };
}

function isBarred(side: SideKey, { x, y }: Point): boolean {
  const refusal = peaceStrikeRefusal(side, x, y);
  if (refusal) hooks.showNotification?.(refusal, REFUSED, REFUSED_MS);
  return refusal !== null;
}

/** Sets the Air Operation point of every base that the planner is armed for. */
export function airOpPlace(wx: number, wy: number): void {
  const ids = modes.airOpBaseIds?.length ? modes.airOpBaseIds : [modes.airPlanBaseId];
  const bases = ids.map(getById).filter((base) => base !== null && !base.dead) as Entity[];
  const point = insideMap(wx, wy);
  if (bases[0] && isBarred(bases[0].side, point)) return;
  for (const base of bases) {
    if (isGuest()) mpSendCmd({ action: 'SET_AIR_OP', baseId: base.id, ...point });
    airOpSet(base, point.x, point.y);
  }
  if (bases.length > 0) {
    const whose = bases.length > 1 ? ` for ${bases.length} bases` : '';
    hooks.showNotification?.(`Air Operation set${whose}: ready jets fly out and hold there`, TOLD);
  }
  const stuck = typesOutOfReach(bases, point);
  if (stuck.length > 0) {
    hooks.showNotification?.(
      `Out of fuel reach for the ${stuck.join(' and the ')}: it stays home`,
      REFUSED,
      OUT_OF_REACH_MS,
    );
  }
  airPlanDisarm();
}

/** The names of the types that would have to fly there and can't. */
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
  if (!base) return;
  if (isGuest()) mpSendCmd({ action: 'SET_AIR_OP', baseId: base.id, x: null, y: null });
  airOpSet(base, null, null);
  clock.uiDirty = true;
}

// ---------------------------------------------------------------- launching

/** The aircraft picked on a base's roster that could start now. */
export function readyPicks(baseId: number | null): number[] {
  const picks = baseId === null ? [] : (modes.airPick.get(baseId) ?? []);
  return [...picks].filter((id) => {
    const aircraft = getLivingUnit(id);
    return aircraft !== null && airStatus(aircraft) === 'Ready';
  });
}

/** Launches the planned mission and tells how many aircraft took off. */
export function airPlanLaunch(): number {
  const base = getById(modes.airPlanBaseId);
  const unitIds = readyPicks(modes.airPlanBaseId);
  const wps = modes.airPlanWps.map(({ x, y }) => ({ x, y }));
  const patrol = modes.airPlanPatrol;
  if (!base || unitIds.length === 0 || wps.length === 0) return 0;
  let launched = unitIds.length;
  if (isGuest()) mpSendCmd({ action: 'AIR_LAUNCH', baseId: base.id, unitIds, wps, patrol });
  else launched = airLaunchMission(base, unitIds, wps, patrol);
  modes.airPick.get(base.id)?.clear();
  airPlanDisarm();
  return launched;
}

/** The toast for a planned launch that sent nothing. */
export function airPlanLaunchRefused(): void {
  if (!modes.airPlanMode || readyPicks(modes.airPlanBaseId).length > 0) return;
  hooks.showNotification?.('No picked aircraft are ready', REFUSED);
}
