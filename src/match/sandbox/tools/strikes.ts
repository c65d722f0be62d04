import { doDamage } from '../../combat/damage';
import { blastPower, makeDeathContext } from '../../destruction/cause';
import { explode } from '../../effects/blasts';
import { spawnEffect } from '../../effects/pool';
import { triggerScreenShake } from '../../effects/screen-response';
import { burstBomb } from '../../strikes/bomb-bursts';
import { bombImpact } from '../../strikes/bombs';
import { type ImpactClass, showImpact } from '../../strikes/impact-show';
import { missileImpact } from '../../strikes/impacts';
import { burstShell } from '../../strikes/shell-bursts';
import { shellImpact } from '../../strikes/shells';
import { UPGRADE_DATA } from '../../world/buildings';
import { isAirTarget } from '../../world/entity';
import { distBetween } from '../../world/geometry';
import { hooks } from '../../world/hooks';
import type { SeatKey } from '../../world/match-setup';
import { DEATH_KIND } from '../../world/records/effects';
import type { Point } from '../../world/records/geometry';
import type { Missile } from '../../world/records/strikes';
import { field } from '../../world/state';
import { UDEF } from '../../world/units';
import { sbOn } from '../mode';

export type StrikeKind = 'small' | 'big' | 'bomb' | 'shell' | 'missile' | 'scud' | 'nuke';

interface Strike {
  label: string;
  /** How far the blast reaches, in world pixels. */
  radius: number;
  /** Strikes a point for a side: does the damage and shows the effects. */
  hit(at: Readonly<Point>, side: SeatKey): void;
  /** Only shows the effects, without any damage. */
  show(at: Readonly<Point>): void;
}

const SILO = UPGRADE_DATA.MISSILE_LAUNCHER!;

/**
 * The strikes that the sandbox offers, in the order of their buttons. All but the two plain blasts are weapons of the
 * game.
 */
export const SB_STRIKES: Readonly<Record<StrikeKind, Readonly<Strike>>> = {
  small: plainBlast('Small blast', 40, 60, showSmallBlast),
  big: plainBlast('Big blast', 90, 250, showBigBlast),
  bomb: {
    label: 'Bomb',
    radius: UDEF.BOMBER.aoeRadius!,
    hit: ({ x, y }, side) => bombImpact({ tx: x, ty: y, dmg: UDEF.BOMBER.attack, aoeR: SB_STRIKES.bomb.radius, side }),
    show: ({ x, y }) => burstBomb(x, y, false),
  },
  shell: {
    label: 'Shell',
    radius: UDEF.ARTILLERY.aoeRadius!,
    hit: ({ x, y }, side) =>
      shellImpact({
        x,
        y,
        tx: x,
        ty: y,
        dmg: UDEF.ARTILLERY.attack,
        aoeR: SB_STRIKES.shell.radius,
        side,
        attackerId: null,
      }),
    show: ({ x, y }) => burstShell(x, y, false),
  },
  missile: warhead('Missile', SILO.aoeRadius![0], SILO.attack![0], 'plain', { siloMissile: true }),
  scud: warhead('SCUD', UDEF.SCUD.aoeRadius!, UDEF.SCUD.attack, 'ordinary', { scudMissile: true }),
  nuke: warhead('Nuke', SILO.aoeRadius![2], SILO.attack![2], 'nuclear', {
    siloMissile: true,
    siloUpgraded: true,
    siloNuke: true,
  }),
};

/** Strikes a point at once for a side. Without `damage`, only the effects are seen and heard. */
export function sbStrike(kind: StrikeKind, wx: number, wy: number, damage: boolean, side: SeatKey): boolean {
  if (!sbOn()) return false;
  const at = { x: wx, y: wy };
  if (damage) SB_STRIKES[kind].hit(at, side);
  else SB_STRIKES[kind].show(at);
  return true;
}

/** A missile that explodes at once, without a flight in which it could be seen or shot down. */
function warhead(label: string, radius: number, damage: number, look: ImpactClass, marks: Partial<Missile>): Strike {
  return {
    label,
    radius,
    hit: ({ x, y }, side) => missileImpact({ x, y, tx: x, ty: y, side, damage, aoe: radius, ...marks }),
    show: ({ x, y }) => showImpact(look, x, y, 1),
  };
}

// ---------------------------------------------------------------- plain blasts

/** Share of the damage at the rim. */
const RIM_SHARE = 0.35;

/** A blast without an attacker: it hurts friend and foe alike, and no side gets credit for its kills. */
function plainBlast(label: string, radius: number, damage: number, show: Strike['show']): Strike {
  return {
    label,
    radius,
    hit: (at, side) => {
      show(at);
      hurtAround(at, radius, damage, side);
    },
    show,
  };
}

function hurtAround(at: Readonly<Point>, radius: number, damage: number, side: SeatKey): void {
  const cause = makeDeathContext(DEATH_KIND.EXPLOSION, { ...at, power: blastPower(radius), attackerSide: side });
  // Loops over a copy of the list, since a unit that dies may add others to the field.
  for (const target of [...field.entities]) {
    const distance = distBetween(at, target);
    if (distance > radius || isAirTarget(target) || target.state === 'garrisoned') continue;
    doDamage(target, damage * (RIM_SHARE + (1 - RIM_SHARE) * (1 - distance / radius)), null, cause);
  }
}

function showSmallBlast({ x, y }: Readonly<Point>): void {
  explode('explosion', x, y);
  hooks.playExplosion?.(x, y, false);
}

function showBigBlast({ x, y }: Readonly<Point>): void {
  explode('bigexplosion', x, y);
  spawnEffect('shockwave', x, y);
  triggerScreenShake(8, 0.5, x, y);
  hooks.playExplosion?.(x, y, true);
}
