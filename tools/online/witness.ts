import { decodeSnapshotFrame } from '../../src/multiplayer/wire/frame';
import { isSkippableFrame } from '../../src/relay/frames';

/*
 * Runs in the page of every player and notes what the game does and shows, so that the pages can be compared. For this,
 * it replaces only the hooks for the connection and the clock.
 */

/** Where a living entity is, and its hit points. */
export interface Standing {
  id: number;
  x: number;
  y: number;
  hp: number;
}

/** All living entities at the moment `ht`, in ms on the host's clock. */
export interface World {
  ht: number;
  living: Standing[];
}

/** A guest's world as it stands after a full snapshot. */
interface Holding extends World {
  /** Ids that are only in the snapshot, and ids that are only in the guest's world. */
  missing: number[];
  extra: number[];
}

const emptyNotes = () => ({
  /** The ms that the host needed for each snapshot tick, and the ms that a guest needed for each snapshot. */
  tickMs: [] as number[],
  applyMs: [] as number[],
  /** The host's world at each full tick. */
  worlds: [] as World[],
  /** A guest's world after each full snapshot, and what its screen showed for the same moment a little later. */
  holdings: [] as Holding[],
  pictures: [] as World[],
  displayFrames: 0,
});

export type Notes = ReturnType<typeof emptyNotes>;

export const notes = emptyNotes();

/** Forgets what was noted while the match began. */
export function noteAnew(): void {
  Object.assign(notes, emptyNotes());
}

/** Begins to watch. Has to be called before the machine connects. */
export function watch(): void {
  const { machine } = drovane;
  const { openSocket, now } = machine;
  machine.openSocket = (address, listener) => {
    const socket = openSocket(address, { ...listener, onBytes: (bytes) => watchSnapshot(bytes, listener.onBytes) });
    const unsentBytes = () => {
      beginHostPass();
      return socket.unsentBytes();
    };
    return { ...socket, unsentBytes };
  };
  machine.now = () => {
    endHostPass();
    return now();
  };
  requestAnimationFrame(watchPicture);
}

// ---------------------------------------------------------------- the host

let passBegan = 0;
let tick = 0;

/** A host's pass first reads the socket's unsent bytes and finally the clock, so both hooks together time the pass. */
function beginHostPass(): void {
  passBegan ||= performance.now();
}

function endHostPass(): void {
  if (passBegan === 0) return;
  const ms = performance.now() - passBegan;
  passBegan = 0;
  const { mpVisionTick, mpFullSnapCounter } = drovane.hosting;
  if (mpVisionTick !== tick) {
    tick = mpVisionTick;
    notes.tickMs.push(0);
    if (mpFullSnapCounter === 0) notes.worlds.push({ ht: drovane.clock.animTick * 1000, living: theLiving() });
  }
  if (notes.tickMs.length > 0) notes.tickMs[notes.tickMs.length - 1] += ms;
}

/** The living entities. On a guest, other sides' buildings are left out, because they may be shown as last seen. */
function theLiving(): Standing[] {
  const { isHost, localSide } = drovane.match;
  const living: Standing[] = [];
  for (const { id, x, y, hp, guest, dead, isBuilding, side } of drovane.field.entities) {
    const isMemory = isBuilding && !isHost && side !== localSide;
    // On a guest, a building's `hp` glides to the value that the host has sent.
    if (!dead && !isMemory) living.push({ id, x, y, hp: isHost ? hp : (guest?.mpWireHp ?? hp) });
  }
  return living;
}

// ---------------------------------------------------------------- a guest

function watchSnapshot(bytes: Uint8Array, take: (bytes: Uint8Array) => void): void {
  const began = performance.now();
  take(bytes);
  notes.applyMs.push(performance.now() - began);
  if (!drovane.clock.gameRunning || isSkippableFrame(bytes)) return;
  const { full, entities, keep } = decodeSnapshotFrame(bytes)!;
  if (!full) return;
  const told = new Set([...entities.map(({ id }) => id), ...keep]);
  const held = drovane.field.entityMap;
  const ht = drovane.following.mpLatestHt;
  notes.holdings.push({
    ht,
    living: theLiving(),
    missing: [...told].filter((id) => !held.has(id)),
    extra: [...held.keys()].filter((id) => !told.has(id)),
  });
  awaited.push(ht);
}

/** The last worlds that the screen showed, and the moments of full snapshots that it hasn't reached yet. */
const pictures: World[] = [];
const awaited: number[] = [];
const PICTURES_KEPT = 60;

function watchPicture(): void {
  requestAnimationFrame(watchPicture);
  notes.displayFrames++;
  const ht = drovane.following.mpRenderHt;
  if (ht === 0 || ht === pictures.at(-1)?.ht) return;
  pictures.push({ ht, living: theLiving() });
  if (pictures.length > PICTURES_KEPT) pictures.shift();
  while (awaited[0] <= ht) notePicture(awaited.shift()!);
}

/** Works out what was shown at exactly this moment, from the pictures before and after it. */
function notePicture(ht: number): void {
  const next = pictures.findIndex((picture) => picture.ht >= ht);
  if (next < 1) return;
  const [before, after] = [pictures[next - 1], pictures[next]];
  const share = (ht - before.ht) / (after.ht - before.ht);
  const from = new Map(before.living.map((one) => [one.id, one]));
  const living = after.living.map((to) => {
    const { x, y } = from.get(to.id) ?? to;
    return { ...to, x: x + (to.x - x) * share, y: y + (to.y - y) * share };
  });
  notes.pictures.push({ ht, living });
}
