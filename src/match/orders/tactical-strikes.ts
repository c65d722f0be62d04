import { launchersOfType } from '../strikes/launchers';
import { tlSpare } from '../strikes/missile';
import {
  EMPTIED,
  pickTacticalLauncher,
  roundsOnOrder,
  tacticalEmptyMessage,
  tacticalFireOrQueue,
  tacticalQueueLauncher,
} from '../strikes/tactical-launcher';
import { type Building, getById, getLivingBuilding } from '../world/entity';
import { hooks } from '../world/hooks';
import type { TacticalOrder } from '../world/records/orders';
import { clock, field, match, modes } from '../world/state';
import { areAllies } from '../world/teams';
import { tacticalSelKey } from './aiming';

/** `sent` is a guest's answer: the host decides. */
type TacticalStrikeResult = 'fired' | 'queued' | 'refused' | 'sent';

/**
 * One strike at a world point with the given launchers. Clicks on several enemies spread over the launchers: one that
 * has no round under way goes first.
 */
export function tacticalStrike(launcherIds: readonly number[], wx: number, wy: number): TacticalStrikeResult {
  const target = hooks.entityAt?.(wx, wy) ?? null;
  const targetId = target?.id ?? null;
  const { launchers } = launchersOfType(launcherIds, 'TACTICAL_LAUNCHER');
  const orders = tacticalOrdersLive();
  const preferIds = orders.size > 0 ? idsWithout(orders, launchers) : [];
  // Asked before the shot: after it that launcher reloads and would not be found.
  const taker = pickTacticalLauncher(launchers, wx, wy, preferIds).best ?? tacticalQueueLauncher(launchers, wx, wy);

  let result: TacticalStrikeResult = 'sent';
  if (match.isMultiplayer && !match.isHost) askHost(launchers, { launcherIds, wx, wy, targetId }, preferIds, taker);
  else result = tacticalFireOrQueue(launcherIds, wx, wy, targetId, preferIds);

  const isFoe = target && !target.dead && !areAllies(match.localSide, target.side);
  if (result !== 'refused' && isFoe && taker) orders.set(taker.id, { targetId: target.id, at: clock.gameTime });
  return result;
}

function idsWithout(orders: ReadonlyMap<number, TacticalOrder>, launchers: readonly Building[]): number[] {
  return launchers.filter(({ id }) => !orders.has(id)).map(({ id }) => id);
}

interface StrikeRequest {
  launcherIds: readonly number[];
  wx: number;
  wy: number;
  targetId: number | null;
}

/** The host launches, so a guest tells from what it sees that this was the last round. */
function askHost(
  launchers: readonly Building[],
  request: StrikeRequest,
  preferIds: readonly number[],
  taker: Building | null,
): void {
  hooks.mpSendCmd?.({ action: 'TACTICAL', ...request, ...(preferIds.length > 0 && { preferIds }) });
  const spare = launchers.reduce((sum, launcher) => sum + Math.max(0, tlSpare(launcher)), 0);
  if (taker && spare <= 1) hooks.showNotification?.(tacticalEmptyMessage(roundsOnOrder(launchers)), EMPTIED);
}

// ---------------------------------------------------------------- who has a round under way

/** Seconds for which an order counts before its round is seen: a guest sees it a snapshot late. */
const TL_ORDER_GRACE = 1.5;

/** Which of the selected launchers has a round coming at whom, without what is over. */
export function tacticalOrdersLive(): Map<number, TacticalOrder> {
  const { tacticalOrders } = modes;
  const { byLauncher } = tacticalOrders;
  const key = tacticalSelKey();
  if (tacticalOrders.key !== key) {
    tacticalOrders.key = key;
    byLauncher.clear();
  }
  for (const [launcherId, order] of byLauncher) if (isOver(launcherId, order)) byLauncher.delete(launcherId);
  return byLauncher;
}

function isOver(launcherId: number, { targetId, at }: TacticalOrder): boolean {
  const launcher = getLivingBuilding(launcherId);
  if (!launcher || (getById(targetId)?.dead ?? true)) return true;
  if (launcher.strikeQueue.length > 0 || clock.gameTime - at <= TL_ORDER_GRACE) return false;
  return !field.missiles.some((m) => m.tacticalMissile && m.attackerId === launcherId);
}
