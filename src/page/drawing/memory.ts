import type { Entity } from '../../match/world/entity';

/**
 * Lets a painter keep notes about each entity, of which the match knows nothing. Answers a function that finds an
 * entity's notes; `make` creates them when first needed, and they go with the entity.
 */
export function notesOfEach<T extends object>(make: () => T): (entity: Entity) => T {
  const notes = new WeakMap<Entity, T>();
  return (entity) => {
    let own = notes.get(entity);
    if (!own) notes.set(entity, (own = make()));
    return own;
  };
}
