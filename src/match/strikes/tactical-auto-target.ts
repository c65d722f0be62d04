import { strikeNextTarget } from '../combat/strike-salvos';
import { ZEUS_WAIT_MAX_S } from '../movement/salvo-ripples';
import { tlAutoSees } from '../vision/automatic-sight';
import { UPGRADE_DATA } from '../world/buildings';
import type { Building, Entity } from '../world/entity';
import { peaceBlockedAt } from '../world/peace';
import type { StrikePick } from '../world/records/strikes';
import { clock, field, match } from '../world/state';
import { launchFrom, tacticalRangePx } from './tactical-launcher';
import { tlQueueLen } from './tactical-queue';

/* The upgrade that lets a Tactical Launcher find its own targets: one round, a look at what became of it, the next. */

/** Seconds between two searches that find nobody: each looks through the whole reach. */
const TL_AUTO_SCAN_S = 1;

/** Lets a launcher with Auto Target find its own targets. It only spends what was bought. */
export function updateTacticalAutoTarget(launcher: Building): void {
  if (launcher.dead || !tacticalAutoOn(launcher)) {
    forget(launcher);
    return;
  }
  // The player's own strikes go first.
  if (launcher.constructing || launcher.upgrading || !launcher.powered || tlQueueLen(launcher) > 0) return;
  if (isRoundInFlight(launcher) || !launcher.ammo || launcher.attackTimer > 0) return;
  if (clock.gameTime < launcher.tlAutoScanAt) return;
  const next = findTarget(launcher);
  if (!next || peaceBlockedAt(launcher.side, next.x, next.y)) {
    launcher.tlAutoTargetId = null;
    launcher.tlAutoScanAt = clock.gameTime + TL_AUTO_SCAN_S;
    return;
  }
  launcher.tlAutoMissile = launchFrom(launcher, next.x, next.y, next.id);
  launcher.tlAutoSince = clock.gameTime;
  launcher.tlAutoTargetId = next.id;
  launcher.tlAutoX = next.x;
  launcher.tlAutoY = next.y;
  if (launcher.side === match.localSide) clock.uiDirty = true;
}

function forget(launcher: Building): void {
  launcher.tlAutoMissile = null;
  launcher.tlAutoTargetId = null;
}

/** Waits for the last round to land. One that was shot down or lost its way doesn't hold up the next. */
function isRoundInFlight(launcher: Building): boolean {
  if (!launcher.tlAutoMissile) return false;
  const isOut = clock.gameTime - launcher.tlAutoSince > ZEUS_WAIT_MAX_S;
  if (!isOut && field.missiles.includes(launcher.tlAutoMissile)) return true;
  launcher.tlAutoMissile = null;
  launcher.tlAutoScanAt = Number.NEGATIVE_INFINITY;
  return false;
}

/** The last contact while it stands, then whoever is nearest to it, and without one to the launcher; walls at the last. */
function findTarget(launcher: Building): StrikePick | null {
  const { side, x, y, tlAutoTargetId: contactId } = launcher;
  const reach = tacticalRangePx(launcher);
  const sees = (t: Entity) => tlAutoSees(side, t);
  const seesNoWall = (t: Entity) => t.type !== 'WALL' && sees(t);
  const from = contactId === null ? launcher : { x: launcher.tlAutoX, y: launcher.tlAutoY };
  return (
    strikeNextTarget(launcher, reach, reach, contactId, from.x, from.y, seesNoWall) ??
    strikeNextTarget(launcher, reach, reach, null, x, y, sees)
  );
}

// ---------------------------------------------------------------- the switch

/** The launcher has the upgrade. */
export function tacticalHasAutoTarget({ type, upgradeLevel }: Building): boolean {
  return type === 'TACTICAL_LAUNCHER' && !!UPGRADE_DATA[type]?.autoTarget?.[upgradeLevel - 1];
}

/** It has the upgrade and uses it. */
export function tacticalAutoOn(launcher: Building): boolean {
  return tacticalHasAutoTarget(launcher) && launcher.autoTarget;
}

/** Switches a launcher that has the upgrade. Switched on, it begins afresh. */
export function setTacticalAutoTarget(launcher: Building, on: boolean): void {
  launcher.autoTarget = on;
  if (!on) forget(launcher);
}
