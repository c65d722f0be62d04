import { carrierHomeFor } from '../../air/bases';
import { issueCarpetRun } from '../../air/carpet-bombing';
import { carpetParallelOffset } from '../../air/carpet-runs';
import { airRtb } from '../../air/missions';
import { carrierCanQueue } from '../../air/wing-places';
import { issueMove } from '../../orders/moves';
import { FLARE_DECOY_CHANCE, flaresLeft } from '../../strikes/decoys';
import { isRunning } from '../../world/building-states';
import type { Aircraft } from '../../world/entity';
import { type Building, type Entity, getLivingUnit, isAircraft, type Unit } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { TILE } from '../../world/match-setup';
import { peaceStrikeRefusal } from '../../world/peace';
import type { Personality, PurchasePlan } from '../../world/personalities';
import type { Point } from '../../world/records/geometry';
import { UDEF, type UnitType } from '../../world/units';
import { AI_LAUNCHER_TYPES } from '../economy/building-kinds';
import { aiAirReady } from '../military/unit-roles';
import type { Turn } from '../turn';
import { groundEnemies, isAntiAir, knownBuildings, mayStrike, scoreOf } from './air-targets';
import { aiB120Doctrine, aiMissileAA, type StrikeDoctrine } from './carpet-bombers/doctrine';
import { aiB120Pick, type CarpetHit, type StripPick } from './carpet-bombers/strips';

// ---------------------------------------------------------------- purchases

/** An airfield with this many orders in its queue gets no order for a large bomber or a Rapier. */
const FIELD_QUEUE = 5;

/** How many more B-120s the profile may order now. */
export function aiB120Want(pDef: Readonly<Personality>, now: number, owned: number): number {
  return stillPlanned(pDef.b120, now, owned);
}

/** Counts the living B-120s and those queued at the airfields. */
export function aiB120Count(aiUnits: readonly Unit[], fields: readonly Building[]): number {
  return countOwned(aiUnits, fields, (type) => aiIsB120({ type }));
}

/** The airfield that can take an order for a large bomber or a Rapier now. */
export function aiB120Field(fields: readonly Building[]): Building | null {
  return fields.find((field) => hasRoom(field) && carrierCanQueue(field)) ?? null;
}

function hasRoom(field: Building): boolean {
  return isRunning(field) && field.trainQueue.length < FIELD_QUEUE;
}

/** How many more units a purchase plan allows. */
export function stillPlanned(plan: Readonly<PurchasePlan> | undefined, now: number, owned: number): number {
  return plan && now >= plan.from ? Math.max(0, plan.cap - owned) : 0;
}

/** The living and queued units of a kind. */
export function countOwned(
  aiUnits: readonly Unit[],
  fields: readonly Building[],
  isOfKind: (type: UnitType) => boolean,
): number {
  let count = 0;
  for (const { dead, type } of aiUnits) if (!dead && isOfKind(type)) count++;
  for (const { trainQueue } of fields) for (const type of trainQueue) if (isOfKind(type)) count++;
  return count;
}

// ---------------------------------------------------------------- strikes

/** Seconds between two strikes of one side, and between two log lines about waiting bombers. */
const AI_B120_STRIKE_EVERY = 20;
const HOLD_LOG_S = 60;
/** A strike waits for this many bombers, unless the side has fewer. */
const AI_B120_GROUP = 2;
/** While only high-value targets may be attacked, a launcher's score is multiplied by this. */
const AI_B120_LAUNCHER_MULT = 3;

/** Whether a unit is a carpet bomber. */
function aiIsB120(u: { type: UnitType }): boolean {
  return UDEF[u.type].carpetBomb !== undefined;
}

/** Sends the carpet bombers over the best strip. Runs every 3 s. */
export function commandCarpetBombers(t: Turn): void {
  const { now, strategy } = t;
  const bombers = t.units.filter(isAircraft).filter((unit) => !unit.dead && aiIsB120(unit));
  const ready = readyBombers(bombers);
  if (ready.length === 0 || ready.length < Math.min(AI_B120_GROUP, bombers.length)) return;
  const { sides, focus } = aiB120Doctrine(t);
  if (sides === false || now < strategy.b120StrikeAt) return;
  const known = knownBuildings(t);
  const targets = known.filter((building) => mayStrike(t, building) && (!sides || sides.has(building.side)));
  if (targets.length === 0) return;
  const antiAir = [...known, ...groundEnemies(t)].filter(isAntiAir);
  const out: { best: StripPick | null } = { best: null };
  const pick = chooseStrip(t, ready, targets, antiAir, focus, out);
  if (!pick) {
    noteHold(t, ready.length, out.best, antiAir.length);
    return;
  }
  strategy.b120StrikeAt = now + AI_B120_STRIKE_EVERY;
  if (flyStrip(t, ready, pick, focus !== null) > 0) sendEscort(t, pick);
}

/** The parked bombers that can fly. Those that circle with nothing to do are called home to rearm. */
export function readyBombers(bombers: readonly Aircraft[]): Aircraft[] {
  const parked: Aircraft[] = [];
  for (const bomber of bombers) {
    if (bomber.state === 'docked') {
      if (aiAirReady(bomber)) parked.push(bomber);
    } else if (bomber.state === 'idle' && !bomber.flight.carpetRun && !bomber.returningToBase) {
      airRtb(bomber);
    }
  }
  return parked;
}

/** The base of a bomber, or the base point of its side if it has none. */
export function homeOf({ bx, by }: Turn, bomber: Unit): Point {
  return carrierHomeFor(bomber) ?? { x: bx, y: by };
}

function chooseStrip(
  t: Turn,
  ready: readonly Unit[],
  targets: readonly Building[],
  antiAir: readonly Entity[],
  focus: StrikeDoctrine['focus'],
  out: { best: StripPick | null },
): StripPick | null {
  const lead = ready[0];
  const { attack, aoeRadius = TILE, stealth = 0, carpetBomb } = lead.def;
  if (!carpetBomb) return null;
  // Flares may lure a missile away, but no gun is fooled by them.
  const aaK = (site: Entity) => (aiMissileAA(site) ? 1 - FLARE_DECOY_CHANCE : 1);
  const hit: CarpetHit = {
    dmg: attack,
    aoe: aoeRadius,
    n: ready.length,
    stack: false,
    aaK: flaresLeft(lead) > 0 ? aaK : null,
  };
  const score = (building: Building) => {
    return scoreOf(building) * (focus && AI_LAUNCHER_TYPES.has(building.type) ? AI_B120_LAUNCHER_MULT : 1);
  };
  const search = { aa: antiAir, score, home: homeOf(t, lead), cb: carpetBomb, tile: TILE, seePx: stealth * TILE };
  return aiB120Pick(targets, search, hit, out, focus);
}

function noteHold({ side, now, strategy }: Turn, ready: number, best: StripPick | null, antiAir: number): void {
  if (now - strategy.b120HoldLog < HOLD_LOG_S) return;
  strategy.b120HoldLog = now;
  const run = best ? `best run ${best.type} #${best.id} value=${Math.round(best.v)}` : 'no known target';
  hooks.aiLog?.(side, `B120 HOLD ${ready} ready: ${run}, ${antiAir} anti-air known`);
}

/** Orders the runs and returns how many bombers fly. If a bomber can't fly, the next one takes its strip. */
function flyStrip({ side }: Turn, ready: readonly Aircraft[], pick: StripPick, isFocused: boolean): number {
  const { cx, cy, ang, stack } = pick;
  let flying = 0;
  for (const bomber of ready) {
    const { carpetBomb } = bomber.def;
    const aside = stack || !carpetBomb ? 0 : carpetParallelOffset(flying, carpetBomb);
    const x = cx - Math.sin(ang) * aside;
    const y = cy + Math.cos(ang) * aside;
    if (!(peaceStrikeRefusal(side, x, y) ?? issueCarpetRun(bomber, x, y, ang))) flying++;
  }
  if (flying > 0) {
    const notes = `${stack && flying > 1 ? ' (stacked)' : ''}${isFocused ? ' (high value)' : ''}`;
    hooks.aiLog?.(side, `B120 STRIKE ${flying} -> ${pick.type} #${pick.id} value=${Math.round(pick.v)}${notes}`);
  }
  return flying;
}

// ---------------------------------------------------------------- escort

const MOST_ESCORTS = 2;

/** Sends Rapiers of the air patrol along with a strike. */
function sendEscort({ side, military }: Turn, { cx, cy }: StripPick): void {
  let sent = 0;
  for (const id of military.airPatrolIds) {
    const unit = getLivingUnit(id);
    if (!unit || !isFreeRapier(unit)) continue;
    issueMove(unit, cx, cy, true);
    if (++sent === MOST_ESCORTS) break;
  }
  if (sent > 0) hooks.aiLog?.(side, `RAPIER ESCORT ${sent} with the B-120 strike`);
}

function isFreeRapier(unit: Unit): boolean {
  if (unit.type !== 'RAPIER' || unit.state === 'docked' || unit.targetId !== null || unit.returningToBase) return false;
  return (unit.ammo ?? 0) > 0 && aiAirReady(unit);
}
