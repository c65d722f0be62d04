import type { Unit } from '../world/entity';
import { OpponentNotes } from '../world/records/opponent-notes';

/** The notes that an opponent keeps on one of its own units. */
export function notesOn(unit: Unit): OpponentNotes {
  unit.notes ??= new OpponentNotes();
  return unit.notes;
}
