import type { BuildingType } from '../../world/buildings';
import type { Entity } from '../../world/entity';
import { hooks } from '../../world/hooks';
import type { SideKey } from '../../world/match-setup';
import type { Attacker } from '../../world/records/effects';
import { clock, frame } from '../../world/state';
import { areAllies } from '../../world/teams';
import type { UnitType } from '../../world/units';
import { isInRuins } from '../defeat';
import type { Turn } from '../turn';
import { opponentOf } from '../turn';
import { aiCalmAtHome } from './home-ground';
import type { Grudge } from './memory';

/*
 * A calm opponent starts no fight. It records what each enemy does to its home, measured in strikes of each class, and
 * answers accordingly. Old entries fade.
 */

// ---------------------------------------------------------------- booking

/** The damage that counts as one full strike, by class. */
const AI_CALM_SCALE = { ground: 600, shelling: 400, missile: 300 } as const;
/** A destroyed building adds this share of a full strike. */
const AI_CALM_BUILDING_KILL = 0.5;

type HitClass = keyof typeof AI_CALM_SCALE;

/** Attackers that aren't ground troops. A silo has no class, because `aiCalmNoteStrike` counts its missiles. */
const CLASS_OF: { readonly [type in UnitType | BuildingType]?: HitClass | null } = {
  ARTILLERY: 'shelling',
  MORTAR: 'shelling',
  HIMARS: 'shelling',
  SCUD: 'shelling',
  SPIDER_ARTILLERY: 'shelling',
  TACTICAL_LAUNCHER: 'missile',
  SHADOW_DRONE: 'missile',
  MISSILE_LAUNCHER: null,
};

/** The class to which an attacker's hits belong; null when they don't count. */
export function aiCalmClass(attackerType: UnitType | BuildingType): HitClass | null {
  const cls = CLASS_OF[attackerType];
  return cls === undefined ? 'ground' : cls;
}

/** Records a hit at a calm opponent's home as a grievance against the attacker. Runs for every hit in a match. */
export function aiCalmNoteHit(target: Entity, amount: number, attacker: Attacker): void {
  const { side: victim } = target;
  const t = calmOpponentOf(victim);
  if (!t || victim === 'neutral' || areAllies(victim, attacker.side)) return;
  const cls = aiCalmClass(attacker.type);
  // Only a Command Center counts as a home by itself. Any other building that stands alone is an outpost.
  const skip = target.isBuilding && target.type !== 'COMMAND_CENTER' ? target : null;
  if (!cls || !aiCalmAtHome(target.x, target.y, frame.frameSideBuildings[victim], skip)) return;
  const kill = target.isBuilding && target.hp <= 0 ? AI_CALM_BUILDING_KILL : 0;
  const weight = amount / AI_CALM_SCALE[cls] + kill;
  const record = aiCalmRecord(t.calm.grudge, attacker.side, cls, weight, clock.gameTime);
  if (cls === 'shelling') record.shellerId = attacker.id;
  if (Math.floor(record[cls]) === Math.floor(record[cls] - weight)) return;
  const hit = `${attacker.type} hit ${target.type}`;
  hooks.aiLog?.(victim, `GRUDGE ${attacker.side} ${cls}=${record[cls].toFixed(1)} (${hit})`);
}

/** What a warhead adds to `nuke`, and an ordinary silo missile to `silo`. */
const AI_CALM_NUKE_GRUDGE = 2;
const AI_CALM_SILO_GRUDGE = 2;

/** Records the impact of a silo missile. A warhead also adds to `missile`, so ordinary missiles may answer it, too. */
export function aiCalmNoteStrike(
  victimSide: SideKey,
  attackerSide: SideKey | null | undefined,
  cls: 'nuke' | 'missile',
  x: number,
  y: number,
): void {
  const t = calmOpponentOf(victimSide);
  if (!t || victimSide === 'neutral' || !attackerSide || areAllies(victimSide, attackerSide)) return;
  if (!aiCalmAtHome(x, y, frame.frameSideBuildings[victimSide], null)) return;
  const now = clock.gameTime;
  const isNuclear = cls === 'nuke';
  const record = aiCalmRecord(t.calm.grudge, attackerSide, cls, isNuclear ? AI_CALM_NUKE_GRUDGE : 1, now);
  if (isNuclear) record.missile++;
  else record.silo += AI_CALM_SILO_GRUDGE;
  t.calm.calmStrikeAt = now;
  const silo = isNuclear ? '' : ` silo=${record.silo.toFixed(1)}`;
  hooks.aiLog?.(victimSide, `GRUDGE ${attackerSide} ${cls}=${record[cls].toFixed(1)}${silo} (silo impact)`);
}

function calmOpponentOf(side: SideKey): Turn | undefined {
  const t = opponentOf(side);
  return t?.pDef.calm ? t : undefined;
}

/** Adds `amount` to the record of a side's attacks, and returns this record. */
function aiCalmRecord(
  grudge: Map<SideKey, Grudge>,
  side: SideKey,
  cls: HitClass | 'nuke' | 'silo',
  amount: number,
  now: number,
): Grudge {
  let record = grudge.get(side);
  if (!record) {
    record = { ground: 0, shelling: 0, missile: 0, nuke: 0, silo: 0, last: now, shellerId: null };
    grudge.set(side, record);
  }
  record[cls] += amount;
  record.last = now;
  return record;
}

// ---------------------------------------------------------------- fading

/** The half-life of a grievance, and of those in `nuke` and `silo`, in seconds. */
const AI_CALM_HALF_LIFE = 180;
const AI_CALM_NUKE_HALF_LIFE = 900;
const FORGOTTEN = 0.01;

/** Fades every grievance by `dt` seconds, and drops those near zero or of a side that is out of the match. */
export function aiCalmDecay({ calm, dt }: Turn): void {
  const { grudge } = calm;
  if (calm.calmRevenge && isInRuins(calm.calmRevenge.side)) calm.calmRevenge = null;
  if (grudge.size === 0) return;
  const left = 0.5 ** (dt / AI_CALM_HALF_LIFE);
  const leftOfSilos = 0.5 ** (dt / AI_CALM_NUKE_HALF_LIFE);
  for (const [side, record] of grudge) {
    record.ground *= left;
    record.shelling *= left;
    record.missile *= left;
    record.nuke *= leftOfSilos;
    record.silo *= leftOfSilos;
    if (aiCalmTotal(record) + record.silo < FORGOTTEN || isInRuins(side)) grudge.delete(side);
  }
}

// ---------------------------------------------------------------- who owes most

/** All that a side has done. `silo` isn't added: a silo's missiles count in `missile`, too. */
function aiCalmTotal({ ground, shelling, missile, nuke }: Readonly<Grudge>): number {
  return ground + shelling + missile + nuke;
}

/** The total of grievances at which a side is raided. */
export const AI_CALM_RAID_AT = 4;

/** The side with the largest total of grievances, among those with at least `at`. */
export function aiCalmTopSide(grudge: ReadonlyMap<SideKey, Grudge>, at: number): SideKey | null {
  let worst: SideKey | null = null;
  let most = at;
  for (const [side, record] of grudge) {
    const total = aiCalmTotal(record);
    if (total < most) continue;
    worst = side;
    most = total;
  }
  return worst;
}

/** The side with the most unanswered strikes of a class; null when no side has a whole one. */
export function aiCalmOpenSide(
  grudge: ReadonlyMap<SideKey, Grudge>,
  cls: 'shelling' | 'missile' | 'nuke' | 'silo',
): SideKey | null {
  let worst: SideKey | null = null;
  let most = 1;
  for (const [side, record] of grudge) {
    if (record[cls] < most) continue;
    worst = side;
    most = record[cls];
  }
  return worst;
}

// ---------------------------------------------------------------- answering

/** Subtracts an answered strike from a side's record. A warhead answers `silo` when `nuke` holds no full strike. */
export function aiCalmSpend(
  grudge: ReadonlyMap<SideKey, Grudge>,
  side: SideKey,
  cls: 'shelling' | 'missile' | 'nuke',
): void {
  const record = grudge.get(side);
  if (!record) return;
  const paid = cls === 'nuke' && record.nuke < 1 && record.silo >= 1 ? 'silo' : cls;
  record[paid] = Math.max(0, record[paid] - 1);
}

/** Whether a calm opponent may fire a weapon of that class at a side now. */
export function aiCalmTargetOk(t: Turn, targetSide: SideKey, cls: 'missile' | 'nuke'): boolean {
  const { now, military, calm } = t;
  const isAtWar = military.rageCooldownUntil > now && calm.calmWarSide === targetSide;
  if (isAtWar && (cls !== 'nuke' || calm.calmWarNuke)) return true;
  if (cls === 'nuke') return aiCalmNukeCause(t, targetSide) !== null;
  return pressureBy(t, targetSide) >= 1 || (calm.grudge.get(targetSide)?.missile ?? 0) >= 1;
}

/** Why a calm opponent may use a warhead against `side` now, or null when it may not. */
export function aiCalmNukeCause(t: Turn, side: SideKey): 'nuke' | 'silo' | 'pressure' | null {
  const record = t.calm.grudge.get(side);
  if (record && record.nuke >= 1) return 'nuke';
  if (record && record.silo >= 1) return 'silo';
  return pressureBy(t, side) >= 2 ? 'pressure' : null;
}

/** How far the opponent has escalated against a side that presses its base; 0 is not at all. */
function pressureBy({ now, calm }: Turn, side: SideKey): number {
  return calm.calmEsc?.side === side && calm.calmEsc.until > now ? calm.calmEsc.level : 0;
}
