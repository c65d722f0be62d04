import type { BuildingPalette } from '../types';

/** The shades of a side's buildings, by the colour index of its seat. */
// biome-ignore format: a row a colour
export const bCols: readonly Readonly<BuildingPalette>[] = [
  { base: '#1b3354', mid: '#224577', lite: '#4a8fcc', acc: '#88ccff', roof: '#162840', dark: '#0d1e33', win: '#aaddff' },
  { base: '#1b4a2a', mid: '#226a35', lite: '#4acc5a', acc: '#88ffaa', roof: '#163828', dark: '#0d2a15', win: '#aaffcc' },
  { base: '#4a1010', mid: '#6e1818', lite: '#cc4444', acc: '#ffaa44', roof: '#350c0c', dark: '#280808', win: '#ffcc88' },
  { base: '#2e1b54', mid: '#442277', lite: '#8a4acc', acc: '#cc88ff', roof: '#201640', dark: '#140d33', win: '#ddaaff' },
  { base: '#4a2a10', mid: '#6e3b18', lite: '#cc7733', acc: '#ffaa55', roof: '#35200c', dark: '#281508', win: '#ffcc88' },
  { base: '#104a4a', mid: '#186e6e', lite: '#33b8b8', acc: '#66eedd', roof: '#0c3535', dark: '#082828', win: '#88ffee' },
  { base: '#3a3a10', mid: '#555518', lite: '#aaaa33', acc: '#dddd66', roof: '#2a2a0c', dark: '#1e1e08', win: '#eeee88' },
  { base: '#4a1035', mid: '#6e1850', lite: '#cc4488', acc: '#ff88bb', roof: '#350c28', dark: '#280818', win: '#ffaadd' },
];
