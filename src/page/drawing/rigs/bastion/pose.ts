import { TAU } from '../../../../match/world/numbers';
import { LOD_ANIM_PERIOD } from '../../stride';
import { bwAt, bwCat, bwRx, bwRy, bwRz, bwT, type JointFrame } from './frames';

/*
 * Computes the place of every joint from what the walker does. In the firing stance, the barrels are where the walker's
 * shots start in the match. So the stance and that place have to be changed together.
 */

/** Lengths are in the model's units, angles in radians. */
export const BW = {
  /** World pixels per model unit. */
  scale: 1.16,
  /** The pelvis's height when standing, and each hip's distance from the middle. */
  hipH: 12.4,
  hipW: 4.8,
  /** How much farther out the ankles are than the hips. */
  footOut: 0.4,
  /** Lengths of the thigh and the shin. */
  L1: 7,
  L2: 7.3,
  ankleH: 2.2,
  /**
   * How far ahead of the pelvis a resting foot is, how far a step takes it forward and back from there, and how high.
   */
  footY: 0.4,
  stride: 4.4,
  lift: 2.6,
  /** How much the pelvis moves while the walker walks. */
  bob: 0.7,
  sway: 0.6,
  twist: 0.08,
  kneelDrop: 7.4,
  /** The firing stance: left foot ahead, right foot back, pelvis down. */
  braceF: 2.4,
  braceB: 2.2,
  crouchFire: 0.7,
  waistZ: 1.6,
  lean: 0.2,
  headP: [0, 3.2, 10.8],
  shX: 9.6,
  shY: -0.2,
  shZ: 9.4,
  /** Length of the upper arm. */
  La: 5.8,
  armIdle: 0.55,
  armFire: 0.65,
  armRest: -0.1,
  gunRest: -1.2,
  /** Relative to the gun's joint, on the axis around which the barrels turn. */
  muzzle: [0, 16.1, -0.3],
  /** Distance of the barrels from that axis. */
  ring: 1.45,
  /** The visor's colour. */
  glow: [150, 245, 255],
} as const;

type SidedJoint = 'thigh' | 'shin' | 'foot' | 'sh' | 'arm' | 'elbow' | 'gun';
export type JointName = 'pelvis' | 'torso' | 'head' | `${SidedJoint}${'L' | 'R'}`;
export type Joints = Record<JointName, JointFrame>;

interface BastionPose {
  /** The share of a double step that is done. */
  walkU?: number;
  moving?: boolean;
  /** Added to the pelvis's height while the walker stands. */
  bob?: number;
  brace?: boolean;
  crouch?: number;
  /** From 0 to 1, like `armDrop`. */
  kneel?: number;
  lean?: number;
  waistPitch?: number;
  twist?: number;
  roll?: number;
  headPitch?: number;
  armPitch?: number;
  /** Radians above level. */
  gunPitch?: number;
  armDrop?: number;
  recoilL?: number;
  recoilR?: number;
  /** How far the whole body has tipped over. */
  fallPitch?: number;
}

/** Places every joint. */
export function bwPose(pose: BastionPose): Joints {
  const { walkU = 0, moving = false, fallPitch = 0 } = pose;
  const swing = moving ? Math.sin(TAU * walkU) : 0;
  const bob = moving ? BW.bob * (Math.abs(swing) - 1) : (pose.bob ?? 0);
  const sway = -BW.sway * swing;
  const twist = BW.twist * swing;
  const height = BW.hipH + bob - (pose.crouch ?? 0) - (pose.kneel ?? 0) * BW.kneelDrop;
  const pelvis = chain(bwT(sway, 0, height), bwRz(twist), bwRy(0.03 * sway));

  const lean = BW.lean + (pose.lean ?? 0) + (pose.waistPitch ?? 0);
  const torso = chain(
    pelvis,
    bwT(0, 0, BW.waistZ),
    bwRz(-1.7 * twist + (pose.twist ?? 0)),
    bwRx(-lean),
    bwRy(-0.03 * sway + (pose.roll ?? 0)),
  );
  const head = chain(torso, bwT(...BW.headP), bwRx(pose.headPitch ?? 0));
  const joints = { pelvis, torso, head } as Joints;
  for (const side of ['L', 'R'] as const) {
    placeLeg(joints, pose, side);
    placeArm(joints, pose, side, lean);
  }
  if (fallPitch !== 0) tip(joints, fallPitch);
  return joints;
}

function chain(first: JointFrame, ...next: readonly JointFrame[]): JointFrame {
  return next.reduce(bwCat, first);
}

function signOf(side: 'L' | 'R'): 1 | -1 {
  return side === 'L' ? -1 : 1;
}

// ---------------------------------------------------------------- legs

/** Bends the knee so that the foot reaches its place in the step. */
function placeLeg(joints: Joints, pose: BastionPose, side: 'L' | 'R'): void {
  const { L1, L2 } = BW;
  const foot = footOf(pose, side);
  const hip = bwAt(joints.pelvis, [signOf(side) * BW.hipW, 0, 0]);
  const ankleX = hip[0] + signOf(side) * BW.footOut;
  const toY = foot.y - hip[1];
  const toZ = foot.z - hip[2];
  // The leg is never quite straight, and never folds up completely.
  const reach = Math.min(L1 + L2 - 0.03, Math.max(Math.abs(L1 - L2) + 0.4, Math.hypot(toY, toZ)));
  const towards = Math.atan2(toZ, toY);
  const bend = (L1 * L1 + reach * reach - L2 * L2) / (2 * L1 * reach);
  const thighAngle = towards + Math.acos(Math.min(1, Math.max(-1, bend)));
  const knee = [
    hip[0] + (ankleX - hip[0]) * (L1 / (L1 + L2)),
    hip[1] + L1 * Math.cos(thighAngle),
    hip[2] + L1 * Math.sin(thighAngle),
  ] as const;
  const shinAngle = Math.atan2(
    hip[2] + reach * Math.sin(towards) - knee[2],
    hip[1] + reach * Math.cos(towards) - knee[1],
  );
  const ankle = [ankleX, knee[1] + L2 * Math.cos(shinAngle), knee[2] + L2 * Math.sin(shinAngle)] as const;
  // The models of thighs and shins point straight down, so their angles need a quarter turn.
  joints[`thigh${side}`] = bwCat(bwT(...hip), bwRx(thighAngle + Math.PI / 2));
  joints[`shin${side}`] = bwCat(bwT(...knee), bwRx(shinAngle + Math.PI / 2));
  joints[`foot${side}`] = bwCat(bwT(...ankle), bwRx(foot.pitch));
}

/** The ankle's place, and how far the toe points up. The left foot lands at the beginning of a double step. */
function footOf({ walkU = 0, moving, brace }: BastionPose, side: 'L' | 'R'): { y: number; z: number; pitch: number } {
  const { stride } = BW;
  const stance = side === 'L' ? BW.braceF : -BW.braceB;
  const y = BW.footY + (brace ? stance : 0);
  const z = BW.ankleH;
  if (!moving) return { y, z, pitch: 0 };
  const phase = side === 'L' ? walkU : (walkU + 0.5) % 1;
  if (phase < 0.5) return { y: y + stride * (1 - 4 * phase), z, pitch: 0 };
  const through = 2 * (phase - 0.5);
  const eased = through * through * (3 - 2 * through);
  const height = Math.sin(Math.PI * through);
  return {
    y: y - stride + 2 * stride * eased,
    z: z + BW.lift * height,
    // Toe down as it leaves the ground, up before it lands.
    pitch: height * (0.3 * through - 0.45 * (1 - through)),
  };
}

// ---------------------------------------------------------------- arms and fall

function placeArm(joints: Joints, pose: BastionPose, side: 'L' | 'R', lean: number): void {
  const { armPitch = BW.armIdle, gunPitch = -0.12, armDrop = 0 } = pose;
  const arm = armPitch + (BW.armRest - armPitch) * armDrop;
  const gun = gunPitch + (BW.gunRest - gunPitch) * armDrop;
  const shoulder = bwCat(joints.torso, bwT(signOf(side) * BW.shX, BW.shY, BW.shZ));
  const upper = bwCat(shoulder, bwRx(arm));
  const elbow = bwCat(upper, bwT(0, 0, -BW.La));
  joints[`sh${side}`] = shoulder;
  joints[`arm${side}`] = upper;
  joints[`elbow${side}`] = elbow;
  // Whatever the body and the arm do, the guns keep their aim.
  joints[`gun${side}`] = chain(elbow, bwRx(lean + gun - arm), bwT(0, -(pose[`recoil${side}`] ?? 0), 0));
}

/** Tips the whole body forward over its knees. */
function tip(joints: Joints, angle: number): void {
  const kneeY = (joints.shinL[10] + joints.shinR[10]) / 2;
  const fall = chain(bwT(0, kneeY, 0), bwRx(-angle), bwT(0, -kneeY, 0));
  for (const name of Object.keys(joints) as JointName[]) joints[name] = bwCat(fall, joints[name]);
}

// ---------------------------------------------------------------- what it does

/** What the pose depends on; a `Unit` has all these fields. */
export interface BastionLook {
  facingAngle: number;
  state: string;
  dead: boolean;
  deadTimer: number;
}

interface BastionStance {
  pose: BastionPose;
  /** The turn of the barrels, and how hot they are. */
  spin: number;
  heat: number;
  glows: boolean;
}

/** Radians per second: of the recoil (six shots per second from each gun), and of the turning barrels. */
const RECOIL_RATE = 37.7;
const SPIN_RATE = 32;

export function stanceOf({ state, dead, deadTimer }: BastionLook, time: number, moving: boolean): BastionStance {
  const pose: BastionPose = {
    walkU: (((time / LOD_ANIM_PERIOD) % 1) + 1) % 1,
    moving: moving && !dead,
    bob: 0.12 * Math.sin(1.7 * time),
  };
  if (dead) return { pose: { ...pose, ...collapse(deadTimer) }, spin: 0, heat: 0, glows: false };
  if (state !== 'attacking') return { pose, spin: 0, heat: 0, glows: true };
  const firing: BastionPose = {
    brace: true,
    crouch: BW.crouchFire,
    lean: 0.06,
    armPitch: BW.armFire,
    gunPitch: 0,
    recoilL: 0.6 * Math.max(0, Math.sin(RECOIL_RATE * time)),
    recoilR: 0.6 * Math.max(0, Math.sin(RECOIL_RATE * time + Math.PI)),
  };
  return { pose: { ...pose, ...firing }, spin: SPIN_RATE * time, heat: 0.14, glows: true };
}

/** The walker goes down on its knees, drops its arms and falls onto its guns. */
function collapse(seconds: number): BastionPose {
  const between = (from: number, to: number) => Math.min(1, Math.max(0, (seconds - from) / (to - from)));
  const down = between(0, 0.45);
  return {
    kneel: 0.95 * down * down * (3 - 2 * down),
    armDrop: between(0.2, 0.7),
    fallPitch: 1.3 * between(0.35, 0.95) ** 2,
    headPitch: -0.4 * between(0.5, 1),
  };
}
