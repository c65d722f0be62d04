import { openSandbox } from '../../src/match/sandbox/opening';
import { beginWorld, layGround, setUpSkirmish } from '../../src/match/start';
import { initGame_placeBases } from '../../src/match/start-bases';
import { stepHeadlessMatch } from '../../src/match/step';
import { T_GRASS, T_WATER } from '../../src/match/world/match-setup';
import type { LoadedMap } from '../../src/match/world/records/ground';
import { clock, match } from '../../src/match/world/state';

const SIZE = 160;

/** The first column of the sea. All columns west of it are land. */
export const COAST = 80;

const COASTAL: LoadedMap = {
  name: 'Coast',
  width: SIZE,
  height: SIZE,
  tileData: Uint8Array.from({ length: SIZE * SIZE }, (_, i) => (i % SIZE < COAST ? T_GRASS : T_WATER)),
  seaOil: [],
};

/** Starts a sandbox as the page does, on a coast or on the ground of a scene. */
export function startSandbox(map = COASTAL): void {
  setUpSkirmish({ localSide: 'player' });
  match.sandboxMode = true;
  match.loadedMapData = { ...map, exact: true };
  beginWorld(1);
  layGround();
  initGame_placeBases();
  openSandbox();
  clock.gameRunning = true;
}

export function play(seconds: number): void {
  for (let left = Math.round(seconds * 60); left > 0; left--) stepHeadlessMatch();
}
