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
 * back at the main menu, `starting` from START GAME until the match runs, the others one match. Times are in ms of this
 * machine's clock where nothing else is said. A timer that has run stays in its field: cancelling it is harmless.
 */

/** The relay of this machine's own desktop window. */
export const OWN_RELAY = 'ws://127.0.0.1:8080';

/** The connection. */
export const net = {
  mpWs: null as Socket | null,
  /** Where the next connection goes. */
  activeWsUrl: OWN_RELAY,
  /** Whether `activeWsUrl` is the online relay. */
  isOnlineMode: false,
  /** The online relay's address, as the options have it; empty while nobody has set one. */
  onlineWsUrl: '',
  /** Whether this machine is trying to connect, and since when. */
  mpConnecting: false,
  mpConnectStartedAt: 0,
  /** Ends the present attempt, or the pause before the next one. */
  mpConnectTimer: null as Timer | null,
  /** The online relay has been woken. */
  mpWarmed: false,
  /** How often the player has left a lobby or a match for the main menu: see `later`. */
  roomsLeft: 0,
  /** The host's timers: until it sends the next roster, and until it gives up a start that the relay doesn't answer. */
  mpRosterTimer: null as Timer | null,
  mpStartTimer: null as Timer | null,
  /** The relay understands frames for several seats at once. */
  mpRelayMask: false,
  /** Whole messages go to the log. */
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
  /** How many snapshots have been applied: a list that was made at another count is out of date. */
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

  /** Real seconds since the page began, for the partner of a shared seat. */
  coPresClock: 0,
};

/** A lobby before anybody is in it. */
export const newLobby = () => ({
  mpRoomCode: '',
  /** The name to show where only one other player is mentioned. */
  mpOpponentName: 'Ally',
  /** The number by which the relay knows this guest. */
  mpOwnPid: null as number | null,
  /** The host's address on the local network, for guests to type in; empty online. */
  mpLanAddress: '',
  /** Whether this guest is ready, and everybody's status by lobby id. */
  mpLobbyReady: false,
  mpLobbyRoster: new Map<number | 'host', SeatStatus>(),
  /** Somebody has come or gone, which this host's guests haven't been shown yet. */
  mpSeatsChanged: false,
  /** This machine's round trip, and when it last told the host of it. */
  mpLobbyRtt: null as number | null,
  mpLobbyStatusAt: 0,
  /** The host's slot table has arrived. */
  mpLobbySettingsSeen: false,
  /** The host's wire format: null before it is known, false when the host runs another version. */
  mpHostWire: null as number | false | null,
  /** The map that the host has loaded, and its tile data as text, to notice another map. */
  mpLobbyMap: null as LoadedMap | null,
  mpLobbyMapSrc: null as string | null,
  /** This host's loaded map as it is sent. */
  mpLobbyMapEnc: null as { map: LoadedMap; payload: MapPayload } | null,

  // The way back after a lost connection.
  /** The secret by which the relay knows this machine's seat. */
  mpRejoinToken: null as string | null,
  /** How often reconnecting was tried, and the wall-clock time until which it may go on; 0 while it isn't needed. */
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
  /** Guests that left while the start was on its way, by side, with their names. */
  mpStartGone: new Map<SideKey, string>(),
  /** Players who dropped out while the match loaded, by side; and whether this machine's own connection was lost. */
  mpLoadDrops: new Map<SideKey, string>(),
  mpLoadOwnDrop: false,
  /** Guests that have loaded the match. */
  mpLoadedSides: new Set<SideKey>(),
  mpLoadWait: null as LoadWait | null,
  /** When the match began to run; 0 before. */
  mpRunAt: 0,
});

/** The way from the lobby into the match. */
export const starting = newStart();

/** What every machine of a match notes about the others. */
export const shared = perMatch(() => ({
  /** The side that the pause belongs to. */
  mpPauseOwner: null as SideKey | null,
  /** The host paused because its own connection dropped. */
  mpHostDropPaused: false,
  /** The game time until which each missing player's side is held. */
  mpDisconnectGrace: new Map<SeatKey, number>(),
  /** The partner of a shared seat, the next order to show them, the last message and when it was sent. */
  coPres: null as CoPresence | null,
  coPresPend: null as OwnOrder | null,
  coPresLast: '',
  coPresLastSend: Number.NEGATIVE_INFINITY,
}));

/** What a host notes about its guests. */
export const hosting = perMatch(() => ({
  // The guests' orders, by sender.
  /** Orders taken in, by seat and number, so that a repeated one doesn't run again. */
  mpProcessedCmds: new Map<string, KnownCmd>(),
  mpCmdRateLimit: new Map<string, RateWindow>(),
  mpCmdQueue: new Map<SeatKey, DeferredCmd[]>(),
  /** Orders of which some parts are still to come. */
  mpBatches: new Map<string, OrderBatch>(),
  mpResyncAt: new Map<SeatKey, number>(),
  /** Co-pilots that have dropped out. */
  mpCoPilotAway: new Set<SeatKey>(),

  // The rhythm of the snapshots.
  /** Seconds of game time since the last snapshot. */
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
  /** The guest's wait for a host that has dropped out. */
  mpHostLeftTimer: null as Timer | null,

  // The guest's own orders.
  /** The last order's number. The first is random, so that a reloaded page repeats none that the host remembers. */
  mpCmdIdCounter: (hooks.freshSeed?.() ?? 0) >>> 1,
  /** Orders without an answer, and orders whose outcome no snapshot shows yet, both by number. */
  mpPendingAcks: new Map<number, PendingAck>(),
  mpOrders: new Map<number, OrderUnderWay>(),
  /** Orders that wait because of the relay's message limit, and the end of the time slot of the last one sent. */
  mpCmdPaceQueue: [] as CmdMessage[],
  mpCmdPaceAt: 0,
  mpRefusalShownAt: new Map<string, number>(),

  // The snapshots.
  /** When the last snapshot came; 0 before the first. */
  mpSnapTime: 0,
  mpMapReceived: false,
  /** The number of the last frame that no relay skips; -1 when one was missed. */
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
  /** When the shown moment was last moved on, and by how many seconds of game time. */
  mpRenderAt: 0,
  mpShownS: 0,
  /** The last times between two snapshots, and the delay that follows from them; 0 before there are enough. */
  mpArrGaps: [] as number[],
  mpDelayMs: 0,
  /** How far the host's game clock was ahead when it was last told, and how long ago that was, in seconds. */
  mpGameClockErr: 0,
  mpGameClockAge: 0,
  /** Where the host's units were lately. */
  mpInterpBuf: new Map<number, Sample[]>(),

  // What is seen and heard at the shown moment.
  /** The moment up to which the projectiles have been moved. */
  mpFlightHt: 0,
  mpFxQueue: [] as FxEntry[],
  mpFxRt: 0,
}));
