import { Encoder } from 'cbor-x';
import { Packr } from 'msgpackr';
import { startHeadlessMatch } from '../../src/match/start';
import { stepHeadlessMatch } from '../../src/match/step';
import { SLOT_SIDES } from '../../src/match/world/match-setup';
import { clock, field, sides, view } from '../../src/match/world/state';
import { entityHash, serializeEntity } from '../../src/multiplayer/wire/entity-records';
import { decodeSnapshotFrame, encodeSnapshotFrame } from '../../src/multiplayer/wire/frame';
import { bombRecord, missileRecord, shellRecord } from '../../src/multiplayer/wire/projectiles';
import type { Snapshot } from '../../src/multiplayer/wire/snapshot';
import { type Figures, race } from './figures';

const ENTITIES = 1500;
/** Four seconds of 15 snapshots. The first of each second is full, the others hold only the entities that changed. */
const SNAPSHOTS = 60;
const SNAPSHOTS_PER_SECOND = 15;
const STEPS_PER_SNAPSHOT = 4;
const ROUNDS = 30;

/** What a snapshot of eight sides with 1,500 entities costs to write, read and send, compared with general codecs. */
export async function benchFrames(): Promise<Figures> {
  const snapshots = recordMatch();
  const ours = costOf(snapshots, (snapshot) => encodeSnapshotFrame(snapshot), decodeSnapshotFrame);
  // Both codecs do best when they may remember the shapes of all objects.
  const msgpack = new Packr({ structures: [], maxSharedStructures: 1000 });
  const cbor = new Encoder({ structures: [], maxSharedStructures: 1000 });
  const peers: Record<string, Cost> = {
    msgpackr: costOf(
      snapshots,
      (snapshot) => msgpack.pack(snapshot),
      (frame) => msgpack.unpack(frame),
    ),
    'cbor-x': costOf(
      snapshots,
      (snapshot) => cbor.encode(snapshot),
      (frame) => cbor.decode(frame),
    ),
  };
  const raceFor = (figure: keyof Cost) => {
    const [name, best] = Object.entries(peers).reduce((a, b) => (b[1][figure] < a[1][figure] ? b : a));
    return race(ours[figure], best[figure], name);
  };
  return { frameEncode: raceFor('encodeMs'), frameDecode: raceFor('decodeMs'), frameKB: raceFor('kB') };
}

/** The cost of an average snapshot. */
interface Cost {
  encodeMs: number;
  decodeMs: number;
  kB: number;
}

function costOf(
  snapshots: Snapshot[],
  encode: (snapshot: Snapshot) => Uint8Array,
  decode: (frame: Uint8Array) => unknown,
): Cost {
  let encodeMs = Number.POSITIVE_INFINITY;
  let decodeMs = Number.POSITIVE_INFINITY;
  let frames: Uint8Array[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const begin = performance.now();
    frames = snapshots.map(encode);
    const middle = performance.now();
    frames.forEach(decode);
    encodeMs = Math.min(encodeMs, (middle - begin) / SNAPSHOTS);
    decodeMs = Math.min(decodeMs, (performance.now() - middle) / SNAPSHOTS);
  }
  return { encodeMs, decodeMs, kB: frames.reduce((sum, frame) => sum + frame.length, 0) / 1024 / SNAPSHOTS };
}

/** Snapshots of a match between computers, as its host sends them to a guest that sees everything. */
function recordMatch(): Snapshot[] {
  Object.assign(view, { viewW: 0, viewH: 0 });
  const seats = SLOT_SIDES.map(() => 'normal' as const);
  startHeadlessMatch({ seed: 5, mapMode: 'continental', mapSize: 'large', seats, startingOil: 1e6, oilRich: true });
  while (field.entities.length < ENTITIES) stepHeadlessMatch();
  const sent = new Map<number, number>();
  return Array.from({ length: SNAPSHOTS }, (_, i) => {
    for (let step = 0; step < STEPS_PER_SNAPSHOT; step++) stepHeadlessMatch();
    return takeSnapshot(i % SNAPSHOTS_PER_SECOND === 0, sent);
  });
}

/** `sent` holds each entity's hash when it was last sent. */
function takeSnapshot(isFull: boolean, sent: Map<number, number>): Snapshot {
  const news = field.entities.filter((entity) => {
    const hash = entityHash(entity);
    const isNews = isFull || sent.get(entity.id) !== hash;
    sent.set(entity.id, hash);
    return isNews;
  });
  return {
    type: 'SNAPSHOT',
    ht: clock.gameTime * 1000,
    full: isFull || undefined,
    slotOil: { ...sides.slotOil },
    techResearch: isFull ? structuredClone(sides.techResearch) : undefined,
    gameTime: clock.gameTime,
    timeScale: 1,
    missiles: field.missiles.map(missileRecord),
    bombs: field.bombs.map(bombRecord),
    shells: field.shells.map(shellRecord),
    entities: news.map(serializeEntity),
  };
}
