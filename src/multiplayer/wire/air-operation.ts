import type { AirBase } from '../../match/world/entity';
import { placeInPx } from './forms';
import { type Member, rowsOf } from './members';

/** The point to which a carrier or Airfield automatically sends its aircraft. */
export const AIR_OPERATION: Member<AirBase> = rowsOf<AirBase>().atOnce(
  'ao',
  placeInPx,
  (base) => base.deck.airOp,
  (base, point) => (base.deck.airOp = point),
);
