import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { makeBuilding } from '../../src/match/world/entity';
import { setOil } from '../../src/match/world/oil';
import { clock, sides } from '../../src/match/world/state';
import { buildBlockers } from '../../src/page/hud/build-menu';
import { getUpgradeTooltip } from '../../src/page/hud/building-buttons';
import { emptyWorld } from '../world/fixture';

beforeEach(() => {
  emptyWorld();
  clock.localEliminated = false;
});

test('a disabled build button gives every reason, and how long it takes until there is enough oil', () => {
  const first = makeBuilding('TECH_CENTER', 10, 10, 'player');
  setOil('player', 5000);
  assert.deepEqual(buildBlockers('TECH_CENTER'), ['Limit 1/1']);
  first.dead = true;
  assert.deepEqual(buildBlockers('TECH_CENTER'), []);

  setOil('player', 200);
  assert.deepEqual(buildBlockers('BARRACKS'), ['Need ⛽100 more']);
  makeBuilding('OIL_DERRICK', 20, 20, 'player');
  makeBuilding('OIL_DERRICK', 24, 20, 'player').upgrading = true;
  clock.localEliminated = true;
  assert.deepEqual(buildBlockers('BARRACKS'), [
    'You are out of the match',
    'Need ⛽100 more (~13 s at current income)',
  ]);
});

test('the tooltip of an upgrade includes the effects of research, and lists only values that change', () => {
  const rows = (html: string) =>
    [...html.matchAll(/tt-label">([^<]+).*?tt-cur">([^<]+).*?tt-new">([^<]+)/g)].map((row) => row.slice(1));
  sides.techResearch.player.derrickBoost = 2;
  assert.deepEqual(rows(getUpgradeTooltip('OIL_DERRICK', 1)), [['Income', '12/s', '23/s']]);
  // Levels 2 and 3 have the same range, so the range isn't listed.
  assert.deepEqual(rows(getUpgradeTooltip('GUN_TURRET', 2)), [['Shots', '2×', '3×']]);
  assert.equal(getUpgradeTooltip('BARRACKS', 1), '');
});
