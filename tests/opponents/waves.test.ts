/*
 * Checks how a computer-controlled side chooses targets, forms waves, times them and lets rage
 * build up. A test fills the shared world and `t`, runs one stage on a turn from `tick`, and then
 * reads the memory of that side. Launches leave their result in `t.military.pendingAttackOrders`,
 * one order per unit, while refusals show up in `log` or in a changed timer or meter. Time moves
 * only when a test moves it, so cooldowns and waits can be checked to the second.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { standing } from '../../src/match/combat/victory';
import { aiWaveEscalation, aiWaveNote } from '../../src/match/opponents/military/escalation';
import type { Military, PendingAttackOrder } from '../../src/match/opponents/military/memory';
import { aiRageBar, updateRage } from '../../src/match/opponents/military/rage';
import { aiLandOrderFit } from '../../src/match/opponents/military/reach';
import {
  aiPickProngs,
  aiTargetFatigue,
  aiTargetPriority,
  aiTargetScore,
  aiTargetTryNote,
} from '../../src/match/opponents/military/target-choice';
import { launchAttack } from '../../src/match/opponents/military/wave-launch';
import { aiFlankTick, aiWaveCommitFor, aiWaveEligible } from '../../src/match/opponents/military/wave-orders';
import { earlyRush, scheduledWave } from '../../src/match/opponents/military/wave-schedule';
import { notesOn } from '../../src/match/opponents/notes';
import type { Directive } from '../../src/match/opponents/strategy/memory';
import type { Turn } from '../../src/match/opponents/turn';
import type { BuildingType } from '../../src/match/world/buildings';
import { makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { hooks } from '../../src/match/world/hooks';
import { TILE } from '../../src/match/world/match-setup';
import type { PersonalityKey } from '../../src/match/world/personalities';
import { seedChance } from '../../src/match/world/random';

import { getSlot } from '../../src/match/world/seats';
import { clock, sides } from '../../src/match/world/state';
import { teamKeyOf } from '../../src/match/world/teams';
import type { UnitType } from '../../src/match/world/units';
import { emptyWorld } from '../world/fixture';
import { flood, foeOf, SIDE, seat, setTime, turnOf } from './fixture';

const HOME = { x: 10 * TILE, y: 10 * TILE };
let t: Turn;
let log: string[];

beforeEach(() => {
  seedChance(7);
  emptyWorld();
  log = [];
  hooks.aiLog = (_side, message) => log.push(message);
  takeSeat('normal');
  clock.gameTime = 100;
});

/**
 * Only the seat is new; units and buildings stay in the world. The rage is set to 0 so that sums
 * start from a known value.
 */
function takeSeat(personality: PersonalityKey): void {
  t = seat(10, personality);
  t.military.rageMeter = 0;
}

const tick = (changes: Partial<Turn> = {}) => turnOf(t, changes);
const foe = (type: BuildingType, tx: number, ty: number) => foeOf(t, type, tx, ty);

/**
 * A second call puts its units on the same spots as the first, as positions are counted from
 * `HOME` again.
 */
function army(count: number, type: UnitType = 'TANK'): Unit[] {
  return Array.from({ length: count }, (_, i) => makeUnit(type, HOME.x + i * 8, HOME.y + 300, SIDE));
}

/**
 * Shortens an order to its type and the first id that is set: direct target, flank target, then
 * escorted unit. It hides which of the three it was, so a test that cares must look at the order
 * itself.
 */
function orders(): (string | number | null)[][] {
  return t.military.pendingAttackOrders.map(({ type, targetId, flankTargetId, escortId }) => [
    type,
    targetId ?? flankTargetId ?? escortId,
  ]);
}

// ---------------------------------------------------------------- targets

test('a target is worth more when it is damaged or its owner is nearly beaten', () => {
  // An intact Command Center is worth 11. Health of 0.45, an owner down to 7 instead of 20, or a
  // last argument of 0 doubles that to 22, and health of 0.35 gives 28. Leaving the last argument
  // out is not the same as 0 and adds nothing.
  const cases: [Parameters<typeof aiTargetScore>, number][] = [
    [['COMMAND_CENTER', 1, 20, 2], 11],
    [['COMMAND_CENTER', 0.45, 20, 2], 22],
    [['COMMAND_CENTER', 0.35, 20, 2], 28],
    [['COMMAND_CENTER', 1, 20, 0], 22],
    [['COMMAND_CENTER', 1, 99], 11],
    [['COMMAND_CENTER', 1, 7, 2], 22],
    [['OIL_DERRICK', 0.3, 3, 0], 13],
    [['WALL', 1, 3, 0], 2],
  ];
  for (const [args, worth] of cases) assert.equal(aiTargetScore(...args), worth, args.join(' '));
  assert.equal(aiTargetPriority(10, 20), 7.5);
  assert.equal(aiTargetPriority(10, 500), 4.5);
});

test('a building is left alone after three attacks without progress', () => {
  const notes = (...readings: number[]) => {
    const tries = new Map();
    const tired = readings.map((hpFrac) => aiTargetTryNote(tries, 1, 1000, hpFrac));
    // The first value is the index of the attack after which the building is given up, or −1 if
    // that never happens. The other two show the fatigue ending exactly 120 seconds after the last
    // attack at 1000.
    return [tired.lastIndexOf(true), aiTargetFatigue(tries, 1, 1119), aiTargetFatigue(tries, 1, 1120)];
  };
  assert.deepEqual(notes(0.95, 0.9, 0.85), [2, 0.35, 1]);
  // Losing 0.1 between two attacks is not progress, even though it adds up to 0.2 over all three.
  // In the last case the drop from 0.95 to 0.8 is enough and starts the count again.
  assert.deepEqual(notes(0.95, 0.85, 0.75), [2, 0.35, 1], 'progress is measured since the previous attack');
  assert.deepEqual(notes(0.95, 0.8, 0.75), [-1, 1, 1]);
});

test('one part of a full wave attacks an oil derrick that lies far from the other targets', () => {
  const at = (type: BuildingType, tx: number) => ({ e: makeBuilding(type, tx, 10, 'player') });
  const sorted = [at('VEHICLE_FACTORY', 10), at('VEHICLE_FACTORY', 60), at('POWER_PLANT', 110), at('OIL_DERRICK', 140)];
  // The derrick takes the third place from the power plant, which comes before it in the list. In
  // the second list nothing lies 24 tiles from the first target: the others are 10 and 20 tiles
  // away, so the wave stays together.
  assert.deepEqual(aiPickProngs(sorted, 3, 24 * TILE), [sorted[0], sorted[1], sorted[3]]);
  const near = [at('VEHICLE_FACTORY', 10), at('BARRACKS', 20), at('OIL_DERRICK', 30)];
  assert.deepEqual(aiPickProngs(near, 3, 24 * TILE), [near[0]]);
});

// ---------------------------------------------------------------- the launch

test('only units that can damage buildings count for the size of a wave; a refused launch is logged once', () => {
  // Eleven units are more than the minimum of eight, but nine of them can't damage buildings and
  // only count as escorts.
  const force = [...army(9, 'ANTIAIR'), ...army(2)];

  for (let i = 0; i < 2; i++) assert.equal(launchAttack(tick(), force), false);
  assert.deepEqual(log, ['ATTACK SUPPRESSED: only 2 units (min 8) + 9 escorts']);
  assert.equal(t.military.waveId, 0);
});

test('one part of a wave attacks straight ahead and the other from the side, and escorts go along', () => {
  const factory = foe('VEHICLE_FACTORY', 100, 10);
  const plant = foe('POWER_PLANT', 100, 60);
  const force = [...army(1, 'MEDIC'), ...army(10)];
  assert.equal(launchAttack(tick({ phase: 2 }), force, { waveFloor: 8 }), true);
  assert.equal(t.military.waveId, 1);
  // Ten tanks split into four that attack the factory and six that go round to the plant. The
  // flankers get a 'move' first; the attack follows in `aiFlankTick`. The medic, first in the
  // force, moves along with the factory group.
  assert.deepEqual(orders(), [
    ['move', factory.id],
    ...Array.from({ length: 4 }, () => ['attack', factory.id]),
    ...Array.from({ length: 6 }, () => ['move', plant.id]),
  ]);
  assert.equal(t.military.pendingAttackOrders[5].flankTargetId, plant.id);
  assert.equal(launchAttack(tick({ phase: 2 }), force, { waveFloor: 8 }), false, 'the next wave must wait');
  assert.match(log.at(-1) ?? '', /cooldown 20s/);
});

test('a wave without a known target goes to an enemy’s start position, and the next one only if it is forced', () => {
  // Made directly and not through `foe`, so that the attacking side doesn't know of it.
  makeBuilding('COMMAND_CENTER', 140, 140, 'player');
  const spawn = { side: 'player' as const, x: 4544, y: 4544, seenAt: -1, nukedAt: 0, shotAt: 0 };
  t.knowledge.foeSpawns = [spawn];
  const force = army(8);
  assert.equal(launchAttack(tick(), force), true);
  const [{ type, x, y }] = t.military.pendingAttackOrders;
  assert.equal(type, 'move');
  // The order may miss the exact start position by up to 64 units on either axis.
  assert.ok(Math.abs(x - spawn.x) <= 64 && Math.abs(y - spawn.y) <= 64);
  // Half a minute is longer than the 20 seconds of cooldown logged in the test above, and still
  // the second blind wave is refused.
  setTime(t, clock.gameTime + 30);
  assert.equal(launchAttack(tick(), force), false);
  assert.equal(launchAttack(tick(), force, { force: true }), true);
});

test("units sent across water wait on their shore if they can reach a target there, else they don't go", () => {
  // Sea east of column 40, with another landmass beyond column 80.
  flood(40, 80);
  const [tank] = army(1);
  const target = makeBuilding('BARRACKS', 20, 40, 'player');
  const march = (x: number, flankTargetId: number | null): PendingAttackOrder => {
    return { u: tank, type: 'move', targetId: null, x, y: tank.y, flankTargetId, escortId: null };
  };
  // `aiLandOrderFit` changes the order it is given: column 60 is open sea, so the goal moves back
  // to column 39, the last one on land. Without a target on this shore, the same order is refused.
  const atSea = march(60 * TILE, target.id);
  assert.equal(aiLandOrderFit(atSea), true);
  assert.equal(Math.floor(atSea.x / TILE), 39);
  assert.equal(aiLandOrderFit(march(60 * TILE, null)), false);
  assert.equal(aiLandOrderFit(march(44 * TILE, null)), true, 'the path search finds the shore by itself');
  // Column 90 is dry land, but on the other side of the sea, which no tank can reach.
  assert.equal(aiLandOrderFit(march(90 * TILE, null)), false);
});

test('a flanking unit attacks on arrival or after 8 s, and a longer way keeps it in its wave for longer', () => {
  const target = makeBuilding('BARRACKS', 60, 60, 'player');
  const [arrived, late] = army(2);
  for (const unit of [arrived, late]) notesOn(unit).flankTargetId = target.id;
  // The other unit isn't moving and so counts as arrived; it gets its target at once. This one
  // waits until the time steps add up: 7.9 is too short, 7.9 + 0.2 = 8.1 is past the limit.
  late.state = 'moving';
  tick();
  aiFlankTick({ ...t, units: [arrived, late], dt: 7.9 });
  assert.deepEqual([arrived.targetId, late.targetId], [target.id, null]);
  aiFlankTick({ ...t, units: [late], dt: 0.2 });
  assert.deepEqual([late.targetId, late.notes!.flankTargetId], [target.id, null]);
  // 187 tiles of 32 units at speed 40 take 149.6 seconds, and 1.5 times that plus 20 is 244.4. A
  // short way still gets 75 seconds, and a speed of 0 gives 300 rather than a division by zero.
  assert.equal(aiWaveCommitFor(187 * TILE, 40).toFixed(1), '244.4');
  assert.deepEqual([aiWaveCommitFor(100, 40), aiWaveCommitFor(100, 0)], [75, 300]);
});

test('home guards, batteries and empty transports stay out of waves', () => {
  const [guard, free] = army(2);
  notesOn(guard).homeGuard = true;
  const battery = makeUnit('SENTINEL', 500, 500, SIDE);
  const craft = makeUnit('ACV', 500, 500, SIDE);
  assert.deepEqual([guard, free, battery, craft].map(aiWaveEligible), [false, true, false, false]);
  // With one passenger aboard, the same transport may join.
  craft.cargo = [free.id];
  assert.equal(aiWaveEligible(craft), true);
});

// ---------------------------------------------------------------- the schedule

test('a scheduled wave leaves when it is due and not held back', () => {
  army(20);
  const hold = { strategy: 'economy_boom', attackHold: true } as Directive;
  // The clock stands at 100, so the lost wave was only 10 seconds ago. The directive holds back
  // even a long overdue wave, but not one against a rival to be punished.
  const cases: [string, Partial<Military>, Partial<Turn>, boolean][] = [
    ['before the first attack', { attackTimer: 29 }, {}, false],
    ['the first attack', { attackTimer: 30 }, {}, true],
    ['the second one', { attackTimer: 39, hasAttacked: true }, {}, false],
    ['later phases are quicker', { attackTimer: 20, hasAttacked: true }, { phase: 3 }, true],
    ['after a lost wave', { attackTimer: 99, lastWaveLossTime: 90 }, {}, false],
    ['held', { attackTimer: 99 }, { directive: hold }, false],
    ['a rival to punish', { attackTimer: 0 }, { directive: hold }, true],
  ];
  for (const [name, state, changes, leaves] of cases) {
    takeSeat('normal');
    Object.assign(t.military, state);
    if (name === 'a rival to punish') Object.assign(t.strategy, { punishSide: 'player', punishUntil: 110 });
    scheduledWave(tick(changes));
    // A launch sets the timer back to 0, which is how the test tells that the wave has left.
    assert.equal(t.military.attackTimer === 0, leaves, name);
    assert.equal(t.strategy.punishSide, null);
  }
});

test('units on their way to a living target are not called into the next wave', () => {
  const target = foe('BARRACKS', 100, 100);
  const units = army(12);
  // Ten of the twelve are 60 seconds into a commitment of 90, and their target lives, so only two
  // are free.
  for (const unit of units.slice(0, 10)) {
    give(unit, { state: 'moving', waveId: 1, waveTargetId: target.id, waveAge: 60, waveCommit: 90 });
  }
  t.military.attackTimer = 30;
  scheduledWave(tick());
  assert.deepEqual(
    [t.military.attackTimer, t.military.hasAttacked],
    [39, false],
    'two are too few, and it looks again in a second',
  );
  // The death of the target frees the ten before their 90 seconds are over. Of twelve units, three
  // stay at home and nine leave.
  target.dead = true;
  t.military.attackTimer = 40;
  scheduledWave(tick());
  assert.match(log.join(), /ATTACK launched with 9 units/, 'three stay home');
});

test("an army leaves the buildings of a defeated rival alone, unless the rival's team fights on", () => {
  const near = foe('BARRACKS', 60, 60);
  const far = makeBuilding('BARRACKS', 110, 110, 'enemy2');
  // This rival is not the one `foe` builds for, so the record is added by hand.
  t.knowledge.knownEnemyBldgMap.set(far.id, { ...far, time: 0 });
  const besiegers = army(12);
  for (const unit of besiegers) {
    give(unit, { state: 'attacking', waveId: 1, waveTargetId: near.id, waveAge: 10, waveCommit: 90 });
  }
  // Timer, last launch and old orders are reset first, so one call doesn't hold back the next or
  // leave its orders in the result.
  const attacked = () => {
    t.military.attackTimer = 40;
    t.military.lastAttackLaunchTime = 0;
    t.military.pendingAttackOrders = [];
    scheduledWave(tick());
    return new Set(t.military.pendingAttackOrders.map(({ targetId, flankTargetId }) => targetId ?? flankTargetId));
  };
  assert.deepEqual(attacked(), new Set(), 'they are busy with the siege');
  // Once its owner is defeated, the besieged building no longer ties up the twelve units, although
  // it still stands. They are free for the other rival.
  sides.gameStats.player.eliminatedAt = 90;
  assert.deepEqual(attacked(), new Set([far.id]));
  // The player stays eliminated, but his team counts as active again, which makes his buildings
  // valid targets.
  standing.activeTeams.add(teamKeyOf(getSlot('player')));
  far.dead = true;
  // Otherwise the units would count as busy with the siege again, now that its target is valid.
  for (const unit of besiegers) notesOn(unit).waveId = 0;
  assert.deepEqual(attacked(), new Set([near.id]));
});

test('a rusher attacks with its first six units, and only once in this way', () => {
  takeSeat('aggressive');
  foe('BARRACKS', 100, 100);
  army(4);
  // A refused rush doesn't use up the single chance: with two more units it goes ahead.
  earlyRush(tick());
  assert.deepEqual(log, ['ATTACK SUPPRESSED: only 4 units (min 6)']);
  army(2);
  earlyRush(tick());
  assert.equal(log.at(-1), 'EARLY RUSH with 6 units');
  army(6);
  // Twelve units and a minute's wait would allow another rush, yet the last log entry is still the
  // old one.
  setTime(t, clock.gameTime + 60);
  earlyRush(tick());
  assert.equal(log.at(-1), 'EARLY RUSH with 6 units');
});

test('small waves that achieve little make the next one large', () => {
  const target = (kills: number, ...sizes: number[]) => {
    const { waveHist } = t.military;
    // The list is emptied in place. The spread copies only the top level of `t`, so `aiWaveNote`
    // writes to this same list.
    waveHist.length = 0;
    for (const [i, size] of sizes.entries()) aiWaveNote({ ...t, now: 1600 + i * 60 }, size, 0);
    return [aiWaveEscalation(waveHist, 1799, kills), aiWaveEscalation(waveHist, 1900, kills)];
  };
  // Three small waves with five kills ask for twice the last size, 2 × 12 = 24, but not yet at
  // 1799. One kill more, a single wave of 25, or only two waves prevent it.
  assert.deepEqual(target(5, 8, 10, 12), [0, 24]);
  assert.deepEqual(target(6, 8, 10, 12), [0, 0]);
  assert.deepEqual(target(0, 15, 15, 18), [0, 36]);
  assert.deepEqual(target(0, 8, 25, 12), [0, 0]);
  assert.deepEqual(target(0, 8, 12), [0, 0]);
});

// ---------------------------------------------------------------- rage

test('a large army needs less rage to attack, unless its side is calm', () => {
  // Above 150 the bar falls by a quarter point per unit: 200 gives 87.5, rounded to 88, and 410
  // gives 35, the lowest it goes. A calm side keeps its bar at any size.
  const bars = [150, 200, 300, 410, 900].map((size) => aiRageBar(100, size, false));
  assert.deepEqual(bars, [100, 88, 63, 35, 35]);
  assert.equal(aiRageBar(150, 900, true), 150);
});

test('rage grows with losses up to a limit and once per missile, but not right after an attack in rage', () => {
  t.military.rageUnitDeaths = 12;
  t.military.rageBldDeaths = 1;
  t.military.hitByMissile = 97;
  updateRage(tick());
  // The twelve dead units bring no more than 20, the lost building 5 and the missile 25.
  assert.equal(t.military.rageMeter, 20 + 5 + 25);
  updateRage(tick());
  assert.deepEqual([t.military.rageMeter, t.military.hitByMissile], [50, 97], 'the shields need `hitByMissile`, too');
  // Until 130 losses are dropped, not saved up: the five deaths are cleared without effect, and
  // the meter sinks by one.
  t.military.rageCooldownUntil = 130;
  t.military.rageUnitDeaths = 5;
  updateRage(tick());
  assert.deepEqual([t.military.rageMeter, t.military.rageUnitDeaths], [49, 0]);
});

test('at full rage, every unit that can go attacks, but if they are too few, the rage falls', () => {
  foe('BARRACKS', 100, 100);
  army(12);
  army(3, 'ANTIAIR');
  t.military.rageMeter = 100;
  updateRage(tick());
  // A failed attempt costs 20 points, while one stopped by the directive below costs only 10. The
  // meter is therefore refilled before each try.
  assert.equal(t.military.rageMeter, 80, 'twelve that can hurt a building are too few');

  army(3);
  t.military.rageMeter = 100;
  updateRage(tick({ directive: { attackHold: true } as Directive }));
  assert.equal(t.military.rageMeter, 90, 'held');

  t.military.rageMeter = 100;
  updateRage(tick());
  // The next outburst must wait 45 seconds from now, 100 + 45 = 145.
  assert.deepEqual([t.military.rageMeter, t.military.rageCooldownUntil, t.military.aggression], [0, 145, 1]);
  // All 15 tanks and the three escorts go; unlike in a scheduled wave, nobody stays at home.
  assert.equal(t.military.pendingAttackOrders.length, 18);
});
