import { _nHash, clamp01, ease } from './noise';

/**
 * A smooth field, read along the pixel rows of the ground. The bake asks for hundreds of millions of values; walking
 * row by row, each costs one blend between two neighbours instead of four hashes and three blends.
 */
export interface RowReader {
  /** Kept apart: `valueAt` is only quick while all readers look alike to the engine. */
  field: Field;
  /** For each pixel: the lattice point to its left, and how far it is on its way to the next. */
  column: Uint16Array;
  weight: Float32Array;
  /** The lattice rows above and below the pixel row, and their blend. */
  row: number;
  above: Float32Array;
  below: Float32Array;
  values: Float32Array;
}

interface Field {
  /** Lattice points per pixel, and where the first one lies. */
  scale: number;
  shiftX: number;
  shiftY: number;
  lastRow: number;
  /** Noise eases from point to point; a distance runs straight. */
  eased: boolean;
  load(row: number, into: Float32Array): void;
}

/** `_sn` at (x × frequency + shiftX, y × frequency + shiftY). */
export function noiseRows(widthPx: number, frequency: number, shiftX = 0, shiftY = 0): RowReader {
  const columns = Math.ceil(widthPx * frequency + shiftX) + 2;
  const load = (row: number, into: Float32Array) => {
    for (let x = 0; x < columns; x++) into[x] = _nHash(x, row);
  };
  return makeReader({ scale: frequency, shiftX, shiftY, lastRow: Infinity, eased: true, load }, columns, widthPx);
}

/** A grid of samples that stand for the middles of their cells, blended between them. */
export function gridRows(widthPx: number, cells: Float32Array, columns: number, cellPx: number): RowReader {
  const lastRow = cells.length / columns - 2;
  const load = (row: number, into: Float32Array) => into.set(cells.subarray(row * columns, (row + 1) * columns));
  const field = { scale: 1 / cellPx, shiftX: -0.5, shiftY: -0.5, lastRow, eased: false, load };
  return makeReader(field, columns, widthPx);
}

function makeReader(field: Field, columns: number, widthPx: number): RowReader {
  const column = new Uint16Array(widthPx);
  const weight = new Float32Array(widthPx);
  for (let x = 0; x < widthPx; x++) {
    const at = x * field.scale + field.shiftX;
    column[x] = Math.min(Math.max(Math.floor(at), 0), columns - 2);
    weight[x] = weigh(field.eased, at - column[x]!);
  }
  const line = () => new Float32Array(columns);
  return { field, column, weight, row: -1, above: line(), below: line(), values: line() };
}

function weigh(eased: boolean, share: number): number {
  const t = clamp01(share);
  return eased ? ease(t) : t;
}

/** Makes ready for the pixel row `y`. */
export function goToRow(reader: RowReader, y: number): void {
  const { field } = reader;
  const at = y * field.scale + field.shiftY;
  const row = Math.min(Math.max(Math.floor(at), 0), field.lastRow);
  if (row !== reader.row) {
    field.load(row, reader.above);
    field.load(row + 1, reader.below);
    reader.row = row;
  }
  const t = weigh(field.eased, at - row);
  const { above, below, values } = reader;
  for (let i = 0; i < values.length; i++) values[i] = above[i]! + (below[i]! - above[i]!) * t;
}

/** The value at a pixel of the present row. */
export function valueAt(reader: RowReader, x: number): number {
  const { values } = reader;
  const column = reader.column[x]!;
  const left = values[column]!;
  return left + (values[column + 1]! - left) * reader.weight[x]!;
}
