import { disc } from '../brush';
import type { Surface2D } from '../types';
import { type Box, takePicture } from './banks';
import type { Vertex } from './mesh';
import type { BakedPicture } from './shelf';

/*
 * A rotor is drawn as one picture that turns around the hub. The picture shows the blades, two fainter copies behind
 * each blade (its ghosts), and the blurred disc.
 */

interface Rotor {
  /** A main rotor lies flat, a tail rotor stands upright beside the tail, and a prop-rotor can tilt forward. */
  kind: 'main' | 'tail' | 'prop';
  radius: number;
  blades: number;
  /** Width of a blade. */
  chord: number;
  /** Pictures of the rotor and of its shadow, taken when first needed; null if that failed. */
  picture: BakedPicture | null | undefined;
  shadow: BakedPicture | null | undefined;
}

/** A rotor on its airframe. */
export interface Mount {
  rotor: Rotor;
  hub: Vertex;
  /** Radians per second; negative turns the other way. */
  rate: number;
  /** The rotor's angle at time 0, in radians. */
  phase: number;
  /**
   * The bit of the rotor's wing in a mask of lost parts: without the wing, the rotor is lost, too. 0 if no wing carries
   * it.
   */
  partBit: number;
}

export function makeRotor(kind: Rotor['kind'], radius: number, blades: number, chord: number): Rotor {
  return { kind, radius, blades, chord, picture: undefined, shadow: undefined };
}

/** A disc seen from its edge still shows this share of its width. */
const EDGE_ON = 0.12;

/** How wide a rotor looks, measured across the airframe, as a share of its real width. */
export function widthAcross({ kind }: Rotor, bank: number): number {
  return kind === 'tail' ? Math.max(EDGE_ON, Math.abs(Math.sin(bank))) : Math.cos(bank);
}

/** How long a rotor looks, measured along the airframe, as a share of its real length. */
export function lengthAlong({ kind }: Rotor, pitch: number, tilt: number): number {
  if (kind === 'tail') return 1;
  if (kind === 'main') return Math.cos(pitch);
  return Math.max(EDGE_ON, Math.abs(Math.cos((tilt * Math.PI) / 2 + pitch)));
}

/** Picture pixels per world pixel. */
const DENSITY = 2;

/**
 * Draws a rotor at the surface's origin. The caller has already turned the surface with the airframe, by `turn`, and
 * scaled it to the rotor's visible width and length.
 */
export function drawRotor(ctx: Surface2D, { rotor, rate, phase }: Mount, turn: number, now: number): void {
  if (rotor.picture === undefined) rotor.picture = takeRotor(rotor, paintBlades);
  spin(ctx, rotor, rotor.picture, paintBlades, rate * now + phase - turn, rate < 0);
  if (rotor.kind === 'tail') return;
  // A highlight on the side toward the light, whatever the heading.
  ctx.strokeStyle = 'rgba(255,255,255,0.22)';
  ctx.lineWidth = 0.7;
  ctx.beginPath();
  ctx.arc(0, 0, rotor.radius, -3.52 - turn, -0.98 - turn);
  ctx.stroke();
}

export function drawRotorShadow(ctx: Surface2D, { rotor, rate, phase }: Mount, turn: number, now: number): void {
  if (rotor.shadow === undefined) rotor.shadow = takeRotor(rotor, paintShadow);
  spin(ctx, rotor, rotor.shadow, paintShadow, rate * now + phase - turn, rate < 0);
}

type RotorPainter = (ctx: Surface2D, rotor: Rotor) => void;

function takeRotor(rotor: Rotor, paint: RotorPainter): BakedPicture | null {
  const r = rotor.radius;
  const around: Box = [-r, -r, r, r];
  const draw = (ctx: Surface2D) => {
    paint(ctx, rotor);
    return around;
  };
  return takePicture(draw, DENSITY, 0);
}

function spin(
  ctx: Surface2D,
  rotor: Rotor,
  picture: BakedPicture | null,
  paint: RotorPainter,
  angle: number,
  isMirrored: boolean,
): void {
  ctx.save();
  ctx.rotate(angle);
  if (isMirrored) ctx.scale(-1, 1);
  if (picture) ctx.drawImage(picture.bitmap, picture.x, picture.y, picture.w, picture.h);
  else paint(ctx, rotor);
  ctx.restore();
}

// ---------------------------------------------------------------- the pictures

/** How far the first ghost trails its blade, and the second ghost trails the first, in radians. */
const GHOST_LAG = 0.17;
/** Opacity of the blades and of the two ghosts behind each. */
const STRENGTHS = [1, 0.34, 0.14];
const HUB_RADII = { main: 1.9, prop: 1.6, tail: 0.6 };

function paintBlades(ctx: Surface2D, rotor: Rotor): void {
  const { kind, radius, chord } = rotor;
  // Tail rotors and prop-rotors are small or seen from the edge, so they need stronger lines.
  const isFine = kind !== 'main';
  disc(ctx, `rgba(20,22,26,${isFine ? 0.16 : 0.12})`, 0, 0, radius);
  ctx.strokeStyle = `rgba(0,0,0,${isFine ? 0.35 : 0.2})`;
  ctx.lineWidth = isFine ? 0.5 : 0.35;
  ctx.stroke();
  for (let ghost = 2; ghost >= 0; ghost--) {
    const strength = STRENGTHS[ghost];
    const steel = `rgba(40,42,46,${0.95 * strength})`;
    traceBlades(ctx, rotor, -GHOST_LAG * ghost, 0.12 * radius, chord / 2, 0.35 * chord);
    ctx.fillStyle = steel;
    ctx.fill();
    if (isFine) {
      ctx.strokeStyle = steel;
      ctx.lineWidth = 0.45;
      ctx.stroke();
    }
    if (kind === 'tail') continue;
    traceBlades(ctx, rotor, -GHOST_LAG * ghost, 0.88 * radius, 0.36 * chord, 0.35 * chord);
    ctx.fillStyle = `rgba(226,198,78,${0.9 * strength})`;
    ctx.fill();
  }
  const hub = HUB_RADII[kind];
  disc(ctx, '#26282c', 0, 0, hub);
  disc(ctx, '#80868e', -0.3 * hub, -0.35 * hub, 0.45 * hub);
}

function paintShadow(ctx: Surface2D, rotor: Rotor): void {
  disc(ctx, 'rgba(0,0,0,0.07)', 0, 0, rotor.radius);
  traceBlades(ctx, rotor, 0, 0.12 * rotor.radius, rotor.chord / 2, 0.35 * rotor.chord);
  ctx.fillStyle = 'rgba(0,0,0,0.2)';
  ctx.fill();
}

/**
 * Traces all blades from the radius `from` to the tip. `inner` and `outer` are half a blade's width at these two ends.
 */
function traceBlades(
  ctx: Surface2D,
  { radius, blades }: Rotor,
  turn: number,
  from: number,
  inner: number,
  outer: number,
): void {
  ctx.beginPath();
  for (let i = 0; i < blades; i++) {
    const angle = turn + (i / blades) * 2 * Math.PI;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    ctx.moveTo(from * cos + inner * sin, from * sin - inner * cos);
    ctx.lineTo(radius * cos + outer * sin, radius * sin - outer * cos);
    ctx.lineTo(radius * cos - outer * sin, radius * sin + outer * cos);
    ctx.lineTo(from * cos - inner * sin, from * sin + inner * cos);
    ctx.closePath();
  }
}
