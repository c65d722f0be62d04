import { stepHeadlessMatch } from '../../src/match/step';
import { getSlot } from '../../src/match/world/seats';
import { cheats, clock, match } from '../../src/match/world/state';
import { mpApplySnapshot } from '../../src/multiplayer/guest/apply-frame';
import { mpInterpolate } from '../../src/multiplayer/guest/interpolation';
import { mpAdvanceProjectiles } from '../../src/multiplayer/guest/projectile-flight';
import { mpGuestVisualTick } from '../../src/multiplayer/guest/visual-tick';
import { machine } from '../../src/multiplayer/hooks';
import { mpHostSnapshotTick } from '../../src/multiplayer/host/pacing';
import { decodeSnapshotFrame } from '../../src/multiplayer/wire/frame';
import { hostMatch, sent } from '../online/headless-host';
import { type Figures, spreadOf } from './figures';
import { goToWar, openWar } from './host';

const STEP = 1 / 60;
const SECONDS = 30;
/** The first measurements don't count: all entities are new to the guest, and the code isn't optimised yet. */
const WARM_UP = 75;

/** How long a guest that sees all 1,500 entities of a war takes to apply a snapshot, and to prepare a frame. */
export async function benchGuest(): Promise<Figures> {
  const passes = recordWar();
  openWar();
  Object.assign(match, { isMultiplayer: true, isHost: false, localSide: 'player2' });
  machine.now = () => clock.animTick * 1000;
  const applyMs: number[] = [];
  const showMs: number[] = [];
  for (const frames of passes) {
    clock.animTick += STEP;
    for (const frame of frames) applyMs.push(timeOf(() => mpApplySnapshot(decodeSnapshotFrame(frame)!)));
    showMs.push(timeOf(show));
  }
  return {
    guestApplyP95Ms: spreadOf(applyMs.slice(WARM_UP)).p95,
    guestShowP95Ms: spreadOf(showMs.slice(WARM_UP)).p95,
  };
}

/** Plays a war as its host, and returns the frames that were sent in each step. */
function recordWar(): Uint8Array[][] {
  goToWar();
  hostMatch();
  match.mpAllowCheats = true;
  cheats.revealSides.add('player2');
  getSlot('player2')!.type = 'human';
  return Array.from({ length: SECONDS / STEP }, () => {
    stepHeadlessMatch();
    mpHostSnapshotTick(STEP);
    return sent.splice(0);
  });
}

function show(): void {
  mpInterpolate();
  mpAdvanceProjectiles();
  mpGuestVisualTick(STEP);
}

function timeOf(work: () => void): number {
  const began = performance.now();
  work();
  return performance.now() - began;
}
