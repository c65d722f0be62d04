import { getAttackRate } from '../combat/reload';
import { explode } from '../effects/blasts';
import { spawnSome } from '../effects/bursts';
import { spawnEffect } from '../effects/pool';
import { triggerScreenShake } from '../effects/screen-response';
import { issueMove } from '../orders/moves';
import { BDEF } from '../world/buildings';
import { type Building, isAirTarget, makeUnit, type ShadowDrone, type Unit } from '../world/entity';
import { distBetween, distSq } from '../world/geometry';
import { missileFxEvent } from '../world/guest-notes';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import { cosmeticRandom } from '../world/random';
import type { Refusal } from '../world/records/orders';
import { combatTimeout } from '../world/timers';
import { UDEF } from '../world/units';
import { dealBlast } from './blast';
import { type BlockReasons, type LauncherBlock, strikeRefusal } from './launchers';

/**
 * Sends one Shadow Drone to the point from every launcher that can. Returns why none can, or null when at least one
 * flies.
 */
export function fireShadowDrone(launchers: readonly Building[], wx: number, wy: number): Refusal | null {
  const refusal = shadowStrikeRefusal(launchers, wx, wy);
  if (refusal) return refusal;
  for (const launcher of launchers) if (!shadowBlock(launcher, wx, wy)) launchDrone(launcher, wx, wy);
  return null;
}

// ---------------------------------------------------------------- who can

/** Why none of the launchers would send a drone; null when one will. Changes nothing. */
export function shadowStrikeRefusal(launchers: readonly Building[], wx: number, wy: number): Refusal | null {
  return strikeRefusal(launchers, wx, wy, { blockOf: shadowBlock, waitOf: secondsToNext, reasons: REASONS });
}

const REASONS: BlockReasons = [
  ['noAmmo', 'Reloading! (%)', 'reload'],
  ['reloading', 'Cooling down! (%)', 'cool'],
];

function secondsToNext(launcher: Building): number {
  return launcher.ammo ? launcher.attackTimer : droneWait(launcher);
}

/** Why a launcher cannot send a drone to the point; null when it can. */
function shadowBlock(launcher: Building, wx: number, wy: number): LauncherBlock | null {
  if (launcher.constructing) return 'constructing';
  if (!launcher.powered) return 'unpowered';
  if (!launcher.ammo) return 'noAmmo';
  if (launcher.attackTimer > 0) return 'reloading';
  const reach = (launcher.def.range ?? 0) * TILE;
  return distSq(launcher, { x: wx, y: wy }) > reach * reach ? 'outOfRange' : null;
}

/** Seconds until an empty launcher has its next drone. */
export function droneWait(launcher: Building): number {
  return (launcher.def.ammoReloadTime ?? 0) - launcher.ammoReloadTimer;
}

// ---------------------------------------------------------------- the flight

/** A drone that doesn't arrive explodes after its flight time plus this many seconds, but within these bounds. */
const SPARE_SECONDS = 15;
const SHORTEST_LIFE = 120;
const LONGEST_LIFE = 600;

function launchDrone(launcher: Building, wx: number, wy: number): void {
  launcher.ammo = (launcher.ammo ?? 0) - 1;
  launcher.attackTimer = 1 / getAttackRate(launcher);
  const drone = makeUnit('SHADOW_DRONE', launcher.x, launcher.y - 10, launcher.side) as ShadowDrone;
  drone.shadow.shadowTargetX = wx;
  drone.shadow.shadowTargetY = wy;
  const flight = distBetween(drone, { x: wx, y: wy }) / UDEF.SHADOW_DRONE.speed;
  drone.shadow.shadowMaxAge = Math.min(LONGEST_LIFE, Math.max(SHORTEST_LIFE, flight + SPARE_SECONDS));
  drone.noSelect = true;
  issueMove(drone, wx, wy);
  spawnEffect('muzzle', launcher.x, launcher.y);
}

// ---------------------------------------------------------------- the end of it

/** The drone explodes. It is a weapon, so it doesn't count as a lost unit. */
export function shadowDroneDetonate(drone: Unit): void {
  const { x, y, side } = drone;
  drone.hp = 0;
  drone.dead = true;
  drone.deadTimer = 0;
  missileFxEvent('shadow', x, y);
  shadowDroneBlastFx(x, y);
  const { attack: damage = 0, aoeRadius: radius = 0 } = BDEF.SHADOW_LAUNCHER;
  dealBlast({ x, y, radius, damage, rimShare: 0.4, side, attacker: drone, spares: isAirTarget });
}

/** What is seen and heard of the blast. */
export function shadowDroneBlastFx(x: number, y: number): void {
  const radius = BDEF.SHADOW_LAUNCHER.aoeRadius ?? 0;
  explode('bigexplosion', x, y);
  spawnEffect('shockwave', x, y);
  triggerScreenShake(12, 0.8, x, y);
  hooks.playMissileImpact?.(x, y, false);
  for (let i = 0; i < 10; i++) {
    const angle = cosmeticRandom() * 2 * Math.PI;
    const distance = cosmeticRandom() * 0.6 * radius;
    const light = () => spawnEffect('explosion', x + Math.cos(angle) * distance, y + Math.sin(angle) * distance);
    combatTimeout(light, i * 60 + cosmeticRandom() * 80);
  }
  spawnSome(15, 'smoke', x, y, 0.4 * radius);
  spawnSome(6, 'fire', x, y, 0.25 * radius);
  spawnSome(8, 'debris', x, y, 30);
  spawnEffect('scorch', x, y);
}
