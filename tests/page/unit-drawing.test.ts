import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { leaveMarks } from '../../src/match/movement/ground-marks';
import { makeUnit, type Unit } from '../../src/match/world/entity';
import { type Fields, give } from '../../src/match/world/fields';
import { Death } from '../../src/match/world/records/death';
import { TECH_RESEARCH } from '../../src/match/world/research';
import { openingSlots } from '../../src/match/world/seats';
import { clock, debug, field, fog, frame, ground, match, perSeat, sides, view } from '../../src/match/world/state';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { artRand } from '../../src/page/drawing/art-noise';
import { drawUnit } from '../../src/page/drawing/field/units';
import { surface } from '../../src/page/drawing/surface';
import type { UnitLook } from '../../src/page/drawing/types';
import { UNIT_PAINTERS } from '../../src/page/drawing/units/dispatch';
import { treadPhase } from '../../src/page/drawing/units/hull';

/** A canvas context that accepts every call and remembers the properties that are set on it. */
const blindSurface = new Proxy({} as Record<string | symbol, unknown>, {
  get: (kept, name) => (name in kept ? kept[name] : () => blindSurface),
}) as unknown as CanvasRenderingContext2D;

beforeEach(() => {
  surface.ctx = blindSurface;
  debug.lodEnabled = false;
  match.gameSlots = openingSlots();
  sides.techResearch = perSeat(() => Object.fromEntries(Object.keys(TECH_RESEARCH).map((key) => [key, 0])) as never);
  ground.tileMap = new Uint8Array(ground.MAP_W * ground.MAP_H);
  fog.fogMap = new Uint8Array(ground.MAP_W * ground.MAP_H).fill(2);
  field.entities = [];
  clock.gameTime = 100;
  frame.detectedSubIds.clear();
  view.camX = 1000;
  view.camY = 1000;
});

/** What the painter of the unit is given, or null when the unit isn't painted. */
function painted(unit: Unit): { x: number; y: number; look: UnitLook } | null {
  const painter = UNIT_PAINTERS[unit.type];
  let seen: ReturnType<typeof painted> = null;
  UNIT_PAINTERS[unit.type] = (_e, s, look) => {
    seen = { x: s.x, y: s.y, look: { ...look } };
  };
  drawUnit(unit);
  UNIT_PAINTERS[unit.type] = painter;
  assert.equal(surface.ctx.globalAlpha ?? 1, 1, 'the surface is opaque again');
  return seen;
}

test('a unit is drawn only while there is something to see, and fades after its death', () => {
  const cases: [what: string, type: UnitType, side: 'player' | 'enemy', fields: Fields, alpha: number | null][] = [
    ['a live tank', 'TANK', 'player', {}, 1],
    ['a soldier aboard something', 'INFANTRY', 'player', { state: 'garrisoned' }, null],
    ['a fresh body', 'INFANTRY', 'player', { dead: true, deadTimer: 4 }, 1],
    ['an old body', 'INFANTRY', 'player', { dead: true, deadTimer: 4.01 }, null],
    ['a dead sheep, which leaves no remains', 'SHEEP', 'player', { dead: true, deadTimer: 3.75 }, 0.25],
    ['a robot dog’s wreck', 'ROBOT_DOG', 'player', { dead: true, deadTimer: 3.5 }, 0.5],
    ['a tank that left no wreck', 'TANK', 'player', { dead: true, deadTimer: 0.75 }, 0.25],
    ['a falling aircraft', 'FIGHTER', 'player', { dead: true, deadTimer: 2, crashFall: 2, crashLinger: 2.2 }, 1],
    ['a crashed jet', 'FIGHTER', 'player', { dead: true, deadTimer: 2.6, crashFall: 2, crashLinger: 2.2 }, 0.5],
    ['a sinking ship', 'DESTROYER', 'player', { dead: true, sinkTime: 3, sinkT: 1.2, sinkLinger: 2 }, 1],
    ['a ship that is nearly gone', 'DESTROYER', 'player', { dead: true, sinkTime: 3, sinkT: 2.1, sinkLinger: 2 }, 0.5],
    ['an enemy boat under water', 'SUBMARINE', 'enemy', { subSurfaced: false }, null],
    ['an enemy boat that is diving', 'SUBMARINE', 'enemy', { subSurfaced: false, subDivePhase: 'diving' }, 1],
    ['a walker whose legs reach into the view', 'SPIDER_ARTILLERY', 'player', { x: 860 }, 1],
    ['a walker out of the view', 'SPIDER_ARTILLERY', 'player', { x: 850 }, null],
    ['a tank just out of the view', 'TANK', 'player', { x: 915 }, null],
  ];
  for (const [what, type, side, fields, alpha] of cases) {
    const unit = give(makeUnit(type, 1200, 1200, side), fields);
    const seen = painted(unit);
    if (alpha === null) assert.equal(seen, null, what);
    else assert.ok(seen && Math.abs(seen.look.alpha - alpha) < 1e-9, `${what}: ${seen?.look.alpha}`);
  }
});

test('an enemy submarine that is destroyed under water is shown while it sinks', () => {
  const death = Object.assign(new Death(), { sinkTime: 3, sinkT: 2.1, sinkLinger: 2 });
  const boat = Object.assign(makeUnit('SUBMARINE', 1200, 1200, 'enemy'), { subSurfaced: false, dead: true, death });
  assert.ok(Math.abs(painted(boat)!.look.alpha - 0.5) < 1e-9);
});

test('fog hides enemies and animals but never the player’s own units', () => {
  fog.fogMap!.fill(1);
  assert.equal(painted(makeUnit('TANK', 1200, 1200, 'enemy')), null);
  assert.equal(painted(makeUnit('SHEEP', 1200, 1200, 'neutral')), null);
  assert.ok(painted(makeUnit('TANK', 1200, 1200, 'player')));
});

test('an aircraft that is shot down falls from where it flew onto its shadow', () => {
  const fields = { dead: true, crashFall: 2, crashLinger: 2.2, crashAlt0: 12 / 0.28 };
  const hit = give(makeUnit('FIGHTER', 1200, 1200, 'player'), { ...fields, crashAlt: fields.crashAlt0 });
  const first = painted(hit);
  assert.deepEqual([first?.x, first?.y, first?.look.crashShadowOff], [200, 200, false]);
  const down = painted(give(hit, { crashT: 2, crashAlt: 0 }));
  assert.deepEqual([down?.x, Math.round(down!.y * 1e6) / 1e6, down?.look.crashShadowOff], [209, 212, true]);
});

test('a unit that only drifts is not drawn as moving', () => {
  clock.simDt = 0.02;
  const unit = makeUnit('TANK', 1200, 1200, 'player');
  assert.equal(painted(Object.assign(unit, { vx: 0.16 }))?.look.moving, false);
  assert.equal(painted(Object.assign(unit, { vx: 0.17 }))?.look.moving, true);
});

test('a tank’s tracks turn in proportion to the distance that it drives, at any speed', () => {
  const tank = makeUnit('TANK', 1200, 1200, 'player');
  let before = 0;
  for (const vx of [0.5, 2, 0.7, 0.1, 0, 1.6, 0.4, 0.9, 1.1, 2]) {
    tank.x += vx;
    leaveMarks(Object.assign(tank, { vx }), UDEF.TANK, 1 / 60);
    const run = (treadPhase(tank) - before + 4) % 4;
    // The phase starts again at every track mark. A mark may come one step late, so the phase can be a little off.
    assert.ok(Math.abs(run - vx / 2) <= 0.5, `${run} px for ${vx}`);
    before = treadPhase(tank);
  }
});

test('flickering art looks the same whenever the same moment is drawn', () => {
  const draw = () => [0, 0, 0].map(artRand(1, 0)).map((n) => n.toFixed(5));
  assert.deepEqual(draw(), ['0.19406', '0.37523', '0.78654']);
  assert.deepEqual(draw(), draw());
});
