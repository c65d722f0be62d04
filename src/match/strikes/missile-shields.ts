import { spawnEffect } from '../effects/pool';
import { UPGRADE_DATA } from '../world/buildings';
import type { Building } from '../world/entity';
import { distSq } from '../world/geometry';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import type { Missile } from '../world/records/strikes';
import { field, frame } from '../world/state';
import { areAllies } from '../world/teams';
import { isInterceptableMissile } from './interceptor-batteries';
import { claimInterceptTarget, SHIELD_CLAIM, shieldsClaimed } from './interceptor-networks';
import { makeMissile } from './missile';

/** Seconds between two launches of one shield. */
const LAUNCH_INTERVAL = 2;

/** First and highest speed of a shield's interceptor, px/s. */
const LAUNCH_SPEED = 300;
const TOP_SPEED = 700;

/** Missiles that no shield's interceptor is chasing. Emptied after each step, so that none is kept in memory. */
const threats: Missile[] = [];

/** Lets the Missile Shields launch at what comes into their reach. */
export function updateMissileShields(dt: number): void {
  const shields = frame.frameMissileShields;
  if (shields.length === 0) return;
  for (const m of field.missiles) if (isInterceptableMissile(m) && !shieldsClaimed(m)) threats.push(m);
  for (const shield of shields) {
    if (shield.interceptCooldown > 0) {
      shield.interceptCooldown -= dt;
      continue;
    }
    const threat = firstInReach(shield);
    if (threat) launchAt(shield, threat);
  }
  threats.length = 0;
}

function firstInReach(shield: Building): Missile | null {
  if (threats.length === 0) return null;
  const reach = (UPGRADE_DATA[shield.type]?.range?.[shield.upgradeLevel - 1] ?? 20) * TILE;
  for (const m of threats) {
    if (distSq(shield, m) <= reach * reach && !shieldsClaimed(m) && !areAllies(shield.side, m.side)) return m;
  }
  return null;
}

function launchAt(shield: Building, threat: Missile): void {
  const { x, y, side } = shield;
  const angle = Math.atan2(threat.y - y, threat.x - x);
  const ammo = (shield.ammo ?? 0) - 1;
  shield.ammo = ammo;
  // An empty shield gets no pause. It isn't updated until it has reloaded, so the pause would begin only then and delay
  // the next launch.
  shield.interceptCooldown = ammo > 0 ? LAUNCH_INTERVAL : 0;
  field.missiles.push(
    makeMissile({
      x,
      y,
      tx: threat.x,
      ty: threat.y,
      vx: Math.cos(angle) * LAUNCH_SPEED,
      vy: Math.sin(angle) * LAUNCH_SPEED,
      angle,
      speed: LAUNCH_SPEED,
      maxSpeed: TOP_SPEED,
      damage: 0,
      aoe: 0,
      side,
      smokeTimer: 0,
      interceptor: true,
      targetMissileRef: threat,
      claimKey: SHIELD_CLAIM,
    }),
  );
  claimInterceptTarget(threat, SHIELD_CLAIM);
  spawnEffect('muzzle', x, y);
  hooks.playMissileShieldLaunch?.(x, y);
}
