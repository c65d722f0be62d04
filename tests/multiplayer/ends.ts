import { createRequire } from 'node:module';
import { join } from 'node:path';
import { compileFunction } from 'node:vm';
import { build } from 'esbuild';
import { type SeatKey, SLOT_SIDES } from '../../src/match/world/match-setup';
import { MP_WIRE_VERSION } from '../../src/match/world/version';
import { isSkippableFrame, targetSeats } from '../../src/relay/frames';

export type End = typeof import('./one-end');

/** The line between host and guest, through the relay. */
interface Line {
  delayMs: number;
  /** Nothing arrives for this many ms, and then everything at once. */
  stall(ms: number): void;
  /** Disconnects both ends, or one of them, for this many ms. Messages under way are lost. */
  cut(ms: number, whose?: End): void;
  /** Whether the relay skips every snapshot that it may skip. */
  isCongested: boolean;
  /** How many orders the guest has sent. */
  orders: number;
}

export interface Ends {
  host: End;
  guest: End;
  line: Line;
  /** Advances both clocks. */
  wait(ms: number): void;
  /** Advances both clocks, runs the host's match and lets the guest follow it. */
  play(ms: number): void;
}

const STEP_MS = 10;
const PASS_MS = 1000 / 60;
const GUEST: SeatKey = 'player2';

/** Two machines in one process: the same match on the same meadow, hosted by one and followed by the other. */
export async function joinEnds(): Promise<Ends> {
  const [host, guest] = [await openEnd(), await openEnd()];
  const underWay: { arrive: () => void; at: number }[] = [];
  let now = 0;
  let stalledUntil = 0;
  const cutUntil = new Map<End, number>();
  const isOn = (end: End) => now >= (cutUntil.get(end) ?? 0);
  const line: Line = {
    delayMs: 0,
    isCongested: false,
    orders: 0,
    stall: (ms) => {
      stalledUntil = now + ms;
    },
    cut: (ms, whose) => {
      for (const end of whose ? [whose] : [host, guest]) cutUntil.set(end, now + ms);
      underWay.length = 0;
    },
  };

  const seat = (end: End, other: End, side: SeatKey) => {
    end.openMachine();
    loadMatch(end, side);
    end.startMultiplayerTimers();
    end.net.mpRelayMask = true;
    end.net.mpWs = {
      isOpen: () => isOn(end),
      unsentBytes: () => 0,
      send: (sent) => {
        if (end.answerPing(sent)) return;
        if (line.isCongested && typeof sent !== 'string' && isSkippableFrame(sent)) return;
        if (isOn(other)) underWay.push({ arrive: () => hear(other, sent, side), at: now + line.delayMs });
        if (typeof sent === 'string' && sent.includes('"CMD"')) line.orders++;
      },
      close: () => {},
      drop: () => {},
    };
  };
  seat(host, guest, 'player');
  seat(guest, host, GUEST);

  const step = () => {
    now += STEP_MS;
    for (const end of [host, guest]) end.wait(STEP_MS);
    while (underWay[0] && Math.max(underWay[0].at, stalledUntil) <= now) underWay.shift()!.arrive();
  };
  const wait = (ms: number) => {
    for (const end = now + ms; now < end; ) step();
  };
  const play = (ms: number) => {
    for (const end = now + ms; now < end; ) {
      const passesDue = Math.floor((now + STEP_MS) / PASS_MS) - Math.floor(now / PASS_MS);
      step();
      for (let pass = 0; pass < passesDue; pass++) {
        host.stepHeadlessMatch();
        host.mpHostSnapshotTick(PASS_MS / 1000);
        host.mpSendScoreboard();
        guest.processPathQueue();
      }
    }
  };
  return { host, guest, line, wait, play };
}

/** Starts the match on one machine. A second call for a guest acts like a reload of the guest's page. */
export function loadMatch(end: End, side: SeatKey): void {
  end.openMeadow();
  Object.assign(end.match, { isMultiplayer: true, isHost: side === 'player', localSide: side });
  end.getSlot(GUEST)!.mpWire = MP_WIRE_VERSION;
}

/** Delivers a message as the relay would. */
function hear(end: End, sent: string | Uint8Array, fromSide: SeatKey): void {
  if (typeof sent === 'string') end.onMpMessage({ ...JSON.parse(sent), fromSide, fromPid: 1 });
  else if (targetSeats(sent) & (1 << SLOT_SIDES.indexOf(GUEST))) end.onSnapshot(end.decodeSnapshotFrame(sent)!);
}

/** Loads all modules once more, so that this machine has a state of its own. */
async function openEnd(): Promise<End> {
  const load = await (loader ??= compileEnd());
  const end = { exports: {} as End };
  load(end, createRequire(import.meta.url));
  return end.exports;
}

let loader: ReturnType<typeof compileEnd> | undefined;

async function compileEnd() {
  const entryPoints = [join(import.meta.dirname, 'one-end.ts')];
  const { outputFiles } = await build({
    entryPoints,
    bundle: true,
    write: false,
    platform: 'node',
    packages: 'external',
    sourcemap: 'inline',
  });
  return compileFunction(outputFiles[0].text, ['module', 'require']);
}
