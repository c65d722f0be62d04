/*
 * Checks where a computer-controlled side sends its missiles and when it holds them back.
 * `takeSeat` puts a fresh side into `t`, `build` places buildings and makes enemy ones known to
 * that side, and `tick` returns a turn in which strikes are due. The strike tests hand that turn
 * to a pass and read the outcome from a silo's `siloOrder` or from `field.missiles`. World, clock
 * and `t` are shared, so the loops over cases empty the world before they build anything.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { launchStagedWave } from '../../src/match/opponents/military/staged-waves';
import type { Directive } from '../../src/match/opponents/strategy/memory';
import { aiBlastHitsFriends, aiShieldSpot } from '../../src/match/opponents/strikes/doctrine';
import { strikeWithSilos } from '../../src/match/opponents/strikes/silo-pass';
import { aiLauncherSpot, aiSplittersWanted } from '../../src/match/opponents/strikes/siting';
import { strikeWithTacticals } from '../../src/match/opponents/strikes/tactical-pass';
import type { Turn } from '../../src/match/opponents/turn';
import type { BuildingType } from '../../src/match/world/buildings';
import { type Building, makeBuilding, makeUnit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import type { SeatKey } from '../../src/match/world/match-setup';
import { getOil, setOil } from '../../src/match/world/oil';
import type { PersonalityKey } from '../../src/match/world/personalities';
import { seedChance } from '../../src/match/world/random';
import { clock, field, sides } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';
import { SIDE, seat, turnOf } from './fixture';

const FOE = 'player';
let t: Turn;

beforeEach(() => {
  seedChance(3);
  emptyWorld();
  // `hooks` is module state and outlives a test, so a logger set earlier is removed here.
  hooks.aiLog = undefined;
  clock.gameTime = 1000;
  takeSeat('normal');
});

/**
 * Replaces `t` as a whole, so it has to run before `build`, which records enemy buildings in
 * `t.knowledge`. The list of start positions is empty until a test fills it, which leaves known
 * buildings as the targets.
 */
function takeSeat(personality: PersonalityKey): void {
  t = seat(10, personality);
  t.knowledge.foeSpawns = [];
}

function build(type: BuildingType, tx: number, ty: number, side: SeatKey = SIDE, level = 1): Building {
  const building = makeBuilding(type, tx, ty, side);
  building.upgradeLevel = level;
  building.powered = true;
  // The record is a shallow copy made at this moment. A caller that later sets `hp`, `ammo` or
  // `side` on the returned building changes the living entity, not the record.
  if (side === FOE) t.knowledge.knownEnemyBldgMap.set(building.id, { ...building, time: 0 });
  return building;
}

/** A tick in which all missile strikes are due. */
function tick(changes: Partial<Turn> = {}): Turn {
  // Both timers are set again on each call, so that repeated ticks within one test are not held up
  // by them.
  t.strikes.aiMissileTimer = 100;
  t.strikes.aiTacticalTimer = 100;
  // `changes` is spread last and can therefore override the phase.
  return turnOf(t, { phase: 3, ...changes });
}

/** What a silo has been told to hit. */
function aimOf(silo: Building, ...candidates: Building[]): BuildingType | 'elsewhere' | null {
  const order = silo.siloOrder;
  if (!order) return null;
  // The order's `tx` and `ty` are world coordinates, unlike a building's, which are tiles; hence
  // the comparison with `x` and `y`. Without candidates, the result only tells whether there is an
  // order at all.
  return candidates.find(({ x, y }) => x === order.tx && y === order.ty)?.type ?? 'elsewhere';
}

test('a blast may cost two own units, but no building; sheep never count', () => {
  // Units and buildings are made inside functions because the world is emptied before a case runs.
  // Three tanks are one more than a blast may cost, while three neutral sheep cost nothing.
  const cases: [string, () => void, boolean][] = [
    ['two tanks', () => [0, 1].map((i) => makeUnit('TANK', 1000 + i, 1000, SIDE)), false],
    ['three tanks', () => [0, 1, 2].map((i) => makeUnit('TANK', 1000 + i, 1000, SIDE)), true],
    ['a building', () => build('RADAR', 31, 31), true],
    ['sheep', () => [0, 1, 2].map((i) => makeUnit('SHEEP', 1000 + i, 1000, 'neutral')), false],
  ];
  for (const [what, place, isHit] of cases) {
    emptyWorld();
    place();
    tick();
    assert.equal(aiBlastHitsFriends(SIDE, 1000, 1000, 180), isHit, what);
  }
});

test('a launcher is placed near home, in reach of the enemy but never close to it', () => {
  const home = { x: 0, y: 0 };
  // Everything lies on one line, so distances are plain differences. From x = 7 it is 134 tiles to
  // an enemy at 141, within the reach of 136, but 140 tiles to one at 147.
  const spot = (own: number, foe: number) => aiLauncherSpot(home, [{ x: own, y: 0 }], [{ x: foe, y: 0 }], 136, 0);
  assert.equal(spot(0, 8), null, 'every step is too near');
  assert.deepEqual(spot(0, 141), { x: 7, y: 0 }, 'the first step in reach');
  assert.equal(spot(0, 147), null, 'out of reach');
  // The first defence raises the wanted number from 0 to 1, a third one changes nothing, and the
  // fourth raises it to 2.
  assert.deepEqual(
    [0, 1, 3, 4].map((defences) => aiSplittersWanted(6, defences)),
    [0, 1, 1, 2],
  );
  // The shield at (12, 10) already covers the building at (10, 10). The new one therefore goes to
  // the building at (40, 10), three tiles beside it.
  assert.deepEqual(
    aiShieldSpot(
      [
        { x: 10, y: 10 },
        { x: 40, y: 10 },
      ],
      [{ x: 12, y: 10 }],
      0,
    ),
    { x: 43, y: 10 },
  );
});

test('silos hit power plants first, launchers if they are feared, and shielded targets last', () => {
  const cases: [PersonalityKey, Partial<Turn>, boolean, BuildingType][] = [
    ['normal', {}, false, 'POWER_PLANT'],
    ['defensive', {}, false, 'MISSILE_LAUNCHER'],
    ['normal', { directive: { huntLaunchers: true } as Directive }, false, 'MISSILE_LAUNCHER'],
    ['normal', {}, true, 'COMMAND_CENTER'],
  ];
  for (const [personality, changes, isShielded, expected] of cases) {
    emptyWorld();
    // A new seat also drops the records of the previous case, which would otherwise stay in
    // `knownEnemyBldgMap` after their buildings are gone.
    takeSeat(personality);
    const silo = build('MISSILE_LAUNCHER', 10, 10, SIDE, 2);
    const plant = build('POWER_PLANT', 100, 20, FOE);
    const launcher = build('MISSILE_LAUNCHER', 110, 20, FOE);
    const center = build('COMMAND_CENTER', 100, 100, FOE);
    // The shield stands five tiles from both the plant and the launcher, but 80 rows from the
    // Command Center, which is thus the only open target among the three.
    if (isShielded) build('MISSILE_SHIELD', 105, 20, FOE).ammo = 4;
    strikeWithSilos(tick(changes));
    assert.equal(aimOf(silo, plant, launcher, center), expected, `${personality}, shielded: ${isShielded}`);
  }
});

test('a silo spares its own side, and fires at an unseen place only if an attacker started there', () => {
  const silo = build('MISSILE_LAUNCHER', 10, 10, SIDE, 2);
  build('POWER_PLANT', 60, 60, FOE);
  // This turret of the silo's own side stands three tiles from the plant. One own building in the
  // blast is enough to rule the target out.
  build('GUN_TURRET', 63, 60);
  t.knowledge.foeSpawns = [{ side: FOE, x: 3000, y: 3000, seenAt: -1, nukedAt: -1000, shotAt: -1000 }];
  strikeWithSilos(tick());
  assert.equal(aimOf(silo), null);
  // The start position was already listed during the first tick and drew no fire. Only the fresh
  // hit on the base, blamed on the side that started there, makes it a target.
  t.military.baseHitBy = FOE;
  t.military.baseHitAt = clock.gameTime;
  strikeWithSilos(tick());
  assert.equal(aimOf(silo), 'elsewhere');
});

test('a side fires a warhead only late in the match and away from its own buildings, and then pauses', () => {
  // The changes are functions because they need the `t` and the world of their own case. The rage
  // case alters `t.military` in place. The last case matters for the turret it builds eight tiles
  // from the target; the `side` it returns is the side's own key.
  const cases: [string, PersonalityKey, () => Partial<Turn>, boolean][] = [
    ['a command center', 'normal', () => ({}), true],
    ['too early', 'normal', () => ({ phase: 2 }), false],
    ['held back', 'defensive', () => ({}), false],
    ['in a rage', 'defensive', () => ({ military: Object.assign(t.military, { rageMeter: 75 }) }), true],
    ['friends near', 'normal', () => ({ side: build('GUN_TURRET', 108, 100).side as SeatKey }), false],
  ];
  for (const [what, personality, prepare, flies] of cases) {
    emptyWorld();
    takeSeat(personality);
    const silo = build('MISSILE_LAUNCHER', 10, 10, SIDE, 3);
    build('COMMAND_CENTER', 100, 100, FOE).hp = 900;
    const changes = prepare();
    strikeWithSilos(tick(changes));
    // A case that must not fly expects no order whatsoever, so a silo of level 3 doesn't fall back
    // on an ordinary missile here either.
    assert.equal(silo.siloOrder !== null, flies, what);
    assert.deepEqual([t.strikes.nukeCooldown, t.strikes.nukeStrikeLog.length], flies ? [12, 1] : [0, 0], what);
  }
});

test('a target that survives a warhead is not chosen again for three minutes', () => {
  const silo = build('MISSILE_LAUNCHER', 10, 10, SIDE, 3);
  const home = build('COMMAND_CENTER', 100, 100, FOE);
  const plant = build('NUCLEAR_PLANT', 60, 100, FOE);
  home.hp = plant.hp = 100;
  // The shots are tried at 0, 60, 120 and 240 seconds. At 120 both targets were hit less than 180
  // seconds ago, so there is no order. At 240 the Command Center is free again and comes before
  // the plant.
  const aims = [0, 60, 60, 120].map((later) => {
    clock.gameTime += later;
    // Order, timer and cooldown are cleared by hand, so that only the memory of earlier strikes
    // can rule out a target. Nothing carries the orders out, which is why both buildings survive.
    Object.assign(silo, { siloOrder: null, attackTimer: 0 });
    t.strikes.nukeCooldown = 0;
    strikeWithSilos(tick({ directive: { forceNuke: true } as Directive }));
    return aimOf(silo, home, plant);
  });
  assert.deepEqual(aims, ['COMMAND_CENTER', 'NUCLEAR_PLANT', null, 'COMMAND_CENTER']);
});

test('a warhead is fired ahead of a large wave, and no other wave follows it', () => {
  const silo = build('MISSILE_LAUNCHER', 10, 10, SIDE, 3);
  for (const tx of [100, 104, 108]) build('BARRACKS', tx, 100, FOE);
  t.military.staged = true;
  t.military.stageTimer = 10;
  t.military.stagedForce = [0, 1].map((i) => makeUnit('TANK', 400 + i * 20, 400, SIDE).id);
  launchStagedWave(tick());
  assert.equal(aimOf(silo), 'elsewhere');
  // The strike is logged as followed up from the start, because the staged wave itself is what
  // follows it. This keeps a second wave from being sent after the same warhead.
  assert.deepEqual(
    t.strikes.nukeStrikeLog.map(({ followedUp, pushExploited }) => [followedUp, pushExploited]),
    [[true, false]],
  );
});

test('Tactical Launchers always get three missiles, and more only with oil to spare', () => {
  const launchers = [0, 1, 2].map((i) => build('TACTICAL_LAUNCHER', 10 + i, 10));
  const rounds = () => launchers.map(({ ammoQueue }) => ammoQueue);
  // Nine missiles loaded and one in the queue are more than the three a launcher is owed, so this
  // one gets nothing while the others are filled up.
  launchers[0].ammo = 9;
  launchers[0].ammoQueue = 1;
  setOil(SIDE, 1100);
  for (let i = 0; i < 4; i++) strikeWithTacticals(tick({ phase: 2 }));
  // Six missiles cost 1100 − 200 = 900 oil, or 150 each. The remaining 200 would pay for another,
  // but beyond three a missile must leave oil to spare, as it does with 1000 below.
  assert.deepEqual([rounds(), getOil(SIDE)], [[1, 3, 3], 200]);
  setOil(SIDE, 1000);
  strikeWithTacticals(tick({ phase: 2 }));
  assert.deepEqual(rounds(), [1, 4, 3]);
});

test('a Tactical Launcher prefers an unshielded wall to a shielded power plant', () => {
  const launcher = build('TACTICAL_LAUNCHER', 10, 10);
  launcher.ammo = 1;
  build('POWER_PLANT', 40, 10, FOE);
  build('WALL', 20, 30, FOE);
  // The shield covers the plant from 20 tiles away; the wall, 40 columns and 20 rows off, is out
  // of its reach.
  build('MISSILE_SHIELD', 60, 10, FOE).ammo = 3;
  field.missiles = [];
  strikeWithTacticals(tick());
  // Missiles aim at world coordinates, and 32 units make one tile.
  assert.deepEqual(
    field.missiles.map(({ tx, ty }) => [Math.floor(tx / 32), Math.floor(ty / 32)]),
    [[20, 30]],
  );
});

test('missiles ignore the buildings of a defeated rival, but his shields still protect his neighbour', () => {
  const silo = build('MISSILE_LAUNCHER', 10, 12);
  const launcher = build('TACTICAL_LAUNCHER', 10, 10);
  launcher.ammo = 1;
  const ruins = [build('POWER_PLANT', 14, 36, FOE), build('MISSILE_SHIELD', 60, 10, FOE)];
  ruins[1].ammo = 3;
  const [covered, open] = [build('POWER_PLANT', 40, 10, FOE), build('WALL', 20, 30, FOE)];
  // Both are built for `FOE` so that `build` records them, and then change hands. Their records
  // still name the defeated side, so the strikes must go by the side of the living building to
  // find the wall.
  for (const building of [covered, open]) building.side = 'player2';
  // The clock stands at 1000, so the rival has been out for 100 seconds. His shield still has its
  // three missiles and keeps covering the plant at (40, 10).
  sides.gameStats[FOE].eliminatedAt = 900;
  field.missiles = [];
  strikeWithTacticals(tick());
  strikeWithSilos(tick());
  assert.deepEqual(
    field.missiles.map(({ tx, ty }) => [Math.floor(tx / 32), Math.floor(ty / 32)]),
    [[20, 30]],
  );
  assert.equal(aimOf(silo, ...ruins, covered, open), 'WALL');
});
