import type { BuildingType } from '../../world/buildings';
import { type SeatKey, type SideKey, TILE } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import { isInMatch } from '../defeat';
import { aiIntelSideArmy } from '../knowledge/rival-intel';
import type { Turn } from '../turn';
import { opponents } from '../turn';
import { liveDirective } from './directive';
import type { AnalystSnapshot } from './snapshot';

/**
 * Each rival gets a score, and the best one becomes the focus: the rival to attack first. From this distance on, in
 * tiles, being near adds nothing to the score.
 */
const AI_FOCUS_RANGE_TILES = 200;
/** A new focus must be worth this many times the current one, so that waves don't wander between two bases. */
const AI_FOCUS_STICKY = 1.25;
/** How much each reason to attack a rival counts: it is near, it looks weak, it has hurt this side lately. */
const AI_FOCUS_W = { prox: 0.35, weak: 0.3, hurt: 0.35 };
/**
 * A rival's score falls by this share for each other opponent that has made it its focus. At least the second share of
 * the score always remains.
 */
const AI_FOCUS_CROWD = 0.45;
const AI_FOCUS_CROWD_FLOOR = 0.3;
/** A known defensive building of a rival counts as this many units. */
const AI_FOCUS_DEFENCE_UNITS = 0.5;

const AI_FOCUS_DEFENCES: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'GUN_TURRET',
  'TESLA_COIL',
  'BUNKER',
  'ARTILLERY_TOWER',
  'AA_TURRET',
  'SAM_TOWER',
]);

/** What the opponent knows of a rival's base. */
interface KnownBase {
  commandCenter: Point | null;
  defences: number;
}

/** The rival to attack first; null if only one is left. */
export function aiPickFocus(t: Turn, snap: AnalystSnapshot): SideKey | null {
  const { buildings, strategy } = t;
  const rivals = snap.liveSides;
  if (rivals.length < 2) {
    strategy.focusSide = null;
    return null;
  }
  const totalHurt = updateHurt(t, rivals);
  const home = buildings.find(({ type, constructing }) => type === 'COMMAND_CENTER' && !constructing);
  const bases = knownBases(t);

  let best = rivals[0];
  let bestScore = Number.NEGATIVE_INFINITY;
  let currentScore: number | null = null;
  for (const rival of rivals) {
    const base = bases.get(rival);
    const hurtShare = totalHurt > 0 ? (strategy.focusHurt.get(rival) ?? 0) / totalHurt : 0;
    const worth =
      AI_FOCUS_W.prox * nearness(home, base?.commandCenter) +
      AI_FOCUS_W.weak * weakness(t, snap, rival, base?.defences ?? 0) +
      AI_FOCUS_W.hurt * hurtShare;
    const score = worth * Math.max(AI_FOCUS_CROWD_FLOOR, 1 - AI_FOCUS_CROWD * aiFocusCrowd(t, rival));
    if (rival === strategy.focusSide) currentScore = score;
    if (score <= bestScore) continue;
    bestScore = score;
    best = rival;
  }
  if (currentScore === null || bestScore >= AI_FOCUS_STICKY * currentScore) strategy.focusSide = best;
  return strategy.focusSide;
}

/**
 * Updates how much each rival has hurt the side, and returns the sum. Each update halves the weight of older losses.
 */
function updateHurt({ strategy }: Turn, rivals: readonly SeatKey[]): number {
  let total = 0;
  for (const rival of rivals) {
    const lost = strategy.valueLostTo.get(rival) ?? 0;
    const fresh = lost - (strategy.focusLostPrev.get(rival) ?? 0);
    const hurt = (strategy.focusHurt.get(rival) ?? 0) * 0.5 + fresh * 0.5;
    strategy.focusHurt.set(rival, hurt);
    strategy.focusLostPrev.set(rival, lost);
    total += hurt;
  }
  return total;
}

function knownBases({ knowledge }: Turn): Map<SideKey, KnownBase> {
  const bases = new Map<SideKey, KnownBase>();
  for (const known of knowledge.knownEnemyBldgMap.values()) {
    const base = bases.get(known.side) ?? { commandCenter: null, defences: 0 };
    if (known.type === 'COMMAND_CENTER') base.commandCenter = known;
    if (AI_FOCUS_DEFENCES.has(known.type)) base.defences++;
    bases.set(known.side, base);
  }
  return bases;
}

/** How near a rival's base is: 1 is nearest, 0 is far away, 0.5 is unknown. */
function nearness(home: Point | undefined, rivalHome: Point | null | undefined): number {
  if (!home || !rivalHome) return 0.5;
  const distance = Math.hypot(rivalHome.x - home.x, rivalHome.y - home.y);
  return 1 - Math.min(1, distance / (AI_FOCUS_RANGE_TILES * TILE));
}

/** How weak a rival looks compared with the side's own army, 0 to 1. */
function weakness(t: Turn, { myUnits }: AnalystSnapshot, rival: SideKey, defences: number): number {
  const strength = aiIntelSideArmy(t, rival, myUnits).est + defences * AI_FOCUS_DEFENCE_UNITS;
  return Math.min(1, Math.max(0, 1 - strength / Math.max(1, myUnits)));
}

/** How many other opponents have `rival` as their focus now. Beaten ones don't count. */
function aiFocusCrowd(t: Turn, rival: SideKey): number {
  let count = 0;
  for (const [side, other] of opponents.aiStates) {
    if (other === t || side === rival || !isInMatch(side)) continue;
    if (liveDirective(other)?.focusSide === rival) count++;
  }
  return count;
}
