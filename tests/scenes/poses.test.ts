import assert from 'node:assert/strict';
import { test } from 'node:test';
import { shareStage } from './stage';

const game = shareStage();

test('units face where they go, guns point where they aim, and moving parts are animated', async () => {
  assert.deepEqual(await game.page.evaluate(findWrongPoses), []);
});

/** Runs in the page: draws each type of unit and building alone, without the ground. */
function findWrongPoses(): string[] {
  const { buildingPainters, clock, drawAlone, give, makeBuilding, makeUnit, unitPainters } = drovane;
  type Entity = Parameters<typeof drawAlone>[1];
  const { middle } = stage;
  const SIZE = 200;
  const AIM = 0.5;
  const canvas = Object.assign(document.createElement('canvas'), { width: SIZE, height: SIZE });
  const ctx = canvas.getContext('2d', { willReadFrequently: true })!;
  const wrong: string[] = [];
  stage.clear();

  /** Types that are drawn from the side. */
  const upright = new Set(['ROBOT_DOG', 'BASTION', 'DEER']);
  const round = new Set(['SPY_DRONE', 'MINI_DRONE']);
  for (const type of Object.keys(unitPainters) as (keyof typeof unitPainters)[]) {
    const unit = makeUnit(type, middle.x, middle.y, 'player');
    const { body, turreted } = unit.def;
    // Hides the bars, which don’t turn with the unit.
    give(unit, { noSelect: true, ammo: undefined });
    // When a type is drawn for the first time, the game also measures its art.
    takePicture(unit);
    const ahead = takeOutline(unit, AIM);
    const leftward = takeOutline(unit, Math.PI - AIM);
    if (shareOf(leftward, ahead, (x, y) => y * SIZE + SIZE - 1 - x) < 0.8) wrong.push(`${type} doesn’t face left`);
    if (body !== 'person' && !upright.has(type) && !round.has(type)) {
      const rightward = takeOutline(unit, AIM + Math.PI / 2);
      if (shareOf(rightward, ahead, (x, y) => (SIZE - 1 - x) * SIZE + y) < 0.8)
        wrong.push(`${type} doesn’t turn by 90°`);
    }
    if ((body === 'tracks' || body === 'hull') && !isLong(takeOutline(unit, 0))) wrong.push(`${type} moves sideways`);
    if (turreted) checkAim(unit);
    if (body === 'rotors' && type !== 'SPY_DRONE') checkMotion(unit, 99);
    if (body === 'person' || body === 'legs' || body === 'hull' || type === 'ROBOT_DOG' || type === 'BASTION') {
      checkMotion(give(unit, { state: 'moving', vx: 1 }));
    }
  }
  for (const type of Object.keys(buildingPainters) as (keyof typeof buildingPainters)[]) {
    const building = give(makeBuilding(type, 40, 120, 'player'), { powered: true });
    const { attack, income, manualOnly, weapon } = building.def;
    if (attack && !manualOnly && weapon !== 'coil') checkAim(building);
    if (income || type === 'RADAR' || type === 'POWER_PLANT') checkMotion(building);
  }
  return wrong;

  function takePicture(entity: Entity): Uint32Array {
    clock.animTick += 1e-6;
    ctx.reset();
    ctx.translate(SIZE / 2, SIZE / 2);
    drawAlone(ctx, entity);
    return new Uint32Array(ctx.getImageData(0, 0, SIZE, SIZE).data.buffer);
  }

  /** Whether the pixel is more than a shadow. */
  function isSolid(pixel: number): boolean {
    return pixel >>> 24 > 200;
  }

  function takeOutline(unit: Entity, heading: number): Uint32Array {
    give(unit, { facingAngle: heading, turretAngle: heading });
    if (unit.armament) unit.armament.turretAngle2 = heading + Math.PI;
    return takePicture(unit).map((pixel) => Number(isSolid(pixel)));
  }

  /** The share of pixels that two outlines have in common. `from` finds the pixel of `other` for one at `x`, `y`. */
  function shareOf(one: Uint32Array, other: Uint32Array, from: (x: number, y: number) => number): number {
    let both = 0;
    let any = 0;
    for (let i = 0; i < one.length; i++) {
      const there = other[from(i % SIZE, Math.floor(i / SIZE))];
      both += one[i] & there;
      any += one[i] | there;
    }
    return both / any;
  }

  function isLong(outline: Uint32Array): boolean {
    const covered = [...outline.keys()].filter((i) => outline[i]);
    const columns = new Set(covered.map((i) => i % SIZE));
    const rows = new Set(covered.map((i) => Math.floor(i / SIZE)));
    return columns.size > 1.1 * rows.size;
  }

  /** Checks that the picture changes when the gun turns round, and that the gun sticks out toward its aim. */
  function checkAim(entity: Entity): void {
    const [there, back] = [AIM, AIM + Math.PI].map((angle) =>
      takePicture(give(entity, { turretAngle: angle, lastAttackAngle: angle })),
    );
    let changed = 0;
    let forward = 0;
    for (let i = 0; i < there.length; i++) {
      if (there[i] === back[i]) continue;
      changed++;
      const along = ((i % SIZE) - SIZE / 2) * Math.cos(AIM) + (Math.floor(i / SIZE) - SIZE / 2) * Math.sin(AIM);
      forward += along * ((there[i] >>> 24) - (back[i] >>> 24));
    }
    if (changed < 50 || forward < 0) wrong.push(`${entity.type} doesn’t point its gun at the aim`);
  }

  function checkMotion(entity: Entity, least = 1): void {
    // A helicopter stops swaying within this second, so that only its rotors move afterwards.
    takePicture(entity);
    clock.gameTime += 1;
    const first = takePicture(entity);
    const counts = [0.13, 0.26].map((seconds) => {
      clock.gameTime += seconds;
      clock.animTick += seconds;
      return takePicture(entity).filter((pixel, i) => pixel !== first[i] && (least === 1 || isSolid(pixel))).length;
    });
    if (Math.max(...counts) < least) wrong.push(`${entity.type} isn’t animated`);
  }
}
