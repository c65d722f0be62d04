/**
 * The body of a function that nobody has built yet. It gives the neutral answer, so that callers go on
 * as if the feature had nothing to say; `npm run pending` lists what is left.
 */
export function pending(name: string): void;
export function pending<T>(name: string, answer: T): T;
export function pending<T>(_name: string, answer?: T): T | undefined {
  return answer;
}
