import type { Entity } from '../../match/world/entity';

/**
 * Lets a painter keep data about each entity outside the match. Returns a function that finds an entity's data; `make`
 * creates it when first needed, and it is dropped with the entity.
 */
export function notesOfEach<T extends object>(make: () => T): (entity: Entity) => T {
  const notes = new WeakMap<Entity, T>();
  return (entity) => {
    let own = notes.get(entity);
    if (!own) notes.set(entity, (own = make()));
    return own;
  };
}
