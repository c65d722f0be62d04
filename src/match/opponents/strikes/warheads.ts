import type { Building, Unit } from '../../world/entity';
import { combatQuery } from '../../world/grids';
import { hooks } from '../../world/hooks';
import type { SideKey } from '../../world/match-setup';
import { peaceStrikeRefusal } from '../../world/peace';
import type { Point } from '../../world/records/geometry';
import { field } from '../../world/state';
import { AI_CALM_NUKE_REPLY_CD, AI_CALM_NUKE_REPLY_THRESH } from '../calm/deterrent';
import { aiCalmOpenSide, aiCalmSpend, aiCalmTargetOk } from '../calm/grievances';
import { aiChatRival } from '../chat/addressees';
import { aiChatEvent } from '../chat/candidates';
import type { FoeSpawn } from '../knowledge/memory';
import { AI_HOLD_FIRE_RAGE } from '../military/rage';
import { isWithin } from '../places';
import type { Turn } from '../turn';
import { aiBlastHitsFriends } from './doctrine';
import { countCover, isPackMember, mayGuess, orderSilo, type SiloPass } from './silo-targets';
import { aiSplitterScore, NUKE_BLAST, NUKE_REACH, SPLITTER_BLAST, warheadScore } from './warhead-score';

/* Whether the side may fire a nuclear warhead or a Splitter, at what, and from which silo. It fires one at a time. */

/** The score that a target needs, and the one that it needs while the directive forces a strike. */
const NUKE_SCORE = 50;
const FORCED_NUKE_SCORE = 10;
/** Seconds between two warheads. */
const NUKE_PAUSE_S = 12;
/** Seconds before another warhead is aimed at the same place: what still stands there is well defended. */
const SAME_AIM_REPEAT_S = 180;

/**
 * A rival's start position that the side can't see scores at least this much, before deductions. At most one warhead is
 * aimed at it in this many seconds.
 */
const AI_GUESS_NUKE_SCORE = 50;
const AI_GUESS_NUKE_REPEAT_S = 180;

/** Units are a target if, within this radius in pixels, there are at least this many of them. */
const CLUSTER_RADIUS = 300;
const LEAST_CLUSTER = 4;

/** A target this near to a radiation cloud, in pixels, loses this much of its score. */
const FALLOUT_RADIUS = 200;
const FALLOUT_COST = 30;
/** A target under missile defence keeps only this share of its score. */
const COVERED_SHARE = 0.3;

/** A point that might be worth a warhead. */
interface Aim extends Point {
  side: SideKey;
  /** The rival's start position, if the side aims there without seeing it. */
  guess: FoeSpawn | null;
}

interface Strike {
  aim: Aim;
  silo: Building;
  score: number;
  splits: boolean;
}

/** Fires one warhead at the best target, if any target is worth it. */
export function fireWarhead(pass: SiloPass): void {
  const { t, nuclear, splitters } = pass;
  if (nuclear.length + splitters.length === 0) return;
  announceWarhead(t);
  const isReply = isCalmReplying(t);
  if (t.phase < 3 || t.strikes.nukeCooldown > 0 || (isHeld(t) && !isReply)) return;
  const threshold = scoreNeeded(t, isReply);
  const strike = bestStrike(pass);
  if (!strike || strike.score < threshold || !orderSilo(strike.silo, strike.aim.x, strike.aim.y)) return;
  book(t, strike, threshold, isReply);
}

function announceWarhead(t: Turn): void {
  const { side, strikes } = t;
  if (strikes.chatNukeReadySaid) return;
  strikes.chatNukeReadySaid = true;
  aiChatEvent(side, 'nuke_ready', { to: aiChatRival(t) });
}

// ---------------------------------------------------------------- may it fly?

/** A side that doesn't strike first keeps its warhead until its rage meter is full. */
function isHeld({ pDef, now, military }: Turn): boolean {
  if (!pDef.holdFire || military.rageCooldownUntil > now) return false;
  return (military.rageMeter ?? 0) < pDef.rageThreshold * AI_HOLD_FIRE_RAGE;
}

function isCalmReplying({ pDef, now, calm }: Turn): boolean {
  if (!pDef.calm) return false;
  if (aiCalmOpenSide(calm.grudge, 'nuke') || aiCalmOpenSide(calm.grudge, 'silo')) return true;
  return (calm.calmEsc?.level ?? 0) >= 2 && (calm.calmEsc?.until ?? 0) > now;
}

function scoreNeeded({ directive }: Turn, isReply: boolean): number {
  if (directive?.forceNuke) return FORCED_NUKE_SCORE;
  return isReply ? AI_CALM_NUKE_REPLY_THRESH : NUKE_SCORE;
}

// ---------------------------------------------------------------- what is worth it

/**
 * The strike with the highest score. Of equal ones, the first target wins, and a nuclear warhead wins against a
 * Splitter.
 */
function bestStrike(pass: SiloPass): Strike | null {
  const { t, buildings, units, shields, nuclear, splitters } = pass;
  const aims = listAims(pass).filter((aim) => !peaceStrikeRefusal(t.side, aim.x, aim.y) && !wasAimedAt(t, aim));
  let best: Strike | null = null;
  for (const aim of aims) {
    const silo = inReach(nuclear, aim);
    if (!silo) continue;
    let score = atLeastGuess(aim, warheadScore(aim.x, aim.y, buildings, units)) - falloutCost(aim);
    if (countCover(shields, aim.x, aim.y) > 0) score *= COVERED_SHARE;
    if (isBetter(t, best, aim, score, NUKE_BLAST)) best = { aim, silo, score, splits: false };
  }
  for (const aim of aims) {
    const silo = inReach(splitters, aim);
    if (!silo) continue;
    const worth = aiSplitterScore(silo.x, silo.y, aim.x, aim.y, buildings, units, shields);
    const score = atLeastGuess(aim, worth) - falloutCost(aim);
    if (isBetter(t, best, aim, score, SPLITTER_BLAST)) best = { aim, silo, score, splits: true };
  }
  return best;
}

function wasAimedAt({ now, strikes }: Turn, aim: Aim): boolean {
  return strikes.nukeStrikeLog.some(
    (strike) => now - strike.time < SAME_AIM_REPEAT_S && isWithin(strike, aim, NUKE_BLAST),
  );
}

function inReach(silos: readonly Building[], { x, y }: Point): Building | undefined {
  return silos.find((silo) => (silo.x - x) ** 2 + (silo.y - y) ** 2 <= NUKE_REACH * NUKE_REACH);
}

function atLeastGuess({ guess }: Aim, score: number): number {
  return guess ? Math.max(AI_GUESS_NUKE_SCORE, score) : score;
}

function falloutCost({ x, y }: Point): number {
  const glows = field.radiationClouds.some((cloud) => (cloud.x - x) ** 2 + (cloud.y - y) ** 2 < FALLOUT_RADIUS ** 2);
  return glows ? FALLOUT_COST : 0;
}

function isBetter({ side }: Turn, best: Strike | null, { x, y }: Point, score: number, blast: number): boolean {
  return score > (best?.score ?? 0) && !aiBlastHitsFriends(side, x, y, blast);
}

// ---------------------------------------------------------------- where it might go

/** Every building, every group of units, and every start position of a rival that the side may fire at blindly. */
function listAims(pass: SiloPass): Aim[] {
  const { t, buildings, units } = pass;
  const aims: Aim[] = [];
  for (const { x, y, side } of buildings) if (mayNuke(t, side)) aims.push({ x, y, side, guess: null });
  addClusters(t, units, aims);
  for (const spawn of t.knowledge.foeSpawns ?? []) {
    const { x, y, side, nukedAt } = spawn;
    if (t.now - nukedAt < AI_GUESS_NUKE_REPEAT_S || !mayNuke(t, side) || !mayGuess(t, side)) continue;
    aims.push({ x, y, side, guess: spawn });
  }
  return aims;
}

function mayNuke(t: Turn, side: SideKey): boolean {
  return !t.pDef.calm || aiCalmTargetOk(t, side, 'nuke');
}

function addClusters(t: Turn, units: readonly Unit[], aims: Aim[]): void {
  const taken = new Set<Unit>();
  for (const seed of units) {
    if (taken.has(seed) || !mayNuke(t, seed.side)) continue;
    const cluster = clusterAround(t, seed, taken);
    if (cluster.length < LEAST_CLUSTER) continue;
    let x = 0;
    let y = 0;
    for (const unit of cluster) {
      taken.add(unit);
      x += unit.x / cluster.length;
      y += unit.y / cluster.length;
    }
    aims.push({ x, y, side: seed.side, guess: null });
  }
}

function clusterAround(t: Turn, seed: Unit, taken: ReadonlySet<Unit>): Unit[] {
  const cluster = [seed];
  for (const entity of combatQuery(seed.x, seed.y, CLUSTER_RADIUS)) {
    if (entity === seed || !isPackMember(t, entity) || taken.has(entity)) continue;
    if ((entity.x - seed.x) ** 2 + (entity.y - seed.y) ** 2 < CLUSTER_RADIUS ** 2) cluster.push(entity);
  }
  return cluster;
}

// ---------------------------------------------------------------- the books

function book(t: Turn, { aim, score, splits }: Strike, threshold: number, isReply: boolean): void {
  const { side, now, pDef, calm } = t;
  const { x, y, guess } = aim;
  const at = `(${Math.floor(x)},${Math.floor(y)})`;
  const why = guess ? ` (guess: ${aim.side}'s start)` : '';
  hooks.aiLog?.(side, `NUKE LAUNCH at ${at} score=${score} threshold=${threshold}${why}${splits ? ' [splitter]' : ''}`);
  if (pDef.calm) aiCalmSpend(calm.grudge, aim.side, 'nuke');
  if (guess) guess.nukedAt = now;
  aiChatEvent(side, 'nuke_fired', { to: aim.side });
  noteStrike(t, aim, { pause: isReply ? AI_CALM_NUKE_REPLY_CD : NUKE_PAUSE_S });
}

/**
 * Starts the pause after a warhead and records its target. `isFollowed` means that a wave is already planned to attack
 * there next.
 */
export function noteStrike(
  { now, strikes }: Turn,
  { x, y }: Point,
  { isFollowed = false, pause = NUKE_PAUSE_S }: { isFollowed?: boolean; pause?: number },
): void {
  strikes.nukeCooldown = pause;
  strikes.nukeStrikeLog = strikes.nukeStrikeLog.filter(({ time }) => now - time < SAME_AIM_REPEAT_S);
  strikes.nukeStrikeLog.push({ x, y, time: now, followedUp: isFollowed, pushExploited: false });
}
