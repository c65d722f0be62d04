import type { AirBase } from '../../match/world/entity';
import { placeInPx } from './forms';
import { type Member, rowsOf } from './members';

/** Where a base sends its aircraft by itself: a carrier or an Airfield. */
export const AIR_OPERATION: Member<AirBase> = rowsOf<AirBase>().atOnce(
  'ao',
  placeInPx,
  (base) => base.deck.airOp,
  (base, point) => (base.deck.airOp = point),
);
