import { aiTeardownState, attachAIToSlot } from '../opponents/life-cycle';
import { opponents } from '../opponents/turn';
import { invalidateRadarCache } from '../vision/fog';
import { dimSight } from '../vision/whole-map';
import type { SeatKey } from '../world/match-setup';
import { setOil } from '../world/oil';
import type { PersonalityKey } from '../world/personalities';
import { applyTargetingOptics, applyWallMaterial, type ResearchKey, TECH_RESEARCH } from '../world/research';
import { getSlot, onRequest, type Slot } from '../world/seats';
import { cheats, clock, fog, match, selection, sides } from '../world/state';
import { ABUNDANT_OIL, sbOn } from './mode';
import { removeAll } from './tools/removal';
import { unitsAI } from './units-ai';

/** The amounts of oil that the panel offers. */
export const SB_OIL_STEPS: readonly number[] = [0, 1000, 10_000, ABUNDANT_OIL];

// ---------------------------------------------------------------- who plays it

/**
 * Switches a side's computer opponent on or off. A side with a Command Center gets the full one. Any other side gets
 * the simple one that only commands its units, and `units` is returned.
 */
export function sbSetAI(side: SeatKey, on: boolean, personality?: PersonalityKey): 'ok' | 'units' | 'refused' {
  const slot = getSlot(side);
  if (!sbOn() || !slot) return 'refused';
  standDown(slot);
  if (!on) return 'ok';
  if (personality) slot.personality = personality;
  if (!attachAIToSlot(side, slot.personality)) {
    sbCommandUnits(side);
    return 'units';
  }
  slot.type = 'ai';
  return 'ok';
}

/** Lets the simple opponent, `unitsAI`, command a side's units. */
export function sbCommandUnits(side: SeatKey): void {
  unitsAI.sides.add(side);
  onRequest.sides.add(side);
}

/** Takes the computer opponent away from a side. The side's units continue with their last orders. */
function standDown(slot: Slot): void {
  slot.type = 'human';
  aiTeardownState(slot.side);
  unitsAI.sides.delete(slot.side);
  onRequest.sides.delete(slot.side);
}

/** Whether either kind of opponent plays this side. */
export function sbAIOn(side: SeatKey): boolean {
  return opponents.aiStates.has(side) || unitsAI.sides.has(side);
}

/** Puts the player in command of a side. The page cancels what the player was doing for the previous side. */
export function sbPlayAs(side: SeatKey): boolean {
  if (!sbOn()) return false;
  match.localSide = side;
  selection.selectedIds.clear();
  if (!fog.noFog) dimSight();
  invalidateRadarCache();
  clock.uiDirty = true;
  return true;
}

// ---------------------------------------------------------------- what it has

/** Sides with the same team number are allies; 0 means no team. */
export function sbSetTeam(side: SeatKey, team: number): boolean {
  const slot = getSlot(side);
  if (!sbOn() || !slot) return false;
  slot.team = team;
  invalidateRadarCache();
  clock.uiDirty = true;
  return true;
}

export function sbSetOil(side: SeatKey, oil: number): boolean {
  if (sbOn()) setOil(side, oil);
  return sbOn();
}

/** While this is on, nothing hurts the side. */
export function sbGod(side: SeatKey, on: boolean): boolean {
  if (!sbOn()) return false;
  if (on) cheats.godSides.add(side);
  else cheats.godSides.delete(side);
  return true;
}

/** Finishes all research of a side. */
export function sbMaxResearch(side: SeatKey): boolean {
  if (!sbOn()) return false;
  const known: Record<ResearchKey, number | boolean> = sides.techResearch[side];
  for (const key of Object.keys(known) as ResearchKey[]) {
    known[key] = typeof known[key] === 'boolean' || TECH_RESEARCH[key].maxLevel;
  }
  applyWallMaterial(side, true);
  applyTargetingOptics(side);
  invalidateRadarCache();
  return true;
}

/** Removes all units and buildings of a side, and returns their number. */
export function sbClearSide(side: SeatKey): number {
  return removeAll((entity) => entity.side === side);
}
