import { RALLY_MAX_LEGS } from '../../match/economy/production';
import { spawnEffect } from '../../match/effects/pool';
import type { Answer } from '../../match/order';
import { moabClampPoint } from '../../match/orders/bomb-pattern';
import { BDEF } from '../../match/world/buildings';
import type { Unit } from '../../match/world/entity';
import { hooks } from '../../match/world/hooks';
import { peaceStrikeRefusal } from '../../match/world/peace';
import type { Refusal } from '../../match/world/records/orders';
import { clock, match } from '../../match/world/state';
import { ATTACK, NEWS, REFUSED, REFUSED_MS } from '../../match/world/tones';
import { FOOT_SOLDIERS } from '../../match/world/type-sets';
import { giveOrder } from '../../multiplayer/orders/giving';
import * as voices from '../sound/voices';
import { command, tell } from './command';
import { idsOf, selectedOwnBuildings, selectedOwnUnits, takersOf } from './selected';
import { carrierStrikeWing, issueCarrierStrikeCommand } from './strike-clicks';

/* Orders that need only a place, for clicks on the map and on the minimap. */

/**
 * Sends the selected units to a place; they fight on the way. If only carriers are selected, they send their aircraft.
 */
export function issueAttackMoveCommand(wx: number, wy: number): void {
  const units = selectedOwnUnits().filter((unit) => !unit.def.carrier);
  if (units.length > 0) {
    const { taken } = command({ action: 'MOVE', unitIds: idsOf(units), wx, wy, attackMove: true }, REFUSED_MS);
    if (taken.length === 0) return;
    spawnEffect('attack_marker', wx, wy);
    hooks.showNotification?.('Attack-move', ATTACK);
    tellOfBorder(wx, wy);
  } else if (carrierStrikeWing().length > 0) {
    issueCarrierStrikeCommand(wx, wy);
  }
}

/** Sends the selected units to a place, and sets the rally points of the selected factories. */
export function sendSelection(wx: number, wy: number, asNextLeg: boolean, isMarked = true): void {
  const units = selectedOwnUnits();
  const going = sendTo(units, wx, wy, asNextLeg);
  if (going.length > 0 && isMarked) spawnEffect('move_marker', wx, wy);
  acknowledgeOrder(going);
  const refusal = setRallyPoints(wx, wy, asNextLeg);
  // If units are selected, `sendTo` has already told the player whether the place can be reached.
  if (units.length === 0) tell(refusal, REFUSED_MS);
}

/** Sends units to a place, at once or after their present orders. Returns those that go. */
export function sendTo(units: readonly Unit[], wx: number, wy: number, asNextLeg: boolean): Unit[] {
  if (units.length === 0) return [];
  const unitIds = idsOf(units);
  const order = asNextLeg ? ({ action: 'WAYPOINT', wpType: 'move' } as const) : ({ action: 'MOVE' } as const);
  const going = takersOf(units, command({ ...order, unitIds, wx, wy }, REFUSED_MS));
  if (going.length > 0) tellOfBorder(wx, wy);
  return going;
}

/** Warns of a closed border: the units stop there, and the player would wonder why. */
function tellOfBorder(wx: number, wy: number): void {
  const refusal = peaceStrikeRefusal(match.localSide, wx, wy);
  if (refusal) hooks.showNotification?.(refusal, REFUSED, REFUSED_MS);
}

/**
 * Orders the selected units to fire at a place on the ground. Near the map's edge, the nearest place that aircraft can
 * attack is used.
 */
export function shellGround(wx: number, wy: number): void {
  const { x, y } = moabClampPoint(wx, wy);
  fireAtGround(selectedOwnUnits(), x, y);
}

/** Orders units to fire at a place. If some can't, the first reason is shown. */
export function fireAtGround(units: readonly Unit[], wx: number, wy: number): void {
  const { taken } = command({ action: 'ATTACK_GROUND', unitIds: idsOf(units), wx, wy }, REFUSED_MS);
  if (taken.length === 0) return;
  spawnEffect('attack_marker', wx, wy);
  hooks.showNotification?.('Attack ground', ATTACK);
}

/** Makes the selected units patrol between where they are now and a place. */
export function sendOnPatrol(wx: number, wy: number): void {
  const { taken } = command({ action: 'PATROL_SET', unitIds: idsOf(selectedOwnUnits()), wx, wy }, REFUSED_MS);
  if (taken.length === 0) return;
  tellOfBorder(wx, wy);
  spawnEffect('move_marker', wx, wy);
}

const RALLY_FULL: Refusal = { text: 'The rally path is full', color: REFUSED };

/**
 * Sets the rally point of the selected factories, or adds it to their rally paths. Returns the refusal if no factory
 * takes it.
 */
function setRallyPoints(wx: number, wy: number, asNextLeg: boolean): Refusal | null {
  const factories = selectedOwnBuildings().filter(({ type }) => BDEF[type].canTrain);
  const answers = factories.map(({ id: buildingId, rallyPath }): Answer => {
    const path = [...((asNextLeg && rallyPath) || []), { x: wx, y: wy }];
    if (path.length > RALLY_MAX_LEGS) return { taken: [], refusal: RALLY_FULL };
    return giveOrder({ action: 'SET_RALLY', buildingId, x: wx, y: wy, path });
  });
  clock.uiDirty = true;
  const first = answers.findIndex(({ taken }) => taken.length > 0);
  if (first < 0) return answers[0]?.refusal ?? null;
  const legs = factories[first].rallyPath?.length ?? 1;
  hooks.showNotification?.(legs > 1 ? `Rally leg ${legs} added` : 'Rally point set', NEWS);
  tell(answers.find(({ note }) => note)?.note, REFUSED_MS);
  return null;
}

/** The voices that answer an order; the first that fits speaks for the whole group. */
const SPOKESMEN: readonly [speaks: (unit: Unit) => boolean, answer: () => void][] = [
  [(unit) => unit.type === 'SPIDER_ARTILLERY', voices.playSpiderCommand],
  [(unit) => unit.type === 'ZEUS_SUB', voices.playZeusCommand],
  [(unit) => unit.def.voice === 'b120', voices.playB120Command],
  [(unit) => unit.def.voice === 'f44', voices.playF44Command],
  [(unit) => unit.def.voice === 'aegis', voices.playAegisCommand],
  [(unit) => unit.def.voice === 'sentinel', voices.playSentinelCommand],
  [(unit) => FOOT_SOLDIERS.has(unit.type) && unit.type !== 'ROBOT_DOG', voices.playInfantryCommand],
  [(unit) => unit.type === 'SCUD', voices.playScudCommand],
  [(unit) => unit.type === 'TANK' || unit.type === 'HEAVY_TANK', voices.playTankCommand],
  [(unit) => voices.usesNavalVoice(unit.type), voices.playNavalCommand],
];

/** Plays the voice of one of the units as the answer to an order. */
export function acknowledgeOrder(units: readonly Unit[]): void {
  SPOKESMEN.find(([speaks]) => units.some(speaks))?.[1]();
}
