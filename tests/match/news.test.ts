import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { doDamage } from '../../src/match/combat/damage';
import { carryOut } from '../../src/match/order';
import { stepHeadlessMatch } from '../../src/match/step';
import { type Building, beginConstruction } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import type { SeatKey } from '../../src/match/world/match-setup';
import { make, openMeadow } from '../every-order';

/** The texts that the hooks got, or the hook's name where it got none. */
const news: string[] = [];
const channels = Object.fromEntries(
  ['showNotification', 'playUI', 'playResearchComplete', 'noteBuildingHit', 'playMissileIncoming'].map((name) => [
    name,
    (what: unknown) => news.push(typeof what === 'string' ? what : name),
  ]),
);
after(() => {
  for (const name in channels) Object.assign(hooks, { [name]: undefined });
});

/** Everything that is begun here ends within this many seconds. */
const SOON = 20;

/** Each function makes its event happen to `side`. */
const EVENTS: Record<string, (side: SeatKey) => void> = {
  'a building is complete': (side) => beginConstruction(make('RADAR', side) as Building),
  'a unit is trained': (side) =>
    void carryOut({ action: 'TRAIN', buildingId: make('BARRACKS', side).id, utype: 'MEDIC' }, side),
  'an upgrade is complete': (side) => void carryOut({ action: 'UPGRADE', buildingId: make('RADAR', side).id }, side),
  'research is complete': (side) =>
    void carryOut({ action: 'RESEARCH', buildingId: make('TECH_CENTER', side).id, key: 'shipArmor' }, side),
  'a building is repaired': (side) => {
    const damaged = make('RADAR', side);
    damaged.hp -= 20;
    carryOut({ action: 'REPAIR', buildingId: damaged.id, stop: false }, side);
  },
  'a building is sold': (side) => void carryOut({ action: 'SELL', buildingId: make('RADAR', side).id }, side),
  'a building is hit': (side) => doDamage(make('RADAR', side), 20, make('TANK', 'enemy')),
  'a unit is lost': (side) => doDamage(make('MEDIC', side), 1e6, make('TANK', 'enemy')),
  'another side launches a missile': (side) => {
    const other = side === 'player' ? 'player2' : 'player';
    const silo = make('MISSILE_LAUNCHER', other, { upgradeLevel: 2 });
    carryOut({ action: 'MISSILE', launcherIds: [silo.id], wx: silo.x, wy: silo.y }, other);
  },
};

test('players are told what happens to their own side, but not what happens to others', () => {
  openMeadow();
  Object.assign(hooks, channels);
  for (const side of ['player', 'player2'] as const) make('NUCLEAR_PLANT', side);
  for (const [event, happen] of Object.entries(EVENTS)) {
    news.length = 0;
    happen('player');
    for (let step = 0; step < SOON * 60 && news.length === 0; step++) stepHeadlessMatch();
    assert.notDeepEqual(news, [], event);
  }
  news.length = 0;
  for (const happen of Object.values(EVENTS)) happen('player2');
  for (let step = 0; step < SOON * 60; step++) stepHeadlessMatch();
  assert.deepEqual(news, []);
});
