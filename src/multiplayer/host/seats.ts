import { standing } from '../../match/combat/victory';
import type { SeatKey } from '../../match/world/match-setup';
import { getActiveSlots, getSlot } from '../../match/world/seats';
import { match } from '../../match/world/state';
import { teamKeyOf } from '../../match/world/teams';
import { mpSend } from '../line';

/** The keys of the eliminated teams, for the host. */
export function mpEliminatedTeams(): string[] {
  const { activeTeams } = standing;
  // Either the teams haven't been counted yet, or the match is decided, and its result tells everybody.
  if (activeTeams.size < 2) return [];
  const teams = new Set(getActiveSlots().map(teamKeyOf));
  return [...teams].filter((team) => !activeTeams.has(team));
}

/** Whether a side's whole team is out. */
export function mpSideOut(side: SeatKey): boolean {
  return mpEliminatedTeams().includes(teamKeyOf(getSlot(side)));
}

/** Tells the guests again which seats computer opponents hold. */
export function mpResendSeatAI(): void {
  for (const { side, aiTakeover } of match.gameSlots) if (aiTakeover) mpSend({ type: 'SEAT_AI', side, ai: true });
}
