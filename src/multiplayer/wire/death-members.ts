import { airCrashAlt, applyCrashTrajectory } from '../../match/destruction/aircraft';
import { makeDeathContext } from '../../match/destruction/cause';
import { applySinkPhase, sinkListAt } from '../../match/destruction/ships';
import type { Entity, Fallen } from '../../match/world/entity';
import { fallen } from '../../match/world/entity';
import { type CrashMode, DEATH_KIND, type DeathKind, type NavalDeathOutcome } from '../../match/world/records/effects';
import { amount, oneOf, signed } from '../checks';
import { type Form, heldPx, heldTenths, hundredths, maybe, signedTenths, tenths } from './forms';
import { type Member, rowsOf } from './members';

/*
 * What guests need to play a death as their host saw it. The cause and the body's movement are sent; blood, fragments
 * and fire are random on every machine.
 */

const { later } = rowsOf<Fallen>();
const ofAny = rowsOf<Entity>().later;

// All numbers of a movement are sent, even zeros.
const seconds: Form<number, number> = { tell: hundredths, take: amount };
const turn: Form<number, number> = { tell: hundredths, take: signed };
const speed: Form<number, number> = { tell: tenths, take: signed };
const height: Form<number, number> = { tell: tenths, take: amount };

const deathKind = maybe(oneOf(...Object.values(DEATH_KIND)));
const crashMode = maybe<CrashMode>(oneOf('glide', 'dive', 'spin', 'breakup'));
const sinkMode = maybe<NavalDeathOutcome['mode']>(oneOf('breakup', 'sink', 'settle'));
const bowFirst: Form<boolean, 0 | 1> = { tell: (is) => (is ? 1 : 0), take: (sent) => sent === 1 };

/** What killed an entity, from where and how hard. */
// biome-ignore format: a row reads as one line
export const CAUSE: readonly Member<Entity>[] = [
  ofAny('dk', deathKind, (e) => e.deathKind, takeKind, '_dk'),
  ofAny('dox', heldPx, (e) => e.deathCtx?.ox ?? undefined, (e, v) => (e.deathCtx!.ox = v), '_dox'),
  ofAny('doy', heldPx, (e) => e.deathCtx?.oy ?? undefined, (e, v) => (e.deathCtx!.oy = v), '_doy'),
  ofAny('dp', heldTenths, (e) => (e.deathCtx?.ox == null ? undefined : e.deathCtx.power), (e, v) => (e.deathCtx!.power = v || 1), '_dp'),
];

// biome-ignore format: a row reads as one line
export const SLIDE: readonly Member<Fallen>[] = [
  later('dvx', signedTenths, (u) => u.death.corpseVX, (u, v) => (u.death.corpseVX = v), '_dvx'),
  later('dvy', signedTenths, (u) => u.death.corpseVY, (u, v) => (u.death.corpseVY = v), '_dvy'),
];

// biome-ignore format: a row reads as one line
export const FLIGHT: readonly Member<Fallen>[] = [
  later('dz', height, (u) => u.death.corpseZ, (u, v) => (u.death.corpseZ = v), '_dz'),
  later('dvz', speed, (u) => u.death.corpseVZ, (u, v) => (u.death.corpseVZ = v), '_dvz'),
];

/** An aircraft's fall. A guest that first sees it half-way down continues from there. */
// biome-ignore format: a row reads as one line
export const FALL: readonly Member<Fallen>[] = [
  later('cf', seconds, (u) => u.death.crashFall, (u, v) => (u.death.crashFall = v), '_cf'),
  later('cvx', speed, (u) => u.death.crashVX, (u, v) => (u.death.crashVX = v), '_cvx'),
  later('cvy', speed, (u) => u.death.crashVY, (u, v) => (u.death.crashVY = v), '_cvy'),
  later('cs', turn, (u) => u.death.crashSpin, (u, v) => (u.death.crashSpin = v), '_cs'),
  later('cbank', turn, (u) => u.death.crashBank, (u, v) => (u.death.crashBank = v), '_cb'),
  later('cm', crashMode, (u) => u.death.airDeath!.mode, beginFall, '_cm'),
  later('ct', seconds, (u) => u.death.crashT, goOnFalling, '_ct'),
];

/** A ship's sinking. How far it heels is calculated from the time. */
// biome-ignore format: a row reads as one line
export const SINKING: readonly Member<Fallen>[] = [
  later('sd', seconds, (u) => u.death.sinkTime, (u, v) => (u.death.sinkTime = v), '_sd'),
  later('sl', turn, (u) => u.death.sinkListTarget, (u, v) => (u.death.sinkListTarget = v), '_sl'),
  later('slr', seconds, (u) => u.death.sinkListRate, (u, v) => (u.death.sinkListRate = v), '_slr'),
  later('sb', bowFirst, (u) => u.death.sinkBowFirst, (u, v) => (u.death.sinkBowFirst = v), '_sb'),
  later('sm', sinkMode, (u) => u.death.navalDeath!.mode, beginSinking, '_sm'),
  later('st', seconds, (u) => u.death.sinkT, goOnSinking, '_st'),
];

/**
 * Guests are sent an aircraft's fall or a ship's sinking for at least this long after its death, even if the wreck is
 * already down or never fell or sank.
 */
const NEWS_SECONDS = 0.4;

/** Calls `tell` with the members that a dead entity's record needs at this moment. */
export function tellDeath(
  entity: Entity,
  tell: <Whole>(whole: Whole, members: readonly Member<Whole>[]) => void,
): void {
  tell(entity, CAUSE);
  if (entity.isBuilding || !entity.death) return;
  const body = fallen(entity);
  const isNews = entity.deadTimer < NEWS_SECONDS;
  const flies = !body.death.corpseLanded && (body.death.corpseZ > 0 || body.death.corpseVZ !== 0);
  // `FLIGHT` is also sent for a Robot Dog that was torn apart. If its record had neither `FLIGHT` nor a cause, guests
  // would show the dog blowing itself up.
  const isTornDog = entity.def.robotDog && body.death.corpseState !== null;
  tell(body, SLIDE);
  if (flies || isTornDog) tell(body, FLIGHT);
  if (body.death.airDeath && (isNews || body.death.crashAlt > 0)) tell(body, FALL);
  if (body.death.navalDeath && (isNews || body.death.sinkT < body.death.sinkTime)) tell(body, SINKING);
}

// ---------------------------------------------------------------- what a guest makes of it

function takeKind(entity: Entity, kind: DeathKind | null): void {
  entity.deathKind = kind;
  entity.deathCtx = makeDeathContext(kind);
}

function beginFall(plane: Fallen, mode: CrashMode | null): void {
  const { crashFall, crashVX, crashVY, crashSpin, crashBank } = plane.death;
  // A fall that is over, or never took place, is sent without a mode.
  applyCrashTrajectory(plane, mode ?? 'breakup', crashFall, crashVX, crashVY, crashSpin, crashBank);
}

/** Continues a fall from where it was on the host. */
function goOnFalling(plane: Fallen, t: number): void {
  if (plane.death.crashFall === 0) return;
  plane.death.crashT = t;
  plane.death.crashAlt = airCrashAlt(t, plane.death.crashFall, plane.death.crashAlt0, plane.death.crashPeak);
  // A wreck that already lies on the ground must not hit it again.
  plane.death.crashHit = plane.death.crashAlt <= 0;
}

function beginSinking(ship: Fallen, mode: NavalDeathOutcome['mode'] | null): void {
  if (!mode) return;
  const { sinkTime, sinkListTarget: listAngle, sinkListRate: listRate, sinkBowFirst, sinkSubmerged } = ship.death;
  applySinkPhase(ship, { mode, sinkTime, listAngle, listRate, bowFirst: sinkBowFirst, submerged: sinkSubmerged });
}

function goOnSinking(ship: Fallen, t: number): void {
  ship.death.sinkT = t;
  ship.death.sinkList = sinkListAt(t, ship.death.sinkListTarget, ship.death.sinkListRate);
}
