import { seaFiringTile } from '../../../movement/path/terrain-bodies';
import { issueAttack } from '../../../orders/attacks';
import { issueMove } from '../../../orders/moves';
import { type Building, getLivingBuilding, type Unit } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import { TILE } from '../../../world/match-setup';
import { aiTurtleWarFleet } from '../../calm/answers';
import { aiEnemyBuildings } from '../../knowledge/sight';
import { aiCarrierCoastal } from '../../strategy/carrier-pass';
import type { Turn } from '../../turn';

/** Sends a turtle's warships along with its rage wave, to attack coastal buildings near the wave's target. */
export function sailWithTheWar(t: Turn): void {
  const { side, pDef, now, military, calm } = t;
  const target = military.waveStrikeAt === now ? getLivingBuilding(military.waveStrikeId) : null;
  const enemy = pDef.calm ? calm.calmWarSide : (target?.side ?? null);
  const anchor = target ?? { x: t.bx, y: t.by };
  const sailed = aiTurtleWarFleet(t.units, aiEnemyBuildings(t), enemy, anchor, aiCarrierCoastal, orderShip);
  if (sailed > 0) hooks.aiLog?.(side, `RAGE FLEET: ${sailed} warships sail with the war`);
}

/** A ship that can't shoot at land waits near the coast. */
function orderShip(ship: Unit, building: Building, reachesLand: boolean): boolean {
  if (reachesLand) {
    issueAttack(ship, building.id, true);
    return true;
  }
  const tile = seaFiringTile(ship, building);
  return tile !== null && issueMove(ship, (tile.tx + 0.5) * TILE, (tile.ty + 0.5) * TILE, true);
}
