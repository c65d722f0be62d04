import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { noteBlast } from '../../src/match/effects/blasts';
import { civGuestTick } from '../../src/match/movement/civilians';
import { makeBuilding, makeUnit, type Stray } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { distBetween } from '../../src/match/world/geometry';
import { hooks } from '../../src/match/world/hooks';
import { clock, field, ground } from '../../src/match/world/state';
import { DT, drive, flood, newStage, run } from './stage';

beforeEach(() => newStage());

test('animals flee from bases and explosions, and otherwise wander about', () => {
  const base = makeBuilding('BARRACKS', 30, 30, 'player');
  const sheep = makeUnit('SHEEP', base.x + 100, base.y, 'neutral') as Stray;
  run(DT);
  assert.ok(sheep.creature.critterFleeing && sheep.state === 'moving');
  assert.ok(distBetween(sheep.path.at(-1)!, base) > 330);

  const rabbit = makeUnit('RABBIT', 3000, 3000, 'neutral') as Stray;
  run(20, () => rabbit.state === 'moving');
  assert.ok(rabbit.state === 'moving' && !rabbit.creature.critterFleeing);
  run(20, () => rabbit.state === 'idle');
  const blast = { x: rabbit.x + 60, y: rabbit.y };
  noteBlast(blast.x, blast.y);
  run(0.3);
  assert.ok(rabbit.creature.critterFleeing);
  run(8, () => rabbit.state === 'idle');
  assert.ok(distBetween(rabbit, blast) > 120);
});

test('the two civilians walk and exercise, only one of them talks at a time, and a dead one is silent', () => {
  const heard: string[] = [];
  hooks.playCivMumble = (name) => void heard.push(name);
  hooks.stopCivMumble = () => void heard.push('-');
  try {
    const [ommet, varlo] = ['Ommet', 'Varlo'].map((civName, i) =>
      give(makeUnit('CIVILIAN', 2560 + 24 * i, 2560, 'neutral'), { civName, civWander: true }),
    ) as [Stray, Stray];
    heard.length = 0;
    run(DT);
    assert.equal(heard.length, 1);
    assert.ok(ommet.creature.civBubble && varlo.creature.civBubble);

    const acts = new Set<string | null>();
    let fastest = 0;
    run(400, () => {
      acts.add(ommet.creature.civAct);
      if (ommet.creature.civAct === 'jog') fastest = Math.max(fastest, Math.hypot(ommet.vx, ommet.vy) / DT);
      return false;
    });
    assert.deepEqual([...acts].sort(), ['jog', 'laptop', 'pushups', null].sort());
    assert.ok(fastest > 60, `${fastest}`);
    assert.ok(distBetween(ommet, { x: 2560, y: 2560 }) < 1500);

    for (const [i, civilian] of [ommet, varlo].entries()) {
      give(civilian, { x: 2560 + 20 * i, y: 2560, state: 'idle', path: [], civAct: null, civBubble: null });
      civilian.creature.civWanderTimer = 20;
    }
    run(DT);
    const talker = heard.at(-1) === 'Ommet' ? ommet : varlo;
    talker.dead = true;
    run(DT);
    assert.equal(heard.at(-1), '-');
  } finally {
    hooks.playCivMumble = undefined;
    hooks.stopCivMumble = undefined;
  }
});

test('a guest recognises the two civilians by their ids, and a jog by its speed', () => {
  const varlo = makeUnit('CIVILIAN', 1000, 1000, 'neutral') as Stray;
  const ommet = makeUnit('CIVILIAN', 1100, 1000, 'neutral') as Stray;
  varlo.id = 90;
  ommet.id = 80;
  civGuestTick(varlo, 2);
  assert.deepEqual([ommet.creature.civName, varlo.creature.civName], ['Ommet', 'Varlo']);
  clock.simDt = DT;
  for (const [speed, act] of [
    [30, null],
    [66, 'jog'],
    [30, null],
  ] as const) {
    ommet.state = 'moving';
    ommet.vx = speed * DT;
    for (let i = 0; i < 60; i++) civGuestTick(ommet, DT);
    assert.equal(ommet.creature.civAct, act, `${speed}`);
  }
});

test('a tank leaves tracks every 8 px, an ACV exhaust on land and a wake on water', () => {
  const tank = makeUnit('TANK', 1000, 1000, 'player');
  Object.assign(tank, { facingAngle: 0 });
  drive(tank, 2000, 1000);
  run(5);
  const xs = field.tracks.map((mark) => mark.x);
  assert.ok(xs.length > 20);
  for (let i = 1; i < xs.length; i++) assert.ok(xs[i] - xs[i - 1] >= 8 && xs[i] - xs[i - 1] < 9);

  tank.dead = true;
  const acv = makeUnit('ACV', 100, 300, 'player');
  Object.assign(acv, { facingAngle: 0 });
  const puffs = () => field.effects.filter((effect) => effect.type === 'exhaust').length;
  Object.assign(field, { effects: [] });
  drive(acv, 900, 300);
  run(3);
  const ashore = puffs();
  assert.ok(ashore > 0 && field.wakes.length === 0);
  flood();
  ground.buildingGrid!.fill(0);
  run(3);
  assert.ok(puffs() <= ashore && field.wakes.length > 5, `${puffs()} ${ashore} ${field.wakes.length}`);
  assert.ok(field.wakes.every((particle) => particle.uid === acv.id && particle.spd > 8));
});
