import { writeMapFile } from '../map/map-file';
import { opponents } from '../opponents/turn';
import { type Building, type Entity, getById, type Unit } from '../world/entity';
import { type SeatKey, TILE } from '../world/match-setup';
import { getOil } from '../world/oil';
import type { Slot } from '../world/seats';
import { cheats, field, fog, match, sides, view } from '../world/state';
import { GAME_VERSION } from '../world/version';
import {
  type BuildingRecord,
  type EntityRecord,
  LONGEST_SCENE,
  MOST_RECORDS,
  SCENE_FORMAT,
  SCENE_VERSION,
  type SceneFile,
  type SideRecord,
  sceneNameOf,
  TOO_LONG,
  TOO_MANY_RECORDS,
  type UnitRecord,
} from './scene';
import { unitsAI } from './units-ai';

/** The sandbox as the text of a scene file. If that is too large, throws an `Error` with a message for the player. */
export function sbEncodeScene(name: string): string {
  const file: SceneFile = {
    format: SCENE_FORMAT,
    version: SCENE_VERSION,
    name: sceneNameOf(name),
    created: new Date().toISOString(),
    game: GAME_VERSION,
    map: writeMapFile(sceneNameOf(name)),
    sides: match.gameSlots.map(recordSide),
    entities: recordEntities(),
    view: {
      fog: !fog.noFog,
      playAs: match.localSide as SeatKey,
      camX: Math.round(view.camX),
      camY: Math.round(view.camY),
      zoom: rounded(view.camZoom, 3),
    },
  };
  const text = JSON.stringify(file);
  if (text.length > LONGEST_SCENE) throw new Error(TOO_LONG);
  return text;
}

function rounded(value: number, decimals: number): number {
  return Math.round(value * 10 ** decimals) / 10 ** decimals;
}

function recordSide({ side, team, personality }: Slot): SideRecord {
  return {
    side,
    team,
    personality,
    oil: Math.round(getOil(side)),
    god: cheats.godSides.has(side),
    ai: playerOf(side),
    mode: unitsAI.modes.get(side) ?? 'hunt',
    research: sides.techResearch[side],
  };
}

function playerOf(side: SeatKey): SideRecord['ai'] {
  if (unitsAI.sides.has(side)) return 'units';
  if (!opponents.aiStates.has(side)) return 'off';
  // Without a Command Center, an opponent can only command its units.
  return field.entities.some((e) => e.type === 'COMMAND_CENTER' && e.side === side && !e.dead) ? 'full' : 'units';
}

// ---------------------------------------------------------------- units and buildings

function recordEntities(): EntityRecord[] {
  const living = field.entities.filter(({ dead, side }) => !dead && side !== 'neutral');
  const holders = new Map<number, number>();
  for (const { id, garrisoned, cargo, drones } of living) {
    for (const held of [...(garrisoned ?? []), ...(cargo ?? []), ...(drones?.droneIds ?? [])]) holders.set(held, id);
  }
  // Leaves out units that are inside something which no longer exists.
  const listed = living.filter(({ id, state }) => state !== 'garrisoned' || holders.has(id));
  if (listed.length > MOST_RECORDS) throw new Error(TOO_MANY_RECORDS);
  const places = new Map<unknown, number>(listed.map(({ id }, place) => [id, place]));
  return listed.map((entity) =>
    entity.isBuilding ? recordBuilding(entity) : recordUnit(entity, holders.get(entity.id), places),
  );
}

function recordBuilding(building: Building): BuildingRecord {
  const { researchKey, researchTimer, researchQueue } = building;
  return {
    t: building.type,
    s: building.side as SeatKey,
    tx: building.tx,
    ty: building.ty,
    hp: recordHp(building),
    lv: building.upgradeLevel > 1 ? building.upgradeLevel : undefined,
    am: building.ammo,
    at: building.autoTarget ? undefined : 0,
    aq: building.ammoQueue || undefined,
    rk: researchKey ?? undefined,
    rt: researchKey ? rounded(researchTimer, 1) : undefined,
    rq: researchQueue.length > 0 ? researchQueue : undefined,
  };
}

function recordUnit(unit: Unit, holderId: number | undefined, places: ReadonlyMap<unknown, number>): UnitRecord {
  const { maxAmmo = 0, subDive } = unit.def;
  const isStored = unit.state === 'garrisoned';
  const isParked = unit.state === 'docked' && places.has(unit.homeBaseId);
  // A unit inside or on a host is saved at the host's place, in case the host can't take it when the scene is opened.
  const at = getById(isStored ? holderId : isParked ? unit.homeBaseId : null) ?? unit;
  return {
    t: unit.type,
    s: unit.side as SeatKey,
    x: recordPlace(at.x),
    y: recordPlace(at.y),
    a: rounded(at.facingAngle, 3),
    hp: recordHp(unit),
    v: unit.vetLevel || undefined,
    g: isStored ? 1 : undefined,
    in: places.get(holderId),
    hb: places.get(unit.homeBaseId),
    dk: isParked ? 1 : undefined,
    dp: unit.deployed || unit.deployPhase === 'deploying' ? 1 : undefined,
    sub: subDive && !unit.subSurfaced && unit.subDivePhase !== 'surfacing' ? 1 : undefined,
    am: maxAmmo > 0 && unit.ammo !== maxAmmo ? unit.ammo : undefined,
  };
}

/** Rounds a coordinate to a tenth of a pixel, but never up to the next tile, which may hold a wall. */
function recordPlace(px: number): number {
  const near = rounded(px, 1);
  return near > px && near % TILE === 0 ? near - 0.1 : near;
}

/** A living unit or building keeps at least one hit point. */
function recordHp({ hp }: Entity): number {
  return Math.max(1, Math.round(hp));
}
