import { mapReuseKeepTerrain } from '../../match/map/reuse';
import { openSandbox } from '../../match/sandbox/opening';
import { beginWorld, layGround } from '../../match/start';
import { initGame_placeBases } from '../../match/start-bases';
import { updateFog } from '../../match/vision/fog';
import { setFog } from '../../match/vision/whole-map';
import { SLOT_BASES, TILE } from '../../match/world/match-setup';
import type { Point } from '../../match/world/records/geometry';
import { getHumanSlots, getLocalSlot } from '../../match/world/seats';
import { getSpawnBase, inlandBase } from '../../match/world/start-positions';
import { clock, debug, fog, ground, match } from '../../match/world/state';
import { resetConnection } from '../../multiplayer/session/match-reset';
import { toggleDebug } from '../diagnostics/console';
import { aiLogRollForNewMatch } from '../diagnostics/opponent-log';
import { watchdog } from '../diagnostics/timing';
import { lodClearImpostors } from '../drawing/impostors/cache';
import { prerenderTerrain } from '../drawing/terrain/bake';
import { initFogCanvas, updateFogCanvas } from '../drawing/terrain/fog';
import { resetPanels } from '../hud/match-reset';
import { centreCameraOn, clampCamera } from '../input/camera';
import { pings, togglePingMode } from '../input/minimap';
import { hideLoadingScreen, showLoadingScreen, updateLoading } from '../menus/loading';
import { initAudio } from '../sound/start';
import { playWelcomeMessage, stopCivMumble } from '../sound/voices';
import { setGameSpeed } from '../ui/game-speed';
import { clearNotifications } from '../ui/toasts';
import { freshSeed } from './connect';
import { abandonFirstView, prepareFirstView } from './first-view';
import { requestPass } from './frame-loop';

/** The loading screen gets this long to be drawn, before the map generator blocks the thread. */
const FIRST_PAINT_MS = 50;
/** The pause between two stages, in which the loading bar is drawn. */
const STAGE_GAP_MS = 20;
const LAST_GAP_MS = 150;

interface Stage {
  /** Does the stage's work and then calls `done`: at once, or after several slices with drawn frames between them. */
  work(done: () => void): void;
  /** What the loading bar shows at the stage's end; `next` names the stage that follows. */
  percent: number;
  next: string;
}

const STAGES: readonly Stage[] = [
  { work: atOnce(quietLastMatch), percent: 5, next: 'Generating terrain...' },
  { work: atOnce(makeGround), percent: 30, next: 'Rendering terrain...' },
  { work: bakeGround, percent: 50, next: 'Initializing fog of war...' },
  { work: atOnce(initFogCanvas), percent: 60, next: 'Resetting entities...' },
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
 * Loads a match with the present settings, behind the loading screen. The work is done in stages, and a frame is drawn
 * after each. The promise resolves when the match can be entered; if the start is abandoned, it never does. The caller
 * must have stopped the last match. If a stage throws, the start ends, and the window's error handler reports the
 * error. The same `chanceSeed` gives the same random numbers.
 */
export function loadMatch(chanceSeed = freshSeed()): Promise<void> {
  abandonStart();
  isLoading = true;
  showLoadingScreen();
  return new Promise((resolve) => {
    nextStep = setTimeout(beginStart, FIRST_PAINT_MS, chanceSeed, resolve);
  });
}

function beginStart(chanceSeed: number, onDone: () => void): void {
  // Must come before `beginWorld`, which resets `isArmed` and `debugOpen` without changing the page.
  if (pings.isArmed) togglePingMode();
  if (debug.debugOpen) toggleDebug();
  beginWorld(chanceSeed);
  runStage(0, onDone);
}

let isLoading = false;

/** Whether a match is being loaded. After an exception in a stage, this stays true until the start is abandoned. */
export function isMatchLoading(): boolean {
  return isLoading;
}

/** The timer of the present start's next step: a stage, or entering the match. */
let nextStep: ReturnType<typeof setTimeout> | undefined;
/** Grows when a start is abandoned, so that a stage that is still at work doesn't begin the next one. */
let starts = 0;

/**
 * Ends a start that is under way, for example when the player leaves it through the crash report. Otherwise, its
 * remaining stages would put their bases into the next match.
 */
export function abandonStart(): void {
  starts++;
  isLoading = false;
  clearTimeout(nextStep);
  abandonFirstView();
}

function runStage(index: number, onDone: () => void): void {
  const start = starts;
  STAGES[index].work(() => {
    if (start === starts) endStage(index, onDone);
  });
}

function endStage(index: number, onDone: () => void): void {
  const { percent, next } = STAGES[index];
  updateLoading(percent, next);
  if (index + 1 < STAGES.length) {
    nextStep = setTimeout(runStage, STAGE_GAP_MS, index + 1, onDone);
    return;
  }
  isLoading = false;
  // Every start of a match passes here once, so the welcome is played once.
  playWelcomeMessage();
  nextStep = setTimeout(onDone, LAST_GAP_MS);
}

function quietLastMatch(): void {
  initAudio();
  lodClearImpostors(true);
  stopCivMumble();
  clearNotifications();
}

/** Whether the ground and its baked picture are still those of the last match. */
let isGroundKept = false;

function makeGround(): void {
  offerSpeeds(!match.isMultiplayer);
  isGroundKept = layGround();
}

/** A multiplayer match runs at one speed for everybody. */
function offerSpeeds(areOffered: boolean): void {
  for (const button of document.querySelectorAll<HTMLButtonElement>('.spd-btn')) {
    button.style.opacity = areOffered ? '' : '0.3';
    button.style.pointerEvents = areOffered ? '' : 'none';
  }
}

/** The loading bar's percentages before and after the ground is painted. */
const BAKE_FROM = 30;
const BAKE_TO = 50;

function bakeGround(done: () => void): void {
  if (isGroundKept) {
    done();
    return;
  }
  const showProgress = (share: number) =>
    updateLoading(BAKE_FROM + share * (BAKE_TO - BAKE_FROM), 'Rendering terrain...');
  prerenderTerrain(showProgress).then(() => {
    mapReuseKeepTerrain();
    done();
  });
}

function clearTable(): void {
  resetConnection();
  resetPanels();
  document.getElementById('pause-overlay')?.removeAttribute('class');
  setGameSpeed(1, true);
  aiLogRollForNewMatch();
}

/** Prepares the local player's first view of the battlefield. */
function takePlace(done: () => void): void {
  updateFog();
  updateFogCanvas();
  fog.fogDirty = false;
  const { x, y } = match.sandboxMode ? middleOfMap() : localBase();
  // Nothing past the map's edge is shown, so a base near the edge isn't in the middle.
  centreCameraOn(x * TILE, y * TILE, 0);
  if (match.sandboxMode) openSandbox();
  clampCamera();
  prepareFirstView(done);
}

function middleOfMap(): Point {
  return { x: ground.MAP_W / 2, y: ground.MAP_H / 2 };
}

function localBase(): Point {
  const slot = getLocalSlot();
  const { localSide } = match;
  const island = localSide === 'neutral' ? undefined : ground.islandSlotPos[localSide];
  if (match.islandMaps && island) return island;
  const start = getSpawnBase(slot ? match.gameSlots.indexOf(slot) : 0);
  return start ?? inlandBase(SLOT_BASES[slot?.colorIdx ?? 0], match.moreOcean);
}

// ---------------------------------------------------------------- into the match

/** Hides the loading screen and lets the match run. */
export function enterMatch(): void {
  watchdog.crashWatchdogTime = performance.now();
  aiOnlyFogOff();
  hideLoadingScreen();
  clock.gameRunning = true;
  clock.lastTime = 0;
  requestPass();
}

/** Shows the whole map if only computers play. For a player, every match begins with fog. */
function aiOnlyFogOff(): void {
  if (match.sandboxMode || getHumanSlots().length > 0) return;
  setFog(false);
}
