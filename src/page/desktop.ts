/*
 * What the desktop window offers the page. In a plain browser, neither `drovaneServer` nor `desktopAPI` exists, so
 * every caller tests for it and leaves the feature out.
 */

/** The state of the relay that this machine runs for matches on the local network. */
export interface ServerStatus {
  /** Why hosting failed. */
  bindError: string | null;
  running: boolean;
  uptime: number;
  ip: string;
  /** Every address at which guests may reach this machine, best first. */
  ips: string[];
  wsPort: number;
  activeConnections: number;
  activeRooms: number;
  totalConnections: number;
  totalRooms: number;
  messagesRelayed: number;
  rooms: { code: string; players: string[]; started: boolean; createdAt: number }[];
  log: { time: string; msg: string }[];
}

/** The result of a file or log operation. A failure is also returned, not thrown. */
export interface BridgeAnswer {
  success: boolean;
  cancelled?: boolean;
  error?: string;
  filePath?: string;
  data?: string;
  paths?: Record<string, string>;
  count?: number;
}

export interface LocalRelay {
  start(): Promise<ServerStatus>;
  stop(): Promise<ServerStatus>;
  status(): Promise<ServerStatus>;
  onStatus(callback: (status: ServerStatus) => void): void;
}

interface DesktopAPI {
  quit(): void;
  saveMap(text: string): Promise<BridgeAnswer>;
  loadMap(): Promise<BridgeAnswer>;
  saveScene(text: string): Promise<BridgeAnswer>;
  loadScene(): Promise<BridgeAnswer>;
  aiLogStart(sides: { side: string; personality?: string }[]): Promise<BridgeAnswer>;
  aiLogWrite(side: string, line: string): Promise<void>;
  aiLogStop(): Promise<BridgeAnswer>;
}

declare global {
  var drovaneServer: LocalRelay | undefined;
  var desktopAPI: DesktopAPI | undefined;
}
