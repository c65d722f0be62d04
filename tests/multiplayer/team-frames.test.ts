import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { startHeadlessMatch } from '../../src/match/start';
import { stepHeadlessMatch } from '../../src/match/step';
import { makeMissile } from '../../src/match/strikes/missile';
import { vanish } from '../../src/match/world/entity';
import { SLOT_SIDES } from '../../src/match/world/match-setup';
import type { ImpactEvent } from '../../src/match/world/records/guest-records';
import { getSlot } from '../../src/match/world/seats';
import { cheats, clock, field, match } from '../../src/match/world/state';
import { mpRecordImpact } from '../../src/multiplayer/host/events';
import { mpHostSnapshotTick, mpSendAnew, mpSendSnapshot } from '../../src/multiplayer/host/pacing';
import { net, shared } from '../../src/multiplayer/net';
import { decodeSnapshotFrame } from '../../src/multiplayer/wire/frame';
import type { SentSnapshot } from '../../src/multiplayer/wire/snapshot';
import { targetSeats } from '../../src/relay/frames';
import { hostMatch, sent } from '../../tools/online/headless-host';
import { make, openMeadow } from '../every-order';

beforeEach(() => {
  openMeadow();
  hostMatch();
});

/** The frames of the next tick, by the seats that get them. */
function nextTick(): Record<string, SentSnapshot> {
  mpSendSnapshot();
  return Object.fromEntries(
    sent.splice(0).map((frame) => {
      const seats = SLOT_SIDES.filter((_, i) => targetSeats(frame) & (1 << i));
      return [seats.join('+'), decodeSnapshotFrame(frame)!];
    }),
  );
}

test('guests aren’t told what an enemy base plans, nor what changes there out of sight', () => {
  const barracks = make('BARRACKS', 'player', { trainQueue: ['MEDIC', 'SNIPER'], rallyPoint: { x: 9, y: 9 } });
  const scout = make('SCOUT', 'player2', { x: barracks.x + 100, y: barracks.y });
  const told = () => nextTick().player2.entities.find(({ id }) => id === barracks.id);
  const { hp } = barracks;
  const inSight = told();
  assert.deepEqual([inSight?.hp, inSight?.trainQueue, inSight?.rallyPoint], [hp, ['MEDIC', 'MEDIC'], undefined]);

  scout.x += 2000;
  assert.deepEqual(told()?.trainQueue, undefined);
  barracks.hp = 100;
  for (let tick = 0; tick < 80; tick++) assert.equal(told()?.hp ?? hp, hp);
  scout.x -= 2000;
  assert.equal(told()?.hp, 100);
});

test('a unit that is removed without dying just disappears for guests', () => {
  const soldier = make('INFANTRY', 'player2');
  nextTick();
  vanish(soldier);
  const { entities, removed } = nextTick().player2;
  assert.deepEqual([entities, removed], [[], [soldier.id]]);
});

test('guests aren’t told the targets of enemy missiles, nor how many a launcher has left', () => {
  const { x, y } = make('SCOUT', 'player2');
  const launcher = make('TACTICAL_LAUNCHER', 'player', { x, y, strikeQueue: [{ targetId: 5, wx: 0, wy: 0 }] });
  const flight = { x, y, vx: 900, damage: 1, aoe: 1, age: 1.25, tacticalMissile: true, homingTargetId: 5 };
  field.missiles = (['player', 'player2'] as const).map((side) => makeMissile({ ...flight, side }));
  clock.gameTime = 42;
  const { entities, missiles } = nextTick().player2;
  const told = entities.find(({ id }) => id === launcher.id)!;
  assert.deepEqual([told.ammo, told.sq], [0, undefined]);
  const tale = missiles!.map(({ side, age, homingTargetId }) => [side, age, homingTargetId]);
  assert.deepEqual(tale, [
    ['player', 42, undefined],
    ['player2', 1.25, 5],
  ]);
});

test('allies get the same frames, and if one has missed some, both get the whole world again', () => {
  const summary = () =>
    Object.entries(nextTick()).map(([seats, { reset, tileMap }]) => {
      return [seats, reset && 'reset', tileMap && 'ground'].filter(Boolean).join(' ');
    });
  for (const side of ['player2', 'enemy'] as const) getSlot(side)!.team = 1;
  assert.deepEqual(summary(), ['player2+enemy reset ground']);
  assert.deepEqual(summary(), ['player2+enemy']);
  assert.deepEqual(Object.keys(nextTick()['player2+enemy'].slotOil as object), ['player2', 'enemy']);
  mpSendAnew('enemy', true);
  assert.deepEqual(summary(), ['player2 reset', 'enemy reset ground']);

  shared.mpDisconnectGrace.set('enemy', 1);
  assert.deepEqual(summary(), ['player2']);
  shared.mpDisconnectGrace.clear();
  assert.deepEqual(summary(), ['player2+enemy reset']);

  match.mpAllowCheats = true;
  cheats.revealSides.add('player2');
  assert.deepEqual(summary(), ['player2 reset', 'enemy']);
  net.mpRelayMask = false;
  cheats.revealSides.clear();
  assert.deepEqual(summary(), ['player2 reset', 'enemy reset']);
});

test('guests are told of hidden units only when they detect them', () => {
  const trials = [
    ['B2', 'SCOUT', 150, true],
    ['B2', 'SCOUT', 250, false],
    ['SUBMARINE', 'DESTROYER', 300, true],
    ['SUBMARINE', 'BATTLESHIP', 100, false],
    ['ZEUS_SUB', 'DESTROYER', 100, false],
  ] as const;
  const ids = trials.map(([hidden, hunter, distance], i) => {
    const place = { x: 500 + 1000 * i, y: 3000 };
    make(hunter, 'player2', { ...place, x: place.x + distance });
    return make(hidden, 'player', { ...place, subSurfaced: false }).id;
  });
  stepHeadlessMatch();
  const told = nextTick().player2.entities.map(({ id }) => id);
  for (const [i, trial] of trials.entries()) assert.equal(told.includes(ids[i]), trial[3], trial.join());
});

test('guests are told of an unseen blast only if they hear it or are hit', () => {
  const far = { x: 4000, y: 4000 };
  const tank = make('TANK', 'player2');
  const near = { x: tank.x, y: tank.y };
  const trials: [ImpactEvent, object?][] = [
    [{ t: 'missile', ...far }],
    [
      { t: 'missile', ...near },
      { t: 'missile', ...near },
    ],
    [
      { t: 'missile', ...far, nuke: true },
      { t: 'missile', ...far, nuke: true },
    ],
    [{ t: 'moab', ...far, hit: ['enemy'] }],
    [
      { t: 'moab', ...far, hit: ['player2'] },
      { t: 'moab', ...far },
    ],
  ];
  for (const [event] of trials) mpRecordImpact(event);
  stepHeadlessMatch();
  const told = trials.flatMap(([, seen]) => seen ?? []);
  assert.deepEqual(nextTick().player2.impacts, told);
});

test('out of sight, guests see their own missiles, but neither fallout nor an enemy’s missile', () => {
  const { x, y } = make('TANK', 'player2');
  const cloud = { radius: 60, damage: 6, duration: 20, age: 0, seed: 1 };
  const rest = { dotTimer: 0, side: 'player', nuke: true, attackerId: 0 } as const;
  field.radiationClouds = [
    { x, y },
    { x: 4000, y: 4000 },
  ].map((place) => ({ ...place, ...cloud, ...rest }));
  const launch = { x: 4000, y: 4000, damage: 1, aoe: 1 };
  field.missiles = (['player', 'player2'] as const).map((side) => makeMissile({ ...launch, side }));
  const { radClouds, missiles } = nextTick().player2;
  assert.deepEqual([radClouds, missiles?.map(({ side }) => side)], [[{ x, y, ...cloud }], ['player2']]);
});

test('when too many missiles are in sight, guests are told of the heaviest first, then of their own', () => {
  const { x, y } = make('TANK', 'player2');
  const launch = { x, y, damage: 1, aoe: 1 };
  field.missiles = [
    ...Array.from({ length: 100 }, () => makeMissile({ ...launch, side: 'player' })),
    ...Array.from({ length: 90 }, () => makeMissile({ ...launch, side: 'player2' })),
    ...Array.from({ length: 10 }, () => makeMissile({ ...launch, side: 'player', scudMissile: true })),
  ];
  const told = nextTick().player2.missiles!.map(({ side, scudMissile }) => (scudMissile ? 'scud' : side));
  const expected = [...Array(10).fill('scud'), ...Array(90).fill('player2'), ...Array(50).fill('player')];
  assert.deepEqual(told, expected);
});

test('seven guests get fifteen frames a second, never many at once, and fewer while the line is slow', () => {
  startHeadlessMatch({ seats: SLOT_SIDES.map(() => ({ type: 'human' })) });
  let unsent = 0;
  net.mpWs!.unsentBytes = () => unsent;
  const watch = () => {
    const counts = Array.from({ length: 600 }, () => {
      mpHostSnapshotTick(1 / 60);
      return sent.splice(0).length;
    });
    const perGuest = counts.reduce((sum, count) => sum + count) / 7;
    return { aSecond: Math.round(perGuest / 10), atOnce: Math.max(...counts) };
  };
  assert.deepEqual(watch(), { aSecond: 15, atOnce: 4 });
  unsent = 400_000;
  assert.deepEqual(watch(), { aSecond: 4, atOnce: 1 });
  unsent = 3_000_000;
  assert.equal(watch().aSecond, 0);
});
