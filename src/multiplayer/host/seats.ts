import { standing } from '../../match/combat/victory';
import type { SeatKey } from '../../match/world/match-setup';
import { getActiveSlots, getSlot } from '../../match/world/seats';
import { match } from '../../match/world/state';
import { teamKeyOf } from '../../match/world/teams';
import { mpSend } from '../line';

/** On the host: the team keys of all eliminated teams. */
export function mpEliminatedTeams(): string[] {
  const { activeTeams } = standing;
  // With fewer than two active teams, either they haven't been counted yet, or the match is decided and the guests get
  // its result instead.
  if (activeTeams.size < 2) return [];
  const teams = new Set(getActiveSlots().map(teamKeyOf));
  return [...teams].filter((team) => !activeTeams.has(team));
}

/** Whether a side's whole team is eliminated. */
export function mpSideOut(side: SeatKey): boolean {
  return mpEliminatedTeams().includes(teamKeyOf(getSlot(side)));
}

/** Tells the guests again which seats computer opponents have taken over. */
export function mpResendSeatAI(): void {
  for (const { side, aiTakeover } of match.gameSlots) if (aiTakeover) mpSend({ type: 'SEAT_AI', side, ai: true });
}
