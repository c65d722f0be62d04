import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { getAttackRate } from '../../src/match/combat/reload';
import { siloReloadTime } from '../../src/match/strikes/silo';
import type { BuildingType } from '../../src/match/world/buildings';
import type { Building, Entity } from '../../src/match/world/entity';
import { getById } from '../../src/match/world/entity';
import type { AttackEvent, ShotKind } from '../../src/match/world/records/guest-records';
import { match } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { mpApplySnapshot } from '../../src/multiplayer/guest/apply-frame';
import { mpReplayShot } from '../../src/multiplayer/guest/shot-replays';
import { mpGuestVisualTick } from '../../src/multiplayer/guest/visual-tick';
import { following } from '../../src/multiplayer/net';
import { serializeEntity } from '../../src/multiplayer/wire/entity-records';
import { make, openMeadow } from '../every-order';

beforeEach(() => {
  openMeadow();
  Object.assign(match, { isMultiplayer: true, isHost: false });
});

function pass(seconds: number): void {
  for (let step = 0; step < seconds * 60; step++) mpGuestVisualTick(1 / 60);
}

/** Weapons whose flash, crackle or glow depends on their reload timer. */
const ARMED: [UnitType | BuildingType, ShotKind, aim?: Partial<AttackEvent>][] = [
  ['GUN_TURRET', 'GUN_TURRET', { tx: 900, ty: 900 }],
  ['AA_TURRET', 'AA_TURRET', { tx: 900, ty: 900 }],
  ['SAM_TOWER', 'SAM_LAUNCH'],
  ['TESLA_COIL', 'TESLA_COIL', { tx: 900, ty: 900 }],
  ['TESLA_TANK', 'TESLA_TANK', { tx: 900, ty: 900 }],
  ['DEATHRAY', 'DEATHRAY', { tx: 900, ty: 900 }],
  ['SPIDER_ARTILLERY', 'SPIDER_MSL'],
  ['SPIDER_ARTILLERY', 'SPIDER_ARTILLERY'],
];

test('a weapon that a guest sees firing takes as long to reload as on the host', () => {
  for (const [type, t, aim] of ARMED) {
    const firer = make(type);
    const reload = 1 / getAttackRate(firer);
    mpReplayShot({ t, x: firer.x, y: firer.y, ...aim });
    assert.equal(firer.attackTimer, reload, type);
    pass(reload / 2);
    assert.ok(Math.abs(firer.attackTimer - reload / 2) < 0.02, type);
    pass(reload);
    assert.equal(firer.attackTimer, 0);
  }
});

const tell = (told: Entity) => mpApplySnapshot({ type: 'SNAPSHOT', entities: [serializeEntity(told)], keep: [] });

test('a silo’s lid opens when the silo launches, but not when it comes into sight while it reloads', () => {
  for (const upgradeLevel of [1, 2, 4]) {
    const silo = make('MISSILE_LAUNCHER', 'enemy', { upgradeLevel }) as Building;
    const reload = siloReloadTime(silo);
    const opensAt = (attackTimer: number) => {
      tell({ ...silo, attackTimer });
      const opens = silo.siloDoorT === 0;
      pass(4);
      return opens;
    };
    assert.deepEqual([0, reload / 2, 3, reload + 0.8, reload - 3].map(opensAt), [false, false, false, true, false]);
  }
});

test('a launcher that fired unseen is shown empty with its next record', () => {
  const scud = make('SCUD');
  const boat = make('SUBMARINE');
  for (const told of [scud, boat]) tell(told);
  following.mpRenderHt = 1;
  following.mpDelayMs = 100;

  tell({ ...scud, scudLoaded: false });
  tell({ ...boat, submarine: { ...boat.submarine!, subMissileLoaded: false } });
  assert.equal(getById(boat.id)!.attackTimer, 1 / UDEF.SUBMARINE.surfaceAttackRate!);
  pass(0.05);
  assert.ok(scud.scudLoaded, 'the moment of the launch isn’t shown yet');
  pass(1);
  assert.ok(!scud.scudLoaded);
  tell({ ...scud, scudLoaded: true });
  pass(0.2);
  assert.ok(scud.scudLoaded);
});
