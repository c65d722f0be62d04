export interface SeatStatus {
  /** Set for the host's own seat only, which is always ready. */
  host?: true;
  ready: boolean;
  /** Round trip to the relay in ms; null before the first answer. */
  rtt: number | null;
}

/** Who sits in the lobby, by the relay's lobby id, and how they are. */
export const lobbyRoster = {
  mpLobbyRoster: new Map<number | 'host', SeatStatus>(),
  /** This guest's own lobby id. */
  mpOwnPid: null as number | null,
};
