import { once } from 'node:events';
import { setTimeout as pause } from 'node:timers/promises';
import { WebSocket } from 'ws';
import { FRAME } from '../../src/relay/protocol';

const GUESTS = 7;
const FRAME_BYTES = 20_000;
const FRAMES_PER_SECOND = 15;
/** A slow guest reads at most 64 kB, then rests this long: it reads a fifth of what it is sent. */
const SLOW_REST_MS = 1000;

/**
 * Plays in full rooms, in its own process. Answers each message of the parent process with the delays of all frames
 * since the last answer, in ms.
 */
export async function run([port, kind, rooms, slowGuests]: string[]): Promise<void> {
  let delays: number[] = [];
  const url = `ws://127.0.0.1:${port}`;
  for (let i = 0; i < Number(rooms); i++) {
    const players = kind === 'relay' ? await openMatch(url) : await openRoom(url, `${process.pid} ${i}`);
    const [host, ...guests] = players;
    for (const guest of guests.slice(Number(slowGuests))) {
      guest.on('message', (frame: Buffer) => delays.push(now() - frame.readDoubleLE(FRAME_BYTES - 8)));
    }
    for (const guest of guests.slice(0, Number(slowGuests))) readSlowly(guest);
    void sendFrames(host);
    // Real hosts don't all send at the same moment.
    await pause(Math.random() * 40);
  }
  process.send!('playing');
  process.on('message', () => {
    process.send!(delays);
    delays = [];
  });
  await once(process, 'disconnect');
  process.exit();
}

/** The time in ms, on a clock that all processes of this machine share. */
function now(): number {
  return Number(process.hrtime.bigint() / 1000n) / 1000;
}

async function sendFrames(host: WebSocket): Promise<void> {
  const start = now();
  for (let count = 0; host.readyState === WebSocket.OPEN; count++) {
    const frame = makeFrame(count % FRAMES_PER_SECOND === 0 ? '{"full":true}' : '{"seq":12345}');
    frame.writeDoubleLE(now(), FRAME_BYTES - 8);
    host.send(frame);
    await pause(start + ((count + 1) * 1000) / FRAMES_PER_SECOND - now());
  }
}

function makeFrame(header: string): Buffer {
  const frame = Buffer.alloc(FRAME_BYTES);
  frame.set([...FRAME.letters, FRAME.oneSeat, FRAME.toAll]);
  frame.writeUInt32LE(header.length, FRAME.headerLengthAt);
  frame.write(header, FRAME.headerAt);
  return frame;
}

function readSlowly(guest: WebSocket): void {
  guest.on('message', () => {
    guest.pause();
    setTimeout(() => guest.resume(), SLOW_REST_MS);
  });
}

async function openMatch(url: string): Promise<WebSocket[]> {
  const host = await connect(url);
  const { code } = await ask(host, { type: 'CREATE_ROOM', codeLength: 6 });
  const guests = await Promise.all(Array.from({ length: GUESTS }, () => connect(url)));
  for (const guest of guests) await ask(guest, { type: 'JOIN_ROOM', code });
  const started = guests.map((guest) => once(guest, 'message'));
  host.send(JSON.stringify({ type: 'START_GAME' }));
  await Promise.all(started);
  return [host, ...guests];
}

async function openRoom(url: string, name: string): Promise<WebSocket[]> {
  const players = await Promise.all(Array.from({ length: GUESTS + 1 }, () => connect(url)));
  for (const player of players) player.send(name);
  return players;
}

async function connect(url: string): Promise<WebSocket> {
  const socket = new WebSocket(url, { perMessageDeflate: false });
  await once(socket, 'open');
  return socket;
}

async function ask(socket: WebSocket, message: object): Promise<{ code: string }> {
  socket.send(JSON.stringify(message));
  const [answer] = await once(socket, 'message');
  return JSON.parse(answer);
}
