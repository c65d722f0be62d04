import { carpetRunRefusal } from '../../match/air/carpet-bombing';
import { airOrderRefused } from '../../match/air/fuel';
import { spawnEffect } from '../../match/effects/pool';
import { carpetDisarm, carrierStrikeWing, strikeSpreadNow } from '../../match/orders/aiming';
import { issueCarpetCommand } from '../../match/orders/air-strikes';
import { airDockedFireRefusal } from '../../match/orders/attacks';
import { issueMoveFormation } from '../../match/orders/formations';
import { getLivingUnit, type Unit } from '../../match/world/entity';
import { hooks } from '../../match/world/hooks';
import { match, modes, pointer } from '../../match/world/state';
import { STRIKE_SPREAD_MAX, STRIKE_SPREAD_STEP } from '../../match/world/type-sets';
import { UDEF } from '../../match/world/units';
import { mpSendCmd } from '../../multiplayer/orders/sending';
import { type WheelStepState, wheelZoomSteps } from '../loop/camera';
import { playB120Command } from '../sound/voices';

/* Bombers and whole air wings sent at a point. */

const STRIKE = '#ff8844';

// ---------------------------------------------------------------- carpet runs

/** Where the armed carpet run would lie: on the pressed centre, else at the pointer, and turned as it was dragged. */
interface CarpetAim {
  lead: Unit;
  cx: number;
  cy: number;
  ang: number;
  /** The bombers that would fly it. */
  bombers: Unit[];
}

/** What the armed bombers would do now; null when none is armed or the first of them is gone. */
export function carpetAim(): CarpetAim | null {
  const lead = modes.carpetMode ? getLivingUnit(modes.carpetUnitIds[0]) : null;
  if (!lead || !UDEF[lead.type].carpetBomb) return null;
  const { x, y } = pointer.mouseWorld;
  const { cx, cy, ang } = modes.carpetDrag ?? { cx: x, cy: y, ang: null };
  const heading = ang ?? Math.atan2(cy - lead.y, cx - lead.x);
  const bombers = ownAmong(modes.carpetUnitIds).filter((unit) => !carpetRunRefusal(unit, cx, cy, heading));
  return { lead, cx, cy, ang: heading, bombers };
}

/** Commits an anchored carpet run when its drag ends. */
export function carpetCommit(): void {
  const run = modes.carpetDrag;
  if (!run) return;
  const ids = [...modes.carpetUnitIds];
  const lead = getLivingUnit(ids[0]);
  const heading = run.ang ?? (lead ? Math.atan2(run.cy - lead.y, run.cx - lead.x) : 0);
  carpetDisarm();
  const sent = issueCarpetCommand(ids, run.cx, run.cy, heading);
  if (sent > 0 && ownAmong(ids).some(({ type }) => UDEF[type].voice === 'b120')) playB120Command();
}

function ownAmong(ids: readonly number[]): Unit[] {
  return ids.map(getLivingUnit).filter((unit) => unit?.side === match.localSide) as Unit[];
}

// ---------------------------------------------------------------- great bombs

/** The armed bombers that would drop theirs now. */
export function moabBombersAiming(): Unit[] {
  if (!modes.salvoTargetMode) return [];
  return ownAmong(modes.salvoTargetUnitIds ?? []).filter(isMoabReady);
}

function isMoabReady(unit: Unit): boolean {
  if (!UDEF[unit.type].moab || !((unit.ammo ?? 0) > 0)) return false;
  return !airOrderRefused(unit) && !airDockedFireRefusal(unit);
}

// ---------------------------------------------------------------- how far a group's strikes lie apart

const strikeWheelState: WheelStepState = { acc: 0, at: 0 };

/** Offers a wheel event to the spread of a group strike; true when it was taken. */
export function strikeSpreadWheel(e: WheelEvent): boolean {
  // A trackpad's pinch comes with a Ctrl key that nobody holds.
  if (!e.ctrlKey || !pointer.strikeCtrlHeld || strikeSpreadAiming() < 2) return false;
  const steps = wheelZoomSteps(e, strikeWheelState);
  if (steps !== 0) {
    const wanted = Math.round(strikeSpreadNow() / STRIKE_SPREAD_STEP - steps) * STRIKE_SPREAD_STEP;
    modes.strikeSpread = Math.max(0, Math.min(wanted, STRIKE_SPREAD_MAX));
  }
  return true;
}

/** How many bombers the armed strike lays a pattern for. */
export function strikeSpreadAiming(): number {
  if (modes.carpetMode) return carpetAim()?.bombers.length ?? 0;
  return moabBombersAiming().length;
}

// ---------------------------------------------------------------- air wings

/** Sends the selected carriers' wings at a world point; true when any aircraft went. */
export function issueCarrierStrikeCommand(wx: number, wy: number): boolean {
  const wing = carrierStrikeWing();
  const going = wing.filter((a) => airDockedFireRefusal(a) === '');
  if (going.length === 0) {
    const refusal = wing.map(airDockedFireRefusal).find((reason) => reason);
    hooks.showNotification?.(refusal ?? 'No aircraft to send', STRIKE);
    return false;
  }
  issueMoveFormation(going, wx, wy);
  // Aircraft under a player's order leave alone what they meet.
  for (const a of going) a.playerOrder = false;
  mpSendCmd({ action: 'MOVE', unitIds: going.map(({ id }) => id), wx, wy, attackMove: true });
  spawnEffect('attack_marker', wx, wy);
  const staying = wing.length - going.length;
  const rest = staying > 0 ? `, ${staying} stay aboard` : '';
  hooks.showNotification?.(`Air wing: strike (${going.length} aircraft${rest})`, STRIKE);
  return true;
}
