/*
 * Maps each type of unit to the function that draws it, so that a caller can look up a painter by
 * type and call it with the unit, its place on the screen and its look. Many entries are painters
 * from the neighbouring modules, used as they are. The functions below the table adapt drawing
 * code with other parameters to that shared signature, adding the current surface and the clock's
 * values. Because the table is a `Record` over `UnitType`, a new type without a painter fails to
 * compile.
 */
import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import type { UnitType } from '../../../match/world/units';
import { drawRobotDog, drawRobotDogWreck } from '../infantry/robot-dog';
import { drawSoldier } from '../infantry/soldier';
import { drawBastion } from '../rigs/bastion/draw';
import { vsDraw } from '../sprites/vehicle-sheets';
import { surface } from '../surface';
import type { UnitLook, UnitPainter } from '../types';
import { drawUnit_B2, drawUnit_BOMBER, drawUnit_FIGHTER, drawUnit_RAPIER } from './aircraft';
import { drawUnit_ARTILLERY, drawUnit_HIMARS, drawUnit_SCUD } from './artillery';
import { drawUnit_AWACS, drawUnit_STEALTH_BOMBER } from './bomber-awacs';
import { drawUnit_BATTLESHIP } from './capital-ships';
import { drawUnit_AIRCRAFT_CARRIER } from './carrier';
import { drawUnit_DEER, drawUnit_RABBIT, drawUnit_SHEEP } from './critters';
import { drawUnit_DREADNOUGHT } from './dreadnought';
import { drawUnit_DRONE_CARRIER, drawUnit_MINI_DRONE, drawUnit_SPY_DRONE } from './drones';
import { drawUnit_AEGIS, drawUnit_DESTROYER, drawUnit_PT_BOAT } from './escorts';
import { drawUnit_GUNSHIP, drawUnit_HARPOON, drawUnit_HELICOPTER, drawUnit_THUNDERHAWK } from './helicopters';
import { drawUnit_ACV } from './hovercraft';
import { drawUnit_MEGA_TANK } from './mega-tank';
import { drawUnit_MOBILE_RADAR, drawUnit_SENTINEL } from './sentinel-radar';
import { drawUnit_DEATHRAY, drawUnit_SHADOW_DRONE } from './shadow-deathray';
import { drawUnit_SPIDER_ARTILLERY } from './spider';
import { drawUnit_SUBMARINE, drawUnit_ZEUS_SUB } from './submarines';
import { drawUnit_HEAVY_TANK, drawUnit_TANK } from './tanks';
import { drawUnit_PRISM_TANK, drawUnit_TESLA_TANK } from './tesla-prism';
import { drawUnit_ANTIAIR, drawUnit_APC, drawUnit_SCOUT } from './wheeled';

/** The painter of each type of unit, alive or dead. */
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

  TANK: drawUnit_TANK,
  HEAVY_TANK: drawUnit_HEAVY_TANK,
  APC: drawApc,
  ANTIAIR: drawUnit_ANTIAIR,
  SCOUT: drawScout,
  ARTILLERY: drawUnit_ARTILLERY,
  SCUD: drawUnit_SCUD,
  HIMARS: drawUnit_HIMARS,
  SENTINEL: drawUnit_SENTINEL,
  MOBILE_RADAR: drawUnit_MOBILE_RADAR,
  TESLA_TANK: drawUnit_TESLA_TANK,
  PRISM_TANK: drawUnit_PRISM_TANK,
  SPIDER_ARTILLERY: drawUnit_SPIDER_ARTILLERY,
  MEGA_TANK: drawUnit_MEGA_TANK,

  HELICOPTER: drawUnit_HELICOPTER,
  HARPOON: drawUnit_HARPOON,
  GUNSHIP: drawUnit_GUNSHIP,
  THUNDERHAWK: drawUnit_THUNDERHAWK,
  FIGHTER: drawUnit_FIGHTER,
  RAPIER: drawUnit_RAPIER,
  BOMBER: drawUnit_BOMBER,
  STEALTH_BOMBER: drawUnit_STEALTH_BOMBER,
  B2: drawUnit_B2,
  AWACS: drawUnit_AWACS,
  SPY_DRONE: drawUnit_SPY_DRONE,
  MINI_DRONE: drawUnit_MINI_DRONE,
  SHADOW_DRONE: drawUnit_SHADOW_DRONE,
  DRONE_CARRIER: drawUnit_DRONE_CARRIER,
  DEATHRAY: drawUnit_DEATHRAY,

  SUBMARINE: drawUnit_SUBMARINE,
  ZEUS_SUB: drawUnit_ZEUS_SUB,
  PT_BOAT: drawUnit_PT_BOAT,
  DESTROYER: drawUnit_DESTROYER,
  AEGIS: drawUnit_AEGIS,
  BATTLESHIP: drawUnit_BATTLESHIP,
  DREADNOUGHT: drawUnit_DREADNOUGHT,
  AIRCRAFT_CARRIER: drawUnit_AIRCRAFT_CARRIER,
  ACV: drawUnit_ACV,

  RABBIT: drawUnit_RABBIT,
  SHEEP: drawUnit_SHEEP,
  DEER: drawUnit_DEER,
};

/**
 * Serves nine types with one function, so what tells them apart has to come from `e` itself. The
 * place is passed on as numbers; unlike the dog and the walker, the surface isn't moved here.
 */
function drawFootSoldier(e: Unit, s: Point, look: UnitLook): void {
  drawSoldier(surface.ctx, e, s.x, s.y, look.col, look.lcol, look.acol, look.moving, clock.gameTime);
}

/**
 * The dog's drawing functions get no position, so the surface is moved to `s` first. The save and
 * restore keep that shift from reaching the next unit.
 */
function drawDog(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  ctx.save();
  ctx.translate(s.x, s.y);
  // A wreck is drawn without heading or colours: it looks the same whichever way the dog faced and
  // whoever owned it.
  if (e.dead) drawRobotDogWreck(ctx, clock.animTick);
  else
    drawRobotDog(
      ctx,
      quarterOf(e.facingAngle),
      look.col,
      look.lcol,
      look.sc,
      clock.gameTime,
      clock.animTick,
      look.moving,
    );
  ctx.restore();
}

/** The nearest of four directions: 0 right, 1 down, 2 left, 3 up. */
function quarterOf(angle: number): number {
  // The remainder keeps the sign of its left side in JavaScript, so 4 is added and the remainder
  // taken again. An angle of -π/2 rounds to -1 quarter, and (-1 + 4) % 4 gives 3, up; 2π rounds to
  // 4 and gives 0, right. Halfway angles go to the higher quarter: π/4 counts as down.
  return ((Math.round(angle / (Math.PI / 2)) % 4) + 4) % 4;
}

/**
 * There is no branch for a dead unit here, as there is for the dog: `drawBastion` receives the
 * whole unit in either case.
 */
function drawWalker(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  ctx.save();
  ctx.translate(s.x, s.y);
  drawBastion(ctx, e, look.sc, clock.gameTime, look.moving);
  ctx.restore();
}

/**
 * `vsDraw` is tried first and reports whether it drew the vehicle. The painter made of strokes
 * runs just when it did not, so the vehicle isn't drawn twice.
 */
function drawApc(e: Unit, s: Point, look: UnitLook): void {
  if (!vsDraw(surface.ctx, e, s, look.sc, surface.noTurret)) drawUnit_APC(e, s, look);
}

/**
 * Falls back in the same way as `drawApc`; a change to the arguments of `vsDraw` has to be made in
 * both.
 */
function drawScout(e: Unit, s: Point, look: UnitLook): void {
  if (!vsDraw(surface.ctx, e, s, look.sc, surface.noTurret)) drawUnit_SCOUT(e, s, look);
}
