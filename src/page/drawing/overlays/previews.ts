import { pointer } from '../../../match/world/state';
import { type Armed, type ArmedKind, hand } from '../../input/armed';
import { drawAirPlan, drawOperationPlan } from './air-missions';
import { drawBuildGhost, drawWallGhost } from './build-ghost';
import { drawPickPreview, drawSpawnPreview, drawStrikePreview } from './sandbox-previews';
import { drawCarpetPreview, drawMoabStrikePreview } from './strike-previews';
import { drawDroneAim, drawSiloAim, drawTacticalAim } from './targeting-marks';

/** Where a preview is drawn: under the units, over units and effects, or over everything in the world. */
type Layer = 'under units' | 'over units' | 'on top';

type Preview<K extends ArmedKind> = readonly [layer: Layer, draw: (armed: Armed<K>) => void];

/** What the map shows while an order waits for a click; null for orders that only need a place. */
const PREVIEWS: { readonly [K in ArmedKind]: Preview<K> | null } = {
  building: ['on top', drawBuildGhost],
  wall: ['on top', drawWallGhost],
  silo: ['over units', drawSiloAim],
  drone: ['over units', drawDroneAim],
  tactical: ['over units', drawTacticalAim],
  salvo: ['under units', drawMoabStrikePreview],
  carpet: ['on top', drawCarpetPreview],
  patrol: null,
  attackMove: null,
  wingStrike: null,
  mission: ['on top', drawAirPlan],
  airOperation: ['on top', drawOperationPlan],
  spawn: ['on top', drawSpawnPreview],
  strike: ['on top', drawStrikePreview],
  grab: ['on top', drawPickPreview],
  delete: ['on top', drawPickPreview],
  heal: ['on top', drawPickPreview],
  kill: ['on top', drawPickPreview],
};

/** Orders whose preview is drawn only at the mouse. It is hidden while the mouse is over a panel. */
const UNDER_MOUSE: ReadonlySet<ArmedKind> = new Set([
  'building',
  'salvo',
  'spawn',
  'strike',
  'grab',
  'delete',
  'heal',
  'kill',
]);

function previewOf<K extends ArmedKind>({ kind }: Armed<K>): Preview<K> | null {
  return PREVIEWS[kind];
}

/** Draws the preview of the armed order if it belongs to the layer `now`. */
export function drawPreview(now: Layer): void {
  const { armed } = hand;
  if (!armed || (!pointer.mouseOnCanvas && UNDER_MOUSE.has(armed.kind))) return;
  const preview = previewOf(armed);
  if (preview?.[0] === now) preview[1](armed);
}
