/*
 * Draws the marks that belong to one building: training and research progress, health, control
 * group, selection frame and rally route. The entry function turns the building's world centre
 * into a top-left corner relative to the camera and hands that corner to a helper for each mark.
 * Margins from the building's art fit the bars and the frame to its picture. Helpers share one
 * drawing surface and leave their colours and widths set on it, so each sets what it needs. Those
 * that use dashes go back to solid lines before the next mark.
 */
import { type Building, constructionHp } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { TECH_RESEARCH } from '../../../match/world/research';
import { clock, options, selection, view } from '../../../match/world/state';
import { UDEF } from '../../../match/world/units';
import { box, seg, write } from '../brush';
import { type ArtMargins, BUILDING_ART } from '../buildings/dispatch';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { ctlGroupOf, lowestGroupFrom } from './control-groups';
import { getHPColor } from './health-colour';

const YELLOW = '#ffdd44';
const SOLID: number[] = [];

/**
 * Used for types whose art gives no margins. `height` is what the selection frame adds in total,
 * above and below: with `above` 2 and `height` 4, a building 48 px high gets a frame 52 px high
 * that sticks out 2 px at both ends.
 */
const PLAIN: ArtMargins = { barSide: 0, barAbove: 8, pipBelow: 1, side: 2, above: 2, height: 4 };

/** Health bar, badges, selection and rally marks of one building. */
export function drawBuildingOverlays(e: Building): void {
  const { ctx } = surface;
  const sx = e.x - e.w / 2 - view.camX;
  const sy = e.y - e.h / 2 - view.camY;
  const margins = BUILDING_ART[e.type].margins ?? PLAIN;
  const isSelected = selection.selectedIds.has(e.id);
  if (e.trainQueue.length > 0 && !e.constructing) drawTraining(ctx, e, sx, sy, margins);
  if (e.dead) return;
  if (e.researchKey) drawResearch(ctx, e, sx, sy, TECH_RESEARCH[e.researchKey].time);
  if (isSelected || options.alwaysHpBars || isDamaged(e)) drawHealth(ctx, e, sx, sy, margins);
  drawGroupDigit(ctx, e, sx, sy);
  if (!isSelected) return;
  drawSelection(ctx, e, sx, sy, margins);
  // A path with waypoints wins over a single rally point. An empty path counts as none, and a lone
  // point becomes a list of one, so `drawRally` is never called with an empty list, which its
  // look-up of the last point relies on.
  const rally = e.rallyPath?.length ? e.rallyPath : e.rallyPoint ? [e.rallyPoint] : null;
  if (rally) drawRally(ctx, e, rally);
}

/** Training time of types without a `trainTime`, in seconds. */
const PLAIN_TRAIN_TIME = 10;

function drawTraining(ctx: Surface2D, e: Building, sx: number, sy: number, margins: ArtMargins): void {
  const x = sx - margins.barSide;
  const y = sy + e.h + margins.pipBelow;
  const width = e.w + 2 * margins.barSide;
  // Only the first unit in the queue makes progress. The caller has checked that the queue isn't
  // empty.
  const time = UDEF[e.trainQueue[0]]?.trainTime ?? PLAIN_TRAIN_TIME;
  box(ctx, 'rgba(0,0,0,0.6)', x, y, width, 4);
  ctx.fillStyle = YELLOW;
  // The share is capped at 1, so that the bar stays inside its background if the timer runs past
  // the training time. With a width of 60 and 5 of 10 seconds done, 30 px are filled.
  ctx.fillRect(x, y, width * Math.min(1, e.trainTimer / time), 4);
  if (e.trainQueue.length < 2) return;
  // The badge counts the units that wait behind the first: a queue of three shows +2.
  box(ctx, 'rgba(0,0,0,0.8)', x + width - 14, y, 13, 11);
  write(ctx, `+${e.trainQueue.length - 1}`, x + width - 8, y + 6, 'bold 8px monospace', YELLOW);
}

/** The progress isn't part of the Tech Center's art, because from afar all Tech Centers of a side share one picture. */
function drawResearch(ctx: Surface2D, e: Building, sx: number, sy: number, time: number): void {
  // Unlike the training bar, this one lies inside the building: 3 px high, with 2 px left below
  // it, so the two don't overlap.
  const y = sy + e.h - 5;
  box(ctx, 'rgba(0,0,0,0.45)', sx + 4, y, e.w - 8, 3);
  box(ctx, 'rgba(0,220,255,0.85)', sx + 4, y, (e.w - 8) * Math.min(1, e.researchTimer / time), 3);
}

/** On a guest's machine, the health of a building under construction may lag behind by this share of `maxHp`. */
const GROWTH_LAG = 0.02;

function isDamaged(e: Building): boolean {
  // A building under construction is measured against the hit points due at its present stage, or
  // its bar would show all the time it grows. With `maxHp` 1000 and 400 due, the limit is 380: 385
  // doesn't count as damaged, 379 does.
  return e.hp < (e.constructing ? constructionHp(e) - GROWTH_LAG * e.maxHp : e.maxHp);
}

function drawHealth(ctx: Surface2D, e: Building, sx: number, sy: number, margins: ArtMargins): void {
  const x = sx - margins.barSide;
  const y = sy - margins.barAbove;
  const width = e.w + 2 * margins.barSide;
  const share = e.hp / e.maxHp;
  box(ctx, 'rgba(0,0,0,0.7)', x, y, width, 5);
  // The share isn't clamped here, so the bar fits its background only while `hp` lies between 0
  // and `maxHp`.
  box(ctx, getHPColor(share), x, y, width * share, 5);
  ctx.strokeStyle = 'rgba(255,255,255,0.2)';
  ctx.lineWidth = 0.5;
  ctx.strokeRect(x, y, width, 5);
}

function drawGroupDigit(ctx: Surface2D, e: Building, sx: number, sy: number): void {
  // If the table still says 2 but the building is now only in group 5, the search that starts at 2
  // goes on and finds 5. A 0 from either look-up means no digit.
  const group = ctlGroupOf(e.id);
  // Checked in the group itself, too, so that the digit is right even if the table of groups is outdated.
  const shown = group && lowestGroupFrom(group, e.id);
  if (!shown) return;
  box(ctx, 'rgba(0,0,0,0.75)', sx + 1, sy + 1, 11, 11);
  write(ctx, String(shown), sx + 6, sy + 7, 'bold 9px monospace', YELLOW);
}

const SELECT_DASH = [4, 4];

function drawSelection(ctx: Surface2D, e: Building, sx: number, sy: number, margins: ArtMargins): void {
  ctx.strokeStyle = '#44aaff';
  ctx.lineWidth = 2;
  ctx.setLineDash(SELECT_DASH);
  // The offset wraps at 8, the length of one dash and one gap, so the wrap can't be seen. Rounding
  // down makes the dashes march in whole pixels: at tick 1.3, 10.4 becomes 10 and the offset is
  // -2.
  ctx.lineDashOffset = -(Math.floor(8 * clock.animTick) % 8);
  ctx.strokeRect(sx - margins.side, sy - margins.above, e.w + 2 * margins.side, e.h + margins.height);
  // There is no save and restore here, so without this line later strokes on the surface would be
  // dashed, too.
  ctx.setLineDash(SOLID);
}

const RALLY_DASH = [6, 5];

/** The way that new units take from the building, with numbered waypoints and a flag at its end. */
function drawRally(ctx: Surface2D, e: Building, rally: readonly Point[]): void {
  const { camX, camY } = view;
  ctx.save();
  ctx.globalAlpha = 0.9;
  ctx.strokeStyle = YELLOW;
  ctx.lineWidth = 1.5;
  ctx.setLineDash(RALLY_DASH);
  // 11 is one dash plus one gap, so the pattern runs on without a jump. Change it together with
  // `RALLY_DASH`.
  ctx.lineDashOffset = (-6 * clock.animTick) % 11;
  ctx.beginPath();
  ctx.moveTo(e.x - camX, e.y - camY);
  for (const point of rally) ctx.lineTo(point.x - camX, point.y - camY);
  ctx.stroke();
  // The dots and the flag are stroked next and need solid outlines.
  ctx.setLineDash(SOLID);
  // The last point is left out because it gets the flag. Three points give dots 1 and 2 and a
  // flag, a single point only the flag.
  for (let i = 0; i < rally.length - 1; i++) {
    const x = rally[i].x - camX;
    const y = rally[i].y - camY;
    drawDot(ctx, x, y, 3.5);
    write(ctx, String(i + 1), x, y, '7px monospace', 'rgba(0,0,0,0.85)');
  }
  const end = rally[rally.length - 1];
  drawFlag(ctx, end.x - camX, end.y - camY);
  ctx.restore();
}

/**
 * Leaves its own stroke colour and width behind, which is harmless only because `drawRally` has
 * stroked the route before and restores the state afterwards.
 */
function drawDot(ctx: Surface2D, x: number, y: number, r: number): void {
  ctx.beginPath();
  ctx.arc(x, y, r, 0, Math.PI * 2);
  ctx.fillStyle = YELLOW;
  ctx.fill();
  ctx.strokeStyle = 'rgba(0,0,0,0.6)';
  ctx.lineWidth = 1;
  ctx.stroke();
}

function drawFlag(ctx: Surface2D, x: number, y: number): void {
  drawDot(ctx, x, y, 5);
  seg(ctx, YELLOW, 1.5, x, y - 5, x, y - 18);
  ctx.fillStyle = YELLOW;
  ctx.beginPath();
  ctx.moveTo(x, y - 18);
  ctx.lineTo(x + 10, y - 14);
  ctx.lineTo(x, y - 10);
  ctx.closePath();
  ctx.fill();
}
