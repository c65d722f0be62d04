import { BDEF } from '../../../world/buildings';
import { type Building, getLivingBuilding } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import { type SideKey, TILE } from '../../../world/match-setup';
import type { Point } from '../../../world/records/geometry';
import { frame } from '../../../world/state';
import { aiCalmRaidTarget } from '../../calm/answers';
import { aiCanTarget } from '../../knowledge/sight';
import type { Turn } from '../../turn';
import {
  AI_TGT_TIRED_MULT,
  AI_TGT_TIRED_S,
  AI_TGT_TRIES,
  aiPickProngs,
  aiTargetFatigue,
  aiTargetHpFrac,
  aiTargetIsFinisher,
  aiTargetPriority,
  aiTargetScore,
  aiTargetTryNote,
  aiTargetTryPrune,
} from '../target-choice';
import type { Launch, WaveTarget } from './launch';

export const MAX_PRONGS = 3;
/** The least distance between the targets of two prongs, in pixels. */
const PRONG_SPREAD = 24 * TILE;
/** Buildings of the rival that the strategist prefers are worth this many times as much. */
const AI_FOCUS_MULT = 1.5;

/** What the side knows of one rival's base. */
interface KnownBase {
  buildings: number;
  production: number;
}

/** Every known enemy building that this wave may attack, with its worth. */
export function findTargets(launch: Launch): WaveTarget[] {
  const { t } = launch;
  const known = frame.frameBuildings.filter((building) => !building.dead && aiCanTarget(t, building));
  const bases = countBases(known);
  const targets: WaveTarget[] = [];
  for (const e of known) {
    if (mayStrike(launch, e)) targets.push({ e, score: worthOf(launch, e, bases.get(e.side)!), dist: 0, adj: 0 });
  }
  return targets;
}

/** Counts each rival's buildings separately: a strong rival must not hide that another is nearly beaten. */
function countBases(known: readonly Building[]): Map<SideKey, KnownBase> {
  const bases = new Map<SideKey, KnownBase>();
  for (const { side, type, constructing } of known) {
    let base = bases.get(side);
    if (!base) {
      base = { buildings: 0, production: 0 };
      bases.set(side, base);
    }
    base.buildings++;
    if (!constructing && BDEF[type].canTrain) base.production++;
  }
  return bases;
}

function mayStrike({ t, punishSide }: Launch, { side, type }: Building): boolean {
  if (punishSide && side !== punishSide) return false;
  const isMeasuredRaid = t.calm.calmRaidSide !== null && !t.calm.calmRevengeNow;
  return !isMeasuredRaid || aiCalmRaidTarget(type);
}

function worthOf({ t, focusSide }: Launch, e: Building, { buildings, production }: KnownBase): number {
  const hpFrac = aiTargetHpFrac(e);
  let worth = aiTargetScore(e.type, hpFrac, buildings, production);
  if (!aiTargetIsFinisher(e.type, hpFrac, buildings, production))
    worth *= aiTargetFatigue(t.military.tgtTry, e.id, t.now);
  return e.side === focusSide ? worth * AI_FOCUS_MULT : worth;
}

// ---------------------------------------------------------------- order

/** Where waves start: at the Command Center, or at the base tile if there is no Command Center. */
export function homeOf(t: Turn): Point {
  return getLivingBuilding(t.cmdCenter) ?? { x: t.baseX * TILE, y: t.baseY * TILE };
}

/** Sorts the targets by their worth, which falls with the distance. Of equal targets, the nearer comes first. */
export function rankTargets({ t }: Launch, targets: WaveTarget[]): void {
  const home = homeOf(t);
  for (const target of targets) {
    target.dist = Math.hypot(target.e.x - home.x, target.e.y - home.y);
    target.adj = aiTargetPriority(target.score, target.dist / TILE);
  }
  targets.sort((a, b) => b.adj - a.adj || a.dist - b.dist);
}

/** Moves the targets for the prongs to the front: the best ones that lie far apart. */
export function spreadProngs(sorted: readonly WaveTarget[]): WaveTarget[] {
  const picked = aiPickProngs(sorted, MAX_PRONGS, PRONG_SPREAD);
  return [...picked, ...sorted.filter((target) => !picked.includes(target))];
}

// ---------------------------------------------------------------- books

/** Counts an attack on each of the first targets, and records the best one for the carriers and warships. */
export function noteTries({ t }: Launch, targets: readonly WaveTarget[]): void {
  const { side, now, military } = t;
  const first = targets.slice(0, MAX_PRONGS);
  for (const { e } of first) {
    if (!aiTargetTryNote(military.tgtTry, e.id, now, aiTargetHpFrac(e))) continue;
    hooks.aiLog?.(
      side,
      `TARGET RESTED: ${placeOf(e)} -- ${AI_TGT_TRIES} waves, no progress; worth ${AI_TGT_TIRED_MULT}x for ${AI_TGT_TIRED_S}s`,
    );
  }
  aiTargetTryPrune(military.tgtTry, now);
  military.waveStrikeId = targets[0].e.id;
  military.waveStrikeAt = now;
  hooks.aiLog?.(side, `ATTACK TARGETS: ${first.map(describe).join(', ')}`);
}

function describe({ e, score, adj, dist }: WaveTarget, i: number): string {
  return `prong${i + 1}→${placeOf(e)} score=${score} prio=${adj.toFixed(1)} @${Math.round(dist / TILE)}t`;
}

function placeOf({ type, x, y }: Building): string {
  return `${type}(${Math.floor(x)},${Math.floor(y)})`;
}
