/*
 * For lists whose order doesn't matter: the last item takes the place of the removed one, so no other item has to move.
 */

export function dropAt<T>(list: T[], i: number): void {
  list[i] = list[list.length - 1];
  list.length--;
}

/** Removes an item if the list still has it; `near` is the index at which the item probably is. */
export function takeOut<T>(list: T[], gone: T, near = -1): void {
  const at = list[near] === gone ? near : list.indexOf(gone);
  if (at >= 0) dropAt(list, at);
}
