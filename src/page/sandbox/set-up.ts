import { chooseMap } from '../../match/map/map-file';
import { setMapSize } from '../../match/map/map-mode';
import { setUp } from '../../match/sandbox/mode';
import { seatSandbox } from '../../match/sandbox/opening';
import type { DecodedScene } from '../../match/sandbox/scene';
import { clock, match } from '../../match/world/state';
import { showSingleplayerSetup, startSingleplayer } from '../menus/main-menu';

/** The menu settings that a sandbox changes. */
type Lobby = Pick<typeof match, 'gameSlots' | 'randomSpawns' | 'loadedMapData' | 'mapSize'>;

/** The menu settings from before the sandbox; null outside a sandbox. */
let lobbyBefore: Lobby | null = null;

/** For the main menu's button SANDBOX. */
export function showSandboxSetup(): void {
  const { gameSlots, randomSpawns, loadedMapData, mapSize } = match;
  lobbyBefore = { gameSlots, randomSpawns, loadedMapData, mapSize };
  match.sandboxMode = true;
  seatSandbox();
  showSingleplayerSetup();
}

/** Starts the sandbox anew with the scene's map and everything on it. */
export function startScene(scene: DecodedScene): void {
  clock.gameRunning = false;
  setUp.scene = scene;
  setUp.fogOn = scene.view.fog;
  // Without `exact`, water at the map's bases would become land, and the scene may have ships there.
  chooseMap({ ...scene.map, exact: true });
  // Resets the teams: if all sides of the running sandbox were allies, no match would start.
  seatSandbox();
  void startSingleplayer();
}

/** Restores the menu settings from before the sandbox. Called on every way to the main menu. */
export function leaveSandbox(): void {
  if (!lobbyBefore) return;
  // If the player removed the loaded map after opening the sandbox, it stays removed, and the present map size is kept.
  const isMapGone = lobbyBefore.loadedMapData !== null && match.loadedMapData === null;
  const { mapSize } = match;
  Object.assign(match, lobbyBefore, isMapGone && { loadedMapData: null, mapSize });
  setMapSize(match.mapSize);
  match.sandboxMode = false;
  setUp.scene = null;
  lobbyBefore = null;
}
