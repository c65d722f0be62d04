import { type Building, type Entity, hasVanished } from '../../match/world/entity';
import { type SeatKey, type SideKey, SLOT_SIDES } from '../../match/world/match-setup';
import type { EntityRecord } from '../../match/world/records/guest-records';
import { field, sides } from '../../match/world/state';
import { type AllianceKey, areAllies, fightsFor, seatTeamKey } from '../../match/world/teams';
import type { SeatGroup, TeamVisionGrid, Tick } from '../records/host';
import { hundredths, unlessEmpty } from '../wire/forms';
import type { Snapshot } from '../wire/snapshot';
import { addToSum, emptySum, sumUp, type WorldSum } from '../wire/world-sum';
import { mpSeatSeesUnit } from './detection';
import { mpEnemyView, mpFogRecOf, recordOf } from './fog-records';
import { mpSeatRounds } from './seat-events';
import { mpSeatSeesBuilding, mpVisionFor } from './team-vision';

/** A team's frame while it is being made. */
interface Draft extends SeatGroup {
  /** Any seat of the team: it stands for all of them. */
  side: SeatKey;
  alliance: AllianceKey;
  vision: TeamVisionGrid;
  isFull: boolean;
  /** Whether the frame is certain to arrive: relays never skip a full frame or a reset. */
  isSure: boolean;
  entities: EntityRecord[];
  keep: number[];
  removed: number[];
  /** The sides of which the team sees something. */
  shown: Set<SideKey>;
  sum: WorldSum;
}

/** One team's frame of a tick: everything that the team may know and that its guests don't have yet. */
export function mpSeatSnapshot(tick: Tick, group: SeatGroup): Snapshot {
  const isReset = group.memory.held.size === 0;
  const draft = openDraft(group, tick.common.full === true, isReset);
  if (draft.isSure) group.memory.seq++;
  const { entities } = field;
  for (let i = 0; i < entities.length; i++) tellOf(entities[i], draft);
  forgetTheGone(draft);

  const { side, vision, removed, keep, sum } = draft;
  const allies = SLOT_SIDES.filter((other) => areAllies(other, side));
  const slotOil = Object.fromEntries(allies.map((ally) => [ally, tick.oil[ally]]));
  return {
    ...tick.common,
    removed: unlessEmpty(removed),
    slotOil,
    techResearch: newLevels(tick, draft, allies),
    reset: isReset || undefined,
    seq: draft.isSure ? group.memory.seq : undefined,
    stateHash: draft.isFull ? sumUp(sum, slotOil) : undefined,
    ...mpSeatRounds(tick, side, vision),
    entities: draft.entities,
    keep,
  };
}

function openDraft(group: SeatGroup, isFull: boolean, isReset: boolean): Draft {
  const side = group.sides[0];
  return {
    ...group,
    side,
    alliance: seatTeamKey(side),
    vision: mpVisionFor(side),
    isFull,
    isSure: isFull || isReset,
    entities: [],
    keep: [],
    removed: [],
    shown: new Set(),
    sum: emptySum(),
  };
}

// ---------------------------------------------------------------- what they may know

function tellOf(entity: Entity, draft: Draft): void {
  if (hasVanished(entity)) {
    // If the entity were sent as dead, the guests would see it die.
    forget(entity.id, draft);
    draft.scouted.delete(entity.id);
  } else if (fightsFor(draft.alliance, entity)) tellIfNews(entity, recordOf, draft);
  else if (entity.isBuilding) tellOfEnemyBuilding(entity, draft);
  else if (mpSeatSeesUnit(entity, draft.side, draft.vision)) tellIfNews(entity, mpEnemyView, draft);
  else forget(entity.id, draft);
}

/** An entity in sight is sent if it has changed, or if the guests don't hold it. */
function tellIfNews(entity: Entity, view: (entity: Entity) => EntityRecord, draft: Draft): void {
  draft.shown.add(entity.side);
  if (entity.told?.mpRec || !draft.memory.held.has(entity.id)) tell(entity, view(entity), draft);
}

/** An enemy building out of sight stays as it was last seen. One that was never seen isn't sent. */
function tellOfEnemyBuilding(building: Building, draft: Draft): void {
  const { scouted, memory, isFull } = draft;
  const { id } = building;
  const remembered = scouted.get(id);
  if (mpSeatSeesBuilding(building, draft.vision)) {
    // The building may have changed while nobody saw it.
    if (remembered) memory.held.delete(id);
    scouted.set(id, null);
    tellIfNews(building, mpEnemyView, draft);
  } else if (remembered === null) {
    const record = mpFogRecOf(building);
    scouted.set(id, record);
    tell(building, record, draft);
  } else if (!remembered) {
    // The guests may still hold the building from a time when they had the whole map revealed.
    forget(id, draft);
  } else if (isFull || !memory.held.has(id)) tell(building, remembered, draft);
}

// ---------------------------------------------------------------- what they hold already

/** One full frame in this many sends an entity's record even if the guests already hold it. */
const MP_KEEP_ROTATE = 5;

/** Sends a record unless the guests hold it already. If they do, a full frame lists its id in `keep`. */
function tell(entity: Entity, record: EntityRecord, draft: Draft): void {
  const { memory, isFull, isSure, keep, sum } = draft;
  const { id } = entity;
  const held = memory.held.get(id);
  const isItsTurn = isFull && id % MP_KEEP_ROTATE === memory.seq % MP_KEEP_ROTATE;
  if (isFull && !record.dead) addToSum(sum, record);
  if (held === record && !isItsTurn) {
    if (isFull) keep.push(id);
    return;
  }
  const isDeathNews = record.dead && !record.isBuilding && !held?.dead;
  draft.entities.push(isDeathNews ? withAge(record, entity) : record);
  memory.held.set(id, isSure ? record : null);
}

/** Adds how long ago an entity died, for guests that learn of it now. After that, they count the time themselves. */
function withAge(record: EntityRecord, { deadTimer }: Entity): EntityRecord {
  return { ...record, deadTimer: hundredths(deadTimer) };
}

function forget(id: number, { memory, removed }: Draft): void {
  if (memory.held.delete(id)) removed.push(id);
}

/** Tells guests to forget entities that have left the world. Repeats removals that the relay may have skipped. */
function forgetTheGone(draft: Draft): void {
  const { memory, scouted, removed, isSure } = draft;
  for (const id of memory.held.keys()) {
    if (field.entityMap.has(id)) continue;
    forget(id, draft);
    scouted.delete(id);
  }
  if (!isSure) {
    for (const id of removed) memory.gone.add(id);
    return;
  }
  for (const id of memory.gone) if (!memory.held.has(id)) removed.push(id);
  memory.gone.clear();
}

/**
 * The research levels of the team and of the sides that it sees. Full frames always have them, other frames only if
 * the guests may lack some.
 */
function newLevels({ levels }: Tick, draft: Draft, allies: SeatKey[]): Snapshot['techResearch'] {
  const { memory, shown, isFull } = draft;
  const known = memory.tech;
  const wanted = SLOT_SIDES.filter((side) => shown.has(side) || allies.includes(side));
  if (!isFull && known?.levels === levels && wanted.every((side) => known.sides.includes(side))) return undefined;
  if (isFull) memory.tech = { levels, sides: wanted };
  return Object.fromEntries(wanted.map((side) => [side, sides.techResearch[side]]));
}
