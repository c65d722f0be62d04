import { chooseMap } from '../../match/map/map-file';
import { setMapMode, setMapSize } from '../../match/map/map-mode';
import { setUp } from '../../match/sandbox/mode';
import { seatSandbox } from '../../match/sandbox/opening';
import type { DecodedScene } from '../../match/sandbox/scene';
import { clearSpawnAssignments } from '../../match/world/start-positions';
import { clock, match } from '../../match/world/state';
import { showSingleplayerSetup, startSingleplayer } from '../menus/main-menu';

/** The settings of the menus that are changed for a sandbox. */
type Lobby = Pick<
  typeof match,
  'gameSlots' | 'randomSpawns' | 'spawnAssignments' | 'loadedMapData' | 'mapMode' | 'mapSize'
>;

/** The menus' settings before the sandbox; null outside of one. */
let lobbyBefore: Lobby | null = null;

/** The main menu's SANDBOX button. */
export function showSandboxSetup(): void {
  const { gameSlots, randomSpawns, spawnAssignments, loadedMapData, mapMode, mapSize } = match;
  lobbyBefore = { gameSlots, randomSpawns, spawnAssignments, loadedMapData, mapMode, mapSize };
  match.sandboxMode = true;
  seatSandbox();
  clearSpawnAssignments();
  showSingleplayerSetup();
}

/** Starts the sandbox anew on the scene's ground, with all that stands on it. */
export function startScene(scene: DecodedScene): void {
  clock.gameRunning = false;
  setUp.scene = scene;
  setUp.fogOn = scene.view.fog;
  // The scene's ships may be where other maps need dry ground for a base.
  chooseMap({ ...scene.map, exact: true });
  // With the teams of the running sandbox there may be nobody to fight, and no match would start.
  seatSandbox();
  void startSingleplayer();
}

/** Puts back what the sandbox has changed. Called on every way to the main menu. */
export function leaveSandbox(): void {
  if (!lobbyBefore) return;
  // If the player has dropped the loaded map since then, it stays dropped, and the new size holds.
  const isMapGone = lobbyBefore.loadedMapData !== null && match.loadedMapData === null;
  const { mapSize } = match;
  Object.assign(match, lobbyBefore, isMapGone && { loadedMapData: null, mapSize });
  setMapSize(match.mapSize);
  setMapMode(match.mapMode);
  match.sandboxMode = false;
  setUp.scene = null;
  lobbyBefore = null;
}
