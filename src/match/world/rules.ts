import { BDEF, type BuildingType, UPGRADE_DATA } from './buildings';
import { type Building, type Entity, getById, getLivingUnit, type Unit } from './entity';
import { hooks } from './hooks';
import {
  MAP_MODES,
  type MapModeKey,
  type SideKey,
  T_WATER,
  TERRAIN_PALETTES,
  type TerrainPalette,
  TILE,
} from './match-setup';
import type { DeathContext, DeathKind, TrackMark, TrailPoint, WakeParticle } from './records/effects';
import type { Point } from './records/geometry';
import type { Missile } from './records/strikes';
import { researchFireRateBonus } from './research';
import { clock, field, ground, match, sides, view } from './state';
import { areAllies } from './teams';
import { getTile, walkableDropNear } from './tiles';
import {
  EFFECT_BUDGET_FLOOR,
  EFFECT_BUDGET_FREE,
  EFFECT_BUDGET_SPAN,
  HIMARS_SALVO_COUNT,
  SILO_DOOR_CLOSE,
  SILO_DOOR_HOLD,
  SILO_DOOR_OPEN,
  SPLITTER,
  TRACK_CAP,
  TRACK_CAP_HI,
  TRACK_TRIM_MARGIN,
  WAKE_CAP,
  WAKE_CAP_HI,
  WAKE_TRIM_MARGIN,
} from './type-sets';
import { UDEF, type UnitType } from './units';

// ---------------------------------------------------------------- peace time

/** Nobody may fight or build on another's ground yet. */
export function peaceActive(): boolean {
  return match.peaceTime > 0 && ground.peaceCells !== null && clock.gameTime < match.peaceTime * 60;
}

/** Seconds of peace left. */
export function peaceRemaining(): number {
  return peaceActive() ? match.peaceTime * 60 - clock.gameTime : 0;
}

/** True when the tile belongs to others while the peace lasts. */
export function peaceBlocked(side: SideKey | null | undefined, tx: number, ty: number): boolean {
  if (!peaceActive() || tx < 0 || ty < 0 || tx >= ground.MAP_W || ty >= ground.MAP_H) return false;
  const owner = ground.peaceCells?.[ty * ground.MAP_W + tx];
  return owner != null && !areAllies(side, owner);
}

/** The same for a place in the world. */
export function peaceBlockedAt(side: SideKey | null | undefined, wx: number, wy: number): boolean {
  return peaceBlocked(side, Math.floor(wx / TILE), Math.floor(wy / TILE));
}

/** What to tell a player who may not strike there; null when they may. */
export function peaceStrikeRefusal(side: SideKey | null | undefined, wx: number, wy: number): string | null {
  return peaceBlockedAt(side, wx, wy) ? 'Peace time: target is outside your territory' : null;
}

/** True when the peace makes a hit do nothing. */
export function peaceShields(
  attackerSide: SideKey | null | undefined,
  target: { side: SideKey } | null | undefined,
): boolean {
  return !!attackerSide && !!target?.side && peaceActive() && !areAllies(attackerSide, target.side);
}

// ---------------------------------------------------------------- rates and silos

/** Shots a second; a reload takes 1 divided by it. */
export function getAttackRate(e: Entity): number {
  const rate = e.isBuilding ? BDEF[e.type].attackRate || 1 : UDEF[e.type].attackRate;
  const fireControl = e.side === 'neutral' ? 0 : (sides.techResearch[e.side]?.fireControl ?? 0);
  return rate * (1 + researchFireRateBonus(fireControl));
}

/** Seconds from one launch to the next. */
export function siloReloadTime(silo: Building): number {
  return UPGRADE_DATA[silo.type]?.reloadTime?.[(silo.upgradeLevel || 1) - 1] || 1 / getAttackRate(silo);
}

/** How far a silo's lid stands open, 0 to 1, so many seconds after it was told to. */
export function siloDoorOpen(t: number | null | undefined): number {
  if (t == null || t < 0) return 0;
  if (t < SILO_DOOR_OPEN) return ease(t / SILO_DOOR_OPEN);
  const closing = t - SILO_DOOR_OPEN - SILO_DOOR_HOLD;
  if (closing <= 0) return 1;
  return closing < SILO_DOOR_CLOSE ? 1 - ease(closing / SILO_DOOR_CLOSE) : 0;
}

/** Moves a silo's lid on. */
export function siloDoorTick(silo: Building, dt: number): void {
  if (silo.siloDoorT == null) return;
  silo.siloDoorT += dt;
  silo.doorOpen = siloDoorOpen(silo.siloDoorT);
  if (silo.siloDoorT >= SILO_DOOR_OPEN + SILO_DOOR_HOLD + SILO_DOOR_CLOSE) {
    silo.siloDoorT = undefined;
    silo.doorOpen = 0;
  }
}

function ease(x: number): number {
  return x * x * (3 - 2 * x);
}

/** The shape of a silo's round, in pixels from its centre. */
interface RoundGeometry {
  nose: number;
  tail: number;
  r: number;
}

const PLAIN_ROUND: Readonly<RoundGeometry> = { nose: 25, tail: 22, r: 3.1 };
const UPGRADED_ROUND: Readonly<RoundGeometry> = { nose: 31, tail: 28, r: 3.8 };
const NUCLEAR_ROUND: Readonly<RoundGeometry> = { nose: 34, tail: 38, r: 6.2 };

type SiloRound = Partial<Pick<Missile, 'siloNuke' | 'siloUpgraded'>>;

export function siloRoundGeo(round: SiloRound): Readonly<RoundGeometry> {
  if (round.siloNuke) return NUCLEAR_ROUND;
  return round.siloUpgraded ? UPGRADED_ROUND : PLAIN_ROUND;
}

/** Pixels that a round has climbed out of its tube. */
export function siloRiseDist(round: SiloRound & Pick<Missile, 'age'>): number {
  const age = Math.max(0, Math.min(1.2, round.age || 0));
  const { nose, tail } = siloRoundGeo(round);
  return ((20 * age + 25 * age * age) * (nose + tail + 10)) / 60;
}

/** Where the warheads of a parting missile come down: the nuclear ones in an inner ring, the others around them. */
export function splitterAimPoints(heading: number, tx: number, ty: number): (Point & { nuke: boolean })[] {
  const { nukes, nukeRing, convs, convRing } = SPLITTER;
  return [
    ...ring(nukes, nukeRing, heading).map((point) => ({ nuke: true, ...point })),
    ...ring(convs, convRing, heading + Math.PI / convs).map((point) => ({ nuke: false, ...point })),
  ];

  function ring(count: number, radius: number, start: number): Point[] {
    return Array.from({ length: count }, (_, i) => {
      const angle = start + (i * 2 * Math.PI) / count;
      return { x: tx + Math.cos(angle) * radius, y: ty + Math.sin(angle) * radius };
    });
  }
}

// An anti-air missile leaves slowly and gains speed up to its limit, in px and seconds.
const SAM_START_SPEED = 40;
const SAM_ACCEL = 300;
const SAM_TOP_SPEED = 380;
const SAM_RUN_UP_S = (SAM_TOP_SPEED - SAM_START_SPEED) / SAM_ACCEL;
const SAM_RUN_UP_PX = (SAM_RUN_UP_S * (SAM_START_SPEED + SAM_TOP_SPEED)) / 2;

/** Seconds of flight that an anti-air missile gets for a range in pixels: a third more than the straight way takes. */
export function samMissileLife(range: number): number {
  const seconds =
    range <= SAM_RUN_UP_PX
      ? (Math.sqrt(SAM_START_SPEED ** 2 + 2 * SAM_ACCEL * range) - SAM_START_SPEED) / SAM_ACCEL
      : SAM_RUN_UP_S + (range - SAM_RUN_UP_PX) / SAM_TOP_SPEED;
  return Math.max(3, seconds * 1.3);
}

// ---------------------------------------------------------------- launchers, boats, aircraft

interface HimarsLoad {
  rockets: number;
  max: number;
  reloading: boolean;
  /** 0 to 1. */
  progress: number;
}

/** What is in a HIMARS' pod. A guest shows what the host told it. */
export function himarsLoad(unit: Unit): HimarsLoad {
  const max = HIMARS_SALVO_COUNT;
  const reloading = unit.salvoReloading ?? unit.attackTimer > 0;
  let rockets = reloading ? 0 : max;
  if (unit.salvoLeft > 0) rockets = Math.min(max, unit.salvoLeft);
  const progress = unit.salvoReloadPct ?? (reloading ? 1 - unit.attackTimer * getAttackRate(unit) : 1);
  return { rockets, max, reloading, progress: Math.max(0, Math.min(1, progress)) };
}

/** The muzzle or the rear end of a HIMARS' pod on the hull (+y to the rear), at a deploy progress from 0 to 1. */
export function himarsPodAnchor(dp: number, which: 'muzzle' | 'blast'): Point {
  const height = which === 'muzzle' ? -8 + 14 * dp : 12 + 9 * dp;
  const angle = -0.17 * dp;
  const arm = height - 12;
  return { x: -arm * Math.sin(angle), y: arm * Math.cos(angle) + 12 };
}

export function isSubmergedSub(unit: Entity | null | undefined): boolean {
  return isSubmarine(unit) && (unit.subDiveProgress ?? 1) < 0.5;
}

/** Missiles reach a boat only while it is fully surfaced. */
export function isMissileProofSub(unit: Entity | null | undefined): boolean {
  return isSubmarine(unit) && !unit.subSurfaced;
}

function isSubmarine(unit: Entity | null | undefined): unit is Unit {
  return unit?.type === 'SUBMARINE' || unit?.type === 'ZEUS_SUB';
}

/** Answers with a ship's crew. */
export function usesNavalVoice(type: UnitType | BuildingType): boolean {
  const def = UDEF[type as UnitType];
  if (!def || type === 'ZEUS_SUB' || def.voice) return false;
  return def.moveType === 'sea' || def.from === 'NAVAL_DOCK';
}

/** Parked places that are drawn on an airfield, and on a carrier's deck. */
const APRON_SPOTS = BDEF.AIRFIELD.airbase?.spots ?? 12;
const DECK_SPOTS = UDEF.AIRCRAFT_CARRIER.carrier?.deckSpots ?? 8;

/** An aircraft parked below deck: out of sight, out of reach and out of every list of live units. */
export function carrierInHangar(aircraft: Entity): boolean {
  if (aircraft.state !== 'docked') return false;
  const spots = getById(aircraft.homeBaseId)?.isBuilding ? APRON_SPOTS : DECK_SPOTS;
  return (aircraft.deckSlot ?? 0) >= spots;
}

// ---------------------------------------------------------------- bunkers

/** How many live units of a side sit in a bunker. */
export function garrisonCountOf(bunker: Building | null | undefined, side: SideKey): number {
  let count = 0;
  for (const id of bunker?.garrisoned ?? []) if (getLivingUnit(id)?.side === side) count++;
  return count;
}

/**
 * Lets the occupants of a bunker out, or only one side's, and tells how many left. Who finds no ground stays inside,
 * unless the bunker is being sold: then they stand where it stood.
 */
export function ejectGarrison(bunker: Building, selling?: boolean, onlySide?: SideKey | null): number {
  const occupants = occupantsOf(bunker);
  const staying: number[] = [];
  let stranded = false;
  occupants.forEach((unit, i) => {
    const leaves = !onlySide || unit.side === onlySide;
    const spot = leaves
      ? (exitSpot(bunker, unit, i, occupants.length) ?? (selling ? footprintCell(bunker, i) : null))
      : null;
    if (spot) {
      stepOut(unit, spot);
      return;
    }
    staying.push(unit.id);
    stranded ||= leaves;
  });
  bunker.garrisoned = staying;
  if (stranded) tellNoGround(bunker, onlySide);
  return occupants.length - staying.length;
}

/** A guest's half of an eject: says when somebody will not get out. The host moves them. */
export function warnIfEjectBlocked(bunker: Building, onlySide?: SideKey | null): void {
  const occupants = occupantsOf(bunker);
  const stranded = occupants.some(
    (unit, i) => (!onlySide || unit.side === onlySide) && !exitSpot(bunker, unit, i, occupants.length),
  );
  if (stranded) tellNoGround(bunker, onlySide);
}

function occupantsOf(bunker: Building): Unit[] {
  return (bunker.garrisoned ?? []).map(getLivingUnit).filter((unit) => unit !== null);
}

/** Ground near the unit's place in a ring around the bunker. */
function exitSpot(bunker: Building, unit: Unit, place: number, places: number): Point | null {
  const angle = (2 * Math.PI * place) / places;
  const x = bunker.x + Math.cos(angle) * 50;
  const y = bunker.y + Math.sin(angle) * 50;
  return walkableDropNear(x, y, unit.moveType, 5, unit.side);
}

function footprintCell(bunker: Building, place: number): Point {
  const { w, h } = BDEF[bunker.type];
  const cell = place % (w * h);
  return { x: (bunker.tx + (cell % w) + 0.5) * TILE, y: (bunker.ty + Math.floor(cell / w) + 0.5) * TILE };
}

/** Puts a unit that was aboard or inside on the ground, with nothing to do. */
export function stepOut(unit: Unit, spot: Point): void {
  unit.x = spot.x;
  unit.y = spot.y;
  unit.state = 'idle';
  unit.path = [];
  unit.pathIdx = 0;
  unit.targetId = null;
  unit.vx = 0;
  unit.vy = 0;
}

function tellNoGround(bunker: Building, onlySide: SideKey | null | undefined): void {
  if (bunker.side === match.localSide || onlySide === match.localSide) {
    hooks.showNotification?.('No ground to eject onto!', '#ffaa44');
  }
}

// ---------------------------------------------------------------- deaths and effects

/** The cause that a hit carries along. */
export function makeDeathContext(
  kind?: DeathKind | null,
  options?: { x?: number; y?: number; power?: number; attackerSide?: SideKey | null },
): DeathContext {
  return {
    kind: kind || 'special',
    ox: options?.x ?? null,
    oy: options?.y ?? null,
    power: options?.power ?? 1,
    attackerSide: options?.attackerSide ?? null,
  };
}

/** How hard a blast of that radius throws things about; 1 is an ordinary one. */
export function blastPower(radius?: number): number {
  return Math.max(0.6, (radius || 60) / 60);
}

/** The share of optional effects worth spawning while so many live. */
export function effectBudget(n: number): number {
  return Math.max(EFFECT_BUDGET_FLOOR, Math.min(1, 1 - Math.max(0, n - EFFECT_BUDGET_FREE) / EFFECT_BUDGET_SPAN));
}

// ---------------------------------------------------------------- marks on the ground

/** Used records, for whoever lays the next mark. */
export const trackFreeList: TrackMark[] = [];
export const wakeFreeList: WakeParticle[] = [];
export const airTrailFreeList: TrailPoint[] = [];

/** Keeps the number of vehicle tracks in bounds, those out of view going first. */
export function trimTracks(): void {
  if (field.tracks.length > TRACK_CAP_HI) trimMarks(field.tracks, TRACK_CAP, TRACK_TRIM_MARGIN, trackFreeList);
}

export function trimWakes(): void {
  if (field.wakes.length > WAKE_CAP_HI) trimMarks(field.wakes, WAKE_CAP, WAKE_TRIM_MARGIN, wakeFreeList);
}

function trimMarks<T extends Point>(marks: T[], cap: number, margin: number, freeList: T[]): void {
  const left = view.camX - margin;
  const top = view.camY - margin;
  const right = view.camX + view.viewW / view.camZoom + margin;
  const bottom = view.camY + view.viewH / view.camZoom + margin;
  let excess = marks.length - cap;
  let kept = 0;
  for (const mark of marks) {
    const inView = mark.x >= left && mark.x <= right && mark.y >= top && mark.y <= bottom;
    if (inView || excess === 0) marks[kept++] = mark;
    else {
      freeList.push(mark);
      excess--;
    }
  }
  marks.length = kept;
  if (excess > 0) freeList.push(...marks.splice(0, excess));
}

// ---------------------------------------------------------------- the map

/** Chooses the kind of map. A key that is none changes nothing. */
export function setMapMode(key: string): void {
  if (!Object.hasOwn(MAP_MODES, key)) return;
  const mode = MAP_MODES[key as MapModeKey];
  match.mapMode = key as MapModeKey;
  match.moreOcean = mode.ocean;
  match.islandMaps = mode.islands;
  match.noRivers = mode.noRivers;
  hooks.mapModeChanged?.();
}

/** The colours of the present map's ground; the same record each time. */
export function getTerrainPalette(): Readonly<TerrainPalette> {
  return TERRAIN_PALETTES[MAP_MODES[match.mapMode]?.terrain] ?? TERRAIN_PALETTES.classic;
}

/** True over water; a bridge is none. */
export function isWaterAt(x: number, y: number): boolean {
  return getTile(Math.floor(x / TILE), Math.floor(y / TILE)) === T_WATER;
}
