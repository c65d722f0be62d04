import { field, sides } from './world/state';

/** A line for each living entity and for each side's oil. Two matches in the same state give the same lines. */
export function rollCall(): string[] {
  const living = field.entities.filter((entity) => !entity.dead);
  return [
    ...living.map(
      ({ id, type, side, x, y, hp, state }) => `${id} ${type} of ${side}, ${state} at ${x},${y} with ${hp} hp`,
    ),
    ...Object.entries(sides.slotOil).map(([side, oil]) => `${side} has ${oil} oil`),
  ];
}
