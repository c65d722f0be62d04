import { carpetParallelOffset } from '../../air/carpet-runs';
import { carrierCanQueue } from '../../air/carrier-deck';
import { flaresLeft } from '../../strikes/decoys';
import type { Building, Entity, Unit } from '../../world/entity';
import type { Personality, PurchasePlan } from '../../world/personalities';
import type { Point } from '../../world/records/geometry';
import type { AIState } from '../../world/records/opponents';
import { FLARE_DECOY_CHANCE } from '../../world/type-sets';
import { UDEF, type UnitType } from '../../world/units';
import { AI_B120_LAUNCHERS, aiMissileAA, type StrikeDoctrine } from './carpet-bombers/doctrine';
import { aiB120Pick, type CarpetHit, type StripPick } from './carpet-bombers/strips';

// ---------------------------------------------------------------- purchases

/** Orders that may wait at an airfield that gets a great bomber. */
const FIELD_QUEUE = 5;

/** How many more B-120s the profile may order now. */
export function aiB120Want(pDef: Readonly<Personality>, now: number, owned: number): number {
  return stillPlanned(pDef.b120, now, owned);
}

/** The B-120s, live and queued at those airfields. */
export function aiB120Count(aiUnits: readonly Unit[], fields: readonly Building[]): number {
  return countOwned(aiUnits, fields, (type) => aiIsB120({ type }));
}

/** The airfield that can take an order for a great aircraft now. */
export function aiB120Field(fields: readonly Building[]): Building | null {
  return fields.find((field) => isWorking(field) && carrierCanQueue(field)) ?? null;
}

function isWorking({ dead, constructing, upgrading, powered, trainQueue }: Building): boolean {
  return !dead && !constructing && !upgrading && powered && trainQueue.length < FIELD_QUEUE;
}

/** What is left of a purchase plan. */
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

/** What a pass over the carpet bombers knows, and what it can do. */
interface B120PassContext extends StrikeDoctrine {
  st: AIState;
  now: number;
  /** The size of a tile, in pixels. */
  tile: number;
  bombers: readonly Unit[];
  /** The enemy buildings that may be struck, and all enemy anti-air that is known. */
  buildings: readonly Building[];
  aa: readonly Entity[];
  score: (building: Building) => number;
  home: (bomber: Unit) => Point;
  ready: (bomber: Unit) => boolean;
  /** Answers why the bomber can't fly the run; empty when it does. */
  issueRun: (bomber: Unit, cx: number, cy: number, ang: number) => string;
  recall: (bomber: Unit) => void;
  log: (message: string) => void;
}

/** Seconds between two strikes of one side, and between two notes that its bombers wait. */
const AI_B120_STRIKE_EVERY = 20;
const HOLD_LOG_S = 60;
/** A strike waits for so many bombers, unless the side has fewer. */
const AI_B120_GROUP = 2;
/** What a launcher counts for when only what matters most may be struck. */
const AI_B120_LAUNCHER_MULT = 3;

/** Whether a unit is a carpet bomber. */
export function aiIsB120(u: { type: UnitType }): boolean {
  return UDEF[u.type].carpetBomb !== undefined;
}

/** Calls idle bombers home, and sends the ready ones over the best strip; answers the strip that was flown. */
export function aiB120Pass(ctx: B120PassContext): StripPick | null {
  const { st, now, bombers, sides } = ctx;
  const ready = readyBombers(ctx);
  if (sides === false || ready.length === 0 || ready.length < Math.min(AI_B120_GROUP, bombers.length)) return null;
  if (now < st.b120StrikeAt) return null;
  const targets = sides ? ctx.buildings.filter(({ side }) => sides.has(side)) : ctx.buildings;
  if (targets.length === 0) return null;
  const out: { best: StripPick | null } = { best: null };
  const pick = chooseStrip(ctx, ready, targets, out);
  if (!pick) {
    noteHold(ctx, ready.length, out.best);
    return null;
  }
  st.b120StrikeAt = now + AI_B120_STRIKE_EVERY;
  return flyStrip(ctx, ready, pick) > 0 ? pick : null;
}

/** The parked bombers that can fly. Those that circle with nothing to do are called home to rearm. */
export function readyBombers({
  bombers,
  ready,
  recall,
}: Pick<B120PassContext, 'bombers' | 'ready' | 'recall'>): Unit[] {
  const parked: Unit[] = [];
  for (const bomber of bombers) {
    if (bomber.dead) continue;
    if (bomber.state === 'docked') {
      if (ready(bomber)) parked.push(bomber);
    } else if (bomber.state === 'idle' && !bomber.carpetRun && !bomber.returningToBase) {
      recall(bomber);
    }
  }
  return parked;
}

function chooseStrip(
  ctx: B120PassContext,
  ready: readonly Unit[],
  targets: readonly Building[],
  out: { best: StripPick | null },
): StripPick | null {
  const { tile, focus, aa } = ctx;
  const lead = ready[0];
  const { attack, aoeRadius = tile, stealth = 0, carpetBomb } = UDEF[lead.type];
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
    return ctx.score(building) * (focus && AI_B120_LAUNCHERS.has(building.type) ? AI_B120_LAUNCHER_MULT : 1);
  };
  const search = { aa, score, home: ctx.home(lead), cb: carpetBomb, tile, seePx: stealth * tile };
  return aiB120Pick(targets, search, hit, out, focus);
}

function noteHold({ st, now, aa, log }: B120PassContext, ready: number, best: StripPick | null): void {
  if (now - st.b120HoldLog < HOLD_LOG_S) return;
  st.b120HoldLog = now;
  const run = best ? `best run ${best.type} #${best.id} value=${Math.round(best.v)}` : 'no known target';
  log(`B120 HOLD ${ready} ready: ${run}, ${aa.length} anti-air known`);
}

/** Orders the runs; answers how many bombers fly. One that can't leaves its strip to the next. */
function flyStrip({ issueRun, log, focus }: B120PassContext, ready: readonly Unit[], pick: StripPick): number {
  const { cx, cy, ang, stack } = pick;
  let flying = 0;
  for (const bomber of ready) {
    const { carpetBomb } = UDEF[bomber.type];
    const aside = stack || !carpetBomb ? 0 : carpetParallelOffset(flying, carpetBomb);
    if (!issueRun(bomber, cx - Math.sin(ang) * aside, cy + Math.cos(ang) * aside, ang)) flying++;
  }
  if (flying > 0) {
    const notes = `${stack && flying > 1 ? ' (stacked)' : ''}${focus ? ' (high value)' : ''}`;
    log(`B120 STRIKE ${flying} -> ${pick.type} #${pick.id} value=${Math.round(pick.v)}${notes}`);
  }
  return flying;
}
