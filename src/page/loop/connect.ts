import { hooks } from '../../match/world/hooks';
import { coPresenceOrder } from '../../multiplayer/session/co-presence';
import { aiLog } from '../diagnostics/opponent-log';
import { noteBaseAlert, noteBuildingHit } from '../hud/base-alerts';
import { showNotification } from '../hud/toasts';
import { showMapMode } from '../menus/map-mode';
import * as explosions from '../sound/explosions';
import * as gunfire from '../sound/gunfire';
import * as launches from '../sound/launches';
import { playCivMumble, playResearchComplete, playSquelch, updateCivMumble } from '../sound/voices';

/** Gives the match its eyes, ears and voice in this page. */
export function connectPage(): void {
  hooks.now = () => performance.now();
  hooks.freshSeed = freshSeed;

  hooks.showNotification = showNotification;
  hooks.mapModeChanged = showMapMode;
  hooks.noteBaseAlert = noteBaseAlert;
  hooks.noteBuildingHit = noteBuildingHit;
  hooks.aiLog = aiLog;
  hooks.coPresenceOrder = coPresenceOrder;

  hooks.playShot = gunfire.playShot;
  hooks.playDeathrayShot = gunfire.playDeathrayShot;
  hooks.playPrismShot = gunfire.playPrismShot;
  hooks.playSniperShot = gunfire.playSniperShot;
  hooks.playArtilleryTowerShot = gunfire.playArtilleryTowerShot;
  hooks.playExplosion = explosions.playExplosion;
  hooks.playMissileImpact = explosions.playMissileImpact;
  hooks.playShadowDroneBuzz = explosions.playShadowDroneBuzz;
  hooks.playMissileLaunch = launches.playMissileLaunch;
  hooks.playNavalMissileLaunch = launches.playNavalMissileLaunch;
  hooks.playSAMLaunch = launches.playSAMLaunch;
  hooks.playSpiderMissileSound = launches.playSpiderMissileSound;
  hooks.recordLaunch = launches._sndRecordLaunch;
  hooks.playSquelch = playSquelch;
  hooks.playCivMumble = playCivMumble;
  hooks.updateCivMumble = updateCivMumble;
  hooks.playResearchComplete = playResearchComplete;
}

/** A whole number from 0 to below 2^32 that nobody can foresee. */
export function freshSeed(): number {
  return crypto.getRandomValues(new Uint32Array(1))[0]!;
}
