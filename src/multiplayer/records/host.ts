import type { SeatKey } from '../../match/world/match-setup';
import type { EntityRecord } from '../../match/world/records/guest-records';
import type { MissileRecord } from '../wire/projectiles';
import type { FrameCache } from '../wire/shared-tick';
import type { SentGround, Snapshot } from '../wire/snapshot';

/** The world at one moment, from which every team's frame is made. What has changed of the entities stands on them. */
export interface Tick {
  /** What everybody is told alike. */
  common: Pick<Snapshot, 'type' | 'ht' | 'full' | 'gameTime' | 'timeScale' | 'elimTeams'>;
  /** Everybody's: the match goes on spending while the last frames of the tick are made. */
  oil: Snapshot['slotOil'];
  /** All levels of research as one text, which shows when they change. */
  levels: string;
  flights: Required<Pick<Snapshot, 'missiles' | 'bombs' | 'shells'>>;
  /** The missiles as enemies are told of them, as far as any is. */
  enemyMissiles: Map<MissileRecord, MissileRecord>;
  events: Required<Pick<Snapshot, 'attacks' | 'impacts' | 'radClouds'>>;
  cache: FrameCache;
  /** Made when the first guest needs it. */
  ground?: SentGround;
}

/** The connected guests of one team, who all get the same frame. A guest who sees the whole map is alone in its group. */
export interface SeatGroup {
  /** At least one. */
  sides: SeatKey[];
  memory: SeatMemory;
  /** The enemy buildings that they have ever seen, and how each looked when it was lost from sight; null while it isn't. */
  scouted: Map<number, EntityRecord | null>;
}

/** What the guests of a group hold, for all that the host knows. While nothing is held, a reset frame comes next. */
export interface SeatMemory {
  /** The record that each entity last went with, or null when that frame was one that the relay may have skipped. */
  held: Map<number, EntityRecord | null>;
  /** The number of the last frame that no relay skips. */
  seq: number;
  /** Ids that they were told to forget since then. */
  gone: Set<number>;
  /** The levels of research in the last full frame, as one text, and whose they were. */
  tech: { levels: string; sides: SeatKey[] } | null;
}

/** What a team sees, in square cells. */
export interface TeamVisionGrid {
  /** 1 where it sees. */
  grid: Uint8Array;
  /** The widest circle drawn around each cell in this tick and one more, so that a narrower one needn't be drawn. */
  srcR: Uint8Array;
  /** Cells. */
  w: number;
  h: number;
  /** The tick that it shows. */
  tick: number;
  /** A cell in px, and by how many tiles it shows more than the team really sees. */
  cell: number;
  margin: number;
  /** The same team's sight tile by tile, for the match itself. Absent until somebody asks. */
  exact: TeamVisionGrid | null;
}
