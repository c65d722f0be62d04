import { play, raiseArmies } from './robot';
import { noteAnew, notes, watch } from './witness';

/* The functions that this tool adds to the page of every player, as `rig`. */

const access = { watch, notes, noteAnew, play, raiseArmies };

declare global {
  var rig: typeof access;
}

globalThis.rig = access;
