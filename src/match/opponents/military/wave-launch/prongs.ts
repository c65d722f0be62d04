import type { Building, Unit } from '../../../world/entity';
import { combatQuery } from '../../../world/grids';
import { TILE } from '../../../world/match-setup';
import type { Point } from '../../../world/records/geometry';
import { ground } from '../../../world/state';
import { areAllies } from '../../../world/teams';
import { aiStealthSeen, aiVisSees } from '../../knowledge/sight';
import type { Turn } from '../../turn';
import { aiWaveCanHit, firePower } from '../unit-roles';
import { queueAttack, queueMove, queueStrike } from '../wave-orders';
import type { Launch, WaveTarget } from './launch';
import { MAX_PRONGS } from './targets';

/** A wave of at least this many units splits into prongs: groups with at least this many units each. */
const LEAST_SPLIT = 6;
const LEAST_PRONG = 3;
/** How far a flanking prong moves away from the straight way, in pixels. */
const FLANK_OFFSET = 15 * TILE;

/** Sends the first prong straight at its target and the others around the sides. */
export function sendProngs({ t, attackers }: Launch, targets: readonly WaveTarget[]): void {
  const splits = t.phase >= 2 && attackers.length >= LEAST_SPLIT && targets.length >= 2;
  const count = splits ? Math.min(MAX_PRONGS, targets.length, Math.floor(attackers.length / LEAST_PRONG)) : 1;
  const size = Math.floor(attackers.length / count);
  for (let p = 0; p < count; p++) {
    const prong = attackers.slice(p * size, p === count - 1 ? undefined : (p + 1) * size);
    const { e } = targets[p];
    if (p === 0) assignProng(t, prong, e);
    else sendAround(t, prong, e, p === 1 ? 1 : -1);
  }
}

/** Sends a prong to a waypoint beside the straight way, from where it attacks. */
function sendAround(t: Turn, prong: readonly Unit[], target: Building, turn: 1 | -1): void {
  const waypoint = besideTheWay(centreOf(prong), target, turn);
  for (const unit of prong) queueMove(t, unit, waypoint, { flankTargetId: target.id });
}

export function centreOf(units: readonly Unit[]): Point {
  const centre = { x: 0, y: 0 };
  for (const { x, y } of units) {
    centre.x += x / units.length;
    centre.y += y / units.length;
  }
  return centre;
}

function besideTheWay(from: Point, to: Point, turn: 1 | -1): Point {
  const dx = to.x - from.x;
  const dy = to.y - from.y;
  const share = (turn * FLANK_OFFSET) / (Math.hypot(dx, dy) || 1);
  return {
    x: heldTo(ground.MAP_W, (from.x + to.x) / 2 - dy * share),
    y: heldTo(ground.MAP_H, (from.y + to.y) / 2 + dx * share),
  };
}

function heldTo(tiles: number, px: number): number {
  return Math.min((tiles - 1) * TILE, Math.max(TILE, px));
}

// ---------------------------------------------------------------- the straight prong

/** A prong looks for defenders within this many pixels of its target. */
const DEFENDER_RADIUS = 10 * TILE;
/** The share of a prong that hunts defenders, and how many more defenders than hunters are considered. */
const HUNTER_SHARE = 0.3;
const SPARE_THREATS = 8;
/** A defender gets hunters until their damage in `HUNT_S` seconds reaches `OVERKILL` times its health. */
const HUNT_S = 5;
const OVERKILL = 1.5;

const WEAK_HP = 0.3;
const WEAK_BONUS = 15;

/** Sends a few units at the defenders of a building and the others at the building itself. */
function assignProng(t: Turn, prong: readonly Unit[], building: Building): void {
  const hunters = sendHunters(t, prong, defendersOf(t, building));
  for (const unit of prong) if (!hunters.has(unit)) queueStrike(t, unit, building);
}

/** The visible enemy units around a building, the most dangerous first. */
function defendersOf({ side, knowledge }: Turn, building: Building): Unit[] {
  const defenders: Unit[] = [];
  for (const entity of combatQuery(building.x, building.y, DEFENDER_RADIUS)) {
    if (entity.isBuilding || entity.dead || areAllies(side, entity.side)) continue;
    if (aiVisSees(knowledge.vision, entity.x, entity.y) && aiStealthSeen(side, entity)) defenders.push(entity);
  }
  return defenders.sort((a, b) => danger(b) - danger(a));
}

function danger(unit: Unit): number {
  const { artShell, teslaCoil, deathrayBeam, spiderMissile } = unit.def;
  const isTerrible = artShell || teslaCoil || deathrayBeam || spiderMissile;
  return firePower(unit) * (isTerrible ? 2 : 1) + (unit.hp < unit.maxHp * WEAK_HP ? WEAK_BONUS : 0);
}

function sendHunters(t: Turn, prong: readonly Unit[], defenders: readonly Unit[]): Set<Unit> {
  const hunters = new Set<Unit>();
  const most = Math.max(1, Math.floor(prong.length * HUNTER_SHARE));
  for (const defender of defenders.slice(0, most + SPARE_THREATS)) {
    let booked = 0;
    for (const unit of prong) {
      if (hunters.size >= most) return hunters;
      if (booked >= defender.hp * OVERKILL) break;
      if (hunters.has(unit) || !aiWaveCanHit(unit, defender)) continue;
      booked += HUNT_S * firePower(unit);
      queueAttack(t, unit, defender.id);
      hunters.add(unit);
    }
  }
  return hunters;
}
