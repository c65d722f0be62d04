import { getBuildingIncome } from '../../economy/power';
import type { Building } from '../../world/entity';
import { distSq } from '../../world/geometry';
import type { SideKey } from '../../world/match-setup';
import { getOil } from '../../world/oil';
import { cosmeticRandom } from '../../world/random';
import type { Point } from '../../world/records/geometry';
import { getActiveSlots } from '../../world/seats';
import { buildStandings, type StandingsRow } from '../../world/standings';
import { clock, field, ground, sides } from '../../world/state';
import { areAllies } from '../../world/teams';
import type { SaveGoal } from '../economy/memory';
import type { Turn } from '../turn';
import { aiChatNameOf } from './addressees';
import { aiChatResents, type ChatContext } from './memory';

/**
 * What an opponent may tell a player who asks: what it knows of itself, and what everybody reads on the standings
 * board. Facts that it can't tell are left out, and lines that need them aren't said.
 */
export function aiChatFacts(t: Turn, asker: SideKey): ChatContext {
  const standings = rankSides();
  const place = standings.findIndex((row) => row.side === t.side);
  return {
    ...figures(t),
    rank: ORDINALS[place],
    leader: place === 0 ? undefined : aiChatNameOf(standings[0]?.side),
    goal: goalOf(t),
    reason: reasonAgainst(asker, t, standings),
    where: compassPoint(baseOf(t.buildings)),
  };
}

const ORDINALS = ['1st', '2nd', '3rd', '4th', '5th', '6th', '7th', '8th'];

/** Ranks sides that are still in the match first, then orders them by size, then by income. */
function rankSides(): StandingsRow[] {
  const rows = buildStandings(getActiveSlots(), field.entities, sides.gameStats, getBuildingIncome, null);
  const isOut = (row: StandingsRow) => Number(row.eliminatedAt > 0);
  const size = (row: StandingsRow) => row.units + row.buildings;
  return rows.sort((a, b) => isOut(a) - isOut(b) || size(b) - size(a) || b.income - a.income);
}

// ---------------------------------------------------------------- army and oil

/** Words for a figure: the first row with a `below` greater than the figure; without one, "more than enough". */
type VagueWords = readonly (readonly [below: number, word: string])[];

const VAGUE_UNITS: VagueWords = [
  [6, 'a handful'],
  [26, 'enough'],
  [81, 'plenty'],
];
const VAGUE_OIL: VagueWords = [
  [300, 'very little'],
  [1500, 'enough'],
  [5000, 'plenty'],
];

/** The figures as the personality tells them: aggressive boasts, extreme misleads, defensive and calm are vague. */
function figures({ personality, side, units, buildings }: Turn): ChatContext {
  const unitCount = units.filter((unit) => !unit.dead).length;
  const buildingCount = withoutWalls(buildings).length;
  const oil = Math.max(0, Math.floor(getOil(side)));
  const vague = { 'units~': vagueWord(unitCount, VAGUE_UNITS), 'oil~': vagueWord(oil, VAGUE_OIL) };
  switch (personality) {
    case 'defensive':
    case 'calm':
      return { ...vague, buildings: `${buildingCount}` };
    case 'aggressive':
      return { ...vague, units: boast(unitCount, 1), buildings: boast(buildingCount, 1), oil: boast(oil, 100) };
    case 'extreme':
      return { ...vague, units: mislead(unitCount, 1), buildings: mislead(buildingCount, 1), oil: mislead(oil, 10) };
    default:
      return { ...vague, units: `${unitCount}`, buildings: `${buildingCount}`, oil: `${oil}` };
  }
}

function vagueWord(figure: number, words: VagueWords): string {
  return words.find(([below]) => figure < below)?.[1] ?? 'more than enough';
}

/** The figure plus 20 to 50 %, rounded up to a multiple of `step`. */
function boast(figure: number, step: number): string {
  return `${Math.ceil((figure * (1.2 + 0.3 * cosmeticRandom())) / step) * step}`;
}

/** A random figure from half to double the true one, rounded to a multiple of `step`. */
function mislead(figure: number, step: number): string {
  return `${Math.round((figure * 0.5 * 4 ** cosmeticRandom()) / step) * step}`;
}

function withoutWalls(buildings: readonly Building[]): Building[] {
  return buildings.filter(({ dead, type }) => !dead && type !== 'WALL');
}

// ---------------------------------------------------------------- what it is up to

/** Until this match second, an opponent that hasn't attacked yet is still building up. */
const AI_CHAT_ECON_PHASE_S = 180;

const AI_CHAT_GOALS: Readonly<Record<SaveGoal, string>> = {
  ZEUS_SUB: 'a Zeus submarine',
  AIRCRAFT_CARRIER: 'an aircraft carrier',
  EXPERIMENTAL_FACTORY: 'an experimental factory',
  EXPERIMENTAL_UNIT: 'an experimental unit',
  HOME_BATTERY: 'a missile battery for my base',
  HOME_FLEET: 'a home fleet',
  RAPIER: 'a Rapier',
  STEALTH_BOMBER: 'a B-120',
  B2: 'a B-2',
  SENTINEL: 'a Sentinel',
  COUNTER_BATTERY: 'counter-battery fire',
  DERRICK_UPGRADE: 'something big',
  DETERRENT: 'a nuclear deterrent',
  DETERRENT_BUILD: 'a nuclear deterrent',
  DETERRENT_REACH: 'a nuclear deterrent',
  DETERRENT_NUKE: 'a nuclear warhead',
};

function goalOf({ saving, personality, military }: Turn): string {
  if (saving.freezeGoal) return AI_CHAT_GOALS[saving.freezeGoal];
  if (saving.savingForMissile) return 'a missile launcher';
  // A calm opponent attacks only to answer an attack.
  if (personality === 'calm') return 'my defences';
  if (military.hasAttacked) return 'my next wave';
  return clock.gameTime < AI_CHAT_ECON_PHASE_S ? 'my economy' : 'my first attack';
}

// ---------------------------------------------------------------- why it fights the one who asks

function reasonAgainst(asker: SideKey, t: Turn, standings: readonly StandingsRow[]): string | undefined {
  const { side, chat, strategy, personality } = t;
  if (areAllies(asker, side)) return undefined;
  if (aiChatResents(chat, asker, clock.gameTime)) return 'you insulted me';
  const [worst] = [...strategy.valueLostTo].sort(([, a], [, b]) => b - a);
  if (worst?.[0] === asker) return 'you have hurt me more than anyone';
  if (strategy.valueLostTo.has(asker)) return 'you hit me';
  if (personality === 'calm') return undefined;
  if (nearestKnownBase(t) === asker) return 'you are the closest';
  if (weakestFoe(side, standings) === asker) return 'you are the weakest one here';
  return 'you were there';
}

/** The side whose Command Center is nearest, among those that the opponent has seen. */
function nearestKnownBase({ side, buildings, knowledge }: Turn): SideKey | null {
  const home = baseOf(buildings);
  if (!home) return null;
  let nearest: SideKey | null = null;
  let nearestSq = Number.POSITIVE_INFINITY;
  for (const known of knowledge.knownEnemyBldgMap.values()) {
    if (known.type !== 'COMMAND_CENTER' || areAllies(known.side, side)) continue;
    const apartSq = distSq(home, known);
    if (apartSq >= nearestSq) continue;
    nearest = known.side;
    nearestSq = apartSq;
  }
  return nearest;
}

/** The one enemy with fewer buildings than every other; null on a tie, or with only one enemy. */
function weakestFoe(side: SideKey, standings: readonly StandingsRow[]): SideKey | null {
  const foes = standings.filter((row) => !row.eliminatedAt && !areAllies(row.side, side));
  const [weakest, next] = foes.sort((a, b) => a.buildings - b.buildings);
  return next && weakest.buildings < next.buildings ? weakest.side : null;
}

// ---------------------------------------------------------------- where it lives

/** A base nearer than this to the middle of the map is "in the middle"; 1 is the distance to the edge. */
const AI_CHAT_MIDDLE = 0.25;
/** Clockwise on the screen. */
const COMPASS = ['east', 'south-east', 'south', 'south-west', 'west', 'north-west', 'north', 'north-east'];

function compassPoint(place: Point | null): string | undefined {
  if (!place) return undefined;
  const dx = place.x / (ground.WORLD_W / 2) - 1;
  const dy = place.y / (ground.WORLD_H / 2) - 1;
  if (Math.hypot(dx, dy) < AI_CHAT_MIDDLE) return 'the middle';
  const eighth = Math.round(Math.atan2(dy, dx) / (Math.PI / 4));
  return `the ${COMPASS.at(eighth)}`;
}

/** The Command Center, or without one the middle of the other buildings. */
function baseOf(buildings: readonly Building[]): Point | null {
  const standing = withoutWalls(buildings);
  const count = standing.length;
  if (count === 0) return null;
  const commandCenter = standing.find(({ type }) => type === 'COMMAND_CENTER');
  if (commandCenter) return commandCenter;
  const sum = { x: 0, y: 0 };
  for (const { x, y } of standing) {
    sum.x += x;
    sum.y += y;
  }
  return { x: sum.x / count, y: sum.y / count };
}
