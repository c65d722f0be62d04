import type { Building, Entity } from '../../world/entity';
import type { AITick, Phase } from '../../world/records/opponents';
import { frame } from '../../world/state';
import { aiCalmTargetOk } from '../calm/grievances';
import { aiCanTarget } from '../knowledge/sight';
import { fireConventional } from './conventional';
import { aiBuildingsInEntityOrder } from './doctrine';
import { isMissilePrey, type SiloPass, stockedShields } from './silo-targets';
import { fireWarhead } from './warheads';

/** Seconds between two looks for targets, in each phase. */
const LOOK_S: Readonly<Record<Phase, number>> = { 1: 8, 2: 5, 3: 3 };
/** The levels from which a silo reaches far, carries a warhead, and one that parts. */
const REACH_LEVEL = 2;
const WARHEAD_LEVEL = 3;
const SPLITTER_LEVEL = 4;

/** Fires silo missiles, warheads and Splitters. Runs every tick and minds its own clocks. */
export function strikeWithSilos(t: AITick): void {
  const { st, pDef, dt } = t;
  if (pDef.noMissiles) return;
  st.nukeCooldown = Math.max(0, st.nukeCooldown - dt);
  st.aiMissileTimer += dt;
  if (st.aiMissileTimer <= LOOK_S[t.phase]) return;
  st.aiMissileTimer = 0;
  const ready = t.h.getAllBuildings('MISSILE_LAUNCHER').filter(isSiloReady);
  if (ready.length === 0) return;
  const pass = lookForTargets(t, ready);
  fireWarhead(pass);
  fireConventional(pass);
}

/** Whether a silo could fire now. */
export function isSiloReady(silo: Building): boolean {
  return !silo.dead && !silo.constructing && !silo.upgrading && silo.powered && silo.attackTimer <= 0;
}

function lookForTargets(t: AITick, ready: readonly Building[]): SiloPass {
  const buildings: Building[] = [];
  for (const building of aiBuildingsInEntityOrder()) {
    if (!building.constructing && isTarget(t, building)) buildings.push(building);
  }
  const ofLevel = (from: number, to: number) =>
    ready.filter(({ upgradeLevel }) => upgradeLevel >= from && upgradeLevel <= to);
  return {
    t,
    nuclear: ofLevel(WARHEAD_LEVEL, WARHEAD_LEVEL),
    splitters: ofLevel(SPLITTER_LEVEL, Number.POSITIVE_INFINITY),
    conventional: [...ofLevel(REACH_LEVEL, REACH_LEVEL), ...ofLevel(0, REACH_LEVEL - 1)],
    buildings,
    units: frame.frameAlive.filter((unit) => isTarget(t, unit) && isMissilePrey(unit)),
    shields: stockedShields(buildings),
  };
}

/** A calm side aims only at those who have earned it. */
function isTarget({ st, side, now, pDef }: AITick, entity: Entity): boolean {
  if (!aiCanTarget(st, side, entity)) return false;
  if (!pDef.calm) return true;
  return aiCalmTargetOk(st, now, entity.side, 'missile') || aiCalmTargetOk(st, now, entity.side, 'nuke');
}
