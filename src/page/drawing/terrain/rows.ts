import { clamp01, ease } from '../../../match/world/numbers';
import { nHash } from './noise';

/**
 * Reads a smooth field along the pixel rows of a piece of ground. The bake needs hundreds of millions of values. When
 * they are read row by row, each costs one blend between two neighbours instead of four hashes and three blends.
 */
export interface RowReader {
  /**
   * Where the values come from. This is a separate record, so that all readers have the same shape: only then is
   * `valueAt` fast.
   */
  field: Field;
  /** The lattice column that the piece's first pixel lies in. */
  first: number;
  /**
   * For each pixel across the piece: the lattice point to its left, counted from `first`, and the weight of the next
   * point, 0 to 1.
   */
  column: Uint16Array;
  weight: Float32Array;
  /** The lattice row above the pixel row, the points of that row and of the next one, and the blend of both. */
  row: number;
  above: Float32Array;
  below: Float32Array;
  values: Float32Array;
}

interface Field {
  /** The world's pixel (x, y) lies at (x × scale + shiftX, y × scale + shiftY) on the lattice. */
  scale: number;
  shiftX: number;
  shiftY: number;
  lastColumn: number;
  lastRow: number;
  /** Whether the blend between two points is eased, as for noise, or linear, as for distances. */
  eased: boolean;
  /** Fills in the points of a lattice row from the column `first` on. */
  load(into: Float32Array, first: number, row: number): void;
}

/** Reads the noise `sn` at (x × frequency + shiftX, y × frequency + shiftY), for `width` pixels from `left` on. */
export function noiseRows(left: number, width: number, frequency: number, shiftX = 0, shiftY = 0): RowReader {
  const load: Field['load'] = (into, first, row) => {
    for (let i = 0; i < into.length; i++) into[i] = nHash(first + i, row);
  };
  const ends = { lastColumn: Infinity, lastRow: Infinity };
  return makeReader({ scale: frequency, shiftX, shiftY, ...ends, eased: true, load }, left, width);
}

/** Reads a grid of samples, each taken at the middle of its cell, and blends between them. */
export function gridRows(left: number, width: number, cells: Float32Array, columns: number, cellPx: number): RowReader {
  const load: Field['load'] = (into, first, row) => {
    const start = row * columns + first;
    into.set(cells.subarray(start, start + into.length));
  };
  const ends = { lastColumn: columns - 2, lastRow: cells.length / columns - 2 };
  return makeReader({ scale: 1 / cellPx, shiftX: -0.5, shiftY: -0.5, ...ends, eased: false, load }, left, width);
}

function makeReader(field: Field, left: number, width: number): RowReader {
  const column = new Uint16Array(width);
  const weight = new Float32Array(width);
  const first = pointBefore(left * field.scale + field.shiftX, field.lastColumn);
  for (let x = 0; x < width; x++) {
    const at = (left + x) * field.scale + field.shiftX;
    const point = pointBefore(at, field.lastColumn);
    column[x] = point - first;
    weight[x] = weigh(field.eased, at - point);
  }
  const line = () => new Float32Array(column[width - 1] + 2);
  return { field, first, column, weight, row: -1, above: line(), below: line(), values: line() };
}

function pointBefore(at: number, last: number): number {
  return Math.min(Math.max(Math.floor(at), 0), last);
}

function weigh(eased: boolean, share: number): number {
  const t = clamp01(share);
  return eased ? ease(t) : t;
}

/** Prepares the reader for the world's pixel row `y`. */
export function goToRow(reader: RowReader, y: number): void {
  const { field, first } = reader;
  const at = y * field.scale + field.shiftY;
  const row = pointBefore(at, field.lastRow);
  if (row !== reader.row) {
    field.load(reader.above, first, row);
    field.load(reader.below, first, row + 1);
    reader.row = row;
  }
  const t = weigh(field.eased, at - row);
  const { above, below, values } = reader;
  for (let i = 0; i < values.length; i++) values[i] = above[i] + (below[i] - above[i]) * t;
}

/** The value at a pixel of the current row. `x` is counted from the piece's left edge. */
export function valueAt(reader: RowReader, x: number): number {
  const { values } = reader;
  const column = reader.column[x];
  const left = values[column];
  return left + (values[column + 1] - left) * reader.weight[x];
}
