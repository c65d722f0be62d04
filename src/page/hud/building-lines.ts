import { carrierStatusText } from '../../match/air/wing-places';
import { turretRangePx } from '../../match/combat/attack-rules';
import { getBuildingIncome, getBuildingPower } from '../../match/economy/power';
import { aiCcDefeatRule } from '../../match/opponents/defeat';
import { siloReloadTime } from '../../match/strikes/silo';
import { BDEF, type BuildingDef, type BuildingType, buildingMaxAmmo, UPGRADE_DATA } from '../../match/world/buildings';
import { type Building, getById } from '../../match/world/entity';
import { TILE } from '../../match/world/match-setup';
import { UDEF } from '../../match/world/units';
import { BUILDING_ROLE } from './building-roles';

type Def = Readonly<BuildingDef>;

/** The lines that the selection panel shows below a building's hit points. */
export function buildingLines(e: Building): string[] {
  const def = BDEF[e.type];
  return [
    ...buildingInfoLines(e, def),
    ...rateLines(e, def),
    ...magazineLines(e, def),
    ...siloLines(e),
    ...garrisonLines(e, def),
    ...(def.airbase ? [carrierStatusText(e)] : []),
    ...trainingLines(e),
  ].filter(Boolean);
}

/** Lines for every building: its construction, power use, vision and purpose. */
function buildingInfoLines(e: Building, bd: Def): string[] {
  const lines: string[] = [];
  if (e.constructing && e.constructTime > 0) {
    const done = wholePercent(e.constructProgress / e.constructTime, 100);
    lines.push(`Constructing: ${done}% (${secondsLeft(e.constructTime - e.constructProgress)} left)`);
  }
  // The Command Center runs on its own generator.
  if (bd.needsPower) lines.push(`Power use: ${-bd.power}`);
  if (bd.vision > 0) lines.push(`Vision: ${bd.vision} tiles`);
  lines.push(roleOf(e.type));
  return lines;
}

function roleOf(type: BuildingType): string {
  return type === 'COMMAND_CENTER' && !aiCcDefeatRule() ? 'Headquarters.' : BUILDING_ROLE[type];
}

function rateLines(e: Building, def: Def): string[] {
  const lines: string[] = [];
  const level = e.upgradeLevel > 1 ? ` (Lv.${e.upgradeLevel})` : '';
  if (def.income) lines.push(`Income: ${getBuildingIncome(e)}/s${level}`);
  const power = getBuildingPower(e);
  if (power > 0) lines.push(`Power: +${power}${level}`);
  if (def.attack) {
    const upgrades = UPGRADE_DATA[e.type];
    const attack = upgrades?.attack?.[e.upgradeLevel - 1] ?? def.attack;
    const shots = upgrades?.shots?.[e.upgradeLevel - 1] ?? 1;
    const range = Math.round((turretRangePx(e) / TILE) * 10) / 10;
    lines.push(`ATK: ${attack}${shots > 1 ? `×${shots}` : ''} | RNG: ${range}${level}`);
  }
  return lines;
}

/** Seconds to restock one missile, for types without a time of their own. */
const RESTOCK_SECONDS = 8;

function magazineLines(e: Building, def: Def): string[] {
  if (!def.maxAmmo) return [];
  const ammo = e.ammo ?? 0;
  const left = secondsLeft((def.ammoReloadTime ?? RESTOCK_SECONDS) - e.ammoReloadTimer);
  if (def.launcher === 'drone') {
    if (e.constructing) return ['Drone: BUILDING...'];
    return [ammo > 0 ? 'Drone: READY' : `Drone: RELOADING (${left})`];
  }
  const max = buildingMaxAmmo(e);
  const stock = `Missiles: ${ammo}/${max}`;
  if (ammo >= max) return [`${stock} | READY`];
  if (!def.paidAmmo) return [`${stock} | RESTOCKING (${left})`];
  // Bought missiles are built only while some are on order, and they have a build time of their own.
  if (e.ammoQueue <= 0) return [stock];
  return [`${stock} | RESTOCKING (${secondsLeft((def.missileBuildTime ?? RESTOCK_SECONDS) - e.ammoReloadTimer)})`];
}

/** What a silo fires, by its level. */
const SILO_MISSILES = ['STANDARD', 'UPGRADED', 'NUCLEAR', 'SPLITTER (3 NUCLEAR + 6 CONVENTIONAL)'];

function siloLines(e: Building): string[] {
  if (e.def.launcher !== 'silo' || e.constructing || e.upgrading) return [];
  const done = wholePercent(1 - e.attackTimer / siloReloadTime(e), 99);
  const level = Math.max(1, e.upgradeLevel);
  return [
    e.attackTimer > 0 ? `Missile: RELOADING ${done}% (${secondsLeft(e.attackTimer)})` : 'Missile: READY TO FIRE',
    `Type: ${SILO_MISSILES[Math.min(level, SILO_MISSILES.length) - 1]} (Lv.${level})`,
  ];
}

function garrisonLines(e: Building, def: Def): string[] {
  if (!e.garrisoned) return [];
  const lines = [`Garrison: ${e.garrisoned.length}/${def.garrisonCap}`];
  for (const id of e.garrisoned) {
    const soldier = getById(id);
    if (soldier && !soldier.isBuilding) lines.push(`  • ${soldier.def.name}`);
  }
  return lines;
}

function trainingLines(e: Building): string[] {
  const [head, ...others] = e.trainQueue;
  if (!head) return [];
  const training = `Training: ${UDEF[head].name} (${secondsLeft(UDEF[head].trainTime - e.trainTimer)})`;
  return others.length > 0 ? [training, `Queue: ${others.length} more`] : [training];
}

/** A share as a whole percentage from 0 to `most`, which is 99 for a reload that still runs. */
export function wholePercent(share: number, most: number): number {
  return Math.max(0, Math.min(most, Math.floor(share * 100)));
}

export function secondsLeft(seconds: number): string {
  return `${Math.max(0, Math.ceil(seconds))}s`;
}
