import type { Building, Unit } from '../../world/entity';
import type { Personality } from '../../world/personalities';
import { UDEF } from '../../world/units';
import { countOwned } from './carpet-bombers';

/* The Rapier fights nothing but aircraft, so a side buys it only against enemy aircraft that it has seen. */

/** One Rapier is wanted for this much threat. */
const THREAT_EACH = 3;
/** A side saves for a Rapier from this match second on, against this much threat, and until it has this many. */
const AI_RAPIER_SAVE_FROM = 300;
const AI_RAPIER_SAVE_THREAT = 3;
const AI_RAPIER_SAVE_MAX = 2;

/** How many more Rapiers are wanted. */
export function aiRapierWant(pDef: Readonly<Personality>, threat: number, count: number): number {
  const most = Math.min(pDef.rapierCap ?? 0, Math.ceil(threat / THREAT_EACH));
  return Math.max(0, most - count);
}

/** Whether production pauses to save for a Rapier. */
export function aiRapierSaveWant(pDef: Readonly<Personality>, threat: number, count: number, now: number): boolean {
  if (now < AI_RAPIER_SAVE_FROM || threat < AI_RAPIER_SAVE_THREAT || count >= AI_RAPIER_SAVE_MAX) return false;
  return aiRapierWant(pDef, threat, count) > 0;
}

/** Counts the side's living and queued Rapiers. */
export function aiRapierCount(aiUnits: readonly Unit[], fields: readonly Building[]): number {
  return countOwned(aiUnits, fields, (type) => UDEF[type].a2a !== undefined);
}
