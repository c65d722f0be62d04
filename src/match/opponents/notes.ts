import type { Unit } from '../world/entity';
import { OpponentNotes } from '../world/records/opponent-notes';

/** What the side's opponent has noted on a unit of its own. */
export function notesOn(unit: Unit): OpponentNotes {
  unit.notes ??= new OpponentNotes();
  return unit.notes;
}
