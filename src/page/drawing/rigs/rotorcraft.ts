import type { Aircraft, Unit } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import type { UnitTable } from '../../../match/world/units';
import { box, disc } from '../brush';
import type { Surface2D } from '../types';
import { heliAttitudeTick } from './attitude';
import { type Box, blitPicture, makeBank, type PictureBank, pictureFor, takePicture } from './banks';
import { boxAround } from './jets';
import { litAirframe, paintFaces, paintWreck, type Rig } from './mesh';
import { GUNSHIP } from './rotorcraft-gunship';
import { HARPOON } from './rotorcraft-harpoon';
import { HELICOPTER } from './rotorcraft-helicopter';
import { drawRotor, drawRotorShadow, lengthAlong, type Mount, widthAcross } from './rotorcraft-rotors';
import {
  type Airframe,
  HELICOPTER_LEANS,
  HELICOPTER_ORDER,
  HOVER,
  helicopterLean,
  type Lean,
  type Stance,
  stancesOf,
  TILTROTOR_LEANS,
  TILTROTOR_ORDER,
  tiltrotorLean,
} from './rotorcraft-stances';
import { THUNDERHAWK } from './rotorcraft-thunderhawk';

/*
 * Living helicopters are drawn from pictures of their models, dead ones from the model itself. The rotors are drawn on
 * top.
 */

interface Rotorcraft {
  stances: readonly Stance[];
  /** The index of the stance that fits the helicopter's current lean best. */
  stanceFor(lean: Readonly<Lean>): number;
  /** The index of the stance in which a dead helicopter lies. */
  deadStance: number;
  /**
   * Sets of pictures: of the whole airframe, and for the naval helicopter also without its port or its starboard
   * torpedo.
   */
  pictures: readonly PictureBank[];
}

const TILTROTOR_STANCES = stancesOf(THUNDERHAWK, TILTROTOR_LEANS);
const CRUISE = 1;

/** The tiltrotor with its nacelles forward, for drawing the pieces that break off. */
export const CRUISING_TILTROTOR: Rig = TILTROTOR_STANCES[CRUISE].rig;

const ROTORCRAFT: UnitTable<{ body: 'rotors'; attackType: 'land' | 'sea' | 'both' }, Rotorcraft> = {
  HELICOPTER: makeHelicopter(HELICOPTER),
  GUNSHIP: makeHelicopter(GUNSHIP),
  HARPOON: makeTorpedoHelicopter(),
  THUNDERHAWK: {
    stances: TILTROTOR_STANCES,
    stanceFor: tiltrotorLean,
    deadStance: CRUISE,
    pictures: [picturesOf(TILTROTOR_STANCES, TILTROTOR_ORDER, 0)],
  },
};

function makeHelicopter(airframe: Airframe): Rotorcraft {
  const stances = stancesOf(airframe, HELICOPTER_LEANS);
  return {
    stances,
    stanceFor: helicopterLean,
    deadStance: HOVER,
    pictures: [picturesOf(stances, HELICOPTER_ORDER, 0)],
  };
}

/** For a helicopter that has just dropped a torpedo, only level flight is pictured in advance. */
function makeTorpedoHelicopter(): Rotorcraft {
  const whole = makeHelicopter(HARPOON);
  const level = HELICOPTER_ORDER.slice(0, 1);
  const [noPort, noStarboard] = [picturesOf(whole.stances, level, 1), picturesOf(whole.stances, level, 2)];
  return { ...whole, pictures: [...whole.pictures, noPort, noStarboard] };
}

/** Pictures of the airframe in its stances, without the parts in `mask`. */
function picturesOf(stances: readonly Stance[], order: readonly number[], mask: number): PictureBank {
  const draw: PictureBank['draw'] = (ctx, team, heading, stance) => {
    const faces = litAirframe(stances[stance].rig, { heading, bank: 0, team, mask });
    paintFaces(ctx, faces, 0, 0);
    return boxAround(faces);
  };
  return makeBank(draw, order);
}

function stanceIndex({ stanceFor, deadStance }: Rotorcraft, e: Unit): number {
  return e.dead ? deadStance : stanceFor(heliAttitudeTick(e));
}

// ---------------------------------------------------------------- the shadow

/** Draws the shadow on the ground. The caller has moved and turned the surface, and restores it afterwards. */
export function hlShadow(ctx: Surface2D, e: Unit, sc: SlotColor, mask: number): void {
  const craft = ROTORCRAFT[e.type];
  if (!craft) return;
  const stance = craft.stances[stanceIndex(craft, e)];
  if (stance.shadow === undefined) stance.shadow = takePicture((bench) => paintSilhouette(bench, stance, sc, 0), 2, 0);
  const { shadow } = stance;
  if (shadow && !mask) ctx.drawImage(shadow.bitmap, shadow.x, shadow.y, shadow.w, shadow.h);
  else paintSilhouette(ctx, stance, sc, mask);
  drawRotors(ctx, stance, e, mask, true);
}

const SHADOW = 'rgba(0,0,0,0.22)';

/**
 * Paints the airframe's shadow, nose up. All faces are one path, so that the shadow isn't darker where they overlap.
 */
function paintSilhouette(ctx: Surface2D, { rig }: Stance, team: SlotColor, mask: number): Box {
  const faces = litAirframe(rig, { heading: -Math.PI / 2, bank: 0, team, mask });
  ctx.fillStyle = SHADOW;
  ctx.beginPath();
  for (const { corners } of faces) traceClockwise(ctx, corners);
  ctx.fill();
  return boxAround(faces);
}

/** Adds a face, always clockwise: overlapping faces that run opposite ways would cancel each other out. */
function traceClockwise(ctx: Surface2D, corners: readonly number[]): void {
  const { length } = corners;
  let area = 0;
  for (let i = 0; i < length; i += 2) {
    const next = (i + 2) % length;
    area += corners[i] * corners[next + 1] - corners[next] * corners[i + 1];
  }
  for (let i = 0; i < length; i += 2) {
    const at = area < 0 ? length - 2 - i : i;
    if (i === 0) ctx.moveTo(corners[at], corners[at + 1]);
    else ctx.lineTo(corners[at], corners[at + 1]);
  }
  ctx.closePath();
}

// ---------------------------------------------------------------- the helicopter

/** Draws gun, airframe, lamps and rotors at `s`, without the lost parts in `mask`. */
export function hlDraw(ctx: Surface2D, s: Point, e: Aircraft, sc: SlotColor, mask: number): void {
  const craft = ROTORCRAFT[e.type];
  if (!craft) return;
  const index = stanceIndex(craft, e);
  const stance = craft.stances[index];
  const { gun, lamps } = stance;
  ctx.save();
  ctx.translate(s.x, s.y);
  ctx.rotate(e.facingAngle + Math.PI / 2);
  if (gun && !(mask & GUN_BIT)) drawGun(ctx, e, sc, gun[0], gun[1] - stance.mid);
  drawAirframe(ctx, craft, index, e, sc, mask);
  const aboard = e.cargo?.length ?? 0;
  for (let i = 0; i < aboard && i < lamps.length; i++) {
    disc(ctx, sc.acol, lamps[i][0], lamps[i][1] - stance.mid, LAMP_RADIUS);
  }
  drawRotors(ctx, stance, e, mask, false);
  ctx.restore();
}

const LAMP_RADIUS = 1.1;

/** Set in the mask when the tiltrotor has lost its gun. */
const GUN_BIT = 1 << THUNDERHAWK.parts.indexOf('gun');
const GUN_LENGTH = 9;

/** The gun, turned to where it last fired. */
function drawGun(
  ctx: Surface2D,
  { facingAngle, lastAttackAngle }: Unit,
  { dcol }: SlotColor,
  x: number,
  y: number,
): void {
  ctx.save();
  ctx.translate(x, y);
  ctx.rotate((lastAttackAngle ?? facingAngle) - facingAngle - Math.PI / 2);
  box(ctx, dcol, 0, -1.5, GUN_LENGTH, 3);
  box(ctx, 'rgba(255,255,255,0.12)', 0, -1.5, GUN_LENGTH, 0.8);
  ctx.restore();
}

/** The surface must be turned with the airframe, and have its origin at the unit's point. */
function drawAirframe(
  ctx: Surface2D,
  { stances, pictures }: Rotorcraft,
  index: number,
  e: Aircraft,
  team: SlotColor,
  mask: number,
): void {
  const { rig } = stances[index];
  const heading = e.facingAngle;
  const emptyRack = e.type === 'HARPOON' ? emptyRackOf(e) : 0;
  ctx.rotate(-heading - Math.PI / 2);
  const picture = e.dead ? null : pictureFor(pictures[emptyRack], team, heading, index, clock.animTick);
  if (picture) blitPicture(ctx, picture, 0, 0, heading);
  else {
    const pose = { heading, bank: 0, team, mask: mask | emptyRack };
    if (e.dead) paintWreck(ctx, rig, 0, 0, e, pose);
    else paintFaces(ctx, litAirframe(rig, pose), 0, 0);
  }
  ctx.rotate(heading + Math.PI / 2);
}

/**
 * The torpedo rack that is still empty after the last drop: 1 for port, 2 for starboard, 0 for none. The two racks drop
 * in turn.
 */
export function emptyRackOf({ flight: { hlShot, hlEmptyT }, attackTimer }: Aircraft): number {
  if (hlShot === 0 || (attackTimer <= 0 && hlEmptyT <= clock.gameTime)) return 0;
  return hlShot % 2 ? 1 : 2;
}

// ---------------------------------------------------------------- rotors

/** The surface must be turned with the airframe. Where a crash tore off a rotor, only its stump is drawn. */
function drawRotors(ctx: Surface2D, stance: Stance, e: Unit, mask: number, isShadow: boolean): void {
  const thrown = e.dead && e.death?.airDeath ? e.death.airDeath.rotorsLost : 0;
  const { mounts, mid } = stance;
  for (let i = 0; i < mounts.length; i++) {
    const mount = mounts[i];
    const { kind } = mount.rotor;
    if (mount.partBit & mask || (isShadow && kind === 'tail')) continue;
    const isThrown = kind === 'prop' && i < thrown;
    if (isThrown && isShadow) continue;
    const [across, aft] = mount.hub;
    if (isThrown) disc(ctx, '#1c1a18', across, aft - mid, STUMP_RADIUS);
    else drawMounted(ctx, mount, stance, e, isShadow);
  }
}

const STUMP_RADIUS = 2.4;

function drawMounted(
  ctx: Surface2D,
  mount: Mount,
  { mid, bank, pitch, tilt }: Stance,
  e: Unit,
  isShadow: boolean,
): void {
  const { rotor, hub } = mount;
  ctx.save();
  ctx.translate(hub[0], hub[1] - mid);
  ctx.scale(widthAcross(rotor, bank), lengthAlong(rotor, pitch, tilt));
  (isShadow ? drawRotorShadow : drawRotor)(ctx, mount, e.facingAngle + Math.PI / 2, clock.gameTime);
  ctx.restore();
}
