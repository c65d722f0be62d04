import { carryOut, type Order } from '../../src/match/order';
import { stepHeadlessMatch } from '../../src/match/step';
import { BDEF, type BuildingType } from '../../src/match/world/buildings';
import type { Fields } from '../../src/match/world/fields';
import { SLOT_SIDES } from '../../src/match/world/match-setup';
import { cheats, match } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { mpHostSnapshotTick, mpSendAnew, mpSendSnapshot } from '../../src/multiplayer/host/pacing';
import { targetSeats } from '../../src/relay/frames';
import { hostMatch, sent } from '../../tools/online/headless-host';
import { make, openMeadow, orderTo, trialsFor } from '../every-order';

export const TYPES = [...Object.keys(UDEF), ...Object.keys(BDEF)] as (UnitType | BuildingType)[];
/** The types that `enemy` gets, too: every second unit and every second building. */
const FOES = new Set([UDEF, BDEF].flatMap((table) => Object.keys(table).filter((_, place) => place % 2 === 0)));
const STEPS = 900;
const GUEST = 1 << SLOT_SIDES.indexOf('player2');

/** Fields that so short a battle would hardly change by itself. */
const BUSY: { readonly [Type in UnitType | BuildingType]?: Fields } = {
  INFANTRY: { knockdown: 2, knockSide: -1 },
  MEDIC: { lastTreatment: 0 },
  HIMARS: { salvoLeft: 3 },
  PRISM_TANK: { prismCharging: true, prismCharge: 0.5 },
  AIRCRAFT_CARRIER: { trainQueue: ['FIGHTER', 'RAPIER'], trainTimer: 3, airOp: { x: 9, y: 8 } },
  DREADNOUGHT: { cwAng: [1, 2], cwFire: [0, 0.1], cwLen: [0, 90] },
  DRONE_CARRIER: { dronesStored: 2 },
  AWACS: { awacsStation: { x: 9, y: 8 }, awacsResume: true },
  MISSILE_SHIELD: { interceptCooldown: 3 },
  TECH_CENTER: { researchKey: 'samRange', researchQueue: ['radarRange', 'samRange'] },
};

/**
 * Plays a battle in which every type fights and every order is given. Returns the frames for a guest who sees the
 * whole map. The last frame holds the whole world after the battle.
 */
export function recordBattle(): Uint8Array[] {
  openMeadow();
  hostMatch();
  match.mpAllowCheats = true;
  cheats.revealSides.add('player2');
  for (const [action, trial] of Object.entries(trialsFor('player2'))) {
    const one = make(trial[0], 'player2');
    trial[5]?.(one);
    carryOut(orderTo(one, action as Order['action'], trial), 'player2');
  }
  for (const type of TYPES) {
    make(type, 'player2', BUSY[type]);
    if (FOES.has(type)) make(type, 'enemy');
  }
  const squad = () => [make('INFANTRY', 'player2', { state: 'garrisoned' }).id];
  make('BUNKER', 'player2', { garrisoned: squad() });
  make('ACV', 'player2', { cargo: squad(), cargoType: 'infantry' });
  make('RADAR', 'player2', { constructing: true, constructProgress: 0, hp: 40, powered: false });
  mpSendSnapshot();
  for (let step = 0; step < STEPS; step++) {
    stepHeadlessMatch();
    mpHostSnapshotTick(1 / 60);
  }
  mpSendAnew('player2', false);
  mpSendSnapshot();
  return sent.splice(0).filter((frame) => targetSeats(frame) & GUEST);
}
