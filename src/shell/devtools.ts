import { type ChildProcess, spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { createInterface } from 'node:readline';
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

/**
 * The browser process and the pipe over which it takes commands. A command without a `sessionId` goes to the browser
 * itself.
 */
export interface Browser {
  process: ChildProcess;
  send<M extends keyof Commands>(
    method: M,
    params?: Commands[M]['paramsType'][0],
    sessionId?: string,
  ): Promise<Commands[M]['returnType']>;
  on<E extends keyof Events>(event: E, listener: (params: Events[E][0], sessionId?: string) => void): void;
  /** Settles when the browser is gone, for whatever reason. */
  exited: Promise<void>;
  isGone: () => boolean;
  /** Settles when all output has ended, including the output of processes that the browser has left running. */
  silent: Promise<void>;
  /** The last lines of the browser's output and of its errors. */
  lastWords: () => [output: string, errors: string];
}

/** How many lines are kept: a browser first says what is missing, and then that it can't go on. */
const LAST_LINES = 2;
/** The process, time, level and source in front of a browser's message, which tell a player nothing. */
const LOG_PREFIX = /^\[(\d+):[^\]]*\]\s*/;
/** Messages about a missing D-Bus, which the browser doesn't need. */
const HARMLESS = /:dbus\//;

export function launchBrowser(path: string, args: string[]): Browser {
  const child = spawn(path, ['--remote-debugging-pipe', ...args], {
    stdio: ['ignore', 'pipe', 'pipe', 'pipe', 'pipe'],
  });
  const [, output, errors, commands, answers] = child.stdio as [null, Readable, Readable, Writable, Readable];
  const lastLines = [output, errors].map((stream) => keepLastLines(stream, child.pid));
  const events = new EventEmitter();
  const waiting = new Map<number, Call>();
  let lastId = 0;
  let gone = false;

  const exited = new Promise<void>((resolve) => {
    const leave = (why: Error) => {
      gone = true;
      for (const call of waiting.values()) call.reject(why);
      waiting.clear();
      resolve();
    };
    child.once('exit', () => leave(new Error('The browser has closed.')));
    child.once('error', leave);
  });
  const silent = new Promise<void>((resolve) => void child.once('close', () => resolve()));
  // A command that is sent while the browser closes breaks the pipe. That error can be ignored, since `exited` reports
  // the end.
  commands.on('error', () => {});
  answers.on('error', () => {});
  readMessages(answers, (message) => {
    if (message.id === undefined) {
      events.emit(message.method, message.params, message.sessionId);
      return;
    }
    const call = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.error) call?.reject(new Error(`${call.method}: ${message.error.message}`));
    else call?.resolve(message.result as never);
  });

  return {
    process: child,
    exited,
    isGone: () => gone,
    silent,
    lastWords: () => lastLines.map((lines) => lines.join('\n')) as [string, string],
    on: (event, listener) => void events.on(event, listener),
    send: (method, params, sessionId) =>
      new Promise((resolve, reject) => {
        if (gone) return reject(new Error('The browser has closed.'));
        const id = ++lastId;
        waiting.set(id, { method, resolve, reject });
        commands.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
      }),
  };
}

/** Keeps only what the browser itself has said: its helper processes complain when it ends. */
function keepLastLines(stream: Readable, browserId: number | undefined): string[] {
  const lines: string[] = [];
  createInterface(stream).on('line', (line) => {
    const [prefix = '', speaker = browserId] = LOG_PREFIX.exec(line) ?? [];
    if (Number(speaker) !== browserId || HARMLESS.test(prefix)) return;
    lines.push(line.slice(prefix.length));
    if (lines.length > LAST_LINES) lines.shift();
  });
  return lines;
}

interface Call {
  method: string;
  resolve: (result: never) => void;
  reject: (error: Error) => void;
}

interface Message {
  id?: number;
  method: string;
  params: unknown;
  sessionId?: string;
  result?: unknown;
  error?: { message: string };
}

/** Messages end with a zero byte. The parts of a long message are joined only when it is complete. */
function readMessages(stream: Readable, onMessage: (message: Message) => void): void {
  let parts: Buffer[] = [];
  stream.on('data', (chunk: Buffer) => {
    let start = 0;
    for (let end = chunk.indexOf(0); end !== -1; end = chunk.indexOf(0, start)) {
      parts.push(chunk.subarray(start, end));
      const text = Buffer.concat(parts).toString('utf8');
      parts = [];
      start = end + 1;
      onMessage(JSON.parse(text));
    }
    if (start < chunk.length) parts.push(chunk.subarray(start));
  });
}
