import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BDEF, type BuildingType } from '../../src/match/world/buildings';
import { hooks } from '../../src/match/world/hooks';
import { TILE } from '../../src/match/world/match-setup';
import { setOil } from '../../src/match/world/oil';
import type { EntityRecord, SentRecord } from '../../src/match/world/records/guest-records';
import { match, sides } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { mpApplySnapshot } from '../../src/multiplayer/guest/apply-frame';
import { openMeadow } from '../every-order';

const ID = 5000;
type News = [type: UnitType | BuildingType, Partial<EntityRecord>];

function record([type, rest]: News, id: number): SentRecord {
  const isBuilding = type in BDEF;
  const { hp } = isBuilding ? BDEF[type as BuildingType] : UDEF[type as UnitType];
  const place = { x: 80 * TILE, y: 80 * TILE, facingAngle: 0 };
  return { id, type, side: 'player2', hp, state: 'idle', isBuilding, ...place, ...rest };
}

/** What the player is told when the entity `before` changes into `after[0]`. The other entities in `after` are new. */
function heard(before: News, ...after: News[]): string[] {
  openMeadow();
  Object.assign(match, { isMultiplayer: true, isHost: false, localSide: 'player2' });
  setOil('player2', 1);
  const said: string[] = [];
  hooks.showNotification = (text) => said.push(text);
  hooks.noteBuildingHit = (_, hpLeft) => said.push(`hit: ${hpLeft}`);
  hooks.playUI = (tone) => said.push(tone);
  const apply = (news: News[]) => {
    const entities = news.map((one, i) => record(one, ID + i));
    mpApplySnapshot({ type: 'SNAPSHOT', ht: 1000, gameTime: 0, entities, keep: [] });
  };
  apply([before]);
  assert.deepEqual(said, [], 'an entity that a guest sees for the first time is not announced');
  apply(after);
  apply(after);
  return said;
}

const queue = (...trainQueue: UnitType[]): News => ['BARRACKS', { trainQueue }];
const medic: News = ['MEDIC', {}];

const CASES: [before: News, after: News[], said: string[]][] = [
  [queue('MEDIC', 'MEDIC'), [queue('MEDIC'), medic], ['Medic ready!', 'unitready']],
  [queue('MEDIC', 'SNIPER'), [queue('SNIPER')], []],
  [queue('MEDIC'), [queue('MEDIC'), medic], []],
  [['TANK', {}], [['TANK', { dead: true, dk: 'explosion' }]], ['Unit/building lost!', 'alert']],
  [['RADAR', {}], [['RADAR', { dead: true }]], []],
  [
    ['ACV', { cargo: [ID + 1, ID + 2, ID + 3] }],
    [
      ['ACV', { dead: true, dk: 'explosion', cargo: [] }],
      medic,
      ['MEDIC', { dead: true }],
      ['MEDIC', { state: 'garrisoned' }],
    ],
    ['Unit/building lost!', 'alert', '1 survivor from the wreck'],
  ],
  [['RADAR', { hp: 90 }], [['RADAR', { hp: 89.5 }]], []],
  [['RADAR', { hp: 90 }], [['RADAR', { hp: 80 }]], ['hit: 80']],
  [['RADAR', { hp: 390, repairing: true }], [['RADAR', {}]], ['Repair complete']],
  [['RADAR', { hp: 90, repairing: true }], [['RADAR', { hp: 95 }]], ['Not enough oil to repair']],
  [['TACTICAL_LAUNCHER', { ammo: 1, ammoQueue: 2 }], [['TACTICAL_LAUNCHER', { ammo: 2, ammoQueue: 1 }]], ['unitready']],
  [['TACTICAL_LAUNCHER', { ammo: 2 }], [['TACTICAL_LAUNCHER', { ammo: 1 }]], []],
];

test('a guest is told once what happens to its side, in the words of a single-player match', () => {
  for (const [before, after, said] of CASES) {
    assert.deepEqual(heard(before, ...after), said, JSON.stringify([before, after]));
  }
});

test('a trained unit is announced even if the guest missed a snapshot', () => {
  openMeadow();
  Object.assign(match, { isMultiplayer: true, isHost: false, localSide: 'player2' });
  const said: string[] = [];
  hooks.showNotification = (text) => said.push(text);
  const apply = (full: boolean, ...news: [News, id: number][]) => {
    const entities = news.map(([one, id]) => record(one, id));
    mpApplySnapshot({ type: 'SNAPSHOT', ht: 1000, gameTime: 0, full, entities, keep: [ID] });
  };
  apply(true, [queue('MEDIC', 'MEDIC', 'TANK'), ID]);
  apply(false, [medic, ID + 1], [medic, ID + 2]);
  apply(true, [queue('TANK'), ID], [medic, ID + 1], [medic, ID + 2]);
  assert.deepEqual(said, ['Medic ready!', 'Medic ready!']);
  apply(true, [queue(), ID]);
  apply(true, [['TANK', {}], ID + 3]);
  assert.equal(said.length, 2, 'neither a cancelled unit nor one that appears much later is announced');
});

test('research is announced when it is new, and not when a match is joined', () => {
  const said: string[] = [];
  openMeadow();
  Object.assign(match, { isMultiplayer: true, isHost: false, localSide: 'player2' });
  hooks.showNotification = (text) => said.push(text);
  const learn = (levels: object) => {
    const techResearch = { player2: { ...sides.techResearch.player2, ...levels } };
    mpApplySnapshot({ type: 'SNAPSHOT', ht: 1000, gameTime: 0, entities: [], keep: [], techResearch });
  };
  learn({ buildingArmor: 1 });
  assert.deepEqual(said, []);
  learn({ buildingArmor: 2, veteranCore: true });
  learn({});
  assert.deepEqual(said, ['Building Armor Lv.2 researched!', 'Veteran Core researched!']);
});
