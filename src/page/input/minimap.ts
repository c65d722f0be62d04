import { carrierTrimSelection } from '../../match/air/wing-places';
import type { SideKey } from '../../match/world/match-setup';
import { perMatch } from '../../match/world/per-match';
import { alerts, clock, ground, match, pointer, selection } from '../../match/world/state';
import { areAllies } from '../../match/world/teams';
import { nearestInWorld } from '../../match/world/tiles';
import { mpSendPing } from '../../multiplayer/session/match-messages';
import { syncMinimapSize } from '../drawing/minimap/minimap';
import { byId, el } from '../ui/element';
import { LEFT, RIGHT } from '../ui/mouse-buttons';
import { HUD_H } from '../ui/scale';
import { rightClickArmed } from './arming';
import { centreCameraOn } from './camera';
import { sendSelection, shellGround } from './place-orders';

/** Makes the minimap's header and picture inside `minimap-area`. */
export function mountMinimap(): void {
  const pingButton = el(
    'button',
    {
      id: 'minimap-ping-btn',
      class: 'mm-ping-btn',
      title: 'Mark a spot for your allies\nShortcut: Alt+click the minimap',
      props: { type: 'button' },
      on: { click: togglePingMode },
    },
    'PING',
  );
  const header = el(
    'div',
    { id: 'minimap-header', title: 'Drag to move. Double-click to put it back.' },
    el('span', { class: 'nameplate' }, 'MINIMAP'),
    pingButton,
  );
  const picture = el('canvas', {
    id: 'minimap',
    title: [
      'Click to move the camera',
      'Right-click to send your selection',
      'Ctrl+right-click to attack that spot',
      'Alt+click to ping your allies',
    ].join('\n'),
    attrs: { 'aria-label': 'Minimap' },
    props: { width: 150, height: 108 },
  });
  const panel = byId('minimap-area');
  panel.classList.add('plate');
  panel.append(header, picture);
}

// ---------------------------------------------------------------- the camera

/** Centres the camera on the world point under a pointer position in window coordinates. */
function minimapMoveTo(clientX: number, clientY: number): void {
  const { wx, wy } = worldPointAt(clientX, clientY);
  centreCameraOn(wx, wy);
}

/**
 * Converts window coordinates to a world point. The minimap always shows the whole map, whatever its size on the
 * screen.
 */
function worldPointAt(clientX: number, clientY: number): { wx: number; wy: number } {
  const area = byId('minimap').getBoundingClientRect();
  const { x, y } = nearestInWorld(
    ((clientX - area.left) / (area.width || 1)) * ground.WORLD_W,
    ((clientY - area.top) / (area.height || 1)) * ground.WORLD_H,
  );
  return { wx: x, wy: y };
}

/** Moves the camera to the last alert; false when there is none. */
export function jumpToLastAlert(): boolean {
  const { lastAlertX, lastAlertY } = alerts;
  if (lastAlertX === null || lastAlertY === null || !clock.gameRunning) return false;
  centreCameraOn(lastAlertX, lastAlertY);
  return true;
}

/** A press drags the camera. Pings and right-clicks are handled by their own events. */
export function onMinimapMouseDown(e: MouseEvent): void {
  if (e.altKey || pings.isArmed) {
    e.preventDefault();
    return;
  }
  if (e.button === RIGHT) return;
  pointer.minimapDragging = true;
  minimapMoveTo(e.clientX, e.clientY);
  e.preventDefault();
}

export function onMinimapMouseMove(e: MouseEvent): void {
  if (pointer.minimapDragging) minimapMoveTo(e.clientX, e.clientY);
}

export function onMinimapMouseUp(): void {
  pointer.minimapDragging = false;
}

export function onMinimapClick(e: MouseEvent): void {
  if (e.altKey || pings.isArmed) placePing(e);
  else minimapMoveTo(e.clientX, e.clientY);
}

// ---------------------------------------------------------------- pings

/** A marked spot; the point in world pixels, the ages in match seconds. */
export interface MapPing {
  wx: number;
  wy: number;
  age: number;
  maxAge: number;
}

/** How long a ping shows, and how soon the next one may follow, in seconds. */
const PING_LIFETIME = 10;
const PING_COOLDOWN = 0.5;

export const pings = perMatch(() => ({
  /** Pings of the local side and its allies that still show, oldest first. */
  minimapPings: [] as MapPing[],
  /** The next click on the minimap sets a ping; clicks on the battlefield work as usual. */
  isArmed: false,
}));

const MOST_PINGS = 10;

/** When the last ping was set, in seconds of real time. */
let lastPingAt = Number.NEGATIVE_INFINITY;

/** Disarms the button even when the ping comes too soon after the last one, so that the button never stays lit. */
function placePing(e: MouseEvent): void {
  if (pings.isArmed) togglePingMode();
  const now = performance.now() / 1000;
  if (now - lastPingAt < PING_COOLDOWN) return;
  lastPingAt = now;
  const { wx, wy } = worldPointAt(e.clientX, e.clientY);
  addMinimapPing(wx, wy);
  mpSendPing(wx, wy);
}

/** Shows a ping when the side that placed it is the local one or an ally; no side means the local one. */
export function addMinimapPing(wx: number, wy: number, side: SideKey = match.localSide): void {
  if (!areAllies(side, match.localSide)) return;
  const { minimapPings } = pings;
  minimapPings.push({ wx, wy, age: 0, maxAge: PING_LIFETIME });
  if (minimapPings.length > MOST_PINGS) minimapPings.shift();
}

/** Ages the map pings by `dt` match seconds. */
export function updatePings(dt: number): void {
  const { minimapPings } = pings;
  for (let i = minimapPings.length - 1; i >= 0; i--) {
    const ping = minimapPings[i];
    ping.age += dt;
    if (ping.age >= ping.maxAge) minimapPings.splice(i, 1);
  }
}

/** Arms or disarms the ping click. */
export function togglePingMode(): void {
  pings.isArmed = !pings.isArmed;
  const button = document.getElementById('minimap-ping-btn');
  if (button) button.className = pings.isArmed ? 'mm-ping-btn btn-active' : 'mm-ping-btn';
  clock.uiDirty = true;
}

// ---------------------------------------------------------------- orders

/** A right-click sends the selection as on the battlefield, but always to a place, never to a unit. */
export function onMinimapContextMenu(e: MouseEvent): void {
  e.preventDefault();
  if (!clock.gameRunning || clock.gameOver) return;
  const { wx, wy } = worldPointAt(e.clientX, e.clientY);
  carrierTrimSelection(selection.selectedIds);
  if (rightClickArmed({ x: wx, y: wy }, e.altKey)) return;
  if (e.ctrlKey) shellGround(wx, wy);
  else sendSelection(wx, wy, e.shiftKey);
}

// ---------------------------------------------------------------- the panel's place

/** The drag of the panel by its header: where the pointer and the panel's corner were when it began. */
export const minimapPanel = {
  mmDragging: false,
  /** The player has put the panel somewhere, so it no longer follows the build menu. */
  mmUserMoved: false,
  mmStartX: 0,
  mmStartY: 0,
  mmOrigX: 0,
  mmOrigY: 0,
};

/**
 * Places the minimap's panel directly above the build menu. If the player has moved the panel, only keeps it on the
 * screen.
 */
export function repositionMinimap(): void {
  const panel = document.getElementById('minimap-area');
  const menu = document.getElementById('action-area');
  if (!panel || !menu || minimapPanel.mmDragging) return;
  if (minimapPanel.mmUserMoved) {
    clampMinimapToView(panel);
    return;
  }
  // If `top` were rounded, the battlefield could show between the panel and the menu.
  const top = menu.getBoundingClientRect().top - panel.getBoundingClientRect().height;
  placePanel(panel, 0, Math.max(HUD_H, top));
}

/**
 * Keeps the panel inside the window. If it is larger than the window, its top left corner with the header stays
 * visible.
 */
function clampMinimapToView(panel: HTMLElement, left?: number, top?: number): void {
  const area = panel.getBoundingClientRect();
  placePanel(
    panel,
    hold(left ?? area.left, window.innerWidth - area.width),
    hold(top ?? area.top, window.innerHeight - area.height),
  );
}

function hold(wanted: number, most: number): number {
  return Math.max(0, Math.min(wanted, most));
}

function placePanel(panel: HTMLElement, left: number, top: number): void {
  panel.style.bottom = 'auto';
  panel.style.left = `${left}px`;
  panel.style.top = `${top}px`;
}

/** Places the minimap's panel and lets its header be dragged. */
export function initMinimapDrag(): void {
  const panel = document.getElementById('minimap-area');
  const header = document.getElementById('minimap-header');
  if (!panel || !header) return;
  repositionMinimap();
  header.addEventListener('mousedown', (e) => {
    if (e.button !== LEFT || isOnButton(e)) return;
    const { left, top } = panel.getBoundingClientRect();
    const start = { mmStartX: e.clientX, mmStartY: e.clientY, mmOrigX: left, mmOrigY: top };
    Object.assign(minimapPanel, start, { mmDragging: true });
    placePanel(panel, left, top);
    swallow(e);
  });
  window.addEventListener('mousemove', (e) => {
    const { mmDragging, mmStartX, mmStartY, mmOrigX, mmOrigY } = minimapPanel;
    if (!mmDragging) return;
    minimapPanel.mmUserMoved = true;
    clampMinimapToView(panel, mmOrigX + e.clientX - mmStartX, mmOrigY + e.clientY - mmStartY);
  });
  window.addEventListener('mouseup', () => {
    minimapPanel.mmDragging = false;
  });
  header.addEventListener('dblclick', (e) => {
    if (isOnButton(e)) return;
    putPanelBack(panel);
    swallow(e);
  });
}

function putPanelBack(panel: HTMLElement): void {
  minimapPanel.mmDragging = false;
  minimapPanel.mmUserMoved = false;
  panel.style.width = '';
  panel.style.height = '';
  reserveMinimapRoom();
  syncMinimapSize();
  repositionMinimap();
}

function isOnButton(e: MouseEvent): boolean {
  return e.target instanceof Element && e.target.closest('button') !== null;
}

function swallow(e: MouseEvent): void {
  e.preventDefault();
  e.stopPropagation();
}

/** The panel is this much higher than wide, because of its header, px. */
const HEADER_ROOM = 24;
/** At least this much height is kept free for the panel, px. */
const LEAST_ROOM = 100;
/** The build menu gives up at most this share of the window's height to the panel. */
const MOST_SHARE = 0.4;

/** Caps the build menu's height so that the minimap fits above it. */
export function reserveMinimapRoom(): void {
  const menu = document.getElementById('action-area');
  const panel = document.getElementById('minimap-area');
  if (!menu || !panel) return;
  let cap = '';
  if (!minimapPanel.mmUserMoved) {
    const height = window.innerHeight - HUD_H;
    const room = Math.max(LEAST_ROOM, Math.min(panel.offsetWidth + HEADER_ROOM, height * MOST_SHARE));
    cap = `${Math.max(0, Math.floor(height - room))}px`;
  }
  if (menu.style.maxHeight !== cap) menu.style.maxHeight = cap;
}
