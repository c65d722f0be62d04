import { SPLITTER, splitterAimPoints } from '../../strikes/splitter';
import { type BuildingType, SILO_WARHEAD_LEVEL, UPGRADE_DATA } from '../../world/buildings';
import type { Building, Unit } from '../../world/entity';
import { TILE } from '../../world/match-setup';
import { UDEF } from '../../world/units';
import { type Cover, countCover } from './silo-targets';

/** What a building is worth to a warhead; any other type counts as `OTHER_VALUE`. */
// biome-ignore format: a line reads as one rank
const NUKE_VALUE: { readonly [type in BuildingType]?: number } = {
  COMMAND_CENTER: 50, MISSILE_SHIELD: 40, MISSILE_LAUNCHER: 35, POWER_PLANT: 30, EXPERIMENTAL_FACTORY: 30,
  VEHICLE_FACTORY: 25, AIRFIELD: 25, NUCLEAR_PLANT: 25, OIL_DERRICK: 20, BARRACKS: 15, TESLA_COIL: 15,
  SAM_TOWER: 12, GUN_TURRET: 10, AA_TURRET: 8,
};
const OTHER_VALUE = 5;
/** A building that would lose more than this share of its hit points counts this many times its worth. */
const SURE_KILL = 0.99;
const KILL_BONUS = 1.5;
/** Units count by their price: this much for each hundred oil. */
const UNIT_VALUE = 5;

const { aoeRadius, attack, range } = UPGRADE_DATA.MISSILE_LAUNCHER ?? {};
/** The reach of a silo with a warhead, and the radius of the warhead's blast, in pixels. */
export const NUKE_REACH = (range?.[SILO_WARHEAD_LEVEL - 1] ?? 0) * TILE;
export const NUKE_BLAST = aoeRadius?.[SILO_WARHEAD_LEVEL - 1] ?? 0;
const NUKE_DAMAGE = attack?.[SILO_WARHEAD_LEVEL - 1] ?? 0;
/** The radius of the whole area that the warheads of a Splitter hit, in pixels. */
export const SPLITTER_BLAST = Math.max(SPLITTER.nukeRing + SPLITTER.nukeAoe, SPLITTER.convRing + SPLITTER.convAoe);

/** The value of what a warhead would destroy at (x, y). */
export function warheadScore(x: number, y: number, buildings: readonly Building[], units: readonly Unit[]): number {
  let score = 0;
  for (const building of buildings) {
    const damage = blastDamage(building.x - x, building.y - y, NUKE_DAMAGE, NUKE_BLAST);
    if (damage > 0) score += buildingScore(building, damage);
  }
  for (const unit of units) {
    const damage = blastDamage(unit.x - x, unit.y - y, NUKE_DAMAGE, NUKE_BLAST);
    if (damage > 0) score += unitScore(unit, damage);
  }
  return score;
}

/** The damage at an offset from a blast: all of it in the middle, two fifths at the edge, none beyond. */
function blastDamage(dx: number, dy: number, damage: number, blast: number): number {
  const distance2 = dx * dx + dy * dy;
  return distance2 > blast * blast ? 0 : damage * (0.4 + 0.6 * (1 - Math.sqrt(distance2) / blast));
}

function buildingScore({ type, hp }: Building, damage: number): number {
  const killed = Math.min(1, damage / hp);
  return (NUKE_VALUE[type] ?? OTHER_VALUE) * (killed > SURE_KILL ? KILL_BONUS : killed);
}

function unitScore({ type, hp }: Unit, damage: number): number {
  return ((UDEF[type].cost || 100) / 100) * Math.min(1, damage / hp) * UNIT_VALUE;
}

// ---------------------------------------------------------------- Splitters

/** Each shield over the target lowers a Splitter's score by this share, but at least this share remains. */
const AI_SPLITTER_SHIELD_COST = 0.12;
const LEAST_THROUGH = 0.3;

/**
 * The value of what a Splitter from the silo at (lx, ly) would destroy around (cx, cy). Its warheads land in a pattern
 * that depends on the direction of flight.
 */
export function aiSplitterScore(
  lx: number,
  ly: number,
  cx: number,
  cy: number,
  buildings: readonly Building[],
  units: readonly Unit[],
  shields: readonly Cover[],
): number {
  const aims = splitterAimPoints(Math.atan2(cy - ly, cx - lx), cx, cy);
  const damageAt = (x: number, y: number) => {
    if ((x - cx) ** 2 + (y - cy) ** 2 > SPLITTER_BLAST ** 2) return 0;
    let damage = 0;
    for (const aim of aims) {
      damage += aim.nuke
        ? blastDamage(x - aim.x, y - aim.y, SPLITTER.nukeDamage, SPLITTER.nukeAoe)
        : blastDamage(x - aim.x, y - aim.y, SPLITTER.convDamage, SPLITTER.convAoe);
    }
    return damage;
  };
  let score = 0;
  for (const building of buildings) {
    const damage = damageAt(building.x, building.y);
    if (damage > 0) score += buildingScore(building, damage);
  }
  for (const unit of units) {
    const damage = damageAt(unit.x, unit.y);
    if (damage > 0) score += unitScore(unit, damage);
  }
  return score * Math.max(LEAST_THROUGH, 1 - AI_SPLITTER_SHIELD_COST * countCover(shields, cx, cy));
}
