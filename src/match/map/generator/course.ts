/**
 * The number of lists in the ring that sorts tiles by total cost. A single step must cost less than this, or two totals
 * would share a list.
 */
const RING = 8192;

const UNREACHED = 0x7fffffff;

/**
 * The cheapest way between two tiles over the eight neighbours, as the list of its tiles. Entering a tile costs
 * 5 times its price straight and 7 times diagonally. Tiles of equal total are taken in the order in which they
 * were filed, so every machine finds the same way.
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

/** Tiles filed under their total cost, first in, first out; each is filed at most once at a time. */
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

  /** Enters the neighbours of a tile, the straight ones first. */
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

  /** The first tile of a total, or -1. */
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
