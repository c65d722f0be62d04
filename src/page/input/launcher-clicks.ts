import type { Answer } from '../../match/order';
import { getById, getLivingBuilding } from '../../match/world/entity';
import { hooks } from '../../match/world/hooks';
import { perMatch } from '../../match/world/per-match';
import type { Point } from '../../match/world/records/geometry';
import { clock, field, match } from '../../match/world/state';
import { areAllies } from '../../match/world/teams';
import { nearestInWorld } from '../../match/world/tiles';
import { type Armed, putAway } from './armed';
import { command } from './command';
import { getEntityAt } from './picking';
import { idsOf, selectedLaunchers } from './selected';

/* Missiles and drones that buildings send to a clicked place. */

/** The order that a click gives, and its sound, for each kind of launcher. */
const LAUNCHES = {
  silo: { action: 'MISSILE', tone: null },
  drone: { action: 'SHADOW_DRONE', tone: 'unitready' },
} as const;

/** Launches at the clicked place and disarms. If the order is refused, the launchers stay armed for another try. */
export function launch({ kind, shooterIds: launcherIds }: Armed<'silo' | 'drone'>, at: Readonly<Point>): void {
  const { action, tone } = LAUNCHES[kind];
  const { x: wx, y: wy } = nearestInWorld(at.x, at.y);
  if (command({ action, launcherIds, wx, wy }).refusal) return;
  if (tone) hooks.playUI?.(tone);
  putAway();
}

// ---------------------------------------------------------------- Tactical Launchers

/** Fires one missile for each press; after the last missile, aiming ends. */
export function strikeTactically({ shooterIds }: Armed<'tactical'>, at: Readonly<Point>): void {
  const { x, y } = nearestInWorld(at.x, at.y);
  if (tacticalStrike(shooterIds, x, y).isLast) putAway();
}

/**
 * Orders one of the launchers to strike a world point. Launchers without a missile under way go first, so that clicks
 * on several enemies are spread over the launchers.
 */
export function tacticalStrike(launcherIds: readonly number[], wx: number, wy: number): Answer {
  const target = getEntityAt(wx, wy);
  const orders = tacticalOrdersLive();
  const preferIds = orders.size > 0 ? launcherIds.filter((id) => !orders.has(id)) : [];
  const answer = command({ action: 'TACTICAL', launcherIds, wx, wy, targetId: target?.id, preferIds });
  const [taker] = answer.taken;
  const isFoe = target !== null && !areAllies(match.localSide, target.side);
  if (taker !== undefined && isFoe) orders.set(taker, { targetId: target.id, at: clock.gameTime });
  return answer;
}

/** What a Tactical Launcher was last told to hit, and when in game time. */
interface TacticalOrder {
  targetId: number;
  at: number;
}

/**
 * The orders whose missiles are under way, by launcher. `key` names the selected launchers. When it changes, the orders
 * are forgotten.
 */
const tacticalOrders = perMatch(() => ({ key: '', byLauncher: new Map<number, TacticalOrder>() }));

/**
 * For this many seconds, an order counts as under way even without a missile: a guest sees the missile one snapshot
 * late.
 */
const TL_ORDER_GRACE = 1.5;

/** The selected launchers whose missiles are still under way, with their targets. */
function tacticalOrdersLive(): Map<number, TacticalOrder> {
  const { byLauncher } = tacticalOrders;
  const key = tacticalSelKey();
  if (tacticalOrders.key !== key) {
    tacticalOrders.key = key;
    byLauncher.clear();
  }
  for (const [launcherId, order] of byLauncher) if (isOver(launcherId, order)) byLauncher.delete(launcherId);
  return byLauncher;
}

/** The ids of the selected own Tactical Launchers as one text. The order of selecting makes no difference. */
function tacticalSelKey(): string {
  return idsOf(selectedLaunchers('tactical')).map(String).sort().join(',');
}

function isOver(launcherId: number, { targetId, at }: TacticalOrder): boolean {
  const launcher = getLivingBuilding(launcherId);
  if (!launcher || (getById(targetId)?.dead ?? true)) return true;
  if (launcher.strikeQueue.length > 0 || clock.gameTime - at <= TL_ORDER_GRACE) return false;
  return !field.missiles.some((m) => m.tacticalMissile && m.attackerId === launcherId);
}
