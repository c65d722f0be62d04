import { getSlot, type Slot } from '../../match/world/seats';
import { match } from '../../match/world/state';

/**
 * Settles which guest plays the host's side along with the host: nobody unless `mpSharedControl` is on. A guest who has
 * the role keeps it until they leave their seat. If nobody has it, `pick` gets the role: a slot, or the first guest if
 * `pick` is true.
 */
export function mpAssignCoPilot(pick?: true | Slot): void {
  const host = getSlot('player');
  if (!host) return;
  const present = match.mpSharedControl ? match.gameSlots.find(stillHelps) : undefined;
  for (const slot of match.gameSlots) if (slot.coOf && slot !== present) release(slot);
  if (!match.mpSharedControl) {
    giveTeamBack(host);
    return;
  }
  const coPilot = present ?? appoint(pick === true ? match.gameSlots.find(isGuest) : pick);
  if (!coPilot) return;
  if (host.team === 0) joinFreeTeam(host, coPilot);
  coPilot.team = host.team;
}

function stillHelps(slot: Slot): boolean {
  return slot.coOf === 'player' && isGuest(slot) && slot.mpPid === slot.coPid;
}

function isGuest(slot: Slot): boolean {
  return slot.type === 'human' && slot.side !== 'player';
}

function release(slot: Slot): void {
  slot.coOf = null;
  slot.coPid = undefined;
  if (slot.coPrevTeam !== undefined) slot.team = slot.coPrevTeam;
  slot.coPrevTeam = undefined;
}

/** Gives the host its former team back, unless it has picked another one since `joinFreeTeam`. */
function giveTeamBack(host: Slot): void {
  if (host.coPrevTeam !== undefined && host.team === host.coSetTeam) host.team = host.coPrevTeam;
  host.coPrevTeam = undefined;
  host.coSetTeam = undefined;
}

function appoint(slot: Slot | undefined): Slot | undefined {
  if (!slot || !isGuest(slot)) return undefined;
  return Object.assign(slot, { coOf: 'player', coPid: slot.mpPid, coPrevTeam: slot.team });
}

/** Partners are allies, so a host without a team joins the first team that nobody else is on. */
function joinFreeTeam(host: Slot, coPilot: Slot): void {
  const taken = new Set(match.gameSlots.map((slot) => (slot === coPilot ? 0 : slot.team)));
  let team = 1;
  while (taken.has(team)) team++;
  host.coPrevTeam ??= host.team;
  host.team = host.coSetTeam = team;
}
