import { distBetween } from '../world/geometry';
import type { Point } from '../world/records/geometry';

/** For up to this many aircraft, all ways to assign the places are tried. */
const EXACT_UP_TO = 7;

/**
 * Gives each aircraft one of the places, so that the flights are short in total and hardly cross; returns the index of
 * each aircraft's place.
 */
export function assignPlaces(aircraft: readonly Readonly<Point>[], places: readonly Readonly<Point>[]): number[] {
  const distances = aircraft.map((a) => places.map((place) => distBetween(place, a)));
  return aircraft.length <= EXACT_UP_TO ? leastTotal(distances) : nearestFirst(distances);
}

function leastTotal(distances: readonly (readonly number[])[]): number[] {
  let best: number[] = [];
  let bestSum = Number.POSITIVE_INFINITY;
  const tried: number[] = [];
  const go = (sum: number): void => {
    if (sum >= bestSum) return;
    const ways = distances[tried.length];
    if (!ways) {
      best = [...tried];
      bestSum = sum;
      return;
    }
    ways.forEach((distance, place) => {
      if (tried.includes(place)) return;
      tried.push(place);
      go(sum + distance);
      tried.pop();
    });
  };
  go(0);
  return best;
}

function nearestFirst(distances: readonly (readonly number[])[]): number[] {
  const pairs = distances.flatMap((ways, i) => ways.map((distance, place) => ({ i, place, distance })));
  // Pairs at the same distance keep their order.
  pairs.sort((a, b) => a.distance - b.distance);
  const placeOf: number[] = new Array(distances.length).fill(-1);
  const taken = new Set<number>();
  for (const { i, place } of pairs) {
    if (placeOf[i] !== -1 || taken.has(place)) continue;
    placeOf[i] = place;
    taken.add(place);
  }
  return placeOf;
}
