import { BDEF, type BuildingType } from '../../../../world/buildings';
import { type Building, getLivingBuilding } from '../../../../world/entity';
import { hooks } from '../../../../world/hooks';
import { TILE } from '../../../../world/match-setup';
import { random } from '../../../../world/random';
import type { Tile } from '../../../../world/records/geometry';
import { match } from '../../../../world/state';
import { AI_CALM_OPENING_S, AI_CALM_TL_MAX_TILES, aiCalmTacticalTarget } from '../../../calm/home-fire';
import type { BuildCheck } from '../../build-check';
import { rear } from '../../build-check/base-points';
import { aiQueuePlacement } from '../../placement-queue';
import { aiSaveDone } from '../../saving';

/** The free power that launchers leave alone. */
const SPARE_POWER = 2;

/** Whether the side has the oil and the power for one more launcher of a type. */
function canPowerLauncher(check: BuildCheck, type: BuildingType): boolean {
  return check.t.h.canAfford(BDEF[type].cost) && check.aiPowerFree > SPARE_POWER;
}

// ---------------------------------------------------------------- Shadow Launchers

/** The chance that a side commits to raids with drones, by the phase in which it decides, before its taste. */
const RAID_CHANCE = { 2: 0.3, 3: 0.5 } as const;
/** Shadow Launchers wanted in phase 2 and 3, on land and among islands. */
const DRONE_BASES = { land: [3, 6], islands: [6, 10] } as const;
const RAID_BASES = { land: [8, 15], islands: [12, 18] } as const;
/** Orders tried in one build check, in phase 2 and 3. */
const TRIES = [1, 2] as const;
const RAID_TRIES = [2, 4] as const;
const SWARM_TRIES = [3, 5] as const;

/** Orders bases for Shadow Drones; how many is settled once, when the side decides how it raids. */
export function buyShadowLaunchers(check: BuildCheck): void {
  const { st, phase, directive, h, pDef } = check.t;
  if (phase === 1 || pDef.noShadowDrones || check.specBudget <= 0) return;
  const taste = pDef.shadowScale ?? 1;
  st.shadowRaidMode ??= random() < RAID_CHANCE[phase] * taste;
  const isSwarm = directive?.strategy === 'shadow_swarm';
  const late = phase - 2;
  const bases = (st.shadowRaidMode ? RAID_BASES : DRONE_BASES)[match.islandMaps ? 'islands' : 'land'];
  const planned = directive?.buildOverrides.SHADOW_LAUNCHER ?? 0;
  const target = Math.max(Math.floor(bases[late] * taste), isSwarm ? planned : Math.floor(planned * taste));
  const tries = (isSwarm ? SWARM_TRIES : st.shadowRaidMode ? RAID_TRIES : TRIES)[late];
  // Each success also uses up a try, so the last ones of a large plan come with the next checks.
  for (let i = 0; i < tries && check.numShadowLauncher + i < target; i++) {
    const canPay = isSwarm ? h.canAfford(BDEF.SHADOW_LAUNCHER.cost) : canPowerLauncher(check, 'SHADOW_LAUNCHER');
    if (canPay && h.buildTurret('SHADOW_LAUNCHER')) check.numShadowLauncher++;
  }
}

// ---------------------------------------------------------------- Tactical Launchers

/** Tactical Launchers wanted in each phase. */
const WANTED = { 1: 0, 2: 2, 3: 4 } as const;
const { cost, w, h: height } = BDEF.TACTICAL_LAUNCHER;

/** Orders a Tactical Launcher: a calm side behind its base, out of a purse of its own, everybody else at the front. */
export function buyTacticalLauncher(check: BuildCheck): void {
  const { st, now, phase, pDef, h } = check.t;
  if (pDef.noMissiles || !isPurseOpen(check)) return;
  let target: number = WANTED[phase];
  if (pDef.calm) target = now < AI_CALM_OPENING_S ? 0 : aiCalmTacticalTarget(phase, st.calmIncome);
  if (check.numTactical >= target || !canPowerLauncher(check, 'TACTICAL_LAUNCHER')) return;
  if (pDef.calm ? buildBehindBase(check) : h.buildTurret('TACTICAL_LAUNCHER')) check.numTactical++;
}

function isPurseOpen({ t, specBudget }: BuildCheck): boolean {
  const { st, pDef } = t;
  return specBudget > 0 || (!!pDef.calm && (!st.savingForTech || st.freezeGoal === 'HOME_BATTERY'));
}

function buildBehindBase(check: BuildCheck): boolean {
  const { st, side, now, h } = check.t;
  const home = getLivingBuilding(st.cmdCenter);
  const spot = h.findBuildSpot(w, height, ...rear(check, 6, 8));
  if (!home || !spot || !isNearHome(home, spot)) {
    // On an island or within walls the next search would fail as well, so nothing is saved for it meanwhile.
    if (match.islandMaps || st.wallRing) st.noRoomAt.set('homeBattery', now);
    return false;
  }
  h.spend(cost);
  const { tx, ty } = spot;
  const r = Math.round(Math.hypot(tx - home.tx, ty - home.ty));
  aiQueuePlacement(st, side, 'TACTICAL_LAUNCHER', tx, ty, () => {
    hooks.aiLog?.(side, `BUILD TACTICAL_LAUNCHER at (${tx},${ty}) cost=${cost} [rear r=${r}]`);
  });
  if (st.freezeGoal === 'HOME_BATTERY') {
    aiSaveDone(st, 'HOME_BATTERY');
    st.savingForTech = false;
    st.freezeGoal = null;
  }
  st.noRoomAt.delete('homeBattery');
  return true;
}

function isNearHome(home: Building, { tx, ty }: Tile): boolean {
  return Math.hypot((tx + 0.5) * TILE - home.x, (ty + 0.5) * TILE - home.y) <= AI_CALM_TL_MAX_TILES * TILE;
}
