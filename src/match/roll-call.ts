import { field, sides } from './world/state';

/** Who lives, where and how, and what each side owns: matches with the same roll-call go the same way. */
export function rollCall(): string[] {
  const living = field.entities.filter((entity) => !entity.dead);
  return [
    ...living.map(
      ({ id, type, side, x, y, hp, state }) => `${id} ${type} of ${side}, ${state} at ${x},${y} with ${hp} hp`,
    ),
    ...Object.entries(sides.slotOil).map(([side, oil]) => `${side} has ${oil} oil`),
  ];
}
