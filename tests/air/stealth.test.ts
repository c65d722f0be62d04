import assert from 'node:assert/strict';
import { test } from 'node:test';
import { stealthVisible } from '../../src/match/vision/stealth';
import { makeUnit } from '../../src/match/world/entity';
import type { SideKey } from '../../src/match/world/match-setup';
import { frame } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { play, startFlyingDay } from './flying-day';

test('an enemy B-2 is seen only from nearby, or when it is shot down', () => {
  const cases: [watcher: UnitType, side: SideKey, px: number, plane: UnitType, planeSide: SideKey, seen: boolean][] = [
    ['TANK', 'player', 90, 'B2', 'player2', true],
    ['TANK', 'player', 110, 'B2', 'player2', false],
    ['CIVILIAN', 'neutral', 10, 'B2', 'player2', false],
    ['TANK', 'player2', 10, 'B2', 'player2', false],
    ['TANK', 'player', 500, 'B2', 'player', true],
    ['TANK', 'player', 500, 'STEALTH_BOMBER', 'player2', true],
  ];
  for (const [watcher, side, px, type, planeSide, seen] of cases) {
    startFlyingDay();
    makeUnit(watcher, 2000 + px, 2000, side);
    const plane = makeUnit(type, 2000, 2000, planeSide);
    play(1 / 60);
    assert.equal(stealthVisible(plane), seen, `${watcher} of ${side} at ${px}`);
    if (seen) continue;
    plane.hp = 0;
    plane.dead = true;
    play(1 / 60);
    assert.ok(frame.detectedStealthIds.has(plane.id));
  }
});
