import { UPGRADE_DATA } from '../world/buildings';
import { type Entity, isAirTarget } from '../world/entity';
import { distSq } from '../world/geometry';
import { missileFxEvent } from '../world/guest-notes';
import { type SeatKey, SLOT_SIDES } from '../world/match-setup';
import { cosmeticRandom, random } from '../world/random';
import { DEATH_KIND } from '../world/records/effects';
import type { MissileLaunch } from '../world/records/strikes';
import { field, frame } from '../world/state';
import { areAllies } from '../world/teams';
import { watchers } from '../world/watchers';
import { dealBlast, firerOf } from './blast';
import { IMPACTS, type ImpactClass, showImpact } from './impact-show';
import { subTorpedoImpact } from './torpedo';

/** Makes a missile explode where it is. The caller removes it from `field.missiles`. */
export function missileImpact(m: MissileLaunch): void {
  if (m.subTorpedo) {
    subTorpedoImpact(m, null);
    return;
  }
  const kind = impactClassOf(m);
  const size = m.fxScale || 1;
  tellGuests(m, kind);
  showImpact(kind, m.x, m.y, size);
  if (kind === 'nuclear') leaveFallout(m, size);
  if (IMPACTS[kind].isStrategic) tellWhoWasStruck(m, kind);
  hurt(m, kind);
}

function impactClassOf(m: MissileLaunch): ImpactClass {
  if (m.siloNuke || m.splitNuke) return 'nuclear';
  // A Splitter's conventional warheads come from a silo, but don't count as strategic missiles.
  if (m.siloMissile && !m.splitConv) return m.siloUpgraded ? 'upgraded' : 'plain';
  return m.infantryRocket || m.fighterMissile ? 'rocket' : 'ordinary';
}

function tellGuests(m: MissileLaunch, kind: ImpactClass): void {
  missileFxEvent('missile', m.x, m.y, {
    silo: IMPACTS[kind].isStrategic,
    upg: !!m.siloUpgraded,
    nuke: kind === 'nuclear',
    rkt: kind === 'rocket',
    scud: !!(m.scudMissile || m.splitConv),
    // Only impacts of another size than usual send their size.
    ...(m.fxScale && m.fxScale !== 1 && { fx: m.fxScale }),
  });
}

// ---------------------------------------------------------------- fallout

/** Blast radius of a silo's nuclear missile, in px. */
const NUKE_RADIUS = UPGRADE_DATA.MISSILE_LAUNCHER?.aoeRadius?.[2] ?? 405;

const FALLOUT_SECONDS = 20;

/** Leaves a radiation cloud over the impact, and a ring of weaker ones around it. */
function leaveFallout(m: MissileLaunch, size: number): void {
  const reach = NUKE_RADIUS * size;
  addCloud(m, m.x, m.y, 0.45 * reach, 6);
  for (let i = 0; i < 6; i++) {
    const angle = (i / 6) * 2 * Math.PI + 0.4 * random();
    const distance = reach * (0.35 + 0.2 * random());
    const radius = reach * (0.3 + 0.1 * random());
    addCloud(m, m.x + Math.cos(angle) * distance, m.y + Math.sin(angle) * distance, radius, 4);
  }
}

function addCloud(m: MissileLaunch, x: number, y: number, radius: number, damage: number): void {
  field.radiationClouds.push({
    x,
    y,
    radius,
    damage,
    duration: FALLOUT_SECONDS,
    age: 0,
    dotTimer: 0,
    side: m.side,
    nuke: true,
    attackerId: m.attackerId ?? 0,
    seed: cosmeticRandom() * 2 * Math.PI,
  });
}

// ---------------------------------------------------------------- whose base was struck

/** An impact is near a base if a building is within this many times the impact's `spread`. */
const NEAR_BASE = 1.5;

function tellWhoWasStruck(m: MissileLaunch, kind: ImpactClass): void {
  const near = IMPACTS[kind].spread * NEAR_BASE;
  for (const side of SLOT_SIDES) {
    if (!areAllies(side, m.side) && hasBuildingNear(side, m, near)) watchers.baseStruck?.(side, m, kind === 'nuclear');
  }
}

function hasBuildingNear(side: SeatKey, m: MissileLaunch, px: number): boolean {
  for (const building of frame.frameSideBuildings[side] ?? []) {
    if (distSq(building, m) < px * px) return true;
  }
  return false;
}

// ---------------------------------------------------------------- damage

/** Share of the damage at the rim of the blast. */
const RIM_SHARE = 0.4;

function hurt(m: MissileLaunch, kind: ImpactClass): void {
  const { x, y, aoe, side } = m;
  const isDuel = !!(m.a2aLong || m.a2aShort);
  dealBlast({
    x,
    y,
    radius: aoe,
    damage: m.damage,
    rimShare: RIM_SHARE,
    side,
    attacker: firerOf(m.sourceId || m.attackerId, side),
    death: isHighExplosive(m) ? DEATH_KIND.HIGH_EXPLOSIVE : DEATH_KIND.EXPLOSION,
    isTorpedo: !!m.torpedoMissile,
    spares: sparedBy(m, kind),
    struckId: isDuel ? m.targetId : null,
  });
}

function isHighExplosive(m: MissileLaunch): boolean {
  return !!(m.siloNuke || m.himarsRocket || m.scudMissile || m.splitNuke || m.splitConv);
}

/** What a missile never hurts: its launcher, parked aircraft, what it can't reach and, for rockets, friends. */
function sparedBy(m: MissileLaunch, kind: ImpactClass): (target: Entity) => boolean {
  const isRocket = kind === 'rocket';
  const onlyAircraft = !!(m.a2aLong || m.a2aShort || m.samMissile || m.airOnly);
  const alsoAircraft = isRocket || IMPACTS[kind].isStrategic || !!m.battleshipMissile || !!m.spiderBlack;
  return (target) => {
    if (target.id === m.sourceId || target.id === m.attackerId || target.state === 'docked') return true;
    if (isRocket && areAllies(m.side, target.side)) return true;
    return isAirTarget(target) ? !alsoAircraft : onlyAircraft;
  };
}
