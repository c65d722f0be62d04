import { initGame_placeBases } from '../../match/economy/start-bases';
import { mapReuseKeepTerrain } from '../../match/map/reuse';
import { learnOpenGround } from '../../match/movement/path/open-ground';
import { beginWorld, clearGrids, clearMatch, layGround } from '../../match/start';
import { updateFog } from '../../match/vision/fog';
import { SLOT_BASES, TILE } from '../../match/world/match-setup';
import type { Point } from '../../match/world/records/geometry';
import { getLocalSlot, getSpawnBase } from '../../match/world/seats';
import { clock, debug, fog, ground, match, modes, sides, view } from '../../match/world/state';
import { inlandBase, rebuildOilCache } from '../../match/world/tiles';
import { resetConnection } from '../../multiplayer/session/match-reset';
import { dbgSyncGodBtn, toggleDebug } from '../diagnostics/console';
import { aiLogRollForNewMatch } from '../diagnostics/opponent-log';
import { resetFrameTiming } from '../diagnostics/timing';
import { lodClearImpostors } from '../drawing/impostors/cache';
import { surface } from '../drawing/surface';
import { prerenderTerrain } from '../drawing/terrain/bake';
import { initFogCanvas, updateFogCanvas } from '../drawing/terrain/fog';
import { resetPanels } from '../hud/match-reset';
import { clearNotifications } from '../hud/toasts';
import { minimapPings, playfieldCX, togglePingMode } from '../input/minimap';
import { updateLoading } from '../menus/loading';
import { sbAfterInit } from '../sandbox/mode';
import { initAudio } from '../sound/start';
import { playWelcomeMessage, stopCivMumble } from '../sound/voices';
import { clampCamera } from './camera';
import { freshSeed } from './connect';
import { abandonFirstView, prepareFirstView } from './first-view';
import { loop } from './frame-loop';
import { setGameSpeed } from './game-speed';

/** Between two stages the loading bar is drawn. */
const STAGE_GAP_MS = 20;
const LAST_GAP_MS = 150;

interface Stage {
  /** The next stage begins once this has called `done`: at its end, or after slices with drawn frames between them. */
  work(done: () => void): void;
  /** What the loading bar says at the stage's end: what comes next. */
  percent: number;
  next: string;
}

const STAGES: readonly Stage[] = [
  { work: atOnce(quietLastMatch), percent: 5, next: 'Generating terrain...' },
  { work: atOnce(makeGround), percent: 30, next: 'Rendering terrain...' },
  { work: bakeGround, percent: 50, next: 'Initializing fog of war...' },
  { work: atOnce(drawCurtain), percent: 60, next: 'Resetting entities...' },
  { work: atOnce(clearTable), percent: 70, next: 'Building bases...' },
  { work: atOnce(initGame_placeBases), percent: 90, next: 'Preparing battlefield...' },
  { work: takePlace, percent: 100, next: 'Ready!' },
];

function atOnce(work: () => void): Stage['work'] {
  return (done) => {
    work();
    done();
  };
}

/**
 * Makes a match from the records as they are set, in stages with a drawn frame between them, and calls `onDone` once
 * it can run. The caller has stopped the last match and shows the loading screen. A stage that throws ends the start:
 * the window's error handler reports it, and `onDone` is never called. The same `chanceSeed` gives the same chance.
 */
export function initGame(onDone?: () => void, chanceSeed = freshSeed()): void {
  abandonStart();
  beginWorld(chanceSeed);
  runStage(0, onDone);
}

/** What waits for its turn in the present start: a stage, or the match itself. */
let nextStep: ReturnType<typeof setTimeout> | undefined;
/** Tells a stage that works in slices whether its start still counts. */
let starts = 0;

/**
 * Ends a start that is under way. The crash report can lead out of it, and its other stages would build their bases
 * into the next match.
 */
export function abandonStart(): void {
  starts++;
  clearTimeout(nextStep);
  abandonFirstView();
}

function runStage(index: number, onDone: (() => void) | undefined): void {
  const start = starts;
  STAGES[index]!.work(() => {
    if (start === starts) endStage(index, onDone);
  });
}

function endStage(index: number, onDone: (() => void) | undefined): void {
  const { percent, next } = STAGES[index]!;
  updateLoading(percent, next);
  if (index + 1 < STAGES.length) {
    nextStep = setTimeout(runStage, STAGE_GAP_MS, index + 1, onDone);
    return;
  }
  // Every way into a match passes here, so each match is welcomed once.
  playWelcomeMessage();
  if (onDone) nextStep = setTimeout(onDone, LAST_GAP_MS);
}

function quietLastMatch(): void {
  loop.crashLoopStopped = false;
  initAudio();
  lodClearImpostors(true);
  stopCivMumble();
  clearNotifications();
  learnOpenGround();
}

/** The ground and its baked picture are those of the last match. */
let isGroundKept = false;

function makeGround(): void {
  if (!match.isMultiplayer) wakeSpeedButtons();
  isGroundKept = layGround();
}

/** A multiplayer match greys them out. */
function wakeSpeedButtons(): void {
  for (const button of document.querySelectorAll<HTMLElement>('.spd-btn')) {
    button.style.opacity = '';
    button.style.pointerEvents = '';
  }
}

/** From where to where the loading bar goes while the ground is painted. */
const BAKE_FROM = 30;
const BAKE_TO = 50;

function bakeGround(done: () => void): void {
  if (isGroundKept) {
    rebuildOilCache();
    done();
    return;
  }
  const showProgress = (share: number) =>
    updateLoading(BAKE_FROM + share * (BAKE_TO - BAKE_FROM), 'Rendering terrain...');
  prerenderTerrain(showProgress).then(() => {
    mapReuseKeepTerrain();
    rebuildOilCache();
    done();
  });
}

function drawCurtain(): void {
  initFogCanvas();
  clearGrids();
}

function clearTable(): void {
  if (modes.pingMode) togglePingMode();
  minimapPings.length = 0;
  if (debug.debugOpen) toggleDebug();
  clearMatch();
  resetConnection();
  resetPanels();
  resetFrameTiming();
  document.getElementById('pause-overlay')?.removeAttribute('class');
  surface.canvas.style.cursor = 'default';
  setGameSpeed(1, true);
  dbgSyncGodBtn();
  aiLogRollForNewMatch();
}

/** The local player's first look at the battlefield. */
function takePlace(done: () => void): void {
  updateFog();
  fog.fogFullRepaint = true;
  updateFogCanvas();
  fog.fogDirty = false;
  fog.mmFogDirty = true;
  clock.uiDirty = true;
  lookAt(localBase());
  if (match.sandboxMode) sbAfterInit();
  prepareFirstView(done);
}

/** Puts a tile into the middle of what the panels leave of the playfield. The zoom stays as it was. */
function lookAt(tile: Point): void {
  view.camX = tile.x * TILE - playfieldCX() / view.camZoom;
  view.camY = tile.y * TILE - view.viewH / (2 * view.camZoom);
  clampCamera();
}

function localBase(): Point {
  const slot = getLocalSlot();
  const { localSide } = match;
  const island = localSide === 'neutral' ? undefined : ground.islandSlotPos[localSide];
  if (match.islandMaps && island) return island;
  const start = getSpawnBase(slot ? sides.gameSlots.indexOf(slot) : 0);
  return start ?? inlandBase(SLOT_BASES[slot?.colorIdx ?? 0]!, match.moreOcean);
}
