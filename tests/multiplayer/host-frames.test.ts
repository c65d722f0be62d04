import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carryOut } from '../../src/match/order';
import { startHeadlessMatch } from '../../src/match/start';
import { stepHeadlessMatch } from '../../src/match/step';
import { canSeeFor, sightOf } from '../../src/match/vision/fog';
import { getById, makeBuilding, makeUnit } from '../../src/match/world/entity';
import { type SeatKey, SLOT_SIDES, T_GRASS, TILE } from '../../src/match/world/match-setup';
import { random } from '../../src/match/world/random';
import type { Point } from '../../src/match/world/records/geometry';
import type { SentRecord } from '../../src/match/world/records/guest-records';
import { field, ground } from '../../src/match/world/state';
import { areAllies, seatTeamKey } from '../../src/match/world/teams';
import { mpHostSnapshotTick } from '../../src/multiplayer/host/pacing';
import { hosting } from '../../src/multiplayer/net';
import { decodeSnapshotFrame } from '../../src/multiplayer/wire/frame';
import type { SentSnapshot } from '../../src/multiplayer/wire/snapshot';
import { addToSum, emptySum, sumUp } from '../../src/multiplayer/wire/world-sum';
import { isSkippableFrame, targetSeats } from '../../src/relay/frames';
import { hostMatch, sent } from '../../tools/online/headless-host';

const SIDES = ['player', 'player2', 'enemy'] as const;
const ARMY = ['TANK', 'INFANTRY', 'ROCKET_LAUNCHER', 'ARTILLERY', 'HELICOPTER', 'SCOUT', 'SNIPER', 'SCUD'] as const;
const BATTLE_SECONDS = 40;

/** Ids begin here, so that no other number in a frame can be mistaken for an id. */
const FIRST_ID = 0x3b9a0000;

/** Three armies roam a meadow, meet, fight and lose sight of each other. Two of them are led by guests. */
function* battle(): Generator<{ seat: SeatKey; frame: Uint8Array; snapshot: SentSnapshot }> {
  startHeadlessMatch({ seed: 3, localSide: 'player', seats: Array(SIDES.length).fill({ type: 'human' }) });
  hostMatch();
  ground.tileMap = ground.tileMap!.map(() => T_GRASS);
  for (const entity of field.entities) entity.id += FIRST_ID;
  field.entityMap = new Map(field.entities.map((entity) => [entity.id, entity]));
  field.nextEntityId += FIRST_ID;
  for (const side of SIDES) {
    for (let i = 0; i < 40; i++) makeUnit(ARMY[i % ARMY.length], somewhere(), somewhere(), side);
    for (let i = 0; i < 8; i++) makeBuilding('BARRACKS', Math.floor(somewhere() / TILE), 30 + 12 * i, side);
  }
  for (let step = 0; step < BATTLE_SECONDS * 60; step++) {
    if (step % 240 === 0) for (const side of SIDES) roam(side);
    stepHeadlessMatch();
    mpHostSnapshotTick(1 / 60);
    for (const frame of sent.splice(0)) {
      const seat = SLOT_SIDES[Math.log2(targetSeats(frame))];
      yield { seat, frame, snapshot: decodeSnapshotFrame(frame)! };
    }
  }
}

function somewhere(): number {
  return (0.2 + 0.6 * random()) * ground.WORLD_W;
}

function roam(side: SeatKey): void {
  const army = field.entities.filter((entity) => entity.side === side && !entity.isBuilding && random() < 0.5);
  const unitIds = army.map((unit) => unit.id);
  carryOut({ action: 'MOVE', unitIds, wx: somewhere(), wy: somewhere(), attackMove: true }, side);
}

/** A guest may be told of things this far out of sight, in px: the host adds three tiles, and its grid is coarse. */
const SLACK = 8 * TILE;

function isInSight(seat: SeatKey, { x, y }: Point, slack = SLACK): boolean {
  return field.entities.some(
    (eye) => canSeeFor(seatTeamKey(seat), eye) && Math.hypot(eye.x - x, eye.y - y) <= sightOf(eye) * TILE + slack,
  );
}

test('a guest is told nothing about an enemy that its team has never seen', () => {
  const known = new Map(SIDES.map((side) => [side as SeatKey, new Set<number>()]));
  let secrets = 0;
  for (const { seat, frame, snapshot } of battle()) {
    const seen = known.get(seat)!;
    for (const entity of field.entities) {
      if (areAllies(entity.side, seat) || isInSight(seat, entity)) seen.add(entity.id);
      else if (!seen.has(entity.id)) secrets++;
    }
    // The id of a target may be sent even if the guest doesn't know the target: an id alone reveals nothing.
    const aims = new Set<unknown>(snapshot.entities.flatMap(({ targetId, targetId2 }) => [targetId, targetId2]));
    for (const id of idsIn(frame)) assert.ok(seen.has(id) || aims.has(id), `${seat} reads of ${describe(id)}`);
    for (const place of placesIn(snapshot, seat)) {
      assert.ok(isInSight(seat, place), `${seat} reads of ${JSON.stringify(place)}`);
    }
    for (const side in snapshot.slotOil as object) {
      assert.ok(areAllies(side as SeatKey, seat), `${seat} reads of the oil of ${side}`);
    }
    // A guest is told of a missile up to a second before the missile comes into sight.
    for (const { side, x, y, vx, vy } of snapshot.missiles ?? []) {
      assert.ok(areAllies(side, seat) || isInSight(seat, { x, y }, SLACK + Math.hypot(vx, vy)));
    }
  }
  assert.ok(secrets > 0);
});

function describe(id: number): string {
  const { type, side } = getById(id) ?? {};
  return `${id}, a ${type} of ${side}`;
}

/** The places where shots are fired and hit, and the positions and origins of enemy shells and bombs. */
function placesIn({ bombs = [], shells = [], attacks = [], impacts = [] }: SentSnapshot, seat: SeatKey): Point[] {
  const thrown = [...bombs, ...shells].filter(({ side }) => !areAllies(side, seat));
  const origins = thrown.map(({ startX, startY }) => ({ x: startX, y: startY }));
  return [...thrown, ...origins, ...(attacks as Point[]), ...(impacts as Point[])];
}

/** Every id that stands in the raw bytes, as a number or as text. */
function idsIn(frame: Uint8Array): number[] {
  const bytes = Buffer.from(frame.buffer, frame.byteOffset, frame.length);
  const ids: number[] = [];
  for (let at = bytes.indexOf('9a3b', 0, 'hex'); at >= 2; at = bytes.indexOf('9a3b', at + 1, 'hex')) {
    ids.push(bytes.readUInt32LE(at - 2));
  }
  const texts = bytes.toString('latin1').matchAll(/\b999\d{6}\b/g);
  return [...ids, ...Array.from(texts, ([text]) => Number(text))].filter((id) => id < field.nextEntityId);
}

/** The record that the guest has of an entity, as far as the host knows. */
function believed(seat: SeatKey, id: number): unknown {
  return hosting.mpSeatKnown.get(seat)!.held.get(id);
}

/** A record without `deadTimer`, which is sent only when a guest first learns of a death. */
function plain(record: unknown): object {
  const { deadTimer, ...rest } = JSON.parse(JSON.stringify(record));
  return rest;
}

test('the host knows exactly what each guest knows, whatever frames the relay skips', () => {
  const held = new Map(SIDES.map((side) => [side as SeatKey, new Map<number, SentRecord>()]));
  let skippable = 0;
  for (const { seat, frame, snapshot } of battle()) {
    // Two of three skippable frames never arrive.
    if (isSkippableFrame(frame) && ++skippable % 3 > 0) continue;
    const world = held.get(seat)!;
    if (snapshot.reset) world.clear();
    for (const record of snapshot.entities) world.set(record.id, record);
    for (const id of (snapshot.removed ?? []) as number[]) world.delete(id);
    if (!snapshot.full) continue;
    const named = [...snapshot.entities.map(({ id }) => id), ...snapshot.keep];
    assert.deepEqual(named.sort(), [...world.keys()].sort());
    for (const id of snapshot.keep) assert.deepEqual(plain(world.get(id)), plain(believed(seat, id)));
    const sum = emptySum();
    for (const record of world.values()) if (!record.dead) addToSum(sum, record);
    assert.equal(sumUp(sum, snapshot.slotOil as object), snapshot.stateHash);
    for (const entity of field.entities) {
      const mustKnow = !entity.dead && isInSight(seat, entity, -TILE);
      assert.ok(world.has(entity.id) || !mustKnow, `${seat} misses ${describe(entity.id)}`);
    }
  }
});
