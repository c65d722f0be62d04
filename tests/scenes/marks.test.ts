/*
 * Checks the marks drawn over and around entities, such as bars, rings, badges, paths and aiming
 * circles, by comparing pictures taken in the page. Both large functions run there and return the
 * names of the cases that failed, so an empty list means success and one run reports every
 * failure. Each case clears the stage, puts one entity in the middle, changes it or the shared
 * interface state, and tests the measured difference. A second check moves the camera to find
 * marks that don't stay fixed to the field.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { UPGRADE_DATA } from '../../src/match/world/buildings';
import type { Entity } from '../../src/match/world/entity';
import type { Fields } from '../../src/match/world/fields';
import { TECH_RESEARCH } from '../../src/match/world/research';
import { UDEF } from '../../src/match/world/units';
import { type Difference, shareStage } from './stage';

const game = shareStage();

test('every bar is filled in proportion to its value', async () => {
  // The function below is sent to the page as source text and can't reach this module's imports,
  // so the durations travel as an argument.
  const seconds = {
    training: UDEF.SNIPER.trainTime,
    upgrade: UPGRADE_DATA.RADAR!.upgradeTime,
    research: TECH_RESEARCH.targetingOptics.time,
  };
  assert.deepEqual(await game.page.evaluate(findWrongBars, seconds), []);
});

/** Runs in the page. Every bar is centred on its entity, so half a bar ends in the middle. */
function findWrongBars(seconds: { training: number; upgrade: number; research: number }): string[] {
  const { clear, put, look, compare } = stage;
  const { give, selection } = drovane;
  // Each entry turns a share from 0 to 1 into the fields that should fill its bar that far. Timers
  // are scaled by their full duration, so a share of 0.5 means half the training, upgrade or
  // research time has passed.
  const bars: [what: string, type: Entity['type'], fieldsAt: (share: number, e: Entity) => Fields][] = [
    ['a unit’s hit points', 'TANK', (share, e) => ({ hp: share * e.maxHp })],
    ['a veteran’s hit points', 'TANK', (share) => ({ hp: share * 5000, maxHp: 5000 })],
    ['fuel', 'FIGHTER', (share, e) => ({ fuel: share * (e.def as { fuel: number }).fuel })],
    ['ammunition', 'BOMBER', (share, e) => ({ ammo: share * e.def.maxAmmo! })],
    ['a building’s hit points', 'BARRACKS', (share, e) => ({ hp: share * e.maxHp })],
    ['training', 'BARRACKS', (share) => ({ trainQueue: ['SNIPER'], trainTimer: share * seconds.training })],
    ['construction', 'BARRACKS', (share, e) => ({ constructing: true, constructProgress: share * e.constructTime })],
    ['an upgrade', 'RADAR', (share) => ({ upgrading: true, upgradeTimer: share * seconds.upgrade })],
    ['research', 'RADAR', (share) => ({ researchKey: 'targetingOptics', researchTimer: share * seconds.research })],
  ];
  return bars.flatMap(([what, type, fieldsAt]) => {
    clear();
    const entity = put(type);
    selection.selectedIds.add(entity.id);
    // Some aircraft are drawn from rougher pictures at first.
    look(entity);
    // The same entity is drawn empty, half full and full. The match isn't advanced in between, so
    // zero hit points only empty the bar and a running timer keeps the value it was given.
    const [empty, half, full] = [0, 0.5, 1].map((share) => look(give(entity, fieldsAt(share, entity))));
    const [first, second] = [compare(empty, half), compare(half, full)];
    // From empty to half, only the left half may change; from half to full, only the right half. A
    // bar 40 px wide gives a left of -20 and a right of 0, then a right of 20, and -20 + 20 is 0.
    // The tolerance of 2 px allows for soft edges.
    const isRight = first.left < -8 && Math.abs(first.right) < 2 && Math.abs(first.left + second.right) < 2;
    return isRight ? [] : what;
  });
}

test('players see what happens to a unit or a building, and what they are about to do', async () => {
  assert.deepEqual(await game.page.evaluate(findUnseen), []);
});

/** Runs in the page: looks at an entity before and after a change, and once more after the camera has moved. */
function findUnseen(): string[] {
  const { clear, put, look, compare, middle } = stage;
  const { advance, clock, frame, give, hand, makeUnit, pings, pointer, selection, shock } = drovane;
  // Fields are given to the entity itself. A function is for whatever lies elsewhere, such as the
  // selection, the pointer or a flash, or for a change that depends on the entity.
  type Change = Fields | ((entity: Entity) => void);
  type Armed = NonNullable<typeof hand.armed>;
  const NEAR = 1.25;
  const FAR = 0.5;
  /** At this zoom, units are only marks in their side’s colour. */
  const FARTHEST = 0.4;

  // Turns an offset from the middle of the view into a world position, so the cases can use the
  // same small numbers for placing things and for probing the picture.
  const at = (x: number, y: number) => ({ x: middle.x + x, y: middle.y + y });
  const select = ({ id }: Entity) => void selection.selectedIds.add(id);
  const group = (key: number) => (entity: Entity) => void selection.controlGroups[key].add(entity.id);
  const legs = (...places: [number, number][]) => places.map(([x, y]) => ({ type: 'move' as const, ...at(x, y) }));
  // Returns a function instead of acting at once: the table is built before the first case runs,
  // and the pointer must change only in its own case, after clear().
  const pointAt = (x: number, y: number) => () => {
    Object.assign(pointer, { mouseOnCanvas: true, mouseWorld: at(x, y) });
  };
  const build = (x: number, y: number) => () => {
    // The inner call sets the pointer first, since the site is drawn at the mouse.
    pointAt(x, y)();
    hand.armed = { kind: 'building', type: 'BARRACKS' };
  };
  /** Aims so far to the right that the blast would end 50 px from the middle. */
  const aim = (kind: 'silo' | 'drone' | 'tactical' | 'salvo') => (entity: Entity) => {
    // With a blast radius of 300, the pointer goes to 350, and the near edge of the circle lies at
    // 350 - 300 = 50. That is the point that isBlastSeen probes. The type must have an aoeRadius,
    // or the position becomes NaN.
    pointAt(entity.def.aoeRadius! + 50, 0)();
    hand.armed = { kind, shooterIds: [entity.id] } as Armed;
  };
  /** The target lies south of the bomber, so the run is drawn from top to bottom. */
  const carpet = ({ id }: Entity) => {
    pointAt(0, 60)();
    hand.armed = { kind: 'carpet', shooterIds: [id] };
  };
  const link = (battery: Entity) => {
    // Both batteries have to be deployed, so the second one is made here, 80 px to the right. The
    // case then probes the link halfway, at 40.
    for (const one of [battery, makeUnit('SENTINEL', middle.x + 80, middle.y, 'player')]) {
      give(one, { deployed: true, deployProgress: 1 });
    }
    // One step lets the match take in the new state before the first picture.
    advance(1 / 60);
  };
  const drag = (x0: number, y0: number, x1: number, y1: number) => () => {
    // The drag is stored in screen pixels, while the corners are given as offsets in the world.
    // The view starts 100 px left of and above the middle, so an offset of -80 becomes (-80 + 100)
    // * 1.25 = 25. This fits only cases drawn at NEAR.
    const [start, end] = [at(x0, y0), at(x1, y1)].map(({ x, y }) => ({
      sx: (x - middle.x + 100) * NEAR,
      sy: (y - middle.y + 100) * NEAR,
    }));
    Object.assign(pointer, { isDragging: true, dragStart: { ...start, wx: 0, wy: 0 }, dragEnd: end });
  };
  const ping = () => void pings.minimapPings.push({ wx: middle.x + 50, wy: middle.y, age: 1, maxAge: 10 });
  const flash = (alpha: number) => () => void (shock.screenFlashAlpha = alpha);
  // Dating the last treatment to the present moment makes the healer count as at work.
  const treat = (healer: Entity) => void (healer.lastTreatment = clock.gameTime);
  // Empties the list of buildings for the current frame in place, while the building stays on the
  // field. What vanishes from the picture is what was drawn through that list.
  const demolish = () => void (frame.frameBuildings.length = 0);

  // Cases spread this into their first state, so that both pictures show a dead entity and differ
  // only in the timer or the position.
  const dead = { dead: true, deadTimer: 0.02 };
  const sinks = { sinkTime: 10, sinkT: 3, sinkLinger: 10 };
  // Faces south. The cases that use it then set x to 0, which takes the entity out of the view, so
  // the difference is its own outline and its slant shows the heading.
  const down = { facingAngle: Math.PI / 2 };
  // Probes one point on each side of the box from (-80, -60) to (70, 50): left, right, top and
  // bottom. The same test serves for both directions of dragging.
  const isBoxed = (d: Difference) => d.at([-80, 0], [70, 0], [0, -60], [0, 50]);
  // The middle must stay unchanged, otherwise a mark that covers the whole view would pass as a
  // blast circle.
  const isBlastSeen = (d: Difference) => d.at([50, 0]) && !d.at([0, 0]);

  type Case = [
    what: string,
    type: Entity['type'],
    before: Change,
    after: Change,
    shows: (d: Difference) => boolean,
    zoom?: number,
  ];
  // The after state is added to the before state, so an entry needs to list only what changes. In
  // these tests a positive weight goes with something added to the picture and a negative one with
  // something that fades or disappears. Probed points are offsets from the middle. Entries without
  // a zoom are drawn at NEAR.
  const cases: Case[] = [
    ['low hit points turn a unit’s bar red', 'TANK', { hp: 500 }, { hp: 60 }, (d) => d.left < -10],
    ['low hit points turn a building’s bar red', 'BARRACKS', { hp: 500 }, { hp: 60 }, (d) => d.left < -30],
    ['a unit has its side’s colour', 'INFANTRY', {}, { side: 'player2' }, (d) => d.green > d.blue],
    ['a building has its side’s colour', 'BARRACKS', {}, { side: 'player2' }, (d) => d.green > d.blue, FAR],
    ['a unit’s mark has its side’s colour', 'TANK', {}, { side: 'player2' }, (d) => d.green > d.blue, FARTHEST],
    ['a building’s mark has the building’s size', 'RADAR', {}, demolish, (d) => d.right > 25 && d.right < 40, FARTHEST],
    ['a wall is drawn where it was built', 'WALL', () => void look(), demolish, (d) => d.at([-16, -16])],

    ['a selected unit has a ring', 'TANK', {}, select, (d) => d.at([16, 0], [-16, 0], [0, 16])],
    ['a selected unit’s mark has a ring', 'MEDIC', {}, select, (d) => d.weight > 0, FARTHEST],
    ['a selected unit shows its reach', 'TANK', {}, select, (d) => d.at([96, 0], [-96, 0], [0, 96], [0, -96])],
    ['a selected building has a frame', 'RADAR', {}, select, (d) => d.at([-34, 0], [34, 0], [0, 34])],
    ['a selected turret shows its reach', 'GUN_TURRET', {}, select, (d) => d.right > 99, FAR],
    ['a selected radar shows its reach', 'RADAR', {}, select, (d) => d.right > 300, FARTHEST / 2],
    ['a selected battery shows its link to another', 'SENTINEL', link, select, (d) => d.at([40, 0])],
    ['a unit in control group 1 has a digit', 'TANK', {}, group(1), (d) => d.weight > 9],
    ['a unit in control group 9 has a digit', 'TANK', {}, group(9), (d) => d.weight > 9],

    ['a unit that holds its position has a badge', 'TANK', {}, { holdPos: middle }, (d) => d.weight > 9],
    ['each rank adds a star', 'TANK', { vetLevel: 1 }, { vetLevel: 2 }, (d) => d.weight > 5],
    ['an engineer at work has a wrench', 'ENGINEER', {}, treat, (d) => d.weight > 9],
    ['a dived boat is faint', 'SUBMARINE', {}, { subSurfaced: false, subDiveProgress: 0 }, (d) => d.weight < -50],
    ['a parked jet is small', 'FIGHTER', {}, { state: 'docked', deckPhase: 'parked' }, (d) => d.left < -14],
    ['a soldier inside a bunker is not drawn', 'INFANTRY', {}, { state: 'garrisoned' }, (d) => d.weight < -50],
    ['a manned bunker shows its soldiers', 'BUNKER', {}, { garrisoned: [1, 2] }, (d) => d.size > 99],
    ['an upgraded building shows its level', 'RADAR', {}, { upgradeLevel: 2 }, (d) => d.weight > 50],
    ['a building under repair is green', 'RADAR', {}, { repairing: true }, (d) => d.green > 20],
    ['a building without power is dark', 'RADAR', {}, { powered: false }, (d) => d.green < -9 && d.bottom > 40],
    ['a silo’s lamp is red while it reloads', 'MISSILE_LAUNCHER', {}, { attackTimer: 20 }, (d) => d.red > 20],

    ['an open gate shows what is inside', 'VEHICLE_FACTORY', {}, { doorOpen: 1 }, (d) => d.blue < -9],
    ['a tower shows its missiles', 'SAM_TOWER', { ammo: 0 }, { ammo: 10 }, (d) => d.weight > 50],
    ['a missile shield shows its missiles', 'MISSILE_SHIELD', { ammo: 0 }, { ammo: 4 }, (d) => d.green > 50],
    ['a loaded drone launcher has a green lamp', 'SHADOW_LAUNCHER', { ammo: 0 }, { ammo: 1 }, (d) => d.green > 50],
    ['a loaded launcher has a green lamp', 'TACTICAL_LAUNCHER', { ammo: 0 }, { ammo: 10 }, (d) => d.green > 50],
    ['a carrier shows the drones aboard', 'DRONE_CARRIER', {}, { dronesStored: 4 }, (d) => d.weight > 5],
    ['a shot pushes the gun back', 'TANK', {}, { recoil: 1 }, (d) => d.size > 99],

    ['a ruin fades', 'RADAR', dead, { deadTimer: 1.8 }, (d) => d.weight < -50],
    ['a killed soldier falls', 'INFANTRY', { ...dead, corpseState: 'intact' }, { deadTimer: 2 }, (d) => d.size > 99],
    [
      'a wreck keeps its heading',
      'TANK',
      { ...dead, ...down, wreckState: 'wrecked' },
      { x: 0 },
      (d) => Math.abs(d.slant) > 1,
    ],

    [
      'a sinking ship keeps its heading',
      'DESTROYER',
      { ...dead, ...down, ...sinks },
      { x: 0 },
      (d) => Math.abs(d.slant) > 1,
    ],

    [
      'a selected unit shows its path',
      'TANK',
      select,
      { state: 'moving', path: [at(80, 0), at(80, 80)] },
      (d) => d.at([40, 0], [80, 40], [80, 78]) && !d.at([40, 40]),
    ],
    [
      'a selected unit shows its next orders',
      'TANK',
      select,
      { waypoints: legs([80, 0], [80, 80]) },
      (d) => d.at([40, 0], [80, 40], [80, 80]) && !d.at([40, 40]),
    ],
    ['a flag marks the rally point', 'BARRACKS', select, { rallyPoint: at(60, 60) }, (d) => d.at([60, 60], [45, 45])],
    [
      'a selected airfield shows where its Air Operation goes',
      'AIRFIELD',
      select,
      { airOp: at(-60, -60) },
      (d) => d.at([-60, -60]),
      FAR,
    ],
    ['a name stands over the unit under the mouse', 'TANK', {}, pointAt(0, 0), (d) => d.weight > 50 && d.bottom < 0],
    ['an enemy’s name is red', 'TANK', pointAt(0, 0), { side: 'player2' }, (d) => d.red > 0],
    ['a new building’s site is marked', 'TANK', {}, build(60, 60), (d) => d.at([64, 64], [95, 64]) && d.left > 0],
    ['the area for new buildings is marked', 'RADAR', {}, build(60, 60), (d) => d.right > 300, FARTHEST / 2],
    ['an aimed silo shows the blast', 'MISSILE_LAUNCHER', {}, aim('silo'), isBlastSeen],
    ['an aimed drone shows the blast', 'SHADOW_LAUNCHER', {}, aim('drone'), isBlastSeen],
    ['an aimed tactical missile shows the blast', 'TACTICAL_LAUNCHER', {}, aim('tactical'), isBlastSeen],
    ['an aimed great bomb shows the blast', 'B2', {}, aim('salvo'), isBlastSeen],
    ['an aimed bomber shows its run', 'STEALTH_BOMBER', {}, carpet, (d) => d.bottom - d.top > d.right - d.left, FAR],
    ['a ping is drawn where it was set', 'TANK', {}, ping, (d) => d.at([60, 0], [40, 0])],
    ['a selection box is drawn', 'TANK', {}, drag(-80, -60, 70, 50), isBoxed],
    ['a selection box dragged up and left is drawn', 'TANK', {}, drag(70, 50, -80, -60), isBoxed],
    ['units can be seen through a flash', 'TANK', flash(0.5), { x: 0 }, (d) => d.size > 99],
    ['a blast shakes the picture', 'TANK', {}, () => void (shock.shakeX = 10), (d) => d.size > 99],
    ['a flash is bright', 'TANK', {}, flash(0.5), (d) => d.red > 50],
  ];

  /** Whether the second picture shows the same field, seen by a camera that has moved by whole screen pixels. */
  const isSameField = (one: ImageData, other: ImageData, right: number, down: number) => {
    const { width, height } = one;
    let changed = 0;
    // The loops stop short of the far edges because the shifted pixel would lie outside the first
    // picture there.
    for (let y = 0; y < height - down; y++) {
      for (let x = 0; x < width - right; x++) {
        const i = 4 * (y * width + x);
        // When the camera moves right and down, the field slides left and up. For a shift of 50
        // and 25, the pixel at (0, 0) of the second picture must match the one at (50, 25) of the
        // first.
        const j = 4 * ((y + down) * width + x + right);
        // Compares red and green only, and lets small differences pass, so slight changes in
        // smoothing don't count.
        if (Math.abs(other.data[i] - one.data[j]) + Math.abs(other.data[i + 1] - one.data[j + 1]) > 99) changed++;
      }
    }
    // A few stray pixels are tolerated; a mark that stuck to the screen would change far more.
    return changed < 5;
  };
  return cases.flatMap(([what, type, before, after, shows, zoom = NEAR]) => {
    clear();
    const entity = put(type);
    // The order matters: map applies the before change and takes its picture, then applies the
    // after change to the same entity.
    const [first, second] = [before, after].map((change) => {
      if (typeof change === 'function') change(entity);
      else give(entity, change);
      // Looks at the middle and not at the entity, so an entity that was moved away leaves the
      // picture.
      return look(middle, zoom);
    });
    // A case that fails here returns at once, so the camera check isn't reported for a mark that
    // wasn't seen.
    if (!shows(compare(first, second, zoom))) return what;
    // A selection box keeps its place on the screen when the camera moves.
    if (pointer.isDragging || ![before, after].some((change) => typeof change === 'function')) return [];
    // The shift must come out as whole pixels, since isSameField uses it to index them. 40 and 20
    // do so at each zoom in the table: 50 and 25 at 1.25, 20 and 10 at 0.5, 16 and 8 at 0.4, 8 and
    // 4 at 0.2. A new zoom has to keep to this.
    const moved = look(at(40, 20), zoom);
    return isSameField(second, moved, 40 * zoom, 20 * zoom) ? [] : `${what}, but moving the camera changes the field`;
  });
}
