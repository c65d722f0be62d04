import { getAttackRange } from '../../../combat/attack-rules';
import { landBodyUnder, seaFiringTile } from '../../../movement/path/terrain-bodies';
import type { Building, Unit } from '../../../world/entity';
import { reachDSq } from '../../../world/grids';
import { TILE } from '../../../world/match-setup';
import type { Point } from '../../../world/records/geometry';
import { aiHomePoint } from '../../economy/docks';
import type { Turn } from '../../turn';
import { aiLandReachable } from '../reach';
import { aiTargetPriority } from '../target-choice';
import { aiWaveCanHit } from '../unit-roles';
import { queueAttack, queueMove } from '../wave-orders';
import { announce, type Launch, type WaveTarget } from './launch';
import { centreOf } from './prongs';
import { homeOf, noteTries, rankTargets } from './targets';

/*
 * On island maps, a wave splits up. Ships attack what they can hit from their water, and troops that have already
 * landed attack what they can walk to. Only the units still at home leave as one force.
 */

/** Sends the ships and the landed troops to their own targets, and returns the other units. */
export function sendOwnWays(launch: Launch, targets: WaveTarget[]): readonly Unit[] {
  const { t, attackers } = launch;
  const homeBody = landBodyUnder(homeOf(t));
  const others: Unit[] = [];
  const sent: Unit[] = [];
  const chosen = new Set<WaveTarget>();
  const fleet = centreOf(attackers.filter(({ moveType }) => moveType === 'sea'));
  for (const unit of attackers) {
    if (unit.moveType !== 'sea' && !hasLanded(unit, homeBody)) {
      others.push(unit);
      continue;
    }
    const target = bestFor(unit, unit.moveType === 'sea' ? fleet : unit, targets);
    if (!target) continue;
    if (unit.moveType === 'sea') sendShip(t, unit, target.e);
    else queueAttack(t, unit, target.e.id);
    sent.push(unit);
    chosen.add(target);
  }
  if (sent.length === 0) return others;
  t.military.waveId = t.military.waveIdPending;
  const struck = [...chosen];
  rankTargets(launch, struck);
  noteTries(launch, struck);
  announce(launch, sent, struck[0]);
  return others;
}

function hasLanded(unit: Unit, homeBody: number): boolean {
  if (unit.moveType !== 'land') return false;
  const body = landBodyUnder(unit);
  return body !== 0 && body !== homeBody;
}

/**
 * The best target that a unit can reach. For all ships, the distance counts from the middle of the fleet, so that they
 * choose the same target.
 */
function bestFor(unit: Unit, from: Point, targets: readonly WaveTarget[]): WaveTarget | null {
  let best: WaveTarget | null = null;
  let bestWorth = 0;
  for (const target of targets) {
    const { e, score } = target;
    const worth = aiTargetPriority(score, Math.hypot(e.x - from.x, e.y - from.y) / TILE);
    if (worth <= bestWorth || !aiWaveCanHit(unit, e)) continue;
    if (unit.moveType === 'sea' ? !canShell(unit, e) : !aiLandReachable(unit.x, unit.y, e)) continue;
    best = target;
    bestWorth = worth;
  }
  return best;
}

/** Whether a ship can hit a building from the nearest tile of its water. */
function canShell(ship: Unit, building: Building): boolean {
  return reachDSq(aiHomePoint(ship, building.x, building.y), building) <= getAttackRange(ship) ** 2;
}

/**
 * An attack order takes a ship a little closer than its gun range. If there is no water that close, the ship goes to
 * the nearest water and fires from there.
 */
function sendShip(t: Turn, ship: Unit, building: Building): void {
  if (seaFiringTile(ship, building)) queueAttack(t, ship, building.id);
  else queueMove(t, ship, aiHomePoint(ship, building.x, building.y), { escortId: building.id });
}
