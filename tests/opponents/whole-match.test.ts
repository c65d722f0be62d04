import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carrierDock } from '../../src/match/air/bases';
import { canPlaceBuildingForSide } from '../../src/match/economy/placement';
import { transcript } from '../../src/match/opponents/chat/memory';
import { notesOn } from '../../src/match/opponents/notes';
import { opponentOf } from '../../src/match/opponents/turn';
import { startHeadlessMatch } from '../../src/match/start';
import { stepHeadlessMatch } from '../../src/match/step';
import type { BuildingType } from '../../src/match/world/buildings';
import {
  type Building,
  type Entity,
  isAircraft,
  makeBuilding,
  makeUnit,
  type Unit,
} from '../../src/match/world/entity';
import { distBetween } from '../../src/match/world/geometry';
import { type SeatKey, TILE } from '../../src/match/world/match-setup';
import { clock, field, sides } from '../../src/match/world/state';
import { nearestFreeTile, walkableDropNear } from '../../src/match/world/tiles';
import { UDEF, type UnitType } from '../../src/match/world/units';

/** A match time at which every weapon is allowed, in seconds. */
const LATE = 1500;
const SECONDS = 120;
const HALF_SECOND = 30;
const ME = 'player2';

test('late in a match, a rich and well-equipped opponent uses all that it has within two minutes', () => {
  startHeadlessMatch({
    seed: 5,
    mapMode: 'islands',
    seats: [{ type: 'human' }, 'extreme', { type: 'human' }],
    startingOil: 60_000,
  });
  const opponent = opponentOf(ME);
  assert.ok(opponent);
  clock.gameTime = opponent.phaseTimer = LATE;
  const home = baseOf(ME);
  const victim = baseOf('player');

  // The enemies: two bases without guns, and three units near the opponent's base. Only the tank can be destroyed.
  for (const type of ['POWER_PLANT', 'BARRACKS', 'TECH_CENTER', 'VEHICLE_FACTORY'] as const) build(type, victim);
  const targets = field.entities.filter(({ isBuilding, side }) => isBuilding && side !== ME);
  for (const target of targets) target.maxHp = 1200;
  const aircraft = station('HELICOPTER', home, 18, 'player');
  const ship = station('PT_BOAT', home, 16, 'player');
  const tank = station('HEAVY_TANK', home, 13, 'player');
  for (const visitor of [aircraft, ship]) visitor.hp = visitor.maxHp = 1e7;
  Object.assign(tank, { attack: 0, hp: 5000, maxHp: 5000 });

  // What the opponent has.
  for (const type of ['NUCLEAR_PLANT', 'NUCLEAR_PLANT', 'TECH_CENTER', 'AIRFIELD'] as const) build(type, home);
  for (const type of ['TACTICAL_LAUNCHER', 'SHADOW_LAUNCHER', 'SHADOW_LAUNCHER'] as const) build(type, home);
  for (let i = 0; i < 4; i++) build('MISSILE_LAUNCHER', home).upgradeLevel = 3;
  const ruin = build('BARRACKS', home);
  ruin.hp = 0.4 * ruin.maxHp;
  for (const type of ['STEALTH_BOMBER', 'STEALTH_BOMBER', 'B2', 'SENTINEL', 'THUNDERHAWK'] as const)
    station(type, home);
  park(station('RAPIER', home), build('AIRFIELD', home), 0);
  const drone = station('SPY_DRONE', home);
  const guard = station('TANK', home);
  notesOn(guard).homeGuard = true;
  const carrier = station('AIRCRAFT_CARRIER', home);
  for (let place = 0; place < 4; place++) park(station('FIGHTER', home), carrier, place);
  const damaged = station('DESTROYER', home, 14);
  Object.assign(damaged, { hp: 2000, maxHp: 10_000 });
  const escort = station('AEGIS', victim, 4, ME);
  const berth = { x: escort.x, y: escort.y };

  /** What the opponent's units are seen doing. */
  const deeds: Record<string, (unit: Unit) => boolean> = {
    'lands troops on other islands': (unit) => unit.moveType === 'land' && distBetween(unit, victim) < 30 * TILE,
    'attacks with the fighters of its carrier': ({ state, homeBaseId }) =>
      state === 'attacking' && homeBaseId === carrier.id,
    'flies carpet bombing runs': (unit) => isAircraft(unit) && !!unit.flight.carpetRun,
    'sends its heavy bomber': ({ type, state }) => type === 'B2' && state === 'attackground',
    'sends shadow drones': ({ type }) => type === 'SHADOW_DRONE',
    'sends interceptors at aircraft': ({ type, targetId }) => type === 'RAPIER' && targetId === aircraft.id,
    'sends its home guard at intruders': (unit) => unit === guard && unit.targetId === tank.id,
    'sets up its missile defence': ({ type, deployed }) => type === 'SENTINEL' && deployed,
    'calls the escort to its fleet': (unit) => unit === escort && distBetween(unit, berth) > 5 * TILE,
    'gathers units for its scheduled waves': ({ id }) => !!opponent.military.stagedForce?.includes(id),
    'pulls back badly damaged units': (unit) => notesOn(unit).aiRetreating,
  };
  const seen = new Map(Object.keys(deeds).map((deed) => [deed, 0]));
  /** The parts of the map that the opponent's spy drone has flown over. */
  const scouted = new Set<string>();
  for (let step = 0; step < SECONDS * 60; step++) {
    // The enemy bases are repaired in every step, so that every weapon keeps its target.
    for (const target of targets) target.hp = target.maxHp;
    stepHeadlessMatch();
    if (step % HALF_SECOND !== 0) continue;
    scouted.add(`${Math.floor(drone.x / TILE / 15)},${Math.floor(drone.y / TILE / 15)}`);
    for (const unit of field.entities) {
      if (unit.isBuilding || unit.dead || unit.side !== ME) continue;
      for (const deed in deeds) if (deeds[deed](unit)) seen.set(deed, (seen.get(deed) ?? 0) + 1);
    }
  }

  const stats = sides.gameStats[ME];
  // `least` is far below the usual counts, so that small changes to the opponents don't make this test fail.
  const results: [deed: string, count: number, least: number][] = [
    ['trains soldiers', stats.trainedInfantry, 3],
    ['trains aircraft', stats.trainedAircraft, 3],
    ['builds', stats.buildingsBuilt, 10],
    ['earns oil', stats.totalOilEarned, 5000],
    ['upgrades buildings', stats.upgradesDone, 5],
    ['researches', stats.researchDone, 1],
    ['repairs its buildings', ruin.hp / ruin.maxHp, 0.9],
    ['fires its silos', stats.nukesFired, 2],
    ['fires tactical missiles', stats.tacticalFired, 1],
    ['scouts from the air', scouted.size, 5],
    ['chats', transcript.said.length, 1],
    ...[...seen].map(([deed, count]): [string, number, number] => [deed, count, 1]),
  ];
  const missing = results.filter(([, count, least]) => count < least).map(([deed]) => deed);
  assert.deepEqual(missing, [], 'what the opponent no longer does');
});

function baseOf(side: SeatKey): Building {
  const base = field.entities.find((entity) => entity.type === 'COMMAND_CENTER' && entity.side === side);
  assert.ok(base?.isBuilding);
  return base;
}

/** Makes a building beside a Command Center, for the same side. */
function build(type: BuildingType, { tx, ty, side }: Building): Building {
  const site = nearestFreeTile(tx, ty, 40, 'land', (x, y) => canPlaceBuildingForSide(type, x, y, side));
  assert.ok(site, `there is room for ${type}`);
  return makeBuilding(type, site.tx, site.ty, side);
}

/** Puts a unit `tiles` east of a Command Center, or as near to that as it can stand. */
function station(type: UnitType, { x, y, side }: Building, tiles = 4, owner = side): Unit {
  const place = walkableDropNear(x + tiles * TILE, y, UDEF[type].moveType, 60);
  assert.ok(place, `there is room for ${type}`);
  return makeUnit(type, place.x, place.y, owner);
}

function park(jet: Unit, base: Entity, place: number): void {
  assert.ok(isAircraft(jet));
  jet.homeBaseId = base.id;
  carrierDock(jet, base, place);
}
