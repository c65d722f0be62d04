/* For lists whose order means nothing: the last item replaces the one that is removed, so that none is shifted. */

export function dropAt<T>(list: T[], i: number): void {
  list[i] = list[list.length - 1];
  list.length--;
}

/** Removes an item that may be gone already; `near` is the index at which it should stand. */
export function takeOut<T>(list: T[], gone: T, near = -1): void {
  const at = list[near] === gone ? near : list.indexOf(gone);
  if (at >= 0) dropAt(list, at);
}
