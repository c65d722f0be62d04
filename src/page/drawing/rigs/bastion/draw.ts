import type { Unit } from '../../../../match/world/entity';
import type { SlotColor } from '../../../../match/world/match-setup';
import { clock } from '../../../../match/world/state';
import { LOD_ANIM_PERIOD } from '../../stride';
import type { Surface2D } from '../../types';
import { takePicture } from '../banks';
import { type BakedPicture, type Pictures, shelve } from '../shelf';
import type { PartGroup } from './meshes';
import type { BastionLook } from './pose';
import { bwRender } from './render';

/*
 * In a match, the walker is drawn from pictures. For each of 16 headings there are pictures of it standing (1), walking
 * (8), firing (4) and collapsing (4 for each way to collapse). Once a team's first walker has been drawn, a few of its
 * pictures are taken per frame.
 */

const FACINGS = 16;
const WALK_SHOTS = 8;
const FIRE_SHOTS = 4;
/** Seconds from one shot of a gun to its next. */
const FIRE_PERIOD = 1 / 6;
/** The moments of the collapse that have pictures, and until when each is shown, in seconds after death. */
const FALL_SHOTS = [0.25, 0.5, 0.72, 1] as const;
const FALL_UNTIL = [0.35, 0.6, 0.85] as const;

/** Picture pixels per world pixel. */
const DENSITY = 2;

const SLICE_MS = 2;
const RUSHED_PER_FRAME = 2;

// ---------------------------------------------------------------- what there are pictures of

/** How the walker is posed for one picture. */
interface Shot {
  look: Partial<BastionLook>;
  /** How far the walker is in its step, or in firing its guns, from 0 to 1. */
  done?: number;
  moving?: boolean;
  groups?: ReadonlySet<PartGroup>;
  noShadow?: boolean;
  /** Taken at once, even beyond the limit per frame. Otherwise a dying walker would be shown standing. */
  urgent?: boolean;
}

const UPPER: readonly PartGroup[] = ['head', 'gunL', 'gunR', 'armL', 'armR', 'torso', 'pack'];
const LOWER: readonly PartGroup[] = ['pelvis', 'legL', 'legR'];
const PIECES: readonly [name: string, groups: readonly PartGroup[]][] = [
  ...[...UPPER, ...LOWER].map((group): [string, PartGroup[]] => [group, [group]]),
  ['upper', UPPER],
];

/** What is left standing of a walker that has lost its head, arms and guns. */
const HUSK: readonly PartGroup[] = ['torso', 'pack', ...LOWER];

function fallOf(groups?: readonly PartGroup[]): Shot[] {
  return FALL_SHOTS.map((deadTimer) => ({
    look: { dead: true, deadTimer },
    groups: groups && new Set(groups),
    urgent: true,
  }));
}

function shots<Item>(count: number, make: (share: number) => Item): Item[] {
  return Array.from({ length: count }, (_, i) => make(i / count));
}

const SHOTS: readonly Shot[] = [
  { look: {}, urgent: true },
  ...shots(WALK_SHOTS, (done) => ({ look: {}, done, moving: true })),
  ...shots(FIRE_SHOTS, (done) => ({ look: { state: 'attacking' }, done })),
  ...fallOf(),
  ...fallOf(HUSK),
  ...fallOf(LOWER),
  ...PIECES.map(([, groups]) => ({ look: {}, groups: new Set(groups), noShadow: true })),
];

/** Where each kind begins in `SHOTS`. */
const IDLE = 0;
const WALK = 1;
const FIRE = WALK + WALK_SHOTS;
const FALL = FIRE + FIRE_SHOTS;
const FALL_HUSK = FALL + FALL_SHOTS.length;
const FALL_LOWER = FALL_HUSK + FALL_SHOTS.length;
const PIECE = FALL_LOWER + FALL_SHOTS.length;

// ---------------------------------------------------------------- drawing

/** The walker with its ground point at the surface's origin. */
export function drawBastion(ctx: Surface2D, e: Unit, sc: SlotColor, t: number, moving: boolean): void {
  const own = picturesOf(sc);
  const facing = bwFacing(e.facingAngle);
  if (e.dead) queueFall(own, facing);
  takeSlice(clock.animTick);
  if (e.dead && e.death?.bwDeath === 'gib') return;
  const picture = pictureFor(own, facing, shotOf(e, t, moving), clock.animTick);
  if (picture) ctx.drawImage(picture.bitmap, picture.x, picture.y, picture.w, picture.h);
  else if (!e.dead || !e.death?.bwDeath) bwRender(ctx, e, sc, t, moving);
}

/** The nearest of the 16 headings. */
function bwFacing(angle: number): number {
  const step = Math.floor((angle * FACINGS) / (2 * Math.PI) + 0.5);
  return ((step % FACINGS) + FACINGS) % FACINGS;
}

function shotOf(e: Unit, time: number, moving: boolean): number {
  if (e.dead) {
    const first = e.death?.bwDeath === 'dis' ? FALL_HUSK : e.death?.bwDeath === 'half' ? FALL_LOWER : FALL;
    return first + FALL_UNTIL.filter((until) => e.deadTimer >= until).length;
  }
  if (moving) return WALK + momentOf(time, LOD_ANIM_PERIOD, WALK_SHOTS);
  return e.state === 'attacking' ? FIRE + momentOf(time, FIRE_PERIOD, FIRE_SHOTS) : IDLE;
}

function momentOf(time: number, period: number, count: number): number {
  const turn = time / period;
  return Math.min(count - 1, Math.floor((turn - Math.floor(turn)) * count));
}

/**
 * Draws a thrown piece as it looked when it broke off, with its middle at the surface's origin. `kind` is
 * "bw:NAME:HEADING". The caller enlarges all thrown pieces; here the piece is made smaller by the same factor.
 */
export function bwDrawPiece(ctx: Surface2D, kind: string, sc: SlotColor): void {
  const [, name, heading] = kind.split(':');
  const piece = PIECES.findIndex(([known]) => known === name);
  const picture = piece < 0 ? null : pictureAt(picturesOf(sc), Number(heading) || 0, PIECE + piece);
  if (!picture) {
    ctx.fillStyle = '#4a5054';
    ctx.fillRect(-2.5, -2, 5, 4);
    return;
  }
  const [w, h] = [picture.w / 1.15, picture.h / 1.15];
  ctx.drawImage(picture.bitmap, -w / 2, -h / 2, w, h);
}

// ---------------------------------------------------------------- the pictures

/** A team's pictures. Each shot has 16 of them, one per heading. */
interface TeamPictures {
  team: SlotColor;
  pictures: Pictures;
  /** Headings in which a walker of the team has died. */
  fallen: Set<number>;
}

const teams = new Map<string, TeamPictures>();
const queue: { own: TeamPictures; facing: number; shot: number }[] = [];
const pace = { sliceFrame: -1, rushFrame: -1, rushed: 0 };

/** The first call for a team queues the pictures of its living walkers: standing, then walking, then firing. */
function picturesOf(team: SlotColor): TeamPictures {
  let own = teams.get(team.col);
  if (!own) {
    own = { team, pictures: [], fallen: new Set() };
    teams.set(team.col, own);
    queueShots(own, IDLE, WALK);
    queueShots(own, WALK, FIRE);
    queueShots(own, FIRE, FALL);
  }
  return own;
}

function queueShots(own: TeamPictures, from: number, to: number): void {
  for (let facing = 0; facing < FACINGS; facing++) {
    for (let shot = from; shot < to; shot++) queue.push({ own, facing, shot });
  }
}

/** Pictures of the collapse and of the pieces that fly off are needed now, so they go to the front of the queue. */
function queueFall(own: TeamPictures, facing: number): void {
  if (own.fallen.has(facing)) return;
  own.fallen.add(facing);
  const moments = FALL_SHOTS.flatMap((_, i) => [FALL + i, FALL_HUSK + i, FALL_LOWER + i]);
  const pieces = PIECES.map((_, i) => PIECE + i);
  queue.unshift(...[...moments, ...pieces].map((shot) => ({ own, facing, shot })));
}

/** Takes the next pictures in the queue, once per frame, as long as one more is likely to fit into `SLICE_MS`. */
function takeSlice(frameId: number): void {
  if (pace.sliceFrame === frameId || queue.length === 0) return;
  pace.sliceFrame = frameId;
  const start = performance.now();
  let now = start;
  let last: number;
  do {
    last = now;
    const { own, facing, shot } = queue.shift()!;
    pictureAt(own, facing, shot);
    now = performance.now();
  } while (queue.length > 0 && now - start + (now - last) < SLICE_MS);
}

/** The picture to show in this frame. If it can't be taken yet, the standing walker is shown. */
function pictureFor(own: TeamPictures, facing: number, shot: number, frameId: number): BakedPicture | null {
  const known = own.pictures[shot * FACINGS + facing];
  if (known) known.used = frameId;
  if (known !== undefined) return known;
  if (pace.rushFrame !== frameId) {
    pace.rushFrame = frameId;
    pace.rushed = 0;
  }
  if (pace.rushed >= RUSHED_PER_FRAME && !SHOTS[shot].urgent) return pictureAt(own, facing, IDLE);
  pace.rushed++;
  return pictureAt(own, facing, shot);
}

function pictureAt(own: TeamPictures, facing: number, shot: number): BakedPicture | null {
  const known = own.pictures[shot * FACINGS + facing];
  if (known !== undefined) return known;
  const { look, done = 0, moving = false, groups, noShadow } = SHOTS[shot];
  const time = done * (moving ? LOD_ANIM_PERIOD : FIRE_PERIOD);
  const facingAngle = (facing * 2 * Math.PI) / FACINGS;
  const unit = { facingAngle, state: 'idle', dead: false, deadTimer: 0, ...look };
  const picture = takePicture(
    (ctx) => bwRender(ctx, unit, own.team, time, moving, groups, noShadow),
    DENSITY,
    facingAngle,
  );
  shelve(own.pictures, shot * FACINGS + facing, picture, clock.animTick);
  return picture;
}
