/*
 * Connects events of the match to the computer opponents. The handlers in one table are copied
 * into the shared `watchers` record; they pass an event on to the calm, chat, knowledge, military
 * and strategy code or write to the opponent's military memory themselves. Handlers that need the
 * opponent's record get it from `opponentOf` and skip a side that has none.
 */
import { isFriendlyFire } from '../world/statistics';
import { type Watchers, watchers } from '../world/watchers';
import { aiCalmNoteHit, aiCalmNoteStrike } from './calm/grievances';
import { aiChatEvent } from './chat/candidates';
import { aiChatFielded, aiChatOnDeath } from './chat/match-events';
import { aiNoteStrikeOrigin, aiSideCanSee } from './knowledge/sight';
import { onBuildingDamaged } from './military/defence';
import { aiRageNoteDeath } from './military/rage';
import { notesOn } from './notes';
import { aiOnValueLost } from './strategy/losses';
import { opponentOf } from './turn';

/** Tells the opponents of every event from now on, in place of any earlier watchers. */
export function letOpponentsWatch(): void {
  // Fills the existing record, so modules that imported `watchers` see the new handlers. The table
  // is a `const` further down, so a call before this module has loaded would throw.
  Object.assign(watchers, WHAT_THEY_NOTE);
}

const WHAT_THEY_NOTE: Required<Watchers> = {
  entityHit(target, damage, attacker, shooter) {
    aiCalmNoteHit(target, damage, attacker);
    // False for a unit, undefined for a building whose side has no opponent.
    const t = target.isBuilding && opponentOf(target.side);
    if (t) onBuildingDamaged(t, target, shooter, damage);
  },

  entityDied(victim, attacker, value) {
    aiChatOnDeath(victim, attacker, value);
    aiRageNoteDeath(victim);
    // Deaths without an attacker or by friendly fire have reached chat and rage above, but don't
    // count as value lost.
    if (!attacker || isFriendlyFire(attacker.side, victim.side)) return;
    aiOnValueLost(victim.side, attacker.side, value, victim.isBuilding, victim.x, victim.y);
  },

  /**
   * Counts the lost drone: after many losses, the opponent sends drones in volleys. It also remembers the building that
   * shot this one down.
   */
  shadowDroneShotDown(drone, attacker) {
    const t = opponentOf(drone.side);
    if (!t || notesOn(drone).shadowLossCounted) return;
    // The mark stays with the drone, so a second report of the same loss changes nothing.
    notesOn(drone).shadowLossCounted = true;
    t.military.shadowDroneLost++;
    if (attacker?.isBuilding) aiNoteStrikeOrigin(drone.side, attacker.id);
  },

  baseStruck(victim, missile, isNuclear) {
    const t = opponentOf(victim);
    if (!t) return;
    // `opponentOf` has just set `now`, so this is the moment of impact even between turns.
    t.military.hitByMissile = t.now;
    t.military.hitByMissileSide = missile.side;
    aiNoteStrikeOrigin(victim, missile.attackerId ?? null);
    aiCalmNoteStrike(victim, missile.side, isNuclear ? 'nuke' : 'missile', missile.x, missile.y);
    aiChatEvent(victim, isNuclear ? 'nuke_hit' : 'missile_hit', { to: missile.side });
  },

  unitFielded({ side, type }) {
    const t = opponentOf(side);
    if (t) aiChatFielded(t, type);
  },

  mayAimAt: aiSideCanSee,
};
