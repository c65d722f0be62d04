import { AIR_PARK_SCALE } from '../../../match/air/field-layout';
import type { Aircraft } from '../../../match/world/entity';
import { getById, type Unit } from '../../../match/world/entity';
import { carrierInHangar } from '../../../match/world/hangar';
import { clamp01 } from '../../../match/world/numbers';
import { view } from '../../../match/world/state';
import type { UnitType } from '../../../match/world/units';
import { surface } from '../surface';
import { liftOff } from '../units/aircraft';
import { drawUnit } from './units';

/*
 * In the air an aircraft is drawn far larger than its parking place, and would hide the apron or the deck. So it is
 * drawn small on the ground, grows while it takes off and shrinks while it lands.
 */

const CARRIER_DECK_SCALE: { readonly [type in UnitType]?: number } = { FIGHTER: 0.62, RAPIER: 0.5 };
const OTHER_SCALE = 0.6;

/** Draws an aircraft that is parked on its base, at its parking size. Aircraft in a carrier's hangar aren't drawn. */
export function drawDockedAircraft(e: Aircraft): void {
  if (carrierInHangar(e)) return;
  const { ctx } = surface;
  const height = heightShare(e);
  const parked = parkScale(e);
  const scale = parked + (1 - parked) * height;
  const x = e.x - view.camX;
  const y = e.y - view.camY;
  ctx.save();
  ctx.translate(x, y);
  ctx.scale(scale, scale);
  ctx.translate(-x, -y);
  liftOff.height = height;
  surface.ovScale = scale;
  try {
    drawUnit(e);
  } finally {
    surface.ovScale = 1;
    liftOff.height = null;
    ctx.restore();
  }
}

function parkScale(e: Unit): number {
  const scales = getById(e.homeBaseId)?.isBuilding ? AIR_PARK_SCALE : CARRIER_DECK_SCALE;
  return scales[e.type] ?? OTHER_SCALE;
}

/**
 * 0 on the ground, 1 in the air. An aircraft rises on the second part of its take-off run and sinks on the first part
 * of its landing.
 */
function heightShare({ flight: { airLeg, airPathT } }: Aircraft): number {
  if (airLeg === 'roll') return clamp01(airPathT - 1);
  return airLeg === 'land' ? 1 - clamp01(airPathT) : 0;
}
