import { carrierTrimSelection } from '../../match/air/wing-places';
import { smoke } from '../../match/economy/building-tick';
import { recullVisibleUnits } from '../../match/frame-lists';
import { processPathQueue } from '../../match/movement/path/queue';
import { finishFrame, perfTimings, prepareFrame, setStep, simulateFrame, surveyFrame } from '../../match/step';
import { perMatch } from '../../match/world/per-match';
import { clock, debug, frame, match, options, selection, view } from '../../match/world/state';
import { mpGameClockSlew } from '../../multiplayer/guest/clocks';
import { mpInterpolate } from '../../multiplayer/guest/interpolation';
import { mpAdvanceProjectiles } from '../../multiplayer/guest/projectile-flight';
import { mpGuestVisualTick } from '../../multiplayer/guest/visual-tick';
import { mpHostSnapshotTick } from '../../multiplayer/host/pacing';
import { mpSendScoreboard } from '../../multiplayer/host/standings';
import { coPresenceTick, coPresLive } from '../../multiplayer/session/co-presence';
import { updateDebugStats } from '../diagnostics/console';
import { flushCrashLogToStorage, logCrash } from '../diagnostics/crash-log';
import { checkPerfWarning, giveSignOfLife, recordFrameTiming } from '../diagnostics/timing';
import { render } from '../drawing/frame';
import { renderMinimap } from '../drawing/minimap/minimap';
import { surface } from '../drawing/surface';
import { airRosterRefresh } from '../hud/air-roster';
import { isActionAreaHeld } from '../hud/build-menu';
import { updateActions } from '../hud/order-panel';
import { updateTrainQueueProgress } from '../hud/production-panel';
import { updateSelectionInfo } from '../hud/selection-panel';
import { updateHUD } from '../hud/top-bar';
import { dropArmedOfTheDead, followMouse } from '../input/arming';
import { updateCamera } from '../input/camera';
import { pruneControlGroups } from '../input/control-groups';
import { showCursor } from '../input/cursor';
import { updatePings } from '../input/minimap';
import { showSandboxPanel } from '../sandbox/panel';
import { getSidebarW } from '../ui/scale';

/** The longest step in seconds: after a stall, a longer one would be unstable. */
const LONGEST_STEP = 0.05;

/** A paused match is drawn only once in this many passes. */
const PAUSED_DRAW_EVERY = 4;

/** Both in seconds of game time. */
const ORDERS_REFRESH_EVERY = 1;
const CRASH_LOG_EVERY = 5;

/** The state of the loop, besides the match's own clock. */
export const loop = perMatch(() => ({
  /** An exception stopped the match; `resumeAfterCrash` goes on from there. */
  crashLoopStopped: false,
  /** The current pass was started by a hidden window's timer: it draws nothing and requests no frame. */
  hiddenTickRunning: false,
}));

let crashLogClock = 0;

/**
 * One pass of the game: steps the match by the time since the last pass, and draws it. `timestamp` is in ms. Each pass
 * requests the next one, so the start of a match requests only the first.
 */
export function gameLoop(timestamp: number): void {
  if (!clock.gameRunning || loop.crashLoopStopped) return;
  giveSignOfLife();
  const began = performance.now();
  try {
    const realDt = takeStep(timestamp);
    if (!clock.gameOver) stepMatch(clock.simDt, realDt);
    const isDrawn = countPass();
    coPresenceTick(realDt);
    if (isDrawn) draw();
    perfTimings.total = performance.now() - began;
    if (!clock.gamePaused) keepRecords(clock.simDt);
    countFrames(timestamp);
    // On a pass that isn't drawn, the last figure is still there, and the new one would be written over it.
    if (isDrawn && options.showFps) drawFps(clock.fpsDisplay);
  } catch (error) {
    stopLoop(error);
    return;
  }
  // In a hidden window, a timer starts each pass, and the frame requested before the window was hidden is still
  // pending.
  if (clock.gameRunning && !loop.hiddenTickRunning) requestPass();
}

let nextFrame = 0;

/**
 * Requests the next pass and cancels a pending request. A hidden window keeps its request until it is shown again: with
 * a second one, every frame would run two passes from then on.
 */
export function requestPass(): void {
  cancelAnimationFrame(nextFrame);
  nextFrame = requestAnimationFrame(gameLoop);
}

/** Stops the loop until the player has seen the crash report. What this pass has done so far isn't undone. */
function stopLoop(error: unknown): void {
  loop.crashLoopStopped = true;
  if (error instanceof Error) logCrash('error', error.message, error.stack);
  else logCrash('error', String(error));
}

/**
 * Goes on with a match that an exception stopped. Does nothing while the loop runs, so there is never a second loop.
 */
export function resumeAfterCrash(): void {
  if (!loop.crashLoopStopped || !clock.gameRunning) return;
  loop.crashLoopStopped = false;
  requestPass();
}

/** Sets the clocks for this pass, and returns the length of its step in real seconds. */
function takeStep(timestamp: number): number {
  if (clock.lastTime === 0) clock.lastTime = timestamp;
  // After a hidden window's timer has stepped the match, the next frame's `timestamp` can be earlier than `lastTime`.
  const now = Math.max(timestamp, clock.lastTime);
  const realDt = Math.min(LONGEST_STEP, (now - clock.lastTime) / 1000);
  setStep(realDt);
  clock.lastTime = now;
  clock.animTick = now / 1000;
  return realDt;
}

// ---------------------------------------------------------------- the match

function stepMatch(dt: number, realDt: number): void {
  updateCamera(realDt);
  followMouse();
  if (!clock.gamePaused) simulate(dt, realDt);
  // The step may have ended the match, which pauses it.
  if (clock.gamePaused) recullVisibleUnits();
  else conclude(dt);
}

function simulate(dt: number, realDt: number): void {
  const isGuest = match.isMultiplayer && !match.isHost;
  if (isGuest) clock.gameTime += mpGameClockSlew(dt);
  prepareFrame(dt, realDt);
  if (isGuest) followHost(dt);
  else simulateFrame(dt);
  surveyFrame(dt);
}

function conclude(dt: number): void {
  updatePings(dt);
  if (match.isMultiplayer && match.isHost) {
    mpHostSnapshotTick(dt);
    mpSendScoreboard();
  }
  finishFrame(dt);
}

/** A guest shows what its host decides. */
function followHost(dt: number): void {
  mpInterpolate();
  mpAdvanceProjectiles();
  // The guest needs these paths only to draw the routes of its own orders: the host moves the units.
  processPathQueue();
  mpGuestVisualTick(dt);
  for (const building of frame.frameBuildings) if (!building.dead) smoke(building, dt);
}

// ---------------------------------------------------------------- the screen

/** Whether this pass is drawn: never in a hidden window, and rarely in a pause. */
function countPass(): boolean {
  if (!clock.gamePaused) clock.pauseRenderCounter = 0;
  if (loop.hiddenTickRunning) return false;
  return !clock.gamePaused || ++clock.pauseRenderCounter % PAUSED_DRAW_EVERY === 0;
}

/** Draws the battlefield and refreshes the panels around it. */
export function draw(): void {
  const began = performance.now();
  render();
  const rendered = performance.now();
  perfTimings.render = rendered - began;

  if (minimapDue()) renderMinimap();
  updateHUD();
  // Must come before the panel reads the selection: a carrier and its parked aircraft can't be selected together.
  if (carrierTrimSelection(selection.selectedIds) > 0) clock.uiDirty = true;
  updateSelectionInfo();
  updateTrainQueueProgress();
  airRosterRefresh();
  dropArmedOfTheDead();
  showCursor();
  refreshOrders();
  showSandboxPanel();
  if (debug.debugOpen) updateDebugStats();
  perfTimings.hud = performance.now() - rendered;
  perfTimings.minimap = perfTimings.hud;
}

/** Refreshes the order panel at once when something has changed, else about once a second; never while paused. */
function refreshOrders(): void {
  // While time stands still in a sandbox, real time counts: what the buttons show can change then, too.
  clock.uiThrottle -= clock.simDt || clock.frameTick60 / 60;
  if (clock.gamePaused) return;
  // While the player clicks on the panel, it isn't rebuilt. What the click has changed is shown right after.
  if (clock.uiDirty && !isActionAreaHeld()) {
    updateActions();
    clock.uiDirty = false;
  } else if (clock.uiThrottle <= 0) {
    updateActions();
    pruneControlGroups();
  } else {
    return;
  }
  clock.uiThrottle = ORDERS_REFRESH_EVERY;
}

/** The view and the size for which the minimap was last drawn. Changing a canvas's size clears it. */
const minimapShows = { camX: 0, camY: 0, camZoom: 0, viewW: 0, viewH: 0, width: 0, height: 0 };
const MINIMAP_VIEW = ['camX', 'camY', 'camZoom', 'viewW', 'viewH'] as const;
const MINIMAP_SIZE = ['width', 'height'] as const;

/**
 * Whether this pass redraws the minimap: always in a running match, in a paused one only if what it shows may have
 * changed.
 */
function minimapDue(): boolean {
  let isDue = !clock.gamePaused || coPresLive() !== null;
  for (const key of MINIMAP_VIEW) isDue = notesChange(key, view[key]) || isDue;
  for (const key of MINIMAP_SIZE) isDue = notesChange(key, surface.minimapCanvas?.[key] ?? 0) || isDue;
  return isDue;
}

function notesChange(key: keyof typeof minimapShows, value: number): boolean {
  if (minimapShows[key] === value) return false;
  minimapShows[key] = value;
  return true;
}

// ---------------------------------------------------------------- records

function keepRecords(dt: number): void {
  recordFrameTiming();
  checkPerfWarning(dt);
  crashLogClock += dt;
  if (crashLogClock < CRASH_LOG_EVERY) return;
  crashLogClock = 0;
  flushCrashLogToStorage();
}

/** Counts frames even without the FPS display, since crash reports contain the figure. */
function countFrames(timestamp: number): void {
  clock.fpsFrames++;
  if (timestamp - clock.fpsLast >= 1000) {
    clock.fpsDisplay = clock.fpsFrames;
    clock.fpsFrames = 0;
    clock.fpsLast = timestamp;
  }
}

function drawFps(fps: number): void {
  const { ctx } = surface;
  ctx.save();
  ctx.globalAlpha = 0.85;
  ctx.font = 'bold 13px monospace';
  ctx.textAlign = 'left';
  ctx.fillStyle = fps >= 50 ? '#44ff66' : fps >= 30 ? '#ffcc22' : '#ff4444';
  ctx.fillText(`FPS: ${fps}`, getSidebarW() + 8, 24);
  ctx.restore();
}
