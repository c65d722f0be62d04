import { hooks } from '../match/world/hooks';
import type { SeatKey, SideKey } from '../match/world/match-setup';
import { perMatch } from '../match/world/per-match';
import type { LoadedMap } from '../match/world/records/ground';
import type { AttackEvent, ImpactEvent } from '../match/world/records/guest-records';
import type { Socket, Timer } from './hooks';
import type { CmdMessage, MapPayload, Message, SeatStatus } from './messages';
import type { Feedback, FxEntry, Sample } from './records/guest';
import type { SeatGroup, SeatMemory, TeamVisionGrid, Tick } from './records/host';
import type {
  CmdLogEntry,
  DeferredCmd,
  KnownCmd,
  OrderBatch,
  OrderUnderWay,
  PendingAck,
  RateWindow,
} from './records/orders';
import type { CoPresence, LoadWait, OwnOrder, SavedSeat, StartUndo } from './records/session';

/*
 * The globals of multiplayer, grouped by how long they last: `net` as long as the page, `lobby` until the player is
 * back at the main menu, `starting` from START GAME until the match runs, the others one match. Unless a comment says
 * otherwise, times are in ms of this machine's clock. A timer may stay in its field after it has run, since cancelling
 * it then does nothing.
 */

/** The address of the relay that the desktop version of the game starts on this machine. */
export const OWN_RELAY = 'ws://127.0.0.1:8080';

/** The connection, and whatever else must last as long as the page. */
export const net = {
  mpWs: null as Socket | null,
  /** The address of the relay, for the next connection. */
  activeWsUrl: OWN_RELAY,
  /** Whether `activeWsUrl` is the online relay. */
  isOnlineMode: false,
  /** The online relay's address from the options; empty if none is set. */
  onlineWsUrl: '',
  /** Whether this machine is trying to connect, and since when. */
  mpConnecting: false,
  mpConnectStartedAt: 0,
  /** Ends the present attempt, or the pause before the next one. */
  mpConnectTimer: null as Timer | null,
  /** The online relay, which sleeps while nobody plays, has been woken. */
  mpWarmed: false,
  /** Counts the calls of `leaveRoom`: see `later`. */
  roomsLeft: 0,
  /** The host's timers: one sends the next roster, the other gives up a start that the relay doesn't answer. */
  mpRosterTimer: null as Timer | null,
  mpStartTimer: null as Timer | null,
  /** The relay understands frames for several seats at once. */
  mpRelayMask: false,
  /** Every message that arrives is written to the log in full. */
  mpVerbose: false,

  /** The player has been told that the relay gives no `mpRejoinToken`. */
  mpRelayWarned: false,

  // Round trips in ms.
  /** Pings that have no answer yet, oldest first, and the number of the last ping. */
  mpPingSentQ: [] as { n: number; t: number }[],
  mpPingSeq: 0,
  mpRelayRtt: null as number | null,
  /** The host's own round trip to the relay, and its frames per second. */
  mpHostRelayRtt: null as number | null,
  mpHostFps: null as number | null,

  // What a guest measures, kept from one match to the next.
  /** How many snapshots have been applied. Lists of entities that were made at a smaller count are out of date. */
  mpApplyCount: 0,
  /** The average time between two snapshots, in seconds. */
  mpSnapDt: 0.066,
  /** When the host was last asked for its whole world, and when a desync was last shown and logged. */
  mpResyncRequested: Number.NEGATIVE_INFINITY,
  mpDesyncWarned: Number.NEGATIVE_INFINITY,
  mpDesyncLoggedAt: Number.NEGATIVE_INFINITY,

  // Orders.
  mpCmdLog: [] as CmdLogEntry[],
  mpCmdPaceTimer: null as Timer | null,
  /** The number of the last order that was sent in parts. */
  mpBatchIdCounter: 0,

  /** Seconds of real time: the clock for what the partners of a shared seat show each other. */
  coPresClock: 0,
};

/** A lobby before anybody is in it. */
export const newLobby = () => ({
  mpRoomCode: '',
  /** The name to show where only one other player is mentioned. */
  mpOpponentName: 'Ally',
  /** This guest's lobby id, which the relay has given it. */
  mpOwnPid: null as number | null,
  /** The host's address on the local network, for guests to type in; empty online. */
  mpLanAddress: '',
  /** Whether this guest is ready, and everybody's status by lobby id. */
  mpLobbyReady: false,
  mpLobbyRoster: new Map<number | 'host', SeatStatus>(),
  /** Somebody has joined or left, and this host hasn't told its guests yet. */
  mpSeatsChanged: false,
  /** This machine's round trip, and when it last told the host of it. */
  mpLobbyRtt: null as number | null,
  mpLobbyStatusAt: 0,
  /** The host's slot table has arrived. */
  mpLobbySettingsSeen: false,
  /** The host's wire format: null before it is known, false when the host runs another version. */
  mpHostWire: null as number | false | null,
  /** The map that the host has loaded, and its tile data as text. If another text arrives, the map has changed. */
  mpLobbyMap: null as LoadedMap | null,
  mpLobbyMapSrc: null as string | null,
  /** The map that this host has loaded, and the same map encoded for sending. */
  mpLobbyMapEnc: null as { map: LoadedMap; payload: MapPayload } | null,

  // Returning to the match after a lost connection.
  /** The secret with which this machine can take its seat back. */
  mpRejoinToken: null as string | null,
  /** The number of attempts to reconnect, and the wall-clock time at which they end. Both are 0 while connected. */
  mpReconnectAttempts: 0,
  mpRejoinDeadline: 0,
  /** The seat to which the player wants to return from the main menu. */
  mpFreshRejoin: null as SavedSeat | null,
});

/** The room that this machine is in. */
export const lobby = newLobby();

/** The state before the host presses START GAME. */
export const newStart = () => ({
  mpStartUndo: null as StartUndo | null,
  /** By side, the names of the guests that left after START GAME was pressed, but before the relay answered. */
  mpStartGone: new Map<SideKey, string>(),
  /** While the match loads: the names of lost players, by side, and whether this machine's connection was lost. */
  mpLoadDrops: new Map<SideKey, string>(),
  mpLoadOwnDrop: false,
  /** Guests that have loaded the match. */
  mpLoadedSides: new Set<SideKey>(),
  mpLoadWait: null as LoadWait | null,
  /** When the match began to run; 0 before. */
  mpRunAt: 0,
});

/** The state of the start, from the lobby into the match. */
export const starting = newStart();

/** What every machine of a match notes about the others. */
export const shared = perMatch(() => ({
  /** The side that asked for the pause. */
  mpPauseOwner: null as SideKey | null,
  /** The host paused because its own connection dropped. */
  mpHostDropPaused: false,
  /** The sides of missing players, each with the game time until which it is held for its player. */
  mpDisconnectGrace: new Map<SeatKey, number>(),
  /** Sides that computer opponents held when this guest's own connection broke. */
  mpHeldBefore: new Set<SeatKey>(),
  /**
   * What is known of the partner in a shared seat, this player's order that the partner hasn't been told of yet, the
   * last message to the partner, and when it was sent.
   */
  coPres: null as CoPresence | null,
  coPresPend: null as OwnOrder | null,
  coPresLast: '',
  coPresLastSend: Number.NEGATIVE_INFINITY,
}));

/** What a host notes about its guests. */
export const hosting = perMatch(() => ({
  // The guests' orders, by sender.
  /** Orders that have arrived, by seat and number: an order that is sent twice must run only once. */
  mpProcessedCmds: new Map<string, KnownCmd>(),
  mpCmdRateLimit: new Map<string, RateWindow>(),
  mpCmdQueue: new Map<SeatKey, DeferredCmd[]>(),
  /** Orders of which some parts are still to come. */
  mpBatches: new Map<string, OrderBatch>(),
  mpResyncAt: new Map<SeatKey, number>(),
  /** Missing players for whom no computer opponent plays: co-pilots, and players who have nothing left to play with. */
  mpCoPilotAway: new Set<SeatKey>(),

  // The rhythm of the snapshots.
  /** Seconds of game time since the last snapshot was due. */
  mpSnapshotTimer: 0,
  /** Ticks since the last full one. */
  mpFullSnapCounter: 0,
  /** The teams that are still to get their frames of the last tick. */
  mpSeatQueue: [] as { tick: Tick; group: SeatGroup }[],
  /** When the standings were last sent. */
  sbSendTimer: Number.NEGATIVE_INFINITY,

  // What the guests have been told.
  /** What each seat's guest has received; allies share one memory. */
  mpSeatKnown: new Map<SeatKey, SeatMemory>(),
  /** Seats that have received the terrain. */
  mpSeatMapSent: new Set<SeatKey>(),
  /** Shots and impacts for the next snapshot. */
  mpAttackEvents: [] as AttackEvent[],
  mpImpactEvents: [] as ImpactEvent[],
  /** The result, for guests that come back after the match has ended. */
  mpGameOverMsg: null as Extract<Message, { type: 'GAME_OVER' }> | null,

  // What the guests see, by their teams' keys.
  mpVisionTick: 0,
  mpTeamVision: new Map<string, TeamVisionGrid>(),
  mpScouted: new Map<string, SeatGroup['scouted']>(),
}));

/** What a guest notes about its host. */
export const following = perMatch(() => ({
  /** Runs while the guest waits for a host that has dropped out; otherwise null. */
  mpHostLeftTimer: null as Timer | null,

  // The guest's own orders.
  /** The last order's number. It starts at random: a reloaded page must not reuse numbers that the host remembers. */
  mpCmdIdCounter: (hooks.freshSeed?.() ?? 0) >>> 1,
  /** Orders without an answer, and orders whose outcome no snapshot shows yet, both by number. */
  mpPendingAcks: new Map<number, PendingAck>(),
  mpOrders: new Map<number, OrderUnderWay>(),
  /** Orders that wait because of the relay's message limit. */
  mpCmdPaceQueue: [] as CmdMessage[],
  /** Each order takes up a short time slot when it is sent: this is the end of the last slot. */
  mpCmdPaceAt: 0,
  mpRefusalShownAt: new Map<string, number>(),

  // The snapshots.
  /** When the last snapshot came; 0 before the first. */
  mpSnapTime: 0,
  mpMapReceived: false,
  /** The number of the last snapshot that relays must not skip; -1 after such a snapshot was missed. */
  mpKeepSeq: -1,
  /** How many full frames in a row had a checksum that differed from this guest's. */
  mpDesyncStreak: 0,
  /** Production news that isn't announced yet. */
  mpFeedback: { deq: [], born: [] } as Feedback,
  /** The host has told what the sides have researched. */
  mpResearchKnown: false,
  /** The host's standings: a guest sees too little of the others to count them itself. */
  mpScoreboard: null as unknown,

  // The moments of the last two snapshots and the moment that is shown. `Ht` means: on the host's clock, in ms.
  mpLatestHt: 0,
  mpBeforeHt: 0,
  mpRenderHt: 0,
  /** When the shown moment was last advanced, and by how many seconds of game time. */
  mpRenderAt: 0,
  mpShownS: 0,
  /** The latest gaps between two snapshots, and the delay that follows from them; 0 until there are enough gaps. */
  mpArrGaps: [] as number[],
  mpDelayMs: 0,
  /** How far the host's game clock is ahead of this guest's, and the age of the last snapshot, both in seconds. */
  mpGameClockErr: 0,
  mpGameClockAge: 0,
  /** The latest positions of the host's units, by unit id. */
  mpInterpBuf: new Map<number, Sample[]>(),

  // What is seen and heard at the shown moment.
  /** The moment up to which the projectiles have been moved. */
  mpFlightHt: 0,
  mpFxQueue: [] as FxEntry[],
  /** The shown moment at which `mpFxQueue` was last played, on the host's clock in ms. */
  mpFxRt: 0,
}));
