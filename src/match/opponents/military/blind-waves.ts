import { getLivingBuilding, type Unit } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { type SideKey, TILE } from '../../world/match-setup';
import { random } from '../../world/random';
import type { Point } from '../../world/records/geometry';
import { match } from '../../world/state';
import { UDEF } from '../../world/units';
import { aiChatWaveLeft } from '../chat/match-events';
import { isInMatch } from '../defeat';
import { aiHomePoint } from '../economy/docks';
import type { FoeSpawn } from '../knowledge/memory';
import { aiMayGuess } from '../knowledge/sight';
import { notesOn } from '../notes';
import type { Turn } from '../turn';
import { aiBuildingKills, aiWaveNote } from './escalation';
import { aiLandReachable } from './reach';
import { centreOf } from './wave-launch/prongs';
import { aiWaveCommitFor, isCommitted, queueMove } from './wave-orders';

/*
 * A wave without a known target marches to a rival's start position, which every side knows, and fights what it meets.
 * What it sees there gives the next wave its targets.
 */

/** Seconds for which a start position counts as seen lately. */
const AI_SCOUT_FRESH_S = 150;
/**
 * Added to the sort key of start positions seen lately, so that they come after all others. It is larger than any
 * distance on a map, in pixels.
 */
const FRESH_KEY = 1e9;
/** How far around the rival's start position the units spread, in pixels. */
const SPREAD = 2 * TILE;
/** How many seconds a march takes when none of its units has a speed. */
const MARCH_S = 120;

/** Sends a wave at a rival's start position when no target is known; `want` is the preferred rival. */
export function aiSpawnWave(
  t: Turn,
  attackers: readonly Unit[],
  want: SideKey | null | undefined,
  force: boolean,
): boolean {
  const { side, calm, knowledge, military, now } = t;
  const isMeasuredRaid = calm.calmRaidSide !== null && !calm.calmRevengeNow;
  if (!force && (isMarchOut(t) || isMeasuredRaid)) return false;
  const origin = getLivingBuilding(t.cmdCenter) ?? centreOf(attackers);
  const start = aiScoutSpawn(knowledge.foeSpawns ?? [], want, origin.x, origin.y, now, isInMatch);
  if (!start) return false;
  const sent = isAcrossWater(origin, start) ? attackers.filter(crossesWater) : attackers;
  if (sent !== attackers && sent.length < 2) {
    military.crossWaterSuppressions++;
    hooks.aiLog?.(
      side,
      `ATTACK SUPPRESSED: nothing known and ${start.side}'s start is across water, saving for transport (x${military.crossWaterSuppressions})`,
    );
    return false;
  }
  march(t, sent, start);
  const distance = Math.hypot(start.x - origin.x, start.y - origin.y);
  military.scoutUntil = now + marchSeconds(sent, distance);
  const kind = want === start.side && aiMayGuess(t, start.side) ? 'GUESS' : 'SCOUT';
  const place = `${start.side}'s start (${Math.floor(start.x)},${Math.floor(start.y)}) @${Math.round(distance / TILE)}t`;
  hooks.aiLog?.(
    side,
    `ATTACK ${kind}: nothing known${want ? ` of ${want}` : ''}, ${sent.length} units attack-move to ${place}`,
  );
  aiChatWaveLeft(t, sent, start.side, force && sent === attackers);
  return true;
}

/** Whether an earlier march is still under way. A march whose units are lost no longer counts. */
function isMarchOut({ side, military, now, units }: Turn): boolean {
  if (now >= military.scoutUntil) return false;
  if (military.pendingAttackOrders.length > 0) return true;
  return units.some((unit) => notesOn(unit).waveTargetId === null && isCommitted(unit));
}

/** Only on island maps can water lie between two bases. */
function isAcrossWater(origin: Point, { x, y }: FoeSpawn): boolean {
  return match.islandMaps && !aiLandReachable(origin.x, origin.y, { type: 'COMMAND_CENTER', x, y });
}

function crossesWater({ type }: Unit): boolean {
  return UDEF[type].moveType === 'air' || UDEF[type].moveType === 'sea';
}

function march(t: Turn, sent: readonly Unit[], start: FoeSpawn): void {
  const { side, military, calm } = t;
  military.waveId = military.waveIdPending;
  if (calm.calmRaidSide !== null) {
    calm.calmRaidSent = sent.length;
    calm.calmRaidSentIds = sent.map(({ id }) => id);
  }
  aiWaveNote(t, sent.length, aiBuildingKills(side));
  for (const unit of sent) {
    // A ship goes to the nearest point of its own water.
    const { x, y } = aiHomePoint(unit, start.x, start.y);
    queueMove(t, unit, { x: x + randomOffset(), y: y + randomOffset() });
  }
}

function randomOffset(): number {
  return (random() * 2 - 1) * SPREAD;
}

/** The march takes as long as its slowest unit. */
function marchSeconds(sent: readonly Unit[], distance: number): number {
  let slowest = Number.POSITIVE_INFINITY;
  for (const { type } of sent) if (UDEF[type].speed > 0) slowest = Math.min(slowest, UDEF[type].speed);
  return slowest === Number.POSITIVE_INFINITY ? MARCH_S : aiWaveCommitFor(distance, slowest);
}

/**
 * The start position that a wave from (ox, oy) marches to: the wanted rival's, else the nearest one not seen lately,
 * else the one seen longest ago. `live` says whether a side is still in the match.
 */
export function aiScoutSpawn(
  spawns: readonly FoeSpawn[],
  want: SideKey | null | undefined,
  ox: number,
  oy: number,
  now: number,
  live: (side: SideKey) => boolean,
): FoeSpawn | null {
  let best: FoeSpawn | null = null;
  let bestKey = Number.POSITIVE_INFINITY;
  for (const spawn of spawns) {
    if (!live(spawn.side)) continue;
    if (spawn.side === want) return spawn;
    const isFresh = spawn.seenAt >= 0 && now - spawn.seenAt < AI_SCOUT_FRESH_S;
    const key = isFresh ? FRESH_KEY + spawn.seenAt : Math.hypot(spawn.x - ox, spawn.y - oy);
    if (key >= bestKey) continue;
    best = spawn;
    bestKey = key;
  }
  return best;
}
