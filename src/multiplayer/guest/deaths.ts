import { airCrashAlt, applyCrashTrajectory } from '../../match/destruction/aircraft';
import { makeDeathContext } from '../../match/destruction/cause';
import { spawnDeathEffects } from '../../match/destruction/funnel';
import { applySinkPhase, sinkListAt } from '../../match/destruction/ships';
import type { Entity, Fallen } from '../../match/world/entity';
import { fallen } from '../../match/world/entity';
import { DEATH_KIND } from '../../match/world/records/effects';
import type { SentRecord } from '../../match/world/records/guest-records';
import { markBuildingGrid } from '../../match/world/tiles';
import { amount, ifSound, number, oneOf, signed } from '../checks';
import { following } from '../net';
import { guestNotes } from './notes';

/** Plays a death as the host tells it: the same cause, fall and slide, with particles of this machine's own. */
export function mpGuestDeath(entity: Entity, record: SentRecord): void {
  // How near it lies to a blast says how badly it is torn.
  layDown(entity, record);
  takeCause(entity, record);
  spawnDeathEffects(entity);
  letMove(entity, record);
}

/** Puts down the body of one that is met dead, in the middle of its fall, its sinking or its slide. */
export function mpMeetDead(entity: Entity, record: SentRecord): void {
  layDown(entity, record);
  letMove(entity, record);
}

function layDown(entity: Entity, { x, y, hp, state, facingAngle, deadTimer }: SentRecord): void {
  Object.assign(entity, { x, y, hp, state, dead: true });
  Object.assign(guestNotes(entity), { mpWireHp: hp, mpDying: false });
  if (entity.isBuilding) {
    markBuildingGrid(entity, false);
    return;
  }
  entity.facingAngle = facingAngle;
  entity.deadTimer = amount(deadTimer);
  following.mpInterpBuf.delete(entity.id);
}

const isDeathKind = oneOf(...Object.values(DEATH_KIND));

function takeCause(entity: Entity, { dk, dox, doy, dp }: SentRecord): void {
  if (!isDeathKind(dk)) return;
  const origin = number(dox) && number(doy) ? { x: dox, y: doy, power: amount(dp) || 1 } : {};
  entity.deathKind = dk;
  entity.deathCtx = makeDeathContext(dk, origin);
}

/** What this machine's own dice have made of the body's way doesn't count. */
function letMove(entity: Entity, record: SentRecord): void {
  if (entity.isBuilding) return;
  const body = fallen(entity);
  fall(body, record);
  sink(body, record);
  slide(body, record);
}

const isCrashMode = oneOf('glide', 'dive', 'spin', 'breakup');

/** The fall is already as far as it was when the host told of it. One that went off in the air has none. */
function fall(plane: Fallen, { cm, cf, cvx, cvy, cs, cbank, ct }: SentRecord): void {
  if (plane.moveType !== 'air') return;
  const mode = ifSound(cm, isCrashMode, 'breakup');
  applyCrashTrajectory(plane, mode, amount(cf), signed(cvx), signed(cvy), signed(cs), signed(cbank));
  if (plane.death.crashFall === 0) return;
  plane.death.crashT = amount(ct);
  plane.death.crashAlt = airCrashAlt(
    plane.death.crashT,
    plane.death.crashFall,
    plane.death.crashAlt0,
    plane.death.crashPeak,
  );
  // What lies on the ground doesn't hit it again.
  plane.death.crashHit = plane.death.crashAlt <= 0;
}

const isSinkMode = oneOf('breakup', 'sink', 'settle');

function sink(ship: Fallen, { sm, sd, sl, slr, sb, st }: SentRecord): void {
  if (!isSinkMode(sm)) return;
  applySinkPhase(ship, {
    mode: sm,
    sinkTime: amount(sd),
    listAngle: signed(sl),
    listRate: amount(slr),
    bowFirst: sb === 1,
    submerged: ship.death.sinkSubmerged,
  });
  ship.death.sinkT = amount(st);
  ship.death.sinkList = sinkListAt(ship.death.sinkT, ship.death.sinkListTarget, ship.death.sinkListRate);
}

function slide(body: Fallen, { dvx, dvy, dz, dvz }: SentRecord): void {
  body.death.corpseVX = signed(dvx);
  body.death.corpseVY = signed(dvy);
  body.death.corpseZ = amount(dz);
  body.death.corpseVZ = signed(dvz);
  body.death.corpseLanded = body.death.corpseZ === 0 && body.death.corpseVZ === 0;
  guestNotes(body).mpRestX = undefined;
  guestNotes(body).mpRestY = undefined;
}

/** Notes where the host's body came to rest, for one that slides or falls here a little behind. */
export function mpCorpseRecord(body: Entity, { x, y, dvx, dvy, cf }: SentRecord): void {
  const isUnderWay = signed(dvx) !== 0 || signed(dvy) !== 0 || amount(cf) > 0;
  if (isUnderWay) return;
  guestNotes(body).mpRestX = x;
  guestNotes(body).mpRestY = y;
}
