import { BDEF, type BuildingDef, type BuildingType, type LauncherKind } from '../../match/world/buildings';
import type { AirBase, Building } from '../../match/world/entity';
import type { Point } from '../../match/world/records/geometry';
import type { StrikeOrder } from '../../match/world/records/strikes';
import { TECH_RESEARCH } from '../../match/world/research';
import { UDEF } from '../../match/world/units';
import { id, ifSound, keyOf, listOf, orNull, point } from '../checks';
import { AIR_OPERATION } from './air-operation';
import { takeDoors, takeLevel, takeReload } from './building-changes';
import * as form from './forms';
import { byType, type Group, rowsOf } from './members';

/* What guests learn of a building besides place, hit points, state and death. `unit-members` explains the rows. */

/** Typed as if every building had a deck: only the Airfield's row reads it. */
type Whole = Building & AirBase;

type Groups = readonly Group<BuildingDef, BuildingType, Whole>[];

const { atOnce, clock, later } = rowsOf<Whole>();

const { exact, flag, held, inHundredths } = form;
const units = form.list(keyOf(UDEF));
const isResearch = keyOf(TECH_RESEARCH);

/** Level 1 isn't sent. */
const level: form.Form<number, number> = { ...exact, tell: (value) => (value === 1 ? undefined : value) };

// Received points are copied: the player's clicks change the building's points, but the record must stay as it is,
// since it may be applied again.
const copyOf = ({ x, y }: Point): Point => ({ x, y });
const isPath = listOf(point);
const rally: form.Form<Point | null, Point> = {
  ...form.maybe(point),
  take: (sent) => (point(sent) ? copyOf(sent) : null),
};
const path: form.Form<Point[] | null, Point[]> = {
  ...form.maybe(isPath),
  take: (sent) => (isPath(sent) ? sent.map(copyOf) : null),
};

/** Guests need only the targets, to draw the markers of the strikes. */
const strikes: form.Form<StrikeOrder[], (number | null)[] | null> = {
  tell: (queue) => (queue.length > 0 ? queue.map(({ targetId }) => targetId) : null),
  take: (sent) => {
    if (sent === undefined) return undefined;
    return ifSound(sent, Array.isArray, [])
      .filter(orNull(id))
      .map((targetId) => ({ targetId, wx: 0, wy: 0 }));
  },
};

/**
 * An enemy building that is out of sight is sent without some members, which then keep their last value. The `held`
 * forms also send 0, so that guests can distinguish 0 from a missing member.
 */
// biome-ignore format: a row reads as one line
const GROUPS: Groups = [
  [
    () => true,
    atOnce('constructing', flag, (b) => b.constructing, (b, v) => (b.constructing = v)),
    // `later` is enough: the hit points grow at the same time, and cause a record each time.
    later('constructProgress', form.stockInHundredths, doneOf, (b, v) => (b.constructProgress = Math.min(v, b.constructTime))),
    atOnce('powered', form.unlessNot, (b) => b.powered, (b, v) => (b.powered = v)),
    atOnce('upgradeLevel', level, (b) => b.upgradeLevel, takeLevel),
    atOnce('upgrading', flag, (b) => b.upgrading, (b, v) => (b.upgrading = v)),
    clock('upgradeTimer', inHundredths, (b) => b.upgradeTimer, (b, v) => (b.upgradeTimer = v)),
    atOnce('repairing', flag, (b) => b.repairing, (b, v) => (b.repairing = v)),
    clock('repairTimer', inHundredths, (b) => b.repairTimer, (b, v) => (b.repairTimer = v)),
  ],
  [
    ({ canTrain }) => canTrain,
    atOnce('trainQueue', units, (b) => b.trainQueue, (b, v) => (b.trainQueue = v)),
    clock('trainTimer', inHundredths, (b) => b.trainTimer, (b, v) => (b.trainTimer = v)),
    atOnce('rallyPoint', rally, (b) => b.rallyPoint, (b, v) => (b.rallyPoint = v)),
    atOnce('rallyPath', path, (b) => b.rallyPath, (b, v) => (b.rallyPath = v)),
    clock('doorOpenTimer', inHundredths, (b) => b.doorOpenTimer, takeDoors),
  ],
  [({ airbase }) => airbase, AIR_OPERATION],
  [
    ({ researches }) => researches,
    atOnce('researchKey', form.maybe(isResearch), (b) => b.researchKey, (b, v) => (b.researchKey = v)),
    atOnce('researchQueue', form.list(isResearch), (b) => b.researchQueue, (b, v) => (b.researchQueue = v)),
    clock('researchTimer', inHundredths, (b) => b.researchTimer, (b, v) => (b.researchTimer = v)),
  ],

  [({ garrisonCap }) => garrisonCap, atOnce('garrisoned', form.heldList(id), (b) => b.garrisoned, (b, v) => (b.garrisoned = v))],
  [
    ({ maxAmmo }) => maxAmmo,
    atOnce('ammo', held, (b) => b.ammo, (b, v) => (b.ammo = v)),
    clock('ammoReloadTimer', inHundredths, (b) => b.ammoReloadTimer, (b, v) => (b.ammoReloadTimer = v)),
  ],
  [({ paidAmmo }) => paidAmmo, atOnce('ammoQueue', held, (b) => b.ammoQueue, (b, v) => (b.ammoQueue = v))],
  [({ missileShield }) => missileShield, later('interceptCooldown', inHundredths, (b) => b.interceptCooldown, (b, v) => (b.interceptCooldown = v))],
  [({ attackType }) => attackType !== 'none', atOnce('lastAttackAngle', form.heldAngle, (b) => b.lastAttackAngle, (b, v) => (b.lastAttackAngle = v))],
  // The start of this reload also opens the silo's lid on a guest, so it is sent at once.
  [launches('silo'), atOnce('attackTimer', form.heldWait(1), (b) => b.attackTimer, takeReload)],
  [launches('drone'), atOnce('attackTimer', form.heldWait(1), (b) => b.attackTimer, (b, v) => (b.attackTimer = v))],
  [
    launches('tactical'),
    atOnce('sq', strikes, (b) => (b.dead ? [] : b.strikeQueue), (b, v) => (b.strikeQueue = v.slice(0, BDEF[b.type].maxAmmo))),
    atOnce('ta', form.heldBit, (b) => b.autoTarget, (b, v) => (b.autoTarget = v)),
    later('attackTimer', form.heldWait(10), (b) => b.attackTimer, (b, v) => (b.attackTimer = v)),
  ],
];

export const BUILDING_MEMBERS = byType(BDEF, GROUPS);

function launches(kind: LauncherKind) {
  return ({ launcher }: BuildingDef) => launcher === kind;
}

/** The progress of the construction; `ALL` once the building is finished. */
function doneOf({ constructing, constructProgress }: Building): number {
  return constructing ? constructProgress : form.ALL;
}
