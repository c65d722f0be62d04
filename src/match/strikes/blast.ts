import { doDamage } from '../combat/damage';
import { blastPower, makeDeathContext } from '../destruction/cause';
import { type Entity, getById } from '../world/entity';
import { blastAddBuildings, combatQueryCopy, reachDSq } from '../world/grids';
import type { SideKey } from '../world/match-setup';
import { peaceShields } from '../world/peace';
import { type Attacker, DEATH_KIND, type DeathKind, type ProxyAttacker } from '../world/records/effects';
import { areAllies } from '../world/teams';

/** An explosion that does damage. Positions and lengths are in px. */
interface Blast {
  x: number;
  y: number;
  radius: number;
  /** The damage at the centre. At the rim, the share `rimShare` of it is left. */
  damage: number;
  rimShare: number;
  side: SideKey;
  attacker: Attacker;
  /** The cause of death of its victims; an explosion unless set. */
  death?: DeathKind;
  /** Whether the blast also reaches dived submarines. */
  isTorpedo?: boolean;
  /** Whether the blast leaves this target unharmed. */
  spares: (target: Entity) => boolean;
  /** This target takes the whole damage, wherever in the blast it is. */
  struckId?: number | null;
  /** Called with every target that is hurt. */
  notes?: ((target: Entity) => void) | undefined;
}

/** Friendly units and buildings take only this share of the damage. */
const FRIENDLY_SHARE = 0.5;

/** Hurts everything within the blast. For a building, the distance to its nearest tile counts. */
export function dealBlast(blast: Blast): void {
  const { x, y, radius, side } = blast;
  const power = blastPower(radius);
  const cause = makeDeathContext(blast.death ?? DEATH_KIND.EXPLOSION, { x, y, power, attackerSide: side });
  // A copy of the list, since a unit that dies in the blast may set off another one.
  for (const target of blastAddBuildings(combatQueryCopy(x, y, radius), x, y, radius)) {
    if (target.dead || blast.spares(target)) continue;
    const dSq = target.isBuilding ? reachDSq(blast, target) : (target.x - x) ** 2 + (target.y - y) ** 2;
    if (dSq > radius * radius || peaceShields(side, target)) continue;
    const damage = target.id === blast.struckId ? blast.damage : Math.round(blast.damage * shareAt(blast, dSq));
    blast.notes?.(target);
    const hurt = areAllies(side, target.side) ? Math.round(damage * FRIENDLY_SHARE) : damage;
    doDamage(target, hurt, blast.attacker, cause, blast.isTorpedo);
  }
}

function shareAt({ radius, rimShare }: Blast, dSq: number): number {
  const nearness = radius > 0 ? 1 - Math.sqrt(dSq) / radius : 1;
  return rimShare + (1 - rimShare) * nearness;
}

/** The attacker behind a hit: the one that fired, even if dead, or a stand-in once its record is gone. */
export function firerOf(id: number | null | undefined, side: SideKey): Attacker {
  return getById(id) ?? proxyAttacker(id, side);
}

export function proxyAttacker(id: number | null | undefined, side: SideKey): ProxyAttacker {
  return { id: id ?? 0, side, type: 'MISSILE_LAUNCHER', isBuilding: true, dead: true };
}
