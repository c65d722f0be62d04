import { airCrashAlt, applyCrashTrajectory } from '../../match/destruction/aircraft';
import { makeDeathContext } from '../../match/destruction/cause';
import { applySinkPhase, sinkListAt } from '../../match/destruction/ships';
import type { Entity, Unit } from '../../match/world/entity';
import { type CrashMode, DEATH_KIND, type DeathKind, type NavalDeathOutcome } from '../../match/world/records/effects';
import { amount, oneOf, signed } from '../checks';
import { type Form, heldPx, heldTenths, hundredths, maybe, signedTenths, tenths } from './forms';
import { type Member, rowsOf } from './members';

/*
 * What guests need to play a death as their host saw it. The cause and the way of the body travel; blood, fragments and
 * fire are drawn by chance on every machine.
 */

const { later } = rowsOf<Unit>();
const ofAny = rowsOf<Entity>().later;

// Of a way everything is told, zeros too.
const seconds: Form<number, number> = { tell: hundredths, take: amount };
const turn: Form<number, number> = { tell: hundredths, take: signed };
const speed: Form<number, number> = { tell: tenths, take: signed };
const height: Form<number, number> = { tell: tenths, take: amount };

const deathKind = maybe(oneOf(...Object.values(DEATH_KIND)));
const crashMode = maybe<CrashMode>(oneOf('glide', 'dive', 'spin', 'breakup'));
const sinkMode = maybe<NavalDeathOutcome['mode']>(oneOf('breakup', 'sink', 'settle'));
const bowFirst: Form<boolean, 0 | 1> = { tell: (is) => (is ? 1 : 0), take: (sent) => sent === 1 };

/** Where it was hit from, and how hard. */
// biome-ignore format: a row reads as one line
export const CAUSE: readonly Member<Entity>[] = [
  ofAny('dk', deathKind, (e) => e.deathKind, takeKind, '_dk'),
  ofAny('dox', heldPx, (e) => e.deathCtx?.ox ?? undefined, (e, v) => (e.deathCtx!.ox = v), '_dox'),
  ofAny('doy', heldPx, (e) => e.deathCtx?.oy ?? undefined, (e, v) => (e.deathCtx!.oy = v), '_doy'),
  ofAny('dp', heldTenths, (e) => (e.deathCtx?.ox == null ? undefined : e.deathCtx.power), (e, v) => (e.deathCtx!.power = v || 1), '_dp'),
];

// biome-ignore format: a row reads as one line
export const SLIDE: readonly Member<Unit>[] = [
  later('dvx', signedTenths, (u) => u.corpseVX, (u, v) => (u.corpseVX = v), '_dvx'),
  later('dvy', signedTenths, (u) => u.corpseVY, (u, v) => (u.corpseVY = v), '_dvy'),
];

// biome-ignore format: a row reads as one line
export const FLIGHT: readonly Member<Unit>[] = [
  later('dz', height, (u) => u.corpseZ, (u, v) => (u.corpseZ = v), '_dz'),
  later('dvz', speed, (u) => u.corpseVZ, (u, v) => (u.corpseVZ = v), '_dvz'),
];

/** An aircraft's. Who meets it half-way down goes on from where it is. */
// biome-ignore format: a row reads as one line
export const FALL: readonly Member<Unit>[] = [
  later('cf', seconds, (u) => u.crashFall, (u, v) => (u.crashFall = v), '_cf'),
  later('cvx', speed, (u) => u.crashVX, (u, v) => (u.crashVX = v), '_cvx'),
  later('cvy', speed, (u) => u.crashVY, (u, v) => (u.crashVY = v), '_cvy'),
  later('cs', turn, (u) => u.crashSpin, (u, v) => (u.crashSpin = v), '_cs'),
  later('cbank', turn, (u) => u.crashBank, (u, v) => (u.crashBank = v), '_cb'),
  later('cm', crashMode, (u) => u.airDeath!.mode, beginFall, '_cm'),
  later('ct', seconds, (u) => u.crashT, goOnFalling, '_ct'),
];

/** A ship's. The heel follows from the time. */
// biome-ignore format: a row reads as one line
export const SINKING: readonly Member<Unit>[] = [
  later('sd', seconds, (u) => u.sinkTime, (u, v) => (u.sinkTime = v), '_sd'),
  later('sl', turn, (u) => u.sinkListTarget, (u, v) => (u.sinkListTarget = v), '_sl'),
  later('slr', seconds, (u) => u.sinkListRate, (u, v) => (u.sinkListRate = v), '_slr'),
  later('sb', bowFirst, (u) => u.sinkBowFirst, (u, v) => (u.sinkBowFirst = v), '_sb'),
  later('sm', sinkMode, (u) => u.navalDeath!.mode, beginSinking, '_sm'),
  later('st', seconds, (u) => u.sinkT, goOnSinking, '_st'),
];

/** A fall or a sinking that is over, or that never was, is still told in the record that tells of the death. */
const NEWS_SECONDS = 0.4;

/** Hands on the members that there are to tell of a death now. */
export function tellDeath(
  entity: Entity,
  tell: <Whole>(whole: Whole, members: readonly Member<Whole>[]) => void,
): void {
  tell(entity, CAUSE);
  if (entity.isBuilding) return;
  const isNews = entity.deadTimer < NEWS_SECONDS;
  const flies = !entity.corpseLanded && (entity.corpseZ > 0 || entity.corpseVZ !== 0);
  tell(entity, SLIDE);
  if (flies) tell(entity, FLIGHT);
  if (entity.airDeath && (isNews || entity.crashAlt > 0)) tell(entity, FALL);
  if (entity.navalDeath && (isNews || entity.sinkT < entity.sinkTime)) tell(entity, SINKING);
}

// ---------------------------------------------------------------- what a guest makes of it

function takeKind(entity: Entity, kind: DeathKind | null): void {
  entity.deathKind = kind;
  entity.deathCtx = makeDeathContext(kind);
}

function beginFall(plane: Unit, mode: CrashMode | null): void {
  const { crashFall, crashVX, crashVY, crashSpin, crashBank } = plane;
  // One that went off in the air has none.
  applyCrashTrajectory(plane, mode ?? 'breakup', crashFall, crashVX, crashVY, crashSpin, crashBank);
}

/** The fall is already as far as it was when the host told of it. */
function goOnFalling(plane: Unit, t: number): void {
  if (plane.crashFall === 0) return;
  plane.crashT = t;
  plane.crashAlt = airCrashAlt(t, plane.crashFall, plane.crashAlt0, plane.crashPeak);
  // What lies on the ground doesn't hit it again.
  plane.crashHit = plane.crashAlt <= 0;
}

function beginSinking(ship: Unit, mode: NavalDeathOutcome['mode'] | null): void {
  if (!mode) return;
  const { sinkTime, sinkListTarget: listAngle, sinkListRate: listRate, sinkBowFirst, sinkSubmerged } = ship;
  applySinkPhase(ship, { mode, sinkTime, listAngle, listRate, bowFirst: sinkBowFirst, submerged: sinkSubmerged });
}

function goOnSinking(ship: Unit, t: number): void {
  ship.sinkT = t;
  ship.sinkList = sinkListAt(t, ship.sinkListTarget, ship.sinkListRate);
}
