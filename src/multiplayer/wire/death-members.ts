import type { Entity, Unit } from '../../match/world/entity';
import type { CrashMode, NavalDeathOutcome } from '../../match/world/records/effects';
import { hundredths, type Listener, tenths } from './telling';

/** A fall or a sinking that is over, or that never was, is still told in the record that tells of the death. */
const NEWS_SECONDS = 0.4;

/**
 * What guests need to play a death as their host saw it. The cause and the way of the body travel; blood, fragments and
 * fire are drawn by chance on every machine.
 */
export function tellDeath(entity: Entity, to: Listener): void {
  tellCause(entity, to);
  if (entity.isBuilding) return;
  tellSlide(entity, to);
  const isNews = entity.deadTimer < NEWS_SECONDS;
  if (entity.airDeath && (isNews || entity.crashAlt > 0)) tellFall(entity, entity.airDeath.mode, to);
  if (entity.navalDeath && (isNews || entity.sinkT < entity.sinkTime)) tellSinking(entity, entity.navalDeath.mode, to);
}

function tellCause({ deathKind, deathCtx }: Entity, to: Listener): void {
  to.later('dk', deathKind ?? undefined);
  if (deathCtx?.ox == null || deathCtx.oy == null) return;
  to.later('dox', Math.round(deathCtx.ox));
  to.later('doy', Math.round(deathCtx.oy));
  to.later('dp', tenths(deathCtx.power));
}

function tellSlide({ corpseVX, corpseVY, corpseZ, corpseVZ, corpseLanded }: Unit, to: Listener): void {
  to.later('dvx', tenths(corpseVX) || undefined);
  to.later('dvy', tenths(corpseVY) || undefined);
  if (corpseLanded || (corpseZ <= 0 && corpseVZ === 0)) return;
  to.later('dz', tenths(corpseZ));
  to.later('dvz', tenths(corpseVZ));
}

/** Who meets the aircraft half-way down goes on from where it is. */
function tellFall(plane: Unit, mode: CrashMode, to: Listener): void {
  to.later('cm', mode);
  to.later('cf', hundredths(plane.crashFall));
  to.later('cvx', tenths(plane.crashVX));
  to.later('cvy', tenths(plane.crashVY));
  to.later('cs', hundredths(plane.crashSpin));
  to.later('cbank', hundredths(plane.crashBank));
  to.later('ct', hundredths(plane.crashT));
}

/** The heel follows from the time. */
function tellSinking(ship: Unit, mode: NavalDeathOutcome['mode'], to: Listener): void {
  to.later('sm', mode);
  to.later('sd', hundredths(ship.sinkTime));
  to.later('sl', hundredths(ship.sinkListTarget));
  to.later('slr', hundredths(ship.sinkListRate));
  to.later('sb', ship.sinkBowFirst ? 1 : 0);
  to.later('st', hundredths(ship.sinkT));
}
