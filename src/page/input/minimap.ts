import type { SideKey } from '../../match/world/match-setup';
import { pending } from '../../match/world/pending';

/** Centres the camera on the world point under a pointer position in window coordinates. */
export function minimapMoveTo(clientX: number, clientY: number): void {
  pending('minimapMoveTo');
}

export function onMinimapMouseDown(e: MouseEvent): void {
  pending('onMinimapMouseDown');
}

export function onMinimapClick(e: MouseEvent): void {
  pending('onMinimapClick');
}

export function onMinimapContextMenu(e: MouseEvent): void {
  pending('onMinimapContextMenu');
}

export function onMinimapMouseMove(e: MouseEvent): void {
  pending('onMinimapMouseMove');
}

export function onMinimapMouseUp(): void {
  pending('onMinimapMouseUp');
}

/** A marked spot; the point in world pixels, the ages in match seconds. */
export interface MapPing {
  wx: number;
  wy: number;
  age: number;
  maxAge: number;
}

/** The live pings of the local side and its allies, oldest first. */
export const _minimapPings: MapPing[] = [];

/** Shows a ping when the side that placed it is the local one or an ally; no side means the local one. */
export function addMinimapPing(wx: number, wy: number, side?: SideKey): void {
  pending('addMinimapPing');
}

/** Places the minimap's panel. */
export function _repositionMinimap(): void {
  pending('_repositionMinimap');
}

/** Places the minimap's panel and lets its header be dragged. */
export function initMinimapDrag(): void {
  pending('initMinimapDrag');
}

/** The screen x of the centre of what the player can see of the map, in layout pixels. */
export function _playfieldCX(): number {
  return pending('_playfieldCX', 0);
}

/** Moves the camera to the last alert; false when there is none. */
export function jumpToLastAlert(): boolean {
  return pending('jumpToLastAlert', false);
}

/** Ages the map pings by `dt` match seconds. */
export function updatePings(dt: number): void {
  pending('updatePings');
}

/** Arms or disarms the ping click. */
export function togglePingMode(): void {
  pending('togglePingMode');
}

/** Caps the build menu's height so that the minimap fits above it. */
export function _reserveMinimapRoom(): void {
  pending('_reserveMinimapRoom');
}

/** Makes the minimap's header and picture inside `minimap-area`. */
export function mountMinimap(): void {
  pending('mountMinimap');
}
