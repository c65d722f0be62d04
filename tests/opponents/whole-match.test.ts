import assert from 'node:assert/strict';
import { test } from 'node:test';
import { startHeadlessMatch } from '../../src/match/start';
import { stepHeadlessMatch } from '../../src/match/step';
import { clock, field, sides } from '../../src/match/world/state';

const PURSE = 200_000;

test('within five minutes a rich opponent has done all that there is to do', () => {
  startHeadlessMatch({ seed: 5, mapMode: 'islands', seats: [{ type: 'human' }, 'normal'], startingOil: PURSE });
  // Whoever it attacks stands it.
  for (const one of field.entities) if (one.isBuilding && one.side === 'player') one.hp = one.maxHp = 1e7;
  let crossings = 0;
  while (clock.gameTime < 300) {
    stepHeadlessMatch();
    if (field.entities.some(({ cargo }) => cargo?.length)) crossings++;
  }
  const { unitsBuilt, trainedShips, trainedAircraft, researchDone, damageDealt, oilSpent } = sides.gameStats.player2;
  // In thousands: a side without a derrick gets a little as well.
  const earned = Math.floor((sides.slotOil.player2 + oilSpent - PURSE) / 1000);
  const own = field.entities.filter((one) => one.isBuilding && one.side === 'player2');
  const upgraded = own.filter((one) => one.isBuilding && one.upgradeLevel > 1 && one.type !== 'OIL_DERRICK').length;
  const deeds = { unitsBuilt, trainedShips, trainedAircraft, researchDone, damageDealt, earned, upgraded, crossings };
  const undone = Object.entries(deeds).filter(([, count]) => !(count > 0));
  assert.deepEqual(undone, []);
});
