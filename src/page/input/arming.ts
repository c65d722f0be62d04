import { atBuildCap } from '../../match/economy/placement';
import { BDEF, type BuildingType } from '../../match/world/buildings';
import { type Entity, getById } from '../../match/world/entity';
import { hooks } from '../../match/world/hooks';
import { canAfford } from '../../match/world/oil';
import type { Point } from '../../match/world/records/geometry';
import { clock, match, selection } from '../../match/world/state';
import { nearestInWorld } from '../../match/world/tiles';
import { ATTACK, BAD_NEWS, CARPET_PROMPT, IMPOSSIBLE, INFO } from '../../match/world/tones';
import { UDEF } from '../../match/world/units';
import {
  beginBox,
  carry,
  deleteInBox,
  healHere,
  killHere,
  paint,
  pickUp,
  putBack,
  putDown,
  stamp,
  strikeHere,
} from '../sandbox/tool-clicks';
import {
  type AimedKind,
  type Armed,
  type ArmedKind,
  buildingInHand,
  type Dragged,
  hand,
  isAimed,
  putAway,
  standDown,
} from './armed';
import { beginWalls, layWalls, placeBuilding } from './building-clicks';
import { launch, strikeTactically } from './launcher-clicks';
import { addWaypoint, dropWaypoint, placeAirOperation } from './mission-planner';
import { issueAttackMoveCommand, sendOnPatrol } from './place-orders';
import { idsOf, selectedOwnUnits } from './selected';
import { beginRun, fireSalvo, flyRun, issueCarrierStrikeCommand } from './strike-clicks';

/*
 * How things are armed and disarmed, and how an armed thing reacts to the mouse. While anything is armed, the cursor is
 * a crosshair, and Escape disarms.
 */

interface Handling<K extends ArmedKind> {
  /** The message that the player sees when the thing is armed. */
  prompt?: readonly [text: string, colour: string, durationMs?: number];
  /** The left button goes down on the map, or beyond its edge. */
  press(armed: Armed<K>, at: Readonly<Point>, shiftKey: boolean): void;
  /** Runs in every frame of a drag. */
  follow?(armed: Dragged<K>): void;
  /** The left button is released after a drag, over the map or elsewhere. */
  release?(armed: Dragged<K>, shiftKey: boolean): void;
  /** A drag is cancelled. */
  undo?(armed: Dragged<K>): void;
  /** A right-click on the map or the minimap. Without this function, the click disarms. */
  rightClick?(armed: Armed<K>, at: Readonly<Point>): void;
  /** Whether the order stays armed when the selection changes. Only for orders that go to the selected units. */
  outlasts?(): boolean;
}

const HANDLING: { readonly [K in ArmedKind]: Handling<K> } = {
  building: { press: placeBuilding },
  wall: { press: beginWalls, release: layWalls },

  silo: { press: launch },
  drone: { press: launch },
  tactical: { press: strikeTactically },
  salvo: { press: fireSalvo },
  carpet: {
    prompt: ['Press to set the centre of the run, drag to turn it, release to bomb', CARPET_PROMPT, 3000],
    press: beginRun,
    release: flyRun,
  },

  patrol: {
    prompt: ['Click destination to patrol to', INFO],
    ...withEitherButton(sendOnPatrol),
    outlasts: () => false,
  },
  attackMove: {
    prompt: ['Right-click where to attack-move to', ATTACK],
    ...withEitherButton(issueAttackMoveCommand),
    outlasts: () => false,
  },
  wingStrike: {
    prompt: ['Right-click where to send the air wing', ATTACK],
    ...withEitherButton(issueCarrierStrikeCommand),
    outlasts: () => selectedOwnUnits().some(({ type }) => UDEF[type].carrier),
  },

  mission: { press: addWaypoint, rightClick: dropWaypoint },
  airOperation: { press: placeAirOperation },

  spawn: { press: stamp, follow: paint },
  strike: { press: strikeHere },
  grab: { press: pickUp, follow: carry, release: putDown, undo: putBack },
  delete: { press: beginBox, release: deleteInBox },
  heal: { press: healHere },
  kill: { press: killHere },
};

function handlingOf<K extends ArmedKind>({ kind }: Armed<K>): Handling<K> {
  return HANDLING[kind];
}

/** For orders that only need a place: a click with either button gives them. */
function withEitherButton(order: (wx: number, wy: number) => void): Pick<Handling<ArmedKind>, 'press' | 'rightClick'> {
  const spend = (_: Armed, at: Readonly<Point>) => {
    const { x, y } = nearestInWorld(at.x, at.y);
    putAway();
    order(x, y);
  };
  return { press: spend, rightClick: spend };
}

// ---------------------------------------------------------------- arming

/** Arms something for the next click on the map, in place of what was armed before. */
export function arm(what: Armed): void {
  dropArmedDrag();
  hand.armed = what;
  clock.uiDirty = true;
  const { prompt } = handlingOf(what);
  if (prompt) hooks.showNotification?.(...prompt);
}

/** Aims these launchers or aircraft, or stops aiming when one of them is aimed already. */
export function toggleAim(kind: AimedKind, shooters: readonly Entity[]): void {
  if (isAimed(kind, shooters)) putAway();
  else if (shooters.length > 0) arm({ kind, shooterIds: idsOf(shooters) });
}

/** Arms an order that only needs a place, or disarms it if it is armed already. */
export function togglePlaceOrder(kind: 'patrol' | 'attackMove' | 'wingStrike'): void {
  if (hand.armed?.kind === kind) putAway();
  else arm({ kind });
}

/** Arms a type of building for placing, or tells the player why that isn't possible. */
export function startBuildMode(type: BuildingType): void {
  const refusal = armingRefusal(type);
  if (refusal) hooks.showNotification?.(refusal, IMPOSSIBLE);
  else arm({ kind: BDEF[type].wall ? 'wall' : 'building', type });
}

function armingRefusal(type: BuildingType): string | null {
  const { name, cost, maxPerPlayer } = BDEF[type];
  if (clock.localEliminated) return 'You are out of the match';
  if (!canAfford(cost)) return 'Not enough oil';
  if (atBuildCap(type, match.localSide)) return `Limit: ${maxPerPlayer} ${name} per player`;
  return null;
}

// ---------------------------------------------------------------- the mouse

/** Handles a press of the left button on the map, or beyond its edge. False when nothing is armed. */
export function pressArmed(at: Readonly<Point>, shiftKey: boolean): boolean {
  const { armed } = hand;
  if (!armed) return false;
  handlingOf(armed).press(armed, at, shiftKey);
  return true;
}

/** Lets a drag follow the mouse. Runs in every frame, since the view can also move under a still mouse. */
export function followMouse(): void {
  const { armed } = hand;
  if (isDragged(armed)) handlingOf(armed).follow?.(armed);
}

/** Handles the release of the left button. */
export function releaseArmed(shiftKey: boolean): void {
  followMouse();
  const { armed } = hand;
  if (!isDragged(armed)) return;
  handlingOf(armed).release?.(armed, shiftKey);
  endDrag(armed);
}

/** Cancels a drag, for example when the button was released outside the window. What was dragged stays armed. */
export function dropArmedDrag(): void {
  const { armed } = hand;
  if (!isDragged(armed)) return;
  handlingOf(armed).undo?.(armed);
  endDrag(armed);
}

function isDragged(armed: Armed | null): armed is Dragged {
  return armed !== null && 'drag' in armed && armed.drag !== undefined;
}

function endDrag(armed: { drag?: unknown }): void {
  armed.drag = undefined;
}

/** Disarms, and undoes a drag. */
export function cancelArmed(): void {
  dropArmedDrag();
  putAway();
}

/**
 * Handles a right-click on the map or the minimap, which disarms or uses what is armed. False when nothing is armed.
 */
export function rightClickArmed(at: Readonly<Point>, altKey: boolean): boolean {
  // Alt+right-click is an attack-move, even while a patrol is armed.
  if (altKey && (!hand.armed || hand.armed.kind === 'patrol')) hand.armed = { kind: 'attackMove' };
  const { armed } = hand;
  if (!armed) return false;
  const { rightClick = cancelArmed } = handlingOf(armed);
  rightClick(armed, at);
  return true;
}

// ---------------------------------------------------------------- who is left to carry it out

/** Runs after every change of the selection. Disarms what the selected units and buildings can't carry out. */
export function keepArmedToSelection(): void {
  standDown((id) => !selection.selectedIds.has(id));
  const { armed } = hand;
  if (armed && handlingOf(armed).outlasts?.() === false) putAway();
}

/**
 * Runs in every frame. Disarms when the launchers, aircraft or base are gone, or when the player is eliminated while
 * placing a building.
 */
export function dropArmedOfTheDead(): void {
  if (clock.localEliminated && buildingInHand()) putAway();
  if (standDown(isGone)) hooks.showNotification?.('Targeting cancelled — nothing left to fire', BAD_NEWS);
}

function isGone(id: number): boolean {
  const entity = getById(id);
  return !entity || entity.dead || entity.side !== match.localSide;
}
