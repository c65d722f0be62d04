/*
 * Checks what a guest's orders do to his own copy of the world before the host has answered.
 * `giveOrder` either refuses an order or takes it, and carries it out on the spot only if a guest
 * may.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { BDEF } from '../../src/match/world/buildings';
import { makeBuilding, makeUnit } from '../../src/match/world/entity';
import { getOil, setOil } from '../../src/match/world/oil';
import { field, match } from '../../src/match/world/state';
import { giveOrder } from '../../src/multiplayer/orders/giving';
import { emptyWorld } from '../world/fixture';

before(() => {
  emptyWorld();
  Object.assign(match, { isMultiplayer: true, isHost: false });
});
after(() => {
  Object.assign(match, { isMultiplayer: false, isHost: true });
});

test('a guest pays for an order at once, and carries it out at once unless only the host can', () => {
  makeBuilding('BARRACKS', 20, 20, 'player');
  const dog = makeUnit('ROBOT_DOG', 900, 900, 'player');
  const { cost } = BDEF.POWER_PLANT;
  setOil('player', 1.5 * cost);
  const build = () => giveOrder({ action: 'BUILD', btype: 'POWER_PLANT', tx: 24, ty: 20 }).refusal?.code;
  // The oil is enough for one and a half plants: the first order leaves half the cost, so the
  // second is refused.
  assert.deepEqual([build(), build()], [undefined, 'oil']);
  assert.equal(getOil('player'), 0.5 * cost);
  assert.equal(field.entities.length, 2, 'only the host builds');

  // The order is taken, but the dog's death is left to the host.
  assert.deepEqual(giveOrder({ action: 'SELF_DESTRUCT', unitIds: [dog.id] }).taken, [dog.id]);
  assert.equal(dog.dead, false);
  giveOrder({ action: 'HOLD', unitIds: [dog.id] });
  assert.ok(dog.order.holdPos);
});
