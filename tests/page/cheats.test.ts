import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { getOil } from '../../src/match/world/oil';
import { getSlot } from '../../src/match/world/seats';
import { cheats, field, ground, match, selection } from '../../src/match/world/state';
import { isWalkable } from '../../src/match/world/tiles';
import { dbgApply, dbgCheatText } from '../../src/page/diagnostics/cheats';
import { make, openMeadow, RICH } from '../every-order';

beforeEach(openMeadow);

test('a cheat works for the side that used it, not for the player at this machine', () => {
  getSlot('player')!.team = 1;
  getSlot('player2')!.team = 1;
  const own = make('TANK', 'player2', { hp: 1 });
  const ally = make('TANK', 'player', { hp: 1 });
  const cow = make('INFANTRY');
  cow.side = 'neutral';
  const foe = make('BARRACKS', 'enemy');
  const { tx, ty } = foe.isBuilding ? foe : { tx: 0, ty: 0 };

  dbgApply('healAll', 'player2', undefined);
  assert.deepEqual([own.hp, ally.hp], [own.maxHp, 1]);
  dbgApply('oil', 'player2', -2 * RICH);
  assert.deepEqual([getOil('player2'), getOil('player')], [0, RICH]);
  dbgApply('god', 'player2', true);
  assert.deepEqual([...cheats.godSides], ['player2']);

  dbgApply('killEnemies', 'player2', undefined);
  const living = new Set(field.entities.filter(({ dead }) => !dead).map(({ side }) => side));
  assert.deepEqual([...living].sort(), ['neutral', 'player', 'player2']);
  assert.ok(isWalkable(tx, ty, 'land'), 'the ground under the ruins is free');

  const there = { type: 'DESTROYER', x: ground.WORLD_W / 2, y: 900 };
  dbgApply('spawn', 'player2', there);
  assert.equal(selection.selectedIds.size, 0);
  dbgApply('spawn', match.localSide as 'player', there);
  assert.deepEqual([...selection.selectedIds], [field.entities.at(-1)!.id]);
});

test('each player’s own game writes the text that announces a cheat, and invalid data gives no text', () => {
  getSlot('player2')!.name = '<b>"Ann" & the very long name';
  const cases: [cheat: unknown, arg: unknown, said: string | null][] = [
    ['oil', 499.6, 'added 500 oil'],
    ['oil', -20, 'removed 20 oil'],
    ['oil', 'much', null],
    // This value can't be converted to a string.
    ['oil', [{ toString: 1 }], null],
    ['spawn', { type: 'BOMBER' }, 'spawned a B-1'],
    ['spawn', { type: 'toString' }, null],
    ['spawn', null, null],
    ['god', false, 'turned god mode OFF'],
    ['healAll', undefined, 'healed everything they own'],
    ['killEnemies', undefined, 'destroyed all their enemies'],
    ['reveal', true, 'revealed the whole map'],
    ['reveal', false, 'put the fog of war back'],
    ['constructor', undefined, null],
    [{}, undefined, null],
  ];
  for (const [cheat, arg, said] of cases) {
    const text = said && `[CHEAT] bAnn  the very long  ${said}`;
    assert.equal(dbgCheatText('player2', cheat, arg), text, String(cheat));
  }
});
