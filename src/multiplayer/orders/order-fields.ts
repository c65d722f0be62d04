import { BDEF } from '../../match/world/buildings';
import { TECH_RESEARCH } from '../../match/world/research';
import { isSeatKey } from '../../match/world/seats';
import type { Unchecked } from '../../match/world/unchecked';
import { UDEF } from '../../match/world/units';
import { anything, type Check, flag, id, keyOf, listOf, number, oneOf, optional, orNull, point, text } from '../checks';
import { type Command, MAX_CMD_UNITS, type Received } from '../messages';

type Fields<C> = { readonly [Field in Exclude<keyof Unchecked<C>, 'action'>]: Check<FieldOf<C, Field>> };
/** The field's type. If the order has several forms, this is the union of the types in all of them. */
type FieldOf<C, Field> = C extends unknown ? (Field extends keyof C ? C[Field] : undefined) : never;

const units = { unitIds: listOf(id) };
const launchers = { launcherIds: listOf(id) };
const building = { buildingId: id };
const place = { wx: number, wy: number };

const FIELDS: { readonly [A in Command['action']]: Fields<Extract<Command, { action: A }>> } = {
  MOVE: { ...units, ...place, attackMove: optional(flag) },
  ATTACK: { ...units, targetId: id },
  ATTACK_GROUND: { ...units, ...place },
  STOP: units,
  HOLD: units,
  PATROL_SET: { ...units, ...place },
  // Only attacks have a `targetId`. An attack without one is ignored, as if its target were gone.
  WAYPOINT: { ...units, ...place, wpType: oneOf('move', 'attack'), atk: optional(flag), targetId: optional(id) },
  GARRISON: { ...building, ...units },
  EJECT: building,
  THAWK_LOAD: { ...units, hawkId: id, loadType: oneOf('infantry', 'vehicle') },
  THAWK_UNLOAD: { hawkId: id },
  SUB_DIVE: { ...units, dive: flag },
  ZEUS_HOLD: { ...units, hold: flag },
  SCUD_DEPLOY: { ...units, deploy: flag },
  RADAR_DEPLOY: { ...units, deploy: flag },
  SELF_DESTRUCT: units,
  KILL_UNITS: units,

  BUILD: { btype: keyOf(BDEF), tx: number, ty: number },
  TRAIN: { ...building, utype: keyOf(UDEF) },
  CANCEL_TRAIN: { ...building, utype: keyOf(UDEF), idx: id },
  RESEARCH: { ...building, key: keyOf(TECH_RESEARCH) },
  UPGRADE: building,
  REPAIR: { ...building, stop: flag },
  SELL: building,
  SET_RALLY: { ...building, x: orNull(number), y: orNull(number), path: optional(listOf(point)) },
  OIL_TRANSFER: { amount: number, target: isSeatKey },

  BUY_MISSILE: launchers,
  MISSILE: { ...launchers, ...place },
  SHADOW_DRONE: { ...launchers, ...place },
  TACTICAL: { ...launchers, ...place, targetId: optional(id), preferIds: optional(listOf(id)) },
  TL_AUTO: { ...launchers, on: flag },

  CARPET_BOMB: { ...units, cx: number, cy: number, ang: number },
  AIR_LAUNCH: { ...units, baseId: id, wps: listOf(point), patrol: flag },
  AIR_RTB: units,
  AIR_LAND: { ...units, baseId: optional(id) },
  AIR_PICK: { ...units, baseId: id },
  SET_AIR_OP: { baseId: id, x: orNull(number), y: orNull(number) },
  CARRIER_LAUNCH: { carrierId: id },
  CARRIER_RECALL: { carrierId: id, unitIds: optional(listOf(id)) },

  RESYNC_REQUEST: { needMap: optional(flag) },
  PAUSE_TOGGLE: { paused: flag },
  DEBUG: { cheat: text, arg: anything },
};

const isAction = keyOf(FIELDS);

/**
 * Turns a guest's message into an order in which every field has its type and no list is too long; null if that is
 * impossible. Whether the order makes sense is checked when it is carried out.
 */
export function readCommand(message: Received<'CMD'>): Command | null {
  const { action } = message;
  if (!isAction(action)) return null;
  const command: Record<string, unknown> = { action };
  for (const [field, isGood] of Object.entries<Check<unknown>>(FIELDS[action])) {
    const sent = message[field as keyof typeof message];
    // Some guests send null for a field that they leave out.
    const isNothing = sent === null && isGood(undefined);
    const value = isNothing ? undefined : Array.isArray(sent) ? soundEntries(sent, isGood) : sent;
    if (!isGood(value)) return null;
    if (value !== undefined) command[field] = value;
  }
  return command as unknown as Command;
}

/**
 * The list without wrong entries. If all are wrong, the list is returned as it was, so that the order is refused: an
 * empty list could mean all units.
 */
function soundEntries(sent: unknown[], isGood: Check<unknown>): unknown[] {
  const sound = sent.slice(0, MAX_CMD_UNITS).filter((entry) => isGood([entry]));
  return sound.length > 0 ? sound : sent;
}
