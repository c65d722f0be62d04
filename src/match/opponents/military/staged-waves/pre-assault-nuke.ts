import { SILO_WARHEAD_LEVEL } from '../../../world/buildings';
import type { Building } from '../../../world/entity';
import { combatQueryCopy } from '../../../world/grids';
import { aiCalmTargetOk } from '../../calm/grievances';
import { aiCanTarget } from '../../knowledge/sight';
import { getAllBuildings } from '../../own';
import { aiBlastHitsFriends, aiBuildingsInEntityOrder } from '../../strikes/doctrine';
import { isSiloReady } from '../../strikes/silo-pass';
import { orderSilo } from '../../strikes/silo-targets';
import { NUKE_BLAST, NUKE_REACH } from '../../strikes/warhead-score';
import { noteStrike } from '../../strikes/warheads';
import type { Turn } from '../../turn';

/**
 * What each enemy building and each enemy unit in the blast adds to a target's value, and the least value worth a
 * warhead.
 */
const BUILDING_VALUE = 10;
const UNIT_VALUE = 5;
const LEAST_VALUE = 20;

/** Fires a ready warhead at the most valuable known target, just before a large wave leaves. */
export function strikeAhead(t: Turn): void {
  if (t.phase < 3 || t.strikes.nukeCooldown > 0) return;
  const silo = getAllBuildings(t, 'MISSILE_LAUNCHER').find(
    (launcher) => isSiloReady(launcher) && launcher.upgradeLevel >= SILO_WARHEAD_LEVEL,
  );
  const target = silo && richestTarget(t);
  if (!target || (target.x - silo.x) ** 2 + (target.y - silo.y) ** 2 > NUKE_REACH * NUKE_REACH) return;
  if (orderSilo(silo, target.x, target.y)) noteStrike(t, target, { isFollowed: true });
}

function richestTarget(t: Turn): Building | null {
  let richest: Building | null = null;
  let most = LEAST_VALUE - 1;
  for (const building of aiBuildingsInEntityOrder()) {
    if (building.constructing || !isTarget(t, building)) continue;
    const value = valueAround(t, building);
    if (value <= most || aiBlastHitsFriends(t.side, building.x, building.y, NUKE_BLAST)) continue;
    richest = building;
    most = value;
  }
  return richest;
}

function isTarget(t: Turn, building: Building): boolean {
  return aiCanTarget(t, building) && (!t.pDef.calm || aiCalmTargetOk(t, building.side, 'nuke'));
}

function valueAround(t: Turn, { x, y }: Building): number {
  let value = 0;
  for (const entity of combatQueryCopy(x, y, NUKE_BLAST)) {
    if (aiCanTarget(t, entity)) value += entity.isBuilding ? BUILDING_VALUE : UNIT_VALUE;
  }
  return value;
}
