import { doDamage } from '../combat/damage';
import { makeDeathContext } from '../destruction/cause';
import { spread } from '../effects/chance';
import { type Entity, getById, isAirTarget, isShadowDrone } from '../world/entity';
import { combatQuery } from '../world/grids';
import { missileFxEvent } from '../world/guest-notes';
import { takeOut } from '../world/lists';
import type { SideKey } from '../world/match-setup';
import { cosmeticRandom } from '../world/random';
import { type Attacker, DEATH_KIND } from '../world/records/effects';
import type { Shell } from '../world/records/strikes';
import { field } from '../world/state';
import { areAllies } from '../world/teams';
import { dealBlast, firerOf } from './blast';
import { burstShell, burstTankShell } from './shell-bursts';
import { laySmoke } from './trails';

/** Lobbed shells and thrown grenades: the speed in px/s, and the height of the arc as a share of the distance. */
const LOBBED = { speed: 210, arc: 0.18 };
const THROWN = { speed: 140, arc: 0.3 };

/** Seconds that the shortest shot flies. */
const MIN_TRAVEL = 0.01;

/** Fires a shell. The caller may still change the returned record, such as its flags and its travel time. */
export function spawnShell(
  fromX: number,
  fromY: number,
  toX: number,
  toY: number,
  side: SideKey,
  dmg: number,
  aoeR: number,
  attackerId: number | null = null,
): Shell {
  const distance = Math.hypot(toX - fromX, toY - fromY);
  const shell: Shell = {
    x: fromX,
    y: fromY,
    tx: toX,
    ty: toY,
    startX: fromX,
    startY: fromY,
    side,
    dmg,
    aoeR,
    attackerId,
    life: 0,
    travel: Math.max(MIN_TRAVEL, distance / LOBBED.speed),
    arcH: distance * LOBBED.arc,
    smokeTimer: 0,
    isGrenade: undefined,
    arcOffset: undefined,
    tankShell: undefined,
    heavyTankShell: undefined,
    targetId: undefined,
    noFriendlyFire: undefined,
    cwHit: undefined,
  };
  field.shells.push(shell);
  return shell;
}

/** Throws a grenade. */
export function spawnGrenade(
  fromX: number,
  fromY: number,
  toX: number,
  toY: number,
  side: SideKey,
  dmg: number,
  aoeR: number,
  attackerId?: number | null,
): void {
  const grenade = spawnShell(fromX, fromY, toX, toY, side, dmg, aoeR, attackerId);
  const distance = Math.hypot(toX - fromX, toY - fromY);
  grenade.isGrenade = true;
  grenade.travel = Math.max(MIN_TRAVEL, distance / THROWN.speed);
  grenade.arcH = distance * THROWN.arc;
}

// ---------------------------------------------------------------- flight

/** Flies every shell for `dt` seconds and bursts those that arrive. */
export function updateShells(dt: number): void {
  const { shells } = field;
  for (let i = 0; i < shells.length; ) {
    const shell = shells[i];
    fly(shell, dt);
    if (shell.life < shell.travel) {
      i++;
      continue;
    }
    shellImpact(shell);
    takeOut(shells, shell, i);
  }
}

/** Seconds between two puffs of a trail. */
const FLAT_TRAIL = 0.04;
const LOBBED_TRAIL = 0.09;

function fly(shell: Shell, dt: number): void {
  shell.life += dt;
  const t = Math.min(1, shell.life / shell.travel);
  shell.x = shell.startX + (shell.tx - shell.startX) * t;
  shell.y = shell.startY + (shell.ty - shell.startY) * t;
  shell.arcOffset = -Math.sin(Math.PI * t) * shell.arcH;
  shell.smokeTimer += dt;
  if (shell.smokeTimer < (shell.tankShell ? FLAT_TRAIL : LOBBED_TRAIL)) return;
  shell.smokeTimer = 0;
  layTrail(shell, shell.y + shell.arcOffset);
}

function layTrail(shell: Shell, y: number): void {
  if (shell.tankShell) {
    const puff = laySmoke(shell.x, y, 0.3 + 0.2 * cosmeticRandom());
    puff.dx = spread(1);
    puff.dy = -2 - 3 * cosmeticRandom();
  } else {
    const puff = laySmoke(shell.x, y, 0.7 + 0.4 * cosmeticRandom());
    puff.dx = spread(2.5);
    puff.dy = -4 - 5 * cosmeticRandom();
  }
}

// ---------------------------------------------------------------- impact

/** What a shell needs to burst. */
type ShellBurst = Pick<Shell, 'x' | 'y' | 'tx' | 'ty' | 'dmg' | 'aoeR' | 'side' | 'attackerId'> & Partial<Shell>;

/** A shell bursts at its aim. */
export function shellImpact(shell: ShellBurst): void {
  tellGuests(shell);
  const attacker = firerOf(shell.attackerId, shell.side);
  if (!shell.tankShell) {
    burstShell(shell.tx, shell.ty, !!shell.isGrenade);
    blastAround(shell, attacker, isAboveShells);
  } else {
    burstTankShell(shell.tx, shell.ty, !!shell.heavyTankShell);
    if (shell.aoeR > 0) blastAround(shell, attacker, isAirTarget);
    else strike(shell, attacker);
  }
}

function tellGuests(shell: ShellBurst): void {
  const { tx, ty, tankShell, heavyTankShell, isGrenade } = shell;
  missileFxEvent('shell', tx, ty, tankShell ? { tnk: true, hvy: !!heavyTankShell } : { gren: !!isGrenade });
}

/** Of all aircraft, shells reach only the Shadow Drone, which flies low. */
function isAboveShells(target: Entity): boolean {
  return isAirTarget(target) && !isShadowDrone(target);
}

/** Share of the damage at the rim of a shell's blast. */
const RIM_SHARE = 0.4;

function blastAround(shell: ShellBurst, attacker: Attacker, isOutOfReach: (target: Entity) => boolean): void {
  const { tx: x, ty: y, aoeR: radius, side } = shell;
  dealBlast({
    x,
    y,
    radius,
    damage: shell.dmg,
    rimShare: RIM_SHARE,
    side,
    attacker,
    spares: (target) =>
      target.id === shell.attackerId ||
      (!!shell.noFriendlyFire && areAllies(side, target.side)) ||
      isOutOfReach(target),
  });
}

/** If the target of a gun's shell is gone, the shell hits another enemy up to this many px from its aim. */
const STRAY_HIT = 15;

/** A gun's shell hits the target it was fired at, even if that has moved since. */
function strike(shell: ShellBurst, attacker: Attacker): void {
  const target = getById(shell.targetId);
  const hit = target && canBeStruck(target) ? target : bystander(shell);
  if (hit) doDamage(hit, shell.dmg, attacker, makeDeathContext(DEATH_KIND.HEAVY_BULLET));
}

function canBeStruck(target: Entity): boolean {
  return !target.dead && target.state !== 'garrisoned' && target.state !== 'docked';
}

function bystander({ tx, ty, side }: ShellBurst): Entity | null {
  const around = combatQuery(tx, ty, STRAY_HIT);
  for (let i = 0; i < around.length; i++) {
    const other = around[i];
    if (!canBeStruck(other) || areAllies(side, other.side) || isAboveShells(other)) continue;
    if ((other.x - tx) ** 2 + (other.y - ty) ** 2 <= STRAY_HIT * STRAY_HIT) return other;
  }
  return null;
}
