import { CARGO_DEATH_COST, spawnDeathEffects } from '../../match/destruction/funnel';
import { effectBudget } from '../../match/effects/bursts';
import { type Entity, makeUnit } from '../../match/world/entity';
import type { SeatKey, SideKey } from '../../match/world/match-setup';
import { getOil, setOil } from '../../match/world/oil';
import type { Point } from '../../match/world/records/geometry';
import { getLocalSlot, getSlot } from '../../match/world/seats';
import { cheats, clock, field, match, selection } from '../../match/world/state';
import { areAllies } from '../../match/world/teams';
import { markBuildingGrid } from '../../match/world/tiles';
import { IMPOSSIBLE, WARNING } from '../../match/world/tones';
import { UDEF, type UnitType } from '../../match/world/units';
import { number } from '../../multiplayer/checks';
import { mpSend } from '../../multiplayer/line';
import { mpSendCmd } from '../../multiplayer/orders/sending';
import { cleanName } from '../../multiplayer/player-names';
import { setGameSpeed } from '../ui/game-speed';
import { showNotification } from '../ui/toasts';

/** The cheats of the console, each with its argument. */
interface Cheats {
  /** Added to the side's oil; may be negative. */
  oil: number;
  spawn: { type: UnitType } & Point;
  healAll: undefined;
  killEnemies: undefined;
  god: boolean;
  timeScale: number;
  /** Only in multiplayer. In single player, the console changes the fog itself. */
  reveal: boolean;
}

type Cheat = keyof Cheats;

/**
 * Carries out a cheat for the player at this machine; false when it is refused. In multiplayer the host decides, and
 * everybody hears of it.
 */
export function dbgDo<C extends Cheat>(cheat: C, argument: Cheats[C]): boolean {
  const slot = getLocalSlot();
  if (!slot || (match.isMultiplayer && refuseCheat(cheat, argument))) return false;
  if (match.isMultiplayer && !match.isHost) {
    mpSendCmd({ action: 'DEBUG', cheat, arg: argument });
    return true;
  }
  dbgApply(cheat, slot.side, argument);
  dbgAnnounce(slot.side, cheat, argument);
  return true;
}

/** False when the cheat is allowed; else tells the player why not. A host needs permission only to reveal the map. */
function refuseCheat(cheat: Cheat, argument: unknown): boolean {
  if (cheat === 'timeScale') {
    setGameSpeed(argument as number);
    return true;
  }
  const needsLeave = !match.isHost || (cheat === 'reveal' && argument === true);
  if (match.mpAllowCheats || !needsLeave) return false;
  showNotification(`Cheats are off in this match (${match.isHost ? 'lobby' : 'host'} setting)`, IMPOSSIBLE);
  return true;
}

// ---------------------------------------------------------------- what they do

const EFFECTS: { readonly [C in Cheat]: (side: SeatKey, argument: Cheats[C]) => void } = {
  oil: (side, amount) => setOil(side, getOil(side) + amount),
  spawn,
  healAll,
  killEnemies,
  god: (side, isOn) => enter(cheats.godSides, side, isOn),
  timeScale: (_side, speed) => setGameSpeed(speed),
  reveal: (side, isOn) => enter(cheats.revealSides, side, isOn),
};

/** Applies a cheat for a side, on the machine that runs the match. Cheats of guests were checked before. */
export function dbgApply(cheat: string, side: SeatKey, argument: unknown): void {
  if (Object.hasOwn(EFFECTS, cheat)) EFFECTS[cheat as Cheat](side, argument as never);
}

function spawn(side: SeatKey, { type, x, y }: Cheats['spawn']): void {
  const { id } = makeUnit(type, x, y, side);
  if (side !== match.localSide) return;
  selection.selectedIds.clear();
  selection.selectedIds.add(id);
  clock.uiDirty = true;
}

function healAll(side: SeatKey): void {
  for (const entity of field.entities) if (!entity.dead && entity.side === side) entity.hp = entity.maxHp;
}

function killEnemies(side: SeatKey): void {
  const enemies = livingEnemies(side);
  const budget = effectBudget(field.effects.length + enemies.length * CARGO_DEATH_COST);
  for (const enemy of enemies) {
    spawnDeathEffects(enemy, null, budget);
    enemy.dead = true;
    enemy.hp = 0;
    if (enemy.isBuilding) markBuildingGrid(enemy, false);
  }
}

/** Animals and civilians are nobody's enemies. */
export function livingEnemies(side: SideKey): Entity[] {
  return field.entities.filter((entity) => !entity.dead && !areAllies(entity.side, side));
}

function enter(sides: Set<SideKey>, side: SideKey, isIn: boolean): void {
  if (isIn) sides.add(side);
  else sides.delete(side);
}

// ---------------------------------------------------------------- who hears of it

const ANNOUNCED_MS = 5000;

/** Tells everybody in a multiplayer match that a seat has cheated, and how. */
export function dbgAnnounce(seat: SeatKey, cheat: string, argument: unknown): void {
  const text = match.isMultiplayer && match.isHost && dbgCheatText(seat, cheat, argument);
  if (!text) return;
  showNotification(text, WARNING, ANNOUNCED_MS);
  // The others needn't know where the unit was placed.
  const arg = cheat === 'spawn' ? { type: (argument as Cheats['spawn']).type } : argument;
  mpSend({ type: 'CHEAT_NOTICE', side: seat, cheat, arg });
}

/** The text that announces a cheat; null for an unknown cheat. The text is made here and never taken from the host. */
export function dbgCheatText(seat: SeatKey, cheat: unknown, argument: unknown): string | null {
  const deed = typeof cheat === 'string' && Object.hasOwn(DEEDS, cheat) ? DEEDS[cheat](argument) : null;
  return deed && `[CHEAT] ${cleanName(getSlot(seat)?.name, seat)} ${deed}`;
}

const DEEDS: { readonly [cheat: string]: (argument: unknown) => string | null } = {
  oil: (amount) => (number(amount) ? `${amount < 0 ? 'removed' : 'added'} ${Math.abs(Math.round(amount))} oil` : null),
  spawn: (unit) => {
    const type = (unit as Partial<Cheats['spawn']> | null)?.type;
    return typeof type === 'string' && Object.hasOwn(UDEF, type) ? `spawned a ${UDEF[type].name}` : null;
  },
  god: (isOn) => `turned god mode ${isOn ? 'ON' : 'OFF'}`,
  healAll: () => 'healed everything they own',
  killEnemies: () => 'destroyed all their enemies',
  reveal: (isOn) => (isOn === true ? 'revealed the whole map' : 'put the fog of war back'),
};
