import { SLOT_BASES, SLOT_COLORS, TEAMS } from '../../match/world/match-setup';
import { AI_PERSONALITIES, knownPersonality } from '../../match/world/personalities';
import { getSlot, type Slot, type SlotType } from '../../match/world/seats';
import { resolveSpawnAssignments } from '../../match/world/start-positions';
import { match } from '../../match/world/state';
import { REFUSED } from '../../match/world/tones';
import { mpAssignCoPilot } from '../../multiplayer/session/co-pilot';
import { sendLobbySettings } from '../../multiplayer/session/lobby-settings';
import { mpKickSlot, mpLobbyGuest } from '../../multiplayer/session/rooms';
import { button } from '../ui/controls';
import { byId, el } from '../ui/element';
import { showNotification } from '../ui/toasts';
import { getLobbyName } from './commander';
import { paintLobby } from './lobby/screen';
import { refreshSpawnMarkers } from './map-preview';
import { menuSyncSummary } from './menu-look';
import { seatTags } from './slot-tags';

const TEAM_HINT = 'Team: slots on the same team are allies';
const CHOSEN_BY_HAND: readonly SlotType[] = ['human', 'open', 'closed'];

/** Draws the seats on the set-up screen or in the lobby, and updates the texts there that depend on them. */
export function renderSlotConfig(): void {
  const isReadOnly = mpLobbyGuest();
  const own = getSlot(match.localSide);
  // Guests get their names from the host, in the lobby and in a match.
  if (match.isHost && own?.type === 'human') own.name = getLobbyName();
  const table = byId(match.matchState === 'menu' ? 'slot-config' : 'mp-slot-config');
  const focused = focusInside(table);
  for (const [idx, slot] of match.gameSlots.entries()) showRow(table, idx, slotRow(slot, idx, isReadOnly));
  if (focused) table.querySelector<HTMLElement>(focused)?.focus({ preventScroll: true });
  menuSyncSummary();
  paintLobby();
}

/**
 * Keeps a row that hasn't changed, since the player may have opened one of its lists. Its tags are always replaced: in
 * a lobby, they change every few seconds.
 */
function showRow(table: HTMLElement, idx: number, fresh: HTMLElement): void {
  const shown = table.children[idx];
  if (!shown) {
    table.append(fresh);
    return;
  }
  const tags = fresh.querySelector('.slot-tags');
  if (tags) shown.querySelector('.slot-tags')?.replaceWith(tags.cloneNode(true));
  if (!shown.isEqualNode(fresh) || pickedIn(shown) !== pickedIn(fresh)) shown.replaceWith(fresh);
}

/** The values chosen in a row's lists. `isEqualNode` doesn't compare them. */
function pickedIn(row: Element): string {
  return Array.from(row.querySelectorAll('select'), ({ value }) => value).join();
}

/** A selector for the control that has the focus, so that the control gets it back when its row is drawn anew. */
function focusInside(table: HTMLElement): string | null {
  const focused = document.activeElement;
  const row = table.contains(focused) ? focused?.closest<HTMLElement>('.slot-row') : null;
  return row && focused ? `.slot-row:nth-child(${Number(row.dataset.i) + 1}) .${focused.classList[0]}` : null;
}

function slotRow(slot: Slot, idx: number, isReadOnly: boolean): HTMLElement {
  const isOwn = !isReadOnly && slot.side === match.localSide;
  const isPlayed = slot.type === 'human' || slot.type === 'ai';
  const looks = [
    'slot-row',
    `slot-${slot.type}`,
    idx === match.selectedSlotIdx && 'sel',
    isOwn && slot.type === 'human' && 'me',
    isReadOnly && 'ro',
  ];
  return el(
    'div',
    { class: looks.filter(Boolean).join(' '), data: { i: idx }, on: { click: () => selectSlotForSpawn(idx) } },
    colourBar(slot, idx, isReadOnly),
    el('span', { class: 'slot-number' }, idx + 1),
    el('span', { class: 'slot-who' }, ...(isPlayed ? [nameOf(slot), placeOf(slot, idx)] : [emptySeatText(slot)])),
    isPlayed && seatTags(slot),
    typePicker(slot, idx, isOwn, isReadOnly),
    isPlayed && el('span', { class: 'slot-team-caption', title: TEAM_HINT }, 'TEAM'),
    isPlayed && teamPicker(slot, idx, isReadOnly),
    !isReadOnly && canKick(slot) && kickButton(idx),
  );
}

function colourBar(slot: Slot, idx: number, isReadOnly: boolean): HTMLElement {
  const colour = SLOT_COLORS[slot.colorIdx];
  const bar = el('button', {
    class: 'slot-colour',
    title: isReadOnly ? '' : 'Click to change color',
    attrs: { 'aria-label': `Colour of seat ${idx + 1}: ${colour?.name}` },
    props: { type: 'button', disabled: isReadOnly },
    on: { click: (event) => alone(event, () => cycleSlotColor(idx)) },
  });
  bar.style.background = colour?.minimap ?? '';
  return bar;
}

/** Keeps a click on one of the row's controls from also selecting the row. */
function alone(event: Event, act: () => void): void {
  event.stopPropagation();
  act();
}

function emptySeatText(slot: Slot): HTMLElement {
  return el('span', { class: 'slot-name' }, slot.type === 'open' ? 'waiting for player' : 'Closed');
}

function nameOf(slot: Slot): HTMLElement {
  return el('span', { class: 'slot-name' }, slot.name || slot.side);
}

/** Where a seat starts, or whose side it helps to play. */
function placeOf(slot: Slot, idx: number): HTMLElement | null {
  if (slot.coOf) return el('span', { class: 'slot-spawn set' }, `co-pilot of ${getSlot(slot.coOf)?.name || slot.coOf}`);
  if (match.randomSpawns) return null;
  const base = SLOT_BASES[match.spawnAssignments[idx] ?? -1];
  return el('span', { class: base ? 'slot-spawn set' : 'slot-spawn' }, base?.label ?? 'Random');
}

function isCoPilot(slot: Slot): boolean {
  return match.mpSharedControl && slot.coOf !== null;
}

function typePicker(slot: Slot, idx: number, isOwn: boolean, isReadOnly: boolean): HTMLSelectElement {
  const computers = Object.entries(AI_PERSONALITIES).map(([key, { label }]): Choice => [`ai_${key}`, label]);
  let choices: Choice[] = [['open', 'Open'], ...computers, ['closed', 'Closed']];
  if (isOwn) choices = [['human', 'Human'], ...computers, ...(slot.type === 'closed' ? [CLOSED] : [])];
  else if (slot.type === 'human') choices = [['human', 'Human']];
  return picker('slot-type', `Who plays seat ${idx + 1}`, choices, {
    value: slot.type === 'ai' ? `ai_${slot.personality}` : slot.type,
    disabled: isReadOnly || (slot.type === 'human' && !isOwn),
    onPick: (value) => setSlotType(idx, value),
  });
}

type Choice = readonly [value: string, text: string];
const CLOSED: Choice = ['closed', 'Closed'];

function teamPicker(slot: Slot, idx: number, isReadOnly: boolean): HTMLSelectElement {
  const choices = Array.from({ length: TEAMS + 1 }, (_, team): Choice => [String(team), team === 0 ? '—' : `${team}`]);
  const made = picker('slot-team', `Team of seat ${idx + 1}`, choices, {
    value: String(slot.team),
    disabled: isReadOnly,
    onPick: (value) => setSlotTeam(idx, Number(value)),
  });
  // The hint is on the list, too, since a small window has no room for the caption.
  made.title = TEAM_HINT;
  return made;
}

function picker(
  className: string,
  label: string,
  choices: readonly Choice[],
  { value, disabled, onPick }: { value: string; disabled: boolean; onPick: (value: string) => void },
): HTMLSelectElement {
  const made = el(
    'select',
    {
      class: `${className} select`,
      attrs: { 'aria-label': label },
      on: { click: (event) => event.stopPropagation(), change: () => onPick(made.value) },
    },
    ...choices.map(([key, text]) => el('option', { props: { value: key } }, text)),
  );
  made.value = value;
  made.disabled = disabled;
  return made;
}

function canKick(slot: Slot): boolean {
  return slot.type === 'human' && slot.side !== match.localSide && slot.mpPid !== null;
}

function kickButton(idx: number): HTMLElement {
  return button('KICK', () => mpKickSlot(idx), {
    class: 'slot-kick',
    tone: 'danger',
    title: 'Remove this player from the lobby',
    on: { click: (event) => event.stopPropagation() },
  });
}

// ---------------------------------------------------------------- the player's changes

/**
 * Handles a click on a row: the next click on the map preview gives this seat its start. A second click on the row
 * cancels that.
 */
function selectSlotForSpawn(idx: number): void {
  const slot = match.gameSlots[idx];
  if (mpLobbyGuest() || match.randomSpawns || !slot) return;
  if (slot.type === 'open' || slot.type === 'closed' || isCoPilot(slot)) return;
  match.selectedSlotIdx = match.selectedSlotIdx === idx ? -1 : idx;
  renderSlotConfig();
  refreshSpawnMarkers();
}

/** `value` is `human`, `open`, `closed`, or `ai_` followed by a personality. */
function setSlotType(idx: number, value: string): void {
  const slot = match.gameSlots[idx];
  if (!slot) return;
  if (value === 'human' && slot.side !== match.localSide) {
    // Another seat becomes human only when a player joins, so its list goes back to what it showed.
    renderSlotConfig();
    return;
  }
  const personality = value.startsWith('ai_') ? value.slice(3) : null;
  if (personality !== null) seatComputer(slot, idx, personality);
  else seatNobody(slot, value);
  if (slot.type !== 'closed') slot.colorIdx = freeColour(idx, slot.colorIdx);
  resolveSpawnAssignments();
  showSeats();
}

/** Shows changed seats. The map comes first, since some kinds of map give the seats new starts. */
export function showSeats(): void {
  refreshSpawnMarkers();
  renderSlotConfig();
  sendLobbySettings();
}

function seatComputer(slot: Slot, idx: number, personality: string): void {
  slot.type = 'ai';
  slot.personality = knownPersonality(personality);
  slot.name = AI_PERSONALITIES[slot.personality].label.replace('AI ', `AI ${idx + 1} `);
}

function seatNobody(slot: Slot, value: string): void {
  slot.type = CHOSEN_BY_HAND.find((type) => type === value) ?? 'closed';
  slot.personality = 'normal';
  if (slot.type === 'human') slot.name = getLobbyName();
  else {
    slot.team = 0;
    slot.name = '';
  }
}

/** Puts a slot on a team, 0 for none. A co-pilot always joins its partner's team. */
function setSlotTeam(idx: number, team: number): void {
  const slot = match.gameSlots[idx];
  if (!slot) return;
  slot.team = team;
  mpAssignCoPilot();
  showSeats();
}

/** Gives a seat the next colour that no other seat uses. */
function cycleSlotColor(idx: number): void {
  const slot = match.gameSlots[idx];
  if (mpLobbyGuest() || !slot) return;
  const colour = freeColour(idx, slot.colorIdx + 1);
  if (colour === slot.colorIdx) showNotification('Every color is taken: close a seat to free one', REFUSED);
  slot.colorIdx = colour;
  showSeats();
}

/** The first colour that no other seat uses, searched from index `from`; the seat's own colour when all are taken. */
function freeColour(idx: number, from: number): number {
  const taken = new Set(
    match.gameSlots.filter((slot, i) => i !== idx && slot.type !== 'closed').map((slot) => slot.colorIdx),
  );
  for (let step = 0; step < SLOT_COLORS.length; step++) {
    const colour = (from + step) % SLOT_COLORS.length;
    if (!taken.has(colour)) return colour;
  }
  return match.gameSlots[idx].colorIdx;
}

// ---------------------------------------------------------------- lobbies

/** Opens the seats of a new lobby; computer opponents stay. */
export function setupMPSlots(): void {
  for (const [idx, slot] of match.gameSlots.entries()) {
    if (slot.side === 'player') slot.type = 'human';
    else if (slot.type === 'closed') slot.type = 'open';
    slot.colorIdx = freeColour(idx, slot.colorIdx);
  }
}

/** Closes every seat except the player's own and those of computers: without a lobby, nobody can join. */
export function dismissPlayers(): void {
  for (const slot of match.gameSlots) {
    if (slot.type === 'ai' || slot.side === 'player') continue;
    Object.assign(slot, { type: 'closed', team: 0, name: '', mpPid: null });
  }
}
