import { BUILD_RADIUS, ENEMY_EXCLUSION, gapSq } from '../../../economy/placement';
import type { Building } from '../../../world/entity';
import type { SeatKey } from '../../../world/match-setup';
import { areAllies } from '../../../world/teams';
import { settlesLand } from '../building-kinds';

/** The label of the land a tile belongs to; 0 for water. */
export type BodyLookup = (tx: number, ty: number) => number;

/** The buildings that decide where a new one may stand. */
export interface PlacementRules {
  /** The side's own finished buildings: one of them has to stand near the new one. */
  anchors: Building[];
  /** Hostile buildings: none of them may stand near the new one. */
  foes: Building[];
  /** The landmasses on which the side has its base; null when any land is allowed. */
  bodies: Set<number> | null;
  bodyAt: BodyLookup | null;
}

/** A search tries spots up to this far from its centre, in tiles. */
export const AI_SPOT_SEARCH_R = 40;
/** The rules also list buildings this many tiles beyond the distance that matters, to be safe. */
const MARGIN = 8;

/** The rules for placing a building of `w` by `h` tiles near (cx, cy). Buildings too far off to matter are left out. */
export function aiPlaceRules(
  side: SeatKey,
  own: readonly Building[],
  all: readonly Building[],
  cx: number,
  cy: number,
  w: number,
  h: number,
  bodyAt: BodyLookup | null,
): PlacementRules {
  const reach = AI_SPOT_SEARCH_R + Math.max(w, h) + BUILD_RADIUS + MARGIN;
  const isNear = ({ tx, ty }: Building) => Math.abs(tx - cx) <= reach && Math.abs(ty - cy) <= reach;
  const anchors = own.filter((b) => !b.dead && !b.constructing && b.type !== 'WALL' && isNear(b));
  const foes = all.filter((b) => !b.dead && isNear(b) && !areAllies(b.side, side));
  return { anchors, foes, bodies: bodyAt && baseBodies(own, bodyAt), bodyAt };
}

/** The landmasses on which a side has its base. */
export function baseBodies(own: readonly Building[], bodyAt: BodyLookup): Set<number> {
  const bodies = new Set<number>();
  for (const b of own) if (!b.dead && settlesLand(b)) bodies.add(bodyAt(b.tx, b.ty));
  bodies.delete(0);
  return bodies;
}

/** Whether a building may stand at (tx, ty): on the side's land, away from enemies and near a building of its own. */
export function aiPlaceOk(rules: PlacementRules, tx: number, ty: number, w: number, h: number): boolean {
  const { anchors, foes, bodies, bodyAt } = rules;
  if (bodies && bodyAt && !bodies.has(bodyAt(tx, ty))) return false;
  for (let i = 0; i < foes.length; i++) if (gapSq(foes[i], tx, ty, w, h) < ENEMY_EXCLUSION ** 2) return false;
  for (let i = 0; i < anchors.length; i++) if (gapSq(anchors[i], tx, ty, w, h) <= BUILD_RADIUS ** 2) return true;
  return false;
}
