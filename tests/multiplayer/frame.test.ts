/*
 * Checks the binary frames in which a host sends the state of a match to its guests. The sample
 * `snapshot` is encoded, then decoded, cut short, readdressed or damaged, and the result is
 * compared with what went in. One test builds a frame byte by byte instead, to cover forms that
 * the encoder doesn't choose. The relay's side is covered, too: it reads from the encoded bytes
 * alone for whom a frame is and whether it may be skipped. A refused frame decodes to null.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BDEF } from '../../src/match/world/buildings';
import { roll } from '../../src/match/world/random';
import type { EntityRecord, SentRecord } from '../../src/match/world/records/guest-records';
import type { Missile } from '../../src/match/world/records/strikes';
import { UDEF } from '../../src/match/world/units';
import { decodeSnapshotFrame, encodeSnapshotFrame, snapshotFrameRetarget } from '../../src/multiplayer/wire/frame';
import { type MissileRecord, missileRecord } from '../../src/multiplayer/wire/projectiles';
import { snapshotFrameCache } from '../../src/multiplayer/wire/shared-tick';
import type { Snapshot } from '../../src/multiplayer/wire/snapshot';
import { isSkippableFrame, targetSeats } from '../../src/relay/frames';

const tank: EntityRecord = {
  id: 7,
  type: 'TANK',
  x: 100.5,
  y: 6553.5,
  hp: 150,
  side: 'enemy4',
  state: 'attackground',
  facingAngle: -3.14,
  isBuilding: false,
};

/** Some values lie at or beyond the limits of the bytes that store them. */
const entities: EntityRecord[] = [
  tank,
  { ...tank, x: 6553.6, hp: 0.1, side: 'neutral', dead: true, dk: 'fire', dvx: -0.3 },
  { ...tank, x: -12.3, hp: -4, ammo: 65535, targetId: 4294967295, kills: 65536, vetLevel: 3, mh: 172.5 },
  { ...tank, hp: 65535, homeBaseId: null, deckSlot: null, turretAngle: 1.57, turretAngle2: 0.005, fu: 99, tl: 87 },
  { ...tank, hp: 65536, homeBaseId: 12, deckSlot: -1, cw: [-314, 157, 3, 180, 0], targetId2: 9, dta: 4, dtr: 2.3 },
  { ...tank, type: 'HIMARS', salvoLeft: 6, salvoReloading: true, salvoReloadPct: 0.29 },
  { ...tank, type: 'HIMARS', salvoLeft: 0, salvoReloading: false, salvoReloadPct: 0.333, ammoReloadTimer: 700 },
  { ...tank, type: 'TECH_CENTER', isBuilding: true, researchQueue: ['samRange'], icNet: 2, interceptCooldown: 0.07 },
  {
    ...tank,
    type: 'BUNKER',
    isBuilding: true,
    constructing: true,
    constructProgress: 3.25,
    powered: false,
    upgradeLevel: 4,
  },
];

const round = { x: 5, y: -6, vx: 12.34, vy: -400, angle: 1.5, side: 'enemy', age: 0.29 } as MissileRecord;

/**
 * Shared by the bomb and the shell below, which add their own fields. A `startY` of 1e6 lies far
 * outside what two bytes can hold.
 */
const thrown = { x: 1, y: 2, tx: 3, ty: 4, startX: -5, startY: 1e6, side: 'neutral', life: 0.5, travel: 1 } as const;

/**
 * The curly quotes in `elimTeams` take three bytes each in UTF-8, so that text has 8 characters
 * but 12 bytes. A length counted in characters would end the text too early.
 */
const snapshot: Snapshot = {
  type: 'SNAPSHOT',
  ht: 1234.567,
  full: true,
  slotOil: { player: 100.25 },
  tileMap: [0, 1, 2],
  gameTime: 61.002,
  timeScale: 1,
  elimTeams: ['s“enemy”'],
  missiles: [
    { ...round, smokeTimer: 0, speed: 1e7, phase: 'split', a2aShort: true },
    { ...round, x: 40000, angle: 0.123, phase: 'rising', tacticalMissile: true, attackerId: 3 },
  ],
  bombs: [{ ...thrown, torpedoBomb: false, moab: true }],
  shells: [{ ...thrown, arcH: 50.5, isGrenade: false, tankShell: true, heavyTankShell: true }],
  entities,
  keep: [3, 4294967295],
};

/** A copy as JSON would keep it, without undefined fields. */
const plain = (value: unknown) => JSON.parse(JSON.stringify(value));

// Each round sends a different set of the optional lists, because an absent list must not shift
// the ones after it. A missing `keep` comes back as an empty array, hence the default in the
// expected value.
test('a guest reads exactly what the host wrote', () => {
  const { keep, missiles, bombs, shells, ...bare } = snapshot;
  for (const lists of [{}, { keep }, { missiles }, { shells, keep }, { keep, missiles, bombs, shells }]) {
    const sent = { ...bare, ...lists };
    assert.deepEqual(plain(decodeSnapshotFrame(encodeSnapshotFrame(sent))), plain({ keep: [], ...sent }));
  }
});

test('a guest also reads valid frames that this game’s host never writes', () => {
  // The length counts characters, which equals the number of bytes only because the texts in this
  // test are ASCII. `number` is declared below, but exists by the time this function is called.
  const words = (text: string) => [number(text.length, 4), Buffer.from(text)];
  const number = (value: number, length: number) => {
    const bytes = Buffer.alloc(length);
    bytes.writeUIntLE(value, 0, length);
    return bytes;
  };
  // A type is sent as its place in the list of units followed by buildings, so the order of both
  // tables is part of the format.
  const codeOf = (type: string) => [...Object.keys(UDEF), ...Object.keys(BDEF)].indexOf(type);
  const double = Buffer.alloc(8);
  double.writeDoubleLE(1e12);
  const rest = { life: 0, travel: 2, startX: 0, startY: 0, tx: 1, ty: 2 };
  // `latin1` keeps `\xff` as a single byte; UTF-8 would turn it into two and shift the rest of the
  // frame.
  const frame = Buffer.concat([
    ...[Buffer.from('DVS1\xff', 'latin1'), ...words('{"type":"SNAPSHOT","_ht":7}')],
    // A wall at (0, 0) without a state. Its hit points are sent as a fraction, and its two speeds are skipped.
    ...[
      number(1, 4),
      number(9, 4),
      number(codeOf('WALL'), 2),
      Buffer.of(0, 255, 2 + 8 + 16),
      Buffer.alloc(8),
      Buffer.alloc(8),
    ],
    ...[number(0, 2), number(10, 2), number(20, 2)],
    number(0, 4),
    // A coasting missile as text, and a binary one whose speed needs eight bytes.
    ...[Buffer.of(1), number(2, 4), Buffer.of(3)],
    ...words(
      '{"x":1,"y":2,"vx":3,"vy":4,"angle":0,"side":"neutral","age":1,"phase":"coast","homingTargetId":null,"z":1}',
    ),
    ...[number(0b11_00_01_01_01_01_01_01_00, 6), ...[1, 2, 3, 4, 5].map((value) => number(value, 2))],
    ...[Buffer.of(1), number(100, 2), double, Buffer.of(7)],
    ...[Buffer.of(2), ...words('null')],
    ...[
      Buffer.of(1),
      number(1, 4),
      Buffer.of(3),
      ...words(JSON.stringify({ x: 1, y: 2, side: 'enemy', arcH: 5, ...rest })),
    ],
  ]);
  const read = decodeSnapshotFrame(frame)!;
  const { id, type, state, hp, isBuilding } = read.entities[0];
  assert.deepEqual([read.ht, id, type, state, hp, isBuilding], [7, 9, 'WALL', 'idle', 0, true]);
  const [coasting, fast] = read.missiles!;
  // The unknown field `z` is dropped, and a `homingTargetId` of null reads as absent.
  assert.deepEqual(
    [coasting.side, coasting.phase, coasting.homingTargetId, 'z' in coasting],
    ['neutral', 'coast', undefined, false],
  );
  // The bytes for `vx` hold 3 and read as 0.03, and those for `age` hold 100 and read as 1, since
  // both count hundredths.
  assert.deepEqual(
    [fast.x, fast.vx, fast.side, fast.age, fast.speed, fast.phase],
    [1, 0.03, 'player', 1, 1e12, 'dive'],
  );
  // The text `null` in place of the bombs means that the frame has none.
  assert.deepEqual([read.bombs, read.shells![0].arcH], [undefined, 5]);
});

// An `x` of 5.4 arrives as 5 and an angle of 1.49999 as 1.5, which gives back exactly `round`. The
// false and null fields aren't sent, and `attackerId` survives only beside `tacticalMissile`.
test('missiles are sent as precisely as a guest draws them, and tactical missiles with their launcher', () => {
  const missile = { ...round, x: 5.4, angle: 1.49999, siloNuke: false, attackerId: 3, homingTargetId: null } as Missile;
  const missiles = [missile, { ...missile, tacticalMissile: true }].map(missileRecord);
  const told = decodeSnapshotFrame(encodeSnapshotFrame({ ...snapshot, missiles }))?.missiles;
  assert.deepEqual(plain(told), [round, { ...round, tacticalMissile: true, attackerId: 3 }]);
});

// Both snapshots share the entity objects from the fourth on, so the second encoding can meet
// parts that the first left in the cache. `others` has them at other places in the list, which
// must not matter.
test('a frame that reuses cached parts equals a frame that is written anew', () => {
  const cache = snapshotFrameCache();
  const others = { ...snapshot, entities: entities.slice(3), seq: 4, keep: [] };
  for (const sent of [snapshot, others]) {
    assert.deepEqual(encodeSnapshotFrame(sent, 2, cache), encodeSnapshotFrame(sent, 2));
  }
});

test('the relay sees for whom a frame is and whether it must arrive', () => {
  const frame = encodeSnapshotFrame(snapshot, 2);
  const everybody = encodeSnapshotFrame({ ...snapshot, full: undefined, tileMap: undefined });
  const several = snapshotFrameRetarget(frame, 0b1010, true);
  // Seat 2 becomes the bit 1 << 2, or 0b100, and a frame without a seat is for everybody, 0xff.
  // The new target 0b1010 means seats 1 and 3.
  assert.deepEqual([frame, everybody, several].map(targetSeats), [0b100, 0xff, 0b1010]);
  // The frame with `full` and `tileMap` must arrive; the one without them may be skipped.
  assert.deepEqual([frame, everybody, several].map(isSkippableFrame), [false, true, false]);
  assert.deepEqual(decodeSnapshotFrame(several), decodeSnapshotFrame(frame));
});

test('a frame that was cut off is refused, unless the remaining bytes are a complete frame', () => {
  const frame = encodeSnapshotFrame(snapshot);
  const { missiles, bombs, shells, ...withKeep } = snapshot;
  // `keep` and the projectile lists end the frame and may be missing. A cut exactly where one of
  // these two shorter frames ends is therefore valid, while each other length must give null.
  const ends = [withKeep, { ...withKeep, keep: [] }].map((shorter) => encodeSnapshotFrame(shorter).length);
  for (let length = 0; length < frame.length; length++) {
    assert.equal(decodeSnapshotFrame(frame.subarray(0, length)) !== null, ends.includes(length), `${length} bytes`);
  }
});

test('a damaged frame gives a guest no impossible places, types or numbers', () => {
  const frame = encodeSnapshotFrame(snapshot);
  // The fixed start value makes each run damage the same bytes, so a failure can be repeated.
  const dice = { state: 1 };
  const draw = (below: number) => Math.floor(roll(dice) * below);
  for (let i = 0; i < 20_000; i++) {
    const changed = frame.slice();
    // Changes one to three bytes, since `left` starts at 0, 1 or 2 and the loop includes 0. About
    // half of the changes write 255, the others a random byte.
    for (let left = draw(3); left >= 0; left--) changed[draw(frame.length)] = draw(2) ? draw(256) : 255;
    const decoded = decodeSnapshotFrame(changed);
    // Refusing a damaged frame is as good as reading sound values from it.
    if (!decoded) continue;
    for (const entity of decoded.entities) assertSound(entity);
    for (const { x, y, vx, vy } of decoded.missiles ?? []) assert.ok([x, y, vx, vy].every(Number.isFinite));
  }

  // A text field in a frame can't replace a value that the frame stores as bytes.
  const forged = decodeSnapshotFrame(replaceText(replaceText(frame, '"tl":87', '"hp":""'), 'gameTime', 'entities'));
  // The fourth entity is the one with a `tl` of 87. Both replacements are as long as the text they
  // replace, 7 and 8 characters, so the lengths stored in the frame still fit.
  assert.equal(forged?.entities[3].hp, 65535);
  assert.equal(forged?.entities.length, entities.length);
});

function assertSound({ type, x, y, hp, side, state, isBuilding, dead }: EntityRecord | SentRecord): void {
  assert.ok(Number.isFinite(hp));
  // With a huge position, a loop over the tiles of an entity would never end.
  assert.ok(Math.abs(x) < 1e5 && Math.abs(y) < 1e5);
  // The flag and the type must agree, or the type would be looked up in the wrong table.
  assert.ok(isBuilding ? type in BDEF : type in UDEF);
  assert.ok(side && state);
  assert.ok(dead === undefined || dead === true);
}

/**
 * Latin-1 maps each byte to one character and back, so bytes that aren't text survive the round
 * trip. Only the first occurrence of `from` is replaced.
 */
function replaceText(frame: Uint8Array, from: string, to: string): Uint8Array {
  return Buffer.from(Buffer.from(frame).toString('latin1').replace(from, to), 'latin1');
}
