import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { missileImpact } from '../../src/match/strikes/impacts';
import { shellImpact, spawnGrenade, spawnShell } from '../../src/match/strikes/shells';
import { makeBuilding } from '../../src/match/world/entity';
import { T_GRASS } from '../../src/match/world/match-setup';
import type { MissileLaunch, Shell } from '../../src/match/world/records/strikes';
import { field, ground, match, sides } from '../../src/match/world/state';
import { lost } from '../combat/field';
import { dummy, HERE, openRange, wait } from './range';

beforeEach(() => openRange(T_GRASS));

function burst(fields: Partial<MissileLaunch> = {}): void {
  wait(1 / 60);
  missileImpact({ ...HERE, side: 'player', damage: 100, aoe: 60, ...fields });
}

test('each warhead hurts only its own kinds of targets, and never its firer', () => {
  // `damage` lists the damage to an enemy tank, an enemy helicopter, a friendly tank and the unit that fired.
  const cases: [name: string, fields: Partial<MissileLaunch>, damage: number[]][] = [
    ['tactical', { tacticalMissile: true }, [100, 0, 50, 0]],
    ['silo', { siloMissile: true }, [100, 100, 50, 0]],
    ['Splitter, conventional', { siloMissile: true, splitConv: true }, [100, 0, 50, 0]],
    ['battleship', { battleshipMissile: true }, [100, 100, 50, 0]],
    ['rocket', { infantryRocket: true }, [100, 100, 0, 0]],
    ['SAM', { fighterMissile: true, samMissile: true }, [0, 100, 0, 0]],
  ];
  for (const [name, fields, expected] of cases) {
    openRange(T_GRASS);
    const victims = [dummy('TANK', 'enemy', 0), dummy('HELICOPTER', 'enemy', 0), dummy('TANK', 'player', 0)];
    const firer = dummy('TANK', 'player', 0);
    burst({ ...fields, attackerId: firer.id });
    assert.deepEqual([...victims, firer].map(lost), expected, name);
  }
});

test('a blast fades to 40 % at its rim, and hits a building whose edge it reaches', () => {
  const units = [0, 30, 60, 61].map((east) => dummy('TANK', 'enemy', east));
  const factory = makeBuilding('VEHICLE_FACTORY', 33, 19, 'enemy');
  factory.hp = factory.maxHp = 1e6;
  assert.ok(factory.x - HERE.x > 60, 'the factory’s middle is out of reach');
  burst({ damage: 150 });
  assert.deepEqual(units.map(lost), [150, 105, 60, 0]);
  assert.ok(lost(factory) >= 60);
});

test('a nuclear strike leaves fallout that does half damage to friends, and its kills count even if the silo is gone', () => {
  const strike = { siloMissile: true, siloNuke: true, attackerId: 999 };
  const foe = dummy('INFANTRY', 'enemy', 0);
  const friend = dummy('TANK', 'player', 0);
  const overhead = dummy('HELICOPTER', 'enemy', 0);
  const victim = dummy('TANK', 'enemy', 20);
  victim.hp = 1;
  burst(strike);
  assert.ok(victim.dead);
  assert.equal(sides.gameStats.player.unitsKilled, 1);
  assert.equal(field.radiationClouds.length, 7);
  field.radiationClouds.length = 1;
  const before = [foe, friend, overhead].map(lost);
  wait(21);
  assert.deepEqual(
    [foe, friend, overhead].map((unit, i) => lost(unit) - before[i]),
    [39 * 6, 39 * 3, 0],
  );
  assert.equal(field.radiationClouds.length, 0);
});

// ---------------------------------------------------------------- shells

function fireTankGun(targetId: number): Shell {
  const shell = spawnShell(HERE.x - 400, HERE.y, HERE.x, HERE.y, 'player', 80, 0, null);
  Object.assign(shell, { tankShell: true, targetId, travel: 0.5 });
  return shell;
}

test("a tank's shell follows its target, or hits another enemy at the aim if the target is gone", () => {
  const target = dummy('TANK', 'enemy', 0);
  const other = dummy('TANK', 'enemy', 14);
  const friend = dummy('TANK', 'player', 0);
  fireTankGun(target.id);
  wait(0.3);
  target.y += 40;
  wait(0.3);
  assert.deepEqual([target, other, friend].map(lost), [80, 0, 0]);
  fireTankGun(target.id);
  target.state = 'garrisoned';
  wait(0.6);
  assert.deepEqual([target, other, friend].map(lost), [80, 80, 0]);
  assert.equal(field.shells.length, 0);
});

test('artillery shells explode when they land and spare the gun that fired, and those of a tower also spare friends', () => {
  const gun = dummy('TANK', 'player', 0);
  const friend = dummy('TANK', 'player', 0);
  const foe = dummy('TANK', 'enemy', 0);
  const drone = dummy('SHADOW_DRONE', 'enemy', 0);
  const victims = [gun, friend, foe, drone];
  spawnShell(HERE.x - 420, HERE.y, HERE.x, HERE.y, 'player', 100, 60, gun.id);
  wait(1.95);
  assert.equal(lost(foe), 0);
  wait(0.1);
  assert.deepEqual(victims.map(lost), [0, 50, 100, 100]);
  spawnGrenade(HERE.x - 140, HERE.y, HERE.x, HERE.y, 'player', 100, 60, gun.id);
  spawnShell(HERE.x, HERE.y, HERE.x, HERE.y, 'player', 100, 60, gun.id).noFriendlyFire = true;
  wait(1.05);
  assert.deepEqual(victims.map(lost), [0, 100, 300, 300]);
});

test('in peace time an explosion hurts only its own side', () => {
  const foe = dummy('TANK', 'enemy', 0);
  const friend = dummy('TANK', 'player', 0);
  match.peaceTime = 60;
  ground.peaceCells = [];
  wait(1 / 60);
  try {
    shellImpact({ ...HERE, tx: HERE.x, ty: HERE.y, dmg: 100, aoeR: 60, side: 'player', attackerId: null });
    burst();
  } finally {
    match.peaceTime = 0;
    ground.peaceCells = null;
  }
  assert.deepEqual([foe, friend].map(lost), [0, 100]);
});
