/**
 * Open tiles are sorted by total cost into this many lists, which form a ring. One step must cost less than this:
 * otherwise, tiles with different totals would share a list.
 */
const RING = 8192;

const UNREACHED = 0x7fffffff;

/**
 * The cheapest way between two tiles, as a list of tiles. A straight step costs 5 times the price of the tile that it
 * enters, a diagonal step 7 times. Tiles with the same total cost are handled in the order in which they were added, so
 * every machine finds the same way.
 */
export function cheapestWay(prices: Uint16Array, size: number, from: number, to: number): number[] {
  const search = new Search(prices, size);
  search.enter(from, from, 0);
  for (let total = 0; ; total++) {
    for (let tile = search.take(total); tile >= 0; tile = search.take(total)) {
      if (tile === to) return search.wayTo(to);
      search.spread(tile, total);
    }
  }
}

/** Sorts tiles into lists by their total cost. A tile is in one list at most, and each list is first in, first out. */
class Search {
  private readonly totals: Int32Array;
  private readonly previous: Int32Array;
  private readonly heads = new Int32Array(RING).fill(-1);
  private readonly tails = new Int32Array(RING).fill(-1);
  private readonly before: Int32Array;
  private readonly after: Int32Array;

  constructor(
    private readonly prices: Uint16Array,
    private readonly size: number,
  ) {
    this.totals = new Int32Array(prices.length).fill(UNREACHED);
    this.previous = new Int32Array(prices.length);
    this.before = new Int32Array(prices.length);
    this.after = new Int32Array(prices.length);
  }

  /** Adds the neighbours of a tile to the lists, diagonal ones last. */
  spread(tile: number, total: number): void {
    const { prices, size } = this;
    const x = tile % size;
    const left = x > 0;
    const right = x < size - 1;
    const up = tile >= size;
    const down = tile + size < prices.length;
    if (right) this.enter(tile + 1, tile, total + 5 * prices[tile + 1]);
    if (left) this.enter(tile - 1, tile, total + 5 * prices[tile - 1]);
    if (down) this.enter(tile + size, tile, total + 5 * prices[tile + size]);
    if (up) this.enter(tile - size, tile, total + 5 * prices[tile - size]);
    if (down && right) this.enter(tile + size + 1, tile, total + 7 * prices[tile + size + 1]);
    if (down && left) this.enter(tile + size - 1, tile, total + 7 * prices[tile + size - 1]);
    if (up && right) this.enter(tile - size + 1, tile, total + 7 * prices[tile - size + 1]);
    if (up && left) this.enter(tile - size - 1, tile, total + 7 * prices[tile - size - 1]);
  }

  enter(tile: number, previous: number, total: number): void {
    const known = this.totals[tile];
    if (total >= known) return;
    if (known !== UNREACHED) this.remove(tile, known % RING);
    this.totals[tile] = total;
    this.previous[tile] = previous;
    const list = total % RING;
    const tail = this.tails[list];
    this.before[tile] = tail;
    this.after[tile] = -1;
    if (tail < 0) this.heads[list] = tile;
    else this.after[tail] = tile;
    this.tails[list] = tile;
  }

  /** Removes and returns the first tile with this total cost; -1 when there is none. */
  take(total: number): number {
    const list = total % RING;
    const tile = this.heads[list];
    if (tile >= 0) this.remove(tile, list);
    return tile;
  }

  wayTo(to: number): number[] {
    const way = [to];
    for (let tile = to; this.previous[tile] !== tile; way.push(tile)) tile = this.previous[tile];
    return way.reverse();
  }

  private remove(tile: number, list: number): void {
    const before = this.before[tile];
    const after = this.after[tile];
    if (before < 0) this.heads[list] = after;
    else this.after[before] = after;
    if (after < 0) this.tails[list] = before;
    else this.before[after] = before;
  }
}
