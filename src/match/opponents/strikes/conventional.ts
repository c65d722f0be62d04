import { UPGRADE_DATA } from '../../world/buildings';
import type { Building, Entity, Unit } from '../../world/entity';
import { combatQuery } from '../../world/grids';
import { hooks } from '../../world/hooks';
import { type SideKey, TILE } from '../../world/match-setup';
import { peaceStrikeRefusal } from '../../world/peace';
import type { Point } from '../../world/records/geometry';
import { aiCalmSpend, aiCalmTargetOk } from '../calm/grievances';
import { aiCalmDefendBar, aiCalmDefendPick } from '../calm/home-fire';
import { aiChatEvent } from '../chat/candidates';
import type { Turn } from '../turn';
import { aiBlastHitsFriends, aiMissilePriority } from './doctrine';
import { countCover, isPackMember, liveIntruders, mayGuess, orderSilo, type SiloPass } from './silo-targets';

/*
 * Silos without a warhead. On a calm side, they fire at intruders first. Otherwise, each fires at the best building in
 * its reach. If there is none, it fires at the largest group of units, or else blindly at a rival's start position.
 */

/** Added to the rank of a building under missile defence, so that others come first. */
const COVERED_RANK = 6;
/** Units are a target if, within this radius in pixels, there are at least this many of them. */
const PACK_RADIUS = 200;
const LEAST_PACK = 3;
/** Seconds before another missile is fired blindly at the same start position. */
const AI_GUESS_MISSILE_REPEAT_S = 30;

interface Ranked {
  building: Building;
  rank: number;
}

/** A silo with its reach and blast in pixels. */
interface Gun extends Point {
  silo: Building;
  reach: number;
  blast: number;
}

/** Fires every ready silo without a warhead. */
export function fireConventional(pass: SiloPass): void {
  const { t, conventional } = pass;
  if (conventional.length === 0) return;
  const ranking = rankBuildings(pass);
  const bar = aiCalmDefendBar(t.calm.calmDesp, conventional.length + 1, t.oil);
  const aimedAt = new Set<Unit>();
  for (const silo of conventional) {
    const gun = gunOf(silo);
    if (defendHome(t, gun, bar) || strikeBuilding(t, gun, ranking) || strikePack(pass, gun, aimedAt)) continue;
    strikeStart(t, gun);
  }
}

function gunOf(silo: Building): Gun {
  const { range = [], aoeRadius = [] } = UPGRADE_DATA.MISSILE_LAUNCHER ?? {};
  const level = Math.max(0, silo.upgradeLevel - 1);
  return { silo, x: silo.x, y: silo.y, reach: range[level] * TILE, blast: aoeRadius[level] };
}

function reaches(gun: Gun, { x, y }: Point): boolean {
  return (gun.x - x) ** 2 + (gun.y - y) ** 2 <= gun.reach * gun.reach;
}

/** A calm side fires only at sides that have given it a reason. */
function mayStrike(t: Turn, rival: SideKey, { x, y }: Point): boolean {
  const { side, pDef } = t;
  return (!pDef.calm || aiCalmTargetOk(t, rival, 'missile')) && !peaceStrikeRefusal(side, x, y);
}

function spendGrudge({ pDef, calm }: Turn, rival: SideKey): void {
  if (pDef.calm) aiCalmSpend(calm.grudge, rival, 'missile');
}

// ---------------------------------------------------------------- intruders

/** True if the silo is needed at home, even if it refused to fire. */
function defendHome(t: Turn, gun: Gun, bar: number): boolean {
  const { side, pDef, calm } = t;
  if (!pDef.calm || calm.calmIntruders.length === 0) return false;
  const targets = liveIntruders(t).filter((target) => reaches(gun, target));
  const pick = aiCalmDefendPick(targets, gun.blast, bar, calm.calmOwnInBlast);
  if (!pick) return false;
  if (orderSilo(gun.silo, pick.x, pick.y)) {
    const means = `(bar ${bar}, desp ${calm.calmDesp.toFixed(2)})`;
    hooks.aiLog?.(side, `CALM DEFENCE: missile at intruders worth ${Math.round(pick.v)} ${means}`);
    aiChatEvent(side, 'home_strike', { to: pick.side });
  }
  return true;
}

// ---------------------------------------------------------------- buildings

function rankBuildings({ t, buildings, shields }: SiloPass): Ranked[] {
  const { pDef, directive } = t;
  const isCounterBattery = !!(pDef.counterBattery || pDef.calm || directive?.huntLaunchers);
  const ranking: Ranked[] = [];
  for (const building of buildings) {
    if (!mayStrike(t, building.side, building)) continue;
    const isCovered = countCover(shields, building.x, building.y) > 0;
    const rank = aiMissilePriority(building.type, isCounterBattery) + (isCovered ? COVERED_RANK : 0);
    ranking.push({ building, rank });
  }
  return ranking.sort((a, b) => a.rank - b.rank);
}

/** True if there was a target, even if the silo refused to fire. */
function strikeBuilding(t: Turn, gun: Gun, ranking: readonly Ranked[]): boolean {
  for (const { building } of ranking) {
    const { type, side, x, y } = building;
    if (!reaches(gun, building) || aiBlastHitsFriends(t.side, x, y, gun.blast)) continue;
    if (orderSilo(gun.silo, x, y)) {
      spendGrudge(t, side);
      hooks.aiLog?.(t.side, `MISSILE fired at ${type} (${coordinates(building)})`);
    }
    return true;
  }
  return false;
}

function coordinates({ x, y }: Point): string {
  return `${Math.floor(x)},${Math.floor(y)}`;
}

// ---------------------------------------------------------------- packs of units

/**
 * True if there was a target, even if the silo refused to fire. Units at which another silo has just fired don't count:
 * one missile is enough for a group.
 */
function strikePack({ t, units }: SiloPass, gun: Gun, aimedAt: Set<Unit>): boolean {
  let middle: Unit | null = null;
  let most = LEAST_PACK - 1;
  for (const unit of units) {
    if (!reaches(gun, unit) || !mayStrike(t, unit.side, unit)) continue;
    const size = packAround(t, unit, aimedAt).length;
    if (size <= most || aiBlastHitsFriends(t.side, unit.x, unit.y, gun.blast)) continue;
    middle = unit;
    most = size;
  }
  if (!middle) return false;
  if (orderSilo(gun.silo, middle.x, middle.y)) {
    for (const unit of packAround(t, middle, aimedAt)) aimedAt.add(unit);
    spendGrudge(t, middle.side);
    hooks.aiLog?.(t.side, `MISSILE fired at unit cluster (${most} units near ${coordinates(middle)})`);
  }
  return true;
}

function packAround(t: Turn, { x, y }: Unit, aimedAt: ReadonlySet<Entity>): Unit[] {
  const pack: Unit[] = [];
  for (const entity of combatQuery(x, y, PACK_RADIUS)) {
    const isNear = (entity.x - x) ** 2 + (entity.y - y) ** 2 < PACK_RADIUS ** 2;
    if (isNear && isPackMember(t, entity) && !aimedAt.has(entity)) pack.push(entity);
  }
  return pack;
}

// ---------------------------------------------------------------- a rival's start

function strikeStart(t: Turn, gun: Gun): void {
  for (const spawn of t.knowledge.foeSpawns ?? []) {
    const { side, x, y, shotAt } = spawn;
    if (t.now - shotAt < AI_GUESS_MISSILE_REPEAT_S || !mayGuess(t, side) || !mayStrike(t, side, spawn)) continue;
    if (!reaches(gun, spawn) || aiBlastHitsFriends(t.side, x, y, gun.blast)) continue;
    if (!orderSilo(gun.silo, x, y)) return;
    spawn.shotAt = t.now;
    spendGrudge(t, side);
    hooks.aiLog?.(t.side, `MISSILE fired at ${side}'s start (${coordinates(spawn)}, guess)`);
    return;
  }
}
