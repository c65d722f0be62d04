import { powerOf } from '../../match/economy/power';
import type { Directive } from '../../match/opponents/strategy/memory';
import type { Turn } from '../../match/opponents/turn';
import { type BuildingType, SILO_WARHEAD_LEVEL } from '../../match/world/buildings';
import type { Building, Unit } from '../../match/world/entity';
import type { SeatKey } from '../../match/world/match-setup';
import { frame } from '../../match/world/state';
import { FOOT_SOLDIERS } from '../../match/world/type-sets';
import { UDEF } from '../../match/world/units';

/** What a side has at the moment. */
export interface Figures {
  units: number;
  infantry: number;
  vehicles: number;
  air: number;
  sea: number;
  idle: number;
  attacking: number;
  retreating: number;
  buildings: number;
  underConstruction: number;
  /** Finished buildings. */
  byType: { [type in BuildingType]?: number };
  /** Launchers that could strike now. */
  nukesReady: number;
  shadowsReady: number;
  power: { supply: number; draw: number };
}

export function countSide(side: SeatKey): Figures {
  const figures: Figures = {
    units: 0,
    infantry: 0,
    vehicles: 0,
    air: 0,
    sea: 0,
    idle: 0,
    attacking: 0,
    retreating: 0,
    buildings: 0,
    underConstruction: 0,
    byType: {},
    nukesReady: 0,
    shadowsReady: 0,
    power: { ...powerOf(side) },
  };
  for (const unit of frame.frameSideUnits[side]) countUnit(figures, unit);
  for (const building of frame.frameSideBuildings[side]) countBuilding(figures, building);
  return figures;
}

function countUnit(figures: Figures, unit: Unit): void {
  figures.units++;
  figures[kindOf(unit)]++;
  if (unit.state === 'idle' || unit.state === 'attacking') figures[unit.state]++;
  if (unit.notes?.aiRetreating) figures.retreating++;
}

function kindOf({ type }: Unit): 'air' | 'sea' | 'infantry' | 'vehicles' {
  const { moveType } = UDEF[type];
  if (moveType === 'air' || moveType === 'sea') return moveType;
  return FOOT_SOLDIERS.has(type) ? 'infantry' : 'vehicles';
}

function countBuilding(figures: Figures, building: Building): void {
  figures.buildings++;
  const { type, constructing, powered, attackTimer, upgradeLevel, ammo = 0 } = building;
  if (constructing) {
    figures.underConstruction++;
    return;
  }
  figures.byType[type] = (figures.byType[type] ?? 0) + 1;
  if (!powered || attackTimer > 0) return;
  if (type === 'MISSILE_LAUNCHER' && upgradeLevel >= SILO_WARHEAD_LEVEL) figures.nukesReady++;
  if (type === 'SHADOW_LAUNCHER' && ammo > 0) figures.shadowsReady++;
}

// ---------------------------------------------------------------- what it seems to be thinking

type Thought = string | ((figures: Figures) => string);

/** This many ready Shadow Launchers count as a swarm. */
const SWARM = 4;

const BY_STRATEGY: { readonly [strategy in Directive['strategy']]?: Thought } = {
  all_out_assault: 'Preparing all-out assault!',
  missile_blitz: ({ nukesReady }) =>
    nukesReady > 0 ? 'Nuclear strike imminent!' : 'Building toward nuclear capability',
  shadow_swarm: ({ shadowsReady }) =>
    shadowsReady >= SWARM ? 'Shadow drone swarm ready — launching!' : 'Massing shadow drone launchers',
  economy_boom: 'Investing in economy — expanding oil fields',
  defensive_turtle: 'Turtling — fortifying base perimeter',
  early_aggression: 'Rushing with early units!',
  naval_dominance: 'Dominating the seas — building fleet',
  amphibious_assault: 'Preparing amphibious invasion — loading transports!',
  economic_raid: 'Raiding enemy economy — hit and run!',
  island_siege: 'Sieging enemy island — bombardment before invasion',
  counter_air: 'Countering enemy air power — building AA defenses',
};

/** What an opponent without a plan thinks: the first thought whose condition holds. */
const WITHOUT_PLAN: readonly [holds: (figures: Figures, threat: number) => boolean, thought: string][] = [
  [(_, threat) => threat >= 2, 'Under attack! Defending base'],
  [({ idle }) => idle > 10, 'Army idle — waiting for attack timer'],
  [({ power }) => power.supply - power.draw < 5, 'Power shortage — building power plants'],
  [({ byType }) => (byType.OIL_DERRICK ?? 0) < 4, 'Low economy — need more derricks'],
  [() => true, 'Standard operations'],
];

/** What the opponent seems to be thinking, in one line. High rage is shown before anything else. */
export function thoughtOf({ military }: Turn, plan: Directive | null, figures: Figures): string {
  const rage = Math.floor(military.rageMeter ?? 0);
  if (rage >= 100) return 'RAGE FULL — UNLEASHING EVERYTHING!';
  if (rage > 60) return `RAGE BUILDING (${rage}/100) — preparing massive retaliation!`;
  if (!plan) return WITHOUT_PLAN.find(([holds]) => holds(figures, military.threatLevel))![1];
  if (plan.attackHold) return 'Holding attacks — accumulating forces';
  const thought = BY_STRATEGY[plan.strategy] ?? `Executing ${plan.strategy}`;
  return typeof thought === 'string' ? thought : thought(figures);
}
