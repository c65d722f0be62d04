import { updateCombat } from './combat/step';
import { updateBuildings } from './economy/building-tick';
import { updateEntityComp } from './economy/census';
import { updatePower } from './economy/power';
import { ageEffects } from './effects/ageing';
import { updateScreenEffects, updateScreenShake } from './effects/screen-response';
import { detectSubmarines, purgeSelection, refillFrameLists, sweepDeadEntities } from './frame-lists';
import { processPathQueue } from './movement/path/queue';
import { updateUnits } from './movement/unit-tick';
import { updateAIForSlot } from './opponents/life-cycle';
import { sbUnitAITick } from './sandbox/units-ai';
import { updateBombs } from './strikes/bombs';
import { updateRadiationClouds } from './strikes/fallout';
import { updateMissiles } from './strikes/missile-flight';
import { updateShells } from './strikes/shells';
import { updateFog } from './vision/fog';
import { updateBuildingMemory } from './vision/remembered-buildings';
import { stealthDetectPass } from './vision/stealth';
import { buildCombatGrid, buildSpatialGrid } from './world/grids';
import { hooks } from './world/hooks';
import { FOG_HIDDEN, FOG_VISIBLE } from './world/match-setup';
import { isAISlot } from './world/seats';
import { clock, fog, frame, match } from './world/state';
import { runDueTimers } from './world/timers';

/*
 * One step of a match has four parts: `prepareFrame`, `simulateFrame` (a guest runs steps of its own instead),
 * `surveyFrame` and `finishFrame`. Later parts read what earlier ones have prepared (lists, grids, each entity's
 * alliance), so their order is fixed.
 */

/** Seconds per step of a match without a page. */
const HEADLESS_STEP = 1 / 60;

/** Frames that are only a little shorter than 1/60 s still count as whole ones, since displays jitter. */
const WHOLE_FRAME = 0.9 / 60;

/** How often entities are counted and the fog is updated, in 60 Hz frames. */
const COMPOSITION_EVERY = 60;
const FOG_EVERY = 4;
/** Tolerance for the rounding errors of added fractions of a frame. */
const NEARLY = 1e-6;

/**
 * Milliseconds that each step took when it last ran; without `hooks.now` they stay 0. Keep the order of the steps:
 * those with equal times are listed in this order.
 */
export const perfTimings = {
  pathQueue: 0,
  buildings: 0,
  power: 0,
  units: 0,
  combat: 0,
  missiles: 0,
  bombs: 0,
  shells: 0,
  ai: 0,
  fog: 0,
  render: 0,
  minimap: 0,
  hud: 0,
  effects: 0,
  entityCache: 0,
  spatialGrid: 0,
  total: 0,
};

/**
 * Steps a running match by 1/60 s on a machine without a page; false once the match is over. An error inside stops the
 * match for good and reaches the caller.
 */
export function stepHeadlessMatch(): boolean {
  if (!clock.gameRunning) throw new Error('No match is running: start one, or look at what stopped it.');
  if (clock.gameOver) return false;
  const began = now();
  setStep(HEADLESS_STEP);
  clock.animTick += HEADLESS_STEP;
  const dt = clock.simDt;
  try {
    prepareFrame(dt, HEADLESS_STEP);
    simulateFrame(dt);
    surveyFrame(dt);
    finishFrame(dt);
  } catch (error) {
    clock.gameRunning = false;
    throw error;
  }
  perfTimings.total = now() - began;
  return !clock.gameOver;
}

/** Sets how much game time the coming step covers; `realDt` is the time since the last step in real seconds. */
export function setStep(realDt: number): void {
  clock.simDt = realDt * clock.timeScale;
  clock.frameTick60 = frameTick60Of(realDt);
}

/** How much of a 60 Hz frame a step of `dt` seconds counts as, at most 1. */
export function frameTick60Of(dt: number): number {
  return dt > 0 && dt < WHOLE_FRAME ? dt * 60 : 1;
}

/**
 * Prepares a frame's simulation, on every machine: the clock, the lists and the grids. `realDt` counts real seconds.
 */
export function prepareFrame(dt: number, realDt: number): void {
  clock.gameTime += dt;
  if (clock.alertTimer > 0) clock.alertTimer -= dt;
  // In a frozen sandbox `dt` is 0, and a flash would stay on the screen.
  const screenDt = dt || realDt;
  updateScreenShake(screenDt);
  updateScreenEffects(screenDt);
  runDueTimers();

  startWatch();
  refillFrameLists(dt);
  note('entityCache');
  countEntities();

  startWatch();
  buildSpatialGrid(frame.frameAlive);
  buildCombatGrid(frame.frameAlive, frame.frameBuildings);
  detectSubmarines();
  stealthDetectPass(null, frame.frameStealthUnits);
  note('spatialGrid');
}

function countEntities(): void {
  if (clock.entityCompTick <= NEARLY) {
    clock.entityCompTick += COMPOSITION_EVERY;
    updateEntityComp();
  }
  clock.entityCompTick -= clock.frameTick60;
}

/** Simulates `dt` seconds of game time, on the machine that decides the match. */
export function simulateFrame(dt: number): void {
  startWatch();
  processPathQueue();
  note('pathQueue');
  if (dt === 0) {
    // When frozen, a sandbox still shares out power. The other steps would let loaded weapons fire and opponents buy.
    updatePower();
    return;
  }
  updateBuildings(dt);
  note('buildings');
  updatePower();
  note('power');
  updateUnits(dt);
  note('units');
  updateCombat(dt);
  note('combat');
  updateMissiles(dt);
  note('missiles');
  updateBombs(dt);
  note('bombs');
  updateShells(dt);
  note('shells');
  updateRadiationClouds(dt);

  startWatch();
  for (const { side } of match.gameSlots) if (isAISlot(side)) updateAIForSlot(dt, side);
  if (match.sandboxMode) sbUnitAITick(dt);
  note('ai');
}

/** Updates what this machine's side sees, and removes what has been dead for long. */
export function surveyFrame(dt: number): void {
  clock.fogFrameCounter += clock.frameTick60;
  if (clock.fogFrameCounter >= FOG_EVERY - NEARLY) {
    clock.fogFrameCounter -= FOG_EVERY;
    startWatch();
    lookAround();
    note('fog');
  }
  sweepDeadEntities(dt);
}

function lookAround(): void {
  updateFog();
  // Must come before the map is hidden or shown as a whole: the memory follows what is really seen.
  updateBuildingMemory();
  if (fog.allFogHidden) fog.fogMap?.fill(FOG_HIDDEN);
  if (fog.noFog) fog.fogMap?.fill(FOG_VISIBLE);
  if (!fog.fogDirty) return;
  hooks.updateFogCanvas?.();
  fog.fogDirty = false;
}

/** The frame's last steps: deselects what is gone, and ages the visual effects. */
export function finishFrame(dt: number): void {
  purgeSelection();
  startWatch();
  ageEffects(dt);
  note('effects');
  clock.perfFrameCount++;
}

// ---------------------------------------------------------------- the stopwatch

let watchedSince = 0;

function startWatch(): void {
  watchedSince = now();
}

/** Notes how long the step took: the time since the last call of `startWatch` or `note`. */
function note(step: keyof typeof perfTimings): void {
  const at = now();
  perfTimings[step] = at - watchedSince;
  watchedSince = at;
}

function now(): number {
  return hooks.now?.() ?? 0;
}
