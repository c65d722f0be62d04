/*
 * Checks what becomes of aircraft when their Airfield is destroyed, sold, full or built after
 * them. Jets are parked, usually sent up with `launch`, and then the base is removed by damage or
 * sale. Fuel is set by hand to decide how long a jet can hold out, and `play` runs the match until
 * it has landed, crashed or found a new home. The outcome is read from `homeBaseId`, the status
 * text and `dead`.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { airStatus } from '../../src/match/air/bases';
import { doDamage } from '../../src/match/combat/damage';
import { doSellBuilding } from '../../src/match/economy/selling';
import { issueMove } from '../../src/match/orders/moves';
import { type Aircraft, type Building, makeUnit, type Unit } from '../../src/match/world/entity';
import { match, sides } from '../../src/match/world/state';
import { buildAirfield, notes, park, play, startFlyingDay } from './flying-day';

beforeEach(() => startFlyingDay());

/** Orders the jets away and waits until all have taken off. */
function launch(base: Building, jets: readonly Unit[]): void {
  for (const jet of jets) issueMove(jet, base.x, base.y + 700);
  // The run stops as soon as no jet is docked, so a caller can remove the base without losing
  // these jets with it.
  play(60, () => jets.every((jet) => jet.state !== 'docked'));
}

test('jets parked on a destroyed Airfield are lost, and its flying jets land at another Airfield', () => {
  const lost = buildAirfield();
  const other = buildAirfield(30);
  const [flying, parked] = park(lost, 'FIGHTER', 'BOMBER');
  launch(lost, [flying]);
  const enemy = makeUnit('TANK', 100, 100, 'player2');
  doDamage(lost, 99999, enemy);
  assert.deepEqual([flying.dead, parked.dead, flying.homeBaseId], [false, true, other.id]);
  // One kill counts for the parked bomber; the flying fighter survives and the building isn't
  // counted as a unit.
  assert.equal(sides.gameStats.player2.unitsKilled, 1);
  flying.flight.fuel = 12;
  play(120, () => airStatus(flying) === 'Ready');
  assert.equal(airStatus(flying), 'Ready');
});

test('a jet without a base circles until its reserve fuel is gone or a new base takes it', () => {
  const base = buildAirfield();
  const [lucky, unlucky] = park(base, 'FIGHTER', 'BOMBER');
  launch(base, [lucky, unlucky]);
  doDamage(base, 99999);
  // With 1 left, the bomber's fuel is soon gone, while the fighter keeps what it has and outlives
  // it.
  unlucky.flight.fuel = 1;
  play(30);
  assert.deepEqual([lucky, unlucky].map(airStatus), ['Ditching', 'Ditching']);
  // Emptied in place, because an imported binding can't be reassigned. The next check then sees
  // messages from the crash alone.
  notes.length = 0;
  play(2);
  assert.ok(unlucky.dead);
  assert.deepEqual(notes, ['Unit/building lost!']);
  assert.ok(unlucky.deathKind, 'guests learn how the jet was lost');
  const next = buildAirfield(20);
  play(2);
  assert.deepEqual([lucky.homeBaseId, airStatus(lucky)], [next.id, 'Returning']);
  play(90, () => lucky.state === 'docked');
  assert.equal(lucky.state, 'docked');
});

test('a jet that is older than its Airfield lands there when its missiles are gone', () => {
  match.sandboxMode = true;
  const jet = makeUnit('FIGHTER', 2000, 3000, 'player') as Aircraft;
  // The jet lives for a while without any base, so its home must come from the Airfield built
  // afterwards and not from its creation.
  play(2);
  const base = buildAirfield();
  play(2);
  // It is adopted but not called back: the return starts only when its ammo is set to 0 below.
  assert.deepEqual([jet.homeBaseId, jet.returningToBase], [base.id, false]);
  jet.ammo = 0;
  play(60, () => airStatus(jet) === 'Ready');
  assert.equal(airStatus(jet), 'Ready');
});

test('jets circle over a full base until a place is free, and crash when their reserve fuel is gone', () => {
  const lost = buildAirfield();
  const full = buildAirfield(30);
  const parked = park(full, ...Array.from({ length: 12 }, () => 'FIGHTER' as const));
  const jets = park(lost, 'FIGHTER', 'RAPIER');
  launch(lost, jets);
  doDamage(lost, 99999);
  for (const jet of jets) jet.flight.fuel = 8;
  play(30);
  assert.deepEqual(jets.map(airStatus), ['Returning', 'Returning']);
  // One dead jet frees one of the twelve places, so one of the two circling jets can land and the
  // other runs out of fuel.
  parked[0].dead = true;
  play(40);
  // Sorted, since the test doesn't fix which of the two gets the place; `false` comes before
  // `true`.
  assert.deepEqual(jets.map((jet) => jet.dead).sort(), [false, true]);
});

test('selling a base loses no aircraft: those that fit move to another base, the others take off', () => {
  const sold = buildAirfield();
  const other = buildAirfield(30);
  // Ten of twelve places are taken, so two of the three jets fit, in places 10 and 11.
  park(other, ...Array.from({ length: 10 }, () => 'FIGHTER' as const));
  const jets = park(sold, 'FIGHTER', 'FIGHTER', 'FIGHTER');
  jets[1].hp = 40;
  issueMove(jets[0], sold.x, sold.y + 500);
  play(1);
  // This jet has begun to launch but still holds a place, so the sale moves it to the other base
  // like a parked one.
  assert.equal(airStatus(jets[0]), 'Launching');
  doSellBuilding(sold);
  assert.match(notes.at(-1)!, /2 aircraft rebased, 1 airborne/);
  assert.deepEqual(
    jets.map((jet) => [jet.dead, jet.homeBaseId, jet.flight.deckSlot]),
    [
      [false, other.id, 10],
      [false, other.id, 11],
      [false, other.id, null],
    ],
  );
  // The third jet has a home but no place there, so it must stay alive in the air and keep trying
  // to return.
  play(20);
  assert.deepEqual([jets[2].dead, airStatus(jets[2])], [false, 'Returning']);
});
