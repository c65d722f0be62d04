import { play, raiseArmies } from './robot';
import { notes, watch } from './witness';

/* What this tool adds to the page of every player, in reach as `rig`. */

const access = { watch, notes, play, raiseArmies };

declare global {
  var rig: typeof access;
}

globalThis.rig = access;
