import { startHeadlessMatch } from '../../src/match/start';
import { stepHeadlessMatch } from '../../src/match/step';
import { SLOT_SIDES } from '../../src/match/world/match-setup';
import { field, match, view } from '../../src/match/world/state';
import { mpHostSnapshotTick } from '../../src/multiplayer/host/pacing';
import { hosting } from '../../src/multiplayer/net';
import { hostMatch, sent } from '../online/headless-host';
import { type Figures, round, spreadOf } from './figures';

const ENTITIES = 1500;
const FRAMES_PER_SECOND = 60;
/** Long enough for every guest to get its first, full frame, and for the compiler to optimise the code. */
const WARM_UP_SECONDS = 5;
const SECONDS = 30;

/** What it costs a host to serve seven guests in a war with 1,500 entities. The match itself isn't counted. */
export async function benchHost(): Promise<Figures> {
  goToWar();
  hostMatch();
  for (let pass = 0; pass < WARM_UP_SECONDS * FRAMES_PER_SECOND; pass++) hostPass();
  sent.length = 0;

  const passMs: number[] = [];
  const tickMs: number[] = [];
  for (let pass = 0; pass < SECONDS * FRAMES_PER_SECOND; pass++) {
    const tick = hosting.mpVisionTick;
    const ms = hostPass();
    passMs.push(ms);
    if (hosting.mpVisionTick !== tick) tickMs.push(0);
    if (tickMs.length > 0) tickMs[tickMs.length - 1] += ms;
  }
  const bytes = sent.reduce((sum, frame) => sum + frame.length, 0);
  return {
    hostTickP95Ms: spreadOf(tickMs).p95,
    hostPassP95Ms: spreadOf(passMs).p95,
    hostPassMaxMs: spreadOf(passMs).max,
    hostMbitPerSecond: round((8 * bytes) / 1e6 / SECONDS),
  };
}

/** Plays a match of eight computers until it has 1,500 entities. */
export function goToWar(): void {
  openWar();
  while (field.entities.length < ENTITIES) stepHeadlessMatch();
}

export function openWar(): void {
  Object.assign(view, { viewW: 0, viewH: 0 });
  const seats = SLOT_SIDES.map(() => 'aggressive' as const);
  startHeadlessMatch({ seed: 5, mapMode: 'continental', mapSize: 'large', seats, startingOil: 1e6, oilRich: true });
}

/** Steps the match and returns the ms that sending took. Computers play all seats, but get snapshots as guests do. */
function hostPass(): number {
  stepHeadlessMatch();
  for (const seat of match.gameSlots) seat.type = 'human';
  const began = performance.now();
  mpHostSnapshotTick(1 / FRAMES_PER_SECOND);
  const ms = performance.now() - began;
  for (const seat of match.gameSlots) seat.type = 'ai';
  return ms;
}
