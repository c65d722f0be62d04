import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { carryOut, type Order } from '../../src/match/order';
import { stepHeadlessMatch } from '../../src/match/step';
import { BDEF, type BuildingType, UPGRADE_DATA } from '../../src/match/world/buildings';
import { type Building, type Entity, makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { distBetween } from '../../src/match/world/geometry';
import { hooks } from '../../src/match/world/hooks';
import { type SeatKey, T_OIL, T_WATER, TILE } from '../../src/match/world/match-setup';
import { getOil, setOil } from '../../src/match/world/oil';
import type { Point } from '../../src/match/world/records/geometry';
import { type ResearchKey, TECH_RESEARCH } from '../../src/match/world/research';
import { clock, field, ground, sides } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { openMeadow } from '../every-order';

/* Each test plays one match, in which all deeds happen at the same time, far apart, until each has reached its end. */

/** What a player does, in steps. Each step yields a condition, and the next one begins when the condition holds. */
type Deed = (at: Point) => Generator<() => boolean, void>;

/** Seconds after which a deed has failed. */
const PATIENCE = 240;

/** A strait from the west to the east, in rows. North of it, each deed has a place of its own, in px. */
const SEA = { from: 102, to: 116 };
const PLACE = { x: 24 * TILE, y: 12 * TILE, inRow: 6 };

function carryThrough(deeds: Record<string, Deed>): void {
  openMeadow();
  setOil('player', 1e7);
  const { MAP_W } = ground;
  ground.tileMap = ground.tileMap!.map((kind, i) => (i >= SEA.from * MAP_W && i < SEA.to * MAP_W ? T_WATER : kind));
  for (let tx = 20; tx < 60; tx += 5) makeBuilding('NUCLEAR_PLANT', tx, 150, 'player');
  stepHeadlessMatch();
  const open = Object.entries(deeds).map(([name, begin], i) => {
    const at = { x: 8 * TILE + (i % PLACE.inRow) * PLACE.x, y: 8 * TILE + Math.floor(i / PLACE.inRow) * PLACE.y };
    return { name, steps: begin(at), isReady: (): boolean => true };
  });
  for (let step = 0; step < PATIENCE * 60 && open.length > 0; step++) {
    for (const deed of open.filter(({ isReady }) => isReady())) {
      const { done, value } = deed.steps.next();
      if (done) open.splice(open.indexOf(deed), 1);
      else deed.isReady = value;
    }
    stepHeadlessMatch();
  }
  assert.deepEqual(
    open.map(({ name }) => name),
    [],
    'these were not done in time',
  );
}

const order = (what: Order) => carryOut(what, 'player');
const beside = ({ x, y }: Point, east: number, south = 0) => ({ x: x + east * TILE, y: y + south * TILE });
const place = ({ x, y }: Point) => ({ wx: x, wy: y });
const isAt = (one: Point, at: Point) => distBetween(one, at) < 2 * TILE;
const isHurt = ({ hp, maxHp }: Entity) => hp < maxHp;
const areInside = (group: readonly Unit[]) => group.every(({ state }) => state === 'garrisoned');
const ids = (group: readonly Entity[]) => group.map(({ id }) => id);

function unit(type: UnitType, { x, y }: Point): Unit {
  return makeUnit(type, x, y, 'player');
}

function squad(count: number, type: UnitType, at: Point): Unit[] {
  return Array.from({ length: count }, (_, i) => unit(type, beside(at, i % 3, Math.floor(i / 3))));
}

function building(type: BuildingType, { x, y }: Point, side: SeatKey = 'player'): Building {
  return Object.assign(makeBuilding(type, Math.floor(x / TILE), Math.floor(y / TILE), side), { powered: true });
}

/** An enemy that neither moves nor fires. */
function target(type: UnitType, { x, y }: Point, hp = 200): Unit {
  return Object.assign(makeUnit(type, x, y, 'enemy'), { hp, maxHp: hp, knockdown: 1e6 });
}

function pause(seconds: number): () => boolean {
  const until = clock.gameTime + seconds;
  return () => clock.gameTime >= until;
}

// ---------------------------------------------------------------- an evening's orders

const heard: string[] = [];
after(() => {
  hooks.showNotification = undefined;
});

const DEEDS: Record<string, Deed> = {
  *'a tank that is told to move drives past an enemy'(at) {
    const tank = unit('TANK', at);
    const foe = target('TANK', beside(at, 7, 3), 1e5);
    order({ action: 'MOVE', unitIds: [tank.id], ...place(beside(at, 14)) });
    yield () => isAt(tank, beside(at, 14)) && !foe.dead;
  },
  *'a tank on an attack move destroys an enemy on its way, and then drives on'(at) {
    const tank = unit('TANK', at);
    const foe = target('TANK', beside(at, 7, 3));
    order({ action: 'MOVE', attackMove: true, unitIds: [tank.id], ...place(beside(at, 14)) });
    yield () => foe.dead && !isAt(tank, beside(at, 14));
    yield () => isAt(tank, beside(at, 14));
  },
  *'a tank that is given several targets with Shift destroys all of them'(at) {
    const tank = unit('TANK', at);
    const prey = [beside(at, 8), beside(at, 16), beside(at, 0, 5)].map((spot) => building('RADAR', spot, 'enemy'));
    for (const { id, x, y } of prey) {
      order({ action: 'WAYPOINT', unitIds: [tank.id], wx: x, wy: y, wpType: 'attack', targetId: id });
    }
    yield () => prey.every(({ dead }) => dead);
  },
  *'a unit on patrol goes back and forth between two places'(at) {
    const scout = unit('SCOUT', at);
    order({ action: 'PATROL_SET', unitIds: [scout.id], ...place(beside(at, 10)) });
    for (const east of [10, 0, 10, 0]) yield () => isAt(scout, beside(at, east));
  },
  *'a place queued with Shift ends a patrol at its next end, and fire at the ground after a shot or salvo'(at) {
    const scout = unit('SCOUT', at);
    const guns = [
      unit('ARTILLERY', beside(at, 0, 3)),
      Object.assign(unit('HIMARS', beside(at, 0, 5)), { deployed: true }),
      unit('SCUD', beside(at, 0, 7)),
    ];
    const prey = building('BUNKER', beside(at, 9, 3), 'enemy');
    order({ action: 'PATROL_SET', unitIds: [scout.id], ...place(beside(at, 6)) });
    order({ action: 'ATTACK_GROUND', unitIds: ids(guns), ...place(prey) });
    yield pause(1);
    for (const [i, { id }] of [scout, ...guns].entries()) {
      order({ action: 'WAYPOINT', wpType: 'move', unitIds: [id], ...place(beside(at, 3 * i, 8)) });
    }
    order({ action: 'SCUD_DEPLOY', unitIds: ids(guns), deploy: true });
    // The HIMARS fires again only after this moment.
    const reloaded = clock.gameTime + 35;
    // The HIMARS drives off only after its last rocket.
    yield () => guns[1].salvoLeft === 1;
    yield () => isAt(scout, beside(at, 6));
    yield () => [scout, ...guns].every((one, i) => isAt(one, beside(at, 3 * i, 8)));
    yield () => isHurt(prey) && clock.gameTime < reloaded;
  },
  *'a unit that holds its position destroys only enemies within its range, until it is told to stop'(at) {
    const tank = unit('TANK', at);
    const [near, far] = [2, 5].map((east) => target('APC', beside(at, east)));
    order({ action: 'HOLD', unitIds: [tank.id] });
    yield () => near.dead;
    yield pause(5);
    yield () => !far.dead && isAt(tank, at);
    order({ action: 'STOP', unitIds: [tank.id] });
    yield () => far.dead;
  },
  *'a unit that destroys enemies rises in rank and becomes stronger'(at) {
    const tank = unit('TANK', at);
    const { attack, maxHp } = tank;
    for (let east = -1; east <= 1; east++) target('INFANTRY', beside(at, east, 2), 5);
    yield () => tank.vetLevel > 0 && tank.attack > attack && tank.maxHp > maxHp;
  },
  *'medics heal soldiers and engineers repair vehicles beside them'(at) {
    const patients = [unit('INFANTRY', at), unit('TANK', beside(at, 1))];
    for (const patient of patients) patient.hp *= 0.5;
    unit('MEDIC', beside(at, 0, 1));
    unit('ENGINEER', beside(at, 1, 1));
    yield () => !patients.some(isHurt);
  },
  *'a Scud launcher deploys, fires, and packs up when it is told to move'(at) {
    const scud = unit('SCUD', at);
    const prey = Object.assign(building('BUNKER', beside(at, 14), 'enemy'), { hp: 1e5, maxHp: 1e5 });
    for (const east of [5, 0]) {
      prey.hp = prey.maxHp;
      order({ action: 'SCUD_DEPLOY', unitIds: [scud.id], deploy: true });
      yield () => scud.deployed;
      order({ action: 'ATTACK', unitIds: [scud.id], targetId: prey.id });
      yield () => isHurt(prey);
      order({ action: 'MOVE', unitIds: [scud.id], ...place(beside(at, east)) });
      yield () => isAt(scud, beside(at, east));
    }
  },
  *'soldiers fire from a bunker, and after they have left it, others can enter'(at) {
    const bunker = building('BUNKER', at);
    const foe = target('INFANTRY', beside(at, 4, 1));
    for (const south of [4, -3]) {
      const soldiers = squad(4, 'INFANTRY', beside(at, -3, south));
      order({ action: 'GARRISON', unitIds: ids(soldiers), buildingId: bunker.id });
      yield () => areInside(soldiers) && foe.dead;
      order({ action: 'EJECT', buildingId: bunker.id });
      yield () => soldiers.every(({ state }) => state === 'idle');
    }
  },
  *'a landing craft takes soldiers across the sea, and a tank back'({ x }) {
    const [north, south] = [SEA.from - 2, SEA.to + 3].map((row) => ({ x, y: row * TILE }));
    const craft = unit('ACV', beside(north, 0, 4));
    for (const [loadType, load, shore] of [
      ['infantry', squad(3, 'INFANTRY', north), south],
      ['vehicle', [unit('TANK', south)], north],
    ] as const) {
      order({ action: 'THAWK_LOAD', hawkId: craft.id, unitIds: ids(load), loadType });
      yield () => areInside(load);
      order({ action: 'MOVE', unitIds: [craft.id], ...place(shore) });
      yield () => craft.state === 'idle';
      order({ action: 'THAWK_UNLOAD', hawkId: craft.id });
      yield () => load.every((one) => one.state === 'idle' && distBetween(one, shore) < 6 * TILE);
    }
  },
  *'a submarine dives, sinks a ship and comes up'({ x }) {
    const at = { x, y: (SEA.from + 7) * TILE };
    const boat = unit('SUBMARINE', at);
    const ship = target('PT_BOAT', beside(at, 6));
    for (const dive of [true, false]) {
      order({ action: 'SUB_DIVE', unitIds: [boat.id], dive });
      yield () => boat.subSurfaced !== dive && boat.subDivePhase === null;
      order({ action: 'ATTACK', unitIds: [boat.id], targetId: ship.id });
      yield () => ship.dead;
    }
  },
  *'a jet fires all its ammunition, flies home by itself and is reloaded'(at) {
    const airfield = building('AIRFIELD', at);
    const prey = Object.assign(building('BUNKER', beside(at, 12, 2), 'enemy'), { hp: 1e5, maxHp: 1e5 });
    order({ action: 'TRAIN', buildingId: airfield.id, utype: 'FIGHTER' });
    const jet = () => field.entities.find(({ type }) => type === 'FIGHTER')!;
    yield () => jet()?.state === 'docked';
    const { ammo } = jet();
    Object.assign(jet(), { flaresUsed: 2, chaffUsed: 2 });
    order({ action: 'ATTACK', unitIds: [jet().id], targetId: prey.id });
    yield () => isHurt(prey) && jet().ammo === 0;
    yield () => jet().state === 'docked' && jet().ammo === ammo && jet().flaresUsed + jet().chaffUsed === 0;
  },
  *'the drones of a carrier destroy an enemy, and return to the carrier after it has moved'(at) {
    const carrier = unit('DRONE_CARRIER', at);
    const drones = () => field.entities.filter(({ carrierId }) => carrierId === carrier.id) as Unit[];
    yield () => drones().length > 1 && areInside(drones());
    const foe = target('TANK', beside(at, 4));
    yield () => foe.dead && !areInside(drones());
    order({ action: 'MOVE', unitIds: [carrier.id], ...place(beside(at, 9)) });
    yield () => isAt(carrier, beside(at, 9)) && areInside(drones());
  },

  *'a new building costs oil, and a message tells when it is complete'(at) {
    building('BUNKER', at);
    const oil = getOil('player');
    order({ action: 'BUILD', btype: 'POWER_PLANT', tx: Math.floor(at.x / TILE) + 3, ty: Math.floor(at.y / TILE) });
    const isPaid = getOil('player') < oil;
    yield () => isPaid && heard.includes('Power Plant complete!');
  },
  *'new soldiers go to the rally point of their barracks'(at) {
    const barracks = building('BARRACKS', at);
    order({ action: 'SET_RALLY', buildingId: barracks.id, ...beside(at, 10) });
    order({ action: 'TRAIN', buildingId: barracks.id, utype: 'RANGER' });
    yield () => field.entities.some((one) => one.type === 'RANGER' && isAt(one, beside(at, 10)));
  },
  *'research is completed in the order in which it was bought'(at) {
    const center = building('TECH_CENTER', at);
    const keys = ['infantryArmor', 'vehicleArmor', 'shipArmor'] as const;
    for (const key of keys) order({ action: 'RESEARCH', buildingId: center.id, key });
    const known = sides.techResearch.player;
    for (const i of keys.keys()) yield () => keys.every((key, place) => known[key] === (place <= i ? 1 : 0));
  },
  *'a repair ends when the building has all its hit points'(at) {
    const radar = building('RADAR', at);
    for (let times = 0; times < 2; times++) {
      radar.hp *= 0.5;
      order({ action: 'REPAIR', buildingId: radar.id, stop: false });
      yield () => !isHurt(radar) && !radar.repairing;
    }
  },
  *'a silo hits its target, and has to reload before it can fire again'(at) {
    const silo = building('MISSILE_LAUNCHER', at);
    const prey = building('BUNKER', beside(at, 14), 'enemy');
    const fire = () => order({ action: 'MISSILE', launcherIds: [silo.id], ...place(prey) }).refusal?.code;
    for (let missile = 0; missile < 2; missile++) {
      prey.hp = prey.maxHp;
      yield () => fire() === undefined;
      const next = fire();
      yield () => isHurt(prey) && next === 'reload';
    }
  },
  *'a tactical launcher fires each missile that was bought only once'(at) {
    const launcher = building('TACTICAL_LAUNCHER', at);
    const prey = building('BUNKER', beside(at, 14), 'enemy');
    const fire = () => order({ action: 'TACTICAL', launcherIds: [launcher.id], ...place(prey) }).refusal?.code;
    for (let missile = 0; missile < 2; missile++) {
      prey.hp = prey.maxHp;
      order({ action: 'BUY_MISSILE', launcherIds: [launcher.id] });
      yield () => fire() === undefined;
      yield () => isHurt(prey) && fire() === 'ammo';
    }
  },
  *'attack drones, carpet bombs and artillery shells damage the building at which they are aimed'(at) {
    const prey = Object.assign(building('BUNKER', beside(at, 12), 'enemy'), { hp: 1e5, maxHp: 1e5 });
    const [drone, bombs]: Order[] = [
      { action: 'SHADOW_DRONE', launcherIds: [building('SHADOW_LAUNCHER', at).id], ...place(prey) },
      { action: 'CARPET_BOMB', unitIds: [unit('STEALTH_BOMBER', at).id], cx: prey.x, cy: prey.y, ang: 0 },
    ];
    // The artillery appears last, since it also fires without an order.
    const shells = (): Order => {
      return { action: 'ATTACK_GROUND', unitIds: [unit('ARTILLERY', beside(at, 2)).id], ...place(prey) };
    };
    for (const strike of [() => drone, () => bombs, () => drone, () => bombs, shells]) {
      prey.hp = prey.maxHp;
      yield () => order(strike()).refusal === null;
      yield () => isHurt(prey);
      // The other bombs must not count as a hit of the next strike.
      yield pause(5);
    }
  },
};

test('units and buildings carry out a player’s orders to the end', () => {
  hooks.showNotification = (text) => heard.push(text);
  carryThrough(DEEDS);
});

// ---------------------------------------------------------------- every kind

test('every kind of unit leaves its factory and goes where it is sent', () => {
  const deeds: Record<string, Deed> = {};
  let docks = 0;
  for (const [type, { from }] of Object.entries(UDEF) as [UnitType, (typeof UDEF)[UnitType]][]) {
    if (from === null || from === 'NONE') continue;
    deeds[type] = function* (at) {
      const site = from === 'NAVAL_DOCK' ? { x: (5 + 15 * docks++) * TILE, y: (SEA.from - 2) * TILE } : at;
      const goal = beside(site, 9, 7);
      order({ action: 'TRAIN', buildingId: building(from, site).id, utype: type });
      const recruit = () => field.entities.find((one) => one.type === type);
      yield () => recruit() !== undefined;
      order({ action: 'MOVE', unitIds: [recruit()!.id], ...place(goal) });
      yield () => isAt(recruit()!, goal);
    };
  }
  carryThrough(deeds);
});

test('every kind of building can be built, fully upgraded and sold, and armed ones destroy an enemy', () => {
  const deeds: Record<string, Deed> = {};
  for (const [type, def] of Object.entries(BDEF) as [BuildingType, (typeof BDEF)[BuildingType]][]) {
    if (def.cost === 0) continue;
    deeds[type] = function* (at) {
      const [tx, ty] = [Math.floor(at.x / TILE), Math.floor(at.y / TILE)];
      const tile = ty * ground.MAP_W + tx;
      if (def.onOil) ground.tileMap![tile] = T_OIL;
      if (def.onSeaOil) ground.seaOilTiles.add(tile);
      if (def.onSeaOil) ground.tileMap![tile] = T_WATER;
      if (def.nearWater) ground.tileMap![tile - 1] = T_WATER;
      building('BUNKER', beside(at, -3));
      order({ action: 'BUILD', btype: type, tx, ty });
      const made = () => field.entities.find((one) => one.isBuilding && one.tx === tx && one.ty === ty) as Building;
      yield () => made()?.constructing === false;
      for (let level = 2; level <= (UPGRADE_DATA[type]?.maxLevel ?? 1); level++) {
        order({ action: 'UPGRADE', buildingId: made().id });
        yield () => made().upgradeLevel === level;
      }
      if (def.range && def.attackType !== 'none' && !def.manualOnly) {
        const foe = target(def.attackType === 'air' ? 'HELICOPTER' : 'TANK', beside(at, def.range / 2));
        yield () => foe.dead;
      }
      const oil = getOil('player');
      order({ action: 'SELL', buildingId: made().id });
      const isPaid = getOil('player') > oil;
      yield () => isPaid && !made();
    };
  }
  carryThrough(deeds);
});

test('every research can be bought up to its highest level, and no further', () => {
  const deeds: Record<string, Deed> = {};
  for (const [key, { maxLevel }] of Object.entries(TECH_RESEARCH) as [ResearchKey, { maxLevel: number }][]) {
    deeds[key] = function* (at) {
      const center = building('TECH_CENTER', at);
      const buy = () => order({ action: 'RESEARCH', buildingId: center.id, key }).refusal?.code;
      const refusals = Array.from({ length: maxLevel + 1 }, buy);
      yield () => Number(sides.techResearch.player[key]) === maxLevel;
      yield () => refusals.indexOf('max') === maxLevel;
    };
  }
  carryThrough(deeds);
});
