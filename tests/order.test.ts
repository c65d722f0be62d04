import assert from 'node:assert/strict';
import { test } from 'node:test';
import { updateBuildings } from '../src/match/economy/building-tick';
import { refillFrameLists } from '../src/match/frame-lists';
import { carryOut, type Order } from '../src/match/order';
import { BDEF, type BuildingType, UPGRADE_DATA } from '../src/match/world/buildings';
import type { Building, Entity } from '../src/match/world/entity';
import { getOil, setOil } from '../src/match/world/oil';
import type { Refusal, RefusalCode } from '../src/match/world/records/orders';
import { field, frame } from '../src/match/world/state';
import { at, make, openMeadow, orderTo, RICH, trialsFor } from './every-order';

openMeadow();

const prey = make('TANK', 'enemy');
const soldier = make('INFANTRY');
const bunker = make('BUNKER');
const airfield = make('AIRFIELD');

// ---------------------------------------------------------------- every kind

for (const [action, trial] of Object.entries(trialsFor('player'))) {
  const [who, , , shows, then, prepare] = trial;
  const order = (one: Entity) => carryOut(orderTo(one, action as Order['action'], trial), 'player');
  test(`${action} is obeyed only by units and buildings of the side that orders it`, () => {
    const [mine, theirs] = (['player', 'player2'] as const).map((side) => make(who, side)) as [Entity, Entity];
    for (const one of [mine, theirs]) prepare?.(one);
    const before = structuredClone(shows(theirs));
    const inVain = order(theirs);
    assert.ok(inVain.refusal && inVain.taken.length === 0);
    assert.deepEqual(shows(theirs), before);
    assert.equal(order(mine).refusal, null);
    assert.deepEqual(shows(mine), then);
  });
}

// ---------------------------------------------------------------- refusals

const busy = { constructing: true };
const dark = { powered: false };
const flying = (fields: Partial<Entity> = {}) => make('FIGHTER', 'player', fields).id;

/** Orders that are refused, with the code and the details that another player's machine gets. */
const REFUSALS: [order: Order, code: RefusalCode | undefined, about?: Refusal['about']][] = [
  [{ action: 'BUILD', btype: 'COMMAND_CENTER', tx: 30, ty: 5 }, undefined],
  [{ action: 'BUILD', btype: 'RADAR', tx: 30.5, ty: 5 }, undefined],
  [{ action: 'BUILD', btype: 'RADAR', tx: 160, ty: 9 }, 'place', { refusedReason: 'bounds', refusedType: 'RADAR' }],
  [{ action: 'TRAIN', buildingId: make('BARRACKS').id, utype: 'TANK' }, undefined],
  [{ action: 'TRAIN', buildingId: make('BARRACKS', 'player', dark).id, utype: 'MEDIC' }, 'power'],
  [{ action: 'TRAIN', buildingId: make('BARRACKS', 'player', busy).id, utype: 'MEDIC' }, 'busy'],
  [
    {
      action: 'TRAIN',
      buildingId: make('BARRACKS', 'player', { trainQueue: Array(15).fill('MEDIC') }).id,
      utype: 'MEDIC',
    },
    'queue',
  ],
  [{ action: 'RESEARCH', buildingId: make('TECH_CENTER', 'player', dark).id, key: 'himarsRange' }, 'power'],
  [{ action: 'UPGRADE', buildingId: make('RADAR', 'player', { upgradeLevel: 9 }).id }, 'max'],
  [{ action: 'SELL', buildingId: make('RADAR', 'player', busy).id }, 'busy'],
  [{ action: 'MISSILE', launcherIds: [make('MISSILE_LAUNCHER', 'player', { attackTimer: 9 }).id], ...at }, 'reload'],
  [
    { action: 'SHADOW_DRONE', launcherIds: [make('SHADOW_LAUNCHER', 'player', { ammo: 1, attackTimer: 9 }).id], ...at },
    'cool',
  ],
  [{ action: 'TACTICAL', launcherIds: [make('TACTICAL_LAUNCHER').id], ...at }, 'ammo'],
  [{ action: 'AIR_RTB', unitIds: [flying()] }, 'nobase'],
  [
    { action: 'AIR_LAND', unitIds: [flying()], baseId: make('AIRFIELD', 'player', { upgrading: true }).id },
    'notready',
    { refusedType: 'AIRFIELD' },
  ],
  [{ action: 'MOVE', unitIds: [prey.id, soldier.id], wx: 5121, wy: 9 }, undefined],
  [{ action: 'ATTACK', unitIds: [soldier.id], targetId: airfield.id }, undefined],
  [{ action: 'OIL_TRANSFER', amount: 500, target: 'player' }, undefined],
  [{ action: 'OIL_TRANSFER', amount: 500, target: 'player4' }, undefined],
];

test('a refused order costs a side nothing and says why', () => {
  for (const [inVain, code, about] of REFUSALS) {
    const bank = getOil('player');
    const { taken, refusal } = carryOut(inVain, 'player');
    assert.deepEqual([taken, refusal?.code, refusal?.about], [[], code, about], JSON.stringify(inVain));
    assert.equal(getOil('player'), bank);
  }
});

test('a side can neither spend nor give away more oil than it has', () => {
  const purchases: Order[] = [
    { action: 'BUILD', btype: 'RADAR', tx: bunker.tx + 4, ty: bunker.ty },
    { action: 'TRAIN', buildingId: make('BARRACKS').id, utype: 'MEDIC' },
    { action: 'RESEARCH', buildingId: make('TECH_CENTER').id, key: 'fieldSalvage' },
    { action: 'UPGRADE', buildingId: make('POWER_PLANT').id },
  ];
  for (const purchase of purchases) {
    setOil('player', 1);
    assert.deepEqual([carryOut(purchase, 'player').refusal?.code, getOil('player')], ['oil', 1]);
    setOil('player', RICH);
    assert.equal(carryOut(purchase, 'player').refusal, null);
    assert.ok(getOil('player') < RICH);
  }
  assert.ok(field.entities.some((e) => e.type === 'RADAR' && e.tx === bunker.tx + 4 && e.constructing));

  setOil('player', 320.7);
  setOil('player2', 0);
  const { refusal, sent } = carryOut({ action: 'OIL_TRANSFER', amount: 500, target: 'player2' }, 'player');
  assert.deepEqual([refusal, sent], [{ code: 'partial', about: { refusedAmount: 320 } }, 320]);
  assert.deepEqual([getOil('player2'), Math.floor(getOil('player'))], [320, 0]);
});

test('a copied building type works like the original', () => {
  openMeadow();
  const copyOf = (type: BuildingType) => {
    const name = `${type}_COPY` as BuildingType;
    Object.assign(BDEF, { [name]: BDEF[type] });
    Object.assign(UPGRADE_DATA, { [name]: UPGRADE_DATA[type] });
    return name;
  };
  const told: { [action: string]: Entity } = {};
  for (const [action, trial] of Object.entries(trialsFor('player'))) {
    const [who, , , shows, then, prepare] = trial;
    if (!(who in BDEF)) continue;
    const copy = make(copyOf(who as BuildingType));
    prepare?.(copy);
    assert.equal(carryOut(orderTo(copy, action as Order['action'], trial), 'player').refusal, null, action);
    assert.deepEqual(shows(copy), then, action);
    told[action] = copy;
  }
  const shield = make(copyOf('MISSILE_SHIELD')) as Building;
  refillFrameLists(1);
  updateBuildings(1);
  assert.equal(told.RESEARCH.researchTimer, 1);
  assert.equal(told.MISSILE.siloOrder, null, 'the missile has left');
  assert.ok(frame.frameMissileShields.includes(shield));
});
