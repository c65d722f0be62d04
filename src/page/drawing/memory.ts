import type { Entity } from '../../match/world/entity';

/**
 * What a painter remembers of each thing that it draws: answers a function that gives a thing's notes, which begin as
 * `make` gives them and go when the thing does. The match knows nothing of them.
 */
export function notesOfEach<T extends object>(make: () => T): (entity: Entity) => T {
  const notes = new WeakMap<Entity, T>();
  return (entity) => {
    let own = notes.get(entity);
    if (!own) notes.set(entity, (own = make()));
    return own;
  };
}
