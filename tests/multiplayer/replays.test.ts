import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { carryOut } from '../../src/match/order';
import { stepHeadlessMatch } from '../../src/match/step';
import { BDEF, type BuildingType } from '../../src/match/world/buildings';
import type { Entity } from '../../src/match/world/entity';
import { distBetween } from '../../src/match/world/geometry';
import { T_WATER } from '../../src/match/world/match-setup';
import type { AttackEvent, SentRecord } from '../../src/match/world/records/guest-records';
import { field, ground, match, view } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { mpFxDrain, mpFxOpen } from '../../src/multiplayer/guest/event-queue';
import { guestNotes } from '../../src/multiplayer/guest/notes';
import { following, hosting } from '../../src/multiplayer/net';
import type { SentSnapshot } from '../../src/multiplayer/wire/snapshot';
import { make, openMeadow } from '../every-order';
import { listen } from './sounds';

beforeEach(() => {
  openMeadow();
  Object.assign(view, { viewW: 4000, viewH: 4000 });
});

/** A guest receives, at its own time `now`, a snapshot that the host took at `ht`. */
function receive(ht: number, now: number, told: Partial<SentSnapshot>): void {
  following.mpLatestHt = ht;
  mpFxOpen({ entities: [], keep: [], ...told }, now);
}

// ---------------------------------------------------------------- the same as on the host

const WEAPONS = [
  ...(['INFANTRY', 'MORTAR', 'GRENADIER', 'BASTION', 'TANK', 'ARTILLERY', 'TESLA_TANK', 'PRISM_TANK', 'SCUD'] as const),
  ...(['MEGA_TANK', 'SPIDER_ARTILLERY', 'GUNSHIP', 'HELICOPTER', 'DEATHRAY', 'DREADNOUGHT', 'ZEUS_SUB'] as const),
  ...(['GUN_TURRET', 'ARTILLERY_TOWER', 'TESLA_COIL'] as const),
];

for (const type of WEAPONS) {
  test(`a guest sees and hears ${type} fire as on the host`, () => {
    Object.assign(match, { isMultiplayer: true, isHost: true });
    const heard: string[] = [];
    // Explosions are left out, since guests hear them with the impacts.
    listen(
      (sound, x, y) => /(Shot|Launch|Sound)$/.test(sound) && heard.push(`${sound} ${Math.round(x)} ${Math.round(y)}`),
    );
    const firer = attack(type);
    for (let shot = 0; shot < 3; shot++) {
      const attacks = nextShots(heard);
      const flashes = flashesOf(firer);
      const sounds = heard.splice(0);
      match.isHost = false;
      receive(0, 0, { attacks });
      mpFxDrain(0);
      match.isHost = true;
      assert.deepEqual(heard, sounds);
      const shown = flashesOf(firer);
      assert.equal(shown.length, flashes.length);
      for (const [i, flash] of shown.entries()) {
        assert.ok(distBetween(flash, flashes[i]) < 2, JSON.stringify(attacks));
        assert.equal(flash.angle === undefined, flashes[i].angle === undefined, 'both have an angle, or neither');
      }
    }
  });
}

/** Makes a unit or tower that attacks a tank, or at sea a ship, from almost its full range. */
function attack(type: UnitType | BuildingType): Entity {
  const { range = 0, moveType = 'land' }: { range?: number; moveType?: string } = { ...UDEF, ...BDEF }[type];
  if (moveType === 'sea') ground.tileMap!.fill(T_WATER);
  for (let i = 0; i < 5; i++) make('POWER_PLANT');
  const firer = make(type, 'player', { x: 1500, y: 1500, deployed: true });
  const prey = make(moveType === 'sea' ? 'BATTLESHIP' : 'MEGA_TANK', 'enemy', { x: 1500 + 28 * range, y: 1530 });
  make('SCOUT', 'player', { x: prey.x, y: prey.y + 100 });
  if (!firer.isBuilding) carryOut({ action: 'ATTACK', unitIds: [firer.id], targetId: prey.id }, 'player');
  return firer;
}

function nextShots(heard: string[]): AttackEvent[] {
  for (let step = 0; step < 3600; step++) {
    field.effects.length = 0;
    heard.length = 0;
    stepHeadlessMatch();
    const shots = hosting.mpAttackEvents.splice(0);
    if (shots.length > 0) return shots;
  }
  throw new Error('No shot was fired within a minute.');
}

/** The muzzle flashes near the firer. Hits flash, too, but farther away. */
function flashesOf(firer: Entity) {
  const near = field.effects.splice(0).filter((effect) => distBetween(effect, firer) < 85);
  return near.filter(({ type }) => type === 'muzzle' || type === 'rifleFlash').sort((a, b) => a.x - b.x || a.y - b.y);
}

// ---------------------------------------------------------------- at the right moment

/** An impact that shows exactly one puff of smoke: an interceptor destroys itself. */
const puffAt = (x: number) => ({ impacts: [{ t: 'isd', x, y: 0 }] });
const puffs = () => field.effects.splice(0).map(({ x }) => x);

test('a guest sees the effects of every snapshot, when its delayed picture reaches the snapshot’s time', () => {
  const look = (shown: number, now: number) => {
    following.mpRenderHt = shown;
    mpFxDrain(now);
    return puffs();
  };
  receive(1000, 0, puffAt(1));
  assert.deepEqual(look(0, 0), [1], 'at once, since the picture doesn’t run yet');
  receive(1066, 66, puffAt(2));
  assert.deepEqual(look(1065, 170), []);
  assert.deepEqual(look(1066, 171), [2]);

  receive(1132, 132, puffAt(3));
  receive(1198, 198, { ...puffAt(4), reset: true });
  assert.deepEqual(puffs(), [3], 'before a reset, waiting effects must be shown');
  assert.deepEqual(look(900, 200), [], 'after a small step back, effects still wait');
  assert.deepEqual(look(600, 201), [4], 'after a jump back, all effects are shown');

  receive(1300, 300, puffAt(5));
  assert.deepEqual(look(600, 1300), []);
  assert.deepEqual(look(600, 1301), [5], 'no effect waits longer than 1 s, even if the picture stands still');
  for (let i = 0; i < 66; i++) receive(1400 + i, 1400, puffAt(i));
  assert.deepEqual(look(600, 1400), [0, 1]);
});

test('a guest sees the hit but not the death when the host takes the death back', () => {
  const soldier = make('INFANTRY');
  const { id, type, x, y, side } = soldier;
  const se = {
    id,
    type,
    x,
    y,
    side,
    hp: 0,
    state: 'idle',
    facingAngle: 0,
    isBuilding: false,
    dead: true,
  } as SentRecord;
  const tellOfDeath = () => {
    receive(1000, 0, {});
    following.mpFxQueue[0].ev.push({ e: soldier, dmg: 12 }, { e: soldier, se });
    guestNotes(soldier).mpDying = true;
  };
  tellOfDeath();
  guestNotes(soldier).mpDying = false;
  mpFxDrain(0);
  assert.deepEqual(
    field.effects.splice(0).map((effect) => effect.type),
    ['hit', 'spark'],
  );
  assert.ok(!soldier.dead);
  tellOfDeath();
  mpFxDrain(0);
  assert.ok(soldier.dead);
});

test('a guest ignores invalid shots and hits, and limits how many effects it shows', () => {
  const at = { x: 1, y: 2 };
  const bad = [null, 7, at, { ...at, t: 'constructor' }, { t: 'TANK', x: '1', y: 2 }, { ...at, t: 'L_GUN' }];
  receive(0, 0, { attacks: [...bad, { ...at, t: 'SCOUT', tx: [], ty: 1 }], impacts: bad });
  receive(0, 0, { attacks: 'all', impacts: { length: 1e9 } });
  mpFxDrain(0);
  assert.equal(field.effects.length, 0);
  receive(0, 0, { attacks: [{ ...at, t: 'SCOUT', tx: 50, ty: 60, n: 1e9 }] });
  mpFxDrain(0);
  assert.equal(field.effects.splice(0).length, 16);
  receive(0, 0, { impacts: new Array(40_000).fill({ ...at, t: 'isd' }) });
  mpFxDrain(0);
  assert.equal(field.effects.length, 300);
});
