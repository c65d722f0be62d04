import { pending } from '../../match/world/pending';

/** Steps the sharing of cursors and selections with the partner of a shared seat, by `dt` real seconds. */
export function coPresenceTick(dt: number): void {
  pending('coPresenceTick');
}

/** Notes an order marker of the local player for the partner. */
export function coPresenceOrder(kind: 'move' | 'attack', x: number, y: number): void {
  pending('coPresenceOrder');
}

/** Forgets the partner. */
export function coPresenceReset(): void {
  pending('coPresenceReset');
}

/** The partner's selection rings, under the units. */
export function drawCoPresence(): void {
  pending('drawCoPresence');
}

/** The partner's order lines and cursor, above everything of the world. */
export function drawCoPresenceTop(): void {
  pending('drawCoPresenceTop');
}

/** The partner's camera rectangle and cursor dot; the scales are minimap pixels per world pixel. */
export function drawCoPresenceMinimap(mm: unknown, scaleX: number, scaleY: number, mmS: number): void {
  pending('drawCoPresenceMinimap');
}
