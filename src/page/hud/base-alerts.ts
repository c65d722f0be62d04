import { BDEF } from '../../match/world/buildings';
import type { Building } from '../../match/world/entity';
import { NEVER } from '../../match/world/entity-fields';
import { hooks } from '../../match/world/hooks';
import { type SideKey, TILE } from '../../match/world/match-setup';
import { perMatch } from '../../match/world/per-match';
import { alerts, clock, match } from '../../match/world/state';
import { areAllies } from '../../match/world/teams';
import { BAD_NEWS, CRITICAL_ATTACK, HEAVY_ATTACK } from '../../match/world/tones';
import { addMinimapPing } from '../input/minimap';

/*
 * Tells the player that the base is under attack, once for each place and not once for each hit. All times are match
 * seconds.
 */

/** Within this distance of an alert ping, no other one is placed for this long. */
const ALERT_PING_NEAR_TILES = 12;
const ALERT_PING_NEAR_S = 20;

/** The least time between two alert pings, wherever they are. */
const PING_GAP_S = 3;
/** Heavy warnings about a Command Center wait this long after its last warning. */
const COMMAND_CENTER_GAP_S = 5;
/** How long the top bar says that the base is under attack. */
const ALERT_SHOWN_S = 4;

interface AlertPing {
  x: number;
  y: number;
  at: number;
}

/** The latest alert pings, oldest first. */
const placed = perMatch(() => ({ recentPings: [] as AlertPing[] }));

/** Records a world point, so that the player can jump to the last alert. Returns whether it placed a new ping. */
export function noteBaseAlert(wx: number, wy: number): boolean {
  alerts.lastAlertX = wx;
  alerts.lastAlertY = wy;
  const now = clock.gameTime;
  if (now - alerts.lastAlertPingT < PING_GAP_S || isKnownPlace(wx, wy)) return false;
  placed.recentPings.push({ x: wx, y: wy, at: now });
  alerts.lastAlertPingT = now;
  addMinimapPing(wx, wy);
  return true;
}

function isKnownPlace(wx: number, wy: number): boolean {
  const { recentPings } = placed;
  const near = ALERT_PING_NEAR_TILES * TILE;
  for (let i = recentPings.length - 1; i >= 0; i--) {
    const ping = recentPings[i];
    const age = clock.gameTime - ping.at;
    if (age > ALERT_PING_NEAR_S) recentPings.splice(i, 1);
    else if ((ping.x - wx) ** 2 + (ping.y - wy) ** 2 <= near * near) return true;
  }
  return false;
}

/** Alerts the player when a building of the local side is hit; true when there was an alert. */
export function noteBuildingHit(
  building: Building | null,
  hpAfter: number,
  wx: number,
  wy: number,
  attackerSide: SideKey | null,
): boolean {
  if (!building || building.dead || building.side !== match.localSide) return false;
  if (attackerSide && areAllies(attackerSide, building.side)) return false;
  const isNewPlace = noteBaseAlert(wx, wy);
  const isCommandCenter = building.type === 'COMMAND_CENTER';
  const warning = isCommandCenter ? commandCenterWarning(building, hpAfter, isNewPlace) : isNewPlace && plain(building);
  if (!warning) return false;
  hooks.showNotification?.(warning.text, warning.colour, warning.ms);
  if (isNewPlace) hooks.playUI?.('baseattack');
  else if (clock.alertTimer <= 0) hooks.playUI?.('alert');
  clock.alertTimer = ALERT_SHOWN_S;
  return true;
}

interface Warning {
  text: string;
  colour: string;
  ms: number;
}

const CRITICAL: Warning = { text: '⚠ COMMAND CENTER CRITICAL! DEFEND NOW!', colour: CRITICAL_ATTACK, ms: 5000 };
const HEAVY: Warning = { text: '⚠ COMMAND CENTER UNDER HEAVY ATTACK!', colour: HEAVY_ATTACK, ms: 4000 };
const ATTACKED: Warning = { text: '⚠ COMMAND CENTER UNDER ATTACK!', colour: BAD_NEWS, ms: 3000 };

/** When the last warning about each Command Center was given. */
const warnedAt = new WeakMap<Building, number>();

/** Heavy damage is announced even if the place isn't new. */
function commandCenterWarning(building: Building, hpAfter: number, isNewPlace: boolean): Warning | null {
  const share = hpAfter / (BDEF.COMMAND_CENTER.hp || building.maxHp);
  const sinceLast = clock.gameTime - (warnedAt.get(building) ?? NEVER);
  const isDue = sinceLast > COMMAND_CENTER_GAP_S || sinceLast < 0;
  let warning = isNewPlace ? ATTACKED : null;
  if (isDue && share <= 0.3) warning = CRITICAL;
  else if (isDue && share <= 0.6) warning = HEAVY;
  if (warning) warnedAt.set(building, clock.gameTime);
  return warning;
}

function plain({ type }: Building): Warning {
  return { text: `⚠ BASE UNDER ATTACK — ${BDEF[type].name}!`, colour: BAD_NEWS, ms: 3000 };
}
