import type { Entity, Fallen } from '../../match/world/entity';
import { fallen } from '../../match/world/entity';
import type { Death } from '../../match/world/records/death';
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
  if (entity.isBuilding || !entity.death) return;
  const body = fallen(entity);
  tellSlide(body.death, to);
  const isNews = entity.deadTimer < NEWS_SECONDS;
  if (body.death.airDeath && (isNews || body.death.crashAlt > 0)) tellFall(body, body.death.airDeath.mode, to);
  if (body.death.navalDeath && (isNews || body.death.sinkT < body.death.sinkTime))
    tellSinking(body, body.death.navalDeath.mode, to);
}

function tellCause({ deathKind, deathCtx }: Entity, to: Listener): void {
  to.later('dk', deathKind ?? undefined);
  if (deathCtx?.ox == null || deathCtx.oy == null) return;
  to.later('dox', Math.round(deathCtx.ox));
  to.later('doy', Math.round(deathCtx.oy));
  to.later('dp', tenths(deathCtx.power));
}

function tellSlide({ corpseVX, corpseVY, corpseZ, corpseVZ, corpseLanded }: Death, to: Listener): void {
  to.later('dvx', tenths(corpseVX) || undefined);
  to.later('dvy', tenths(corpseVY) || undefined);
  if (corpseLanded || (corpseZ <= 0 && corpseVZ === 0)) return;
  to.later('dz', tenths(corpseZ));
  to.later('dvz', tenths(corpseVZ));
}

/** Who meets the aircraft half-way down goes on from where it is. */
function tellFall(plane: Fallen, mode: CrashMode, to: Listener): void {
  to.later('cm', mode);
  to.later('cf', hundredths(plane.death.crashFall));
  to.later('cvx', tenths(plane.death.crashVX));
  to.later('cvy', tenths(plane.death.crashVY));
  to.later('cs', hundredths(plane.death.crashSpin));
  to.later('cbank', hundredths(plane.death.crashBank));
  to.later('ct', hundredths(plane.death.crashT));
}

/** The heel follows from the time. */
function tellSinking(ship: Fallen, mode: NavalDeathOutcome['mode'], to: Listener): void {
  to.later('sm', mode);
  to.later('sd', hundredths(ship.death.sinkTime));
  to.later('sl', hundredths(ship.death.sinkListTarget));
  to.later('slr', hundredths(ship.death.sinkListRate));
  to.later('sb', ship.death.sinkBowFirst ? 1 : 0);
  to.later('st', hundredths(ship.death.sinkT));
}
