import { EventEmitter } from 'node:events';
import { mock } from 'node:test';
import { createRelay, type RelayCore, type RelayOptions } from '../../src/relay/core';
import type { RelaySocket } from '../../src/relay/state';

type Message = Record<string, unknown> & { type: string };

/** A client with a simulated socket, so that tests can block its connection and set the clock. */
export interface Client {
  /** Messages that the client has received and no test has read yet. */
  heard: (Message | Uint8Array)[];
  /** Code and reason with which the relay closed the connection; `dropped` if it gave none. */
  closedWith: string | null;
  /** Bytes sent to the client that it hasn't taken yet. */
  waiting: number;
  answersPings: boolean;
  /** Whether the relay has stopped reading from this client. */
  isPaused: boolean;
  say(message: object | string | Uint8Array): void;
  /** Closes the connection; without a code, as if it had broken. */
  hangUp(code?: number): void;
  /** Removes all messages from `heard` and returns their types. */
  types(): string[];
  /** The next message of a type. */
  next(type: string): Message;
}

export interface Table {
  relay: RelayCore;
  events: string[];
  connect(address?: string): Client;
  /** A host with its lobby, and guests in it. */
  openLobby(guests: number): { host: Client; guests: Client[]; code: string };
}

/** A relay whose clock moves only when a test calls `wait`. */
export function openRelay(options: RelayOptions = {}): Table {
  mock.timers.reset();
  mock.timers.enable({ apis: ['Date'], now: 1_000_000 });
  const events: string[] = [];
  const relay = createRelay({ onEvent: (line) => events.push(line), ...options });
  const connect = (address = '192.168.1.20') => {
    const [client, socket] = makeClient();
    relay.handleConnection(socket, { headers: {}, socket: { remoteAddress: address, bytesRead: 0 } });
    return client;
  };
  const openLobby = (count: number) => {
    const host = connect();
    host.say({ type: 'CREATE_ROOM', name: 'Host', codeLength: 6 });
    const code = host.next('ROOM_CREATED').code as string;
    const guests = Array.from({ length: count }, (_, i) => {
      const guest = connect();
      guest.say({ type: 'JOIN_ROOM', code, name: `Guest ${i + 1}` });
      return guest;
    });
    return { host, guests, code };
  };
  return { relay, events, connect, openLobby };
}

/** Moves the clock forward. */
export function wait(ms: number): void {
  mock.timers.setTime(Date.now() + ms);
}

function makeClient(): [Client, RelaySocket] {
  const events = new EventEmitter();
  const unwritten: (() => void)[] = [];
  let readyState = 1;
  const end = (how: string) => {
    client.closedWith ??= how;
    if (readyState === 3) return;
    readyState = 3;
    // As with a real socket, the relay learns of the end only after the current message.
    queueMicrotask(() => events.emit('close'));
  };
  const client: Client = {
    heard: [],
    closedWith: null,
    waiting: 0,
    answersPings: true,
    isPaused: false,
    say(message) {
      if (message instanceof Uint8Array) events.emit('message', message, true);
      else events.emit('message', Buffer.from(typeof message === 'string' ? message : JSON.stringify(message)), false);
    },
    hangUp(code = 1006) {
      readyState = 3;
      events.emit('close', code);
    },
    types() {
      return client.heard.splice(0).map((message) => (message instanceof Uint8Array ? 'frame' : message.type));
    },
    next(type) {
      const at = client.heard.findIndex((message) => !(message instanceof Uint8Array) && message.type === type);
      if (at < 0) throw new Error(`No ${type} came, only ${client.types().join(', ') || 'silence'}.`);
      return client.heard.splice(at, 1)[0] as Message;
    },
  };
  const socket: RelaySocket = {
    get readyState() {
      return readyState;
    },
    get bufferedAmount() {
      if (client.waiting === 0) for (const written of unwritten.splice(0)) written();
      return client.waiting;
    },
    send(message, written) {
      client.heard.push(typeof message === 'string' ? JSON.parse(message) : message);
      if (written) unwritten.push(written);
    },
    close: (code, reason) => end(`${code ?? 'no code'} ${reason ?? ''}`.trim()),
    terminate: () => end('dropped'),
    pause: () => {
      client.isPaused = true;
    },
    resume: () => {
      client.isPaused = false;
    },
    ping: () => client.answersPings && queueMicrotask(() => events.emit('pong')),
    on: (event: string, listener: (...args: never[]) => void) => events.on(event, listener as () => void),
  };
  return [client, socket];
}
