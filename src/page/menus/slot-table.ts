import { type SeatKey, SLOT_BASES, SLOT_COLORS, SLOT_SIDES } from '../../match/world/match-setup';
import { AI_PERSONALITIES, type PersonalityKey } from '../../match/world/personalities';
import {
  getSlot,
  isSeatKey,
  resolveSpawnAssignments,
  type Slot,
  type SlotType,
  unassignSpawn,
} from '../../match/world/seats';
import { match, sides } from '../../match/world/state';
import { mpAssignCoPilot, sendLobbySettings } from '../../multiplayer/session/lobby-settings';
import { mpKickSlot, mpLobbyGuest, syncDualAIFlag } from '../../multiplayer/session/rooms';
import { button } from '../ui/controls';
import { byId, el, setText } from '../ui/element';
import { getLobbyName } from './commander';
import { generatePreviewMap, refreshSpawnMarkers } from './map-preview';
import { seatTags } from './slot-tags';

const TABLES = ['slot-config', 'mp-slot-config'];
const TEAMS = 8;
const CHOSEN_BY_HAND: readonly SlotType[] = ['human', 'open', 'closed'];

/** Draws every row of the slot table, on the set-up screen and in the lobby. */
export function renderSlotConfig(): void {
  const isReadOnly = mpLobbyGuest();
  if (match.isHost && match.matchState === 'lobby') mpAssignCoPilot();
  const own = getSlot(match.localSide);
  if (!isReadOnly && own?.type === 'human') own.name = getLobbyName();
  for (const id of TABLES) {
    const table = document.getElementById(id);
    if (!table) continue;
    const focused = focusInside(table);
    table.replaceChildren(...sides.gameSlots.map((slot, idx) => slotRow(slot, idx, isReadOnly)));
    if (focused) table.querySelector<HTMLElement>(focused)?.focus({ preventScroll: true });
  }
}

/** Every change draws the rows anew; whoever works with the keyboard keeps the place. */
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
    el('span', { class: 'slot-who' }, ...(isPlayed ? [nameOf(slot), spawnLabel(slot, idx)] : [emptySeatText(slot)])),
    isPlayed && seatTags(slot),
    typePicker(slot, idx, isOwn, isReadOnly),
    isPlayed && el('span', { class: 'slot-team-caption', title: 'Team: slots on the same team are allies' }, 'TEAM'),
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

/** The row itself is a button too: what one of its controls has taken must not reach it. */
function alone(event: Event, act: () => void): void {
  event.stopPropagation();
  act();
}

function emptySeatText(slot: Slot): HTMLElement {
  return el('span', { class: 'slot-name' }, slot.type === 'open' ? 'waiting for player' : 'Closed');
}

function nameOf(slot: Slot): HTMLElement {
  const partner = slot.coOf && ` — co-pilot of ${getSlot(slot.coOf)?.name || slot.coOf}`;
  return el('span', { class: 'slot-name' }, slot.name || slot.side, partner);
}

function spawnLabel(slot: Slot, idx: number): HTMLElement | null {
  if (match.randomSpawns || isCoPilot(slot)) return null;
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
  return picker('slot-team', `Team of seat ${idx + 1}`, choices, {
    value: String(slot.team),
    disabled: isReadOnly,
    onPick: (value) => setSlotTeam(idx, Number(value)),
  });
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

/** A click on a row: the next click on the preview gives this seat its start. The same row again lets go. */
export function selectSlotForSpawn(idx: number): void {
  const slot = sides.gameSlots[idx];
  if (mpLobbyGuest() || match.randomSpawns || !slot) return;
  if (slot.type === 'open' || slot.type === 'closed' || isCoPilot(slot)) return;
  match.selectedSlotIdx = match.selectedSlotIdx === idx ? -1 : idx;
  renderSlotConfig();
  refreshSpawnMarkers();
}

/** `value` is human, open, closed, or `ai_` and a personality. */
export function setSlotType(idx: number, value: string): void {
  const slot = sides.gameSlots[idx];
  if (!slot) return;
  if (value === 'human' && slot.side !== match.localSide) {
    // Others become human by joining; drawing the row puts its picker back.
    renderSlotConfig();
    return;
  }
  const personality = value.startsWith('ai_') ? value.slice(3) : null;
  if (personality !== null) seatComputer(slot, idx, personality);
  else seatNobody(slot, value);
  if (slot.type !== 'closed') slot.colorIdx = slotFreeColor(idx);
  syncDualAIFlag();
  renderSlotConfig();
  if (slot.type === 'closed' || slot.type === 'open') unassignSpawn(idx);
  resolveSpawnAssignments();
  renderSlotConfig();
  refreshSpawnMarkers();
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

function knownPersonality(key: unknown): PersonalityKey {
  return typeof key === 'string' && Object.hasOwn(AI_PERSONALITIES, key) ? (key as PersonalityKey) : 'normal';
}

/** Puts a slot on a team, 0 for none. Some kinds of map lay out their land by team. */
export function setSlotTeam(idx: number, team: number): void {
  const slot = sides.gameSlots[idx];
  if (!slot || !isTeam(team)) return;
  slot.team = team;
  if (match.mapMode === 'team-island') generatePreviewMap(match.currentMapSeed);
  else refreshSpawnMarkers();
  renderSlotConfig();
  sendLobbySettings();
}

/** The next colour that nobody else plays in. */
export function cycleSlotColor(idx: number): void {
  const slot = sides.gameSlots[idx];
  if (mpLobbyGuest() || !slot) return;
  slot.colorIdx = freeColour(idx, slot.colorIdx + 1);
  renderSlotConfig();
  refreshSpawnMarkers();
  sendLobbySettings();
}

/** The colour that a reopened slot takes: its own, unless somebody has taken it meanwhile. */
export function slotFreeColor(idx: number): number {
  return freeColour(idx, sides.gameSlots[idx]!.colorIdx);
}

/** The first colour from `from` on, round the table, that no other open seat has; its own when there is none. */
function freeColour(idx: number, from: number): number {
  const taken = new Set(
    sides.gameSlots.filter((slot, i) => i !== idx && slot.type !== 'closed').map((slot) => slot.colorIdx),
  );
  for (let step = 0; step < SLOT_COLORS.length; step++) {
    const colour = (from + step) % SLOT_COLORS.length;
    if (!taken.has(colour)) return colour;
  }
  return sides.gameSlots[idx]!.colorIdx;
}

// ---------------------------------------------------------------- lobbies

/** Opens the seats of a new lobby: nobody from the last match stays seated. */
export function setupMPSlots(): void {
  for (const slot of sides.gameSlots) {
    if (slot.side === 'player') {
      slot.type = 'human';
      slot.name = getLobbyName();
    } else if (slot.type !== 'ai') {
      slot.type = 'open';
      slot.name = '';
      slot.mpPid = null;
    }
  }
  const start = byId<HTMLButtonElement>('lobby-start-btn');
  start.style.display = 'none';
  start.style.opacity = '1';
  start.disabled = false;
  setText(start, 'START GAME');
}

type SentSlot = Pick<Slot, 'type' | 'team' | 'colorIdx' | 'personality' | 'coOf'>;

/** A slot as a host sent it, cut down to what this game could have made itself. */
export function mpCleanSlot(raw: unknown, current: Pick<Slot, 'colorIdx'>): SentSlot {
  const sent = isRecord(raw) ? raw : {};
  const colours = [sent.colorIdx, current.colorIdx, 0];
  return {
    type: (['human', 'ai', 'open', 'closed'] as const).find((type) => type === sent.type) ?? 'closed',
    team: isTeam(sent.team) ? sent.team : 0,
    colorIdx: colours.find((colour): colour is number => isWholeBelow(colour, SLOT_COLORS.length)) ?? 0,
    personality: knownPersonality(sent.personality),
    coOf: isSeatKey(sent.coOf) ? sent.coOf : null,
  };
}

/** The host's picks of start positions, without everything that is none. */
export function mpCleanSpawns(raw: unknown): Record<number, number> {
  const picks: Record<number, number> = {};
  if (!isRecord(raw)) return picks;
  SLOT_SIDES.forEach((_: SeatKey, idx: number) => {
    const position = Object.hasOwn(raw, String(idx)) ? raw[String(idx)] : undefined;
    if (isWholeBelow(position, SLOT_BASES.length)) picks[idx] = position;
  });
  return picks;
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}

function isTeam(value: unknown): value is number {
  return isWholeBelow(value, TEAMS + 1);
}

function isWholeBelow(value: unknown, limit: number): value is number {
  return Number.isInteger(value) && (value as number) >= 0 && (value as number) < limit;
}
