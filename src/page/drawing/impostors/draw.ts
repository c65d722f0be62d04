import type { Building, Entity, Unit } from '../../../match/world/entity';
import { isDreadnought } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { clock, debug, view } from '../../../match/world/state';
import type { UnitType } from '../../../match/world/units';
import { lodBucketAngle, lodFacingBucket, lodTurns } from '../entity-picture';
import { heldJolt, joltStep, sniperKick } from '../infantry/soldier';
import { isArmed } from '../infantry/weapons';
import { notesOfEach } from '../memory';
import { drawBuildingOverlays } from '../overlays/building-marks';
import { drawUnitOverlays } from '../overlays/unit-marks';
import { allowance } from '../pictures/allowance';
import { blit } from '../pictures/blit';
import { unitDensity } from '../pictures/density';
import type { BuildingImpostorProfile, ImpostorEntry, UnitImpostorProfile } from '../types';
import { drawSmokeTrail } from '../units/drone-trail';
import { unitMoving } from '../units/pipeline';
import { lodBuildingState, lodProbeBuilding, movesByItself } from './building-probes';
import { cachedPicture, isOutOfDate, isTooCoarse, lodBuild, lodClearImpostors, lodTouch } from './cache';
import { drawCloseUp, hasCloseUps, hasRecoilSteps, recoilStep } from './close-ups';
import { drawOwnPicture } from './own-pictures';
import { lodAnimBucket, lodPose, lodProbeType, lodTurretBucket, lodUnitState } from './probes';
import { takeTurns } from './turns';

/** Below this size on the screen, in pixels, an entity counts as small: a cached picture is good enough for it. */
const LOD_MIN_PX = 26;

/** Above this zoom nothing comes from the cache. */
const LOD_MAX_ZOOM = 1.6;

/** Below this share of its hit points, a building's art shows damage. */
const DAMAGE_SHOWS = 0.6;

/** Aircraft whose painters keep pictures of their own. */
const OWN_PICTURES: ReadonlySet<UnitType> = new Set<UnitType>([
  'RAPIER',
  'FIGHTER',
  'B2',
  'BOMBER',
  'HELICOPTER',
  'GUNSHIP',
  'HARPOON',
  'THUNDERHAWK',
]);

/** The density that the pictures in the cache were taken for. */
let cacheDpr = 1;

/** Draws an entity from a cached picture, overlays included; false when it needs its full art. */
export function lodTryDraw(e: Entity): boolean {
  if (!debug.lodEnabled) return false;
  followDensity();
  if (view.camZoom > LOD_MAX_ZOOM) return false;
  const isDrawn = (lodPlain(e) && drawSharedPicture(e)) || (!isStruck(e) && drawOwnPicture(e));
  if (isDrawn) drawOverlays(e);
  return isDrawn;
}

function drawSharedPicture(e: Entity): boolean {
  return e.isBuilding ? isSmall(e) && drawBuildingPicture(e) : drawUnitPicture(e);
}

/** Position of the unit that is being drawn, relative to the camera. */
const point: Point = { x: 0, y: 0 };

function drawOverlays(e: Entity): void {
  if (e.isBuilding) {
    drawBuildingOverlays(e);
    return;
  }
  point.x = e.x - view.camX;
  point.y = e.y - view.camY;
  drawUnitOverlays(e, point);
}

/** Whether the entity is dead, knocked over, or a civilian busy with something. Cached pictures don't show these. */
function isStruck(e: Entity): boolean {
  return e.dead || e.knockdown > 0 || Boolean(e.creature?.civAct);
}

function followDensity(): void {
  const density = Math.max(1, view.renderDpr);
  if (density === cacheDpr) return;
  cacheDpr = density;
  lodClearImpostors();
}

function isSmall(e: Entity): boolean {
  return (e.isBuilding && view.camZoom <= 1) || lodApparentPx(e) < LOD_MIN_PX;
}

/** The entity's size on screen, in pixels. */
function lodApparentPx(e: Entity): number {
  return (e.isBuilding ? Math.max(e.w, e.h) : 2 * e.def.ring) * view.camZoom;
}

// ---------------------------------------------------------------- who may share a picture

/** Whether the entity looks like all others of its kind in the same state. */
function lodPlain(e: Entity): boolean {
  if (isStruck(e)) return false;
  if (e.garrisoned?.length || e.cargo?.length) return false;
  return e.isBuilding ? isPlainBuilding(e) : isPlainUnit(e);
}

function isPlainBuilding(e: Building): boolean {
  if (e.constructing || e.upgrading || e.repairing || e.siloDoorT !== undefined) return false;
  return e.hp >= e.maxHp * DAMAGE_SHOWS;
}

function isPlainUnit(e: Unit): boolean {
  if (e.state === 'docked' || e.trainQueue.length > 0 || OWN_PICTURES.has(e.type)) return false;
  return !isBetweenPoses(e) && !isRecoiling(e) && !isBatteryBusy(e) && !isWarshipBusy(e);
}

function isBetweenPoses(e: Unit): boolean {
  if (e.deployPhase || e.subDivePhase) return true;
  return (
    isUnderWay(e.deployProgress) || isUnderWay(e.submarine?.subDiveProgress ?? 1) || isUnderWay(e.flight?.sbSweep ?? 1)
  );
}

function isUnderWay(progress: number): boolean {
  return progress > 0 && progress < 1;
}

/** Whether a recoil needs the full art: shared pictures show it only for tanks, truck guns and snipers. */
function isRecoiling(e: Unit): boolean {
  const isPictured = hasRecoilSteps(e.type) || e.type === 'SNIPER';
  return (!isPictured && e.recoil > 0) || e.recoil2 > 0 || e.scudReloadLeft > 0;
}

/** Whether an interceptor battery's launch cells or links look different from those at rest. */
function isBatteryBusy(e: Unit): boolean {
  const { interceptors } = e.def;
  if (!interceptors) return false;
  if ((e.ammo ?? 0) < interceptors.max || e.interceptCooldown > 0) return true;
  return e.deployed && e.icNetSize > 1;
}

function isWarshipBusy(e: Unit): boolean {
  const { def } = e;
  if (!isDreadnought(e)) return false;
  const { dtAmmo, samAmmo, cwFire } = e.armament;
  if (dtAmmo < (def.tactical?.max ?? 0) || samAmmo < (def.samAmmo ?? 0)) return true;
  return e.guns.some((gun) => hasAny(gun.tubes)) || hasAny(cwFire);
}

function hasAny(amounts: readonly number[] | null): boolean {
  if (amounts) for (const amount of amounts) if (amount > 0) return true;
  return false;
}

// ---------------------------------------------------------------- the picture in place of the art

function drawBuildingPicture(e: Building): boolean {
  const prof = lodProbeBuilding(e);
  if (!prof) return false;
  const picture = findBuildingPicture(e, prof);
  if (!picture) return false;
  blit(picture, e.x, e.y, 0, e.def.wall);
  return true;
}

/**
 * The keys of each building's picture, and the state for which they were made. Most buildings look the same for
 * minutes, and making and looking up new keys for a whole base would take as long as drawing its pictures.
 */
const keysOf = notesOfEach(() => ({ side: '', level: 0, state: '', kind: '', key: '' }));

function findKeys(e: Building, prof: BuildingImpostorProfile): ReturnType<typeof keysOf> {
  const keys = keysOf(e);
  const state = lodBuildingState(e, prof);
  if (keys.kind && keys.state === state && keys.level === e.upgradeLevel && keys.side === e.side) return keys;
  keys.side = e.side;
  keys.level = e.upgradeLevel;
  keys.state = state;
  keys.kind = lodKey(e, 0, 0, 0, '');
  keys.key = lodKey(e, 0, 0, 0, state);
  return keys;
}

/** The key of the picture that was last shown for each type, side and level. */
const lastShown = new Map<string, string>();

/**
 * The building's picture. While it has to wait for its turn, another picture of the same kind is drawn. Otherwise, a
 * base that comes into view would need a picture of every turret at once, since each aims elsewhere.
 */
function findBuildingPicture(e: Building, prof: BuildingImpostorProfile): ImpostorEntry | null {
  const { kind, key } = findKeys(e, prof);
  if (cachedPicture(key) === undefined && !isRooted(e) && !claimBuilding()) {
    const other = lastShown.get(kind);
    const picture = other === undefined ? null : cachedPicture(other);
    if (picture) return picture;
  }
  lastShown.set(kind, key);
  return findPicture(e, key, 0, 0, prof, movesByItself(e, prof));
}

/** Whether the building's look depends on its place. */
function isRooted({ def }: Building): boolean {
  return def.wall === true || def.nearWater === true;
}

function drawUnitPicture(e: Unit): boolean {
  const small = isSmall(e) || isStandingSoldier(e);
  if (!small && !hasCloseUps(e)) return false;
  const prof = lodProbeType(e);
  return prof !== null && (drawCloseUp(e, prof) || (small && drawSmallUnit(e, prof)));
}

/**
 * Standing soldiers are drawn from cached pictures even when they aren't small. A large walking soldier would show how
 * few pictures a stride has.
 */
function isStandingSoldier(e: Unit): boolean {
  return isArmed(e.type) && !unitMoving(e);
}

function drawSmallUnit(e: Unit, prof: UnitImpostorProfile): boolean {
  if (recoilStep(e) > 0) return false;
  const state = lodUnitState(e, prof);
  if (state === null) return false;
  const oct = lodFacingBucket(e);
  const anim = lodAnimBucket(e, prof);
  const key = lodKey(e, oct, anim, lodTurretBucket(e, prof), state);
  if (isArmed(e.type)) return drawSoldierPicture(e, key, oct, anim, prof);
  const picture = findUnitPicture(e, key, oct, anim, prof);
  if (!picture) return false;
  // The trail lies under the drone.
  if (e.type === 'SHADOW_DRONE') drawSmokeTrail(e, unitMoving(e));
  blit(picture, e.x, e.y, lodTurns(e.type) ? e.facingAngle - lodBucketAngle(e.type, oct) : 0);
  return true;
}

/**
 * A soldier's weapon jolts with each shot, and a sniper is shoved back. The jolt is left out while a soldier walks: it
 * can't be seen then, and it would need a picture for every step of the stride.
 */
function drawSoldierPicture(e: Unit, key: string, oct: number, anim: number, prof: UnitImpostorProfile): boolean {
  const jolt = unitMoving(e) ? 0 : joltStep(e, clock.gameTime);
  heldJolt.step = jolt;
  const picture = findUnitPicture(e, jolt > 0 ? `${key}|j${jolt}` : key, oct, anim, prof);
  heldJolt.step = null;
  if (!picture) return false;
  const kick = sniperKick(e);
  blit(picture, e.x - Math.cos(e.facingAngle) * kick, e.y - Math.sin(e.facingAngle) * kick, 0);
  return true;
}

/** The key of a picture: everything on which it depends. */
export function lodKey(e: Entity, oct: number, anim: number, turret: number, state: string): string {
  let key = `${e.type}|${e.side}|${e.upgradeLevel}`;
  if (!e.isBuilding) {
    key += `|${oct}`;
    if (anim) key += `|a${anim}`;
    if (turret) key += `|t${turret}`;
    const pose = lodPose(e);
    if (pose) key += `|${pose}`;
  }
  return state ? `${key}|${state}` : key;
}

/** The key's ending for pictures that are dense enough for units near their full size. */
const CLOSE = '|x';

/**
 * The picture under a key for the present zoom. While it has to wait for its turn, the one with the other density is
 * drawn. Otherwise, a change of zoom would need new pictures of a whole army at once.
 */
function findUnitPicture(
  e: Unit,
  key: string,
  oct: number,
  anim: number,
  prof: UnitImpostorProfile,
): ImpostorEntry | null {
  const isClose = unitDensity() > 1;
  const wanted = isClose ? key + CLOSE : key;
  if (cachedPicture(wanted) !== undefined || claimPicture()) return findPicture(e, wanted, oct, anim, prof, prof.live);
  const other = isClose ? key : key + CLOSE;
  const picture = cachedPicture(other);
  if (picture) lodTouch(picture, other);
  return picture ?? null;
}

/** The picture under a key, taken now where there is none or where it is out of date. */
function findPicture(
  e: Entity,
  key: string,
  oct: number,
  anim: number,
  prof: UnitImpostorProfile | BuildingImpostorProfile,
  moves: boolean,
): ImpostorEntry | null {
  let picture = cachedPicture(key);
  if (picture === undefined || (picture && moves && claimUpdate(picture))) {
    picture = lodBuild(e, key, oct, anim, prof);
  }
  if (picture) lodTouch(picture, key);
  return picture;
}

function claimUpdate(picture: ImpostorEntry): boolean {
  return isTooCoarse(picture) ? claimBuilding() : isOutOfDate(picture) && claimRetake(picture);
}

// ---------------------------------------------------------------- taking turns

/**
 * How many pictures may be taken in each frame: new ones of units, new ones of buildings, and new versions of moving
 * art.
 */
const NEW_PER_FRAME = 6;
const NEW_BUILDINGS_PER_FRAME = 4;
const RETAKES_PER_FRAME = 2;

const claimPicture = allowance(NEW_PER_FRAME);
const claimBuilding = allowance(NEW_BUILDINGS_PER_FRAME);
const claimRetake = takeTurns(RETAKES_PER_FRAME);
