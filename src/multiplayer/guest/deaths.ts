import { tellOfSurvivors } from '../../match/combat/death-accounting';
import { showSelfDestruct } from '../../match/combat/self-destruct';
import { spawnDeathEffects } from '../../match/destruction/funnel';
import { explode } from '../../match/effects/blasts';
import { type Entity, type Fallen, fallen, getLivingUnit, isShadowDrone, type Unit } from '../../match/world/entity';
import type { SentRecord } from '../../match/world/records/guest-records';
import { markBuildingGrid } from '../../match/world/tiles';
import { amount, signed } from '../checks';
import { following } from '../net';
import { CAUSE, FALL, FLIGHT, SINKING, SLIDE } from '../wire/death-members';
import { takeMembers } from '../wire/members';
import { guestNotes } from './notes';

/** Shows a death with the cause, the fall and the slide that the host has sent. Only the particles differ. */
export function mpGuestDeath(entity: Entity, record: SentRecord, aboard: readonly number[] = []): void {
  // The body is placed first: its distance from the blast decides how badly it is torn.
  layDown(entity, record);
  takeMembers(CAUSE, entity, record, false);
  if (record.dk) spawnDeathEffects(entity);
  else showOwnDoing(entity, record);
  letMove(entity, record);
  const survivors = aboard.map(getLivingUnit).filter(hasGotOut).length;
  if (survivors > 0 && !entity.isBuilding) tellOfSurvivors(entity, survivors);
}

/** Shows the end of an entity that has no killer: its owner has sold or destroyed it, or it has drowned. */
function showOwnDoing(entity: Entity, { dz }: SentRecord): void {
  if (entity.isBuilding) explode('explosion', entity.x, entity.y);
  // A Robot Dog that blows itself up leaves no body. One that has drowned, or that its owner has killed, leaves one.
  else if (entity.def.robotDog && dz === undefined) showSelfDestruct(entity);
  // Drones need no effects here: their explosion is sent as an impact.
  else if (!isShadowDrone(entity)) spawnDeathEffects(entity);
}

/** Whether a unit survived its transport's death. The snapshot that reported the death has updated the unit's state. */
function hasGotOut(unit: Unit | null): boolean {
  return unit !== null && unit.state !== 'garrisoned' && !guestNotes(unit).mpDying;
}

/** Shows the body of an entity that is already dead in its first record, maybe in the middle of a fall or slide. */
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

/** Gives the body the host's fall and slide in place of this machine's random ones. */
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

/** Notes where the body came to rest on the host. On this guest, it still slides or falls for a moment. */
export function mpCorpseRecord(body: Entity, { x, y, dvx, dvy, cf }: SentRecord): void {
  const isUnderWay = signed(dvx) !== 0 || signed(dvy) !== 0 || amount(cf) > 0;
  if (isUnderWay) return;
  guestNotes(body).mpRestX = x;
  guestNotes(body).mpRestY = y;
}
