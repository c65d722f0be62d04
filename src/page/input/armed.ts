import type { Carry } from '../../match/sandbox/tools/carrying';
import type { SpawnType } from '../../match/sandbox/tools/catalogue';
import type { StrikeKind } from '../../match/sandbox/tools/strikes';
import type { BuildingType } from '../../match/world/buildings';
import type { Entity } from '../../match/world/entity';
import { perMatch } from '../../match/world/per-match';
import type { Point, Tile } from '../../match/world/records/geometry';
import { clock } from '../../match/world/state';
import type { WallTile } from './picking';

/*
 * One thing at a time can be armed: a building to place, launchers to aim, or an order that needs a place. It then
 * waits for a click on the map. `hand` holds it with all its data; `arming` handles the clicks.
 */

interface Shooters {
  /** The launchers or aircraft that are being aimed. */
  shooterIds: readonly number[];
}

/** The data of each kind of armed thing. `drag` is only set while the mouse button is held. */
interface ArmedFields {
  building: { type: BuildingType };
  wall: { type: BuildingType; drag?: WallDrag };

  silo: Shooters;
  drone: Shooters;
  tactical: Shooters;
  /** Rockets and heavy bombs. */
  salvo: Shooters;
  carpet: Shooters & { drag?: CarpetDrag };

  // The next three orders go to the units that are selected at the click.
  patrol: object;
  attackMove: object;
  /** Sends out the aircraft of the selected carriers. */
  wingStrike: object;

  /** The route of an air base's mission. */
  mission: { baseId: number; waypoints: Point[]; patrol: boolean };
  /** Sets one Air Operation point for all `baseIds`; `baseId` is the first of them. */
  airOperation: { baseId: number; baseIds: readonly number[] };

  // The sandbox's tools, which stay armed after a click.
  /** `drag` is the last point at which the tool tried to place something. */
  spawn: { entityType: SpawnType; drag?: Point };
  strike: { strike: StrikeKind };
  grab: { drag?: Carry };
  /** `drag` is the corner at which the box began. */
  delete: { drag?: Readonly<Point> };
  heal: object;
  kill: object;
}

/** A line of walls that is being dragged, from this tile to the one under the mouse. */
export interface WallDrag extends Tile {
  /** The line as last computed: its end tile, its tiles, and when it was computed, in ms of `performance.now()`. */
  line?: { tx: number; ty: number; tiles: WallTile[]; at: number };
}

export interface CarpetDrag {
  cx: number;
  cy: number;
  /** The heading of the bombing run; null until the mouse has moved far enough to set it. */
  ang: number | null;
}

export type ArmedKind = keyof ArmedFields;

/** An armed thing of the kind `K`; without `K`, of any kind. */
export type Armed<K extends ArmedKind = ArmedKind> = { [P in K]: { kind: P } & ArmedFields[P] }[K];

/** An armed thing while it is being dragged. */
export type Dragged<K extends ArmedKind = ArmedKind> = Armed<K> & { drag: object };

/** The kinds that have `shooterIds`. */
export type AimedKind = 'silo' | 'drone' | 'tactical' | 'salvo' | 'carpet';

/** What the player has in hand; null while a click selects and orders as usual. */
export const hand = perMatch(() => ({ armed: null as Armed | null }));

/** Disarms: the next click selects or orders as usual. */
export function putAway(): void {
  hand.armed = null;
  clock.uiDirty = true;
}

/** The type of building that the next click places. */
export function buildingInHand(): BuildingType | null {
  const { armed } = hand;
  return armed && 'type' in armed ? armed.type : null;
}

/** Whether one of these launchers or aircraft is being aimed. */
export function isAimed(kind: AimedKind, shooters: readonly Entity[]): boolean {
  const { armed } = hand;
  return armed?.kind === kind && 'shooterIds' in armed && shooters.some(({ id }) => armed.shooterIds.includes(id));
}

/** Disarms when `isOut` is true for all `shooterIds`, or for `baseId`. Returns whether it disarmed. */
export function standDown(isOut: (id: number) => boolean): boolean {
  const { armed } = hand;
  if (!armed) return false;
  const isOver = ('shooterIds' in armed && armed.shooterIds.every(isOut)) || ('baseId' in armed && isOut(armed.baseId));
  if (isOver) putAway();
  return isOver;
}
