import { getAttackRate } from '../../../match/combat/reload';
import { siloReloadTime } from '../../../match/strikes/silo';
import { BDEF, type BuildingType } from '../../../match/world/buildings';
import type { Building } from '../../../match/world/entity';
import { type ResearchKey, TECH_RESEARCH, wallMaterialLevel } from '../../../match/world/research';
import { BUILDING_ART } from '../buildings/dispatch';
import { turretFlashAlpha } from '../buildings/muzzle-flash';
import { dockCorner } from '../buildings/naval-dock';
import { wallHash } from '../buildings/walls/cracks';
import { wallMask } from '../buildings/walls/walls';
import type { Look } from '../entity-picture';
import { sectorOf } from '../pictures/sectors';
import type { BuildingImpostorProfile } from '../types';
import { isAnimated, lodProbeBudget, looksDiffer } from './probe-pictures';

/** By type, which of a building's fields change its art. */
export const lodBuildingProfile = new Map<BuildingType, BuildingImpostorProfile>();

/** The profile of the building's art; null when it can't be measured in this frame. */
export function lodProbeBuilding(e: Building): BuildingImpostorProfile | null {
  const known = lodBuildingProfile.get(e.type);
  if (known) return known;
  if (!lodProbeBudget()) return null;
  const profile = measure(e);
  lodBuildingProfile.set(e.type, profile);
  return profile;
}

const AIMS = [0, 1, 2, 3].map((quarter) => ({ lastAttackAngle: 0.7 + (quarter * Math.PI) / 2 }));

/** Draws the building again and again with one thing changed, and notes which changes show. */
function measure(e: Building): BuildingImpostorProfile {
  const { attackRate, paidAmmo, maxAmmo, ammoReloadTime } = BDEF[e.type];
  // Without power much of the art is dark, and changes that only show in the light would never be found.
  const shows = (a: Look, b: Look) => looksDiffer(e, { powered: true, ...a }, [{ powered: true, ...b }]);
  // The side's own reload time, since research shortens it, and the muzzle flash is drawn only right after a shot.
  const reload = attackRate ? 1 / getAttackRate(e) : 0;
  return {
    reload: reload > 0 && shows({ attackTimer: 0 }, { attackTimer: reload * 0.5 }),
    flash: reload > 0 && shows({ attackTimer: 0 }, { attackTimer: reload }),
    door: shows({ doorOpen: 0 }, { doorOpen: 1 }),
    recoil: shows({ recoil: 0 }, { recoil: 1 }),
    queue: Boolean(paidAmmo) && shows({ ammo: 0, ammoQueue: 0 }, { ammo: 0, ammoQueue: 2 }),
    research: shows({ researchKey: null }, { researchKey: firstResearch(), researchTimer: 0 }),
    ammo: Boolean(maxAmmo) && shows({ ammo: 0 }, { ammo: maxAmmo }),
    // Both looks have no missiles, since a launcher with missiles left doesn't show that it reloads.
    ammoReload:
      Boolean(ammoReloadTime) &&
      shows({ ammo: 0, ammoReloadTimer: 0 }, { ammo: 0, ammoReloadTimer: ammoReloadTime! / 2 }),
    anim: isAnimated(e, { powered: true }),
    turret: looksDiffer(
      e,
      { powered: true, ...AIMS[0] },
      AIMS.slice(1).map((aim) => ({ powered: true, ...aim })),
    ),
  };
}

function firstResearch(): ResearchKey {
  return Object.keys(TECH_RESEARCH)[0] as ResearchKey;
}

/** Whether the building's art moves now. On buildings without the power that they need, a warning pulses. */
export function movesByItself(e: Building, prof: BuildingImpostorProfile): boolean {
  return prof.anim || (!e.powered && Boolean(BDEF[e.type].needsPower));
}

// ---------------------------------------------------------------- the state in the key

/** The part of a picture's key that tells the building's state. */
export function lodBuildingState(e: Building, prof: BuildingImpostorProfile): string {
  const def = BDEF[e.type];
  let text = '';
  if (def.needsPower) text += e.powered ? 'p1' : 'p0';
  if (prof.reload) text += 'r' + lodChargeBucket(e.attackTimer, reloadSeconds(e));
  if (prof.ammo) text += 'm' + (e.ammo ?? 0);
  if (prof.ammoReload) text += 'a' + lodChargeBucket(e.ammoReloadTimer, def.ammoReloadTime ?? 0);
  if (prof.turret) text += aimText(e);
  if (prof.flash) text += turretFlashAlpha(e) > 0 ? 'f1' : 'f0';
  if (prof.door) text += 'd' + thirds(e.doorOpen);
  if (prof.recoil) text += 'k' + thirds(e.recoil);
  if (prof.queue) text += 'q' + Math.min(9, e.ammoQueue);
  if (prof.research) text += e.researchKey ? 'h1' : 'h0';
  if (def.exit === 'bay') text += e.trainQueue.length > 0 ? 'n1' : '';
  if (def.nearWater) text += `s${dockCorner(e)}`;
  if (def.wall) text += `w${lodWallShape(e)}m${wallMaterialLevel(e.side)}`;
  const variant = lodTileVariant(e);
  return variant < 0 ? text : `${text}v${variant}`;
}

function reloadSeconds(e: Building): number {
  if (e.def.launcher === 'silo') return siloReloadTime(e);
  const { attackRate } = BDEF[e.type];
  return attackRate ? 1 / attackRate : 0;
}

const LOD_RELOAD_BUCKETS = 6;

/** How many sixths of a reload are left, rounded up; 0 when ready. */
function lodChargeBucket(left: number, full: number): number {
  if (!(full > 0) || !(left > 0)) return 0;
  return Math.min(LOD_RELOAD_BUCKETS, Math.ceil((left / full) * LOD_RELOAD_BUCKETS));
}

function thirds(share: number): number {
  return Math.round(Math.max(0, Math.min(1, share)) * 3);
}

// ---------------------------------------------------------------- aim

const EIGHTHS = 8;

/**
 * Steps of aim in a full turn. Turrets are also seen at full size, where steps of an eighth would look jerky, so each
 * eighth is divided again.
 */
const AIM_STEPS = 64;

/** The aim as text: the nearest eighth of a turn, then the number of steps past the last full eighth, if any. */
function aimText(e: Building): string {
  const step = aimStep(e);
  const eighth = sectorOf((step * 2 * Math.PI) / AIM_STEPS, EIGHTHS);
  const off = step % (AIM_STEPS / EIGHTHS);
  return off === 0 ? `t${eighth}` : `t${eighth}.${off}`;
}

function aimStep(e: Building): number {
  return sectorOf(e.lastAttackAngle ?? BUILDING_ART[e.type].restAim ?? 0, AIM_STEPS);
}

/** The aim that the building's picture shows, in radians: the middle of its aim step. */
export function aimOfPicture(e: Building): number {
  return (aimStep(e) * 2 * Math.PI) / AIM_STEPS;
}

// ---------------------------------------------------------------- what the place does to the look

/** Which neighbours a wall joins, and which of four sets of cracks it has. */
function lodWallShape(e: Building): string {
  return `${wallMask(e)}_${wallHash(e) & 3}`;
}

/**
 * Art that depends on the building's tile has four variants in pictures. Returns the building's, or −1 for other art.
 */
export function lodTileVariant(e: Building): number {
  // Uses higher bits of the hash, since the lowest are the same for buildings that stand four tiles apart.
  return BUILDING_ART[e.type].isTileSeeded ? (wallHash(e) >>> 16) & 3 : -1;
}
