import { landBodyUnder } from '../../../movement/path/terrain-bodies';
import { issueMove } from '../../../orders/moves';
import { getLivingUnit, type Unit } from '../../../world/entity';
import { NEVER } from '../../../world/entity-fields';
import { hooks } from '../../../world/hooks';
import { T_WATER, TILE } from '../../../world/match-setup';
import type { Point } from '../../../world/records/geometry';
import { ground, match } from '../../../world/state';
import { getTile, tileOf } from '../../../world/tiles';
import { TRANSPORT_TYPES } from '../../../world/type-sets';
import { isInMatch, isInRuins } from '../../defeat';
import { AI_BASE_TYPES } from '../../economy/building-kinds';
import { aiOrderHome } from '../../economy/docks';
import type { KnownBuilding } from '../../knowledge/memory';
import { notesOn } from '../../notes';
import { aside } from '../../places';
import type { Turn } from '../../turn';
import { aiScoutSpawn } from '../blind-waves';
import { placeText } from '../log-texts';
import { aiIsFleetEscort } from '../unit-roles';
import { sendHome } from './landing';
import { isAwaited } from './loading';

/** Landing craft stop this far short of their objective, in pixels. */
const STAND_OFF_PX = 4 * TILE;
const ESCORTS = 2;
/**
 * On island maps, this many landing craft cross together. Fewer cross if one of them has waited for this many seconds.
 */
const LANDING_PARTY = 4;
const PARTY_WAIT_S = 45;
const ESCORT_SPREAD = 50;
/** A loaded aircraft waits at most this many seconds for another one. */
const HAWK_WAIT_S = 15;

// ---------------------------------------------------------------- landing craft

/** Sends out the loaded landing craft. On island maps they leave in groups, because enemy ships wait for them there. */
export function launchTogether(t: Turn, craft: readonly Unit[]): void {
  const loaded = craft.filter((acv) => !notesOn(acv).acvAssault && acv.cargo?.length);
  for (const acv of loaded) if (notesOn(acv).thReadySince === NEVER) notesOn(acv).thReadySince = t.now;
  const complete = loaded.filter((acv) => !isAwaited(t, acv));
  const goes =
    complete.length >= (match.islandMaps ? LANDING_PARTY : 1) ||
    loaded.some((acv) => t.now - notesOn(acv).thReadySince > PARTY_WAIT_S);
  for (const acv of craft) {
    if (loaded.includes(acv) && !goes) continue;
    notesOn(acv).thReadySince = NEVER;
    launchLandingCraft(t, acv);
  }
}

/** Launches a loaded landing craft, with up to two warships, and calls an emptied one home. */
function launchLandingCraft(t: Turn, acv: Unit): void {
  if (notesOn(acv).acvAssault) {
    if (acv.cargo?.length) return;
    notesOn(acv).acvAssault = false;
    sendHome(t, acv);
    return;
  }
  const objective = findTransportTarget(t);
  const drop = shortOf(acv, objective);
  sendAt(acv, objective);
  issueMove(acv, drop.x, drop.y);
  const escorts = t.units.filter(isFreeWarship).slice(0, ESCORTS);
  for (const ship of escorts) {
    notesOn(ship).escorting = acv.id;
    issueMove(ship, drop.x + aside(ESCORT_SPREAD), drop.y + aside(ESCORT_SPREAD), true);
  }
  const company = escorts.length > 0 ? ` with ${escorts.length} escorts` : '';
  hooks.aiLog?.(t.side, `ACV ASSAULT: sending ${acv.cargo?.length} units to ${placeText(objective)}${company}`);
}

function shortOf(from: Point, objective: Point): Point {
  const distance = Math.hypot(objective.x - from.x, objective.y - from.y) || 1;
  const share = Math.max(0, distance - STAND_OFF_PX) / distance;
  return { x: from.x + (objective.x - from.x) * share, y: from.y + (objective.y - from.y) * share };
}

function sendAt(transport: Unit, { x, y }: Point): void {
  notesOn(transport).acvAssault = true;
  notesOn(transport).acvUnloadX = x;
  notesOn(transport).acvUnloadY = y;
}

function isFreeWarship(unit: Unit): boolean {
  if (unit.dead || notesOn(unit).aiRetreating || notesOn(unit).escorting !== null || TRANSPORT_TYPES.has(unit.type))
    return false;
  const { moveType, carrier } = unit.def;
  return moveType === 'sea' && !carrier && !aiIsFleetEscort(unit);
}

/** Frees the warships whose landing craft is lost or has landed its troops. */
export function releaseEscorts(t: Turn): void {
  for (const ship of t.units) {
    if (notesOn(ship).escorting === null || getLivingUnit(notesOn(ship).escorting)?.notes?.acvAssault) continue;
    notesOn(ship).escorting = null;
    // A ship in a fight finishes it first.
    if (!ship.dead && ship.state === 'idle') aiOrderHome(ship, t.bx, t.by);
  }
}

// ---------------------------------------------------------------- transport aircraft

/** Launches the loaded aircraft together. On island maps, a single aircraft first waits a while for another one. */
export function launchHawks(t: Turn, hawks: readonly Unit[]): void {
  const ready = hawks.filter((hawk) => notesOn(hawk).thReady && !notesOn(hawk).acvAssault && hawk.cargo?.length);
  for (const hawk of hawks) {
    if (!ready.includes(hawk)) notesOn(hawk).thReadySince = NEVER;
    else if (notesOn(hawk).thReadySince === NEVER) notesOn(hawk).thReadySince = t.now;
  }
  if (ready.length === 0 || !isTime(t, hawks, ready)) return;
  const objective = findTransportTarget(t);
  let troops = 0;
  for (const hawk of ready) {
    sendAt(hawk, objective);
    notesOn(hawk).thReady = false;
    issueMove(hawk, objective.x, objective.y, true);
    troops += hawk.cargo!.length;
  }
  hooks.aiLog?.(
    t.side,
    `THUNDERHAWK WAVE: ${ready.length} Thunderhawks with ${troops} troops → ${placeText(objective)}`,
  );
}

function isTime({ now }: Turn, hawks: readonly Unit[], ready: readonly Unit[]): boolean {
  if (ready.length >= 2 || !match.islandMaps) return true;
  if (hawks.filter((hawk) => !notesOn(hawk).acvAssault).length <= 1) return true;
  return ready.some((hawk) => now - notesOn(hawk).thReadySince > HAWK_WAIT_S);
}

// ---------------------------------------------------------------- the objective

const WORTH: { readonly [type in KnownBuilding['type']]?: number } = {
  OIL_DERRICK: 5,
  POWER_PLANT: 4,
  COMMAND_CENTER: 3,
  BARRACKS: 2,
  VEHICLE_FACTORY: 2,
};
/**
 * Extra worth of buildings on the same land as an enemy base. Troops on an islet with only a derrick could go nowhere
 * from there.
 */
const BASE_WORTH = 10;
/** A building by the water is easier to land at. */
const SHORE_WORTH = 2;
const SHORE_TILES = 4;

/** Where to land: at the best building that the side knows, or at a rival's start position if it knows none. */
function findTransportTarget({ bx, by, now, knowledge }: Turn): Point {
  const known = [...knowledge.knownEnemyBldgMap.values()].filter(({ side }) => !isInRuins(side));
  const settled = new Set(known.filter(({ type }) => AI_BASE_TYPES.has(type)).map(landBodyUnder));
  let best: Point | null = null;
  let bestWorth = Number.NEGATIVE_INFINITY;
  for (const record of known) {
    // There is no ground to land on beside a platform.
    if (record.type === 'OIL_PLATFORM') continue;
    const place = (settled.has(landBodyUnder(record)) ? BASE_WORTH : 0) + (isByWater(record) ? SHORE_WORTH : 0);
    const worth = (WORTH[record.type] ?? 0) + place;
    if (worth <= bestWorth) continue;
    best = record;
    bestWorth = worth;
  }
  best ??= aiScoutSpawn(knowledge.foeSpawns ?? [], null, bx, by, now, isInMatch);
  return best ? { x: best.x, y: best.y } : { x: ground.MAP_W * TILE - bx, y: ground.MAP_H * TILE - by };
}

function isByWater({ x, y }: Point): boolean {
  const cx = tileOf(x);
  const cy = tileOf(y);
  for (let ty = cy - SHORE_TILES; ty <= cy + SHORE_TILES; ty++) {
    for (let tx = cx - SHORE_TILES; tx <= cx + SHORE_TILES; tx++) if (getTile(tx, ty) === T_WATER) return true;
  }
  return false;
}
