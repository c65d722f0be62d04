import type { BuildingType } from '../world/buildings';
import type { SideKey } from '../world/match-setup';
import { perMatch } from '../world/per-match';
import { getActiveSlots, getHumanSlots, getLocalSlot } from '../world/seats';
import { clock, frame, match, sides, type VictoryCondition } from '../world/state';
import { teamKeyOf } from '../world/teams';
import { VICTORY_OUTLYING } from '../world/type-sets';
import { endGame, markEliminated } from './ending';

/** Seconds at the start of a match in which nobody can lose it yet. */
const GRACE_SECONDS = 5;

/** The sides and teams that the last check found standing; a host tells its guests which teams are out. */
export const standing = perMatch(() => ({ aliveSides: new Set<SideKey>(), activeTeams: new Set<string>() }));

/** Which buildings, apart from a Command Center, keep their side in the match. */
const KEEPS_STANDING: Readonly<Record<VictoryCondition, (type: BuildingType) => boolean>> = {
  command: () => false,
  buildings: () => true,
  base: (type) => !VICTORY_OUTLYING.has(type),
};

/**
 * Ends the match when at most one team still stands. Only the buildings at the start of the frame count, so two teams
 * that destroy each other in the same frame both lose.
 */
export function checkTeamVictory(): void {
  if (clock.gameOver || clock.gameTime <= GRACE_SECONDS || match.sandboxMode) return;
  countStandingSides();
  const localTeam = teamKeyOf(getLocalSlot());
  countStandingTeams();
  const { activeTeams } = standing;
  const localStands = activeTeams.has(localTeam);

  if (activeTeams.size <= 1) {
    const [winner = null] = activeTeams;
    endGame(localStands, winner);
  } else if (!localStands && getLocalSlot()) {
    leaveMatch();
  }
}

function countStandingSides(): void {
  const counts = KEEPS_STANDING[match.victoryCondition] ?? KEEPS_STANDING.command;
  const { aliveSides } = standing;
  aliveSides.clear();
  for (const building of frame.frameBuildings) {
    if (building.type === 'COMMAND_CENTER' || counts(building.type)) aliveSides.add(building.side);
  }
}

/**
 * Collects the teams that still stand, and notes the time when a side was eliminated. That time stays, even if the side
 * builds again later.
 */
function countStandingTeams(): void {
  const { aliveSides, activeTeams } = standing;
  activeTeams.clear();
  for (const slot of getActiveSlots()) {
    if (aliveSides.has(slot.side)) {
      activeTeams.add(teamKeyOf(slot));
      continue;
    }
    const stats = sides.gameStats[slot.side];
    if (stats && !stats.eliminatedAt) stats.eliminatedAt = Math.floor(clock.gameTime);
  }
}

/**
 * Handles the defeat of the local team while others fight on. A host keeps running the match as long as a team with a
 * human player still stands.
 */
function leaveMatch(): void {
  if (!match.isMultiplayer || !match.isHost) {
    endGame(false);
    return;
  }
  const humans = getHumanSlots();
  if (humans.length > 0 && !humans.some((slot) => standing.activeTeams.has(teamKeyOf(slot)))) endGame(false, null);
  else markEliminated();
}
