import { heliWeaponPoint } from '../../match/air/air-to-air';
import { showBolt, showPrism } from '../../match/combat/beams';
import { kickBarrel } from '../../match/combat/dreadnought';
import {
  artilleryMuzzle,
  dreadMuzzles,
  megaMuzzles,
  megaRing,
  spiderMuzzle,
  spiderTubes,
  type TurretNumber,
  tankMuzzle,
  towerMuzzle,
  turretAim,
  zeusSilo,
} from '../../match/combat/mounts';
import { getAttackRate } from '../../match/combat/reload';
import { showBurst } from '../../match/combat/return-fire';
import { type Struck, showVolley, spawnRifleShot } from '../../match/combat/rifles';
import { scudIgnite } from '../../match/combat/strike-salvos';
import { showSniperShot } from '../../match/combat/weapons/guns';
import { SCUD_LAUNCH_VOL } from '../../match/combat/weapons/launchers';
import { spawnEffect } from '../../match/effects/pool';
import { zeusHatchVentFx } from '../../match/movement/ground-marks';
import { showRocketLaunch } from '../../match/movement/salvo-ripples';
import { showTubeLaunch, type TubeSmoke } from '../../match/strikes/tactical-round';
import { subTorpedoLaunchFx } from '../../match/strikes/torpedo';
import { BDEF, type BuildingDef, type BuildingType } from '../../match/world/buildings';
import type { Building, Dreadnought, Entity, HeavyUnit, Unit } from '../../match/world/entity';
import { isDreadnought } from '../../match/world/entity';
import { bearing, distSq } from '../../match/world/geometry';
import { combatQuery } from '../../match/world/grids';
import { hooks } from '../../match/world/hooks';
import type { Point } from '../../match/world/records/geometry';
import type { AttackEvent, ShotKind } from '../../match/world/records/guest-records';
import { isSeatKey } from '../../match/world/seats';
import { field } from '../../match/world/state';
import { isEnemySide, isPlayerSide } from '../../match/world/teams';
import { DIVERS, TURRETED } from '../../match/world/type-sets';
import { UDEF, type UnitTable, type UnitType } from '../../match/world/units';
import { keyOf, number, numbers, optional, shape } from '../checks';

/**
 * Shows a shot or a launch as the host saw it: recoil, flash, tracer, beam and sound. The damage comes with the records
 * of the entities.
 */
export function mpReplayShot(shot: AttackEvent): void {
  const { show, sound } = REPLAYS[shot.t] ?? (shot.tx === undefined ? BY_GUN : shot.t in BDEF ? BY_TURRET : BY_TRACER);
  show?.(shot);
  if (sound) hooks[sound]?.(shot.x, shot.y);
  else if (sound === undefined) hooks.playShot?.(shot.x, shot.y, shot.t);
}

type Show = (shot: AttackEvent) => void;

/** Hooks that play the sound of one particular weapon. `playShot` can play every kind of shot. */
type Sound = Exclude<Extract<keyof typeof hooks, `play${string}${'Launch' | 'Shot' | 'Sound'}`>, 'playShot'>;

interface Replay {
  /** Absent if the shot is only heard. */
  show?: Show;
  /** If absent, `playShot` makes the usual sound of this kind of shot; null means no sound. */
  sound?: Sound | null;
}

type Tag = Exclude<ShotKind, UnitType | BuildingType>;
type Replays = Readonly<Record<Tag, Replay>> &
  UnitTable<{ tankGun: 'light' | 'heavy' } | { artShell: true; spiderMissile?: never }, Replay>;

const REPLAYS: Replays = {
  // Guns: the recoil and the flash are drawn on the unit or building that fires.
  TANK: { show: gun(fireTank) },
  HEAVY_TANK: { show: gun(fireTank) },
  MEGA_TANK: { show: gun(fireMegaTank) },
  ARTILLERY: { show: gun(fireArtillery) },
  ARTILLERY_TOWER: { show: gun(fireTower), sound: 'playArtilleryTowerShot' },
  DREADNOUGHT: { show: fireDreadnought },
  GUNSHIP: { show: gun(fireGunship) },
  HIMARS: { show: gun(showRocketLaunch) },
  SCUD: { show: launchScud, sound: null },
  SPIDER_MSL: { show: gun(fireSpiderMissiles, 'SPIDER_ARTILLERY'), sound: 'playSpiderMissileSound' },
  SPIDER_SHL: { show: gun(fireSpiderShell, 'SPIDER_ARTILLERY'), sound: 'playSpiderShellSound' },

  // Shots that reach their target at once.
  INFANTRY: { show: rifle('INFANTRY') },
  RANGER: { show: rifle('RANGER') },
  SNIPER: { show: aimed(fireSniper) },
  BASTION: { show: aimed(fireBastion) },
  TESLA_COIL: { show: aimed(strike) },
  TESLA_TANK: { show: aimed(strikeWithSparks) },
  PRISM_TANK: { show: aimed((shot, at) => showPrism(shot, at, endsOf(shot))), sound: 'playPrismShot' },
  DEATHRAY: { show: aimed(fireDeathray), sound: 'playDeathrayShot' },

  // Launches.
  L_TAC: { show: tube({ puffs: 7, spread: 7, spreadY: 5 }), sound: 'playTacticalLaunch' },
  L_INT: { show: tube({ puffs: 4, spread: 3, spreadY: 3 }), sound: 'playInterceptorLaunch' },
  L_SHD: { show: flash, sound: 'playMissileShieldLaunch' },
  L_NAV: { sound: 'playNavalMissileLaunch' },
  L_ZEUS: { show: openHatch, sound: 'playMissileLaunch' },
  L_SILO: { show: flash, sound: 'playMissileLaunch' },
  L_MSL: { show: flash, sound: 'playMissileLaunch' },
  L_BOMB: { sound: 'playMissileLaunch' },
  SAM_LAUNCH: { show: gun(fireSam), sound: 'playSAMLaunch' },
  ...Object.fromEntries([...DIVERS].map((boat) => [boat, { show: launchTorpedo }])),

  // A thrown grenade makes no flash, and the tracers of close-in guns are drawn with the ship.
  GRENADIER: {},
  DREAD_CIWS: {},
  HEAL: { show: ({ x, y }) => spawnEffect('heal', x, y - 10, x, y), sound: null },
  SILO_LAUNCH: { show: warn, sound: null },
};

/** Shots that aren't in `REPLAYS`: a flash at the gun, or tracers to the target. */
const BY_GUN: Replay = { show: gun(fireGun) };
const BY_TURRET: Replay = { show: aimed(fireTurret) };
const BY_TRACER: Replay = { show: aimed((shot, at) => showBurst(shot, at, roundsOf(shot))) };

// ---------------------------------------------------------------- who fired

/** No weapon is farther than this from the middle of its unit, in px. */
const HULL_PX = 60;
/** How far the unit may have moved since the grid of `combatQuery` was filled, in px. */
const MOVED_PX = 64;

/** Shows the shot on the entity that fired. If this entity is dead or unseen, only a flash appears. */
function gun<Firer extends Entity = Unit>(fire: (firer: Firer, shot: AttackEvent) => void, type?: ShotKind): Show {
  return (shot) => {
    const firer = firerOf<Firer>(shot, type);
    if (firer) fire(firer, shot);
    else flash(shot);
  };
}

/** These shots are named after one tower, but come from every building with the same weapon. */
const WEAPON_OF: { readonly [kind in ShotKind]?: BuildingDef['weapon'] } = {
  SAM_LAUNCH: 'sam',
  TESLA_COIL: 'coil',
  ARTILLERY_TOWER: 'shell',
};

/** The living entity of `type` that is nearest to the shot. By default, `type` is the shot's kind. */
function firerOf<Firer extends Entity = Unit>(shot: AttackEvent, type: ShotKind = shot.t): Firer | null {
  const weapon = WEAPON_OF[type];
  const isOfKind = (entity: Entity) =>
    weapon ? entity.isBuilding && entity.def.weapon === weapon : entity.type === type;
  return nearest(shot, HULL_PX, (entity): entity is Firer => !entity.dead && isOfKind(entity));
}

function nearest<Sought extends Entity>(
  at: Readonly<Point>,
  reachPx: number,
  isSought: (entity: Entity) => entity is Sought,
): Sought | null {
  const among = (entities: readonly Entity[]): Sought | null => {
    let found: Sought | null = null;
    let nearestSq = reachPx * reachPx;
    for (const entity of entities) {
      const dSq = distSq(entity, at);
      if (dSq >= nearestSq || entity.purge || !isSought(entity)) continue;
      found = entity;
      nearestSq = dSq;
    }
    return found;
  };
  // New units, and those in a bunker, aren't in the grid.
  return among(combatQuery(at.x, at.y, reachPx + MOVED_PX)) ?? among(field.entities);
}

/** Starts the reload, which some types show in their picture or in the selection panel. */
function startReload(firer: Entity | null): void {
  if (firer) firer.attackTimer = 1 / getAttackRate(firer);
}

// ---------------------------------------------------------------- guns that are drawn on whoever fires

function flash({ x, y }: Readonly<Point>, aim?: number): void {
  const muzzle = spawnEffect('muzzle', x, y);
  if (muzzle) muzzle.angle = aim;
}

function aimOf(unit: Unit): number {
  return TURRETED.has(unit.type) ? unit.turretAngle : unit.facingAngle;
}

function fireGun(unit: Unit, shot: AttackEvent): void {
  startReload(unit);
  flash(shot, aimOf(unit));
}

function fireTank(tank: Unit): void {
  tank.recoil = 1;
  flash(tankMuzzle(tank), tank.turretAngle);
}

/** The place of the shot tells which turret has fired. */
function fireMegaTank(tank: HeavyUnit, shot: AttackEvent): void {
  const turret = distSq(megaRing(tank, 1), shot) < distSq(megaRing(tank, 2), shot) ? 1 : 2;
  const aim = turretAim(tank, turret);
  if (turret === 1) tank.recoil = 1;
  else tank.recoil2 = 1;
  for (const muzzle of megaMuzzles(tank, turret, aim)) flash(muzzle, aim);
}

function fireArtillery(truck: Unit): void {
  truck.recoil = 1;
  flash(artilleryMuzzle(truck), truck.facingAngle);
}

function fireTower(tower: Building): void {
  tower.recoil = 1;
  flash(towerMuzzle(tower), tower.lastAttackAngle);
}

/** Finds the ship that fired by the nearest muzzle. The ship with the nearest centre may be a neighbour. */
function fireDreadnought(shot: AttackEvent): void {
  let fired: { ship: Dreadnought; turret: TurretNumber; barrel: number } | null = null;
  let nearestSq = HULL_PX * HULL_PX;
  for (const ship of field.entities) {
    if (ship.isBuilding || !isDreadnought(ship) || ship.dead) continue;
    for (const turret of [1, 2] as const) {
      for (const [barrel, muzzle] of dreadMuzzles(ship, turret, turretAim(ship, turret)).entries()) {
        const dSq = distSq(muzzle, shot);
        if (dSq >= nearestSq) continue;
        fired = { ship, turret, barrel };
        nearestSq = dSq;
      }
    }
  }
  if (fired) kickBarrel(fired.ship, fired.turret, fired.barrel);
  flash(shot, fired ? turretAim(fired.ship, fired.turret) : undefined);
}

function fireGunship(gunship: Unit): void {
  for (const side of [-1, 1] as const) flash(heliWeaponPoint(gunship, side), gunship.facingAngle);
}

function fireSpiderMissiles(spider: Unit): void {
  startReload(spider);
  for (const mouth of spiderTubes(spider)) flash(mouth, spider.turretAngle);
}

/** Starts no reload, since the reload of this gun isn't shown. */
function fireSpiderShell(spider: Unit): void {
  flash(spiderMuzzle(spider), spider.turretAngle);
}

function launchScud(shot: AttackEvent): void {
  const scud = firerOf(shot);
  if (scud) {
    scud.scudLoaded = false;
    scudIgnite(scud, 1 / getAttackRate(scud));
  } else flash(shot);
  hooks.playMissileLaunch?.(shot.x, shot.y, SCUD_LAUNCH_VOL);
}

// ---------------------------------------------------------------- what reaches its target at once

function aimed(show: (shot: AttackEvent, at: Point) => void): Show {
  return (shot) => {
    const { tx, ty } = shot;
    if (tx !== undefined && ty !== undefined) show(shot, { x: tx, y: ty });
  };
}

/** The most shots of a burst, and the most ends of a branching beam, that are shown. */
const MOST_PARTS = 8;

function roundsOf({ n = 1 }: AttackEvent): number {
  return Math.max(1, Math.min(MOST_PARTS, Math.floor(n)));
}

function endsOf({ c = [] }: AttackEvent): Point[] {
  const ends: Point[] = [];
  for (let i = 1; i < c.length && ends.length < MOST_PARTS; i += 2) ends.push({ x: c[i - 1], y: c[i] });
  return ends;
}

function rifle(type: UnitType): Show {
  return aimed((shot, at) => {
    const { x, y } = shot;
    spawnRifleShot({ x, y, type, facingAngle: bearing(shot, at) }, struckAt(at));
  });
}

function fireSniper(shot: AttackEvent, at: Point): void {
  const sniper = firerOf(shot);
  if (sniper) sniper.recoil = 1;
  showSniperShot(shot, struckAt(at));
}

/** An entity this near to the point that was shot at, in px, counts as hit, even if it has just died. */
const STRUCK_PX = 12;

/** The entity that was hit at this place. If this guest sees none, the shot is shown as if it hit a tank. */
function struckAt(at: Point): Struck {
  const anybody = (entity: Entity): entity is Entity => true;
  return nearest(at, STRUCK_PX, anybody) ?? { ...at, type: 'TANK', isBuilding: false };
}

/** The Bastion may have turned since it fired, so the shot itself contains the angle, `a`. */
function fireBastion(shot: AttackEvent, at: Point): void {
  const { x, y, a: facingAngle = bearing(shot, at) } = shot;
  showVolley({ x, y, facingAngle }, at);
}

function fireTurret(shot: AttackEvent, at: Point): void {
  startReload(firerOf<Entity>(shot));
  showBurst(shot, at, roundsOf(shot));
}

function fireDeathray(shot: AttackEvent, at: Point): void {
  startReload(firerOf(shot));
  spawnEffect('deathrayBeam', shot.x, shot.y, at.x, at.y);
}

function strike(shot: AttackEvent, at: Point): void {
  const firer = firerOf<Entity>(shot);
  startReload(firer);
  const isEnemy = isEnemySide(firer?.side);
  showBolt(shot, at, isEnemy);
  for (const end of endsOf(shot)) showBolt(at, end, isEnemy);
}

function strikeWithSparks(shot: AttackEvent, at: Point): void {
  strike(shot, at);
  spawnEffect('spark', at.x, at.y);
}

// ---------------------------------------------------------------- launches

function tube(smoke: TubeSmoke): Show {
  return (shot) => showTubeLaunch(shot, smoke);
}

function fireSam(tower: Building, shot: AttackEvent): void {
  startReload(tower);
  flash(shot, tower.lastAttackAngle);
}

/** If this guest doesn't see the enemy's submarine, `boat` is null. */
function launchTorpedo(shot: AttackEvent): void {
  const boat = firerOf(shot);
  startReload(boat);
  subTorpedoLaunchFx(shot.x, shot.y, boat?.facingAngle);
}

/** For a while, the boat is drawn with an open hatch over the tube that has fired. */
function openHatch(shot: AttackEvent): void {
  const boat = firerOf(shot, 'ZEUS_SUB');
  if (boat) {
    const offSq = Array.from({ length: UDEF.ZEUS_SUB.siloCount! }, (_, silo) => distSq(zeusSilo(boat, silo), shot));
    boat.submarine!.zeusLastSilo = offSq.indexOf(Math.min(...offSq));
    boat.submarine!.zeusLastSiloT = 0;
  }
  flash(shot);
  zeusHatchVentFx(shot.x, shot.y);
}

/** Everybody but the launcher's own team hears the alarm. */
function warn({ s }: AttackEvent): void {
  if (s && !isPlayerSide(s)) hooks.playMissileIncoming?.();
}

// ---------------------------------------------------------------- what a host may send

const KINDS: Readonly<Record<ShotKind, unknown>> = { ...UDEF, ...BDEF, ...REPLAYS };

export const isShot = shape<AttackEvent>({
  t: keyOf(KINDS),
  x: number,
  y: number,
  s: optional(isSeatKey),
  tx: optional(number),
  ty: optional(number),
  n: optional(number),
  c: optional(numbers),
  a: optional(number),
});
