import { peaceActive } from '../../world/peace';
import { match } from '../../world/state';
import { notesOn } from '../notes';
import type { Turn } from '../turn';
import { aiTransportsOf, dropAtHome, landAll, unloadWrecks } from './transports/landing';
import { launchHawks, launchTogether, releaseEscorts } from './transports/launching';
import { loadHawk, loadLandingCraft } from './transports/loading';

/*
 * Troops cross water and fly over defences in two kinds of transport: landing craft and transport aircraft. Transports
 * load near the base, leave for the enemy building that is best for a landing, and come home for the next load.
 */

/**
 * Seconds between two checks of the transports on a land map, and on an island map, where land units need transports to
 * attack.
 */
const EVERY_S = 15;
const ISLAND_EVERY_S = 6;

/** Whether transports may load and launch: not in phase 1 or in peace, and for a turtle only after its rage wave. */
function isCrossing({ phase, pDef, crossingOpen }: Turn): boolean {
  return phase >= 2 && !peaceActive() && (!pDef.turtle || crossingOpen);
}

/** Loads transports and sends them out. Runs every turn, but acts only every few seconds. */
export function loadTransports(t: Turn): void {
  const { military } = t;
  if (!isCrossing(t)) return;
  military.transportTimer += t.dt;
  if (military.transportTimer < (match.islandMaps ? ISLAND_EVERY_S : EVERY_S)) return;
  military.transportTimer = 0;
  releaseEscorts(t);
  const transports = aiTransportsOf(t.units);
  if (transports.length === 0) return;
  const fit = transports.filter((transport) => !notesOn(transport).aiRetreating);
  // On a land map, landing craft are used only if they already carry troops, or after water has stopped an attack.
  const isWanted = match.islandMaps || military.crossWaterSuppressions > 0;
  const craft = fit.filter(({ type, cargo }) => type === 'ACV' && (isWanted || cargo?.length));
  launchTogether(
    t,
    craft.filter((acv) => !loadLandingCraft(t, acv)),
  );
  const hawks = fit.filter(({ type }) => type === 'THUNDERHAWK');
  for (const hawk of hawks) loadHawk(t, hawk);
  launchHawks(t, hawks);
}

/** Lands, drops or recalls the transports under way. Runs every turn. */
export function landTransports(t: Turn): void {
  const transports = aiTransportsOf(t.units);
  if (transports.length === 0) return;
  const isOpen = isCrossing(t);
  if (!isOpen) dropAtHome(t, transports);
  landAll(t, transports, isOpen);
  unloadWrecks(t, transports);
}
