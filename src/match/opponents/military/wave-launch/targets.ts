import type { BuildingType } from '../../../world/buildings';
import { type Building, getLivingBuilding } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import { type SideKey, TILE } from '../../../world/match-setup';
import type { Point } from '../../../world/records/geometry';
import type { AIBinding } from '../../../world/records/opponents';
import { frame } from '../../../world/state';
import { _aiCalmRaidTarget } from '../../calm/answers';
import { _aiCanTarget } from '../../knowledge/sight';
import {
  _aiPickProngs,
  _aiTargetFatigue,
  _aiTargetHpFrac,
  _aiTargetIsFinisher,
  _aiTargetPriority,
  _aiTargetScore,
  _aiTargetTryNote,
  _aiTargetTryPrune,
  AI_TGT_TIRED_MULT,
  AI_TGT_TIRED_S,
  AI_TGT_TRIES,
} from '../target-choice';
import type { Launch } from './launch';

export const MAX_PRONGS = 3;
/** How far apart the prongs of one wave strike, in pixels. */
const PRONG_SPREAD = 24 * TILE;
/** The extra weight of the rival that the strategist leans on. */
const AI_FOCUS_MULT = 1.5;

const _AI_PRODUCTION_TYPES: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'BARRACKS',
  'VEHICLE_FACTORY',
  'AIRFIELD',
  'NAVAL_DOCK',
  'EXPERIMENTAL_FACTORY',
]);

/** A building that the wave may go for. */
export interface WaveTarget {
  e: Building;
  score: number;
  /** Pixels from home. */
  _dist: number;
  /** The score after the distance. */
  _adj: number;
}

/** What the side knows of one rival's base. */
interface KnownBase {
  buildings: number;
  production: number;
}

/** Every known enemy building that this wave may attack, with its worth. */
export function findTargets(launch: Launch): WaveTarget[] {
  const { st, side } = launch.ai;
  const known = frame._frameBuildings.filter((building) => !building.dead && _aiCanTarget(st, side, building));
  const bases = countBases(known);
  const targets: WaveTarget[] = [];
  for (const e of known) {
    if (mayStrike(launch, e)) targets.push({ e, score: worthOf(launch, e, bases.get(e.side)!), _dist: 0, _adj: 0 });
  }
  return targets;
}

/** Counted for each rival apart: one that is nearly beaten stays so beside a strong one. */
function countBases(known: readonly Building[]): Map<SideKey, KnownBase> {
  const bases = new Map<SideKey, KnownBase>();
  for (const { side, type, constructing } of known) {
    let base = bases.get(side);
    if (!base) {
      base = { buildings: 0, production: 0 };
      bases.set(side, base);
    }
    base.buildings++;
    if (!constructing && _AI_PRODUCTION_TYPES.has(type)) base.production++;
  }
  return bases;
}

function mayStrike({ ai: { st }, punishSide }: Launch, { side, type }: Building): boolean {
  if (punishSide && side !== punishSide) return false;
  const isMeasuredRaid = st._calmRaidSide !== null && !st._calmRevengeNow;
  return !isMeasuredRaid || _aiCalmRaidTarget(type);
}

function worthOf({ ai: { st }, focusSide, now }: Launch, e: Building, { buildings, production }: KnownBase): number {
  const hpFrac = _aiTargetHpFrac(e);
  let worth = _aiTargetScore(e.type, hpFrac, buildings, production);
  if (!_aiTargetIsFinisher(e.type, hpFrac, buildings, production)) worth *= _aiTargetFatigue(st._tgtTry, e.id, now);
  return e.side === focusSide ? worth * AI_FOCUS_MULT : worth;
}

// ---------------------------------------------------------------- order

/** Where waves start from: the Command Center, or the start tile once that is gone. */
export function homeOf({ st, baseX, baseY }: AIBinding): Point {
  return getLivingBuilding(st.cmdCenter) ?? { x: baseX * TILE, y: baseY * TILE };
}

/** Sorts the targets by worth after distance, the nearer first among equals. */
export function rankTargets({ ai }: Launch, targets: WaveTarget[]): void {
  const home = homeOf(ai);
  for (const target of targets) {
    target._dist = Math.hypot(target.e.x - home.x, target.e.y - home.y);
    target._adj = _aiTargetPriority(target.score, target._dist / TILE);
  }
  targets.sort((a, b) => b._adj - a._adj || a._dist - b._dist);
}

/** Puts the targets of the prongs first, which lie apart from each other. */
export function spreadProngs(sorted: readonly WaveTarget[]): WaveTarget[] {
  const picked = _aiPickProngs(sorted, MAX_PRONGS, PRONG_SPREAD);
  return [...picked, ...sorted.filter((target) => !picked.includes(target))];
}

// ---------------------------------------------------------------- books

/** Notes a try at each of the first targets, and the first one for the carriers. */
export function noteTries({ ai: { st, side }, now }: Launch, targets: readonly WaveTarget[]): void {
  const first = targets.slice(0, MAX_PRONGS);
  for (const { e } of first) {
    if (!_aiTargetTryNote(st._tgtTry, e.id, now, _aiTargetHpFrac(e))) continue;
    hooks.aiLog?.(
      side,
      `TARGET RESTED: ${placeOf(e)} -- ${AI_TGT_TRIES} waves, no progress; worth ${AI_TGT_TIRED_MULT}x for ${AI_TGT_TIRED_S}s`,
    );
  }
  _aiTargetTryPrune(st._tgtTry, now);
  st._waveStrikeId = targets[0].e.id;
  st._waveStrikeAt = now;
  hooks.aiLog?.(side, `ATTACK TARGETS: ${first.map(describe).join(', ')}`);
}

function describe({ e, score, _adj, _dist }: WaveTarget, i: number): string {
  return `prong${i + 1}→${placeOf(e)} score=${score} prio=${_adj.toFixed(1)} @${Math.round(_dist / TILE)}t`;
}

function placeOf({ type, x, y }: Building): string {
  return `${type}(${Math.floor(x)},${Math.floor(y)})`;
}
