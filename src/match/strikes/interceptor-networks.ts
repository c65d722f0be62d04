import { type Entity, getById, type Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { TILE } from '../world/match-setup';
import { perMatch } from '../world/per-match';
import type { InterceptTarget } from '../world/records/effects';
import type { ClaimKey, Missile } from '../world/records/strikes';
import type { InterceptorBattery } from '../world/units';
import { interceptorOnline, interceptorSpec } from './interceptor-specs';

/** The launchers of the previous frame. Those that are gone in this frame must lose their links, too. */
const lastFrame = perMatch(() => ({ launchers: [] as Unit[] }));

/** The networks of this frame, and emptied lists that later ones reuse. */
const networks: Unit[][] = [];
const spareLists: Unit[][] = [];
/** Marks the launchers that have a network in this frame. */
let networkStamp = 0;

/** The groups in which batteries share what they see this frame. */
export function buildInterceptorNetworks(launchers: readonly Unit[]): Unit[][] {
  networkStamp++;
  for (const network of networks) {
    network.length = 0;
    spareLists.push(network);
  }
  networks.length = 0;
  for (const launcher of lastFrame.launchers) unlink(launcher);
  lastFrame.launchers.length = 0;
  for (const launcher of launchers) {
    unlink(launcher);
    lastFrame.launchers.push(launcher);
  }
  for (let i = 0; i < launchers.length; i++) if (isFree(launchers[i])) networks.push(gatherNetwork(launchers, i));
  return networks;
}

function unlink(launcher: Unit): void {
  launcher.icNetId = 0;
  launcher.icNetSize = 0;
}

function isFree(launcher: Unit): boolean {
  return launcher.icSeen !== networkStamp && interceptorOnline(launcher);
}

/** All launchers that are linked with the first one, directly or through others. */
function gatherNetwork(launchers: readonly Unit[], first: number): Unit[] {
  const network = spareLists.pop() ?? [];
  join(network, launchers[first]);
  for (let k = 0; k < network.length; k++) {
    const spec = interceptorSpec(network[k])!;
    if (!spec.linkRange) continue;
    for (let i = first + 1; i < launchers.length; i++) {
      const other = launchers[i];
      if (isFree(other) && icLinked(network[k], spec, other, interceptorSpec(other)!)) join(network, other);
    }
  }
  let id = network[0].id;
  for (const member of network) id = Math.min(id, member.id);
  for (const member of network) {
    member.icNetId = id;
    member.icNetSize = network.length;
  }
  return network;
}

function join(network: Unit[], launcher: Unit): void {
  launcher.icSeen = networkStamp;
  network.push(launcher);
}

/** True when two launchers share what they see: they belong to one side, and each is within the other's `linkRange`. */
export function icLinked(
  a: Entity,
  sa: Readonly<InterceptorBattery>,
  b: Entity,
  sb: Readonly<InterceptorBattery>,
): boolean {
  const reach = Math.min(sa.linkRange ?? 0, sb.linkRange ?? 0) * TILE;
  return reach > 0 && a.side === b.side && distSq(a, b) <= reach * reach;
}

// ---------------------------------------------------------------- who chases what

/**
 * The key with which all Missile Shields claim a threat. A battery uses its own id and not its network's, which may
 * change.
 */
export const SHIELD_CLAIM: ClaimKey = -1;

export function claimInterceptTarget(t: InterceptTarget, key: ClaimKey): void {
  (t.interceptClaims ??= []).push(key);
}

/** Takes back the claim that an interceptor holds on its target. */
export function releaseInterceptClaim(m: Missile): void {
  const claims = (m.targetMissileRef ?? m.targetEntityRef)?.interceptClaims;
  const at = m.claimKey == null ? -1 : (claims?.indexOf(m.claimKey) ?? -1);
  if (claims && at >= 0) {
    const last = claims.pop()!;
    if (at < claims.length) claims[at] = last;
  }
  m.claimKey = null;
}

export function shieldsClaimed(t: InterceptTarget): boolean {
  return !!t.interceptClaims?.includes(SHIELD_CLAIM);
}

/** True when an interceptor of the battery, or of another one in its network, chases the target already. */
export function interceptClaimedFor({ interceptClaims }: InterceptTarget, e: Unit): boolean {
  if (!interceptClaims) return false;
  for (const key of interceptClaims) if (key === e.id || isPartner(getById(key), e)) return true;
  return false;
}

/**
 * Whether both are in one network this frame. Claims of a battery that died or packed up no longer keep others from
 * firing.
 */
function isPartner(other: Entity | null, e: Unit): boolean {
  if (!other || other.dead || e.icSeen !== networkStamp || other.icSeen !== networkStamp) return false;
  return other.icNetId === e.icNetId;
}
