import { spreadOf } from '../bench/figures';
import type { Notes, Standing, World } from './witness';

/** By how much the guests' worlds differ from the host's. */
interface Apart {
  /** Entities that guests lacked, and entities that they shouldn't have had, both summed up over all full snapshots. */
  missing: number;
  extra: number;
  /** Entities with wrong hit points, added up in the same way. */
  hp: number;
  /** 95 of 100 entities are shown at most this far from their true place. */
  positionPx: number;
}

export function compareWorlds(host: Notes, guests: Notes[]): Apart {
  const worlds = new Map(host.worlds.map((world) => [world.ht, world]));
  const holdings = guests.flatMap((guest) => guest.holdings);
  const held = pairUp(worlds, holdings);
  const shown = pairUp(
    worlds,
    guests.flatMap((guest) => guest.pictures),
  );
  return {
    missing: holdings.reduce((sum, { missing }) => sum + missing.length, 0),
    extra: holdings.reduce((sum, { extra }) => sum + extra.length, 0),
    hp: held.filter(([truth, told]) => truth.hp !== told.hp).length,
    positionPx: spreadOf(shown.map(([truth, seen]) => Math.hypot(truth.x - seen.x, truth.y - seen.y))).p95,
  };
}

/** Pairs what a guest has of each entity with what the host had of it at the same moment. */
function pairUp(worlds: Map<number, World>, seen: World[]): [truth: Standing, seen: Standing][] {
  return seen.flatMap(({ ht, living }) => {
    const truths = new Map(worlds.get(ht)?.living.map((one) => [one.id, one]));
    return living.flatMap((one): [Standing, Standing][] => {
      const truth = truths.get(one.id);
      return truth ? [[truth, one]] : [];
    });
  });
}
