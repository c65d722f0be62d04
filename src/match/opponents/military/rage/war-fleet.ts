import { seaFiringTile } from '../../../movement/path/terrain-bodies';
import { issueAttack } from '../../../orders/attacks';
import { issueMove } from '../../../orders/moves';
import { type Building, getLivingBuilding, type Unit } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import { TILE } from '../../../world/match-setup';
import type { AITick } from '../../../world/records/opponents';
import { aiTurtleWarFleet } from '../../calm/answers';
import { aiCarrierCoastal } from '../../strategy/carrier-pass';
import { aiEnemyBuildings } from '../../tick';

/** Sends a turtle's warships along with its rage wave, at the coast nearest to the wave's own target. */
export function sailWithTheWar(t: AITick): void {
  const { st, side, pDef, now } = t;
  const target = st.waveStrikeAt === now ? getLivingBuilding(st.waveStrikeId) : null;
  const enemy = pDef.calm ? st.calmWarSide : (target?.side ?? null);
  const anchor = target ?? { x: t.bx, y: t.by };
  const isCoastal = (building: Building) => aiCarrierCoastal(building, TILE);
  const sailed = aiTurtleWarFleet(t.units, aiEnemyBuildings(t), enemy, anchor, isCoastal, orderShip);
  if (sailed > 0) hooks.aiLog?.(side, `RAGE FLEET: ${sailed} warships sail with the war`);
}

/** A ship that can't shoot ashore waits off the coast. */
function orderShip(ship: Unit, building: Building, reachesLand: boolean): boolean {
  if (reachesLand) {
    issueAttack(ship, building.id, true);
    return true;
  }
  const tile = seaFiringTile(ship, building);
  return tile !== null && issueMove(ship, (tile.tx + 0.5) * TILE, (tile.ty + 0.5) * TILE, true);
}
