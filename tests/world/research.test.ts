/*
 * Checks how finished and ordered research turns into figures, and that one side's levels leave
 * the other side alone. Levels are written straight into `sides.techResearch`; the apply functions
 * then carry them over to walls and units that already exist.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { makeBuilding, makeUnit } from '../../src/match/world/entity';
import { TILE } from '../../src/match/world/match-setup';
import {
  applyTargetingOptics,
  applyWallMaterial,
  pendingResearchLevel,
  researchArmorPct,
  researchFireRateBonus,
  researchRangeMult,
} from '../../src/match/world/research';
import { sides } from '../../src/match/world/state';
import { emptyWorld } from './fixture';

beforeEach(() => emptyWorld());

test('research helps only its own side, and levels ordered in another Tech Center count toward the next one', () => {
  sides.techResearch.player.tacticalRange = 2;
  assert.deepEqual(
    [researchRangeMult('player', 'tacticalRange'), researchRangeMult('enemy', 'tacticalRange')],
    [1.25, 1],
  );
  const [first, second] = [makeBuilding('TECH_CENTER', 5, 5, 'player'), makeBuilding('TECH_CENTER', 9, 5, 'player')];
  first.researchKey = 'fireControl';
  second.researchQueue = ['fireControl', 'radarRange'];
  assert.equal(pendingResearchLevel(first, 'fireControl', sides.techResearch.player), 2);
  const wall = makeBuilding('WALL', 20, 20, 'player');
  wall.hp = 50;
  sides.techResearch.player.wallMaterial = 2;
  applyWallMaterial('player', true);
  // The upgrade doesn't fully repair a damaged wall: it ends with 175 of 700 hit points, a
  // quarter.
  assert.deepEqual([wall.maxHp, wall.hp], [700, 175]);
  assert.deepEqual([researchArmorPct(9), researchArmorPct('x')], [40, 0]);
  assert.equal(researchFireRateBonus(4), 0.28);
});

test('with Targeting Optics, units that are already on the map see a tile farther for each level', () => {
  const [scout, rival] = (['player', 'enemy'] as const).map((side) => makeUnit('SCOUT', 500, 500, side));
  const before = scout.vision;
  for (const level of [1, 2]) {
    sides.techResearch.player.targetingOptics = level;
    applyTargetingOptics('player');
    // Level 2 is applied on top of level 1 and must give two tiles, 64 pixels, over the first
    // value. Adding each level's bonus to the current vision would give three.
    assert.deepEqual([scout.vision, rival.vision], [before + level * TILE, before]);
  }
});
