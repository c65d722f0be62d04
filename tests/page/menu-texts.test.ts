import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openingSlots } from '../../src/match/world/seats';
import { CHANGELOG } from '../../src/page/menus/changelog';
import { menuLatestNews, menuMatchSummary, menuSplitLabel, menuSwitchState } from '../../src/page/menus/menu-texts';

test('the text of a setting button is split into a label, a value and the state of a switch', () => {
  const cases: [id: string, text: string, k: string, v: string, state: string][] = [
    ['btn-oil-rich', 'OIL RICH: ON', 'Oil rich', 'ON', 'on'],
    ['btn-double-income-host', '2X INCOME: OFF', '2x income', 'OFF', 'off'],
    ['btn-allow-cheats-host', 'CHEATS: ALLOWED', 'Cheats', 'ALLOWED', 'on'],
    ['btn-peace-time', 'PEACE TIME: OFF', 'Peace time', 'OFF', ''],
    ['btn-start-oil', 'START MONEY: 2,500', 'Start money', '2,500', ''],
    ['btn-load-map', 'LOAD MAP', 'Load map', '', ''],
  ];
  for (const [id, text, k, v, state] of cases) {
    assert.deepEqual(menuSplitLabel(text), { k, v });
    assert.equal(menuSwitchState(id, v), state, id);
  }
});

test('the summary tells who fights whom', () => {
  const seats = (teams: number[]) => {
    const slots = openingSlots();
    slots.forEach((slot, at) => {
      const team = teams[at];
      Object.assign(slot, team === undefined ? { type: 'closed' } : { type: 'ai', team, name: `C${at}` });
    });
    return menuMatchSummary(slots);
  };
  assert.deepEqual(seats([1, 0, 1]), { head: '3 commanders · 2 teams', versus: 'C0 + C2   vs   C1' });
  assert.deepEqual(seats([2]), {
    head: '1 commander · 1 team',
    versus: 'Nobody to fight: add a commander on another team',
  });
  assert.equal(seats([0, 0, 0, 0, 0, 0]).versus, '6-way free for all');
  assert.equal(seats([]).versus, '');
});

test('the news card takes the first line of every section of the newest release', () => {
  const lines = 'intro|v2.1 — today|────|── BIG ──|Land|• a|• b|Sea|• c|• d|Air|• e|v2.0 — before|• old'.split('|');
  assert.deepEqual(menuLatestNews(lines, 3), { ver: 'v2.1', title: 'BIG', items: ['a', 'c', 'e'] });
  assert.deepEqual(menuLatestNews(lines, 4).items, ['a', 'c', 'e', 'b']);
  assert.equal(menuLatestNews(CHANGELOG, 3).items.length, 3);
});
