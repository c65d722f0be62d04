import { sightOf } from '../../vision/fog';
import { type Building, type Entity, getById, getLivingBuilding, type Unit } from '../../world/entity';
import { NEVER } from '../../world/entity-fields';
import { combatQueryCopy } from '../../world/grids';
import { type SeatKey, type SideKey, SLOT_SIDES, TILE } from '../../world/match-setup';
import type { Missile } from '../../world/records/strikes';
import { frame, ground } from '../../world/state';
import { areAllies } from '../../world/teams';
import { aiChatEvent } from '../chat/candidates';
import { isInRuins } from '../defeat';
import type { Turn } from '../turn';
import { opponentOf } from '../turn';
import { aiRapierThreatOf, aiRapierThreatStep } from './air-threat';
import type { AIIntel, AIVisionGrid, FoeSpawn, KnownBuilding } from './memory';
import { aiIntelBeginPass, aiIntelEndPass, aiIntelSeeUnit } from './rival-intel';

/*
 * A computer opponent plays by a player's rules: it aims at what its side sees or has seen, and sometimes at a rival's
 * start position. Every two seconds, the units and buildings of its side and its allies mark what they see on a coarse
 * grid, and the enemies there are remembered.
 */

/** The width of a cell of the sight grid, in tiles. */
const AI_VIS_CELL = 2;
const CELL = AI_VIS_CELL * TILE;
/** The map is scouted in 6 by 6 sectors. */
const SECTORS_ACROSS = 6;

/** Seconds for which a sighted enemy unit is remembered. */
const AI_SEEN_UNIT_S = 180;
/** Seconds for which a missile threat counts as recent. */
const AI_MISSILE_THREAT_MEMORY = 300;
/** For this many seconds after a hit on its base, a side may aim at the attacker's start position without seeing it. */
const AI_GUESS_HIT_S = 60;
/** For this many seconds after a silo missile hits its base, a side may aim at the shooter's start position. */
const AI_GUESS_MISSILE_S = 120;

/** The level from which a Missile Launcher carries nuclear warheads. */
const NUCLEAR_LEVEL = 3;

// ---------------------------------------------------------------- looking around

/** Looks around with every unit and building and remembers the enemies in sight. Runs every 2 s. */
export function lookAround(t: Turn): void {
  const { side, now, knowledge } = t;
  const intel = aiIntelBeginPass(t);
  const vision = aiVisionPass(t, frame.frameSideUnits, frame.frameSideBuildings, SLOT_SIDES);
  lookForUnits(side, vision, intel);
  for (const id of intel.seen) knowledge.seenUnitAt.set(id, now);
  lookForBuildings(t, vision);
  aiIntelEndPass(intel, now, t.units.length);
  reviewKnownBuildings(t, vision);
  for (const start of knowledge.foeSpawns ?? []) if (aiVisSees(vision, start.x, start.y)) start.seenAt = now;
  weighAirThreat(t);
}

/** The enemy aircraft seen in the current pass. */
const seenAircraft: Unit[] = [];

function lookForUnits(side: SideKey, vision: AIVisionGrid, intel: AIIntel): void {
  seenAircraft.length = 0;
  const { frameAlive } = frame;
  for (let i = 0; i < frameAlive.length; i++) {
    const unit = frameAlive[i];
    if (unit.dead || !aiVisSees(vision, unit.x, unit.y) || areAllies(side, unit.side)) continue;
    if (!aiStealthSeen(side, unit)) continue;
    aiIntelSeeUnit(intel, unit);
    if (unit.def.moveType === 'air') seenAircraft.push(unit);
  }
}

function lookForBuildings(t: Turn, vision: AIVisionGrid): void {
  const { side, now, knowledge } = t;
  const { frameBuildings } = frame;
  for (let i = 0; i < frameBuildings.length; i++) {
    const building = frameBuildings[i];
    if (!aiVisSees(vision, building.x, building.y) || areAllies(side, building.side)) continue;
    if (knowledge.knownEnemyBldgMap.get(building.id)?.time === now) continue;
    remember(t, building);
    knowledge.fogSectors[sectorOf(building)] = now;
  }
}

function remember({ now, knowledge }: Turn, { id, side, x, y, type }: Building): void {
  const known = knowledge.knownEnemyBldgMap.get(id);
  if (!known) {
    knowledge.knownEnemyBldgMap.set(id, { id, side, x, y, type, time: now });
    return;
  }
  known.x = x;
  known.y = y;
  known.time = now;
}

function sectorOf({ x, y }: Building): number {
  const column = Math.min(SECTORS_ACROSS - 1, Math.floor((x / ground.WORLD_W) * SECTORS_ACROSS));
  const row = Math.min(SECTORS_ACROSS - 1, Math.floor((y / ground.WORLD_H) * SECTORS_ACROSS));
  return row * SECTORS_ACROSS + column;
}

/** A building that was destroyed out of sight is believed to stand until the side sees the spot again. */
function reviewKnownBuildings(t: Turn, vision: AIVisionGrid): void {
  const { now, knowledge } = t;
  const memory = knowledge.knownEnemyBldgMap;
  for (const known of memory.values()) {
    const building = getLivingBuilding(known.id);
    if (!building) {
      if (aiVisSees(vision, known.x, known.y)) memory.delete(known.id);
    } else if (known.time === now) {
      noticeNuclearSilo(t, known, building);
    }
  }
}

function noticeNuclearSilo({ side, knowledge }: Turn, known: KnownBuilding, building: Building): void {
  if (building.type !== 'MISSILE_LAUNCHER' || building.upgradeLevel < NUCLEAR_LEVEL) return;
  if (knowledge.nukeSeen.has(known.side)) return;
  knowledge.nukeSeen.add(known.side);
  aiChatEvent(side, 'enemy_nuke_seen', { to: known.side });
}

function weighAirThreat({ now, knowledge }: Turn): void {
  const sinceLast = knowledge.rapierThreatT === NEVER ? 0 : now - knowledge.rapierThreatT;
  knowledge.rapierThreatT = now;
  knowledge.rapierThreat = aiRapierThreatStep(knowledge.rapierThreat, aiRapierThreatOf(seenAircraft), sinceLast);
}

// ---------------------------------------------------------------- the sight grid

/** Starts a new pass and marks on the grid what the side and its allies see now. */
function aiVisionPass(
  t: Turn,
  unitsOf: Readonly<Record<SeatKey, readonly Unit[]>>,
  buildingsOf: Readonly<Record<SeatKey, readonly Building[]>>,
  seats: readonly SeatKey[],
): AIVisionGrid {
  const vision = aiVisionGrid(t);
  vision.pass++;
  vision.srcR.fill(0);
  for (const seat of seats) {
    if (!areAllies(t.side, seat)) continue;
    lightFrom(vision, unitsOf[seat]);
    lightFrom(vision, buildingsOf[seat]);
  }
  return vision;
}

function lightFrom(vision: AIVisionGrid, friends: readonly Entity[]): void {
  for (let i = 0; i < friends.length; i++) {
    const friend = friends[i];
    if (friend.dead || friend.state === 'garrisoned') continue;
    aiVisMark(vision, friend.x, friend.y, sightOf(friend));
  }
}

/**
 * Marks the disc around a point as seen, unless a disc at least as large was already marked from the same cell. That is
 * common, since armies stand close together.
 */
function aiVisMark(vision: AIVisionGrid, x: number, y: number, tiles: number): void {
  if (!(tiles > 0)) return;
  const { w, h, grid, srcR, pass } = vision;
  const column = Math.floor(x / CELL);
  const row = Math.floor(y / CELL);
  const radius = Math.ceil(tiles / AI_VIS_CELL);
  if (column >= 0 && column < w && row >= 0 && row < h) {
    const source = row * w + column;
    if (srcR[source] > radius) return;
    srcR[source] = Math.min(255, radius + 1);
  }
  const bottom = Math.min(h - 1, row + radius);
  for (let r = Math.max(0, row - radius); r <= bottom; r++) {
    const half = Math.floor(Math.sqrt(radius * radius - (r - row) * (r - row)));
    const end = r * w + Math.min(w - 1, column + half);
    for (let cell = r * w + Math.max(0, column - half); cell <= end; cell++) grid[cell] = pass;
  }
}

/** The opponent's sight grid, created again when the size of the map has changed. */
function aiVisionGrid({ knowledge }: Turn): AIVisionGrid {
  const w = Math.ceil(ground.MAP_W / AI_VIS_CELL);
  const h = Math.ceil(ground.MAP_H / AI_VIS_CELL);
  if (knowledge.vision?.w !== w || knowledge.vision.h !== h) {
    knowledge.vision = { w, h, grid: new Uint32Array(w * h), srcR: new Uint8Array(w * h), pass: 0 };
  }
  return knowledge.vision;
}

/** Whether the last sighting pass covered a point. */
export function aiVisSees(v: AIVisionGrid | null, x: number, y: number): boolean {
  if (!v || v.pass === 0) return false;
  const column = Math.floor(x / CELL);
  const row = Math.floor(y / CELL);
  return column >= 0 && column < v.w && row >= 0 && row < v.h && v.grid[row * v.w + column] === v.pass;
}

// ---------------------------------------------------------------- what it may aim at

/** Whether an opponent may aim at something: a building it knows, or a unit in its sight. Ruins are no target. */
export function aiCanTarget(t: Turn, e: Entity | Missile | null): boolean {
  return aiKnows(t, e) && !(e && isEntity(e) && e.isBuilding && isInRuins(e.side));
}

/** Whether an opponent sees or knows something. Ruins of a beaten rival count, too: their guns still work. */
export function aiKnows({ side, knowledge }: Turn, e: Entity | Missile | null): boolean {
  if (!e || areAllies(side, e.side)) return false;
  if (!isEntity(e)) return aiVisSees(knowledge.vision, e.x, e.y);
  if (e.dead) return false;
  if (e.isBuilding) return knowledge.knownEnemyBldgMap.has(e.id);
  return aiVisSees(knowledge.vision, e.x, e.y) && aiStealthSeen(side, e);
}

function isEntity(target: Entity | Missile): target is Entity {
  return 'isBuilding' in target;
}

/** Whether the opponent that plays `side` sees or knows a target; undefined when no opponent plays that side. */
export function aiSideCanSee(side: SideKey, target: Entity): boolean | undefined {
  const t = opponentOf(side);
  return t && aiKnows(t, target);
}

/**
 * Whether a side detects an entity; always true without stealth. A stealth aircraft is hidden from normal sight and
 * radar: only a friendly unit or building close by detects it. Neutral units don't count.
 */
export function aiStealthSeen(side: SideKey, e: Entity): boolean {
  const stealth = e.isBuilding ? undefined : e.def.stealth;
  if (!stealth) return true;
  const reach = stealth * TILE;
  // A copy, since `combatQuery` would overwrite a result that the caller may still be looping over.
  return combatQueryCopy(e.x, e.y, reach).some((friend) => {
    if (friend.dead || friend.side === 'neutral' || !areAllies(side, friend.side)) return false;
    return (friend.x - e.x) ** 2 + (friend.y - e.y) ** 2 <= reach * reach;
  });
}

/** Whether the opponent may aim at a rival's unseen start position: in a rage, or after attacks by that rival. */
export function aiMayGuess({ now, calm, military }: Turn, rival: SideKey): boolean {
  if (calm.calmRaidSide === rival) return true;
  const isRaging = now < military.rageCooldownUntil;
  if (isRaging && (!calm.calmWarSide || calm.calmWarSide === rival)) return true;
  if (calm.calmEsc?.side === rival && now < calm.calmEsc.until) return true;
  const grudge = calm.grudge.get(rival);
  if (grudge && (grudge.nuke >= 1 || grudge.silo >= 1)) return true;
  if (military.baseHitBy === rival && now - military.baseHitAt < AI_GUESS_HIT_S) return true;
  if (military.threatLevel >= 2 && (military.threatSides.get(rival) ?? 0) > 0) return true;
  return military.hitByMissileSide === rival && now - military.hitByMissile < AI_GUESS_MISSILE_S;
}

// ---------------------------------------------------------------- what it remembers

/** Fills `out` with the living enemy units seen lately, wherever they are now. */
export function aiSeenEnemyUnits({ side, knowledge, now }: Turn, out: Unit[]): Unit[] {
  out.length = 0;
  for (const [id, seenAt] of knowledge.seenUnitAt) {
    const unit = getById(id);
    if (!unit || unit.dead || unit.isBuilding || now - seenAt > AI_SEEN_UNIT_S) knowledge.seenUnitAt.delete(id);
    else if (!areAllies(side, unit.side)) out.push(unit);
  }
  return out;
}

/**
 * Fills `out` with the standing enemy buildings that the side knows, in the order in which it first saw them. Ruins of
 * beaten rivals are included.
 */
export function aiKnownEnemyBuildings({ side, knowledge }: Turn, out: Building[]): Building[] {
  out.length = 0;
  for (const id of knowledge.knownEnemyBldgMap.keys()) {
    const building = getLivingBuilding(id);
    if (building && !areAllies(side, building.side)) out.push(building);
  }
  return out;
}

/** Tells a side which enemy building has struck it or shot down its drone, whether that building is in sight or not. */
export function aiNoteStrikeOrigin(victimSide: SideKey, attackerId: number | null): void {
  const t = opponentOf(victimSide);
  const attacker = getLivingBuilding(attackerId);
  if (t && attacker && !areAllies(victimSide, attacker.side)) remember(t, attacker);
}

/** The known buildings of rivals that aren't beaten yet. The list is made once a turn and shared. */
export function aiEnemyBuildings(t: Turn): readonly Building[] {
  const { knowledge, now } = t;
  if (knowledge.enemyBldFrame !== now) {
    knowledge.enemyBldFrame = now;
    const known = aiKnownEnemyBuildings(t, knowledge.enemyBldBuf);
    let living = 0;
    for (const building of known) if (!isInRuins(building.side)) known[living++] = building;
    known.length = living;
  }
  return knowledge.enemyBldBuf;
}

/** Notes where the rivals started. This happens in the opponent's first turn, since not all bases exist earlier. */
export function rememberStarts({ side, knowledge }: Turn): void {
  knowledge.foeSpawns ??= aiFoeSpawns(frame.frameBuildings, side);
}

/** Where the rivals of a side have their Command Centers now. */
function aiFoeSpawns(buildings: readonly Building[], side: SideKey): FoeSpawn[] {
  const starts: FoeSpawn[] = [];
  for (const { type, dead, side: rival, x, y } of buildings) {
    if (type !== 'COMMAND_CENTER' || dead || areAllies(side, rival)) continue;
    starts.push({ side: rival, x, y, seenAt: -1, nukedAt: NEVER, shotAt: NEVER });
  }
  return starts;
}

/** Whether enemy missiles, drones or launchers were seen lately. */
export function aiMissileThreatRecent({ now, military }: Turn): boolean {
  return now - military.missileThreatAt < AI_MISSILE_THREAT_MEMORY;
}
