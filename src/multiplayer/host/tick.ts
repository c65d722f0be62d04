import type { Entity } from '../../match/world/entity';
import { ToldRecords } from '../../match/world/records/guest-memory';
import { clock, field, ground, match, sides } from '../../match/world/state';
import { hosting } from '../net';
import { mpEliminatedTeams } from '../session/match-end';
import { entityHash, serializeEntity } from '../wire/entity-records';
import { hundredths, thousandths, unlessEmpty } from '../wire/forms';
import { bombRecord, type MissileRecord, missileRecord, shellRecord } from '../wire/projectiles';
import { type FrameCache, snapshotFrameCache } from '../wire/shared-tick';
import type { SentGround, Snapshot } from '../wire/snapshot';
import { mpRecSame } from './fog-records';

/** The world at one moment, from which every team's frame is made. What has changed of the entities stands on them. */
export interface Tick {
  /** What everybody is told alike. */
  common: Pick<Snapshot, 'type' | 'ht' | 'full' | 'gameTime' | 'timeScale' | 'elimTeams'>;
  /** Everybody's: the match goes on spending while the last frames of the tick are made. */
  oil: Snapshot['slotOil'];
  /** All levels of research as one text, which shows when they change. */
  levels: string;
  flights: Required<Pick<Snapshot, 'missiles' | 'bombs' | 'shells'>>;
  /** The missiles as enemies are told of them, as far as any is. */
  enemyMissiles: Map<MissileRecord, MissileRecord>;
  events: Required<Pick<Snapshot, 'attacks' | 'impacts' | 'radClouds'>>;
  cache: FrameCache;
  /** Made when the first guest needs it. */
  ground?: SentGround;
}

/** Takes down the world; a full tick tells it whole. */
export function takeTick(isFull: boolean): Tick {
  const { entities, missiles, bombs, shells } = field;
  for (let i = 0; i < entities.length; i++) record(entities[i], isFull);
  return {
    common: {
      type: 'SNAPSHOT',
      // The moment of the pass, not the present: a hidden host makes up for many passes at once.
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

/** A record that is the same as in the last full tick stays the same object: by that alone one sees it. */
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

/** The ground as a guest needs it to draw the same. */
export function groundRecord(): SentGround {
  const { islandP1X, islandP1Y, islandP2X, islandP2Y, islandSlotPos, islandBasePos } = ground;
  return {
    tileMap: Array.from(ground.tileMap!),
    mapSeed: match.currentMapSeed,
    moreOcean: match.moreOcean,
    islandMaps: match.islandMaps,
    islandP1X,
    islandP1Y,
    islandP2X,
    islandP2Y,
    islandSlotPos,
    islandBasePos,
    seaOil: [...ground.seaOilTiles],
  };
}
