import { markEliminated } from '../../match/combat/ending';
import { recallBuildings } from '../../match/vision/remembered-buildings';
import { getById } from '../../match/world/entity';
import { SLOT_SIDES } from '../../match/world/match-setup';
import { setOil } from '../../match/world/oil';
import type { RadiationCloud } from '../../match/world/records/strikes';
import { getLocalSlot } from '../../match/world/seats';
import { clock, field, fog, match } from '../../match/world/state';
import { teamKeyOf } from '../../match/world/teams';
import { isRecord } from '../../match/world/unchecked';
import { id, ifSound, listOf, number, numbers, oneOf, text } from '../checks';
import { machine, page } from '../hooks';
import { following, net } from '../net';
import type { SentSnapshot } from '../wire/snapshot';
import { mpGuestFeedbackFlush } from './announcements';
import { mpGameClockNote, mpNoteArrival } from './clocks';
import { mpFxDrain, mpFxOpen } from './event-queue';
import { takeGround } from './ground';
import { guestNotes } from './notes';
import { mpPromisedOil, mpSettleOrders } from './order-feedback';
import { type FrameApply, mpApplyRecord, mpRemove } from './reconcile';
import { takeResearch } from './research';
import { mpCheckStateHash, mpRequestResync } from './watchdogs';

/** Updates this guest's world from the host's snapshot. On a guest, nothing else adds or removes entities. */
export function mpApplySnapshot(snapshot: SentSnapshot): void {
  // Some snapshots come while the match is still loading.
  if (!clock.gameRunning) return;
  const now = machine.now();
  net.mpApplyCount++;
  mpNoteArrival(snapshot.ht, now);
  takeGround(snapshot);
  takeEntities(snapshot, now);
  takeOil(snapshot.slotOil);
  takeResearch(snapshot.techResearch);
  takeClouds(snapshot);
  takeTime(snapshot);
  noteElimination(snapshot.elimTeams);
  mpCheckStateHash(snapshot);
  clock.uiDirty = true;
}

// ---------------------------------------------------------------- who is there

function takeEntities(snapshot: SentSnapshot, now: number): void {
  const frame: FrameApply = { entry: mpFxOpen(snapshot, now), feedback: following.mpFeedback };
  // This comes first, since new buildings may stand where the removed ones stood.
  removeTheGone(snapshot);
  const settled = mpSettleOrders(snapshot);
  for (const record of snapshot.entities) mpApplyRecord(record, frame);
  // While these entities followed an order, parts of their last records were ignored. Now the records apply in full.
  for (const entity of settled) {
    const { mpSe } = guestNotes(entity);
    if (mpSe) mpApplyRecord(mpSe, frame);
  }
  applyKept(snapshot, frame);
  mpGuestFeedbackFlush(frame.feedback, snapshot.full === true || snapshot.reset === true);
  dropRemoved();
  mpFxDrain(now);
  // A reloaded page has forgotten the enemy buildings that the player had scouted.
  if (snapshot.reset === true) recallBuildings();
}

const isIdList = listOf(id);

/** An entity is removed when more than this many full snapshots in a row lack it: a few may lack it by mistake. */
const MOST_MISSES = 2;

function removeTheGone({ removed, reset, full, entities, keep }: SentSnapshot): void {
  for (const id of ifSound(removed, isIdList, [])) {
    const entity = getById(id);
    if (entity) mpRemove(entity);
  }
  if (reset === true || full === true) {
    const named = new Set(keep);
    for (const { id } of entities) named.add(id);
    for (const entity of field.entities) {
      if (named.has(entity.id)) guestNotes(entity).mpMissCount = 0;
      else if (reset === true || guestNotes(entity).mpMissCount++ >= MOST_MISSES) mpRemove(entity);
    }
  }
}

/**
 * Applies the last records of the entities in `keep` again, since these entities haven't changed. This works only if
 * the guest has received every snapshot with a `seq`. Relays may skip other snapshots, but never these.
 */
function applyKept({ seq, reset, keep }: SentSnapshot, frame: FrameApply): void {
  if (number(seq)) {
    const isNext = following.mpKeepSeq >= 0 && seq === following.mpKeepSeq + 1;
    following.mpKeepSeq = reset === true || isNext ? seq : -1;
  }
  let missing = 0;
  for (const id of keep) {
    const record = following.mpKeepSeq >= 0 && getById(id)?.guest?.mpSe;
    if (record) mpApplyRecord(record, frame);
    else missing++;
  }
  if (missing > 0 && mpRequestResync()) machine.log('keep list the guest cannot honour, requesting resync');
}

function dropRemoved(): void {
  // Removed entities are still in the list, but no longer in the map.
  if (field.entities.length === field.entityMap.size) return;
  field.entities = field.entities.filter(({ purge }) => !purge);
  // A radar may have been among them.
  fog.radarCacheDirty = true;
}

// ---------------------------------------------------------------- what else there is

/** Guests are told only their own team's oil. */
function takeOil(sent: unknown): void {
  if (!isRecord(sent)) return;
  for (const side of SLOT_SIDES) {
    const oil = sent[side];
    if (number(oil)) setOil(side, side === match.localSide ? oil - mpPromisedOil() : oil);
  }
}

type SentCloud = Pick<RadiationCloud, 'x' | 'y' | 'radius' | 'damage' | 'duration' | 'age' | 'seed'>;

const isCloudList = listOf(
  (sent): sent is SentCloud =>
    isRecord(sent) && numbers([sent.x, sent.y, sent.radius, sent.damage, sent.duration, sent.age, sent.seed]),
);

/** A snapshot without a list of clouds changes nothing, unless it is full: then there are no clouds. */
function takeClouds({ radClouds, full }: SentSnapshot): void {
  if (!isCloudList(radClouds)) {
    if (full === true) field.radiationClouds = [];
    return;
  }
  const rest = { dotTimer: 0, side: 'neutral', nuke: false, attackerId: 0 } as const;
  field.radiationClouds = radClouds.map((cloud) => ({ ...cloud, ...rest }));
}

const isSpeed = oneOf(0.5, 1, 2, 3);

/** Everybody plays at the host's speed. */
function takeTime({ gameTime, timeScale }: SentSnapshot): void {
  mpGameClockNote(gameTime);
  if (isSpeed(timeScale) && timeScale !== clock.timeScale) page.setGameSpeed?.(timeScale, true);
}

const isTeamList = listOf(text);

function noteElimination(teams: unknown): void {
  if (isTeamList(teams) && teams.includes(teamKeyOf(getLocalSlot()))) markEliminated();
}
