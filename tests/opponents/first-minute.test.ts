import assert from 'node:assert/strict';
import { test } from 'node:test';
import { notesOn } from '../../src/match/opponents/notes';
import { opponentOf } from '../../src/match/opponents/turn';
import { startHeadlessMatch } from '../../src/match/start';
import { stepHeadlessMatch } from '../../src/match/step';
import { BDEF, UPGRADE_DATA } from '../../src/match/world/buildings';
import { type Building, makeUnit } from '../../src/match/world/entity';
import { distBetween } from '../../src/match/world/geometry';
import { type SeatKey, TILE } from '../../src/match/world/match-setup';
import { getOil } from '../../src/match/world/oil';
import { TECH_RESEARCH } from '../../src/match/world/research';
import { getSpawnBase } from '../../src/match/world/start-positions';
import { field, sides } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';

/** The bases lie in opposite corners, one far in the east, the other far in the south. */
const SIDES = ['player', 'player2'] as const;
const OIL = 20_000;
const SECONDS = 60;
const ARMY: UnitType[] = [...Array(12).fill('TANK'), 'MEDIC', 'MEDIC', 'ANTIAIR', 'ANTIAIR', 'HELICOPTER'];
/** The most oil that a side gets in this minute while none of its derricks works. */
const EMERGENCY_OIL = 60;

test('in the first minute, opponents earn and pay the right amounts of oil and march to the enemy’s base', () => {
  startHeadlessMatch({ seed: 5, seats: ['normal', 'aggressive'], startingOil: OIL });
  const players = SIDES.map((side, i) => {
    const home = field.entities.find((one) => one.type === 'COMMAND_CENTER' && one.side === side) as Building;
    const army = ARMY.map((type, k) => makeUnit(type, home.x + 40 * (k % 6), home.y + 40 * Math.floor(k / 6), side));
    return { side, home, start: getSpawnBase(i)!, army, worth: worthOf(side), pumped: 0 };
  });
  for (let step = 0; step < SECONDS * 60; step++) {
    stepHeadlessMatch();
    for (const player of players) player.pumped += incomeOf(player.side) / 60;
  }

  for (const [i, { side, home, start, army, worth, pumped }] of players.entries()) {
    const { totalOilEarned: earned, oilSpent: spent } = sides.gameStats[side];
    const foe = players[1 - i].home;
    assert.deepEqual([home.tx, home.ty], [start.x, start.y], 'the base stands at its start position');
    assert.ok(Math.abs(earned - pumped) < 0.02 * pumped, `${side} earns ${earned}, but its derricks gave ${pumped}`);
    const free = getOil(side) - (OIL + earned - spent);
    assert.ok(free > -1 && free < EMERGENCY_OIL, `${side} has ${free} more oil than it should`);
    assert.equal(worthOf(side) - worth, spent, `${side} pays for all that it gets`);
    const attackers = army.filter((unit) => notesOn(unit).waveId > 0);
    const strays = attackers.filter((unit) => distBetween(unit, foe) > distBetween(home, foe) - 5 * TILE);
    assert.ok(attackers.length >= 10, `only ${attackers.length} units of ${side} attack`);
    // A tank or two may wait until the others have moved out of its way.
    assert.ok(strays.length <= 2, `${strays.length} attackers of ${side} don’t march to the enemy’s base`);
  }
});

/** Oil per second from the derricks that work. */
function incomeOf(side: SeatKey): number {
  let income = 0;
  for (const one of field.entities) {
    if (!one.isBuilding || one.side !== side || one.constructing || one.upgrading) continue;
    income += UPGRADE_DATA[one.type]?.income?.[one.upgradeLevel - 1] ?? 0;
  }
  return income;
}

/** The price of everything that a side has, has begun or has ordered. Nothing has been lost yet. */
function worthOf(side: SeatKey): number {
  let worth = 0;
  for (const { type } of opponentOf(side)!.economy.placeQueue) worth += BDEF[type].cost;
  for (const one of field.entities) {
    if (one.side !== side) continue;
    worth += one.def.cost;
    for (const type of one.trainQueue) worth += UDEF[type].cost;
    if (!one.isBuilding) continue;
    const level = one.pendingUpgradeLevel || one.upgradeLevel;
    for (const price of UPGRADE_DATA[one.type]?.upgradeCosts.slice(0, level - 1) ?? []) worth += price;
    if (one.researchKey) worth += TECH_RESEARCH[one.researchKey].costs[0];
  }
  return worth;
}
