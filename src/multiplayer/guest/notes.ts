import type { Entity } from '../../match/world/entity';
import { GuestNotes } from '../../match/world/records/guest-memory';

/** This guest's notes on an entity of its host's world. */
export function guestNotes(entity: Entity): GuestNotes {
  entity.guest ??= new GuestNotes();
  return entity.guest;
}
