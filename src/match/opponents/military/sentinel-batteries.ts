import { setDeployed } from '../../movement/deploying';
import { landBodyAt, landBodyUnder } from '../../movement/path/terrain-bodies';
import { issueMove } from '../../orders/moves';
import { BDEF, type BuildingType } from '../../world/buildings';
import type { Building, Entity, Unit } from '../../world/entity';
import { combatQuery } from '../../world/grids';
import { hooks } from '../../world/hooks';
import { type SideKey, TILE } from '../../world/match-setup';
import { random } from '../../world/random';
import type { Point } from '../../world/records/geometry';
import { areAllies } from '../../world/teams';
import { isWalkable } from '../../world/tiles';
import { aiCappedWeight, type CapCount } from '../economy/cap-counts';
import { notesOn } from '../notes';
import { inTiles } from '../places';
import type { Turn } from '../turn';
import { aiIsLandBattery } from './unit-roles';

/*
 * A land missile battery protects the base. It drives to the spot from which it covers the most valuable buildings,
 * near another battery to link with. It stays deployed there until nothing is left to cover, or until it is under fire
 * and nothing nearby defends it. Spots, anchors and the distances named below are in tiles.
 */

/** A building that batteries should cover: its middle, and how much it is worth (`v`). */
type CoreBuilding = Point & { v: number };

/** A battery covers buildings up to this far away. */
const AI_SENTINEL_COVER = 14;
/** A battery this close to the middle of its spot's tile has arrived. */
const AI_SENTINEL_ARRIVE = 2;
/** After this many orders toward one spot, a battery deploys where it stands. */
const AI_SENTINEL_TRIES = 3;
/** A battery that has hardly moved at this many checks in a row deploys where it stands. */
const AI_SENTINEL_STALL = 2;
/** A battery that leaves a spot under fire goes at least this far. */
const AI_SENTINEL_FLEE = 8;

/** What one run of `commandBatteries` works with. */
interface BatteryPass {
  t: Turn;
  core: readonly CoreBuilding[];
  /** Where each battery stands or is going, if that is decided. */
  anchors: Map<Unit, Readonly<Point>>;
}

/** Moves and deploys the land missile batteries. Runs every 3 s. */
export function commandBatteries(t: Turn): void {
  const batteries = t.units.filter((unit) => !unit.dead && aiIsLandBattery(unit));
  if (batteries.length === 0) return;
  const pass: BatteryPass = { t, core: aiSentinelCore(t.buildings), anchors: new Map() };
  for (const battery of batteries) {
    const anchor = isSetUp(battery) ? inTiles(battery) : notesOn(battery).aiSentinelSpot;
    if (anchor) pass.anchors.set(battery, anchor);
  }
  for (const battery of batteries) {
    const wasHit = battery.hp < notesOn(battery).aiSentinelHp;
    notesOn(battery).aiSentinelHp = battery.hp;
    // A battery that is packing up already has its order.
    if (battery.deployPhase === 'retracting') continue;
    if (isSetUp(battery)) reviewStand(pass, battery, wasHit);
    else bringIntoPlace(pass, battery);
  }
}

function isSetUp(battery: Unit): boolean {
  return battery.deployed || battery.deployPhase === 'deploying';
}

// ---------------------------------------------------------------- one that stands

function reviewStand(pass: BatteryPass, battery: Unit, wasHit: boolean): void {
  const { core, t } = pass;
  const place = inTiles(battery);
  // A battery that never covered anything doesn't count as bare: it found no better place when it deployed, and
  // wouldn't now.
  const isBare =
    core.length > 0 && notesOn(battery).aiSentinelCovers > 0 && aiSentinelGuardAt(core, place.x, place.y) === 0;
  if (!isBare && !(wasHit && isExposed(t, battery))) return;
  const spot = findSpot(pass, battery, isBare ? null : { ...place, r: AI_SENTINEL_FLEE });
  if (!spot) return;
  notesOn(battery).aiSentinelTries = 0;
  sendTo(pass, battery, spot);
}

/** Attackers and defenders are counted up to this far from a battery. */
const AI_SENTINEL_EXPOSED = 10;

function isExposed({ side, buildings }: Turn, battery: Unit): boolean {
  const near = combatQuery(battery.x, battery.y, AI_SENTINEL_EXPOSED * TILE);
  return aiBatteryExposed(battery, side, near, buildings);
}

/** Whether attackers on land or at sea threaten a battery that nothing nearby defends. Air attacks don't count. */
function aiBatteryExposed(u: Unit, side: SideKey, units: readonly Entity[], buildings: readonly Building[]): boolean {
  let isThreatened = false;
  for (const unit of units) {
    if (unit === u || unit.dead || unit.isBuilding || !(unit.def.attack > 0)) continue;
    if (!isWithin(unit, u, AI_SENTINEL_EXPOSED * TILE)) continue;
    if (!areAllies(side, unit.side)) isThreatened ||= unit.moveType !== 'air';
    else if (!aiIsLandBattery(unit)) return false;
  }
  return isThreatened && !buildings.some((building) => isGuarding(building, u));
}

function isGuarding(building: Building, battery: Unit): boolean {
  if (building.dead || building.constructing || BDEF[building.type].attackType === 'none') return false;
  return isWithin(building, battery, AI_SENTINEL_EXPOSED * TILE);
}

// ---------------------------------------------------------------- one on its way

function bringIntoPlace(pass: BatteryPass, battery: Unit): void {
  if (battery.state === 'moving' && noteProgress(battery)) return;
  let spot = notesOn(battery).aiSentinelSpot;
  if (!spot || !isStillGood(pass, battery, spot)) {
    spot = findSpot(pass, battery, null);
    notesOn(battery).aiSentinelTries = 0;
  }
  if (!spot || isAt(battery, spot) || notesOn(battery).aiSentinelTries >= AI_SENTINEL_TRIES) {
    deployHere(pass, battery);
    return;
  }
  notesOn(battery).aiSentinelTries++;
  sendTo(pass, battery, spot);
}

/** Whether a moving battery may go on. One that is stuck gets no more tries, so that it deploys where it is. */
function noteProgress(battery: Unit): boolean {
  const last = notesOn(battery).aiSentinelLastPos;
  notesOn(battery).aiSentinelLastPos = { x: battery.x, y: battery.y };
  if (!last || !isWithin(battery, last, TILE, true)) {
    notesOn(battery).aiSentinelStall = 0;
    return true;
  }
  if (++notesOn(battery).aiSentinelStall < AI_SENTINEL_STALL) return true;
  notesOn(battery).aiSentinelStall = 0;
  notesOn(battery).aiSentinelTries = AI_SENTINEL_TRIES;
  return false;
}

/** Whether the spot is still free, and no other battery has come too near to it. */
function isStillGood({ anchors }: BatteryPass, battery: Unit, spot: Point): boolean {
  if (!isWalkable(spot.x, spot.y, 'land')) return false;
  for (const [other, anchor] of anchors) {
    if (other !== battery && isWithin(anchor, spot, AI_SENTINEL_SPACING, true)) return false;
  }
  return true;
}

function isAt(battery: Unit, spot: Point): boolean {
  return isWithin(inTiles(battery), { x: spot.x + 0.5, y: spot.y + 0.5 }, AI_SENTINEL_ARRIVE);
}

function deployHere({ t, core, anchors }: BatteryPass, battery: Unit): void {
  if (!setDeployed(battery, true)) return;
  const place = inTiles(battery);
  const spot = { x: Math.floor(place.x), y: Math.floor(place.y) };
  notesOn(battery).aiSentinelSpot = spot;
  notesOn(battery).aiSentinelCovers = aiSentinelGuardAt(core, place.x, place.y);
  anchors.set(battery, place);
  hooks.aiLog?.(t.side, `SENTINEL deploying at (${spot.x},${spot.y}) covering ${notesOn(battery).aiSentinelCovers}`);
}

/** A deployed battery packs up by itself before it drives off. */
function sendTo({ anchors }: BatteryPass, battery: Unit, spot: Point): void {
  notesOn(battery).aiSentinelSpot = spot;
  notesOn(battery).aiSentinelLastPos = null;
  anchors.set(battery, spot);
  issueMove(battery, (spot.x + 0.5) * TILE, (spot.y + 0.5) * TILE, true);
}

// ---------------------------------------------------------------- where to

/** Two batteries nearer to each other than this would cover the same ground. */
const AI_SENTINEL_SPACING = 6;
/** Two batteries up to this far apart are sure to link. */
const AI_SENTINEL_LINK = 9;
/** Spots are tried on rings with these radii around each building, and this many on each ring. */
const AI_SENTINEL_RINGS = [3, 6] as const;
const SPOTS_PER_RING = 8;
/** More rows than any map has, so that each tile gets a key of its own. */
const ROWS = 4096;

function findSpot({ core, anchors }: BatteryPass, battery: Unit, avoid: (Point & { r: number }) | null): Point | null {
  const others: Readonly<Point>[] = [];
  for (const [other, anchor] of anchors) if (other !== battery) others.push(anchor);
  // A spot across water is no use: the battery can't get there.
  const home = landBodyUnder(battery);
  const isReachable = (x: number, y: number) => isWalkable(x, y, 'land') && (!home || landBodyAt(x, y) === home);
  return aiSentinelSpot(core, others, random(), isReachable, avoid);
}

/**
 * The tile from which the next battery covers the most. Buildings that no other battery covers count three times, so
 * that a second battery goes where the first doesn't reach. `jitter` in [0, 1) turns the rings.
 */
export function aiSentinelSpot(
  core: readonly CoreBuilding[],
  others: readonly Readonly<Point>[],
  jitter: number,
  walkable: ((x: number, y: number) => boolean) | null,
  avoid: (Point & { r: number }) | null,
): Point | null {
  const centre = centreOfValue(core);
  const fresh = core.filter((building) => !others.some((other) => isWithin(other, building, AI_SENTINEL_COVER)));
  let best: Point | null = null;
  let bestScore = 0;
  let bestDSq = Number.POSITIVE_INFINITY;
  for (const spot of spotsAround(core, jitter)) {
    if (walkable && !walkable(spot.x, spot.y)) continue;
    if ((avoid && isWithin(spot, avoid, avoid.r, true)) || !isBesidePartner(spot, others)) continue;
    const score = 2 * aiSentinelGuardAt(fresh, spot.x, spot.y) + aiSentinelGuardAt(core, spot.x, spot.y);
    const dSq = (spot.x - centre.x) ** 2 + (spot.y - centre.y) ** 2;
    if (score === 0 || score < bestScore || (score === bestScore && dSq >= bestDSq)) continue;
    best = spot;
    bestScore = score;
    bestDSq = dSq;
  }
  return best;
}

function centreOfValue(core: readonly CoreBuilding[]): Point {
  let x = 0;
  let y = 0;
  let sum = 0;
  for (const building of core) {
    x += building.x * building.v;
    y += building.y * building.v;
    sum += building.v;
  }
  return { x: x / sum, y: y / sum };
}

/** The tiles on the rings around the buildings, each once. */
function spotsAround(core: readonly CoreBuilding[], jitter: number): Iterable<Point> {
  const spots = new Map<number, Point>();
  for (const building of core) {
    for (const radius of AI_SENTINEL_RINGS) {
      for (let k = 0; k < SPOTS_PER_RING; k++) {
        const angle = ((k + jitter) / SPOTS_PER_RING) * 2 * Math.PI;
        const x = Math.round(building.x + Math.cos(angle) * radius);
        const y = Math.round(building.y + Math.sin(angle) * radius);
        const key = x * ROWS + y;
        if (!spots.has(key)) spots.set(key, { x, y });
      }
    }
  }
  return spots.values();
}

function isBesidePartner(spot: Point, others: readonly Readonly<Point>[]): boolean {
  if (others.length === 0) return true;
  if (others.some((other) => isWithin(other, spot, AI_SENTINEL_SPACING, true))) return false;
  return others.some((other) => isWithin(other, spot, AI_SENTINEL_LINK));
}

/** Whether two points lie at most `r` apart; with `isOpen`, nearer than `r`. */
function isWithin(a: Readonly<Point>, b: Readonly<Point>, r: number, isOpen = false): boolean {
  const dSq = (a.x - b.x) ** 2 + (a.y - b.y) ** 2;
  return isOpen ? dSq < r * r : dSq <= r * r;
}

// ---------------------------------------------------------------- what is worth covering

/** How much it is worth to cover a building of each type. Other types need no battery. */
// biome-ignore format: a line reads as one rank
const AI_SENTINEL_GUARD: { readonly [type in BuildingType]?: number } = {
  COMMAND_CENTER: 5,
  POWER_PLANT: 4, NUCLEAR_PLANT: 4, EXPERIMENTAL_FACTORY: 4,
  VEHICLE_FACTORY: 3, AIRFIELD: 3, TECH_CENTER: 3, MISSILE_LAUNCHER: 3, TACTICAL_LAUNCHER: 3, SHADOW_LAUNCHER: 3,
  BARRACKS: 2, NAVAL_DOCK: 2,
  RADAR: 1, MISSILE_SHIELD: 1,
};

/** The finished buildings that batteries should cover, with their middles in tiles and what they are worth. */
export function aiSentinelCore(buildings: readonly Building[]): CoreBuilding[] {
  const core: CoreBuilding[] = [];
  for (const { type, dead, constructing, x, y } of buildings) {
    const v = AI_SENTINEL_GUARD[type];
    if (v !== undefined && !dead && !constructing) core.push({ x: x / TILE, y: y / TILE, v });
  }
  return core;
}

/** The total worth of the buildings that a battery at (x, y) covers. */
function aiSentinelGuardAt(core: readonly CoreBuilding[], x: number, y: number): number {
  let value = 0;
  for (const building of core) {
    if ((building.x - x) ** 2 + (building.y - y) ** 2 <= AI_SENTINEL_COVER * AI_SENTINEL_COVER) value += building.v;
  }
  return value;
}

// ---------------------------------------------------------------- how many

/** Under a missile threat, no battery is wanted before this match second. Without a threat, none before this one. */
const AI_SENTINEL_EARLIEST = 240;
const AI_SENTINEL_CALM_EARLIEST = 600;
/** A base gets batteries only with at least this many armed units and this many core buildings. */
const AI_SENTINEL_MIN_ARMY = 8;
const AI_SENTINEL_MIN_CORE = 4;
/** Under threat: the core buildings needed for a third battery and for a fourth, and the armed units for a fourth. */
const AI_SENTINEL_CORE_THREE = 10;
const AI_SENTINEL_CORE_FOUR = 16;
const AI_SENTINEL_ARMY_FOUR = 25;
/** The weight of a battery when a vehicle factory chooses a unit, normally and when a battery is urgent. */
const AI_SENTINEL_WEIGHT = 3;
const AI_SENTINEL_THREAT_WEIGHT = 20;
/** A side with at least this weight for batteries saves oil for one while a threat lasts, or to complete a pair. */
const BANKING_TASTE = 1;
/** A side with at least this weight for batteries always saves oil for one. */
const EAGER_TASTE = 2;

/** How many batteries a base may have, given its core buildings and its armed units that are not at sea. */
export function aiSentinelCap(core: number, army: number, threat: boolean, now: number): number {
  if (now < AI_SENTINEL_EARLIEST || army < AI_SENTINEL_MIN_ARMY || core < AI_SENTINEL_MIN_CORE) return 0;
  if (!threat) return now >= AI_SENTINEL_CALM_EARLIEST ? 2 : 0;
  if (core >= AI_SENTINEL_CORE_FOUR && army >= AI_SENTINEL_ARMY_FOUR) return 4;
  return core >= AI_SENTINEL_CORE_THREE ? 3 : 2;
}

/**
 * The weight of a battery when a vehicle factory chooses a unit. It is high under threat, or while one battery has no
 * partner to link with.
 */
export function aiSentinelWeight(cap: number, have: number | CapCount, threat: boolean): number {
  const owned = typeof have === 'number' ? have : have.have();
  const isUrgent = threat || owned % 2 === 1;
  return aiCappedWeight(owned, cap, isUrgent, AI_SENTINEL_WEIGHT, AI_SENTINEL_THREAT_WEIGHT);
}

/** Whether other purchases must leave enough oil for a battery; `mult` is the side's weight for batteries. */
export function aiSentinelSave(mult: number, have: number, cap: number, threat: boolean, island: boolean): boolean {
  if (island || mult < BANKING_TASTE || have >= cap) return false;
  return mult >= EAGER_TASTE || threat || have % 2 === 1;
}
