import { isRunning } from '../../world/building-states';
import { SILO_REACH_LEVEL, SILO_SPLITTER_LEVEL, SILO_WARHEAD_LEVEL } from '../../world/buildings';
import type { Building, Entity } from '../../world/entity';
import { frame } from '../../world/state';
import { aiCalmTargetOk } from '../calm/grievances';
import { isInRuins } from '../defeat';
import { aiKnows } from '../knowledge/sight';
import { getAllBuildings } from '../own';
import type { Phase, Turn } from '../turn';
import { fireConventional } from './conventional';
import { aiBuildingsInEntityOrder } from './doctrine';
import { isMissilePrey, type SiloPass, stockedShields } from './silo-targets';
import { fireWarhead } from './warheads';

/** Seconds between two searches for targets, in each phase. */
const LOOK_S: Readonly<Record<Phase, number>> = { 1: 8, 2: 5, 3: 3 };

/** Fires silo missiles, warheads and Splitters. Runs every turn, but looks for targets only every few seconds. */
export function strikeWithSilos(t: Turn): void {
  const { pDef, dt, strikes } = t;
  if (pDef.noMissiles) return;
  strikes.nukeCooldown = Math.max(0, strikes.nukeCooldown - dt);
  strikes.aiMissileTimer += dt;
  if (strikes.aiMissileTimer <= LOOK_S[t.phase]) return;
  strikes.aiMissileTimer = 0;
  const ready = getAllBuildings(t, 'MISSILE_LAUNCHER').filter(isSiloReady);
  if (ready.length === 0) return;
  const pass = lookForTargets(t, ready);
  fireWarhead(pass);
  fireConventional(pass);
}

/** Whether a silo could fire now. */
export function isSiloReady(silo: Building): boolean {
  return isRunning(silo) && silo.attackTimer <= 0;
}

function lookForTargets(t: Turn, ready: readonly Building[]): SiloPass {
  // Includes buildings of beaten rivals: their shields still work, and may cover the bases of their allies.
  const known: Building[] = [];
  for (const building of aiBuildingsInEntityOrder()) {
    if (!building.constructing && isFoe(t, building)) known.push(building);
  }
  const ofLevel = (from: number, to: number) =>
    ready.filter(({ upgradeLevel }) => upgradeLevel >= from && upgradeLevel <= to);
  return {
    t,
    nuclear: ofLevel(SILO_WARHEAD_LEVEL, SILO_WARHEAD_LEVEL),
    splitters: ofLevel(SILO_SPLITTER_LEVEL, Number.POSITIVE_INFINITY),
    conventional: [...ofLevel(SILO_REACH_LEVEL, SILO_REACH_LEVEL), ...ofLevel(0, SILO_REACH_LEVEL - 1)],
    buildings: known.filter(({ side }) => !isInRuins(side)),
    units: frame.frameAlive.filter((unit) => isFoe(t, unit) && isMissilePrey(unit) && !isInRuins(unit.side)),
    shields: stockedShields(known),
  };
}

/** A calm side aims only at sides that have given it a reason. */
function isFoe(t: Turn, entity: Entity): boolean {
  if (!aiKnows(t, entity)) return false;
  if (!t.pDef.calm) return true;
  return aiCalmTargetOk(t, entity.side, 'missile') || aiCalmTargetOk(t, entity.side, 'nuke');
}
