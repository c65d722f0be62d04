import { NEVER } from '../../match/world/entity-fields';
import type { Flight } from '../../match/world/records/flight';
import type { EntityRecord } from '../../match/world/records/guest-records';
import type { CarpetRun } from '../../match/world/records/orders';
import { amount, ifSound, number, numbers, oneOf } from '../checks';
import { type Form, hundredths, tenths } from './forms';

/* The forms of unit members that hold several values at once. */

/** An aircraft's way off a base or onto it: its phase, and on an Airfield also the current leg and its progress. */
export interface DeckWay {
  deckPhase: 'launching' | 'landing';
  airLeg: Flight['airLeg'];
  airPathT: number;
}

const isDeckPhase = oneOf('launching', 'landing');
const isAirLeg = oneOf('taxi', 'hold', 'roll', 'land', 'taxiIn');

export const deckWay: Form<DeckWay | null, NonNullable<EntityRecord['al']>> = {
  tell: (way) => {
    if (!way) return undefined;
    return way.airLeg ? [way.deckPhase, way.airLeg, hundredths(way.airPathT)] : [way.deckPhase];
  },
  take: (sent) => {
    const [phase, leg, progress] = Array.isArray(sent) ? sent : [];
    if (!isDeckPhase(phase)) return null;
    return { deckPhase: phase, airLeg: ifSound(leg, isAirLeg, null), airPathT: amount(progress) };
  },
};

/** Both close-in guns: their aims in radians, a bit for each that fires, and the px to each gun's target. */
export type CloseInGuns = [aim0: number, aim1: number, firing: number, reach0: number, reach1: number];

const AIM_PARTS = 100;

export const closeInGuns: Form<CloseInGuns, CloseInGuns> = {
  tell: ([aim0, aim1, firing, reach0, reach1]) => {
    return [Math.round(aim0 * AIM_PARTS), Math.round(aim1 * AIM_PARTS), firing, Math.round(reach0), Math.round(reach1)];
  },
  take: (sent) => {
    const [aim0 = 0, aim1 = 0, firing = 0, reach0 = 0, reach1 = 0] = ifSound(sent, numbers, []);
    return [aim0 / AIM_PARTS, aim1 / AIM_PARTS, firing, reach0, reach1];
  },
};

export const carpetRun: Form<CarpetRun | null, [cx: number, cy: number, ang: number]> = {
  tell: (run) => (run ? [Math.round(run.cx), Math.round(run.cy), hundredths(run.ang)] : undefined),
  take: (sent) => {
    const [cx, cy, ang] = ifSound(sent, numbers, []);
    return ang === undefined ? null : { cx: cx, cy: cy, ang, next: 0 };
  },
};

/** A moment of game time; `NEVER` isn't sent. */
export const moment: Form<number, number> = {
  tell: (time) => (time === NEVER ? undefined : tenths(time)),
  take: (sent) => ifSound(sent, number, NEVER),
};
