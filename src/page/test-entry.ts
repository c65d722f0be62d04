import { mapReuseArm } from '../match/map/reuse';
import { rollCall } from '../match/roll-call';
import { type SkirmishOptions, setUpSkirmish } from '../match/start';
import { perfTimings, stepHeadlessMatch } from '../match/step';
import { bldgMemory } from '../match/vision/remembered-buildings';
import { type Entity, makeBuilding, makeUnit } from '../match/world/entity';
import { give } from '../match/world/fields';
import * as state from '../match/world/state';
import { machine } from '../multiplayer/hooks';
import * as connection from '../multiplayer/net';
import { onMpMessage } from '../multiplayer/session/dispatch';
import { watchdog } from './diagnostics/timing';
import { flushBuildBars } from './drawing/buildings/build-bars';
import { BUILDING_PAINTERS } from './drawing/buildings/dispatch';
import { drawBuilding } from './drawing/field/buildings';
import { drawUnit } from './drawing/field/units';
import { surface } from './drawing/surface';
import type { Surface2D } from './drawing/types';
import { UNIT_PAINTERS } from './drawing/units/dispatch';
import { hand } from './input/armed';
import { command } from './input/command';
import { pings } from './input/minimap';
import { boot } from './loop/boot';
import { draw } from './loop/frame-loop';
import { openKeybindPanel } from './menus/hotkeys';
import { startSingleplayer } from './menus/main-menu';
import { promptSaveMap } from './menus/map-prompts';
import { music, musicStartMatch } from './sound/music';
import { showNotification } from './ui/toasts';

/*
 * The page for tests, pictures and benchmarks: the same game, with its state available as `drovane`. The built game
 * doesn't contain this file.
 */

const access = {
  ...state,
  ...connection,
  machine,
  bldgMemory,
  hand,
  pings,
  command,
  onMpMessage,
  startSkirmish,
  advance,
  draw,
  openKeybindPanel,
  promptSaveMap,
  showNotification,
  music,
  musicStartMatch,
  makeUnit,
  makeBuilding,
  give,
  rollCall,
  timings: perfTimings,
  drawAlone,
  until,
  watchdog,
  buildingPainters: BUILDING_PAINTERS,
  unitPainters: UNIT_PAINTERS,
};

declare global {
  var drovane: typeof access;
}

globalThis.drovane = access;
// Never reports a frozen page: while other programs use the machine, a page may stand still for seconds.
watchdog.frozenAfterMs = Number.POSITIVE_INFINITY;
boot();

/**
 * Starts a match on the page, as the set-up screen would. The promise resolves when the match runs, before its first
 * frame. A caller that advances the match at once gets the same match every time.
 */
async function startSkirmish(options: SkirmishOptions = {}): Promise<void> {
  state.clock.gameRunning = false;
  setUpSkirmish({ seats: [{ type: 'human', name: 'Player' }, 'normal'], ...options });
  // The same map needn't be painted again, as when a player restarts a match.
  mapReuseArm();
  await startSingleplayer(options.seed ?? 1);
}

/** Plays this many seconds of the match at once, without drawing them; false when it is over. */
function advance(seconds: number): boolean {
  const steps = Math.round(seconds * 60);
  let goesOn = !state.clock.gameOver;
  for (let i = 0; i < steps && goesOn; i++) goesOn = stepHeadlessMatch();
  // So that the next frame doesn't try to make up for the time that these steps took.
  state.clock.lastTime = 0;
  return goesOn;
}

/** After this many frames, `until` gives up. The page needs far fewer for anything that it does by itself. */
const MOST_FRAMES = 1000;

/** Waits, frame by frame, until `isSo` returns true; throws after `MOST_FRAMES`. */
async function until(isSo: () => unknown): Promise<void> {
  for (let frames = 0; !isSo(); frames++) {
    if (frames === MOST_FRAMES) throw new Error(`Not even after ${MOST_FRAMES} frames: ${isSo}`);
    await new Promise(requestAnimationFrame);
  }
}

/** Draws one entity as the frame does, marks and bars included, with its middle at the surface's origin. */
function drawAlone(ctx: Surface2D, entity: Entity, zoom = 1): void {
  const { view } = state;
  const { camX, camY, camZoom } = view;
  const screen = surface.ctx;
  Object.assign(view, { camX: entity.x, camY: entity.y, camZoom: zoom });
  surface.ctx = ctx;
  try {
    if (entity.isBuilding) drawBuilding(entity);
    else drawUnit(entity);
    flushBuildBars();
  } finally {
    surface.ctx = screen;
    Object.assign(view, { camX, camY, camZoom });
  }
}
