import { type Entity, getById, isStray } from '../../match/world/entity';
import { clock, field, match, selection } from '../../match/world/state';
import { EMPTY_GROUP, INFO } from '../../match/world/tones';
import { localPauseMenuUp } from '../ui/overlays';
import { showNotification } from '../ui/toasts';
import { centreCameraOn } from './camera';
import { selectionChanged } from './selection';

/** A second press of a group's key within this many ms centres the camera on the group. */
const DOUBLE_TAP_MS = 400;

// ---------------------------------------------------------------- control groups

/**
 * The digit keys: Ctrl sets a group, Shift adds to it, the digit alone selects it. True if the key must do nothing
 * else.
 */
export function controlGroupKey(e: KeyboardEvent): boolean {
  const group = groupOfKey(e);
  if (!group) return false;
  if (!e.ctrlKey && !e.shiftKey) {
    recallGroup(group);
    return false;
  }
  e.preventDefault();
  if (e.ctrlKey) setGroup(group);
  else addToGroup(group);
  clock.uiDirty = true;
  return true;
}

/**
 * The digit of the pressed key; 0 for any other key. The physical key is checked first, since Shift turns a digit into
 * a punctuation mark.
 */
function groupOfKey({ code, key }: KeyboardEvent): number {
  const digit = /^(?:Digit|Numpad)([1-9])$/.exec(code)?.[1] ?? /^[1-9]$/.exec(key)?.[0];
  return Number(digit ?? 0);
}

function setGroup(group: number): void {
  const members = new Set(ownSelectedIds());
  selection.controlGroups[group] = members;
  showNotification(`Group ${group} set (${members.size})`, INFO);
}

function addToGroup(group: number): void {
  selection.controlGroups[group] ??= new Set();
  const members = selection.controlGroups[group];
  for (const id of ownSelectedIds()) members.add(id);
  showNotification(`Group ${group} now ${members.size}`, INFO);
}

/** Leaves out the units of allies: they can be selected, but not put into a group. */
function ownSelectedIds(): number[] {
  return [...selection.selectedIds].filter((id) => {
    const entity = getById(id);
    return entity && !entity.dead && entity.side === match.localSide;
  });
}

function recallGroup(group: number): void {
  const members = selection.controlGroups[group];
  if (!members) return;
  dropDead(members);
  // In a sandbox, the player may have changed sides since the group was set.
  const own = livingOf(members).filter((entity) => entity.side === match.localSide);
  if (own.length === 0) {
    showNotification(`Group ${group} is empty`, EMPTY_GROUP);
    return;
  }
  // Units in a bunker or a transport aren't selected, but they stay in the group.
  const ready = own.filter(isOutside);
  if (ready.length === 0) {
    showNotification(`Group ${group} is garrisoned`, EMPTY_GROUP);
    return;
  }
  const now = performance.now();
  if (selection.cgLastKey === group && now - selection.cgLastTime < DOUBLE_TAP_MS) lookAt(ready);
  selection.cgLastKey = group;
  selection.cgLastTime = now;
  select(ready);
}

function lookAt(entities: readonly Entity[]): void {
  let x = 0;
  let y = 0;
  for (const entity of entities) {
    x += entity.x;
    y += entity.y;
  }
  centreCameraOn(x / entities.length, y / entities.length);
}

/** Drops the dead and the missing from every control group. */
export function pruneControlGroups(): void {
  for (const members of Object.values(selection.controlGroups)) dropDead(members);
}

function dropDead(ids: Set<number>): void {
  for (const id of ids) if (!isLiving(id)) ids.delete(id);
}

function livingOf(ids: Iterable<number>): Entity[] {
  const entities: Entity[] = [];
  for (const id of ids) {
    const entity = getById(id);
    if (entity && !entity.dead) entities.push(entity);
  }
  return entities;
}

function isLiving(id: number): boolean {
  return getById(id)?.dead === false;
}

function isOutside({ state }: Entity): boolean {
  return state !== 'garrisoned';
}

function select(entities: readonly Entity[]): void {
  const { selectedIds } = selection;
  selectedIds.clear();
  for (const { id } of entities) selectedIds.add(id);
  selectionChanged();
}

// ---------------------------------------------------------------- all of them

/** Selects all of the player's units that are out on the field. */
export function selectAllUnits(): void {
  if (clock.gamePaused || localPauseMenuUp()) return;
  select(field.entities.filter(isOutOnTheField));
  showNotification(`Selected all units (${selection.selectedIds.size})`, INFO);
}

function isOutOnTheField(entity: Entity): boolean {
  if (entity.dead || entity.isBuilding || entity.side !== match.localSide || entity.noSelect) return false;
  if (entity.state === 'garrisoned' || entity.state === 'docked') return false;
  return !isStray(entity);
}

// ---------------------------------------------------------------- one type after the other

/**
 * One step through a mixed selection: selects only the next of its types or, after the last type, all its units again.
 */
export function cycleSelectionType(): void {
  if (clock.gamePaused || clock.gameOver || selection.selectedIds.size === 0 || localPauseMenuUp()) return;
  if (!isCycleGoingOn()) {
    const types = [...new Set(livingOf(selection.selectedIds).map((entity) => entity.type as string))];
    if (types.length < 2) return;
    selection.tabCycle = { ids: [...selection.selectedIds], types, i: -1, sel: new Set() };
  }
  const cycle = selection.tabCycle!;
  // Units that have boarded something meanwhile would be deselected at once, and nothing would stay selected.
  const there = livingOf(cycle.ids).filter(isOutside);
  const ofType = (i: number) => there.filter((entity) => entity.type === cycle.types[i]);
  do cycle.i++;
  while (cycle.i < cycle.types.length && ofType(cycle.i).length === 0);
  const isThrough = cycle.i === cycle.types.length;
  select(isThrough ? there : ofType(cycle.i));
  if (isThrough) cycle.i = -1;
  cycle.sel = new Set(selection.selectedIds);
}

/** Whether the selection is still what the last step selected, apart from units that have died or boarded something. */
function isCycleGoingOn(): boolean {
  const last = selection.tabCycle?.sel;
  if (!last) return false;
  const { selectedIds } = selection;
  for (const id of selectedIds) if (!last.has(id)) return false;
  return livingOf(last).every((entity) => selectedIds.has(entity.id) || !isOutside(entity));
}
