import { strikeNextTarget } from '../combat/strike-salvos';
import { ZEUS_WAIT_MAX_S } from '../movement/salvo-ripples';
import { tlAutoSees } from '../vision/automatic-sight';
import { isWall } from '../world/building-states';
import { UPGRADE_DATA } from '../world/buildings';
import type { Building, Entity } from '../world/entity';
import { NEVER } from '../world/entity-fields';
import { peaceBlockedAt } from '../world/peace';
import { Contact } from '../world/records/armament';
import type { StrikePick } from '../world/records/strikes';
import { clock, field, match } from '../world/state';
import { launchFrom, tacticalRangePx } from './tactical-launcher';
import { tlQueueLen } from './tactical-queue';

/*
 * With the upgrade Auto Target, a Tactical Launcher finds its own targets. It fires again only after its previous
 * missile has hit or is lost.
 */

/** Seconds to wait after a search without a target, since each search checks everything in reach. */
const TL_AUTO_SCAN_S = 1;

/** Lets a launcher with Auto Target find its own targets. It fires only missiles that its player has bought. */
export function updateTacticalAutoTarget(launcher: Building): void {
  if (launcher.dead || !tacticalAutoOn(launcher)) {
    forget(launcher);
    return;
  }
  // The player's own strikes go first.
  if (launcher.constructing || launcher.upgrading || !launcher.powered || tlQueueLen(launcher) > 0) return;
  const last = (launcher.contact ??= new Contact());
  if (awaitImpact(last) || !launcher.ammo || launcher.attackTimer > 0) return;
  if (clock.gameTime < last.scanAt) return;
  const next = findTarget(launcher, last);
  if (!next || peaceBlockedAt(launcher.side, next.x, next.y)) {
    last.targetId = null;
    last.scanAt = clock.gameTime + TL_AUTO_SCAN_S;
    return;
  }
  last.missile = launchFrom(launcher, next.x, next.y, next.id);
  last.since = clock.gameTime;
  last.targetId = next.id;
  last.x = next.x;
  last.y = next.y;
  if (launcher.side === match.localSide) clock.uiDirty = true;
}

function forget({ contact }: Building): void {
  if (!contact) return;
  contact.missile = null;
  contact.targetId = null;
}

/** Whether the last missile is still on its way. One that was shot down or got lost doesn't hold up the next. */
export function awaitImpact(last: Contact): boolean {
  if (!last.missile) return false;
  if (clock.gameTime - last.since <= ZEUS_WAIT_MAX_S && field.missiles.includes(last.missile)) return true;
  last.missile = null;
  last.scanAt = NEVER;
  return false;
}

/**
 * The last target while it can still be hit, else the enemy nearest to the last aim. Without a last target, the enemy
 * nearest to the launcher. Walls are taken only when there is nothing else.
 */
function findTarget(launcher: Building, last: Readonly<Contact>): StrikePick | null {
  const { side, x, y } = launcher;
  const reach = tacticalRangePx(launcher);
  const sees = (t: Entity) => tlAutoSees(side, t);
  const seesNoWall = (t: Entity) => !isWall(t) && sees(t);
  const from = last.targetId === null ? launcher : last;
  return (
    strikeNextTarget(launcher, reach, reach, last.targetId, from.x, from.y, seesNoWall) ??
    strikeNextTarget(launcher, reach, reach, null, x, y, sees)
  );
}

// ---------------------------------------------------------------- the switch

/** Whether the launcher has the upgrade. */
export function tacticalHasAutoTarget({ type, upgradeLevel }: Building): boolean {
  return !!UPGRADE_DATA[type]?.autoTarget?.[upgradeLevel - 1];
}

/** Whether the launcher has the upgrade and uses it. */
export function tacticalAutoOn(launcher: Building): boolean {
  return tacticalHasAutoTarget(launcher) && launcher.autoTarget;
}

/** Switches a launcher's Auto Target on or off. When switched off, the launcher forgets its last target. */
export function setTacticalAutoTarget(launcher: Building, on: boolean): void {
  launcher.autoTarget = on;
  if (!on) forget(launcher);
}
