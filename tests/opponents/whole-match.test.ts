import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { carrierDock } from '../../src/match/air/bases';
import { canPlaceBuildingForSide } from '../../src/match/economy/placement';
import { aiChatHeard } from '../../src/match/opponents/chat/conversation';
import { transcript } from '../../src/match/opponents/chat/memory';
import { notesOn } from '../../src/match/opponents/notes';
import { opponentOf, type Turn } from '../../src/match/opponents/turn';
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
import { hooks } from '../../src/match/world/hooks';
import { type SeatKey, TILE } from '../../src/match/world/match-setup';
import type { Point } from '../../src/match/world/records/geometry';
import { clock, field, frame, sides } from '../../src/match/world/state';
import { nearestFreeTile, walkableDropNear } from '../../src/match/world/tiles';
import { UDEF, type UnitType } from '../../src/match/world/units';

const ME = 'player2';
const HALF_SECOND = 30;

after(() => {
  hooks.aiChatShow = undefined;
});

/** What an opponent did, how often or how much, and the least that is expected of it. */
type Result = [deed: string, count: number, least: number];

function missing(results: readonly Result[]): string[] {
  return results.filter(([, count, least]) => count < least).map(([deed]) => deed);
}

// ---------------------------------------------------------------- from the beginning

const OPENING_SECONDS = 300;
/** The player writes between these seconds. Afterwards, the opponent has to chat without being asked. */
const CHAT = { from: 40, to: 120 };
const QUESTIONS = ['how much oil do you have?', "who's winning?", 'where are you?', 'what is your plan?', 'hello'];
const ASKED_EVERY = 40 * HALF_SECOND;

test('within five minutes, an opponent builds up a base and an army, scouts the map, attacks and chats', () => {
  startHeadlessMatch({ seed: 5, localSide: 'player', seats: [{ type: 'human' }, 'normal'] });
  const lines: string[] = [];
  hooks.aiChatShow = (_, text) => lines.push(text);
  const [home, victim] = [baseOf(ME), baseOf('player')];
  const ofVictim = field.entities.filter(({ isBuilding, side }) => isBuilding && side === 'player');
  let attackers = 0;
  let repliesToOthers = 0;
  /** The parts of the map to which the opponent has sent units. */
  const scouted = new Set<string>();
  for (let step = 0; step < OPENING_SECONDS * 60; step++) {
    for (const building of ofVictim) building.hp = building.maxHp;
    stepHeadlessMatch();
    if (step >= CHAT.from * 60 && step < CHAT.to * 60) {
      if (step % ASKED_EVERY === 0) aiChatHeard('player', QUESTIONS[(step / ASKED_EVERY) % QUESTIONS.length], true);
      if (step % ASKED_EVERY === ASKED_EVERY / 2) repliesToOthers += aiChatHeard('player', 'hello', false);
    }
    if (step % HALF_SECOND !== 0) continue;
    const units = frame.frameSideUnits[ME];
    for (const { state, order } of units) {
      if (state === 'moving') scouted.add(partOf({ x: order.pathGoalX! * TILE, y: order.pathGoalY! * TILE }));
    }
    attackers = Math.max(attackers, units.filter((unit) => distBetween(unit, victim) < 15 * TILE).length);
  }

  const stats = sides.gameStats[ME];
  const [buildings, units] = [frame.frameSideBuildings[ME], frame.frameSideUnits[ME]];
  const needy = buildings.filter(({ def, constructing }) => def.needsPower && !constructing);
  const turrets = buildings.filter(({ type }) => type === 'GUN_TURRET');
  const inFront = turrets.filter((turret) => distBetween(turret, victim) < distBetween(home, victim));
  const said = transcript.said.map(({ kind }) => kind);
  const results: Result[] = [
    ['drills for oil', buildings.filter(({ type }) => type === 'OIL_DERRICK').length, 6],
    ['upgrades what it has', stats.upgradesDone, 10],
    ['has power for its buildings', needy.filter(({ powered }) => powered).length / needy.length, 0.9],
    ['builds many kinds of buildings', new Set(buildings.map(({ type }) => type)).size, 9],
    ['trains many kinds of units', new Set(units.map(({ type }) => type)).size, 9],
    ['trains aircraft', stats.trainedAircraft, 1],
    ['builds gun turrets', turrets.length, 6],
    ['builds its turrets on the side that faces the enemy', inFront.length / turrets.length, 0.7],
    ['scouts the whole map', scouted.size, 30],
    ['attacks with many units', attackers, 8],
    ['answers what players say', said.filter((kind) => kind.startsWith('heard_')).length, 2],
    ['chats without being asked', said.filter((kind) => !kind.startsWith('heard_')).length, 1],
    ['leaves no placeholders in its chat lines', Number(lines.every((line) => /^[^{}[\]]+$/.test(line))), 1],
    ['does not answer messages to another team', Number(repliesToOthers === 0), 1],
    ['gives up only when it is beaten', Number(!said.includes('concede') && !said.includes('crisis')), 1],
  ];
  assert.deepEqual(missing(results), [], 'what the opponent no longer does');
});

// ---------------------------------------------------------------- with all that there is

/** A match time at which every weapon is allowed, in seconds. */
const LATE = 1500;
const SECONDS = 120;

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
    'pulls back badly damaged units': (unit) =>
      notesOn(unit).aiRetreating &&
      unit.path.length > 0 &&
      distBetween(unit.path.at(-1)!, home) < distBetween(unit, home),
  };
  const seen = new Map(Object.keys(deeds).map((deed) => [deed, 0]));
  /** The parts of the map that the opponent's spy drone has flown over. */
  const scouted = new Set<string>();
  const timers = watchTimers(opponent);
  for (let step = 0; step < SECONDS * 60; step++) {
    // The enemy bases are repaired in every step, so that every weapon keeps its target.
    for (const target of targets) target.hp = target.maxHp;
    stepHeadlessMatch();
    timers.look();
    if (step % HALF_SECOND !== 0) continue;
    scouted.add(partOf(drone));
    for (const unit of field.entities) {
      if (unit.isBuilding || unit.dead || unit.side !== ME) continue;
      for (const deed in deeds) if (deeds[deed](unit)) seen.set(deed, (seen.get(deed) ?? 0) + 1);
    }
  }

  const stats = sides.gameStats[ME];
  // `least` is far below the usual counts, so that small changes to the opponents don't make this test fail.
  const results: Result[] = [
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
    ...[...seen].map(([deed, count]): Result => [deed, count, 1]),
  ];
  assert.deepEqual(missing(results), [], 'what the opponent no longer does');
  const stuck = [...timers.moves].filter(([, ways]) => !ways.has(1) || !ways.has(-1)).map(([name]) => name);
  assert.deepEqual(stuck, [], 'these timers stand still, or never start again');
  const { history } = stats;
  const flat = Object.keys(history[0]).filter((key) => new Set(history.map((sample) => sample[key as 't'])).size === 1);
  assert.deepEqual(flat, [], 'these statistics stay the same during the whole match');
});

/** Notes for each of the opponent's timers whether it has risen (1) and fallen (-1). A working timer does both. */
function watchTimers({ military, economy, strategy, strikes, clocks }: Turn) {
  const values = new Map<string, number>();
  const moves = new Map<string, Set<number>>();
  const look = () => {
    for (const [name, now] of [military, economy, strategy, strikes, clocks].flatMap<[string, unknown]>(
      Object.entries,
    )) {
      if (typeof now !== 'number' || !name.endsWith('Timer')) continue;
      if (!moves.has(name)) moves.set(name, new Set());
      moves.get(name)!.add(Math.sign(now - (values.get(name) ?? now)));
      values.set(name, now);
    }
  };
  return { look, moves };
}

function partOf({ x, y }: Point): string {
  return `${Math.floor(x / TILE / 15)},${Math.floor(y / TILE / 15)}`;
}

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
