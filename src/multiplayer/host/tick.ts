import type { Entity } from '../../match/world/entity';
import { ToldRecords } from '../../match/world/records/guest-memory';
import { clock, field, sides } from '../../match/world/state';
import { hosting } from '../net';
import type { Tick } from '../records/host';
import { entityHash, serializeEntity } from '../wire/entity-records';
import { hundredths, thousandths, unlessEmpty } from '../wire/forms';
import { bombRecord, missileRecord, shellRecord } from '../wire/projectiles';
import { snapshotFrameCache } from '../wire/shared-tick';
import type { Snapshot } from '../wire/snapshot';
import { mpRecSame } from './fog-records';
import { mpEliminatedTeams } from './seats';

/** Records the world: every entity in a full tick, otherwise those that have changed. */
export function takeTick(isFull: boolean): Tick {
  const { entities, missiles, bombs, shells } = field;
  for (let i = 0; i < entities.length; i++) record(entities[i], isFull);
  return {
    common: {
      type: 'SNAPSHOT',
      // The moment of this pass of the frame loop. The current time would be wrong in a hidden window, which runs many
      // late passes at once.
      ht: clock.animTick * 1000,
      full: isFull || undefined,
      gameTime: thousandths(clock.gameTime),
      timeScale: clock.timeScale,
      elimTeams: isFull ? unlessEmpty(mpEliminatedTeams()) : undefined,
    },
    oil: { ...sides.slotOil },
    levels: JSON.stringify(sides.techResearch),
    flights: {
      missiles: missiles.map(missileRecord),
      bombs: bombs.map(bombRecord),
      shells: shells.map(shellRecord),
    },
    enemyMissiles: new Map(),
    events: { ...takeEvents(), radClouds: field.radiationClouds.map(cloudRecord) },
    cache: snapshotFrameCache(),
  };
}

/** A record that equals the one of the last full tick stays the same object, since records are compared by identity. */
function record(entity: Entity, isFull: boolean): void {
  const told = (entity.told ??= new ToldRecords());
  const state = entityHash(entity);
  const isNews = isFull || state !== told.mpToldState;
  told.mpToldState = state;
  told.mpRec = isNews ? serializeEntity(entity) : null;
  if (!isFull) return;
  if (!mpRecSame(told.mpRec, told.mpFullRec)) told.mpFullRec = told.mpRec;
  told.mpRec = told.mpFullRec;
}

/** The shots and impacts since the last tick. */
export function takeEvents(): Required<Pick<Snapshot, 'attacks' | 'impacts'>> {
  const { mpAttackEvents: attacks, mpImpactEvents: impacts } = hosting;
  hosting.mpAttackEvents = [];
  hosting.mpImpactEvents = [];
  return { attacks, impacts };
}

function cloudRecord({ x, y, radius, damage, duration, age, seed }: (typeof field.radiationClouds)[number]) {
  return { x: Math.round(x), y: Math.round(y), radius, damage, duration, age: hundredths(age), seed };
}
