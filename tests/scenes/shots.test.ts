import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Effect, EffectKind } from '../../src/match/world/records/effects';
import type { Point } from '../../src/match/world/records/geometry';
import type { UnitType } from '../../src/match/world/units';
import { type Difference, shareStage } from './stage';

const game = shareStage();

test('players see every kind of shot on its way from the shooter to the target', async () => {
  assert.deepEqual(await game.page.evaluate(findWrongShots), []);
});

/** Runs in the page: a fight in which each shooter has a target of its own, to the right and a little lower. */
function findWrongShots(): string[] {
  const { clear, compare, look, middle } = stage;
  const { advance, clock, command, field, makeBuilding, makeUnit, view } = drovane;
  interface Flight {
    /** Where the shooter and the target are, seen from the shot. */
    shooter: Point;
    target: Point;
    /** The direction in which the shot flies, in radians. */
    angle: number;
  }
  type Shot = Point & { age?: number; maxLife?: number; life?: number; travel?: number; type?: string };

  const isBeam = (d: Difference, { shooter, target }: Flight) =>
    [d.left - shooter.x, d.top - shooter.y, d.right - target.x, d.bottom - target.y].every((gap) => Math.abs(gap) < 30);
  const isInFlight = (d: Difference, { angle }: Flight) =>
    d.size > 9 && d.right - d.left < 50 && Math.abs(Math.sin(d.slant - angle)) < 0.35;
  const isAboveGround = (d: Difference) => d.size > 0 && d.top + d.bottom < 0;
  /** What each shot must look like, by the kind of its effect, or by its list and its shooter. */
  const expected: Record<string, (d: Difference, flight: Flight) => boolean> = {
    bullet: isBeam,
    sniperTracer: isBeam,
    lightning: isBeam,
    prismBeam: isBeam,
    hit: (d) => d.size > 30,
    muzzle: (d) => d.size > 30,
    explosion: (d) => d.size > 99,
    bigexplosion: (d) => d.weight > 200,
    'missiles of ROCKET_LAUNCHER': isInFlight,
    'missiles of GUNSHIP': isInFlight,
    'missiles of DESTROYER': isInFlight,
    'shells of TANK': (d, flight) => isInFlight(d, flight) && isAboveGround(d),
    'shells of GRENADIER': isAboveGround,
    'bombs of BOMBER': (d) => d.size > 50,
  };
  const wrong: string[] = [];

  clear();
  clock.timeScale = 1;
  const shooters: UnitType[] = ['APC', 'SNIPER', 'TESLA_TANK', 'PRISM_TANK', 'ROCKET_LAUNCHER', 'GUNSHIP'];
  shooters.push('DESTROYER', 'TANK', 'GRENADIER', 'BOMBER', 'ARTILLERY');
  const duels = shooters.map((type, i) => {
    const x = middle.x - 800 + 280 * (i % 4);
    const y = middle.y - 200 + 200 * Math.floor(i / 4);
    const shooter = makeUnit(type, x, y, 'player', 0.6);
    const target = makeBuilding('RADAR', Math.floor(x / 32) + 2, Math.floor(y / 32) + 1, 'player2');
    target.hp = target.maxHp = 1e6;
    command({ action: 'ATTACK', unitIds: [shooter.id], targetId: target.id });
    return { shooter, target };
  });
  const duelAt = ({ x, y }: Point) => {
    const distances = duels.map(({ shooter }) => Math.hypot(shooter.x - x, shooter.y - y));
    return duels[distances.indexOf(Math.min(...distances))];
  };

  const missing = new Set(Object.keys(expected));
  const lists = ['missiles', 'shells', 'bombs', 'effects'] as const;
  for (let step = 0; step < 240 && missing.size > 0; step++) {
    const places = new Map<object, Point>();
    for (const list of lists) for (const shot of field[list]) places.set(shot, { x: shot.x, y: shot.y });
    // Many effects are added only inside the view.
    Object.assign(view, { camZoom: 0.5, camX: middle.x - 1000, camY: middle.y - 400, viewW: 800, viewH: 400 });
    advance(1 / 60);
    for (const list of lists) {
      for (const shot of [...field[list]] as Shot[]) {
        const { shooter, target } = duelAt(shot);
        const kind = list === 'effects' ? shot.type! : `${list} of ${shooter.type}`;
        const before = places.get(shot);
        const share = (shot.life ?? shot.age!) / (shot.travel ?? shot.maxLife ?? 0.5);
        if (!missing.has(kind) || !before || share < 0.2) continue;
        missing.delete(kind);
        const { x, y } = shot;
        const all = field[list] as Shot[];
        const shown = look({ x, y });
        Object.assign(field, { [list]: all.filter((other) => other !== shot) });
        const d = compare(look({ x, y }), shown);
        Object.assign(field, { [list]: all });
        const seenFromShot = (one: Point) => ({ x: one.x - x, y: one.y - y });
        const angle = Math.atan2(y - before.y, x - before.x);
        const flight = { shooter: seenFromShot(shooter), target: seenFromShot(target), angle };
        if (!expected[kind](d, flight)) wrong.push(kind);
      }
    }
  }
  return [...wrong, ...[...missing].map((kind) => `${kind}: never seen`)];
}

test('every effect is drawn in its place, and does not change the tank beside it', async () => {
  assert.deepEqual(await game.page.evaluate(findWrongEffects), []);
});

/** Runs in the page: draws each effect beside a tank, and returns the kinds that look wrong. */
function findWrongEffects(): string[] {
  const { clear, compare, look, middle, put } = stage;
  const { field } = drovane;
  // biome-ignore format: a list
  const kinds: EffectKind[] = [
    'muzzle', 'sniperTracer', 'sniperImpact', 'rifleFlash', 'rifleHit', 'rifleSpark', 'prismBeam', 'prismLink',
    'lightning', 'flare', 'chaff', 'hit', 'spark', 'explosion', 'shockwave', 'fire', 'exhaust', 'bldgsmoke', 'scorch',
    'bloodpool', 'bloodmist', 'blood', 'torpWake', 'attack_marker', 'move_marker', 'heal', 'vetup', 'debris',
    'partdebris', 'rotordebris', 'building_chunk', 'dogLimb', 'spiderLeg', 'gore', 'vehTurret', 'vehTrack', 'vehPart',
    'acPart', 'shipPart',
  ];
  const [x, y] = [middle.x + 60, middle.y + 60];
  const times = { age: 0.4, maxLife: 1, sparkTimer: 0, smokeTimer: 0 };
  const flight = { dx: 0, dy: 0, sz: 5, vx: 20, vy: 0, vz: 0, particles: [{ vx: 20, vy: 20 }] };
  const looks = { angle: 0, damage: 9, limbType: 'head', scorchR: 24, seed: 1, size: 4, smokeSize: 6 };
  const parts = {
    acType: 'FIGHTER',
    acPartId: 'shard',
    shipType: 'DESTROYER',
    shipPartId: 'plate',
    vehPartId: 'plate',
  };
  clear();
  put('TANK');
  look();
  const before = look();
  return kinds.filter((type) => {
    const effect = { type, x, y, tx: x + 20, ty: y + 10, ...times, ...flight, ...looks, ...parts, vehType: 'TANK' };
    field.effects = [effect as Effect];
    const d = compare(before, look());
    const isThere = d.left < 65 && d.right > 55 && d.top < 75 && d.bottom > 30;
    return !isThere || d.at([0, 0]);
  });
}
