import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { makeBuilding } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { alerts, clock } from '../../src/match/world/state';
import { noteBuildingHit } from '../../src/page/hud/base-alerts';
import { pings } from '../../src/page/input/minimap';
import { emptyWorld } from '../world/fixture';

const heard: string[] = [];

beforeEach(() => {
  emptyWorld({ player: { team: 1 }, player3: { team: 1 } });
  heard.length = 0;
  hooks.showNotification = (text) => heard.push(text);
  hooks.playUI = (tone) => heard.push(tone);
});

/** What the player sees and hears when a building is hit and keeps this `share` of its hit points. */
function hit(
  at: number,
  building: ReturnType<typeof makeBuilding>,
  share = 0.9,
  by: 'player2' | 'player3' | null = null,
) {
  clock.gameTime = at;
  heard.length = 0;
  noteBuildingHit(building, building.maxHp * share, building.x, building.y, by);
  return heard.join(' ');
}

test('steady fire on one spot warns once in 20 seconds, an ally’s fire never', () => {
  const near = makeBuilding('BARRACKS', 10, 10, 'player');
  const far = makeBuilding('RADAR', 60, 60, 'player');
  assert.equal(hit(1, near, 0.9, 'player3'), '');
  const warning = '⚠ BASE UNDER ATTACK — Barracks! baseattack';
  assert.equal(hit(1, near, 0.9, 'player2'), warning);
  assert.equal(hit(3, far), '', 'too soon after the last alert');
  assert.equal(alerts.lastAlertX, far.x, 'but the key for the last alert leads there');
  assert.deepEqual(
    pings.minimapPings.map(({ wx }) => wx),
    [near.x],
  );
  assert.match(hit(5, far), /Radar/);
  assert.equal(hit(20, near), '');
  assert.equal(hit(22, near), warning);
});

test('the warnings for a Command Center depend on its damage, and come at most every 5 seconds', () => {
  const centre = makeBuilding('COMMAND_CENTER', 10, 10, 'player');
  assert.equal(hit(1, centre, 0.7), '⚠ COMMAND CENTER UNDER ATTACK! baseattack');
  assert.deepEqual([hit(3, centre, 0.55), hit(5, centre, 0.25)], ['', '']);
  const critical = '⚠ COMMAND CENTER CRITICAL! DEFEND NOW!';
  assert.equal(hit(7, centre, 0.25), critical, 'so soon after the first alert, there is no tone');
  clock.alertTimer = 0;
  assert.equal(hit(13, centre, 0.2), `${critical} alert`);
});
