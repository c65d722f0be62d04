import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { carrierDock } from '../../src/match/air/bases';
import { getInside } from '../../src/match/movement/boarding';
import { setUp } from '../../src/match/sandbox/mode';
import type { DecodedScene, SceneFile } from '../../src/match/sandbox/scene';
import { sbDecodeScene } from '../../src/match/sandbox/scene-reader';
import { sbEncodeScene } from '../../src/match/sandbox/scene-writer';
import { sbGod, sbPlayAs, sbSetAI, sbSetOil, sbSetTeam } from '../../src/match/sandbox/sides';
import { sbBuild } from '../../src/match/sandbox/tools/spawning';
import { sbSetUnitMode } from '../../src/match/sandbox/units-ai';
import { type Aircraft, type Building, type Entity, makeUnit, type Unit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { TILE } from '../../src/match/world/match-setup';
import { cheats, clock, field, match, sides, view } from '../../src/match/world/state';
import { isWalkable } from '../../src/match/world/tiles';
import { COAST, play, startSandbox } from './ground';

beforeEach(() => startSandbox());

function open(scene: DecodedScene): void {
  setUp.scene = scene;
  startSandbox(scene.map);
}

const unit = (type: Unit['type'], x: number, side: Unit['side'] = 'player') => makeUnit(type, x, 1700.04, side);

function board(passenger: Unit, host: Entity): Unit {
  (host.garrisoned ?? host.cargo ?? host.drones?.droneIds)!.push(passenger.id);
  getInside(passenger, host);
  return passenger;
}

/** Makes one of everything that a scene file stores, in an unusual order. */
function furnish(): void {
  const passenger = unit('INFANTRY', 500);
  const fighter = unit('FIGHTER', 900) as Aircraft;
  Object.assign(unit('HEAVY_TANK', 1234.56, 'enemy'), { hp: 77.7, vetLevel: 0, facingAngle: 1.23456 });
  const scud = unit('SCUD', 1300);
  scud.deployed = true;
  Object.assign(unit('SUBMARINE', COAST * TILE + 300, 'enemy'), { subSurfaced: false });
  // This tank almost touches the wall.
  unit('TANK', 20 * TILE - 0.01);
  sbBuild('WALL', 20, 53, 'player', 1);
  board(passenger, sbBuild('BUNKER', 30, 30, 'player', 1));
  const hawk = unit('THUNDERHAWK', 1500);
  hawk.cargoType = 'vehicle';
  board(unit('TANK', 1500), hawk);
  const carrier = unit('DRONE_CARRIER', 1600);
  board(unit('MINI_DRONE', 1600), carrier).storedInCarrier = true;
  const airborne = unit('MINI_DRONE', 1700);
  carrier.drones!.droneIds.push(airborne.id);
  const airfield = sbBuild('AIRFIELD', 35, 10, 'player', 1);
  fighter.homeBaseId = airfield.id;
  carrierDock(fighter, airfield, 7);
  Object.assign(sbBuild('MISSILE_SHIELD', 50, 10, 'enemy', 3), { ammo: 5, hp: 12.4 });
  Object.assign(sbBuild('TACTICAL_LAUNCHER', 55, 10, 'enemy', 2), { ammoQueue: 2, autoTarget: false });
  const laboratory: Partial<Building> = {
    researchKey: 'fireControl',
    researchTimer: 3.21,
    researchQueue: ['samRange'],
  };
  Object.assign(sbBuild('TECH_CENTER', 60, 10, 'enemy', 1), laboratory);
  sbBuild('COMMAND_CENTER', 60, 30, 'enemy', 1);

  sides.techResearch.player.veteranCore = true;
  sides.techResearch.enemy.targetingOptics = 2;
  sbSetTeam('player3', 8);
  sbSetOil('enemy', 1234.5);
  sbGod('enemy2', true);
  sbSetAI('enemy', true, 'techer');
  sbSetAI('player3', true);
  for (const side of ['player3', 'player4'] as const) sbSetUnitMode(side, 'guard');
  sbPlayAs('enemy');
  Object.assign(view, { camX: 400, camY: 300, camZoom: 0.75 });
}

/** The sandbox as the player sees it, without what a scene file leaves out: fractions and places of parked aircraft. */
function lookAround() {
  const standing = field.entities.filter(({ dead, side }) => !dead && side !== 'neutral');
  return structuredClone({
    army: standing.map(({ type, side, state, x, y, hp, maxHp, attack, ammo, upgradeLevel, deployed, vetLevel }) => ({
      ...{ type, side, state, hp: Math.round(hp), maxHp, attack, ammo, upgradeLevel, deployed, vetLevel },
      place: state === 'docked' ? null : [Math.round(x), Math.round(y)],
    })),
    seats: match.gameSlots.map(({ side, team, type }) => [side, team, type, Math.round(sides.slotOil[side])]),
    research: sides.techResearch,
    gods: cheats.godSides,
    played: match.localSide,
    view: { ...view },
  });
}

test('a scene stays the same when it is saved and opened, and nothing moves before PLAY', (t) => {
  t.mock.timers.enable({ apis: ['Date'] });
  furnish();
  const first = sbEncodeScene('Invasion');
  const before = lookAround();
  const said: string[] = [];
  hooks.showNotification = (text) => said.push(text);
  open(sbDecodeScene(first));
  assert.deepEqual(lookAround(), before);
  const { entities } = JSON.parse(first) as SceneFile;
  assert.deepEqual(said, ['Scene "Invasion" loaded: 11 units, 7 buildings. Press PLAY.']);
  assert.equal(entities.length, 18);
  assert.equal(sbEncodeScene('Invasion'), first);
  play(2);
  assert.equal(sbEncodeScene('Invasion'), first);
  clock.timeScale = 1;
  play(2);
  assert.notEqual(sbEncodeScene('Invasion'), first);
});

test('a damaged scene file is refused with the reason', () => {
  const sound = JSON.parse(sbEncodeScene('Sound')) as SceneFile;
  const without = (member: keyof SceneFile) => ({ ...sound, [member]: undefined });
  const cases: [file: unknown, reason: string][] = [
    [undefined, 'No scene data'],
    [' '.repeat(20 * 1024 * 1024 + 1), 'Scene file too large'],
    ['{"format":', 'Not a scene file (bad JSON)'],
    ['null', 'Not a sandbox scene file'],
    [{ ...sound, format: 'drovanemap' }, 'Not a sandbox scene file'],
    [{ ...sound, version: 2 }, 'Scene is from a newer version of the game'],
    [without('version'), 'Scene is from a newer version of the game'],
    [without('map'), 'Scene has no map'],
    [{ ...sound, map: { ...sound.map, width: 5 } }, 'Invalid width: 5 (must be 160 or 320)'],
    [{ ...sound, entities: Array(5001).fill(0) }, 'Scene has more than 5000 units and buildings'],
  ];
  for (const [file, reason] of cases) {
    const text = typeof file === 'object' ? JSON.stringify(file) : file;
    assert.throws(() => sbDecodeScene(text), { message: reason });
  }
  for (let i = 0; i < 5001; i++) makeUnit('TANK', 1000, 1000, 'player');
  assert.throws(() => sbEncodeScene('Crowd'), { message: 'Scene has more than 5000 units and buildings' });
});

/** Reads a scene file in which `members`, valid or not, replace those of an empty scene. */
function read(members: { [member in keyof SceneFile]?: unknown }): DecodedScene {
  const empty = JSON.parse(sbEncodeScene('Odd'));
  return sbDecodeScene(JSON.stringify({ ...empty, ...members }));
}

const tank = { t: 'TANK', s: 'player', x: 100, y: 100 };
const bunker = { t: 'BUNKER', s: 'player', tx: 10, ty: 10 };
const soldier = { ...tank, t: 'INFANTRY', g: 1 };

test('invalid records of a scene are left out and counted', () => {
  const senseless = [
    null,
    { ...tank, t: 'constructor' },
    { ...tank, s: 'neutral' },
    { ...tank, x: 160 * TILE },
    { ...tank, y: '5' },
    { ...bunker, tx: 2.5 },
    { ...bunker, tx: -1 },
  ];
  const { entities, skipped } = read({ entities: [...senseless, tank] });
  assert.deepEqual([entities.length, skipped], [1, senseless.length]);
  assert.equal(read({ entities: { length: 3 } }).skipped, 0);
});

test('a unit of a scene is put inside a building or another unit only if it could enter there', () => {
  const transport = { ...tank, t: 'THUNDERHAWK' };
  const airfield = { ...bunker, t: 'AIRFIELD', tx: 30 };
  const listed = [null, bunker, transport, airfield, { ...transport, in: 2 }];
  const cases: [record: object, host: number | undefined][] = [
    [{ ...soldier, in: 1 }, 0],
    [{ ...soldier, in: 1, s: 'enemy' }, undefined],
    [{ ...soldier, in: 3 }, undefined],
    [{ ...soldier, in: 4 }, undefined],
    [{ ...soldier, in: 5 }, undefined],
    [{ ...soldier, in: 99 }, undefined],
    [{ ...tank, t: 'FIGHTER', hb: 3, dk: 1 }, 2],
    [{ ...tank, t: 'HELICOPTER', hb: 1, dk: 1 }, undefined],
  ];
  for (const [record, host] of cases) {
    const last = read({ entities: [...listed, record] }).entities.at(-1) as { in?: number; hb?: number; dk?: 1 };
    assert.equal(last.in ?? last.hb, host, JSON.stringify(record));
    assert.equal(last.dk, 'hb' in record && host !== undefined ? 1 : undefined);
  }
});

test('settings of a scene that are out of range are corrected', () => {
  const research = { veteranCore: true, buildingArmor: 9, samRange: '1', constructor: 3 };
  const odd = { side: 'enemy', team: 9, oil: -5, personality: 'valueOf', ai: 'on', mode: 'Guard', research };
  const { sides: read0, view: seen } = read({
    sides: [odd, { side: 'neutral' }, 7],
    view: { zoom: 5, playAs: 'neutral' },
  });
  assert.deepEqual(read0, [
    {
      side: 'enemy',
      team: 8,
      personality: 'normal',
      oil: 0,
      god: false,
      ai: 'off',
      mode: 'hunt',
      research: { veteranCore: true, buildingArmor: 5 },
    },
  ]);
  assert.deepEqual({ ...seen }, { fog: false, playAs: 'player', camX: undefined, camY: undefined, zoom: 2 });
  assert.equal(read({ view: { zoom: 0 } }).view.zoom, 0.3);
});

test('the civilians of the map make way for the buildings of a scene', () => {
  const civilians = () => field.entities.filter(({ type }) => type === 'CIVILIAN');
  const [{ x, y }] = civilians();
  open(read({ entities: [{ ...bunker, tx: Math.floor(x / TILE) - 1, ty: Math.floor(y / TILE) }] }));
  const [one, other] = civilians();
  assert.ok(isWalkable(Math.floor(one.x / TILE), Math.floor(one.y / TILE), 'land'));
  assert.deepEqual([other.x - one.x, other.y - one.y], [24, 0]);
});

test('units of a scene stand outside a building that is full; units and buildings without free ground are left out', () => {
  const sea = (COAST + 40) * TILE;
  const entities = [
    bunker,
    ...Array(5).fill({ ...soldier, in: 0 }),
    { ...tank, x: sea },
    { ...bunker, tx: 11 },
    { ...bunker, t: 'TACTICAL_LAUNCHER', tx: 40, am: 1e9, hp: -4 },
    { ...bunker, t: 'MISSILE_SHIELD', tx: 50, am: 0.5 },
  ];
  open(read({ entities }));
  const inside = field.entities.filter(({ state }) => state === 'garrisoned');
  const free = field.entities.filter(({ type, state }) => type === 'INFANTRY' && state === 'idle');
  assert.deepEqual([inside.length, free.length], [4, 1]);
  assert.equal(field.entities.filter(({ dead, side }) => !dead && side !== 'neutral').length, 8);
  const [launcher, shield] = ['TACTICAL_LAUNCHER', 'MISSILE_SHIELD'].map(
    (wanted) => field.entities.find(({ type }) => type === wanted)!,
  );
  assert.deepEqual([launcher.ammo, launcher.hp, shield.ammo], [10, 1, 4]);
});

test('units of a scene start with their guns at rest, and with only the missiles that they had when it was saved', () => {
  const entities = [
    { ...tank, t: 'MEGA_TANK', a: -1 },
    { ...tank, t: 'RAPIER', am: 1 },
  ];
  open(read({ entities }));
  const [megaTank, jet] = field.entities.filter(({ side }) => side === 'player');
  assert.equal(megaTank.armament?.turretAngle2, Math.PI - 1);
  assert.deepEqual([jet.ammo, jet.flight?.a2aS], [1, 1]);
});
