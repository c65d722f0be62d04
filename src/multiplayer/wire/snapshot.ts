import type { SeatKey } from '../../match/world/match-setup';
import type { AttackEvent, EntityRecord, ImpactEvent, SentRecord } from '../../match/world/records/guest-records';
import type { RadiationCloud } from '../../match/world/records/strikes';
import type { SideResearch } from '../../match/world/research';
import { ground, match } from '../../match/world/state';
import type { Unchecked } from '../../match/world/unchecked';
import type { BombRecord, MissileRecord, ShellRecord } from './projectiles';

/** The ground as the host has it; sent to guests that lack it. */
export interface SentGround
  extends Pick<typeof match, 'moreOcean' | 'islandMaps'>,
    Pick<typeof ground, 'islandP1X' | 'islandP1Y' | 'islandP2X' | 'islandP2Y' | 'islandSlotPos' | 'islandBasePos'> {
  /** Tile kinds, row by row. */
  tileMap: number[];
  mapSeed: number;
  /** Tile indices of the offshore deposits. */
  seaOil: number[];
}

/** The members of `SentGround`, in the order in which they are sent. */
export const MP_MAP_KEYS = [
  'tileMap',
  'mapSeed',
  'moreOcean',
  'islandMaps',
  'islandP1X',
  'islandP1Y',
  'islandP2X',
  'islandP2Y',
  'islandSlotPos',
  'islandBasePos',
  'seaOil',
] as const satisfies readonly (keyof SentGround)[];

/** Everything that a guest needs to draw the same ground as the host. */
export function groundRecord(): SentGround {
  const { islandP1X, islandP1Y, islandP2X, islandP2Y, islandSlotPos, islandBasePos } = ground;
  return {
    tileMap: Array.from(ground.tileMap!),
    mapSeed: match.currentMapSeed,
    moreOcean: match.moreOcean,
    islandMaps: match.islandMaps,
    islandP1X,
    islandP1Y,
    islandP2X,
    islandP2Y,
    islandSlotPos,
    islandBasePos,
    seaOil: [...ground.seaOilTiles],
  };
}

/**
 * The world at one moment, for all guests or for one team. Undefined members aren't sent. The members from `missiles`
 * on are sent as bytes, the others as the frame's header. The relay searches that header for `full`, `reset` and
 * `tileMap`, so these keep their names.
 */
export interface Snapshot extends Partial<SentGround> {
  type: 'SNAPSHOT';
  /** The host's own clock in ms. */
  ht: number;
  /** Ids of entities that the guests have to forget. */
  removed?: number[];
  /** The snapshot contains every entity that the receiver may know, as a record or in `keep`. */
  full?: true;
  slotOil: Partial<Record<SeatKey, number>>;
  techResearch?: Partial<Record<SeatKey, SideResearch>>;
  gameTime: number;
  timeScale: number;
  impacts?: ImpactEvent[];
  attacks?: AttackEvent[];
  /** Keys of the eliminated teams, while the others fight on. */
  elimTeams?: string[];
  radClouds?: Pick<RadiationCloud, 'x' | 'y' | 'radius' | 'damage' | 'duration' | 'age' | 'seed'>[];
  /** The receiver must forget every entity that this snapshot doesn't name. */
  reset?: true;
  /** Counts the full and the reset frames, which no relay skips. */
  seq?: number;
  stateHash?: number;

  missiles?: MissileRecord[];
  bombs?: BombRecord[];
  shells?: ShellRecord[];
  entities: EntityRecord[];
  /** Ids of the entities that haven't changed since the receiver got their records. */
  keep?: number[];
}

/** The members of the header, in the order in which they are sent. */
export const MP_HEADER_KEYS = [
  'type',
  'ht',
  'removed',
  'full',
  'slotOil',
  'techResearch',
  ...MP_MAP_KEYS,
  'gameTime',
  'timeScale',
  'impacts',
  'attacks',
  'elimTeams',
  'radClouds',
  'reset',
  'seq',
  'stateHash',
] as const satisfies readonly (keyof Snapshot)[];

/** The projectiles. They are checked while the frame is read, and needn't be checked again. */
export type SentFlights = Pick<Snapshot, 'missiles' | 'bombs' | 'shells'>;

/** A snapshot as a guest gets it. Only the projectiles, the ids and the core of the records are already checked. */
export type SentSnapshot = Unchecked<Omit<Snapshot, 'entities' | 'keep' | keyof SentFlights>> &
  SentFlights & {
    entities: SentRecord[];
    keep: number[];
  };

/** The shots and impacts since the last snapshot. */
export type SentShots = Pick<SentSnapshot, 'attacks' | 'impacts'>;
