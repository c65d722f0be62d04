import { isInView, isMapView } from '../../../match/world/camera';
import { type Entity, isAircraft } from '../../../match/world/entity';
import { perMatch } from '../../../match/world/per-match';
import type { Point } from '../../../match/world/records/geometry';
import { clock, field, selection, view } from '../../../match/world/state';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import { grid } from '../pictures/pixel-grid';
import { spareTime } from '../pictures/spare-time';
import { drawRemain } from '../remains/painters';
import { takePictureAhead } from '../rigs/banks';
import { surface } from '../surface';
import { stockGroundBlocks } from '../terrain/ground-blocks';
import type { Surface2D } from '../types';
import { drawBuilding } from './buildings';
import { drawDockedAircraft } from './docked-aircraft';
import { drawUnit } from './units';

/*
 * A picture is taken of each thing that comes into view for the first time. When the camera jumps, that may be a whole
 * base at once. So things out of view are drawn beforehand on a hidden surface, whenever a frame leaves time for it.
 */

/** Seconds from the start of one pass through all entities to the next: by then some are new or look different. */
const ROUND = 8;

/** Another thing is drawn only while the frame has more than this many ms left: enough for most new pictures. */
const SPARE_MS = 2;

const round = perMatch(() => ({
  began: Number.NEGATIVE_INFINITY,
  next: 0,
  isOver: true,
  request: 0,
  busyFrames: 0,
  zoom: 1,
}));

/** After this many frames without spare time, one thing is drawn anyway. */
const BUSY_FRAMES = 4;

/** Draws things out of view as soon as the browser has time left in this frame. */
export function rehearseWhenIdle(): void {
  const { animTick } = clock;
  // The map view shows no art. Players mostly return from it to their last zoom, so things are drawn for that zoom.
  const zoom = isMapView() ? round.zoom : view.camZoom;
  const isDue = round.isOver && Math.abs(animTick - round.began) >= ROUND;
  if (isDue || zoom !== round.zoom) Object.assign(round, { began: animTick, next: 0, isOver: false, zoom });
  if (round.isOver) return;
  if (++round.busyFrames > BUSY_FRAMES) {
    round.busyFrames = 0;
    round.isOver = !rehearseNext();
  }
  cancelIdleCallback(round.request);
  round.request = requestIdleCallback(rehearse);
}

function rehearse(time: IdleDeadline): void {
  while (clock.gameRunning && !round.isOver && time.timeRemaining() > SPARE_MS) {
    round.busyFrames = 0;
    round.isOver = !(stockGroundBlocks() || rehearseNext() || takePictureAhead());
  }
}

/** Draws the next thing if it is out of view. Returns false when none is left. */
function rehearseNext(): boolean {
  const { entities, remains } = field;
  const at = round.next++;
  const entity = entities[at];
  const remain = remains[at - entities.length];
  if (entity) {
    if (!entity.dead && !selection.selectedIds.has(entity.id) && !isInView(entity.x, entity.y)) {
      drawUnseen(entity, () => drawEntity(entity));
    }
  } else if (remain?.kind === 'wreck') {
    drawUnseen(remain.e, () => drawRemain(surface.ctx, remain, 0, 0));
  }
  return at < entities.length + remains.length;
}

function drawEntity(entity: Entity): void {
  if (entity.isBuilding) drawBuilding(entity);
  else if (entity.state === 'docked' && isAircraft(entity)) drawDockedAircraft(entity);
  else drawUnit(entity);
}

let unseen: Surface2D | null = null;
whenPicturesAreLost(() => void (unseen = null));

/** Runs `draw` on a hidden surface, with the camera moved to the given point. */
function drawUnseen({ x, y }: Readonly<Point>, draw: () => void): void {
  const screen = surface.ctx;
  const { camX, camY, camZoom, renderDpr } = view;
  unseen ??= makePicture(1, 1).ctx;
  unseen.reset();
  surface.ctx = unseen;
  Object.assign(view, { camX: x, camY: y, camZoom: round.zoom });
  grid.scale = round.zoom * Math.max(1, renderDpr);
  unseen.scale(grid.scale, grid.scale);
  spareTime.isNow = true;
  try {
    draw();
  } finally {
    spareTime.isNow = false;
    grid.scale = 0;
    Object.assign(view, { camX, camY, camZoom });
    surface.ctx = screen;
  }
}
