import { getBuildingIncome } from '../../economy/power';
import { isMissileProofSub } from '../../movement/submarines';
import { BDEF, type BuildingType } from '../../world/buildings';
import { type Building, getById, getLivingBuilding, type Unit } from '../../world/entity';
import { distBetween } from '../../world/geometry';
import { combatQuery } from '../../world/grids';
import { hooks } from '../../world/hooks';
import { type SideKey, TILE } from '../../world/match-setup';
import { clamp01 } from '../../world/numbers';
import { peaceBlockedAt } from '../../world/peace';
import { areAllies } from '../../world/teams';
import { UDEF, type UnitType } from '../../world/units';
import { aiChatEvent } from '../chat/candidates';
import { aiStealthSeen, aiVisSees } from '../knowledge/sight';
import type { Turn } from '../turn';
import { AI_CALM_ESC_ONE, AI_CALM_ESC_TWO, type Valued } from './home-fire';
import { AI_CALM_HOME_TILES, aiCalmAtHome } from './home-ground';
import type { CalmAssault } from './memory';

/*
 * A calm opponent still defends itself. While its base is being destroyed, it fires missiles without any grievance, and
 * the more it has lost, the sooner it does. This file measures how hard the base is attacked.
 */

/** Measures how hard a calm opponent's home is attacked, and decides how far it escalates. Runs every 2 s. */
export function assessPressure(t: Turn): void {
  const { buildings, calm } = t;
  const own = takeStock(buildings);
  calm.calmIncome = own.income;
  countCoreLosses(t, own.core);
  calm.calmTurretPeak = Math.max(own.turrets, PEAK_KEPT * calm.calmTurretPeak);

  const anchor = aiCalmHomeAnchor(getLivingBuilding(t.cmdCenter), buildings);
  const scan: Scan = { ownPower: own.power, enemyNear: 0, hosts: new Map() };
  calm.calmIntruders = [];
  calm.calmOwnInBlast = own.inBlast;
  if (anchor.at) scanHome(t, anchor.at, scan);
  for (const [side, { v, n }] of scan.hosts) noteAssault(t, side, v, n);
  for (const [side, assault] of calm.calmAssault) judgeAssault(t, side, assault, scan.hosts.get(side)?.v ?? 0);

  const state: HomeState = {
    enemyNear: scan.enemyNear,
    ownPower: scan.ownPower,
    ccHp: anchor.hp,
    coreLost: calm.calmCoreLost.length,
    defLeft: calm.calmTurretPeak > 0 ? own.turrets / calm.calmTurretPeak : 1,
  };
  calm.calmDesp = aiCalmDesperation(state);
  const turrets = `${own.turrets}/${Math.round(calm.calmTurretPeak)}`;
  escalate(t, strongestHost(scan.hosts), () => describe(state, turrets));
}

// ---------------------------------------------------------------- its own side

/** The essential buildings of a base. */
const AI_CALM_CORE: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'COMMAND_CENTER',
  'POWER_PLANT',
  'NUCLEAR_PLANT',
  'VEHICLE_FACTORY',
  'BARRACKS',
  'AIRFIELD',
  'NAVAL_DOCK',
  'EXPERIMENTAL_FACTORY',
  'TECH_CENTER',
  'RADAR',
  'MISSILE_LAUNCHER',
  'MISSILE_SHIELD',
]);
const AI_CALM_TURRETS: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'GUN_TURRET',
  'AA_TURRET',
  'TESLA_COIL',
  'BUNKER',
  'SAM_TOWER',
  'ARTILLERY_TOWER',
]);

/** The remembered peak number of turrets fades: each assessment multiplies it by this. */
const PEAK_KEPT = 0.995;
/** A lost core building counts for this many seconds. */
const CORE_LOSS_S = 240;
/** A blast does only half its damage to its own side, so the side's own units in it count for half their price. */
const BLAST_SHARE = 0.5;

interface Stock {
  income: number;
  core: number;
  turrets: number;
  power: number;
  inBlast: Valued[];
}

function takeStock(buildings: readonly Building[]): Stock {
  const stock: Stock = { income: 0, core: 0, turrets: 0, power: 0, inBlast: [] };
  for (const building of buildings) {
    const { type, dead, constructing, x, y } = building;
    if (dead) continue;
    const value = BDEF[type].cost / 2;
    if (!constructing) stock.income += getBuildingIncome(building);
    if (AI_CALM_CORE.has(type)) stock.core++;
    if (AI_CALM_TURRETS.has(type) && !constructing) {
      stock.turrets++;
      stock.power += value;
    }
    if (type !== 'WALL') stock.inBlast.push({ x, y, v: value });
  }
  return stock;
}

function countCoreLosses({ now, calm }: Turn, core: number): void {
  for (let lost = (calm.calmCoreLast ?? core) - core; lost > 0; lost--) calm.calmCoreLost.push(now);
  calm.calmCoreLast = core;
  calm.calmCoreLost = calm.calmCoreLost.filter((at) => now - at < CORE_LOSS_S);
}

/** More than the hit points of any building, so that core buildings rank above all others. */
const CORE_RANK = 10_000_000;

/**
 * The building that marks home, and the health of the Command Center, 0 to 1. Without a Command Center the health
 * counts as 1, or the side would stay desperate forever.
 */
function aiCalmHomeAnchor(cc: Building | null, buildings: readonly Building[]): { at: Building | null; hp: number } {
  if (cc) return { at: cc, hp: cc.maxHp > 0 ? cc.hp / cc.maxHp : 1 };
  let at: Building | null = null;
  let best = Number.NEGATIVE_INFINITY;
  for (const building of buildings) {
    const rank = (AI_CALM_CORE.has(building.type) ? CORE_RANK : 0) + building.maxHp;
    if (building.dead || building.type === 'WALL' || rank <= best) continue;
    at = building;
    best = rank;
  }
  return { at, hp: 1 };
}

// ---------------------------------------------------------------- who is at the door

/** Only units within this distance of home are assessed, in pixels. */
const AI_CALM_ASSESS_PX = 40 * TILE;
/** A ship within this distance counts as near home, and so does any unit whose goal is within `CLOSING_PX` of home. */
const AI_CALM_DEFEND_PX = 20 * TILE;
const AI_CALM_APPROACH_TILES = 12;
const CLOSING_PX = (AI_CALM_HOME_TILES + AI_CALM_APPROACH_TILES) * TILE;
/** The list of intruders is limited, because the search for the best blast compares each of them with every other. */
const MOST_INTRUDERS = 60;

/** One enemy's units near the base: their value in oil and their number. */
interface Host {
  v: number;
  n: number;
}

interface Scan {
  ownPower: number;
  enemyNear: number;
  hosts: Map<SideKey, Host>;
}

function scanHome(t: Turn, home: Building, scan: Scan): void {
  const { side, calm } = t;
  for (const entity of combatQuery(home.x, home.y, AI_CALM_ASSESS_PX)) {
    if (entity.dead || entity.isBuilding || distBetween(entity, home) > AI_CALM_ASSESS_PX) continue;
    const { type, x, y } = entity;
    const { cost, attack } = UDEF[type];
    if (entity.side === side && attack > 0) {
      scan.ownPower += cost;
      calm.calmOwnInBlast.push({ x, y, v: cost * BLAST_SHARE });
    }
    if (areAllies(side, entity.side) || !isThreat(t, entity, home)) continue;
    scan.enemyNear += cost;
    const host = scan.hosts.get(entity.side) ?? { v: 0, n: 0 };
    host.v += cost;
    host.n++;
    scan.hosts.set(entity.side, host);
    if (entity.moveType === 'air' || isMissileProofSub(entity) || calm.calmIntruders.length >= MOST_INTRUDERS) continue;
    calm.calmIntruders.push({ id: entity.id, side: entity.side, x, y, v: aiCalmStrikeValue(type) });
  }
}

function isThreat(t: Turn, unit: Unit, home: Building): boolean {
  const { side, knowledge } = t;
  const { x, y } = unit;
  if (peaceBlockedAt(side, x, y)) return false;
  const target = getById(unit.targetId);
  const isOnUs = target !== null && !target.dead && target.side === side;
  if (!isOnUs && !isNearHome(t, unit, home)) return false;
  // A unit that fires at this side is known even if nothing sees it.
  if (!(isOnUs && unit.state === 'attacking') && !aiVisSees(knowledge.vision, x, y)) return false;
  return aiStealthSeen(side, unit);
}

function isNearHome({ buildings }: Turn, unit: Unit, home: Building): boolean {
  if (aiCalmAtHome(unit.x, unit.y, buildings, null)) return true;
  if (unit.moveType === 'sea' && distBetween(unit, home) <= AI_CALM_DEFEND_PX) return true;
  const {
    order: { pathGoalX: tx, pathGoalY: ty },
    state,
  } = unit;
  if (tx === null || ty === null || (state !== 'moving' && state !== 'attacking')) return false;
  return distBetween({ x: (tx + 0.5) * TILE, y: (ty + 0.5) * TILE }, home) <= CLOSING_PX;
}

const AI_CALM_HIGH_VALUE: ReadonlySet<UnitType | BuildingType> = new Set<UnitType | BuildingType>([
  'TACTICAL_LAUNCHER',
  'SCUD',
  'HIMARS',
  'ARTILLERY',
  'MORTAR',
  'SPIDER_ARTILLERY',
  'ANTIAIR',
  'HEAVY_TANK',
  'MEGA_TANK',
  'TESLA_TANK',
  'ENGINEER',
]);
const HIGH_VALUE = 1.6;
const SHIP_VALUE = 1.4;

/** The value, in oil, of hitting an intruder of that type with a missile. */
function aiCalmStrikeValue(type: UnitType): number {
  const { cost, moveType } = UDEF[type];
  if (AI_CALM_HIGH_VALUE.has(type)) return cost * HIGH_VALUE;
  return moveType === 'sea' ? cost * SHIP_VALUE : cost;
}

function strongestHost(hosts: ReadonlyMap<SideKey, Host>): SideKey | null {
  let strongest: SideKey | null = null;
  let most = 0;
  for (const [side, { v }] of hosts) {
    if (v <= most) continue;
    strongest = side;
    most = v;
  }
  return strongest;
}

// ---------------------------------------------------------------- assaults to avenge

/** What makes an assault: the value of its units in oil, or their number. */
const AI_CALM_REVENGE_VALUE = 5000;
const AI_CALM_REVENGE_UNITS = 12;
/**
 * An assault has been driven off when less than this share of its value is left near the base. It is answered after
 * this many quiet seconds, but forgotten after this many.
 */
const DRIVEN_OFF = 0.2;
const AI_CALM_REVENGE_QUIET_S = 10;
const AI_CALM_REVENGE_MEMORY_S = 150;

function noteAssault({ now, calm }: Turn, side: SideKey, v: number, n: number): void {
  const assault = aiCalmAssaultNote(calm.calmAssault.get(side) ?? null, v, n, now);
  if (assault) calm.calmAssault.set(side, assault);
}

/** Updates `rec`, the record of a side's assault, with the value and the number of its units near the base now. */
function aiCalmAssaultNote(rec: CalmAssault | null, v: number, n: number, now: number): CalmAssault | null {
  if (v < AI_CALM_REVENGE_VALUE && n < AI_CALM_REVENGE_UNITS) return rec;
  const most = Math.max(n, rec?.n ?? 0);
  if (!rec || v > rec.v) return { v, n: most, at: now };
  rec.n = most;
  rec.at = now;
  return rec;
}

function judgeAssault({ side, now, calm }: Turn, rival: SideKey, assault: CalmAssault, vNow: number): void {
  if (aiCalmRevengeDue(assault, vNow, now)) {
    calm.calmAssault.delete(rival);
    if (calm.calmRevenge) return;
    const { v, n } = assault;
    calm.calmRevenge = { side: rival, size: n, v };
    hooks.aiLog?.(side, `CALM REVENGE due at ${rival} (their assault: ${n} units, ${Math.round(v)} oil)`);
  } else if (now - assault.at > AI_CALM_REVENGE_MEMORY_S) {
    calm.calmAssault.delete(rival);
  }
}

/** Whether an assault was driven off long enough ago to be answered; `vNow` is the value still near the base. */
function aiCalmRevengeDue(rec: Readonly<CalmAssault> | null, vNow: number, now: number): boolean {
  if (!rec || vNow >= rec.v * DRIVEN_OFF) return false;
  const quiet = now - rec.at;
  return quiet >= AI_CALM_REVENGE_QUIET_S && quiet <= AI_CALM_REVENGE_MEMORY_S;
}

// ---------------------------------------------------------------- desperation

interface HomeState {
  /** The value in oil of the enemies near home, and of the side's own forces there. */
  enemyNear: number;
  ownPower: number;
  /** The health of the side's Command Center, 0 to 1. */
  ccHp?: number;
  /** Core buildings lost lately. */
  coreLost: number;
  /** The share of the side's turrets that is left. */
  defLeft?: number;
}

/** How desperate the state of its home makes a side, 0 to 1. */
export function aiCalmDesperation({ enemyNear, ownPower, ccHp = 1, coreLost, defLeft = 1 }: HomeState): number {
  const odds = enemyNear > 0 ? enemyNear / Math.max(1, ownPower) : 0;
  return clamp01(
    0.45 * clamp01((odds - 0.6) / 1.4) +
      0.12 * Math.min(3, coreLost) +
      0.15 * clamp01((0.7 - defLeft) / 0.7) +
      0.35 * clamp01((0.75 - ccHp) / 0.5),
  );
}

function describe({ enemyNear, ownPower, ccHp = 1, coreLost }: HomeState, turrets: string): string {
  const odds = `hostile ${Math.round(enemyNear)} vs own ${Math.round(ownPower)}`;
  return `${odds}, cc ${Math.round(100 * ccHp)}%, core lost ${coreLost}, turrets ${turrets}`;
}

// ---------------------------------------------------------------- escalation

/** Seconds for which an escalation lasts without new pressure. */
const AI_CALM_ESC_HOLD_S = 30;

/** How far a side escalates at this desperation: 0 is not at all, 1 is to missiles, 2 is to warheads. */
function aiCalmEscalation(desp: number): 0 | 1 | 2 {
  if (desp >= AI_CALM_ESC_TWO) return 2;
  return desp >= AI_CALM_ESC_ONE ? 1 : 0;
}

/** Escalates at once, against the side that presses hardest, and eases only after a while without pressure. */
function escalate({ side, now, calm }: Turn, presser: SideKey | null, describeHome: () => string): void {
  const before = calm.calmEsc && calm.calmEsc.until > now ? calm.calmEsc : null;
  const desp = calm.calmDesp.toFixed(2);
  const wanted = aiCalmEscalation(calm.calmDesp);
  if (!presser || wanted === 0) {
    if (calm.calmEsc && !before) {
      calm.calmEsc = null;
      hooks.aiLog?.(side, `CALM PRESSURE eased (desp=${desp})`);
    }
    return;
  }
  const isSame = before?.side === presser;
  const level = isSame && before.level > wanted ? before.level : wanted;
  calm.calmEsc = { level, side: presser, until: now + AI_CALM_ESC_HOLD_S };
  if (isSame && level === before.level) return;
  hooks.aiLog?.(side, `CALM PRESSURE level ${level} at ${presser} desp=${desp} (${describeHome()})`);
  aiChatEvent(side, level === 2 ? 'escalate_2' : 'escalate_1', { to: presser });
}
