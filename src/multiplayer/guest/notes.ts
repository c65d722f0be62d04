import type { Entity } from '../../match/world/entity';
import { GuestNotes } from '../../match/world/records/guest-memory';

/** What this guest has noted on something of its host's world. */
export function guestNotes(entity: Entity): GuestNotes {
  entity.guest ??= new GuestNotes();
  return entity.guest;
}
