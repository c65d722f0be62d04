/** The package brings no types of its own. */
declare module 'grid-index' {
  export default class GridIndex {
    constructor(extent: number, cells: number, padding: number);
    insert(key: number, x1: number, y1: number, x2: number, y2: number): void;
    query(x1: number, y1: number, x2: number, y2: number): number[];
  }
}
