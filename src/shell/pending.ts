/** The body of a shell function that nobody has built yet, like its namesake of the match; `npm run pending` finds it. */
export function pending<T>(_name: string, answer: T): T {
  return answer;
}
