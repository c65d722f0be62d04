import type { Building, Entity, Unit } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { AIState, AITick, AIVisionGrid, FoeSpawn } from '../../world/records/opponents';
import type { Missile } from '../../world/records/strikes';

/** Looks around with every unit and building and remembers the enemies in sight. Runs every 2 s. */
export function lookAround(t: AITick): void {
  pending('lookAround');
}

/** Whether a side detects an entity; always true for what has no stealth. */
export function _aiStealthSeen(side: SideKey, e: Entity): boolean {
  return pending('_aiStealthSeen', true);
}

/** Whether an opponent may aim at something: a building it knows, or a unit in its sight. */
export function _aiCanTarget(st: AIState, side: SideKey, e: Entity | Missile): boolean {
  return pending('_aiCanTarget', false);
}

/** Fills `out` with the living enemy units seen lately. */
export function _aiSeenEnemyUnits(st: AIState, side: SideKey, out: Unit[]): Unit[] {
  return pending('_aiSeenEnemyUnits', out);
}

/** Whether the opponent may aim at a rival's start unseen, because of what that rival did to it. */
export function _aiMayGuess(st: AIState, now: number, rival: SideKey): boolean {
  return pending('_aiMayGuess', false);
}

/** Lets the victim of a strike know the building it came from. */
export function aiNoteStrikeOrigin(victimSide: SideKey, attackerId: number | null): void {
  pending('aiNoteStrikeOrigin');
}

/** The opponent's sight grid, made anew when the map's size has changed. */
export function _aiVisionGrid(st: AIState): AIVisionGrid {
  return pending('_aiVisionGrid', { w: 0, h: 0, grid: new Uint32Array(0), srcR: new Uint8Array(0), pass: 0 });
}

/** Whether the last sighting pass covered a point. */
export function _aiVisSees(v: AIVisionGrid | null, x: number, y: number): boolean {
  return pending('_aiVisSees', false);
}

/** Fills `out` with the living enemy buildings the side knows, in the order in which it first saw them. */
export function _aiKnownEnemyBuildings(st: AIState, side: SideKey, out: Building[]): Building[] {
  return pending('_aiKnownEnemyBuildings', out);
}

/** What the opponent of a side can aim at; undefined for a side without one, whose own rule holds. */
export function aiSideCanSee(side: SideKey, t: Entity): boolean | undefined {
  return pending('aiSideCanSee', undefined);
}

/** Where the rivals of a side have their Command Centers now. */
export function _aiFoeSpawns(buildings: readonly Building[], side: SideKey): FoeSpawn[] {
  return pending('_aiFoeSpawns', []);
}

/** Whether enemy missiles, drones or launchers were seen lately. */
export function _aiMissileThreatRecent(st: AIState, now: number): boolean {
  return pending('_aiMissileThreatRecent', false);
}
