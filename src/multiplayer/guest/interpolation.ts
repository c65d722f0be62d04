import type { Unit } from '../../match/world/entity';
import { turnBetween } from '../../match/world/geometry';
import type { SentRecord } from '../../match/world/records/guest-records';
import { clock, field } from '../../match/world/state';
import { signed } from '../checks';
import { following } from '../net';
import type { Sample } from '../records/guest';
import { closeInGuns } from '../wire/unit-forms';
import { mpRenderClock } from './clocks';

/** How many samples are kept for each unit: half a second's worth. */
const SAMPLES_KEPT = 8;

/** If a unit moves more than this many px from one snapshot to the next, it has jumped, and no movement is shown. */
const JUMP = 200;

// ---------------------------------------------------------------- what the host tells

/** Notes where the host has a unit. A unit that is new, or has jumped, is put there at once. */
export function mpAddSample(unit: Unit, record: SentRecord, isNew: boolean): void {
  const samples = samplesOf(unit, isNew);
  const last = samples.at(-1);
  if (!last || Math.hypot(record.x - last.x, record.y - last.y) > JUMP) {
    samples.length = 0;
    unit.x = record.x;
    unit.y = record.y;
    unit.facingAngle = record.facingAngle;
  } else if (last.ht < following.mpBeforeHt) {
    // The host sends only units that change. At the previous snapshot, this unit was still where its last sample is.
    Object.assign(nextSample(samples), last, { ht: following.mpBeforeHt });
  }
  // One snapshot may apply a unit's record twice.
  const isTold = samples.at(-1)?.ht === following.mpLatestHt;
  fill(isTold ? samples.at(-1)! : nextSample(samples), record);
}

function samplesOf(unit: Unit, isNew: boolean): Sample[] {
  let samples = isNew ? undefined : following.mpInterpBuf.get(unit.id);
  if (!samples) {
    samples = [];
    following.mpInterpBuf.set(unit.id, samples);
  }
  return samples;
}

/** Adds a sample to the end of the list. If the list is full, its oldest sample is reused. */
function nextSample(samples: Sample[]): Sample {
  const sample = samples.length === SAMPLES_KEPT ? samples.shift()! : { ...NO_SAMPLE };
  samples.push(sample);
  return sample;
}

/** `NaN` rather than 0, so that the JavaScript engine stores all members as fractions from the start. */
const NO_SAMPLE: Readonly<Sample> = {
  ht: Number.NaN,
  x: Number.NaN,
  y: Number.NaN,
  facing: Number.NaN,
  turret: Number.NaN,
  turret2: Number.NaN,
  gun: Number.NaN,
  gun2: Number.NaN,
};

const NO_GUNS = [0, 0] as const;

function fill(sample: Sample, { x, y, facingAngle, turretAngle, turretAngle2, cw }: SentRecord): void {
  const [gun, gun2] = cw === undefined ? NO_GUNS : closeInGuns.take(cw)!;
  sample.ht = following.mpLatestHt;
  sample.x = x;
  sample.y = y;
  sample.facing = facingAngle;
  sample.turret = signed(turretAngle);
  sample.turret2 = signed(turretAngle2);
  sample.gun = gun;
  sample.gun2 = gun2;
}

// ---------------------------------------------------------------- what the guest shows

/** Puts every unit where the host had it a short delay ago. */
export function mpInterpolate(): void {
  const before = following.mpRenderHt;
  // `animTick` advances evenly. The current time doesn't, since a snapshot may have delayed this frame.
  const moment = mpRenderClock(clock.animTick * 1000);
  following.mpShownS = before > 0 ? (Math.max(0, moment - before) / 1000) * clock.timeScale : 0;
  const { entities } = field;
  for (let i = 0; i < entities.length; i++) {
    const entity = entities[i];
    if (entity.isBuilding || entity.dead) continue;
    const { x, y } = entity;
    const samples = following.mpInterpBuf.get(entity.id);
    // With a single sample, `mpAddSample` has already placed the unit.
    if (samples && samples.length > 1) place(entity, samples, moment);
    // A docked aircraft moves only with its carrier, so it has no speed of its own.
    const isParked = entity.state === 'docked';
    entity.vx = isParked ? 0 : entity.x - x;
    entity.vy = isParked ? 0 : entity.y - y;
  }
}

function place(unit: Unit, samples: readonly Sample[], moment: number): void {
  let i = samples.length - 1;
  while (i > 1 && moment < samples[i - 1].ht) i--;
  const from = samples[i - 1];
  const to = samples[i];
  const share = Math.max(0, (moment - from.ht) / (to.ht - from.ht));
  const turn = Math.min(1, share);
  // After the newest snapshot's moment, units that were in that snapshot move on as before. All others have stopped.
  const way = to.ht === following.mpLatestHt ? share : turn;
  unit.x = from.x + (to.x - from.x) * way;
  unit.y = from.y + (to.y - from.y) * way;
  unit.facingAngle = turned(from.facing, to.facing, turn);
  unit.turretAngle = turned(from.turret, to.turret, turn);
  if (!unit.armament) return;
  const { armament } = unit;
  armament.turretAngle2 = turned(from.turret2, to.turret2, turn);
  armament.cwAng[0] = turned(from.gun, to.gun, turn);
  armament.cwAng[1] = turned(from.gun2, to.gun2, turn);
}

function turned(from: number, to: number, share: number): number {
  return from + turnBetween(from, to) * share;
}
