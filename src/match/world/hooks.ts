import type { Building, Entity, Unit } from './entity';
import type { SeatKey, SideKey } from './match-setup';
import type { ImpactEvent, LaunchTag, ShotKind, ShotRecord } from './records/guest-records';

/**
 * What the match wants from outside: toasts, sounds, pictures, records for guests. Every hook is optional and an
 * absent one is skipped, so the same match runs in the page, in tests and in benchmarks. The boot fills them in.
 */
export const hooks: Hooks = {};

/** What became of a file dialog: `data` is the text that was read. */
interface FileAnswer {
  success: boolean;
  cancelled?: boolean;
  error?: string;
  data?: string;
}

interface Hooks {
  // The screen.
  showNotification?(text: string, colour?: string, durationMs?: number): void;
  /** The machine's own clock in ms, for budgets of work; never decides an outcome. */
  now?(): number;
  /** Makes the next refresh of the order panel rebuild its buttons. */
  rebuildOrderPanel?(): void;
  /** Shows the end screen once the match is decided for this machine. */
  showEndScreen?(win: boolean): void;
  /** Says something in the chat of every seat of a multiplayer match. */
  announceInChat?(text: string): void;
  noteBaseAlert?(x: number, y: number): boolean;
  noteBuildingHit?(building: Building, hpLeft: number, x: number, y: number, attacker: SideKey | null): void;
  /** An opponent's reasons. `aiLog` and `aiConsole` are absent while nobody listens, so that no lines are composed. */
  aiLog?(side: SideKey, message: string): void;
  /** A line for the machine's own console. */
  aiConsole?(message: string): void;
  /** An opponent says something; `sendAiChat` tells the other machines of a multiplayer match. */
  aiChatShow?(side: SideKey, text: string): void;
  sendAiChat?(side: SeatKey, text: string, toTeam: boolean): void;

  /** A random 32-bit number from the platform, for a map without a given seed. */
  freshSeed?(): number;

  // Map files; absent without the desktop's dialogs.
  saveMapText?(text: string): Promise<FileAnswer>;
  loadMapText?(): Promise<FileAnswer>;
  /** Tells the player something that has to be confirmed. */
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
  /** Lays the footprint of a walking Bastion. */
  bastionFootfall?(unit: Unit): void;
  /** True while vehicles of this type are drawn from pictures taken at a slant. */
  vehicleSheetReady?(type: string): boolean;

  // Sounds, placed in the world.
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

  // What a host keeps for its guests.
  /** Tells the guests which team has won, null for none, after a last snapshot of the world. */
  announceResult?(winTeam: string | null): void;
  recordAttack?(x: number, y: number, type: ShotKind, side?: SideKey, shot?: ShotRecord): void;
  recordImpact?(event: ImpactEvent): void;
  recordLaunch?(tag: LaunchTag, x: number, y: number): void;
  /** Whether a human side sees the target now, as far as the host knows. */
  seatSees?(side: SideKey, target: Entity): boolean;
  coPresenceOrder?(kind: 'move' | 'attack', x: number, y: number): void;
  /** How many snapshots a guest has applied; lists that were made at another count are stale. */
  appliedSnapshots?(): number;
}
