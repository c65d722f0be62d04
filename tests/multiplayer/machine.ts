import { setTimeout as pause } from 'node:timers/promises';
import { WebSocket } from 'ws';
import { machine, type Socket, type SocketListener, type Timer } from '../../src/multiplayer/hooks';
import { onPong } from '../../src/multiplayer/session/lag';

interface Due {
  at: number;
  run: () => void;
}

/** Delayed work that hasn't run yet. */
let due: Due[] = [];
let clock = 0;

/** Gives multiplayer real sockets, and a clock that stands still until a test calls `wait`. */
export function openMachine(): void {
  due = [];
  clock = 1_000_000;
  Object.assign(machine, { now: () => clock, wallClock: () => clock, after, every, openSocket });
}

function after(delay: number, run: () => void): Timer {
  const timer = { at: clock + delay, run };
  due.push(timer);
  return { cancel: () => due.splice(0, due.length, ...due.filter((other) => other !== timer)) };
}

function every(period: number, run: () => void): Timer {
  const again = () => {
    timer = after(period, again);
    run();
  };
  let timer = after(period, again);
  return { cancel: () => timer.cancel() };
}

/** Advances the clock, and runs what is due on the way. */
export function wait(ms: number): void {
  const end = clock + ms;
  for (;;) {
    due.sort((one, other) => one.at - other.at);
    if (!due[0] || due[0].at > end) break;
    const { at, run } = due.shift()!;
    clock = at;
    run();
  }
  clock = end;
}

/** Waits in real time until `isSo` returns true, since real sockets don't follow the test's clock. */
export async function until(isSo: () => boolean): Promise<void> {
  for (let tries = 0; !isSo(); tries++) {
    if (tries > 1000) throw new Error(`This never became true: ${isSo}`);
    await pause(5);
  }
}

function openSocket(address: string, listener: SocketListener): Socket {
  const socket = new WebSocket(address);
  let heard: SocketListener | null = listener;
  socket.on('open', () => heard?.onOpen());
  socket.on('message', (data: Buffer, isBinary) =>
    isBinary ? heard?.onBytes(new Uint8Array(data)) : heard?.onText(data.toString()),
  );
  // There is nothing to do here: a `close` event follows.
  socket.on('error', () => {});
  socket.on('close', (code, reason) => heard?.onClose(code, reason.toString()));
  return {
    isOpen: () => socket.readyState === WebSocket.OPEN,
    unsentBytes: () => socket.bufferedAmount,
    send: (message) => socket.send(message),
    close: () => socket.close(),
    drop: () => {
      heard = null;
      socket.terminate();
    },
  };
}

/** A socket to a pretended relay that only answers pings. `hear` gets every message that this machine sends. */
export function openLine(hear: Socket['send'] = () => {}, rest: Partial<Socket> = {}): Socket {
  const send: Socket['send'] = (message) => {
    hear(message);
    answerPing(message);
  };
  return { isOpen: () => true, unsentBytes: () => 0, send, close: () => {}, drop: () => {}, ...rest };
}

/** Answers a ping at once, as a relay does. Returns false for any other message. */
export function answerPing(message: string | Uint8Array): boolean {
  const isPing = typeof message === 'string' && message.startsWith('{"type":"PING","n"');
  if (isPing) onPong(JSON.parse(message));
  return isPing;
}
