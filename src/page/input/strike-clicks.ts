import { carrierWingScan } from '../../match/air/bases';
import { carpetRunRefusal } from '../../match/air/carpet-bombing';
import { carpetPattern } from '../../match/air/carpet-runs';
import { airOrderRefused } from '../../match/air/fuel';
import { spawnEffect } from '../../match/effects/pool';
import { airDockedFireRefusal, groundFireRefusal } from '../../match/orders/attacks';
import { moabClampPoint, moabPattern } from '../../match/orders/bomb-pattern';
import { getLivingUnit, type Unit } from '../../match/world/entity';
import { hooks } from '../../match/world/hooks';
import { peaceStrikeRefusal } from '../../match/world/peace';
import { perMatch } from '../../match/world/per-match';
import type { Point } from '../../match/world/records/geometry';
import { match, pointer, view } from '../../match/world/state';
import { nearestInWorld } from '../../match/world/tiles';
import { ATTACK, REFUSED, REFUSED_MS } from '../../match/world/tones';
import { UDEF } from '../../match/world/units';
import { playB120Command } from '../sound/voices';
import { type Armed, type CarpetDrag, type Dragged, hand, putAway } from './armed';
import { type WheelStepState, wheelZoomSteps } from './camera';
import { command } from './command';
import { idsOf, selectedOwnUnits } from './selected';

/*
 * Strikes by bombers and by whole air wings at a clicked point. In a group, each bomber gets its own strip or aim point
 * near that point, and so its own order.
 */

const TAKEN_MS = 3000;

// ---------------------------------------------------------------- carpet runs

/**
 * The mouse turns a run only if it is at least this far from the run's centre, in screen px. Nearer to the centre, the
 * smallest movement would turn the run too far.
 */
const TURNING_REACH = 8;

/** Sets the centre of the run. The mouse then turns the run until the button is released. */
export function beginRun(carpet: Armed<'carpet'>, { x, y }: Readonly<Point>): void {
  carpet.drag = { cx: x, cy: y, ang: null };
}

/**
 * The carpet run that is being aimed: its centre, in world px, and its heading. `lead` is the first of the armed
 * bombers.
 */
interface CarpetAim {
  lead: Unit;
  cx: number;
  cy: number;
  ang: number;
  /** The bombers that can fly this run. */
  bombers: Unit[];
}

/** The run that the armed bombers would fly now; null when none of them is left. */
export function carpetAim({ shooterIds, drag }: Armed<'carpet'>): CarpetAim | null {
  const armed = ownAmong(shooterIds);
  const [lead] = armed;
  if (!lead) return null;
  if (drag) turnToMouse(drag);
  const { x, y } = pointer.mouseWorld;
  const { cx, cy, ang } = drag ?? { cx: x, cy: y, ang: null };
  const heading = ang ?? Math.atan2(cy - lead.y, cx - lead.x);
  const bombers = armed.filter((unit) => !carpetRunRefusal(unit, cx, cy, heading));
  return { lead, cx, cy, ang: heading, bombers };
}

function turnToMouse(run: CarpetDrag): void {
  const dx = pointer.mouseWorld.x - run.cx;
  const dy = pointer.mouseWorld.y - run.cy;
  if (Math.hypot(dx, dy) >= TURNING_REACH / view.camZoom) run.ang = Math.atan2(dy, dx);
}

/** Sends the bombers when the button is let go. */
export function flyRun(carpet: Dragged<'carpet'>): void {
  const aim = carpetAim(carpet);
  const bombers = ownAmong(carpet.shooterIds);
  putAway();
  const sent = aim ? issueCarpetCommand(bombers, aim.cx, aim.cy, aim.ang) : 0;
  if (sent > 0 && bombers.some(({ type }) => UDEF[type].voice === 'b120')) playB120Command();
}

/** Orders carpet runs side by side over (cx, cy) with heading `ang`; returns how many aircraft obeyed. */
export function issueCarpetCommand(units: readonly Unit[], cx: number, cy: number, ang: number): number {
  const bombers = whoCan(units, (unit) => {
    const refusal = carpetRunRefusal(unit, cx, cy, ang);
    return refusal && `${unit.def.name}: ${refusal}`;
  });
  const strips = bombers.length > 1 ? carpetPattern(bombers, cx, cy, ang, strikeSpread.now) : [{ x: cx, y: cy }];
  if (bombers.length === 0 || refuseInPeace(strips)) return 0;
  const flown = strips.filter(({ x, y }, i) => {
    const order = { action: 'CARPET_BOMB', unitIds: [bombers[i].id], cx: x, cy: y, ang } as const;
    return command(order, REFUSED_MS).taken.length > 0;
  });
  mark(flown);
  if (flown.length > 0) tellTaken(flown.length > 1 ? `Carpet pattern: ${flown.length} runs` : 'Carpet run');
  return flown.length;
}

function ownAmong(ids: readonly number[]): Unit[] {
  return ids.map(getLivingUnit).filter((unit) => unit?.side === match.localSide) as Unit[];
}

// ---------------------------------------------------------------- great bombs

/**
 * Lets the aimed heavy bombers and rocket launchers attack the point. Aiming then ends, even if some of them can't
 * fire.
 */
export function fireSalvo({ shooterIds }: Armed<'salvo'>, at: Readonly<Point>): void {
  const { x, y } = nearestInWorld(at.x, at.y);
  const shooters = ownAmong(shooterIds);
  const bombers = shooters.filter((unit) => unit.def.moab);
  const launchers = shooters.filter((unit) => !unit.def.moab);
  if (bombers.length > 0) issueMoabStrike(bombers, x, y);
  if (launchers.length > 0) {
    command({ action: 'ATTACK_GROUND', unitIds: idsOf(launchers), wx: x, wy: y }, REFUSED_MS);
  }
  putAway();
}

/** The armed bombers that could drop their MOAB now. */
export function moabBombersAiming({ shooterIds }: Armed<'salvo'>): Unit[] {
  return ownAmong(shooterIds).filter(isMoabReady);
}

function isMoabReady(unit: Unit): boolean {
  if (!unit.def.moab || !((unit.ammo ?? 0) > 0)) return false;
  return !airOrderRefused(unit) && !airDockedFireRefusal(unit);
}

/** Orders bombers to drop their MOABs on a point, or in a pattern around it. */
function issueMoabStrike(units: readonly Unit[], wx: number, wy: number): void {
  const centre = moabClampPoint(wx, wy);
  if (refuseInPeace([centre])) return;
  const bombers = whoCan(units, (unit) => groundFireRefusal(unit, centre.x, centre.y));
  const aims = moabPattern(bombers, centre.x, centre.y, strikeSpread.now);
  if (bombers.length === 0 || refuseInPeace(aims)) return;
  const isOnePoint = aims.every(({ x, y }) => x === centre.x && y === centre.y);
  if (isOnePoint) drop(bombers, centre);
  else for (const [i, bomber] of bombers.entries()) drop([bomber], aims[i]);
  mark(isOnePoint ? [centre] : aims);
  tellTaken(isOnePoint ? 'MOAB strike' : `MOAB pattern: ${bombers.length} bombs`);
}

function drop(bombers: readonly Unit[], { x, y }: Point): void {
  command({ action: 'ATTACK_GROUND', unitIds: idsOf(bombers), wx: x, wy: y }, REFUSED_MS);
}

// ---------------------------------------------------------------- what both have in common

/** The units that don't refuse; the first refusal is shown to the player. */
function whoCan(units: readonly Unit[], refusalOf: (unit: Unit) => string): Unit[] {
  const refusals = units.map(refusalOf);
  const first = refusals.find((refusal) => refusal !== '');
  if (first) hooks.showNotification?.(first, REFUSED, REFUSED_MS);
  return units.filter((_, i) => refusals[i] === '');
}

/** Whether peace time forbids a strike at any of the points, which stops the whole order. The player is told why. */
function refuseInPeace(points: readonly Readonly<Point>[]): boolean {
  const refusal = points.map(({ x, y }) => peaceStrikeRefusal(match.localSide, x, y)).find((text) => text !== null);
  if (refusal) hooks.showNotification?.(refusal, REFUSED, REFUSED_MS);
  return refusal !== undefined;
}

function mark(points: readonly Readonly<Point>[]): void {
  for (const { x, y } of points) spawnEffect('attack_marker', x, y);
}

function tellTaken(text: string): void {
  hooks.showNotification?.(text, ATTACK, TAKEN_MS);
}

// ---------------------------------------------------------------- how far a group's strikes lie apart

/** The spacing of a strike's pattern: 1 is normal, 0 puts all strikes on one spot. */
export const strikeSpread = perMatch(() => ({ now: 1 }));

const STRIKE_SPREAD_MAX = 2;
const STRIKE_SPREAD_STEP = 0.1;

const strikeWheelState: WheelStepState = { acc: 0, at: 0 };

/** Ctrl+wheel changes the spread of a group strike; true when the event was used. */
export function strikeSpreadWheel(e: WheelEvent): boolean {
  // Browsers report a trackpad's pinch as a wheel event with Ctrl, although the player doesn't hold the key.
  if (!e.ctrlKey || !pointer.strikeCtrlHeld || strikeSpreadAiming() < 2) return false;
  const steps = wheelZoomSteps(e, strikeWheelState);
  if (steps !== 0) {
    const wanted = Math.round(strikeSpread.now / STRIKE_SPREAD_STEP - steps) * STRIKE_SPREAD_STEP;
    strikeSpread.now = Math.max(0, Math.min(wanted, STRIKE_SPREAD_MAX));
  }
  return true;
}

/** The number of bombers in the pattern of the armed strike. */
function strikeSpreadAiming(): number {
  const { armed } = hand;
  if (armed?.kind === 'carpet') return carpetAim(armed)?.bombers.length ?? 0;
  return armed?.kind === 'salvo' ? moabBombersAiming(armed).length : 0;
}

// ---------------------------------------------------------------- air wings

/** Sends the selected carriers' aircraft to attack at a world point. True if any of them obey. */
export function issueCarrierStrikeCommand(wx: number, wy: number): boolean {
  const wing = carrierStrikeWing();
  const going = wing.filter((a) => airDockedFireRefusal(a) === '');
  if (going.length === 0) {
    const refusal = wing.map(airDockedFireRefusal).find((reason) => reason);
    hooks.showNotification?.(refusal ?? 'No aircraft to send', ATTACK);
    return false;
  }
  const { taken } = command({ action: 'MOVE', unitIds: idsOf(going), wx, wy, attackMove: true }, REFUSED_MS);
  if (taken.length === 0) return false;
  spawnEffect('attack_marker', wx, wy);
  const staying = wing.length - taken.length;
  const rest = staying > 0 ? `, ${staying} stay aboard` : '';
  hooks.showNotification?.(`Air wing: strike (${taken.length} aircraft${rest})`, ATTACK);
  return true;
}

/** The aircraft of the selected carriers, ready or not. */
export function carrierStrikeWing(): Unit[] {
  return selectedOwnUnits()
    .filter((unit) => unit.def.carrier)
    .flatMap((carrier) => carrierWingScan(carrier));
}
