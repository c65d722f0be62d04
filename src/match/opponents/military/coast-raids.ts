import { seaBodyAt, seaFiringTile } from '../../movement/path/terrain-bodies';
import { issueAttack } from '../../orders/attacks';
import type { Building, Unit } from '../../world/entity';
import { TILE } from '../../world/match-setup';
import { match } from '../../world/state';
import { notesOn } from '../notes';
import type { Turn } from '../turn';
import { aiTargetHpFrac, aiTargetPriority, aiTargetScore } from './target-choice';
import { aiWaveCanHit } from './unit-roles';
import { aiWaveEligible } from './wave-orders';

/** The fewest idle warships that go on a raid. */
const LEAST_SQUADRON = 3;
/**
 * Passed to `aiTargetScore` as the number of enemy buildings. With so many, only a badly damaged Command Center counts
 * double.
 */
const MANY_BUILDINGS = 99;

/**
 * Sends idle warships to shell what they can reach from their water. Does nothing on island maps, where ships join the
 * waves.
 */
export function raidCoasts({ idle }: Turn, known: readonly Building[]): void {
  if (match.islandMaps) return;
  const squadron = idle.filter(isFreeWarship);
  if (squadron.length < LEAST_SQUADRON) return;
  const ranked = rank(known, squadron[0]);
  // Ships of one type on one water can reach the same targets. They share one target, so that they arrive together.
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
  return unit.moveType === 'sea' && unit.state === 'idle' && notesOn(unit).escorting === null && aiWaveEligible(unit);
}

/** The buildings, sorted so that the best target for ships at `from` comes first. */
function rank(known: readonly Building[], from: Unit): Building[] {
  const worth = (building: Building) => {
    const score = aiTargetScore(building.type, aiTargetHpFrac(building), MANY_BUILDINGS);
    return aiTargetPriority(score, Math.hypot(building.x - from.x, building.y - from.y) / TILE);
  };
  const rated = known.map((building) => ({ building, worth: worth(building) }));
  return rated.sort((a, b) => b.worth - a.worth).map(({ building }) => building);
}

function canShell(ship: Unit, building: Building): boolean {
  return aiWaveCanHit(ship, building) && seaFiringTile(ship, building) !== null;
}
