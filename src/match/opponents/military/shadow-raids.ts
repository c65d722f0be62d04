import { fireShadowDrone } from '../../strikes/shadow-launcher';
import { isFinished } from '../../world/building-states';
import type { Building } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { TILE } from '../../world/match-setup';
import { peaceStrikeRefusal } from '../../world/peace';
import { random } from '../../world/random';
import { match } from '../../world/state';
import { aiCalmSpend, aiCalmTargetOk } from '../calm/grievances';
import { aiCanTarget } from '../knowledge/sight';
import { getAllBuildings } from '../own';
import { distanceToNearest } from '../places';
import { aiBuildingsInEntityOrder, aiDronePriority } from '../strikes/doctrine';
import { type Cover, countCover, stockedShields } from '../strikes/silo-targets';
import type { Turn } from '../turn';

/*
 * A side fires its Shadow Drones as soon as they are ready. Some sides save them up for volleys instead, and so does
 * every side that has lost more than half of its drones. These sides wait until most launchers are ready and fire them
 * together, first at the missile shields.
 */

/** Seconds between two volleys: `late` in phase 3, `early` before it. */
const VOLLEY_S = { land: { late: 4, early: 7 }, islands: { late: 3, early: 5 } } as const;

/** How many drones must have been sent before losses count, and the share of losses that is too high. */
const LEAST_SENT = 6;
const TOO_MANY_LOST = 0.5;
/** A raid waits until at least this many launchers are ready, and this share of all launchers. */
const LEAST_RAID = 4;
const RAID_SHARE = 0.6;
/** The most drones that a volley fires at one shield. */
const MOST_PER_SHIELD = 4;

/**
 * Targets with a low rank are hit first. The rank rises by 1 for each `STEP_PX` pixels of distance, and by
 * `COVERED_RANK` under a missile shield.
 */
const STEP_PX = 8 * TILE;
const COVERED_RANK = 5;
/** If the enemy has shields and no target has a lower rank than this, only raids fire drones. */
const HOPELESS_RANK = 9;

interface Ranked {
  building: Building;
  rank: number;
}

/** Fires Shadow Drones at known enemy buildings. Runs every turn, but fires only every few seconds. */
export function raidWithShadowDrones(t: Turn): void {
  const { pDef, dt, military } = t;
  if (pDef.noShadowDrones) return;
  learnFromLosses(t);
  military.aiShadowTimer += dt;
  if (military.aiShadowTimer <= VOLLEY_S[match.islandMaps ? 'islands' : 'land'][t.phase === 3 ? 'late' : 'early'])
    return;
  military.aiShadowTimer = 0;
  const launchers = getAllBuildings(t, 'SHADOW_LAUNCHER').filter(isFinished);
  const ready = launchers.filter(({ powered, ammo, attackTimer }) => powered && (ammo ?? 0) > 0 && attackTimer <= 0);
  const isRaid = military.shadowRaidMode === true && launchers.length >= LEAST_RAID;
  const needed = isRaid ? Math.max(LEAST_RAID, Math.floor(RAID_SHARE * launchers.length)) : 1;
  if (ready.length >= needed) fireVolley(t, ready, isRaid, launchers.length);
}

function learnFromLosses({ side, military }: Turn): void {
  const { shadowDroneSent: sent, shadowDroneLost: lost } = military;
  if (military.shadowRaidMode || sent < LEAST_SENT || lost / sent <= TOO_MANY_LOST) return;
  military.shadowRaidMode = true;
  const rate = Math.round((lost / sent) * 100);
  hooks.aiLog?.(side, `SHADOW RAID MODE enabled — ${rate}% drones intercepted (${lost}/${sent})`);
}

function fireVolley(t: Turn, ready: readonly Building[], isRaid: boolean, total: number): void {
  const { side, military } = t;
  const known = aiBuildingsInEntityOrder().filter((building) => isFoe(t, building));
  const shields = known.filter(
    ({ type, powered, constructing }) => type === 'MISSILE_SHIELD' && powered && !constructing,
  );
  const targets = rankTargets(t, known, ready);
  if (targets.length === 0) return;
  const sentBefore = military.shadowDroneSent;
  const used = isRaid ? drainShields(t, shields, ready) : 0;
  const isHopeless = used === 0 && shields.length > 0 && targets[0].rank >= HOPELESS_RANK;
  if (!isHopeless) fireAtTargets(t, targets, ready.slice(used));
  const sent = military.shadowDroneSent - sentBefore;
  if (isRaid && sent > 0) hooks.aiLog?.(side, `SHADOW RAID VOLLEY — ${sent}/${total} launchers fired`);
}

function isFoe(t: Turn, building: Building): boolean {
  return aiCanTarget(t, building) && (!t.pDef.calm || aiCalmTargetOk(t, building.side, 'missile'));
}

// ---------------------------------------------------------------- what to hit

/** The possible targets, the best first. */
function rankTargets(t: Turn, known: readonly Building[], ready: readonly Building[]): Ranked[] {
  const { side, pDef, directive } = t;
  const isCounterBattery = !!(pDef.counterBattery || pDef.calm || directive?.huntLaunchers);
  const cover = stockedShields(known);
  const ranking: Ranked[] = [];
  for (const building of known) {
    if (peaceStrikeRefusal(side, building.x, building.y)) continue;
    const steps = Math.floor(distanceToNearest(building, ready) / STEP_PX);
    const rank = aiDronePriority(building.type, isCounterBattery) + steps + coverCost(cover, building);
    ranking.push({ building, rank });
  }
  return ranking.sort((a, b) => a.rank - b.rank);
}

function coverCost(cover: readonly Cover[], { x, y }: Building): number {
  return countCover(cover, x, y) > 0 ? COVERED_RANK : 0;
}

// ---------------------------------------------------------------- the volley

/** Fires the first drones at the shields, to use up their interceptors; returns how many launchers were used. */
function drainShields(t: Turn, shields: readonly Building[], ready: readonly Building[]): number {
  let used = 0;
  for (const shield of shields) {
    if (peaceStrikeRefusal(t.side, shield.x, shield.y)) continue;
    const until = Math.min(ready.length, used + Math.min(MOST_PER_SHIELD, (shield.ammo ?? 0) + 1));
    for (; used < until; used++) send(t, ready[used], shield);
  }
  return used;
}

/**
 * Each launcher fires at a random one of the best targets. Later launchers choose from more targets, so that a volley
 * spreads out.
 */
function fireAtTargets(t: Turn, targets: readonly Ranked[], launchers: readonly Building[]): void {
  let pool = 0;
  launchers.forEach((launcher, i) => {
    const { rank } = targets[Math.min(i, targets.length - 1)];
    while (pool < targets.length && targets[pool].rank <= rank + 1) pool++;
    const { building } = targets[Math.floor(random() * pool)];
    if (!send(t, launcher, building)) return;
    const place = `${Math.floor(building.x)},${Math.floor(building.y)}`;
    hooks.aiLog?.(t.side, `SHADOW DRONE fired at ${building.type} (${place})`);
  });
}

/** Fires one drone; returns false if the launcher refused and kept the drone. */
function send({ pDef, military, calm }: Turn, launcher: Building, target: Building): boolean {
  if (fireShadowDrone([launcher], target.x, target.y)) return false;
  military.shadowDroneSent++;
  if (pDef.calm) aiCalmSpend(calm.grudge, target.side, 'missile');
  return true;
}
