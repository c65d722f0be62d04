import type { Building, Entity, Unit } from './entity';
import type { SeatKey, SideKey } from './match-setup';
import type { ImpactEvent, LaunchTag, ShotKind, ShotRecord } from './records/guest-records';

/**
 * The functions through which the match reaches the rest of the program, for notices, sounds, pictures and the guests'
 * records. The boot sets them. Missing functions are skipped, so the same match also runs in tests and in benchmarks.
 */
export const hooks: Hooks = {};

/** The result of a file dialog; `data` is the text of the file. */
interface FileAnswer {
  success: boolean;
  cancelled?: boolean;
  error?: string;
  data?: string;
}

interface Hooks {
  // The screen.
  showNotification?(text: string, colour?: string, durationMs?: number): void;
  /** The machine's own clock in ms, to measure how long work takes; never decides an outcome. */
  now?(): number;
  /** Makes the next refresh of the order panel rebuild its buttons. */
  rebuildOrderPanel?(): void;
  /** Shows the end screen once the match is decided for this machine. */
  showEndScreen?(win: boolean): void;
  /** Sends a chat message to everybody in a multiplayer match. */
  announceInChat?(text: string): void;
  noteBaseAlert?(x: number, y: number): boolean;
  noteBuildingHit?(building: Building, hpLeft: number, x: number, y: number, attacker: SideKey | null): void;
  /**
   * Logs why an opponent does something. `aiLog` and `aiConsole` are absent while the log is off, so that no texts are
   * put together for nothing.
   */
  aiLog?(side: SideKey, message: string): void;
  /** Writes a line to the browser's console. */
  aiConsole?(message: string): void;
  /** Shows an opponent's chat message on this machine; `sendAiChat` sends it to the others in a multiplayer match. */
  aiChatShow?(side: SideKey, text: string): void;
  sendAiChat?(side: SeatKey, text: string, toTeam: boolean): void;

  /** A random 32-bit number from the platform, for example as the seed of a new map. */
  freshSeed?(): number;

  // Map files. `saveMapText` and `loadMapText` are absent outside the desktop window.
  saveMapText?(text: string): Promise<FileAnswer>;
  loadMapText?(): Promise<FileAnswer>;
  /** Shows a message that the player has to close. */
  alertPlayer?(text: string): void;

  // The baked picture of the ground, kept for a restart on the same map.
  keepGroundPicture?(): object | null;
  /** Whether a kept picture is still the one that is shown, and complete. */
  isGroundPictureSound?(kept: object): boolean;
  restoreGroundPicture?(kept: object): void;

  // Pictures that the page keeps.
  updateFogCanvas?(): void;
  /** A picture of a building as it was last seen; null when none could be made. */
  bakeBuildingGhost?(building: Building, key: number): object | null;
  releaseBuildingGhost?(ghost: object): void;
  /** Leaves a footprint of a walking Bastion. */
  bastionFootfall?(unit: Unit): void;
  /** True while vehicles of this type are drawn from pictures taken at a slant. */
  vehicleSheetReady?(type: string): boolean;

  // Sounds; `x` and `y` are their place in the world.
  playShot?(x: number, y: number, entityType: ShotKind, shot?: ShotRecord): void;
  playExplosion?(x: number, y: number, big?: boolean): void;
  playMissileImpact?(x: number, y: number, silo?: boolean): void;
  playMissileLaunch?(x: number, y: number, scale?: number): void;
  playMissileIncoming?(): void;
  playMissileShieldLaunch?(x: number, y: number): void;
  playInterceptorLaunch?(x: number, y: number): void;
  playNavalMissileLaunch?(x: number, y: number): void;
  playTacticalLaunch?(x: number, y: number): void;
  playSAMLaunch?(x?: number, y?: number): void;
  playSpiderMissileSound?(x: number, y: number): void;
  playSpiderShellSound?(x: number, y: number): void;
  playArtilleryTowerShot?(x: number, y: number): void;
  playDeathrayShot?(x: number, y: number): void;
  playPrismShot?(x: number, y: number): void;
  playSniperShot?(x: number, y: number): void;
  playShadowDroneBuzz?(x: number, y: number): void;
  playTorpedoHit?(x: number, y: number): void;
  playSquelch?(x: number, y: number): void;
  playCivMumble?(name: string, x: number, y: number): void;
  updateCivMumble?(x: number, y: number): void;
  stopCivMumble?(): void;
  playResearchComplete?(): void;
  playUI?(tone: string): void;

  // Multiplayer.
  /** Sends the guests a last snapshot of the world, and then the team that has won; null if none has. */
  announceResult?(winTeam: string | null): void;
  recordAttack?(x: number, y: number, type: ShotKind, side?: SideKey, shot?: ShotRecord): void;
  recordImpact?(event: ImpactEvent): void;
  recordLaunch?(tag: LaunchTag, x: number, y: number): void;
  /** Called on the host: whether a guest's side sees the target now. */
  seatSees?(side: SideKey, target: Entity): boolean;
  coPresenceOrder?(kind: 'move' | 'attack', x: number, y: number): void;
  /** How many snapshots this guest has applied. Lists that were made at another count are out of date. */
  appliedSnapshots?(): number;
}
