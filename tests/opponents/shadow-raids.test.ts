import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { raidWithShadowDrones } from '../../src/match/opponents/military/shadow-raids';
import type { Turn } from '../../src/match/opponents/turn';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Building, makeBuilding } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import type { PersonalityKey } from '../../src/match/world/personalities';
import { seedChance } from '../../src/match/world/random';
import { clock, field } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';
import { SIDE, seat, turnOf } from './fixture';

let t: Turn;

beforeEach(() => begin('normal'));

function begin(personality: PersonalityKey): void {
  emptyWorld();
  hooks.aiLog = undefined;
  clock.gameTime = 600;
  t = seat(10, personality);
  seedChance(3);
}

function launchers(count: number, ready = count): Building[] {
  return Array.from({ length: count }, (_, i) => {
    const launcher = makeBuilding('SHADOW_LAUNCHER', 10 + 3 * i, 10, SIDE);
    return Object.assign(launcher, { powered: true, ammo: i < ready ? 1 : 0 });
  });
}

function foe(type: BuildingType, tx: number, ty: number, ammo: number | null = null): Building {
  const building = Object.assign(makeBuilding(type, tx, ty, 'player'), { powered: true, ammo });
  t.knowledge.knownEnemyBldgMap.set(building.id, { ...building, time: 0 });
  return building;
}

/** Runs a tick in which the next volley is due. */
function think(): void {
  t.military.aiShadowTimer = 100;
  raidWithShadowDrones(turnOf(t, { phase: 3 }));
}

/** How many drones one volley sends at each of the buildings. */
function volley(...targets: Building[]): number[] {
  think();
  const drones = field.entities.filter((entity) => !entity.isBuilding && entity.type === 'SHADOW_DRONE');
  assert.equal(t.military.shadowDroneSent, drones.length);
  return targets.map(({ x, y }) => {
    return drones.filter(
      (drone) => !drone.isBuilding && drone.shadow!.shadowTargetX === x && drone.shadow!.shadowTargetY === y,
    ).length;
  });
}

test('drones hit power first, and only what the side knows', () => {
  launchers(2);
  const unseen = makeBuilding('POWER_PLANT', 20, 20, 'player');
  const plant = foe('POWER_PLANT', 30, 20);
  const radar = foe('RADAR', 30, 26);
  assert.deepEqual(volley(unseen, plant, radar), [0, 2, 0]);
});

test('a side saves up its drones for raids only after it has lost more than half of at least six', () => {
  const cases = [
    { sent: 5, lost: 4, raids: false },
    { sent: 6, lost: 3, raids: false },
    { sent: 6, lost: 4, raids: true },
  ];
  for (const { sent, lost, raids } of cases) {
    begin('normal');
    Object.assign(t.military, { shadowDroneSent: sent, shadowDroneLost: lost });
    think();
    assert.equal(!!t.military.shadowRaidMode, raids, `${lost} of ${sent}`);
  }
});

test('a raid waits until most launchers are loaded, and sends its first drones at the shields', () => {
  const all = launchers(10, 5);
  const shield = foe('MISSILE_SHIELD', 30, 20, 2);
  const plant = foe('POWER_PLANT', 30, 26);
  t.military.shadowRaidMode = true;
  assert.deepEqual(volley(shield, plant), [0, 0]);
  all[5].ammo = 1;
  assert.deepEqual(volley(shield, plant), [3, 3]);
});

test('a lone drone is not wasted on a far, shielded base', () => {
  launchers(1);
  const plant = foe('POWER_PLANT', 60, 20);
  const shield = foe('MISSILE_SHIELD', 62, 24, 4);
  assert.deepEqual(volley(plant, shield), [0, 0]);
  shield.ammo = 0;
  assert.deepEqual(volley(plant, shield), [1, 0]);
});

test('a calm side sends drones only at a side that has harmed it', () => {
  begin('calm');
  launchers(1);
  const plant = foe('POWER_PLANT', 30, 20);
  assert.deepEqual(volley(plant), [0]);
});
