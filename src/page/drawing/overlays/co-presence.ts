import { pending } from '../../../match/world/pending';
import type { Surface2D } from '../types';

/** Rings around what the partner of a shared seat has selected, under the units. */
export function drawCoPresence(): void {
  pending('drawCoPresence');
}

/** The partner's order lines and pointer, above everything of the world. */
export function drawCoPresenceTop(): void {
  pending('drawCoPresenceTop');
}

/** The partner's camera and pointer. The scales are minimap pixels per world pixel, `unit` is as wide as a thin line. */
export function drawCoPresenceMinimap(pen: Surface2D, scaleX: number, scaleY: number, unit: number): void {
  pending('drawCoPresenceMinimap');
}
