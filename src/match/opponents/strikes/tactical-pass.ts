import { buyTacticalMissile, tacticalFireOrQueue, tacticalRangePx } from '../../strikes/tactical-launcher';
import { isFinished } from '../../world/building-states';
import { BDEF, type BuildingType } from '../../world/buildings';
import type { Building, Entity } from '../../world/entity';
import { combatQuery } from '../../world/grids';
import { hooks } from '../../world/hooks';
import { peaceStrikeRefusal } from '../../world/peace';
import type { Point } from '../../world/records/geometry';
import { aiCalmSpend, aiCalmTargetOk } from '../calm/grievances';
import {
  AI_CALM_DEFEND_DOUBLE,
  AI_CALM_ESC_ONE,
  AI_CALM_ESC_TWO,
  AI_CALM_TL_RESERVE,
  AI_CALM_TL_STOCK,
  aiCalmDefendBar,
  aiCalmDefendPick,
} from '../calm/home-fire';
import { aiChatEvent } from '../chat/candidates';
import { isInRuins } from '../defeat';
import { AI_LAUNCHER_TYPES } from '../economy/building-kinds';
import { aiCanTarget, aiKnows } from '../knowledge/sight';
import { canAfford, getAllBuildings } from '../own';
import type { Turn } from '../turn';
import { aiBlastHitsFriends, aiBuildingsInEntityOrder } from './doctrine';
import { type Cover, countCover, isMissilePrey, liveIntruders, stockedShields } from './silo-targets';

/** Seconds between two checks of stock and targets. */
const LOOK_S = 4;
const { missileCost: ROUND_COST = 0, maxAmmo: FULL_RACK = 0, aoeRadius: BLAST = 70 } = BDEF.TACTICAL_LAUNCHER;
/** A launcher's first missiles are bought even from the reserve: without them it would be useless. */
export const FIRST_ROUNDS = 3;
/** Oil that must be left when further missiles are bought, early and late in a match. */
const RESERVE = 800;
const LATE_RESERVE = 1200;

/** What a target is worth: a building by type, any other building, a unit, and for a calm side an enemy launcher. */
// biome-ignore format: a line reads as one rank
const ROUND_VALUE: { readonly [type in BuildingType]?: number } = {
  POWER_PLANT: 9, NUCLEAR_PLANT: 9, OIL_DERRICK: 8, OIL_PLATFORM: 8, RADAR: 7, TACTICAL_LAUNCHER: 7,
  TESLA_COIL: 6, SAM_TOWER: 6, ARTILLERY_TOWER: 6, GUN_TURRET: 5, AA_TURRET: 5,
  BARRACKS: 4, VEHICLE_FACTORY: 4, AIRFIELD: 4,
};
const OTHER_VALUE = 3;
const UNIT_VALUE = 2;
const CALM_LAUNCHER_VALUE = 12;
/** A target under missile defence keeps only this share of its worth. */
const COVERED_SHARE = 0.2;

/** Loads and fires the Tactical Launchers. Runs every turn, but acts only every `LOOK_S` seconds. */
export function strikeWithTacticals(t: Turn): void {
  const { pDef, dt, strikes } = t;
  if (pDef.noMissiles) return;
  strikes.aiTacticalTimer += dt;
  if (strikes.aiTacticalTimer <= LOOK_S) return;
  strikes.aiTacticalTimer = 0;
  const launchers = getAllBuildings(t, 'TACTICAL_LAUNCHER').filter(isFinished);
  if (launchers.length === 0) return;
  restock(t, launchers);
  const ready = launchers.filter(isLoaded);
  if (ready.length === 0) return;
  const shields = stockedShields(aiBuildingsInEntityOrder().filter((b) => aiKnows(t, b)));
  defendHome(t, launchers, ready, shields);
  for (const launcher of ready) strike(t, launcher, shields);
}

function isLoaded({ powered, upgrading, ammo, attackTimer }: Building): boolean {
  return powered && !upgrading && (ammo ?? 0) > 0 && attackTimer <= 0;
}

// ---------------------------------------------------------------- rounds

/**
 * Buys a missile for each launcher that needs more. A calm side with enemies near its base buys them even while it
 * saves oil for other things.
 */
function restock(t: Turn, launchers: readonly Building[]): void {
  const { phase, pDef, calm, saving } = t;
  const isDefending = pDef.calm && calm.calmIntruders.length > 0;
  if (saving.savingForTech && !isDefending) return;
  const reserve = pDef.calm ? AI_CALM_TL_RESERVE : phase === 3 ? LATE_RESERVE : RESERVE;
  const isFrugal = pDef.calm && (calm.calmDesp < AI_CALM_ESC_ONE || saving.savingForTech);
  const stock = isFrugal ? AI_CALM_TL_STOCK : FULL_RACK;
  for (const launcher of launchers) {
    const rounds = (launcher.ammo ?? 0) + launcher.ammoQueue;
    const kept = rounds < FIRST_ROUNDS ? 0 : reserve;
    if (rounds < stock && canAfford(t, ROUND_COST + kept)) buyTacticalMissile([launcher]);
  }
}

// ---------------------------------------------------------------- intruders

/** Fires at intruders at a calm side's home, and takes the launchers used for that out of `ready`. */
function defendHome(t: Turn, launchers: readonly Building[], ready: Building[], shields: readonly Cover[]): void {
  const { side, pDef, calm } = t;
  if (!pDef.calm || calm.calmIntruders.length === 0) return;
  const rounds = launchers.reduce((sum, { ammo }) => sum + (ammo ?? 0), 0);
  const bar = aiCalmDefendBar(calm.calmDesp, rounds, t.oil);
  const open = liveIntruders(t).filter(
    ({ x, y }) => countCover(shields, x, y) === 0 && !peaceStrikeRefusal(side, x, y),
  );
  const pick = aiCalmDefendPick(open, BLAST, bar, calm.calmOwnInBlast);
  if (!pick) return;
  const wanted = roundsFor(calm.calmDesp, pick.v / bar, ready.length);
  let fired = 0;
  for (let i = ready.length - 1; i >= 0 && fired < wanted; i--) {
    if (!reaches(ready[i], pick)) continue;
    const [launcher] = ready.splice(i, 1);
    if (tacticalFireOrQueue([launcher], pick.x, pick.y, pick.id).taker) fired++;
  }
  if (fired === 0) return;
  const means = `(bar ${bar}, rounds ${rounds}, desp ${calm.calmDesp.toFixed(2)})`;
  hooks.aiLog?.(side, `CALM DEFENCE: ${fired} tactical at intruders worth ${Math.round(pick.v)} ${means}`);
  aiChatEvent(side, 'home_strike', { to: pick.side });
}

function roundsFor(desperation: number, bars: number, ready: number): number {
  if (desperation >= AI_CALM_ESC_TWO) return ready;
  return bars >= AI_CALM_DEFEND_DOUBLE ? 2 : 1;
}

function reaches(launcher: Building, { x, y }: Point): boolean {
  return (launcher.x - x) ** 2 + (launcher.y - y) ** 2 <= tacticalRangePx(launcher) ** 2;
}

// ---------------------------------------------------------------- targets abroad

interface Target {
  entity: Entity;
  value: number;
}

function strike(t: Turn, launcher: Building, shields: readonly Cover[]): void {
  const { side, pDef, calm } = t;
  const targets = listTargets(t, launcher, shields).sort((a, b) => b.value - a.value);
  const target = targets.find(({ entity: { x, y } }) => !aiBlastHitsFriends(side, x, y, BLAST))?.entity;
  if (!target || tacticalFireOrQueue([launcher], target.x, target.y, target.id).refusal) return;
  if (pDef.calm) aiCalmSpend(calm.grudge, target.side, 'missile');
  hooks.aiLog?.(side, `TACTICAL MISSILE fired at (${Math.floor(target.x)},${Math.floor(target.y)})`);
}

function listTargets(t: Turn, launcher: Building, shields: readonly Cover[]): Target[] {
  const targets: Target[] = [];
  for (const entity of combatQuery(launcher.x, launcher.y, tacticalRangePx(launcher))) {
    if (!isTarget(t, entity) || !reaches(launcher, entity)) continue;
    const share = countCover(shields, entity.x, entity.y) > 0 ? COVERED_SHARE : 1;
    targets.push({ entity, value: worthOf(t, entity) * share });
  }
  return targets;
}

function isTarget(t: Turn, entity: Entity): boolean {
  const { side, pDef } = t;
  if (isInRuins(entity.side) || !aiCanTarget(t, entity) || peaceStrikeRefusal(side, entity.x, entity.y)) return false;
  if (pDef.calm && !aiCalmTargetOk(t, entity.side, 'missile')) return false;
  return entity.isBuilding ? !entity.constructing : isMissilePrey(entity);
}

function worthOf({ pDef }: Turn, entity: Entity): number {
  if (!entity.isBuilding) return UNIT_VALUE;
  if (pDef.calm && AI_LAUNCHER_TYPES.has(entity.type)) return CALM_LAUNCHER_VALUE;
  return ROUND_VALUE[entity.type] ?? OTHER_VALUE;
}
