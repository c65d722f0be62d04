import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { WebSocket, WebSocketServer } from 'ws';
import { isSkippableFrame } from '../../src/relay/frames';
import { answer } from '../relay';

/** How bad a line is; a perfect one has 0 everywhere. */
export interface Weather {
  /** Every message takes this many ms, and up to `jitterMs` more. None overtakes another. */
  delayMs: number;
  jitterMs: number;
  /** The share of snapshots that get lost. Only those that a relay may skip can get lost. */
  loss: number;
}

/** The line between one player and a relay. */
export interface Line {
  /** Where the player finds the relay. */
  address: string;
  /** What the relay has sent. */
  received: { bytes: number; frames: number };
  /** Holds all messages back for this long, then delivers them all together. */
  hold(ms: number): void;
  /** Breaks the line for this long. Both ends notice, and messages under way are lost. */
  cut(ms: number): void;
  close(): void;
}

export async function openLine(relayPort: number, { delayMs, jitterMs, loss }: Weather): Promise<Line> {
  const received = { bytes: 0, frames: 0 };
  const ends = new Set<WebSocket>();
  let heldUntil = 0;
  let cutUntil = 0;

  const server = createServer(answer).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const sockets = new WebSocketServer({
    server,
    // New connections wait while the line is held, and are refused while it is cut.
    verifyClient: (_, answer) => setTimeout(() => answer(Date.now() >= cutUntil), Math.max(0, heldUntil - Date.now())),
  });
  sockets.on('connection', (player) => {
    const relay = new WebSocket(`ws://127.0.0.1:${relayPort}`);
    const up = oneWay();
    const down = oneWay();
    // The player's messages wait until the relay is connected.
    player.pause();
    relay.on('open', () => player.resume());
    player.on('message', (message, isBinary) => up(() => relay.send(message, { binary: isBinary })));
    relay.on('message', (message: Buffer, isBinary) => {
      if (isBinary && Math.random() < loss && isSkippableFrame(message)) return;
      received.bytes += message.length;
      received.frames += Number(isBinary);
      down(() => player.send(message, { binary: isBinary }));
    });
    player.on('close', (code, reason) => up(() => end(relay, code, reason)));
    relay.on('close', (code, reason) => down(() => end(player, code, reason)));
    for (const socket of [player, relay]) {
      ends.add(socket);
      socket.on('close', () => ends.delete(socket));
      // The event `close` follows, and is handled above.
      socket.on('error', () => {});
    }
  });

  /** One direction of the line: delays messages and keeps them in order. */
  function oneWay(): (arrive: () => void) => void {
    const underWay: (() => void)[] = [];
    let lastAt = 0;
    return (arrive) => {
      const now = Date.now();
      lastAt = Math.max(lastAt, heldUntil, now + delayMs + jitterMs * Math.random());
      underWay.push(arrive);
      // Timers may fire out of order, so each one delivers the message that has waited longest.
      setTimeout(() => underWay.shift()!(), lastAt - now);
    };
  }

  function breakOff(): void {
    for (const socket of ends) socket.terminate();
  }

  return {
    address: `ws://127.0.0.1:${(server.address() as AddressInfo).port}`,
    received,
    hold(ms) {
      heldUntil = Date.now() + ms;
    },
    cut(ms) {
      cutUntil = Date.now() + ms;
      breakOff();
    },
    close() {
      breakOff();
      server.close();
    },
  };
}

const NO_STATUS = 1005;
const BROKEN_OFF = 1006;

/** Ends one of the line's two sockets in the same way as the other was ended. */
function end(socket: WebSocket, code: number, reason: Buffer): void {
  if (code === BROKEN_OFF) socket.terminate();
  else if (code === NO_STATUS) socket.close();
  else socket.close(code, reason);
}
