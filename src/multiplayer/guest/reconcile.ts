import { announceBuilt, announceUpgrade } from '../../match/economy/building-tick';
import { isEntityVisible } from '../../match/vision/queries';
import { BDEF, type BuildingType } from '../../match/world/buildings';
import { type Building, type Entity, getById, makeBuilding, makeUnit, type Unit } from '../../match/world/entity';
import { type SideKey, TILE } from '../../match/world/match-setup';
import type { SentRecord } from '../../match/world/records/guest-records';
import { clock, field, fog, match } from '../../match/world/state';
import { markBuildingGrid } from '../../match/world/tiles';
import type { UnitType } from '../../match/world/units';
import { machine } from '../hooks';
import { following } from '../net';
import type { Feedback, FxEntry } from '../records/guest';
import { BUILDING_MEMBERS } from '../wire/building-members';
import { takeMembers } from '../wire/members';
import { UNIT_MEMBERS, WRECK_MEMBERS } from '../wire/unit-members';
import { mpGuestFeedback } from './announcements';
import { mpCorpseRecord, mpMeetDead } from './deaths';
import { mpFxLeadS } from './event-queue';
import { mpAddSample } from './interpolation';
import { guestNotes } from './notes';
import { mpGuestOrderSync, mpIsOrdered } from './order-feedback';

/** What the records of one snapshot share while they are applied. */
export interface FrameApply {
  /** Where the snapshot's hits and deaths wait until their moment is shown. */
  entry: FxEntry;
  feedback: Feedback;
}

/** Updates an entity from its record. If this guest doesn't have the entity yet, it is made first. */
export function mpApplyRecord(record: SentRecord, frame: FrameApply): void {
  const entity = heldFor(record) ?? makeEntity(record);
  const isNew = guestNotes(entity).mpSe === null;
  if (!guestNotes(entity).mpDying) mpGuestFeedback(frame.feedback, entity, record);
  if (!record.dead) live(entity, record, isNew, frame);
  else if (isNew) mpMeetDead(entity, record);
  else if (entity.dead) mpCorpseRecord(entity, record);
  else if (!guestNotes(entity).mpDying) die(entity, record, frame);
  if (!entity.isBuilding) takeUnit(entity, record, isNew);
  else if (!mpIsOrdered(entity)) takeBuilding(entity, record, isNew);
  guestNotes(entity).mpSe = record;
}

// ---------------------------------------------------------------- whom it is about

function heldFor({ id, type, side, dead }: SentRecord): Entity | null {
  const held = getById(id);
  if (!held) return null;
  if (held.type !== type || held.side !== side) {
    // The two machines have given this id to different entities.
    machine.log(`identity mismatch at id ${id} — local ${held.side} ${held.type} vs host ${side} ${type} — rebuilding`);
  } else if (!held.dead || dead) return held;
  // A dead entity is never revived: a new one takes its place.
  mpRemove(held);
  return null;
}

/** Makes an entity with the host's id. */
function makeEntity({ id, isBuilding, type, x, y, side }: SentRecord): Entity {
  const next = field.nextEntityId;
  field.nextEntityId = id;
  const entity = isBuilding ? build(type as BuildingType, x, y, side) : makeUnit(type as UnitType, x, y, side);
  field.nextEntityId = Math.max(next, id + 1);
  // A launched drone takes no orders.
  entity.noSelect = type === 'SHADOW_DRONE';
  return entity;
}

function build(type: BuildingType, x: number, y: number, side: SideKey): Entity {
  const { w, h } = BDEF[type];
  return makeBuilding(type, Math.round(x / TILE - w / 2), Math.round(y / TILE - h / 2), side);
}

/** Takes an entity out of the world; `dropRemoved` takes it off the entity list afterwards. */
export function mpRemove(entity: Entity): void {
  entity.purge = true;
  field.entityMap.delete(entity.id);
  following.mpInterpBuf.delete(entity.id);
  // A dead building has already freed its tiles, and another may stand there.
  if (entity.isBuilding && !entity.dead) markBuildingGrid(entity, false);
}

// ---------------------------------------------------------------- how it is

function live(entity: Entity, record: SentRecord, isNew: boolean, { entry }: FrameApply): void {
  // If an earlier record reported the entity's death, this record cancels it.
  guestNotes(entity).mpDying = false;
  if (!isNew && record.hp < guestNotes(entity).mpWireHp! && isWatched(entity)) noteHit(entity, record, entry);
  if (!mpIsOrdered(entity)) entity.state = record.state;
  if (entity.isBuilding) {
    entity.x = record.x;
    entity.y = record.y;
    // Later changes are shown gradually by `easeHp`.
    if (isNew) entity.hp = record.hp;
  } else {
    entity.hp = record.hp;
    mpAddSample(entity, record, isNew);
  }
  guestNotes(entity).mpWireHp = record.hp;
}

/** When a building comes into sight again, the damage that it took unseen mustn't show as a new hit. */
function isWatched(entity: Entity): boolean {
  return !entity.isBuilding || fog.noFog || isEntityVisible(entity);
}

function noteHit(entity: Entity, { hp }: SentRecord, { ev }: FxEntry): void {
  entity.lastHitTime = clock.animTick;
  ev.push({ e: entity, dmg: guestNotes(entity).mpWireHp! - hp });
}

/** The entity first moves to the place where it died on the host. Its death is shown when it gets there. */
function die(entity: Entity, record: SentRecord, { entry }: FrameApply): void {
  guestNotes(entity).mpDying = true;
  entry.ev.push({ e: entity, se: record, aboard: entity.cargo });
  if (!entity.isBuilding) mpAddSample(entity, record, false);
}

// ---------------------------------------------------------------- what else there is to it

function takeUnit(unit: Unit, record: SentRecord, isNew: boolean): void {
  const members = (record.dead ? WRECK_MEMBERS : UNIT_MEMBERS)[unit.type];
  takeMembers(members, unit, record, isNew, mpIsOrdered(unit), mpFxLeadS());
  if (unit.side === match.localSide) mpGuestOrderSync(unit, record);
}

function takeBuilding(building: Building, record: SentRecord, isNew: boolean): void {
  const { constructing, upgradeLevel } = building;
  takeMembers(BUILDING_MEMBERS[building.type], building, record, isNew);
  if (isNew) return;
  if (constructing && !building.constructing) announceBuilt(building);
  if (building.upgradeLevel > upgradeLevel) announceUpgrade(building);
}
