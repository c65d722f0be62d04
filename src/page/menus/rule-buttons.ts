import { setMapMode, setMapSize } from '../../match/map/map-mode';
import { setUp } from '../../match/sandbox/mode';
import { PEACE_TIME_OPTIONS, STARTING_OIL_OPTIONS, VICTORY_CONDITIONS } from '../../match/world/match-setup';
import { clearSpawnAssignments, resolveSpawnAssignments } from '../../match/world/start-positions';
import { match, type VictoryCondition } from '../../match/world/state';
import { mpAssignCoPilot } from '../../multiplayer/session/co-pilot';
import { sendLobbySettings } from '../../multiplayer/session/lobby-settings';
import { byId, el, setText } from '../ui/element';
import { menuSyncMapModes } from './menu-look';
import { showSeats } from './slot-table';

/** The set-up screen's controls exist a second time in the lobby, where their ids end with `-host`. */
export type Copy = '' | '-host';
const COPIES: readonly Copy[] = ['', '-host'];

interface Rule {
  id: string;
  name: string;
  title?: string;
  value: () => string;
  /** The usual value; with any other, the button is lit. */
  usual: string;
  choose: () => void;
  /** Where the rule isn't shown: in the sandbox, or on the set-up screen, which has no other players. */
  notIn?: 'sandbox' | 'set-up';
  onlyIn?: 'sandbox';
  /** A loaded map decides this rule, and the player can't change it. */
  isOfMap?: true;
}

const RULES: readonly Rule[] = [
  {
    id: 'btn-start-oil',
    name: 'START MONEY',
    value: () => match.startingOil.toLocaleString('en-US'),
    usual: '2,500',
    choose: () => {
      match.startingOil = nextOf(STARTING_OIL_OPTIONS, match.startingOil);
    },
    notIn: 'sandbox',
  },
  {
    id: 'btn-victory',
    name: 'VICTORY',
    value: () => VICTORY_CONDITIONS[match.victoryCondition],
    usual: VICTORY_CONDITIONS.command,
    choose: () => {
      match.victoryCondition = nextOf(Object.keys(VICTORY_CONDITIONS) as VictoryCondition[], match.victoryCondition);
    },
    notIn: 'sandbox',
  },
  {
    id: 'btn-map-size',
    name: 'MAP SIZE',
    value: () => match.mapSize.toUpperCase(),
    usual: 'NORMAL',
    choose: () => {
      setMapSize(match.mapSize === 'large' ? 'normal' : 'large');
      showSeats();
    },
    isOfMap: true,
  },
  {
    id: 'btn-sb-fog',
    name: 'FOG OF WAR',
    value: () => onOrOff(setUp.fogOn),
    usual: 'OFF',
    choose: () => {
      setUp.fogOn = !setUp.fogOn;
    },
    onlyIn: 'sandbox',
  },
  {
    id: 'btn-random-spawns',
    name: 'RANDOM SPAWNS',
    value: () => onOrOff(match.randomSpawns),
    usual: 'OFF',
    choose: toggleRandomSpawns,
    notIn: 'sandbox',
  },
  {
    id: 'btn-oil-rich',
    name: 'OIL RICH',
    value: () => onOrOff(match.oilRich),
    usual: 'OFF',
    choose: () => {
      match.oilRich = !match.oilRich;
      showSeats();
    },
    isOfMap: true,
  },
  {
    id: 'btn-peace-time',
    name: 'PEACE TIME',
    value: () => (match.peaceTime > 0 ? `${match.peaceTime} MIN` : 'OFF'),
    usual: 'OFF',
    choose: () => {
      match.peaceTime = nextOf(PEACE_TIME_OPTIONS, match.peaceTime);
    },
    notIn: 'sandbox',
  },
  {
    id: 'btn-double-income',
    name: '2X INCOME',
    title: 'Every oil derrick and oil platform pays twice as much, for every player and AI.',
    value: () => onOrOff(match.doubleIncome),
    usual: 'OFF',
    choose: () => {
      match.doubleIncome = !match.doubleIncome;
    },
  },
  {
    id: 'btn-allow-cheats',
    name: 'CHEATS',
    title: 'Lets guests use the dev menu (6294) in this match. Every cheat used is announced to all players.',
    value: () => (match.mpAllowCheats ? 'ALLOWED' : 'OFF'),
    usual: 'OFF',
    choose: () => {
      match.mpAllowCheats = !match.mpAllowCheats;
    },
    notIn: 'set-up',
  },
  {
    id: 'btn-shared-control',
    name: 'SHARED CONTROL',
    title:
      "The first guest in the lobby (or, while nobody holds the role, the next to join) plays your side with you: one base, one army, one oil. You see each other's cursor, view, selection and orders.",
    value: () => onOrOff(match.mpSharedControl),
    usual: 'OFF',
    choose: () => {
      match.mpSharedControl = !match.mpSharedControl;
      mpAssignCoPilot(true);
      resolveSpawnAssignments();
      showSeats();
    },
    notIn: 'set-up',
  },
];

function rulesOf(copy: Copy): readonly Rule[] {
  return RULES.filter((rule) => (copy === '' ? rule.notIn !== 'set-up' : !rule.onlyIn));
}

export function ruleButtons(copy: Copy): HTMLButtonElement[] {
  return rulesOf(copy).map((rule) =>
    el(
      'button',
      {
        id: rule.id + copy,
        class: ['btn-ocean', rule.notIn === 'sandbox' && 'sp-only', rule.onlyIn && 'sb-only'].filter(Boolean).join(' '),
        title: rule.title,
        on: { click: () => change(rule) },
      },
      textOf(rule),
    ),
  );
}

function change(rule: Rule): void {
  rule.choose();
  paintRules();
  sendLobbySettings();
}

/** Shows the rules as they are now, on both screens. */
export function paintRules(): void {
  for (const copy of COPIES) {
    for (const rule of rulesOf(copy)) {
      const row = byId<HTMLButtonElement>(rule.id + copy);
      setText(row, textOf(rule));
      row.classList.toggle('btn-active', rule.value() !== rule.usual);
      row.disabled = rule.isOfMap === true && match.loadedMapData !== null;
    }
  }
  paintMapMode();
}

/** Shows the current kind of map. While a map is loaded, the player can't change it. */
function paintMapMode(): void {
  for (const copy of COPIES) {
    const picker = byId<HTMLSelectElement>(`map-mode-select${copy}`);
    picker.value = match.mapMode;
    picker.disabled = match.loadedMapData !== null;
  }
  menuSyncMapModes();
}

function textOf({ name, value }: Rule): string {
  return `${name}: ${value()}`;
}

/** Resets the rules and the picked starts. The money, the map's size, random starts and the seats stay as they are. */
export function resetRules(): void {
  clearSpawnAssignments();
  // A loaded map stays, too, and needs its own mode.
  setMapMode(match.loadedMapData?.recipe?.mapMode ?? 'classic');
  Object.assign(match, {
    victoryCondition: 'command',
    oilRich: false,
    peaceTime: 0,
    doubleIncome: false,
    mpAllowCheats: false,
  });
  paintRules();
}

/** Random starts replace those that were picked. */
function toggleRandomSpawns(): void {
  match.randomSpawns = !match.randomSpawns;
  if (match.randomSpawns) {
    clearSpawnAssignments();
    resolveSpawnAssignments();
  } else match.selectedSlotIdx = 0;
  showSeats();
}

function nextOf<T>(choices: readonly T[], present: T): T {
  return choices[(choices.indexOf(present) + 1) % choices.length]!;
}

function onOrOff(on: boolean): string {
  return on ? 'ON' : 'OFF';
}
