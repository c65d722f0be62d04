import { carrierHomeFor, carrierWingScan } from '../../air/bases';
import { issueCarpetRun } from '../../air/carpet-bombing';
import { carrierQueueLaunch } from '../../air/launch-queue';
import { airRtb } from '../../air/missions';
import { carrierRecall } from '../../air/recovery';
import { canAttack, type Shooter } from '../../combat/attack-rules';
import { issueAttack } from '../../orders/attacks';
import { issueMove } from '../../orders/moves';
import { BDEF } from '../../world/buildings';
import { type Building, type Entity, getById, getLivingUnit, type Unit } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { type SideKey, TILE } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import type { AITick } from '../../world/records/opponents';
import { peaceStrikeRefusal } from '../../world/rules';
import { field, frame, match } from '../../world/state';
import { areAllies } from '../../world/teams';
import { UDEF } from '../../world/units';
import { aiCanTarget, aiMissileThreatRecent } from '../knowledge/sight';
import { distanceToNearest } from '../places';
import { aiB120Pass, aiIsB120 } from '../strategy/carpet-bombers';
import { aiB120Doctrine, aiShootsAir, type StrikeDoctrine } from '../strategy/carpet-bombers/doctrine';
import { aiCarrierCoastal, aiCarrierPass, type CarrierLongArm } from '../strategy/carrier-pass';
import { aiIsCarrierUnit } from '../strategy/carrier-purchase';
import { aiB2Pass, aiIsB2 } from '../strategy/heavy-bombers';
import { aiEnemyBuildings, logCarrier } from '../tick';
import { aiTargetHpFrac, aiTargetScore } from './target-choice';
import { aiAirReady, aiIsFleetEscort } from './unit-roles';
import { AI_CALM_RAID_AT } from './wave-schedule/calm-answer';

/*
 * Carriers and great bombers are ordered here and nowhere else. Each pass gathers what the side knows and hands it to
 * the doctrine, which decides.
 */

/** Moves the carriers and sends out their wings. Runs every 2 s. */
export function commandCarriers(t: AITick): void {
  const { st, side, now, bx, by, units } = t;
  const carriers = units.filter((unit) => !unit.dead && aiIsCarrierUnit(unit));
  if (carriers.length === 0) return;
  const ships = units.filter(({ dead, moveType }) => !dead && moveType === 'sea');
  const guns = aiEnemyBuildings(t).filter(({ type }) => type === 'AA_TURRET' || type === 'SAM_TOWER');
  aiCarrierPass({
    st,
    now,
    tile: TILE,
    islandMaps: match.islandMaps,
    baseX: bx,
    baseY: by,
    carriers,
    fleet: ships.filter((ship) => !aiIsCarrierUnit(ship) && !aiIsFleetEscort(ship)),
    docks: t.h.getAllBuildings('NAVAL_DOCK'),
    aiShips: ships,
    enemies: [...aiEnemyBuildings(t), ...frame.frameAlive.filter((unit) => aiCanTarget(st, side, unit))],
    canHit: (enemy) => canAttack(fighterOf(side), enemy),
    isCoastal: (building) => aiCarrierCoastal(building, TILE),
    far: longArmOf(t),
    aaDist: (building) => distanceToNearest(building, guns),
    wing: carrierWingScan,
    issueMove,
    issueAttack,
    recall: carrierRecall,
    log: (message) => logCarrier(side, message),
  });
}

/** A fighter of the side that stands nowhere, to ask what one could attack. */
function fighterOf(side: SideKey): Shooter {
  return { type: 'FIGHTER', side, isBuilding: false };
}

/** Seconds for which a wing still flies at what the last wave left for. */
const AI_CARRIER_WAVE_FRESH = 90;

/** What the wings may strike far off. A turtle keeps them at home until it rages. */
function longArmOf({ st, side, now, pDef, directive }: AITick): CarrierLongArm | null {
  if (pDef.turtle && st.rageCooldownUntil <= now) return null;
  const wave = now - st.waveStrikeAt < AI_CARRIER_WAVE_FRESH ? getById(st.waveStrikeId) : null;
  return {
    focusSide: directive?.focusSide ?? null,
    wave: aiCanTarget(st, side, wave) ? wave : null,
    score: scoreOf,
  };
}

// ---------------------------------------------------------------- great bombers

/** Sends the carpet bombers. Runs every 3 s. */
export function commandCarpetBombers(t: AITick): void {
  const bombers = t.units.filter((unit) => !unit.dead && aiIsB120(unit));
  if (bombers.length === 0) return;
  const { side } = t;
  const known = knownBuildings(t);
  const strike = aiB120Pass({
    ...whatBothNeed(t),
    ...doctrineOf(t),
    bombers,
    buildings: known.filter((building) => mayStrike(t, building)),
    aa: [...known, ...groundEnemies(t)].filter(isAntiAir),
    score: scoreOf,
    ready: aiAirReady,
    issueRun: (bomber, cx, cy, ang) => peaceStrikeRefusal(side, cx, cy) ?? issueCarpetRun(bomber, cx, cy, ang),
  });
  if (strike) aiRapierEscort(t, strike);
}

/** Sends the heavy bombers. Runs every 3 s. */
export function commandHeavyBombers(t: AITick): void {
  const bombers = t.units.filter((unit) => !unit.dead && aiIsB2(unit));
  if (bombers.length === 0) return;
  const { side } = t;
  const enemies = [...knownBuildings(t), ...groundEnemies(t).filter(isWorthABomb)];
  aiB2Pass({
    ...whatBothNeed(t),
    sides: doctrineOf(t).sides,
    bombers,
    targets: enemies.filter((enemy) => mayStrike(t, enemy)),
    aa: enemies.filter(isAntiAir),
    friends: field.entities.filter((entity) => isFriendBelow(t, entity)),
    score: worthOf,
    ready: (bomber) => aiAirReady(bomber) && (bomber.ammo ?? 0) > 0,
    strike: (bomber, x, y) =>
      !peaceStrikeRefusal(side, x, y) && carrierQueueLaunch(bomber, { kind: 'attackground', x, y }),
  });
}

function whatBothNeed({ st, now, side, bx, by }: AITick) {
  return {
    st,
    now,
    tile: TILE,
    home: (bomber: Unit): Point => carrierHomeFor(bomber) ?? { x: bx, y: by },
    recall: (bomber: Unit) => void airRtb(bomber),
    log: (message: string) => hooks.aiLog?.(side, message),
  };
}

function doctrineOf({ st, pDef, now }: AITick): StrikeDoctrine {
  return aiB120Doctrine(st, pDef, now, AI_CALM_RAID_AT, aiMissileThreatRecent(st, now));
}

// ---------------------------------------------------------------- what the side knows

function knownBuildings(t: AITick): Building[] {
  return aiEnemyBuildings(t).filter(({ dead, constructing }) => !dead && !constructing);
}

/** The enemy units in sight that can't fly. */
function groundEnemies({ st, side }: AITick): Unit[] {
  return frame.frameAlive.filter((unit) => UDEF[unit.type].moveType !== 'air' && aiCanTarget(st, side, unit));
}

function isWorthABomb({ type }: Unit): boolean {
  return !UDEF[type].critter && !UDEF[type].civilian;
}

function isAntiAir(enemy: Entity): boolean {
  return aiShootsAir(enemy.isBuilding ? BDEF[enemy.type] : UDEF[enemy.type]);
}

function mayStrike({ side }: AITick, { x, y }: Entity): boolean {
  return !peaceStrikeRefusal(side, x, y);
}

/** Whoever a bomb of this side must not hit. */
function isFriendBelow({ side }: AITick, entity: Entity): boolean {
  if (entity.dead || entity.side === 'neutral' || !areAllies(side, entity.side)) return false;
  return entity.isBuilding || UDEF[entity.type].moveType !== 'air';
}

// ---------------------------------------------------------------- what it is worth

/** As if its owner had many buildings: only a Command Center near its end counts as a finishing blow. */
const MANY_BUILDINGS = 99;
/** Oil that counts for one point: a tank is worth a derrick. */
const OIL_PER_POINT = 40;
const USUAL_COST = 100;

function scoreOf(building: Building): number {
  return aiTargetScore(building.type, aiTargetHpFrac(building), MANY_BUILDINGS);
}

function worthOf(target: Entity): number {
  return target.isBuilding ? scoreOf(target) : (UDEF[target.type].cost || USUAL_COST) / OIL_PER_POINT;
}

// ---------------------------------------------------------------- escort

const MOST_ESCORTS = 2;

/** Sends interceptors of the air patrol along with a strike. */
function aiRapierEscort({ st, side }: AITick, { cx, cy }: { cx: number; cy: number }): void {
  let sent = 0;
  for (const id of st.airPatrolIds) {
    const unit = getLivingUnit(id);
    if (!unit || !isFreeRapier(unit)) continue;
    issueMove(unit, cx, cy, true);
    if (++sent === MOST_ESCORTS) break;
  }
  if (sent > 0) hooks.aiLog?.(side, `RAPIER ESCORT ${sent} with the B-120 strike`);
}

function isFreeRapier(unit: Unit): boolean {
  if (unit.type !== 'RAPIER' || unit.state === 'docked' || unit.targetId !== null || unit.returningToBase) return false;
  return (unit.ammo ?? 0) > 0 && aiAirReady(unit);
}
