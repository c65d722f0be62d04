import { getById, type Unit } from '../../world/entity';
import { TILE } from '../../world/match-setup';
import { random } from '../../world/random';
import { aiEnemyBuildings } from '../knowledge/sight';
import type { NukeStrikeNote } from '../strikes/memory';
import type { Turn } from '../turn';
import { gather } from './gather';
import { launchAttack } from './wave-launch';
import { isAttackHeld } from './wave-schedule';

/*
 * The army also attacks between its scheduled waves: when it has grown large, after a strike with a warhead, and when
 * it crowds its base. Profiles with `turtle` never do this.
 */

// ---------------------------------------------------------------- everything at once

/**
 * An all-in attack needs an army of this many units, of which at least this many can leave. It is tried this many times
 * a second, on average.
 */
const ALL_IN_ARMY = 30;
const LEAST_ALL_IN = 20;
const ALL_IN_TRIES = 0.9;

/** Now and then attacks with the whole army at once. Runs every turn, but acts only by chance. */
export function allIn(t: Turn): void {
  if (t.pDef.turtle || t.units.length < ALL_IN_ARMY || isAttackHeld(t) || random() >= ALL_IN_TRIES * t.dt) return;
  const force = gather(t, t.units, 'allIn');
  if (force.length < LEAST_ALL_IN) return;
  t.military.attackTimer = 0;
  dissolvePatrol(t);
  launchAttack(t, force);
}

/** Ends the patrol of all aircraft except Rapiers, so that they join the attack. */
function dissolvePatrol({ military }: Turn): void {
  for (const id of military.airPatrolIds) if (getById(id)?.type !== 'RAPIER') military.airPatrolIds.delete(id);
}

// ---------------------------------------------------------------- behind a warhead

/** After firing a warhead, the side may attack in these two periods, in seconds: a first assault, then a push. */
const FOLLOW_UP_S = { from: 4, until: 6 } as const;
const PUSH_S = { from: 12, until: 30 } as const;
/** The fewest units for an attack after a warhead. */
const LEAST_BEHIND_NUKE = 4;
/** A push needs an enemy building within this many pixels of the strike. */
const STRUCK_AREA = 500;

/** Lets the army attack soon after the side has fired a warhead. Runs every turn. */
export function followUpNukes(t: Turn): void {
  if (t.pDef.turtle) return;
  for (const strike of t.strikes.nukeStrikeLog) {
    const passed = t.now - strike.time;
    if (!strike.followedUp && passed >= FOLLOW_UP_S.from && passed < FOLLOW_UP_S.until) {
      strike.followedUp = true;
      followUp(t);
    } else if (!strike.pushExploited && passed >= PUSH_S.from && passed < PUSH_S.until) {
      strike.pushExploited = true;
      push(t, strike);
    }
  }
}

function followUp(t: Turn): void {
  const force = leaveSomeHome(gather(t, t.units, 'nukeFollowUp'));
  if (force.length < LEAST_BEHIND_NUKE || isAttackHeld(t)) return;
  launchAttack(t, force);
  t.military.attackTimer = 0;
}

function push(t: Turn, strike: NukeStrikeNote): void {
  if (!aiEnemyBuildings(t).some(({ x, y }) => Math.hypot(x - strike.x, y - strike.y) < STRUCK_AREA)) return;
  const force = gather(t, t.idle, 'nukePush');
  if (force.length < LEAST_BEHIND_NUKE || isAttackHeld(t)) return;
  launchAttack(t, force);
  t.military.attackTimer = 0;
}

// ---------------------------------------------------------------- a crowded base

/**
 * Idle units crowd the base if they are within this many tiles of the base point. At least this many are a crowd, and
 * an attack needs at least this many of them.
 */
const CROWDED_RADIUS = 20;
const CROWD = 5;
const LEAST_SWEPT = 3;
/** The smallest wave for a profile without `minWaveSize`. */
const SWEEP_FLOOR = 8;

/** Sends away the idle units that crowd the base. Runs every 20 s. */
export function sweepCongestion(t: Turn): void {
  if (t.pDef.turtle || isAttackHeld(t)) return;
  // Units that were idle when the turn began may have been sent to defend the base since then.
  const crowd = gather(t, t.idle, 'congestion').filter(
    ({ state, x, y }) => state === 'idle' && Math.hypot(x - t.bx, y - t.by) <= CROWDED_RADIUS * TILE,
  );
  if (crowd.length < CROWD) return;
  const force = leaveSomeHome(crowd);
  if (force.length >= LEAST_SWEPT) launchAttack(t, force, { waveFloor: t.pDef.minWaveSize ?? SWEEP_FLOOR });
}

/** Returns the units that leave. One in ten stays at home, but at least two do. */
function leaveSomeHome(units: Unit[]): Unit[] {
  return units.slice(Math.max(2, Math.floor(units.length * 0.1)));
}
