import { clock, match } from '../../match/world/state';
import { mpRenderDelayMs } from '../guest/clocks';
import { type Lag, machine, page } from '../hooks';
import { mpSend } from '../line';
import type { Received } from '../messages';
import { following, net } from '../net';
import { mpGiveUpLine } from './connection';
import { noteLobbyRtt } from './rooms';

/** The longest round trips that count as good, and as bearable. */
const GOOD_MS = 120;
const BEARABLE_MS = 250;
/** The lag is bad if the last snapshot is older than this. A host sends fifteen snapshots a second. */
const STALE_SNAPSHOT_MS = 1000;
/** The longest delay with which a guest shows its host's world: see `guest/clocks`. */
const MOST_RENDER_DELAY_MS = 300;

/**
 * This many pings without an answer mean a dead connection, as after a change of Wi-Fi. Pings are counted instead of
 * seconds, since a page that stood still for a while may still have a working connection.
 */
const MOST_UNANSWERED = 6;
const PING_NUMBERS = 1_000_000;
/** The weight of the old value when a new round trip is measured. */
const SMOOTHING = 0.6;

// ---------------------------------------------------------------- measuring

/** Call this every two seconds. It shows the relay that this machine is there, and measures the round trip. */
export function mpKeepAlive(): void {
  if (net.mpWs?.isOpen()) {
    if (net.mpPingSentQ.length < MOST_UNANSWERED) mpSend({ type: 'PING', n: mpLagPingSent() });
    else mpGiveUpLine();
  }
  mpLagHudUpdate();
}

function mpLagPingSent(): number {
  net.mpPingSeq = (net.mpPingSeq + 1) % PING_NUMBERS;
  net.mpPingSentQ.push({ n: net.mpPingSeq, t: machine.now() });
  return net.mpPingSeq;
}

/** The relay answers a ping: the round trip is known. */
export function onPong({ n }: Received<'PONG'>): void {
  const rtt = mpLagPong(n);
  if (clock.gameRunning) mpLagHudUpdate();
  else if (rtt !== null) {
    page.showLobbyPing?.(rtt);
    noteLobbyRtt(rtt);
  }
}

/** The round trip of the ping with this number; null if its answer isn't expected any more. */
function mpLagPong(n: unknown): number | null {
  const waiting = net.mpPingSentQ;
  // An older relay doesn't name the ping that it answers: it answers them in order.
  const at = n === undefined ? 0 : waiting.findIndex((ping) => ping.n === n);
  const ping = waiting[at];
  if (!ping) return null;
  const rtt = Math.round(machine.now() - ping.t);
  // Earlier pings get no answer any more.
  waiting.splice(0, at + 1);
  const before = net.mpRelayRtt ?? rtt;
  net.mpRelayRtt = Math.round(SMOOTHING * before + (1 - SMOOTHING) * rtt);
  return rtt;
}

/** Forgets the pings sent through the old socket: the new one won't answer them. */
export function mpLagSocketReset(): void {
  net.mpPingSentQ = [];
}

/** Forgets the last match's measurements when a new match begins. */
export function mpLagReset(): void {
  net.mpRelayRtt = null;
  net.mpHostRelayRtt = null;
  net.mpHostFps = null;
  page.showLag?.(null);
}

// ---------------------------------------------------------------- between host and guests

export function mpLagHostStats({ rtt, fps }: Received<'SCOREBOARD'>): void {
  net.mpHostRelayRtt = readFigure(rtt, 60_000) ?? net.mpHostRelayRtt;
  net.mpHostFps = readFigure(fps, 1000) ?? net.mpHostFps;
}

function readFigure(sent: unknown, most: number): number | null {
  return Number.isFinite(sent) && (sent as number) >= 0 ? Math.min(most, Math.round(sent as number)) : null;
}

// ---------------------------------------------------------------- the readout

/** Refreshes the lag readout of the top bar, or hides it outside a match and without a connection. */
export function mpLagHudUpdate(): void {
  const isConnected = match.isMultiplayer && clock.gameRunning && net.mpWs?.isOpen();
  page.showLag?.(isConnected ? (match.isHost ? hostLag() : guestLag()) : null);
}

function hostLag(): Lag {
  const rtt = net.mpRelayRtt;
  const title = `Round trip to the relay: ${roundTripText(rtt)}\nEach guest sees its own round trip to you.`;
  return { level: lagLevel(rtt), rtt, title };
}

function guestLag(): Lag {
  const { mpRelayRtt, mpHostRelayRtt, mpHostFps } = net;
  const rtt = mpRelayRtt === null ? null : mpRelayRtt + (mpHostRelayRtt ?? 0);
  const isHalf = mpRelayRtt !== null && mpHostRelayRtt === null;
  const age = following.mpSnapTime > 0 ? Math.round(machine.now() - following.mpSnapTime) : null;
  const delay = Math.round(mpRenderDelayMs());
  const title = [
    `Round trip to the host: ${roundTripText(rtt)}${isHalf ? ' (your leg to the relay only)' : ''}`,
    `Last snapshot: ${age === null ? 'none yet' : `${age} ms ago`}`,
    `Host FPS: ${mpHostFps ?? 'unknown'}`,
    `Render delay: ${delay} ms${delay >= MOST_RENDER_DELAY_MS ? ' (at its cap)' : ''}`,
  ].join('\n');
  // A paused host sends no snapshots.
  return { level: lagLevel(rtt, clock.gamePaused ? 0 : (age ?? 0), delay), rtt, title };
}

function roundTripText(rtt: number | null): string {
  return rtt === null ? 'measuring' : `${rtt} ms`;
}

function lagLevel(rtt: number | null, snapshotAge = 0, renderDelay = 0): Lag['level'] {
  if (snapshotAge > STALE_SNAPSHOT_MS) return 'bad';
  if (rtt === null) return 'warn';
  if (rtt > BEARABLE_MS) return 'bad';
  return rtt > GOOD_MS || renderDelay >= MOST_RENDER_DELAY_MS ? 'warn' : 'good';
}
