import { BDEF, type BuildingType } from '../../../../world/buildings';
import { type Building, getLivingBuilding } from '../../../../world/entity';
import { hooks } from '../../../../world/hooks';
import { TILE } from '../../../../world/match-setup';
import { random } from '../../../../world/random';
import type { Tile } from '../../../../world/records/geometry';
import { match } from '../../../../world/state';
import { AI_CALM_OPENING_S, AI_CALM_TL_MAX_TILES, aiCalmTacticalTarget } from '../../../calm/home-fire';
import { canAfford, getAllBuildings, spend } from '../../../own';
import { FIRST_ROUNDS } from '../../../strikes/tactical-pass';
import type { Turn } from '../../../turn';
import { rear } from '../../build-check/base-points';
import { aiQueuePlacement } from '../../placement-queue';
import { aiSaveDone } from '../../saving';
import { findBuildSpot } from '../../site-search';
import { buildTurret } from '../../turrets';

/** Launchers are ordered only with more free power than this. */
const SPARE_POWER = 2;

/** Whether the side has the oil and the power for one more launcher of a type. */
function canPowerLauncher(t: Turn, type: BuildingType): boolean {
  return canAfford(t, BDEF[type].cost) && t.check.aiPowerFree > SPARE_POWER;
}

// ---------------------------------------------------------------- Shadow Launchers

/** The chance that a side chooses drone raids, by the phase in which it decides; `shadowScale` multiplies it. */
const RAID_CHANCE = { 2: 0.3, 3: 0.5 } as const;
/** Shadow Launchers wanted in phase 2 and 3, by a side without drone raids and by one with them. */
const DRONE_BASES = { land: [3, 6], islands: [6, 10] } as const;
const RAID_BASES = { land: [8, 15], islands: [12, 18] } as const;
/** Orders tried in one build check, in phase 2 and 3. */
const TRIES = [1, 2] as const;
const RAID_TRIES = [2, 4] as const;
const SWARM_TRIES = [3, 5] as const;

/** Orders Shadow Launchers. A side decides only once whether it raids with drones, which takes more launchers. */
export function buyShadowLaunchers(t: Turn): void {
  const { phase, directive, pDef, check, military } = t;
  if (phase === 1 || pDef.noShadowDrones || check.specBudget <= 0) return;
  const taste = pDef.shadowScale ?? 1;
  military.shadowRaidMode ??= random() < RAID_CHANCE[phase] * taste;
  const isSwarm = directive?.strategy === 'shadow_swarm';
  const late = phase - 2;
  const bases = (military.shadowRaidMode ? RAID_BASES : DRONE_BASES)[match.islandMaps ? 'islands' : 'land'];
  const planned = directive?.buildOverrides.SHADOW_LAUNCHER ?? 0;
  const target = Math.max(Math.floor(bases[late] * taste), isSwarm ? planned : Math.floor(planned * taste));
  const tries = (isSwarm ? SWARM_TRIES : military.shadowRaidMode ? RAID_TRIES : TRIES)[late];
  // Each success raises both `i` and `numShadowLauncher`, so the last launchers of a plan are ordered in later checks.
  for (let i = 0; i < tries && check.numShadowLauncher + i < target; i++) {
    const canPay = isSwarm ? canAfford(t, BDEF.SHADOW_LAUNCHER.cost) : canPowerLauncher(t, 'SHADOW_LAUNCHER');
    if (canPay && buildTurret(t, 'SHADOW_LAUNCHER')) check.numShadowLauncher++;
  }
}

// ---------------------------------------------------------------- Tactical Launchers

/** Tactical Launchers wanted in each phase. */
const WANTED = { 1: 0, 2: 2, 3: 4 } as const;
const { cost, w, h: height } = BDEF.TACTICAL_LAUNCHER;

/**
 * Orders a Tactical Launcher. A calm side builds it behind the base, even without a special budget; any other side
 * builds it at the front.
 */
export function buyTacticalLauncher(t: Turn): void {
  const { now, phase, pDef, calm, check } = t;
  if (pDef.noMissiles || !isPurseOpen(t)) return;
  let target: number = WANTED[phase];
  if (pDef.calm) target = now < AI_CALM_OPENING_S ? 0 : aiCalmTacticalTarget(phase, calm.calmIncome);
  if (check.numTactical >= target || !canPowerLauncher(t, 'TACTICAL_LAUNCHER')) return;
  if (!pDef.calm && hasEmptyLauncher(t)) return;
  if (pDef.calm ? buildBehindBase(t) : buildTurret(t, 'TACTICAL_LAUNCHER')) check.numTactical++;
}

/** Whether a launcher still lacks missiles; then no other one is ordered. An unfinished launcher lacks them, too. */
function hasEmptyLauncher(t: Turn): boolean {
  return (
    t.economy.placeQueue.some(({ type }) => type === 'TACTICAL_LAUNCHER') ||
    getAllBuildings(t, 'TACTICAL_LAUNCHER').some(isShortOfRounds)
  );
}

function isShortOfRounds({ dead, ammo, ammoQueue }: Building): boolean {
  return !dead && (ammo ?? 0) + ammoQueue < FIRST_ROUNDS;
}

function isPurseOpen({ pDef, check, saving }: Turn): boolean {
  return check.specBudget > 0 || (!!pDef.calm && (!saving.savingForTech || saving.freezeGoal === 'HOME_BATTERY'));
}

function buildBehindBase(t: Turn): boolean {
  const { side, now, walls, economy, saving } = t;
  const home = getLivingBuilding(t.cmdCenter);
  const spot = findBuildSpot(t, w, height, ...rear(t, 6, 8));
  if (!home || !spot || !isNearHome(home, spot)) {
    // On an island or within walls the next search would fail, too, so for a while the side saves for no launcher.
    if (match.islandMaps || walls.wallRing) economy.noRoomAt.set('homeBattery', now);
    return false;
  }
  spend(t, cost);
  const { tx, ty } = spot;
  const r = Math.round(Math.hypot(tx - home.tx, ty - home.ty));
  aiQueuePlacement(t, 'TACTICAL_LAUNCHER', tx, ty, () => {
    hooks.aiLog?.(side, `BUILD TACTICAL_LAUNCHER at (${tx},${ty}) cost=${cost} [rear r=${r}]`);
  });
  if (saving.freezeGoal === 'HOME_BATTERY') {
    aiSaveDone(t, 'HOME_BATTERY');
    saving.savingForTech = false;
    saving.freezeGoal = null;
  }
  economy.noRoomAt.delete('homeBattery');
  return true;
}

function isNearHome(home: Building, { tx, ty }: Tile): boolean {
  return Math.hypot((tx + 0.5) * TILE - home.x, (ty + 0.5) * TILE - home.y) <= AI_CALM_TL_MAX_TILES * TILE;
}
