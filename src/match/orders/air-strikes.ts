import { carpetRunRefusal, issueCarpetRun } from '../air/carpet-bombing';
import { carpetPattern } from '../air/carpet-runs';
import { carrierDeferOrder } from '../air/carrier-deck';
import { airOrderRefused } from '../air/fuel';
import { spawnEffect } from '../effects/pool';
import { cancelQueuedPath } from '../movement/path/queue';
import { dropRoute } from '../movement/route';
import { getLivingUnit, type Unit } from '../world/entity';
import { hooks } from '../world/hooks';
import type { Point } from '../world/records/geometry';
import { peaceStrikeRefusal } from '../world/rules';
import { match } from '../world/state';
import { UDEF } from '../world/units';
import { moabClampPoint, strikeSpreadNow } from './aiming';
import { assignPlaces } from './assignment';
import { airDockedFireRefusal } from './attacks';
import { RETURN_RETRY_S } from './moves';

const REFUSED = '#ffaa44';
const REFUSED_MS = 2500;
const TAKEN = '#ff8844';
const TAKEN_MS = 3000;

/** Great bombs are aimed so many blast radii apart. */
const MOAB_PATTERN_K = 1.5;
const MOAB_RADIUS = 200;
/** Up to so many aim points lie on a ring, more on a lattice that reaches this many rows from its middle. */
const RING_UP_TO = 6;
const LATTICE = 4;

// ---------------------------------------------------------------- carpet runs

/** Orders a carpet run over (cx, cy) with heading `ang`; answers how many aircraft took it. */
export function issueCarpetCommand(ids: readonly number[], cx: number, cy: number, ang: number): number {
  const bombers: Unit[] = [];
  let firstRefusal = '';
  for (const id of ids) {
    const unit = getLivingUnit(id);
    if (!unit || unit.side !== match.localSide || !UDEF[unit.type].carpetBomb) continue;
    const refusal = carpetRunRefusal(unit, cx, cy, ang);
    if (refusal) firstRefusal ||= `${UDEF[unit.type].name}: ${refusal}`;
    else bombers.push(unit);
  }
  if (firstRefusal) tellRefusal(firstRefusal);
  if (bombers.length === 0) return 0;

  const strips = bombers.length > 1 ? carpetPattern(bombers, cx, cy, ang, strikeSpreadNow()) : [{ x: cx, y: cy }];
  if (isBarred(strips)) return 0;
  const flown = strips.filter(({ x, y }, i) => startRun(bombers[i]!, x, y, ang));
  for (const { x, y } of flown) spawnEffect('attack_marker', x, y);
  if (flown.length > 0) tellTaken(flown.length > 1 ? `Carpet pattern: ${flown.length} runs` : 'Carpet run');
  return flown.length;
}

/** A guest leaves the run itself to the host. */
function startRun(bomber: Unit, cx: number, cy: number, ang: number): boolean {
  if (match.isMultiplayer && !match.isHost) {
    hooks.mpSendCmd?.({ action: 'CARPET_BOMB', unitIds: [bomber.id], cx, cy, ang });
    return true;
  }
  const refusal = issueCarpetRun(bomber, cx, cy, ang);
  if (refusal) tellRefusal(refusal);
  return refusal === '';
}

/** One point beyond the peace's border stops the whole order. */
function isBarred(points: readonly Readonly<Point>[]): boolean {
  for (const { x, y } of points) {
    const refusal = peaceStrikeRefusal(match.localSide, x, y);
    if (!refusal) continue;
    tellRefusal(refusal);
    return true;
  }
  return false;
}

// ---------------------------------------------------------------- great bombs

/** Orders a heavy bomb strike; answers how many aircraft took it. */
export function issueMoabStrike(units: readonly Unit[], wx: number, wy: number): number {
  const centre = moabClampPoint(wx, wy);
  if (isBarred([centre])) return 0;
  const bombers: Unit[] = [];
  let firstRefusal = '';
  for (const unit of units) {
    if (unit.dead || unit.side !== match.localSide || !UDEF[unit.type].moab) continue;
    const refusal = moabRefusal(unit);
    if (refusal) firstRefusal ||= refusal;
    else bombers.push(unit);
  }
  const pattern = bombers.length > 1 ? moabPattern(bombers, centre.x, centre.y, strikeSpreadNow()) : [];
  if (isBarred(pattern)) return 0;
  const aims = bombers.map((_, i) => pattern[i] ?? centre);
  bombers.forEach((bomber, i) => {
    sendToBomb(bomber, aims[i]!);
  });
  if (firstRefusal) tellRefusal(firstRefusal);
  if (bombers.length > 0) announceStrike(bombers, aims, centre);
  return bombers.length;
}

function moabRefusal(unit: Unit): string {
  if (!((unit.ammo ?? 0) > 0)) return `${UDEF[unit.type].name} has no MOAB: it rearms at its Airfield`;
  return airOrderRefused(unit) ? 'Bingo fuel: it must land first' : airDockedFireRefusal(unit);
}

function sendToBomb(bomber: Unit, { x, y }: Point): void {
  if (carrierDeferOrder(bomber, { kind: 'attackground', x, y })) return;
  if (bomber.returningToBase) {
    bomber.returningToBase = false;
    bomber.returnRetryTimer = RETURN_RETRY_S;
  }
  cancelQueuedPath(bomber);
  dropRoute(bomber);
  bomber.waypoints = null;
  bomber.airMission = null;
  bomber.airLoiter = null;
  bomber.targetId = null;
  bomber.attackGroundX = x;
  bomber.attackGroundY = y;
  bomber.state = 'attackground';
}

function announceStrike(bombers: readonly Unit[], aims: readonly Point[], centre: Point): void {
  const isOnePoint = aims.every(({ x, y }) => x === centre.x && y === centre.y);
  if (isOnePoint) {
    tellHost(
      bombers.map((bomber) => bomber.id),
      centre,
    );
  } else {
    bombers.forEach((bomber, i) => {
      tellHost([bomber.id], aims[i]!);
    });
  }
  for (const { x, y } of isOnePoint ? [centre] : aims) spawnEffect('attack_marker', x, y);
  tellTaken(isOnePoint ? 'MOAB strike' : `MOAB pattern: ${bombers.length} bombs`);
}

function tellHost(unitIds: number[], { x, y }: Point): void {
  hooks.mpSendCmd?.({ action: 'ATTACK_GROUND', unitIds, wx: x, wy: y });
}

// ---------------------------------------------------------------- where they aim

/** One aim point for each of the bombers, in their order. */
export function moabPattern(units: readonly Unit[], cx: number, cy: number, spread: number): Point[] {
  const radius = (units[0] && UDEF[units[0].type].aoeRadius) ?? MOAB_RADIUS;
  const points = moabPatternPoints(units.length, cx, cy, radius, spread);
  return assignPlaces(units, points).map((place) => points[place]!);
}

/** `n` aim points around (cx, cy) for bombs with blast radius `r`. */
export function moabPatternPoints(n: number, cx: number, cy: number, r: number, spread = 1): Point[] {
  if (n <= 1) return [{ x: cx, y: cy }];
  const gap = r * MOAB_PATTERN_K * spread;
  const offsets = n <= RING_UP_TO ? ring(n, gap) : lattice(gap).slice(0, n);
  return offsets.map(({ x, y }) => moabClampPoint(cx + x, cy + y));
}

/** Neighbours lie `gap` apart; the first point is the uppermost. */
function ring(n: number, gap: number): Point[] {
  const radius = gap / (2 * Math.sin(Math.PI / n));
  return Array.from({ length: n }, (_, i) => {
    const angle = (i / n) * 2 * Math.PI - Math.PI / 2;
    return { x: Math.cos(angle) * radius, y: Math.sin(angle) * radius };
  });
}

/** Points in rows, each in the gaps of the next, from the middle outwards. */
function lattice(gap: number): Point[] {
  const points: (Point & { distance: number; angle: number })[] = [];
  for (let q = -LATTICE; q <= LATTICE; q++) {
    for (let k = -LATTICE; k <= LATTICE; k++) {
      const x = gap * (q + k / 2);
      const y = (gap * k * Math.sqrt(3)) / 2;
      points.push({ x, y, distance: Math.round(Math.hypot(x, y)), angle: Math.atan2(y, x) });
    }
  }
  return points.sort((a, b) => a.distance - b.distance || a.angle - b.angle);
}

// ---------------------------------------------------------------- words

function tellRefusal(text: string): void {
  hooks.showNotification?.(text, REFUSED, REFUSED_MS);
}

function tellTaken(text: string): void {
  hooks.showNotification?.(text, TAKEN, TAKEN_MS);
}
