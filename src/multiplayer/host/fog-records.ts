import type { Building, Entity } from '../../match/world/entity';
import { ToldRecords } from '../../match/world/records/guest-memory';
import type { EntityRecord } from '../../match/world/records/guest-records';
import { serializeEntity } from '../wire/entity-records';

/*
 * What teams are told about their enemies. Records are compared by identity, so `mpEnemyView` returns the old object as
 * long as nothing in it has changed.
 */

/** An entity's record in the present tick. If the entity hasn't changed, its record is made only when it is needed. */
export function recordOf(entity: Entity): EntityRecord {
  return entity.told?.mpRec ?? serializeEntity(entity);
}

/** What a team remembers of a building: how it looks from outside. */
const MP_FOG_REC_KEEP = [
  'id',
  'type',
  'x',
  'y',
  'hp',
  'side',
  'state',
  'facingAngle',
  'isBuilding',
  'dead',
  'dk',
  'dox',
  'doy',
  'dp',
  'constructing',
  'constructProgress',
  'powered',
  'upgradeLevel',
] as const satisfies readonly (keyof EntityRecord)[];

/** What a team remembers of an enemy building that it has just lost sight of: no queues, no timers, no stocks. */
export function mpFogRecOf(building: Building): EntityRecord {
  const record = recordOf(building);
  return Object.fromEntries(
    MP_FOG_REC_KEEP.filter((name) => record[name] !== undefined).map((name) => [name, record[name]]),
  ) as unknown as EntityRecord;
}

/** The members with orders and plans, which enemies must not learn. */
const SECRETS = ['researchQueue', 'sq', 'cb', 'aw', 'awr', 'rallyPoint', 'rallyPath', 'ao'] as const;

/** What a team is told about an enemy that it sees. */
export function mpEnemyView(entity: Entity): EntityRecord {
  const record = recordOf(entity);
  if (!hidesPlans(record)) return record;
  const told = (entity.told ??= new ToldRecords());
  if (told.mpEnSrc !== record) {
    const view = withoutPlans(record);
    told.mpEnSrc = record;
    if (!mpRecSame(view, told.mpEnRec)) told.mpEnRec = view;
  }
  return told.mpEnRec!;
}

function hidesPlans(record: EntityRecord): boolean {
  return SECRETS.some((name) => record[name] !== undefined) || isMixed(record.trainQueue);
}

/** Whether a queue holds several types: enemies may see only the first one and the queue's length. */
function isMixed(queue: EntityRecord['trainQueue']): boolean {
  return queue?.some((type) => type !== queue[0]) ?? false;
}

function withoutPlans(record: EntityRecord): EntityRecord {
  const view = { ...record };
  for (const name of SECRETS) delete view[name];
  if (isMixed(view.trainQueue)) view.trainQueue = view.trainQueue!.map((_, _i, [first]) => first);
  return view;
}

/** Whether two records have equal contents, including nested records and lists. */
export function mpRecSame(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false;
  let members = 0;
  for (const name in one) {
    members++;
    if (!mpRecSame(one[name as never], other[name as never])) return false;
  }
  for (const _name in other) members--;
  return members === 0;
}
