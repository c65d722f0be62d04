import { BDEF, type BuildingType } from '../../world/buildings';
import type { Entity, Unit } from '../../world/entity';
import { distSq } from '../../world/geometry';
import { type SideKey, TILE } from '../../world/match-setup';
import { peaceActive } from '../../world/peace';
import type { Attacker } from '../../world/records/effects';
import { sides } from '../../world/state';
import { areAllies } from '../../world/teams';
import { EXPERIMENTAL_TYPES } from '../../world/type-sets';
import { UDEF, type UnitType } from '../../world/units';
import { aiCcDefeatRule } from '../defeat';
import { isCommitted } from '../military/wave-orders';
import { notesOn } from '../notes';
import { opponentOf, opponents, type Turn } from '../turn';
import { aiChatHumanFoe, aiChatHurter, aiChatOut } from './addressees';
import { aiChatTrade } from './balance';
import { aiChatEvent } from './candidates';
import type { ChatKind } from './kinds';
import { aiChatResents, type ChatContext } from './memory';

/** The essential buildings of a base. */
const MAJOR: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'COMMAND_CENTER',
  'POWER_PLANT',
  'NUCLEAR_PLANT',
  'VEHICLE_FACTORY',
  'AIRFIELD',
  'BARRACKS',
  'EXPERIMENTAL_FACTORY',
  'TECH_CENTER',
  'NAVAL_DOCK',
]);

/** The price in oil from which a lost unit, or a lost building, is worth a remark. */
const AI_CHAT_VALUABLE_UNIT = 600;
const AI_CHAT_VALUABLE_BUILDING = 500;

/** A death this near to an opponent's buildings happens at its home. */
const HOME_SQ = (12 * TILE) ** 2;

// ---------------------------------------------------------------- deaths

/**
 * Tells the loser and, unless it was an accident or a friend's stray shot, the killer about a death; `value` is what the
 * victim's type costs. Other opponents hear only of a fallen Command Center.
 */
export function aiChatOnDeath(victim: Entity, attacker: Attacker | null, value: number): void {
  const foe = attacker && !areAllies(attacker.side, victim.side) ? attacker : null;
  const loser = opponentOf(victim.side);
  const killer = foe ? opponentOf(foe.side) : undefined;
  if (loser) aiChatTrade(loser, 0, value);
  if (killer) aiChatTrade(killer, value, 0);
  if (!isWorthAWord(victim, value)) return;

  if (loser) tellLoss(loser, victim, foe?.side ?? null);
  if (victim.type === 'COMMAND_CENTER' && aiCcDefeatRule()) tellOthersOfFall(victim.side, foe?.side ?? null);
  if (killer && foe) tellKill(killer, victim, foe);
}

function isWorthAWord(victim: Entity, value: number): boolean {
  if (!victim.isBuilding) return value >= AI_CHAT_VALUABLE_UNIT;
  return value >= AI_CHAT_VALUABLE_BUILDING || MAJOR.has(victim.type);
}

function tellLoss(loser: Turn, victim: Entity, killer: SideKey | null): void {
  const ctx: ChatContext = { to: killer, home: isAtHome(loser, victim) };
  if (!victim.isBuilding) {
    aiChatEvent(loser.side, 'lost_unit', { ...ctx, unit: victim.def.name });
    return;
  }
  ctx.bld = BDEF[victim.type].name;
  if (victim.type === 'COMMAND_CENTER') {
    aiChatEvent(loser.side, aiCcDefeatRule() ? 'last_words' : 'lost_hq', ctx);
    return;
  }
  const losses = killer ? countLosses(loser, killer) : 0;
  if (isProtested(losses)) aiChatEvent(loser.side, 'repeat_hit', { to: killer, n: losses });
  else aiChatEvent(loser.side, 'lost_building', { ...ctx, major: MAJOR.has(victim.type), again: hasLostMore(loser) });
}

function hasLostMore({ side }: Turn): boolean {
  return sides.gameStats[side].buildingsLost > 1;
}

/** Seconds for which a lost building counts toward the protest against the enemy that destroyed it. */
const AI_CHAT_REPEAT_HIT_S = 360;

function countLosses({ chat, now }: Turn, killer: SideKey): number {
  const times = (chat.hitBy.get(killer) ?? []).filter((at) => now - at <= AI_CHAT_REPEAT_HIT_S);
  times.push(now);
  chat.hitBy.set(killer, times);
  return times.length;
}

/** An opponent protests at the third loss to the same enemy, and at every second one after it. */
function isProtested(losses: number): boolean {
  return losses >= 3 && losses % 2 === 1;
}

/** Opponents that had no part in the fall of a rival may remark on it. */
function tellOthersOfFall(fallen: SideKey, killer: SideKey | null): void {
  for (const [side, t] of opponents.aiStates) {
    if (side === killer || areAllies(side, fallen) || aiChatOut(t)) continue;
    aiChatEvent(side, 'rival_fallen', { to: fallen });
  }
}

function tellKill(killer: Turn, victim: Entity, weapon: Attacker): void {
  const { side, chat, now } = killer;
  const to = victim.side;
  const home = isAtHome(killer, victim);
  // A launcher doesn't see what it hits.
  const isSeen = !(weapon.isBuilding && BDEF[weapon.type].manualOnly);

  if (victim.type === 'COMMAND_CENTER') {
    aiChatEvent(side, 'killed_hq', { to, home, final: aiCcDefeatRule() });
  } else if (aiChatResents(chat, to, now)) {
    chat.insultBy = null;
    aiChatEvent(side, 'payback', { to });
  } else if (!victim.isBuilding) {
    aiChatEvent(side, 'killed_unit', { to, home, unit: isSeen ? victim.def.name : undefined });
  } else if (countKill(killer)) {
    aiChatEvent(side, 'breakthrough', { to, n: AI_CHAT_STREAK_N });
  } else {
    aiChatEvent(side, 'killed_building', { to, home, bld: isSeen ? BDEF[victim.type].name : undefined });
  }
}

/** This many buildings destroyed within this many seconds are a breakthrough. */
const AI_CHAT_STREAK_N = 3;
const AI_CHAT_STREAK_WINDOW_S = 30;

/** True for a kill that completes a streak. */
function countKill({ chat, now }: Turn): boolean {
  chat.kills = chat.kills.filter((at) => now - at <= AI_CHAT_STREAK_WINDOW_S);
  chat.kills.push(now);
  if (chat.kills.length < AI_CHAT_STREAK_N) return false;
  chat.kills = [];
  return true;
}

function isAtHome({ buildings }: Turn, place: Entity): boolean {
  return buildings.some((own) => !own.dead && own.type !== 'WALL' && distSq(own, place) <= HOME_SQ);
}

// ---------------------------------------------------------------- how the base fares

/** A base that once had this many buildings is in a crisis with this many left, and beaten with this many. */
const AI_CHAT_CRISIS_PEAK = 12;
const AI_CHAT_CRISIS_LEFT = 5;
const AI_CHAT_CONCEDE_LEFT = 3;

/** When its base is nearly gone, an opponent says so once, and concedes once to a player. */
export function aiChatCrisisCheck(t: Turn): void {
  const { side, chat } = t;
  const count = countBase(t);
  chat.peakBld = Math.max(chat.peakBld, count);
  if (chat.peakBld < AI_CHAT_CRISIS_PEAK) return;

  if (!chat.concedeSaid && count <= AI_CHAT_CONCEDE_LEFT) {
    const winner = aiChatHumanFoe(t);
    chat.concedeSaid = winner !== null;
    if (winner) aiChatEvent(side, 'concede', { to: winner });
  }
  if (!chat.crisisSaid && count <= AI_CHAT_CRISIS_LEFT) {
    chat.crisisSaid = true;
    aiChatEvent(side, 'crisis', { to: aiChatHurter(t) });
  }
}

function countBase({ buildings }: Turn): number {
  let count = 0;
  for (const { dead, type } of buildings) if (!dead && type !== 'WALL') count++;
  return count;
}

// ---------------------------------------------------------------- great units and waves

const GREAT_UNITS: ReadonlySet<UnitType> = new Set<UnitType>([
  'MEGA_TANK',
  'DEATHRAY',
  'SPIDER_ARTILLERY',
  'ZEUS_SUB',
  'AIRCRAFT_CARRIER',
  'STEALTH_BOMBER',
  'B2',
]);

/** Only the first unit of each great type is worth a remark. */
export function aiChatFielded({ side, chat }: Turn, type: UnitType): void {
  if (!GREAT_UNITS.has(type) || chat.fielded.has(type)) return;
  chat.fielded.add(type);
  aiChatEvent(side, 'proto_fielded', { unit: UDEF[type].name });
}

/** Tells that a wave has left for the side `to`. A calm opponent announces its rage elsewhere, with `escalate_3`. */
export function aiChatWaveLeft(t: Turn, wave: readonly Unit[], to: SideKey, isRage: boolean): void {
  // In peace, a wave gets no farther than the border.
  if (peaceActive()) return;
  const { side, pDef, chat, now, units } = t;
  // Groups that leave at the same moment count as one wave.
  const first = chat.pending.find(({ kind, at }) => WAVE_KINDS.has(kind) && at === now)?.ctx;
  aiChatEvent(side, isRage && !pDef.calm ? 'rage_unleashed' : 'attack_launched', {
    to,
    n: (first?.n ?? 0) + wave.length,
    ground: first?.ground || wave.some(({ moveType }) => moveType === 'land'),
    air: first?.air !== false && wave.every(isFlying) && units.every((unit) => isFlying(unit) || !isAttacking(unit)),
    proto: first?.proto || wave.some(({ type }) => EXPERIMENTAL_TYPES.has(type)),
  });
}

function isFlying({ moveType }: Unit): boolean {
  return moveType === 'air';
}

/** Whether a unit is under way with an earlier wave or a landing. */
function isAttacking(unit: Unit): boolean {
  return isCommitted(unit) || notesOn(unit).acvAssault;
}

const WAVE_KINDS: ReadonlySet<ChatKind> = new Set<ChatKind>(['attack_launched', 'rage_unleashed']);
