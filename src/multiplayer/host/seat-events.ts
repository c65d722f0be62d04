import type { SeatKey, SideKey } from '../../match/world/match-setup';
import type { AttackEvent, ImpactEvent } from '../../match/world/records/guest-records';
import { areAllies } from '../../match/world/teams';
import { UDEF } from '../../match/world/units';
import type { TeamVisionGrid, Tick } from '../records/host';
import { unlessEmpty } from '../wire/forms';
import type { BombRecord, MissileRecord, ShellRecord } from '../wire/projectiles';
import type { Snapshot } from '../wire/snapshot';
import { withLaunchInSight } from './launch-points';
import { mpSeatSees, mpSeatSeesArea } from './team-vision';

/**
 * One frame holds at most this many missiles, this many bombs and as many shells, and this many shots and as many
 * impacts. Only what the team sees counts.
 */
const MP_SNAP_MISSILES = 150;
const MP_SNAP_THROWN = 80;
const MP_FRAME_EVENTS = 200;

interface Eyes {
  side: SeatKey;
  vision: TeamVisionGrid;
}

type Shown = Pick<Snapshot, 'missiles' | 'bombs' | 'shells' | 'attacks' | 'impacts' | 'radClouds'>;

/** The projectiles, shots, impacts and fallout that a team sees. */
export function mpSeatRounds(tick: Tick, side: SeatKey, vision: TeamVisionGrid): Shown {
  const eyes = { side, vision };
  const { bombs, shells } = tick.flights;
  const { attacks, impacts, radClouds } = tick.events;
  return {
    missiles: unlessEmpty(missilesFor(eyes, tick)),
    bombs: unlessEmpty(thrownFor(eyes, bombs)),
    shells: unlessEmpty(thrownFor(eyes, shells)),
    attacks: unlessEmpty(attacksFor(eyes, attacks)),
    impacts: unlessEmpty(impactsFor(eyes, impacts)),
    // An empty list says that the clouds which the team saw are out of sight.
    radClouds: radClouds.length > 0 ? radClouds.filter((cloud) => isSeen(eyes, cloud)) : undefined,
  };
}

function isSeen({ vision }: Eyes, { x, y }: { x: number; y: number }): boolean {
  return mpSeatSees(x, y, vision);
}

function isOwn({ side }: Eyes, round: { side: SideKey }): boolean {
  return areAllies(round.side, side);
}

/** If there are more than `most` items, keeps only those with the lowest ranks. Of equal ranks, the first ones stay. */
function firstOf<Item>(items: Item[], most: number, rankOf: (item: Item) => number): Item[] {
  return items.length <= most ? items : items.sort((a, b) => rankOf(a) - rankOf(b)).slice(0, most);
}

// ---------------------------------------------------------------- what flies

function missilesFor(eyes: Eyes, tick: Tick): MissileRecord[] {
  const shown = tick.flights.missiles.filter(
    (missile) => isOwn(eyes, missile) || isSeen(eyes, missile) || comesIntoSight(eyes, missile),
  );
  const rankOf = (missile: MissileRecord) => (isWeighty(missile) ? 0 : isOwn(eyes, missile) ? 1 : 2);
  return firstOf(shown, MP_SNAP_MISSILES, rankOf).map((missile) =>
    isOwn(eyes, missile) ? missile : asEnemiesSee(missile, tick),
  );
}

/** Missiles are sent this long before they come into sight, since a guest moves them itself between snapshots. */
const MP_IM_ROUND_AHEAD_SECONDS = 1;
const STEP_SECONDS = 0.05;

function comesIntoSight({ vision }: Eyes, { x, y, vx, vy }: MissileRecord): boolean {
  for (let ahead = STEP_SECONDS; ahead <= MP_IM_ROUND_AHEAD_SECONDS; ahead += STEP_SECONDS) {
    if (mpSeatSees(x + vx * ahead, y + vy * ahead, vision)) return true;
  }
  return false;
}

/** Whether a missile must not be left out: a warhead that strikes bases, or an interceptor. */
function isWeighty({ siloMissile, tacticalMissile, scudMissile, interceptor }: MissileRecord): boolean {
  return !!(siloMissile || tacticalMissile || scudMissile || interceptor);
}

/** The flames of enemy missiles flicker with a clock that restarts after this many seconds, to fit into two bytes. */
const FLICKER_SECONDS = 300;

/**
 * Enemies must learn neither a missile's launcher nor its target. The missile's age would show how far it has flown, so
 * the game time is sent in its place. All enemies get the same record, so that its bytes are written only once.
 */
function asEnemiesSee(missile: MissileRecord, { enemyMissiles, common }: Tick): MissileRecord {
  let view = enemyMissiles.get(missile);
  if (!view) {
    const age = isDrawnByAge(missile) ? missile.age : common.gameTime % FLICKER_SECONDS;
    view = { ...missile, age, attackerId: undefined, homingTargetId: undefined };
    enemyMissiles.set(missile, view);
  }
  return view;
}

/**
 * Enemies get the true age of a silo missile or a battery's interceptor while it leaves its launcher. The age is needed
 * to draw it, and its position shows the launcher anyway.
 */
function isDrawnByAge({ phase, siloMissile, vlsIntercept }: MissileRecord): boolean {
  return (phase === 'rising' || phase === 'turning') && !!(siloMissile || vlsIntercept);
}

function thrownFor<Thrown extends BombRecord | ShellRecord>(eyes: Eyes, rounds: Thrown[]): Thrown[] {
  const shown = rounds.filter((round) => isOwn(eyes, round) || isSeen(eyes, round));
  return firstOf(shown, MP_SNAP_THROWN, (round) => (isOwn(eyes, round) ? 0 : 1)).map((round) =>
    isOwn(eyes, round) ? round : withLaunchInSight(round, eyes.vision),
  );
}

// ---------------------------------------------------------------- what was fired and what burst

/**
 * If there are too many, launches are kept rather than shots. An attack with a side, `s`, is a warning that every team
 * gets, wherever it happened.
 */
function attacksFor(eyes: Eyes, attacks: AttackEvent[]): AttackEvent[] {
  const shown = attacks.filter((attack) => attack.s || isSeen(eyes, attack));
  return firstOf(shown, MP_FRAME_EVENTS, ({ t }) => (t.startsWith('L_') ? 0 : 1));
}

function impactsFor(eyes: Eyes, impacts: ImpactEvent[]): ImpactEvent[] {
  const shown = impacts.filter((impact) => isHeardEverywhere(impact) || isSeen(eyes, impact) || isFelt(eyes, impact));
  return shown.slice(0, MP_FRAME_EVENTS).map(withoutVictims);
}

/** True for silo missiles, their warheads and SCUDs: every team is told of their impacts, wherever they are. */
function isHeardEverywhere({ silo, nuke, scud }: ImpactEvent): boolean {
  return !!(silo || nuke || scud);
}

/** A MOAB is also shown to a team that it hurts, or whose sight its blast reaches. */
function isFelt({ side, vision }: Eyes, { t, x, y, hit = [] }: ImpactEvent): boolean {
  const reach = 2 * UDEF.B2.aoeRadius!;
  return t === 'moab' && (hit.some((hurt) => areAllies(hurt, side)) || mpSeatSeesArea(x, y, reach, reach, vision));
}

function withoutVictims(impact: ImpactEvent): ImpactEvent {
  return impact.hit ? { ...impact, hit: undefined } : impact;
}
