import { carrierDock, carrierFreeSlot } from '../../src/match/air/bases';
import { startHeadlessMatch } from '../../src/match/start';
import { stepHeadlessMatch } from '../../src/match/step';
import {
  type AirBase,
  type Aircraft,
  type Building,
  type Entity,
  makeBuilding,
  makeUnit,
} from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import { T_GRASS, type TileKind } from '../../src/match/world/match-setup';
import { clock, field, ground, sides } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';

/** The notifications shown to the local player. */
export let notes: string[] = [];

/**
 * Starts a match of two players on a map that is all `tile`. Each player has a Command Center; `player` also has Power
 * Plants and much oil.
 */
export function startFlyingDay(tile: TileKind = T_GRASS): void {
  startHeadlessMatch({ seed: 3, localSide: 'player', seats: [{ type: 'human' }, { type: 'human' }] });
  field.entities = field.entities.filter((e) => e.type === 'COMMAND_CENTER');
  field.entityMap = new Map(field.entities.map((e) => [e.id, e]));
  ground.tileMap = ground.tileMap!.map(() => tile);
  for (let i = 0; i < 6; i++) makeBuilding('POWER_PLANT', 4 + i * 4, 4, 'player');
  sides.slotOil.player = 9000;
  notes = [];
  hooks.showNotification = (text) => notes.push(text);
}

/**
 * An Airfield far from the map's edges, or `eastOf` tiles east of there. Its x and y differ, so that a test fails when
 * the game mixes them up.
 */
export function buildAirfield(eastOf = 0): Building & AirBase {
  const airfield = makeBuilding('AIRFIELD', 70 + eastOf, 52, 'player');
  airfield.powered = true;
  return airfield as Building & AirBase;
}

/** An aircraft for each type. */
type Wing<Types extends UnitType[]> = { [I in keyof Types]: Aircraft };

/** Parks new aircraft on a base. */
export function park<Types extends UnitType[]>(base: Entity, ...types: Types): Wing<Types> {
  return types.map((type) => {
    const a = makeUnit(type, base.x, base.y, base.side) as Aircraft;
    a.homeBaseId = base.id;
    carrierDock(a, base, carrierFreeSlot(base));
    return a;
  }) as Wing<Types>;
}

/** Plays until `done`, for at most `seconds`; returns how many seconds it took. */
export function play(seconds: number, done: () => boolean = () => false): number {
  const start = clock.gameTime;
  while (clock.gameTime - start < seconds && !done() && stepHeadlessMatch());
  return clock.gameTime - start;
}
