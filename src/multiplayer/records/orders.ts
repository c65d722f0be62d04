import type { Order } from '../../match/order';
import type { Entity } from '../../match/world/entity';
import type { SeatKey } from '../../match/world/match-setup';
import type { CmdMessage, Command } from '../messages';

/** One line of the log of orders; `t` in seconds of game time. */
export interface CmdLogEntry {
  t: number;
  dir: 'IN' | 'OUT';
  act: string;
  /** The order's `buildingId`, or the first of its `unitIds`; empty when it has neither. */
  d: number | '';
}

/** An order that the host hasn't answered yet. */
export interface PendingAck {
  message: CmdMessage;
  /** How many times the order was sent again because the host hadn't reacted in time. */
  retries: number;
  /** When the order was last sent, or the host's receipt came, in ms; Infinity while it waits in `mpCmdPaceQueue`. */
  sentAt: number;
  /** The answer is late because the connection is down or stalls: the order is sent again once the connection works. */
  held: boolean;
  /** The host has received the order, but hasn't carried it out yet. */
  isTaken: boolean;
}

/** An order whose outcome no snapshot shows yet. */
export interface OrderUnderWay {
  message: CmdMessage;
  addressees: Entity[];
  /** The oil that the guest has already paid for the order. */
  paid: number;
  /** When the order was last sent, in ms; Infinity while it waits in `mpCmdPaceQueue`. */
  sentAt: number;
  /** When the host dealt with the order, on the host's clock in ms; Infinity until the answer comes. */
  doneAt: number;
  /** The host refused or dropped the order. */
  isRefused: boolean;
}

/** An order that a guest has sent and the host has checked. */
export interface GuestCommand {
  /** The sender, as the relay names it. */
  seat: SeatKey;
  command: Command;
  /** The number that the sender gave to the command; null when the sender waits for no answer. */
  cmdId: number | null;
  /** Null for an order that came in one message. */
  part: OrderPart | null;
}

/** What the host remembers of an order. */
export interface KnownCmd {
  seat: SeatKey;
  /** When the order arrived, in ms. */
  at: number;
  /** Whether the order told units what to do. */
  isForUnits: boolean;
}

/** What a seat has used up since its window opened: orders of one kind, or ms of the host's time. */
export interface RateWindow {
  used: number;
  /** When the next window opens, in ms. */
  resetAt: number;
}

/** An order that came too fast and waits for its turn. */
export interface DeferredCmd {
  wanted: GuestCommand;
  /** When the order came, or when it became the first in the queue, in ms. */
  since: number;
}

/** Which part of an order a message is. */
export interface OrderPart {
  /** The number that the sender gave to the whole order. */
  batch: number;
  part: number;
  of: number;
}

export type FormationOrder = Order<'MOVE' | 'ATTACK_GROUND'>;

/** An order of which some parts are still to come. */
export interface OrderBatch {
  seat: SeatKey;
  /** `null` for parts that are still to come. */
  parts: (FormationOrder | null)[];
  /** When the latest part came, in ms. */
  at: number;
}
