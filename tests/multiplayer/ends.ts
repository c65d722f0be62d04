import { register } from 'tsx/esm/api';
import type { SeatKey } from '../../src/match/world/match-setup';
import { MP_WIRE_VERSION } from '../../src/match/world/version';

export type End = typeof import('./one-end');

/** The line between the two, through the relay. */
interface Line {
  delayMs: number;
  /** For so many ms nothing arrives, and then all of it. */
  stall(ms: number): void;
  /** For so many ms there is none. What was under way is lost. */
  cut(ms: number): void;
  /** How many orders the guest has sent. */
  orders: number;
}

export interface Ends {
  host: End;
  guest: End;
  line: Line;
  /** Turns both clocks. */
  wait(ms: number): void;
}

const STEP_MS = 10;
const GUEST: SeatKey = 'player2';

/** Two machines in one process: the same match on the same meadow, hosted by one and followed by the other. */
export async function joinEnds(): Promise<Ends> {
  const [host, guest] = (await Promise.all(['host', 'guest'].map(load))) as [End, End];
  const underWay: { to: End; message: object; at: number }[] = [];
  let now = 0;
  let stalledUntil = 0;
  let cutUntil = 0;
  const line: Line = {
    delayMs: 0,
    orders: 0,
    stall: (ms) => {
      stalledUntil = now + ms;
    },
    cut: (ms) => {
      cutUntil = now + ms;
      underWay.length = 0;
    },
  };

  const seat = (end: End, other: End, side: SeatKey) => {
    end.openMachine();
    end.openMeadow();
    end.startMultiplayerTimers();
    Object.assign(end.match, { isMultiplayer: true, isHost: end === host, localSide: side });
    end.getSlot(GUEST)!.mpWire = MP_WIRE_VERSION;
    end.net.mpWs = {
      isOpen: () => now >= cutUntil,
      unsentBytes: () => 0,
      send: (text) => {
        const message = { ...JSON.parse(text as string), fromSide: side, fromPid: 1 };
        if (message.type === 'CMD') line.orders++;
        underWay.push({ to: other, message, at: now + line.delayMs });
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
    while (underWay[0] && Math.max(underWay[0].at, stalledUntil) <= now) {
      const { to, message } = underWay.shift()!;
      to.onMpMessage(message as Parameters<End['onMpMessage']>[0]);
    }
  };
  const wait = (ms: number) => {
    for (const end = now + ms; now < end; ) step();
  };
  return { host, guest, line, wait };
}

/** All modules anew, with records of their own. */
async function load(name: string): Promise<End> {
  return register({ namespace: name }).import('./one-end.ts', import.meta.url);
}
