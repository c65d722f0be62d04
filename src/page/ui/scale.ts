import { options } from '../../match/world/state';

/** The top bar's height in layout pixels; the playfield starts below it. */
export const HUD_H = 36;

const FORCED_SCALES = ['ui-small', 'ui-medium', 'ui-large', 'ui-xlarge'];
/** At each of these window widths, the automatic scale goes up by one step. */
const SCALE_STEPS_PX = [1400, 1800, 2400];
const SIDEBAR_W = [220, 240, 300, 380];
const PANEL_H = [150, 170, 200, 240];
const INTERFACE_SIZE = [1, 1.2, 1.4, 1.8];

/** The UI scale in force, 0 to 3: the player's choice, else by the window's width. */
function uiScaleIdx(): number {
  const forced = FORCED_SCALES.findIndex((name) => document.body.classList.contains(name));
  return forced >= 0 ? forced : SCALE_STEPS_PX.filter((width) => window.innerWidth >= width).length;
}

/** The build menu's width. */
export function getSidebarW(): number {
  return SIDEBAR_W[uiScaleIdx()];
}

/** The bottom panel's height. */
export function getPanelH(): number {
  return PANEL_H[uiScaleIdx()];
}

/**
 * How much larger the panels are than on a small screen. Texts on the map and the initial zoom grow by the same factor.
 */
export function interfaceSize(): number {
  return INTERFACE_SIZE[uiScaleIdx()];
}

/** How many pixels the playfield draws for one layout pixel. */
export function hiDpiScale(): number {
  return options.hiDpiRendering ? Math.min(2, Math.max(1, window.devicePixelRatio || 1)) : 1;
}
