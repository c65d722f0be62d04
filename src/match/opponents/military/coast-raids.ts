import { seaBodyAt, seaFiringTile } from '../../movement/path/terrain-bodies';
import { issueAttack } from '../../orders/attacks';
import type { Building, Unit } from '../../world/entity';
import { TILE } from '../../world/match-setup';
import type { AITick } from '../../world/records/opponents';
import { match } from '../../world/state';
import { _aiTargetHpFrac, _aiTargetPriority, _aiTargetScore } from './target-choice';
import { _aiWaveCanHit } from './unit-roles';
import { _aiWaveEligible } from './wave-orders';

/** Idle warships that make a raid; fewer keep watch at home. */
const LEAST_SQUADRON = 3;
/** As if its owner had many buildings: ships don't finish anybody off. */
const MANY_BUILDINGS = 99;

/**
 * Sends the idle warships of a land map to shell what they can reach from their water. The waves there march without
 * them, while between islands they sail along.
 */
export function raidCoasts({ idle }: AITick, known: readonly Building[]): void {
  if (match.islandMaps) return;
  const squadron = idle.filter(isFreeWarship);
  if (squadron.length < LEAST_SQUADRON) return;
  const ranked = rank(known, squadron[0]);
  // Ships of a type on one water reach the same, and together they arrive as a squadron.
  const targets = new Map<string, Building | undefined>();
  for (const ship of squadron) {
    const key = `${ship.type} ${seaBodyAt(Math.floor(ship.x / TILE), Math.floor(ship.y / TILE))}`;
    if (!targets.has(key))
      targets.set(
        key,
        ranked.find((building) => canShell(ship, building)),
      );
    const target = targets.get(key);
    if (target) issueAttack(ship, target.id, true);
  }
}

function isFreeWarship(unit: Unit): boolean {
  return unit.moveType === 'sea' && unit.state === 'idle' && unit._escorting === null && _aiWaveEligible(unit);
}

/** The buildings, the best target for ships at `from` first. */
function rank(known: readonly Building[], from: Unit): Building[] {
  const worth = (building: Building) => {
    const score = _aiTargetScore(building.type, _aiTargetHpFrac(building), MANY_BUILDINGS);
    return _aiTargetPriority(score, Math.hypot(building.x - from.x, building.y - from.y) / TILE);
  };
  const rated = known.map((building) => ({ building, worth: worth(building) }));
  return rated.sort((a, b) => b.worth - a.worth).map(({ building }) => building);
}

function canShell(ship: Unit, building: Building): boolean {
  return _aiWaveCanHit(ship, building) && seaFiringTile(ship, building) !== null;
}
