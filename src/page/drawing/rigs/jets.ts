import type { Unit } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import type { Surface2D } from '../types';
import { type Box, blitPicture, makeBank, type PictureBank, pictureFor } from './banks';
import { type LitFace, litAirframe, paintFaces, paintWreck, type Rig } from './mesh';

/*
 * Living jets and heavy bombers are drawn from pictures of their models, taken at five banks. Dead ones are drawn from
 * the model itself.
 */

interface Jet {
  rig: Rig;
  /** The steepest bank among its pictures, in radians. */
  steepestBank: number;
  pictures: PictureBank;
}

export function makeJet(rig: Rig, steepestBank: number): Jet {
  const draw: PictureBank['draw'] = (ctx, team, heading, step) => {
    const bank = bankOf(step, steepestBank);
    const faces = litAirframe(rig, { heading, bank, team, mask: 0 });
    paintFaces(ctx, faces, 0, 0);
    return boxAround(faces);
  };
  return { rig, steepestBank, pictures: makeBank(draw, BANK_ORDER) };
}

/** Draws the airframe, in the air or on the ground. `mask` holds the parts that a dead aircraft has lost. */
export function drawJet(
  ctx: Surface2D,
  { rig, steepestBank, pictures }: Jet,
  { x, y }: Point,
  e: Unit,
  team: SlotColor,
  bank: number,
  mask: number,
): void {
  const heading = e.facingAngle;
  if (e.dead) {
    paintWreck(ctx, rig, x, y, e, { heading, bank, team, mask });
    return;
  }
  const picture = pictureFor(pictures, team, heading, bankStep(bank, steepestBank), clock.animTick);
  if (picture) blitPicture(ctx, picture, x, y, heading);
  else paintFaces(ctx, litAirframe(rig, { heading, bank, team, mask: 0 }), x, y);
}

// ---------------------------------------------------------------- pictures

/** Level first, then the gentle banks, then the steep ones. */
const BANK_ORDER = [2, 1, 3, 0, 4];
const LEVEL = 2;

/** The bank, in radians, that is seen in the picture chosen for a jet at `bank`. */
export function picturedBank({ steepestBank }: Jet, bank: number): number {
  return bankOf(bankStep(bank, steepestBank), steepestBank);
}

function bankOf(step: number, steepest: number): number {
  return ((step - LEVEL) / LEVEL) * steepest;
}

function bankStep(bank: number, steepest: number): number {
  const step = Math.ceil((bank / steepest) * LEVEL - 0.5) + LEVEL;
  return Math.max(0, Math.min(2 * LEVEL, step));
}

export function boxAround(faces: readonly LitFace[]): Box {
  let [x0, y0, x1, y1] = [0, 0, 0, 0];
  for (const { corners } of faces) {
    for (let i = 0; i < corners.length; i += 2) {
      x0 = Math.min(x0, corners[i]);
      x1 = Math.max(x1, corners[i]);
      y0 = Math.min(y0, corners[i + 1]);
      y1 = Math.max(y1, corners[i + 1]);
    }
  }
  return [x0, y0, x1, y1];
}
