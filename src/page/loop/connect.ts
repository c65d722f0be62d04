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

/** Gives the match its eyes, ears and voice in this page. */
export function connectPage(): void {
  hooks.now = () => performance.now();
  hooks.freshSeed = freshSeed;

  hooks.showNotification = showNotification;
  hooks.rebuildOrderPanel = rebuildOrderPanel;
  hooks.noteBaseAlert = noteBaseAlert;
  hooks.noteBuildingHit = noteBuildingHit;
  hooks.aiChatShow = aiChatShow;
  // It stops the page as it is, and a dialog that has just been closed would stay in the picture.
  hooks.alertPlayer = (text) => requestAnimationFrame(() => setTimeout(() => window.alert(text)));
  hooks.showEndScreen = showEndScreen;
  hooks.bastionFootfall = bastionFootfall;
  hooks.vehicleSheetReady = vsReady;

  hooks.announceResult = announceResult;
  hooks.announceInChat = (text) => mpSend({ type: 'CHAT', text });
  hooks.sendAiChat = (side, text, toTeam) => mpSend({ type: 'AI_CHAT', side, text, team: toTeam || undefined });
  hooks.recordAttack = mpRecordAttack;
  hooks.recordImpact = mpRecordImpact;
  hooks.seatSees = seatSees;
  hooks.appliedSnapshots = () => net.mpApplyCount;
  hooks.coPresenceOrder = coPresenceOrder;

  const files = globalThis.desktopAPI;
  if (files) {
    hooks.saveMapText = (text) => whileDialogIsOpen(files.saveMap(text));
    hooks.loadMapText = () => whileDialogIsOpen(files.loadMap());
  }

  hooks.keepGroundPicture = keepGroundPicture;
  hooks.isGroundPictureSound = isGroundPictureSound;
  hooks.restoreGroundPicture = restoreGroundPicture;
  hooks.updateFogCanvas = updateFogCanvas;
  hooks.bakeBuildingGhost = bakeBuildingGhost;
  hooks.releaseBuildingGhost = releaseBuildingGhost;

  hooks.playShot = gunfire.playShot;
  hooks.playDeathrayShot = gunfire.playDeathrayShot;
  hooks.playPrismShot = gunfire.playPrismShot;
  hooks.playSniperShot = gunfire.playSniperShot;
  hooks.playArtilleryTowerShot = gunfire.playArtilleryTowerShot;
  hooks.playSpiderShellSound = gunfire.playSpiderShellSound;
  hooks.playExplosion = explosions.playExplosion;
  hooks.playMissileImpact = explosions.playMissileImpact;
  hooks.playTorpedoHit = explosions.playTorpedoHit;
  hooks.playShadowDroneBuzz = explosions.playShadowDroneBuzz;
  hooks.playMissileLaunch = launches.playMissileLaunch;
  hooks.playNavalMissileLaunch = launches.playNavalMissileLaunch;
  hooks.playInterceptorLaunch = launches.playInterceptorLaunch;
  hooks.playMissileShieldLaunch = launches.playMissileShieldLaunch;
  hooks.playTacticalLaunch = launches.playTacticalLaunch;
  hooks.playSAMLaunch = launches.playSAMLaunch;
  hooks.playSpiderMissileSound = launches.playSpiderMissileSound;
  hooks.recordLaunch = launches.sndRecordLaunch;
  hooks.playSquelch = voices.playSquelch;
  hooks.playCivMumble = voices.playCivMumble;
  hooks.updateCivMumble = voices.updateCivMumble;
  hooks.stopCivMumble = voices.stopCivMumble;
  hooks.playResearchComplete = voices.playResearchComplete;
  hooks.playMissileIncoming = voices.playMissileIncoming;
  hooks.playUI = playUI;
}

/** A whole number from 0 to below 2^32 that nobody can foresee. */
export function freshSeed(): number {
  return crypto.getRandomValues(new Uint32Array(1))[0];
}
