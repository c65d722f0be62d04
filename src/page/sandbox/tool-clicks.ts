import { sbSay } from '../../match/sandbox/mode';
import { sbGrabBegin, sbGrabCancel, sbGrabEnd, sbGrabMove } from '../../match/sandbox/tools/carrying';
import type { SpawnType } from '../../match/sandbox/tools/catalogue';
import { sbDeleteAt, sbDeleteBox } from '../../match/sandbox/tools/removal';
import { sbPaintStep, sbSpawn } from '../../match/sandbox/tools/spawning';
import { sbStrike } from '../../match/sandbox/tools/strikes';
import { sbHealAt, sbKillAt } from '../../match/sandbox/tools/touch';
import { getLivingUnit } from '../../match/world/entity';
import type { Point } from '../../match/world/records/geometry';
import { pointer } from '../../match/world/state';
import { SANDBOX_REFUSED } from '../../match/world/tones';
import type { Armed, Dragged } from '../input/armed';
import { owner, toolbox } from './toolbox';

/* What the mouse does with each of the sandbox's tools. */

// ---------------------------------------------------------------- placing

/** Places units or buildings of the armed type at this point. A drag from here places more of them. */
export function stamp(armed: Armed<'spawn'>, at: Readonly<Point>): void {
  armed.drag = { ...at };
  if (place(armed.entityType, at) === 0) sbSay('Cannot place that there', SANDBOX_REFUSED);
}

/**
 * Places more of the type at even distances along the drag, however fast the mouse moves. Points without enough space
 * are skipped.
 */
export function paint({ entityType, drag }: Dragged<'spawn'>): void {
  const step = sbPaintStep(entityType);
  const { x, y } = pointer.mouseWorld;
  for (let way = Math.hypot(x - drag.x, y - drag.y); way >= step; way -= step) {
    drag.x += ((x - drag.x) * step) / way;
    drag.y += ((y - drag.y) * step) / way;
    place(entityType, drag);
  }
}

function place(type: SpawnType, { x, y }: Readonly<Point>): number {
  return sbSpawn(type, owner.side, x, y, toolbox.count, toolbox);
}

// ---------------------------------------------------------------- striking, healing, killing

export function strikeHere({ strike }: Armed<'strike'>, { x, y }: Readonly<Point>): void {
  sbStrike(strike, x, y, toolbox.damage, owner.side);
}

export function healHere(_: Armed<'heal'>, { x, y }: Readonly<Point>): void {
  sbHealAt(x, y);
}

export function killHere(_: Armed<'kill'>, { x, y }: Readonly<Point>): void {
  sbKillAt(x, y);
}

// ---------------------------------------------------------------- carrying

export function pickUp(armed: Armed<'grab'>, { x, y }: Readonly<Point>): void {
  armed.drag = sbGrabBegin(x, y) ?? undefined;
}

export function carry({ drag }: Dragged<'grab'>): void {
  const { x, y } = pointer.mouseWorld;
  sbGrabMove(drag, x, y);
}

export function putDown({ drag }: Dragged<'grab'>): void {
  const { x, y } = pointer.mouseWorld;
  // The unit may have died while it was carried.
  if (getLivingUnit(drag.unitId) && !sbGrabEnd(drag, x, y)) sbSay('It cannot stand there', SANDBOX_REFUSED);
}

export function putBack({ drag }: Dragged<'grab'>): void {
  sbGrabCancel(drag);
}

// ---------------------------------------------------------------- deleting

/** A box smaller than this, in world pixels, is a click. */
const CLICK_SLACK = 6;

export function beginBox(armed: Armed<'delete'>, at: Readonly<Point>): void {
  armed.drag = { ...at };
}

export function deleteInBox({ drag }: Dragged<'delete'>): void {
  const { x, y } = pointer.mouseWorld;
  const isBox = Math.max(Math.abs(x - drag.x), Math.abs(y - drag.y)) >= CLICK_SLACK;
  if (isBox) sbDeleteBox(drag.x, drag.y, x, y);
  // Releasing the button outside the map cancels the click.
  else if (pointer.mouseOnCanvas) sbDeleteAt(drag.x, drag.y);
}
