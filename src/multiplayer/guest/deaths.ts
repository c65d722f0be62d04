import { showSelfDestruct } from '../../match/combat/self-destruct';
import { spawnDeathEffects } from '../../match/destruction/funnel';
import { explode } from '../../match/effects/blasts';
import type { Entity, Fallen } from '../../match/world/entity';
import { fallen, isShadowDrone } from '../../match/world/entity';
import type { SentRecord } from '../../match/world/records/guest-records';
import { markBuildingGrid } from '../../match/world/tiles';
import { amount, signed } from '../checks';
import { following } from '../net';
import { CAUSE, FALL, FLIGHT, SINKING, SLIDE } from '../wire/death-members';
import { takeMembers } from '../wire/members';
import { guestNotes } from './notes';

/** Plays a death as the host tells it: the same cause, fall and slide, with particles of this machine's own. */
export function mpGuestDeath(entity: Entity, record: SentRecord): void {
  // Who dies aboard has no cause of his own, and nobody can blow himself up in there.
  const wasAboard = entity.state === 'garrisoned';
  // How near it lies to a blast says how badly it is torn.
  layDown(entity, record);
  takeMembers(CAUSE, entity, record, false);
  if (record.dk || wasAboard) spawnDeathEffects(entity);
  else showOwnDoing(entity);
  letMove(entity, record);
}

/** What nobody has killed was given up by its owner, and goes as it does on the host. */
function showOwnDoing(entity: Entity): void {
  if (entity.isBuilding) explode('explosion', entity.x, entity.y);
  else if (entity.def.robotDog) showSelfDestruct(entity);
  // A drone's blast is told as an impact.
  else if (!isShadowDrone(entity)) spawnDeathEffects(entity);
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

/** What this machine's own dice have made of the body's way doesn't count. */
function letMove(entity: Entity, record: SentRecord): void {
  if (entity.isBuilding) return;
  const body = fallen(entity);
  if (body.moveType === 'air') takeMembers(FALL, body, record, false);
  if (record.sm !== undefined) takeMembers(SINKING, body, record, false);
  slide(body, record);
}

function slide(body: Fallen, record: SentRecord): void {
  takeMembers(SLIDE, body, record, false);
  takeMembers(FLIGHT, body, record, false);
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
