import { getAttackRate } from '../combat/reload';
import { spawnEffect } from '../effects/pool';
import { UPGRADE_DATA } from '../world/buildings';
import type { Building } from '../world/entity';
import { distSq } from '../world/geometry';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import { cosmeticRandom } from '../world/random';
import type { Refusal } from '../world/records/orders';
import type { Missile } from '../world/records/strikes';
import { field, match } from '../world/state';
import { safeStats } from '../world/statistics';
import { isPlayerSide } from '../world/teams';
import { type BlockReasons, type LauncherBlock, strikeRefusal } from './launchers';
import { makeMissile } from './missile';
import { siloRiseDist, siloRoundGeo } from './silo-round';
import { SPLITTER } from './splitter';

/**
 * Orders one missile from each silo that can fire at the point. Returns why none can, or null when at least one fires.
 */
export function fireMissiles(silos: readonly Building[], wx: number, wy: number): Refusal | null {
  const refusal = siloStrikeRefusal(silos, wx, wy);
  if (refusal) return refusal;
  for (const silo of silos) if (!siloBlock(silo, wx, wy)) openLid(silo, wx, wy);
  return null;
}

// ---------------------------------------------------------------- who can

/** Why none of the silos would fire at the point; null when one will. Changes nothing. */
export function siloStrikeRefusal(silos: readonly Building[], wx: number, wy: number): Refusal | null {
  return strikeRefusal(silos, wx, wy, { blockOf: siloBlock, waitOf: (silo) => silo.attackTimer, reasons: REASONS });
}

const REASONS: BlockReasons = [
  ['reloading', 'Reloading! (%)', 'reload'],
  ['busy', 'Silo is upgrading!'],
];

/** Why a silo cannot fire at the point; null when it can. */
function siloBlock(silo: Building, wx: number, wy: number): LauncherBlock | null {
  if (silo.constructing || silo.upgrading) return 'busy';
  if (!silo.powered) return 'unpowered';
  if (silo.attackTimer > 0) return 'reloading';
  return distSq(silo, { x: wx, y: wy }) > siloReach(silo) ** 2 ? 'outOfRange' : null;
}

/** How far a silo fires, in px. */
export function siloReach(silo: Building): number {
  return siloFigure(silo, 'range') * TILE;
}

/** How far the blast of a silo's warhead reaches, in px. */
export function siloBlastRadius(silo: Building, level?: number): number {
  return siloFigure(silo, 'aoeRadius', level);
}

function siloFigure(
  { type, def, upgradeLevel }: Building,
  key: 'attack' | 'aoeRadius' | 'range',
  level = upgradeLevel,
): number {
  return UPGRADE_DATA[type]?.[key]?.[(level || 1) - 1] ?? def[key] ?? 0;
}

// ---------------------------------------------------------------- the launch

/** Seconds in which a silo's lid opens; the missile leaves when it is open. */
export const SILO_DOOR_OPEN = 0.9;

/**
 * Opens the lid and starts the reload. `SILO_DOOR_OPEN` is added, so that the full reload time is left when the missile
 * leaves.
 */
function openLid(silo: Building, wx: number, wy: number): void {
  silo.siloOrder = { tx: wx, ty: wy, lvl: silo.upgradeLevel || 1 };
  silo.siloDoorT = 0;
  silo.attackTimer = siloReloadTime(silo) + SILO_DOOR_OPEN;
  silo.lastAttackAngle = Math.atan2(wy - silo.y, wx - silo.x);
}

/**
 * Launches the missile of a silo's pending order once the lid is open. The silo's level at the time of the order
 * decides which missile it is.
 */
export function siloLaunch(silo: Building): void {
  const order = silo.siloOrder;
  silo.siloOrder = null;
  if (!order || silo.dead) return;
  const { x, y, side } = silo;
  const isNuke = order.lvl >= 3;
  if (side !== 'neutral') safeStats(side)[isNuke ? 'nukesFired' : 'missilesFired']++;
  field.missiles.push(loadedMissile(silo, order.tx, order.ty, order.lvl));
  spawnEffect('muzzle', x, y);
  siloLaunchFx(x, y, isNuke);
  hooks.playMissileLaunch?.(x, y);
  hooks.recordLaunch?.('L_SILO', x, y);
  if (order.lvl >= 2) warnOthers(silo);
}

/** Makes a missile that is still inside the tube, with its nose at the silo's middle. */
function loadedMissile(silo: Building, tx: number, ty: number, level: number): Missile {
  const { x, y, side, id } = silo;
  const kind = { siloUpgraded: level >= 2, siloNuke: level >= 3, siloSplitter: level >= 4 };
  const left = (1 - SPLITTER.splitAt) * Math.hypot(tx - x, ty - y);
  return makeMissile({
    ...kind,
    x,
    y: y + siloRoundGeo(kind).nose,
    tx,
    ty,
    angle: -Math.PI / 2,
    targetAngle: Math.atan2(ty - y, tx - x),
    damage: siloFigure(silo, 'attack', level),
    aoe: siloBlastRadius(silo, level),
    side,
    smokeTimer: 0,
    siloMissile: true,
    splitR2: kind.siloSplitter ? left * left : undefined,
    phase: 'rising',
    attackerId: id,
  });
}

/** Warns the other sides without telling them where the silo is. Missiles of level 1 are too weak for a warning. */
function warnOthers({ side }: Building): void {
  if (!isPlayerSide(side)) hooks.playMissileIncoming?.();
  if (match.isMultiplayer && match.isHost) hooks.recordAttack?.(0, 0, 'SILO_LAUNCH', side);
}

// ---------------------------------------------------------------- what is seen of it

/** The clamp halves that fall away at a launch. */
export function siloLaunchFx(x: number, y: number, nuke: boolean): void {
  for (const side of [-1, 1]) {
    const clamp = spawnEffect('partdebris', x + 11 * side, y - 2);
    if (!clamp) continue;
    clamp.vx = side * (28 + 14 * cosmeticRandom());
    clamp.vy = 4 + 6 * cosmeticRandom();
    clamp.vz = 38 + 18 * cosmeticRandom();
    clamp.sz = 4;
    clamp.partW = nuke ? 6 : 5;
    clamp.partH = 3;
    clamp.partColor = '#8a927c';
    clamp.maxLife = 1.2 + 0.4 * cosmeticRandom();
  }
}

/** This much of the missile must stand out of the tube before it sheds ice, in px. */
const FROSTED_LENGTH = 6;

/** The frost that a climbing missile shakes off in one step. */
export function siloRiseFrost(m: Missile, dt: number): void {
  const shown = siloRiseDist(m);
  const every = m.siloNuke ? 0.055 : 0.08;
  if (shown < FROSTED_LENGTH) return;
  for (let left = Math.floor(m.age / every) - Math.floor((m.age - dt) / every); left > 0; left--) {
    if (!shedFlake(m, shown)) return;
  }
}

/** False when there is no room for more effects. */
function shedFlake(m: Missile, shown: number): boolean {
  const { nose, r } = siloRoundGeo(m);
  const side = cosmeticRandom() < 0.5 ? -1 : 1;
  const x = m.x + side * r * (0.8 + 0.5 * cosmeticRandom());
  const flake = spawnEffect('partdebris', x, m.y - nose + 4 + (shown - FROSTED_LENGTH) * cosmeticRandom());
  if (!flake) return false;
  flake.vx = side * (4 + 12 * cosmeticRandom());
  flake.vy = 18 + 28 * cosmeticRandom();
  flake.vz = 4 + 8 * cosmeticRandom();
  flake.sz = 2;
  flake.partShape = 'circle';
  flake.partW = (m.siloNuke ? 0.7 : 0.45) + 0.55 * cosmeticRandom();
  flake.partColor = cosmeticRandom() < 0.5 ? '#e8f1f8' : '#c9dbe8';
  flake.maxLife = 0.9 + 0.4 * cosmeticRandom();
  return true;
}

/** Seconds from one launch to the next. */
export function siloReloadTime(silo: Building): number {
  return UPGRADE_DATA[silo.type]?.reloadTime?.[(silo.upgradeLevel || 1) - 1] || 1 / getAttackRate(silo);
}
