import type { SpawnCategory, SpawnType } from '../../match/sandbox/tools/catalogue';
import type { SeatKey } from '../../match/world/match-setup';
import { perMatch } from '../../match/world/per-match';

export type Tab = 'spawn' | 'strike' | 'sides' | 'world';

/** What the panel shows and how its tools are set; kept from one match to the next. */
export const toolbox = {
  tab: 'spawn' as Tab,
  category: 'vehicles' as SpawnCategory,
  /** The type that the player last chose to place, for Alt+R. */
  lastType: null as SpawnType | null,
  /** How many units or buildings one click places. */
  count: 1,
  vet: 0,
  level: 1,
  /** When false, strikes are only seen and heard. */
  damage: true,
};

/** The side that owns what the tools place and fires the strikes. */
export const owner = perMatch(() => ({ side: 'player' as SeatKey }));
