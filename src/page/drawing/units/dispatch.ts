import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import type { UnitType } from '../../../match/world/units';
import { _drawRobotDog, _drawRobotDogWreck } from '../infantry/robot-dog';
import { _drawSoldier } from '../infantry/soldier';
import { _drawBastion } from '../rigs/bastion/draw';
import { surface } from '../surface';
import type { UnitLook, UnitPainter } from '../types';
import { _drawUnit_B2, _drawUnit_BOMBER, _drawUnit_FIGHTER, _drawUnit_RAPIER } from './aircraft';
import { _drawUnit_ARTILLERY, _drawUnit_HIMARS, _drawUnit_SCUD } from './artillery';
import { _drawUnit_AWACS, _drawUnit_STEALTH_BOMBER } from './bomber-awacs';
import { _drawUnit_BATTLESHIP } from './capital-ships';
import { _drawUnit_AIRCRAFT_CARRIER } from './carrier';
import { _drawUnit_DEER, _drawUnit_RABBIT, _drawUnit_SHEEP } from './critters';
import { _drawUnit_DREADNOUGHT } from './dreadnought';
import { _drawUnit_DRONE_CARRIER, _drawUnit_MINI_DRONE, _drawUnit_SPY_DRONE } from './drones';
import { _drawUnit_AEGIS, _drawUnit_DESTROYER, _drawUnit_PT_BOAT } from './escorts';
import { _drawUnit_GUNSHIP, _drawUnit_HARPOON, _drawUnit_HELICOPTER, _drawUnit_THUNDERHAWK } from './helicopters';
import { _drawUnit_ACV } from './hovercraft';
import { _drawUnit_MEGA_TANK } from './mega-tank';
import { _drawUnit_MOBILE_RADAR, _drawUnit_SENTINEL } from './sentinel-radar';
import { _drawUnit_DEATHRAY, _drawUnit_SHADOW_DRONE } from './shadow-deathray';
import { _drawUnit_SPIDER_ARTILLERY } from './spider';
import { _drawUnit_SUBMARINE, _drawUnit_ZEUS_SUB } from './submarines';
import { _drawUnit_HEAVY_TANK, _drawUnit_TANK } from './tanks';
import { _drawUnit_PRISM_TANK, _drawUnit_TESLA_TANK } from './tesla-prism';
import { _vsDraw } from './vehicle-sheets';
import { _drawUnit_ANTIAIR, _drawUnit_APC, _drawUnit_SCOUT } from './wheeled';

/** Who paints which unit, alive or dead. */
export const UNIT_PAINTERS: Record<UnitType, UnitPainter> = {
  INFANTRY: drawFootSoldier,
  RANGER: drawFootSoldier,
  SNIPER: drawFootSoldier,
  ENGINEER: drawFootSoldier,
  MEDIC: drawFootSoldier,
  ROCKET_LAUNCHER: drawFootSoldier,
  GRENADIER: drawFootSoldier,
  MORTAR: drawFootSoldier,
  CIVILIAN: drawFootSoldier,
  ROBOT_DOG: drawDog,
  BASTION: drawWalker,

  TANK: _drawUnit_TANK,
  HEAVY_TANK: _drawUnit_HEAVY_TANK,
  APC: drawApc,
  ANTIAIR: _drawUnit_ANTIAIR,
  SCOUT: drawScout,
  ARTILLERY: _drawUnit_ARTILLERY,
  SCUD: _drawUnit_SCUD,
  HIMARS: _drawUnit_HIMARS,
  SENTINEL: _drawUnit_SENTINEL,
  MOBILE_RADAR: _drawUnit_MOBILE_RADAR,
  TESLA_TANK: _drawUnit_TESLA_TANK,
  PRISM_TANK: _drawUnit_PRISM_TANK,
  SPIDER_ARTILLERY: _drawUnit_SPIDER_ARTILLERY,
  MEGA_TANK: _drawUnit_MEGA_TANK,

  HELICOPTER: _drawUnit_HELICOPTER,
  HARPOON: _drawUnit_HARPOON,
  GUNSHIP: _drawUnit_GUNSHIP,
  THUNDERHAWK: _drawUnit_THUNDERHAWK,
  FIGHTER: _drawUnit_FIGHTER,
  RAPIER: _drawUnit_RAPIER,
  BOMBER: _drawUnit_BOMBER,
  STEALTH_BOMBER: _drawUnit_STEALTH_BOMBER,
  B2: _drawUnit_B2,
  AWACS: _drawUnit_AWACS,
  SPY_DRONE: _drawUnit_SPY_DRONE,
  MINI_DRONE: _drawUnit_MINI_DRONE,
  SHADOW_DRONE: _drawUnit_SHADOW_DRONE,
  DRONE_CARRIER: _drawUnit_DRONE_CARRIER,
  DEATHRAY: _drawUnit_DEATHRAY,

  SUBMARINE: _drawUnit_SUBMARINE,
  ZEUS_SUB: _drawUnit_ZEUS_SUB,
  PT_BOAT: _drawUnit_PT_BOAT,
  DESTROYER: _drawUnit_DESTROYER,
  AEGIS: _drawUnit_AEGIS,
  BATTLESHIP: _drawUnit_BATTLESHIP,
  DREADNOUGHT: _drawUnit_DREADNOUGHT,
  AIRCRAFT_CARRIER: _drawUnit_AIRCRAFT_CARRIER,
  ACV: _drawUnit_ACV,

  RABBIT: _drawUnit_RABBIT,
  SHEEP: _drawUnit_SHEEP,
  DEER: _drawUnit_DEER,
};

function drawFootSoldier(e: Unit, s: Point, look: UnitLook): void {
  _drawSoldier(surface.ctx, e, s.x, s.y, look.col, look.lcol, look.acol, look.moving, clock.gameTime);
}

function drawDog(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  ctx.save();
  ctx.translate(s.x, s.y);
  if (e.dead) _drawRobotDogWreck(ctx, clock.animTick);
  else
    _drawRobotDog(
      ctx,
      quarterOf(e.facingAngle),
      look.col,
      look.lcol,
      look._sc,
      clock.gameTime,
      clock.animTick,
      look.moving,
    );
  ctx.restore();
}

/** 0 right, 1 down, 2 left, 3 up. */
function quarterOf(angle: number): number {
  return ((Math.round(angle / (Math.PI / 2)) % 4) + 4) % 4;
}

function drawWalker(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  ctx.save();
  ctx.translate(s.x, s.y);
  _drawBastion(ctx, e, look._sc, clock.gameTime, look.moving);
  ctx.restore();
}

function drawApc(e: Unit, s: Point, look: UnitLook): void {
  if (!_vsDraw(surface.ctx, e, s, look._sc, surface._noTurret)) _drawUnit_APC(e, s, look);
}

function drawScout(e: Unit, s: Point, look: UnitLook): void {
  if (!_vsDraw(surface.ctx, e, s, look._sc, surface._noTurret)) _drawUnit_SCOUT(e, s, look);
}
