/*
 * Plays the daily round of an Airfield: launching, flying, coming home on low fuel, landing, being
 * made ready, and training new jets. Most tests park jets, give orders or alter fuel and health,
 * and then let `play` step the match while a callback records what happens. The callback's result
 * ends the run early, so the number given to `play` is just an upper limit. Messages to the player
 * collect in the shared `notes`.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { airStatus, carrierCounts, carrierFrame, carrierFreeSlot, carrierWing } from '../../src/match/air/bases';
import { airOrderRefused } from '../../src/match/air/fuel';
import { refillFrameLists } from '../../src/match/frame-lists';
import { issueMove } from '../../src/match/orders/moves';
import type { Aircraft, Unit } from '../../src/match/world/entity';
import { turnBetween } from '../../src/match/world/geometry';
import { sides } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { buildAirfield, notes, park, play, startFlyingDay } from './flying-day';

beforeEach(() => startFlyingDay());

/**
 * Status text is compared here because 'Ready' says more than being docked: a parked jet may still
 * need fuel or repair.
 */
const isReady = (a: Aircraft) => airStatus(a) === 'Ready';
const isOnRunway = (a: Aircraft) => a.flight.airLeg === 'roll' || a.flight.airLeg === 'land';

test('jets take off, come home by themselves when their fuel runs low, land one by one and are made ready', () => {
  const base = buildAirfield();
  const jets = park(base, 'FIGHTER', 'BOMBER', 'STEALTH_BOMBER', 'AWACS', 'RAPIER', 'B2');
  play(1);
  for (const jet of jets) {
    // An armed jet keeps one round, so that the final check proves rearming; a type whose
    // `maxAmmo` is 0 stays at 0.
    jet.ammo = jet.def.maxAmmo && 1;
    issueMove(jet, base.x + 500, base.y + 900);
  }
  // These sets gather events over the whole run, since a state that lasts a few steps would be
  // gone by the time of the checks.
  const flown = new Set<Unit>();
  const refused = new Set<Unit>();
  let mostOnRunway = 0;
  play(900, () => {
    for (const jet of jets) {
      if (jet.state !== 'docked') flown.add(jet);
      // Only a jet that returns with its last fuel refuses orders.
      if (airOrderRefused(jet)) refused.add(jet);
    }
    mostOnRunway = Math.max(mostOnRunway, jets.filter(isOnRunway).length);
    // Readiness alone isn't enough to stop, because jets that haven't left yet may be ready too.
    // Each must have been seen away from its dock first.
    return flown.size === jets.length && jets.every(isReady);
  });
  assert.deepEqual(
    jets.map(airStatus),
    jets.map(() => 'Ready'),
  );
  assert.equal(refused.size, jets.length);
  assert.equal(mostOnRunway, 1);
  // A set drops duplicates, so an equal size means that no two jets share a place.
  assert.equal(new Set(jets.map((jet) => jet.flight.deckSlot)).size, jets.length);
  assert.deepEqual(
    jets.map((jet) => [jet.flight.fuel, jet.ammo]),
    jets.map(({ type }) => [UDEF[type].fuel, UDEF[type].maxAmmo]),
  );
});

test('a jet rolls nose first to its place in the south row and turns around there gradually', () => {
  const base = buildAirfield();
  // Seven jets fill places 0 to 6, and the last of them gets place 6, which the final check
  // expects again after the flight.
  const jet = park(base, ...Array<UnitType>(7).fill('FIGHTER')).at(-1)!;
  issueMove(jet, base.x + 400, base.y + 400);
  let heading = jet.facingAngle;
  let sharpest = 0;
  let hasFlown = false;
  play(200, () => {
    // Turns are measured only while the jet is docked, as sharp turns in the air don't matter
    // here. Once it idles in the air, its fuel is cut to 10 to send it home.
    if (jet.state === 'docked') sharpest = Math.max(sharpest, Math.abs(turnBetween(heading, jet.facingAngle)));
    else if (jet.state === 'idle') jet.flight.fuel = 10;
    hasFlown ||= jet.state !== 'docked';
    // Updated in flight as well, so the first docked step after landing is compared with the step
    // just before it.
    heading = jet.facingAngle;
    return hasFlown && isReady(jet);
  });
  assert.deepEqual([hasFlown, airStatus(jet), jet.flight.deckSlot], [true, 'Ready', 6]);
  assert.ok(sharpest < 0.2, `turned by ${sharpest.toFixed(2)} rad in one step`);
});

test('an aircraft that needs repair or fuel lets the others launch first', () => {
  const base = buildAirfield();
  const [hurt, dry, fit] = park(base, 'FIGHTER', 'BOMBER', 'RAPIER');
  hurt.hp = 10;
  dry.flight.fuel = 120;
  for (const jet of [hurt, dry, fit]) issueMove(jet, base.x, base.y + 600);
  assert.deepEqual(notes, [
    'F-6 Multi is too damaged to fly: it launches when repaired',
    'B-1 is refuelling: it launches when full',
  ]);
  const order: string[] = [];
  play(60, () => {
    // Each jet has its own type, so the type can stand for the jet, and `includes` keeps its first
    // departure.
    for (const jet of [hurt, dry, fit]) if (jet.state !== 'docked' && !order.includes(jet.type)) order.push(jet.type);
    return order.length === 3;
  });
  assert.deepEqual(order, ['RAPIER', 'FIGHTER', 'BOMBER']);
});

test('an Airfield trains jets only while one of its twelve places is free, but rotorcraft at any time', () => {
  const base = buildAirfield();
  sides.slotOil.player = 0;
  park(base, ...Array.from({ length: 11 }, () => 'FIGHTER' as const));
  // Eleven jets are parked, so the first fighter takes the twelfth place and the second must wait.
  // The drone behind it is still built, which makes 13 aircraft at a capacity of 12.
  base.trainQueue = ['FIGHTER', 'FIGHTER', 'SPY_DRONE'];
  play(45);
  const { total, ready, queued, capacity } = carrierCounts(base);
  assert.deepEqual({ total, ready, queued, capacity }, { total: 13, ready: 12, queued: 1, capacity: 12 });
  assert.deepEqual(base.trainQueue, ['FIGHTER']);
  assert.ok(notes.includes('Airfield full: F-6 Multi waits for a free spot'));
});

test('a jet that lands never gets the place of a jet trained in the same step', () => {
  const base = buildAirfield();
  // The lists are filled before the jet exists, so they lack it, just as they would lack a jet
  // trained later in the same step. `carrierFrame` must still count its place as taken.
  refillFrameLists(0);
  const [trained] = park(base, 'FIGHTER');
  carrierFrame(0);
  assert.equal(carrierFreeSlot(base, carrierWing(base)), trained.flight.deckSlot! + 1);
});
