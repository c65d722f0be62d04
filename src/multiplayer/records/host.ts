import type { SeatKey } from '../../match/world/match-setup';
import type { EntityRecord } from '../../match/world/records/guest-records';
import type { MissileRecord } from '../wire/projectiles';
import type { FrameCache } from '../wire/shared-tick';
import type { SentGround, Snapshot } from '../wire/snapshot';

/**
 * The world at one moment, from which every team's frame is made. The entities' records aren't in here, but in each
 * entity's `told`.
 */
export interface Tick {
  /** What all guests are told. */
  common: Pick<Snapshot, 'type' | 'ht' | 'full' | 'gameTime' | 'timeScale' | 'elimTeams'>;
  /** A copy, since sides spend oil while the last frames of the tick are still being made. */
  oil: Snapshot['slotOil'];
  /** All levels of research as one text, which shows when they change. */
  levels: string;
  flights: Required<Pick<Snapshot, 'missiles' | 'bombs' | 'shells'>>;
  /** For each missile's record, the one that enemies get instead. It is made when first needed. */
  enemyMissiles: Map<MissileRecord, MissileRecord>;
  events: Required<Pick<Snapshot, 'attacks' | 'impacts' | 'radClouds'>>;
  cache: FrameCache;
  /** Made when the first guest needs it. */
  ground?: SentGround;
}

/**
 * The connected guests of one team, who all get the same frame. A guest who sees the whole map is alone in its group.
 */
export interface SeatGroup {
  /** At least one. */
  sides: SeatKey[];
  memory: SeatMemory;
  /** The last known look of each enemy building that the group has seen; null while the building is in sight. */
  scouted: Map<number, EntityRecord | null>;
}

/** What the guests of a group hold, as far as the host knows. While `held` is empty, the next frame is a reset. */
export interface SeatMemory {
  /** The last record sent of each entity, or null if the relay may have skipped that frame. */
  held: Map<number, EntityRecord | null>;
  /** The number of the last full or reset frame. Relays never skip these. */
  seq: number;
  /** Ids that the guests were told to forget since frame `seq`. */
  gone: Set<number>;
  /** The levels of research in the last full frame, as one text, and the sides whose levels it had. */
  tech: { levels: string; sides: SeatKey[] } | null;
}

/** What a team sees, in square cells. */
export interface TeamVisionGrid {
  /** 1 for each cell that the team sees. */
  grid: Uint8Array;
  /** For each cell, the widest sight of the entities in it, in cells, plus 1; 0 if none of them sees anything. */
  srcR: Uint8Array;
  /** The width and height in cells. */
  w: number;
  h: number;
  /** The tick in which the grid was filled. */
  tick: number;
  /** The width of a cell in px, and how many tiles the grid reaches beyond what the team really sees. */
  cell: number;
  margin: number;
  /** The same team's sight tile by tile, for the match's own rules. Null until it is needed. */
  exact: TeamVisionGrid | null;
}
