/*
 * Records a short match on the host, then replays its frames to a guest over three simulated lines
 * and compares what he shows with where the units really were. The recording keeps both the
 * encoded frames and the true places after each step. The replay applies the frames that have
 * arrived by its own clock, corrects the game time and interpolates. The recording must be
 * finished before the guest's part begins, since both use the same global world.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carryOut } from '../../src/match/order';
import { stepHeadlessMatch } from '../../src/match/step';
import { getById, type Unit } from '../../src/match/world/entity';
import { distBetween, turnBetween } from '../../src/match/world/geometry';
import { SLOT_SIDES } from '../../src/match/world/match-setup';
import { getSlot } from '../../src/match/world/seats';
import { clock, match } from '../../src/match/world/state';
import { mpApplySnapshot } from '../../src/multiplayer/guest/apply-frame';
import { mpGameClockSlew, mpRenderDelayMs } from '../../src/multiplayer/guest/clocks';
import { mpInterpolate } from '../../src/multiplayer/guest/interpolation';
import { machine } from '../../src/multiplayer/hooks';
import { mpHostSnapshotTick } from '../../src/multiplayer/host/pacing';
import { following } from '../../src/multiplayer/net';
import { decodeSnapshotFrame } from '../../src/multiplayer/wire/frame';
import { targetSeats } from '../../src/relay/frames';
import { hostMatch, sent } from '../../tools/online/headless-host';
import { make, openMeadow } from '../every-order';

const STEP = 1 / 60;
const STEP_MS = 1000 * STEP;
const STEPS = 600;
/** How long each machine has been running when the match begins, in ms. */
const HOST_AGE = 500_000;
/**
 * The ages differ by 491 s, so a guest who took the host's time for his own would fail the test.
 */
const GUEST_AGE = 9000;

interface Recording {
  /** The guest's frames, and the step after which each left the host. */
  frames: { step: number; bytes: Uint8Array }[];
  /** After each step: where the units were, which way they faced, and the game time. */
  steps: { places: Map<number, Stance>; gameTime: number }[];
}

type Stance = Pick<Unit, 'x' | 'y' | 'facingAngle'>;

/** Records ten seconds in which units stand, move off, turn back through west and are stopped. */
function record(): Recording {
  openMeadow();
  hostMatch();
  // The units belong to `player` and the guest plays `player2`, so both are put in one team.
  for (const side of ['player', 'player2'] as const) getSlot(side)!.team = 1;
  const units = (['TANK', 'HELICOPTER', 'INFANTRY'] as const).map((type) => make(type));
  const recording: Recording = { frames: [], steps: [] };
  clock.animTick = HOST_AGE / 1000;
  for (let step = 0; step < STEPS; step++) {
    for (const { id, x, y } of units) {
      // The three orders come after 1.75 s, 4.33 s and 7.5 s. The second one turns the units past
      // west, where the angle jumps between π and -π.
      if (step === 105) carryOut({ action: 'MOVE', unitIds: [id], wx: x + 400, wy: y + 900 }, 'player');
      if (step === 260) carryOut({ action: 'MOVE', unitIds: [id], wx: x - 900, wy: y - 300 }, 'player');
      if (step === 450) carryOut({ action: 'STOP', unitIds: [id] }, 'player');
    }
    stepHeadlessMatch();
    mpHostSnapshotTick(STEP);
    for (const bytes of sent.splice(0)) {
      // A frame can be for several seats, so the guest's bit is tested instead of comparing the
      // whole mask.
      if (targetSeats(bytes) & (1 << SLOT_SIDES.indexOf('player2'))) recording.frames.push({ step, bytes });
    }
    // The stances are copied, because the units themselves move on.
    const places = new Map(units.map(({ id, x, y, facingAngle }) => [id, { x, y, facingAngle }]));
    recording.steps.push({ places, gameTime: clock.gameTime });
  }
  return recording;
}

/** Three kinds of lines: how many ms a frame takes to arrive, given the time at which it leaves. */
const LINES: Record<string, (leaves: number) => number> = {
  even: () => 40,
  // Between 20 and 100 ms.
  uneven: (leaves) => 60 + 40 * Math.sin(leaves),
  // In each 3 s, the frames of the first half second are held up and arrive together: one that
  // leaves at 0 ms takes 540 ms, one that leaves at 200 ms takes 340 ms.
  stalling: (leaves) => 40 + Math.max(0, 500 - (leaves % 3000)),
};

test('a guest’s units move where the host’s were a moment ago, even on a bad line', () => {
  const { frames, steps } = record();
  for (const [line, delay] of Object.entries(LINES)) {
    openMeadow();
    Object.assign(match, { isMultiplayer: true, isHost: false, localSide: 'player2' });
    const waiting = frames.map(({ step, bytes }) => ({ at: step * STEP_MS + delay(step * STEP_MS), bytes }));
    let shownBefore = 0;
    for (let step = 0; step < STEPS; step++) {
      const now = step * STEP_MS;
      machine.now = () => GUEST_AGE + now;
      clock.animTick = machine.now() / 1000;
      // Frames arrive in the order in which they left.
      while (waiting[0] && waiting[0].at <= now) mpApplySnapshot(decodeSnapshotFrame(waiting.shift()!.bytes)!);
      const correction = mpGameClockSlew(STEP);
      clock.gameTime += STEP + correction;
      mpInterpolate();
      // The first 1.5 s give the guest time to settle his clocks.
      if (now < 1500) continue;

      const at = `${line}, ${Math.round(now)} ms`;
      // The clock moves by `STEP` plus the correction, so it would stand still at a correction of
      // -STEP.
      assert.ok(correction >= -STEP, `the game clock never goes back: ${at}`);
      assert.ok(Math.abs(clock.gameTime - steps[step].gameTime) < 0.3, `the game clock stays near the host's: ${at}`);
      // `mpRenderHt` is a time on the host's clock. Less the host's age, it is the time since the
      // match began.
      const shown = following.mpRenderHt - HOST_AGE;
      assert.ok(shown >= shownBefore, at);
      shownBefore = shown;
      const lag = mpRenderDelayMs();
      assert.ok(lag >= 60 && lag <= 300, at);
      // `steps[0]` holds the state after one step, hence the - 1: at 2000 ms, 120 steps are done,
      // and their result is at index 119.
      for (const [id, place] of steps[Math.round(shown / STEP_MS) - 1].places) {
        const unit = getById(id)!;
        assert.ok(distBetween(unit, place) < 2, `${unit.type} must be where the host had it: ${at}`);
        const turn = Math.abs(turnBetween(unit.facingAngle, place.facingAngle));
        assert.ok(turn < 0.5, `${unit.type} must face the way it did on the host: ${at}`);
      }
    }
  }
});
