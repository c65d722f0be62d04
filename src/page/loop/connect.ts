import { hooks } from '../../match/world/hooks';
import { mpRecordAttack, mpRecordImpact } from '../../multiplayer/host/events';
import { announceResult } from '../../multiplayer/host/result';
import { seatSees } from '../../multiplayer/host/team-vision';
import { mpSend } from '../../multiplayer/line';
import { net } from '../../multiplayer/net';
import { coPresenceOrder } from '../../multiplayer/session/co-presence';
import { bakeBuildingGhost, releaseBuildingGhost } from '../drawing/impostors/ghosts';
import { bastionFootfall } from '../drawing/rigs/bastion/footprints';
import { vsReady } from '../drawing/sprites/vehicle-sheets';
import { updateFogCanvas } from '../drawing/terrain/fog';
import { isGroundPictureSound, keepGroundPicture, restoreGroundPicture } from '../drawing/terrain/kept-ground';
import { noteBaseAlert, noteBuildingHit } from '../hud/base-alerts';
import { aiChatShow } from '../hud/chat-feed';
import { rebuildOrderPanel } from '../hud/order-panel';
import { showEndScreen } from '../menus/end-screen';
import * as explosions from '../sound/explosions';
import * as gunfire from '../sound/gunfire';
import { playUI } from '../sound/interface-tones';
import * as launches from '../sound/launches';
import * as voices from '../sound/voices';
import { whileDialogIsOpen } from '../ui/file-dialog';
import { showNotification } from '../ui/toasts';

/** Hooks that may be missing: the first two while the opponents' log is off, the others outside the desktop window. */
type Occasional = 'aiLog' | 'aiConsole' | 'saveMapText' | 'loadMapText';

/** Connects the hooks of the match to this page. The compiler reports a hook that is missing here. */
export function connectPage(): void {
  Object.assign(hooks, {
    now: () => performance.now(),
    freshSeed,

    showNotification,
    rebuildOrderPanel,
    noteBaseAlert,
    noteBuildingHit,
    aiChatShow,
    // `alert` freezes the page: without the wait, a dialog that has just been closed would stay visible.
    alertPlayer: (text) => requestAnimationFrame(() => setTimeout(() => window.alert(text))),
    showEndScreen,
    bastionFootfall,
    vehicleSheetReady: vsReady,

    announceResult,
    announceInChat: (text) => mpSend({ type: 'CHAT', text }),
    sendAiChat: (side, text, toTeam) => mpSend({ type: 'AI_CHAT', side, text, team: toTeam || undefined }),
    recordAttack: mpRecordAttack,
    recordImpact: mpRecordImpact,
    seatSees,
    appliedSnapshots: () => net.mpApplyCount,
    coPresenceOrder,

    keepGroundPicture,
    isGroundPictureSound,
    restoreGroundPicture,
    updateFogCanvas,
    bakeBuildingGhost,
    releaseBuildingGhost,

    playShot: gunfire.playShot,
    playDeathrayShot: gunfire.playDeathrayShot,
    playPrismShot: gunfire.playPrismShot,
    playSniperShot: gunfire.playSniperShot,
    playArtilleryTowerShot: gunfire.playArtilleryTowerShot,
    playSpiderShellSound: gunfire.playSpiderShellSound,
    playExplosion: explosions.playExplosion,
    playMissileImpact: explosions.playMissileImpact,
    playTorpedoHit: explosions.playTorpedoHit,
    playShadowDroneBuzz: explosions.playShadowDroneBuzz,
    playMissileLaunch: launches.playMissileLaunch,
    playNavalMissileLaunch: launches.playNavalMissileLaunch,
    playInterceptorLaunch: launches.playInterceptorLaunch,
    playMissileShieldLaunch: launches.playMissileShieldLaunch,
    playTacticalLaunch: launches.playTacticalLaunch,
    playSAMLaunch: launches.playSAMLaunch,
    playSpiderMissileSound: launches.playSpiderMissileSound,
    recordLaunch: launches.sndRecordLaunch,
    playSquelch: voices.playSquelch,
    playCivMumble: voices.playCivMumble,
    updateCivMumble: voices.updateCivMumble,
    stopCivMumble: voices.stopCivMumble,
    playResearchComplete: voices.playResearchComplete,
    playMissileIncoming: voices.playMissileIncoming,
    playUI,
  } satisfies Required<Omit<typeof hooks, Occasional>>);

  const files = globalThis.desktopAPI;
  if (!files) return;
  hooks.saveMapText = (text) => whileDialogIsOpen(files.saveMap(text));
  hooks.loadMapText = () => whileDialogIsOpen(files.loadMap());
}

/** A random whole number from 0 to 2^32 − 1 that nobody can predict. */
export function freshSeed(): number {
  return crypto.getRandomValues(new Uint32Array(1))[0];
}
