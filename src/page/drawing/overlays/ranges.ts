import { getAttackRange } from '../../../match/combat/attack-rules';
import { interceptorSpec, interceptReach } from '../../../match/strikes/interceptor-specs';
import { isEntityKnown } from '../../../match/vision/known';
import { BDEF } from '../../../match/world/buildings';
import { getById, type Unit } from '../../../match/world/entity';
import { TILE } from '../../../match/world/match-setup';
import { frame, selection, view } from '../../../match/world/state';
import { surface } from '../surface';
import type { RingGroups } from '../types';
import { drawMergedRings, drawRingGroups, pushRing, RING_STYLES, ringFor } from './rings';

/** The range rings of selected buildings and interceptor batteries. */
export function drawSelectionRangeRings(): void {
  if (selection.selectedIds.size === 0) return;
  const groups: RingGroups = {};
  for (const building of frame.frameBuildings) {
    if (building.dead || !selection.selectedIds.has(building.id)) continue;
    const ring = ringFor(building, BDEF[building.type]);
    if (!ring) continue;
    pushRing(groups, ring.style, building.type, building.x - view.camX, building.y - view.camY, ring.r);
  }
  for (const unit of frame.frameInterceptorUnits) {
    if (!unit.dead && selection.selectedIds.has(unit.id)) pushBatteryRings(groups, unit);
  }
  drawRingGroups(groups);
}

/** The battery's reach against missiles and against aircraft, and how far it links with others. */
function pushBatteryRings(groups: RingGroups, unit: Unit): void {
  const battery = interceptorSpec(unit);
  if (!battery) return;
  const x = unit.x - view.camX;
  const y = unit.y - view.camY;
  pushRing(groups, 'shield', unit.type, x, y, interceptReach(unit, battery, 'range'));
  pushRing(groups, 'air', unit.type, x, y, (battery.airRange ?? 0) * TILE);
  pushRing(groups, 'link', unit.type, x, y, (battery.linkRange ?? 0) * TILE);
}

/** The firing reach of selected units. */
export function drawSelectedUnitRangeRings(): void {
  if (selection.selectedIds.size === 0) return;
  const groups: RingGroups = {};
  let shooter: Unit | null = null;
  for (const id of selection.selectedIds) {
    const unit = getById(id);
    if (!unit || unit.isBuilding || unit.dead || !(unit.attack > 0) || !isEntityKnown(unit)) continue;
    pushRing(groups, 'unitAttack', unit.type, unit.x - view.camX, unit.y - view.camY, getAttackRange(unit));
    shooter = unit;
  }
  drawRingGroups(groups);
  if (shooter && selection.selectedIds.size === 1) drawMinimumRange(shooter);
}

const MINIMUM_DASH = [3, 3];
const SOLID: number[] = [];

/** Called only for a single unit: in a group, one unit can hit what is too close to another. */
function drawMinimumRange(unit: Unit): void {
  const tiles = unit.def.minRange;
  if (!tiles) return;
  const { ctx } = surface;
  ctx.beginPath();
  ctx.arc(unit.x - view.camX, unit.y - view.camY, tiles * TILE, 0, 2 * Math.PI);
  ctx.globalAlpha = 0.12;
  ctx.fillStyle = '#666666';
  ctx.fill();
  ctx.globalAlpha = 0.4;
  ctx.strokeStyle = '#999999';
  ctx.lineWidth = 1;
  ctx.setLineDash(MINIMUM_DASH);
  ctx.lineDashOffset = 0;
  ctx.stroke();
  ctx.setLineDash(SOLID);
  ctx.globalAlpha = 1;
}

// ---------------------------------------------------------------- selection rings

/** The selection rings that units have queued in this frame; null while no batch is open. */
export const selRingBatch = { selRingGroups: null as RingGroups | null };

/** Reused in every frame, with its lists. */
const openRingBatch: RingGroups = {};

/** Opens the batch of selection rings. */
export function selRingsBegin(): void {
  for (const key in openRingBatch) openRingBatch[key].circles.length = 0;
  selRingBatch.selRingGroups = openRingBatch;
}

/** Draws the rings queued since the last flush as merged outlines. */
export function flushSelRings(): void {
  const groups = selRingBatch.selRingGroups;
  if (!groups) return;
  for (const key in groups) {
    const { circles } = groups[key];
    if (circles.length === 0) continue;
    drawMergedRings(RING_STYLES.select, circles, key);
    circles.length = 0;
  }
}

/** Draws the rings that are still queued, and closes the batch. */
export function selRingsEnd(): void {
  flushSelRings();
  selRingBatch.selRingGroups = null;
}
