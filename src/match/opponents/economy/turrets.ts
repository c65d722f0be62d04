import { BDEF, type BuildingType, UPGRADE_DATA } from '../../world/buildings';
import type { Building } from '../../world/entity';
import { NEVER } from '../../world/entity-fields';
import { turnBetween } from '../../world/geometry';
import { hooks } from '../../world/hooks';
import { T_WATER, TILE } from '../../world/match-setup';
import { getOil } from '../../world/oil';
import { random } from '../../world/random';
import type { Point, Tile } from '../../world/records/geometry';
import { frame, ground, match } from '../../world/state';
import { areAllies } from '../../world/teams';
import { aiCanTarget } from '../knowledge/sight';
import { canAfford, getAllBuildings, spend } from '../own';
import { inTiles } from '../places';
import { aiShieldSpot } from '../strikes/doctrine';
import { aiLauncherOutOfReachFull, aiLauncherSpot } from '../strikes/siting';
import type { Phase, Turn } from '../turn';
import { baseTile } from './base-tile';
import { AI_LAUNCHER_TYPES } from './building-kinds';
import { aiQueuedAt, aiQueuePlacement } from './placement-queue';
import { AI_NO_ROOM_S, aiTurretRoom, findBuildSpot } from './site-search';
import { shellSpot } from './turrets/shell';

/** How many points are tried for one defence: in all, in places that suit its type, and on an island's coast. */
const TRIES = 30;
const SPECIAL_TRIES = 10;
const COAST_TRIES = 15;

/**
 * Distance between defences and the middle of the base in each phase, in tiles. Artillery stays nearer to the middle.
 */
const RING: Readonly<Record<Phase, readonly [inner: number, outer: number]>> = { 1: [4, 10], 2: [5, 14], 3: [6, 18] };
const ARTILLERY_RING: typeof RING = { 1: [3, 7], 2: [3, 11], 3: [3, 15] };
/** As the base grows, ground defences are built farther out, up to about this many tiles from its middle. */
const AI_TURRET_FRONTIER_MAX = 46;
/** A building within this angle to either side of a direction lies in that direction. */
const FRONT_ANGLE = 0.5;

const CHOKE_SHARE = 0.35;
const SECONDARY_SHARE = 0.4;
const FRONT_SHARE = 0.66;

/** The reach that is assumed when a launcher is placed, in tiles: that of its second level, less a margin. */
const AI_LAUNCHER_REACH = (UPGRADE_DATA.MISSILE_LAUNCHER?.range?.[1] ?? 0) - 8;
/** Land within this many tiles of water is coast. */
const COAST = 3;

const AIR_DEFENCES: ReadonlySet<BuildingType> = new Set<BuildingType>(['AA_TURRET', 'SAM_TOWER']);
const NOT_IN_SHELL: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'AA_TURRET',
  'SAM_TOWER',
  'ARTILLERY_TOWER',
  'MISSILE_SHIELD',
  'MISSILE_LAUNCHER',
]);
/**
 * Types that don't count when the edge of the base is measured: otherwise each defence would push the next one farther
 * out.
 */
const OFF_FRONT: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'OIL_DERRICK',
  'OIL_PLATFORM',
  'NAVAL_DOCK',
  'WALL',
  'GUN_TURRET',
  'AA_TURRET',
  'TESLA_COIL',
  'SAM_TOWER',
  'ARTILLERY_TOWER',
  'BUNKER',
  'MISSILE_SHIELD',
  ...AI_LAUNCHER_TYPES,
]);

/** One order for a defence. */
interface TurretOrder {
  t: Turn;
  type: BuildingType;
  base: Tile;
  inner: number;
  outer: number;
}

/** Where to look for a building site, in tiles, and the reason for this place. */
interface Aim extends Point {
  how: 'reach' | 'coast' | 'shell' | 'power' | 'choke' | 'arc' | 'air360';
}

/** Pays for a defence where the base needs it next. */
export function buildTurret(t: Turn, type: BuildingType): boolean {
  const { side, baseX, baseY, economy, now } = t;
  const { cost, w, h } = BDEF[type];
  const roomKey = `${w}x${h}`;
  const isRoomless = now - (economy.noRoomAt.get(roomKey) ?? NEVER) < AI_NO_ROOM_S;
  if (!canAfford(t, cost) || isRoomless) return false;

  const [inner, outer] = (type === 'ARTILLERY_TOWER' ? ARTILLERY_RING : RING)[t.phase];
  const order: TurretOrder = { t, type, base: baseTile(t, baseX, baseY + 1), inner, outer };
  const inReach = type === 'MISSILE_LAUNCHER' ? aimInReach(order) : null;
  // A side that already has a launcher builds another one only if that one can reach an enemy.
  if (type === 'MISSILE_LAUNCHER' && !inReach && aiLauncherOutOfReachFull(frame.frameBuildings, side)) return false;

  if (aiTurretRoom(t, w, h)) {
    for (let i = 0; i < TRIES; i++) {
      if (inReach && i < SPECIAL_TRIES && placeAt(order, inReach)) return true;
      const aim = chooseAim(order, i);
      if (aim && placeAt(order, aim)) return true;
    }
  }
  economy.noRoomAt.set(roomKey, now);
  return false;
}

function placeAt({ t, type }: TurretOrder, aim: Aim): boolean {
  const { cost, w, h } = BDEF[type];
  const spot = findBuildSpot(t, w, h, aim.x, aim.y);
  if (!spot) return false;
  spend(t, cost);
  aiQueuePlacement(t, type, spot.tx, spot.ty, () => logTurret(t, type, spot, aim.how));
  return true;
}

/** Logs the place of a defence as seen from the Command Center, to show whether it guards the front. */
function logTurret(t: Turn, type: BuildingType, { tx, ty }: Tile, how: Aim['how']): void {
  if (!hooks.aiLog) return;
  const base = baseTile(t, t.baseX, t.baseY + 1);
  const dx = tx - base.tx;
  const dy = ty - base.ty;
  const place = `r=${Math.round(Math.hypot(dx, dy))} bearing=${Math.round((Math.atan2(dy, dx) * 180) / Math.PI)}`;
  const bank = Math.floor(getOil(t.side));
  hooks.aiLog(t.side, `BUILD ${type} at (${tx},${ty}) cost=${BDEF[type].cost} oil=${bank} [${how} ${place}]`);
}

// ---------------------------------------------------------------- where a defence belongs

function chooseAim(order: TurretOrder, attempt: number): Aim | null {
  const { t, type } = order;
  const { perimeterDefense, counterBattery, calm } = t.pDef;
  const isAirDefence = AIR_DEFENCES.has(type);
  if (match.islandMaps && !isAirDefence && attempt < COAST_TRIES) return aimAtCoast(order);
  if (attempt < SPECIAL_TRIES) {
    if (perimeterDefense && !NOT_IN_SHELL.has(type)) return aimAtShell(order);
    if (type === 'MISSILE_SHIELD' && (counterBattery || calm)) return aimAtPlants(order);
  }
  const isAtChoke = !isAirDefence && t.economy.chokePoints.length > 0 && random() < CHOKE_SHARE;
  return isAtChoke ? aimAtChoke(order) : aimAtArc(order, isAirDefence);
}

/** Where a Missile Launcher reaches the enemy. */
function aimInReach({ t, base }: TurretOrder): Aim | null {
  const own: Point[] = [];
  const foe: Point[] = [];
  for (const b of frame.frameBuildings) {
    if (b.dead) continue;
    if (!areAllies(t.side, b.side)) {
      if (aiCanTarget(t, b)) foe.push(inTiles(b));
    } else if (!AI_LAUNCHER_TYPES.has(b.type)) own.push(inTiles(b));
  }
  for (const { x, y } of t.knowledge.foeSpawns ?? []) foe.push({ x: x / TILE, y: y / TILE });
  const site = aiLauncherSpot({ x: base.tx, y: base.ty }, own, foe, AI_LAUNCHER_REACH, random());
  return site && { ...site, how: 'reach' };
}

/** Islands are attacked from the sea. */
function aimAtCoast(order: TurretOrder): Aim | null {
  const { type, inner, outer } = order;
  const distance = type === 'ARTILLERY_TOWER' ? outer : inner + Math.floor(random() * (outer - inner));
  const aim = aimAround(order, random() * 2 * Math.PI, distance, 'coast');
  const isOnMap = aim.x >= 0 && aim.y >= 0 && aim.x < ground.MAP_W && aim.y < ground.MAP_H;
  return isOnMap && getCoastalTiles().has(aim.y * ground.MAP_W + aim.x) ? aim : null;
}

function aimAtShell({ t, type }: TurretOrder): Aim | null {
  const spot = shellSpot(t, type);
  return spot && { x: spot.x, y: spot.y, how: 'shell' };
}

/** A shield covers the power plants, which the whole base needs. */
function aimAtPlants({ t }: TurretOrder): Aim | null {
  const plants = [...getAllBuildings(t, 'POWER_PLANT'), ...getAllBuildings(t, 'NUCLEAR_PLANT')];
  const shields = getAllBuildings(t, 'MISSILE_SHIELD').filter(isAlive).map(inTiles);
  for (const { x, y } of aiQueuedAt(t, ['MISSILE_SHIELD'])) shields.push({ x: x / TILE, y: y / TILE });
  const spot = aiShieldSpot(plants.filter(isAlive).map(inTiles), shields, random());
  return spot && { ...spot, how: 'power' };
}

/** The choke point whose direction is nearest to the threat's. */
function aimAtChoke({ t, base }: TurretOrder): Aim {
  const { chokePoints, threatBearing } = t.economy;
  let choke = chokePoints[0];
  let least = Number.POSITIVE_INFINITY;
  for (const candidate of chokePoints) {
    const bearing = Math.atan2(candidate.y - base.ty, candidate.x - base.tx);
    // Without a known threat, the first choke point is taken.
    const off = threatBearing === null ? 0 : Math.abs(turnBetween(bearing, threatBearing));
    if (off >= least) continue;
    choke = candidate;
    least = off;
  }
  const scatter = () => Math.floor((random() - 0.5) * 6);
  return { x: choke.x + scatter(), y: choke.y + scatter(), how: 'choke' };
}

function aimAtArc(order: TurretOrder, isAirDefence: boolean): Aim {
  const { t, type, base, inner, outer } = order;
  if (isAirDefence) {
    return aimAround(order, random() * 2 * Math.PI, inner + random() * (outer - inner), 'air360');
  }
  const angle = arcAngle(t);
  let distance = inner + random() * (outer - inner);
  if (random() < FRONT_SHARE) {
    const core = t.buildings.filter((b) => !b.dead && !OFF_FRONT.has(b.type));
    const reach = aiBaseFrontier(core.map(inTiles), base.tx, base.ty, angle, FRONT_ANGLE);
    const front = Math.min(AI_TURRET_FRONTIER_MAX, reach);
    // Artillery fires from behind the front, everything else stands before it.
    if (front > outer) distance = front + (type === 'ARTILLERY_TOWER' ? -4 : 1) + random() * 4;
  }
  return aimAround(order, angle, distance, 'arc');
}

function arcAngle({ economy }: Turn): number {
  const { defenseArcPrimary, defenseArcSecondary } = economy;
  if (!defenseArcPrimary) return (0.3 + random() * 0.85) * Math.PI;
  const arc = defenseArcSecondary && random() < SECONDARY_SHARE ? defenseArcSecondary : defenseArcPrimary;
  return arc.center + (random() - 0.5) * 2 * arc.halfWidth;
}

function aimAround({ base }: TurretOrder, angle: number, distance: number, how: Aim['how']): Aim {
  return {
    x: Math.round(base.tx + Math.cos(angle) * distance),
    y: Math.round(base.ty + Math.sin(angle) * distance),
    how,
  };
}

/** How many tiles the base extends in a direction, counting buildings within `half` to either side; 0 without any. */
function aiBaseFrontier(blds: readonly Point[], cx: number, cy: number, angle: number, half: number): number {
  let far = 0;
  for (const { x, y } of blds) {
    const distance = Math.hypot(x - cx, y - cy);
    if (distance < 1 || distance <= far) continue;
    if (Math.abs(turnBetween(Math.atan2(y - cy, x - cx), angle)) <= half) far = distance;
  }
  return far;
}

function isAlive({ dead }: Building): boolean {
  return !dead;
}

// ---------------------------------------------------------------- the coast

let coastalTiles: ReadonlySet<number> = new Set();
/** The `tileMap` from which `coastalTiles` was made. */
let coastalMap: Uint8Array | null = null;

/** The indices of every land tile near water. */
function getCoastalTiles(): ReadonlySet<number> {
  const { tileMap } = ground;
  if (coastalMap !== tileMap) {
    const tiles = new Set<number>();
    tileMap?.forEach((kind, index) => {
      if (kind !== T_WATER && isNearWater(tileMap, index)) tiles.add(index);
    });
    coastalTiles = tiles;
    coastalMap = tileMap;
  }
  return coastalTiles;
}

function isNearWater(tileMap: Uint8Array, index: number): boolean {
  const { MAP_W, MAP_H } = ground;
  const cx = index % MAP_W;
  const cy = Math.floor(index / MAP_W);
  for (let ty = Math.max(0, cy - COAST); ty <= Math.min(MAP_H - 1, cy + COAST); ty++) {
    for (let tx = Math.max(0, cx - COAST); tx <= Math.min(MAP_W - 1, cx + COAST); tx++) {
      if (tileMap[ty * MAP_W + tx] === T_WATER) return true;
    }
  }
  return false;
}
