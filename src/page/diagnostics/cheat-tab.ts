import { entityComp } from '../../match/economy/census';
import { pathQueueLength } from '../../match/movement/path/queue';
import { dbgSetPlayerAIType, dbgTogglePlayerAI, isPlayerAIOn, playerAIType } from '../../match/opponents/takeover';
import { perfTimings } from '../../match/step';
import { AI_PERSONALITIES, type PersonalityKey } from '../../match/world/personalities';
import { cheats, clock, debug, field } from '../../match/world/state';
import { UDEF, type UnitType } from '../../match/world/units';
import type { SpriteKind } from '../drawing/types';
import { promptSaveMap } from '../menus/map-prompts';
import { toggleMute } from '../sound/mute';
import { clockText } from '../ui/clock-text';
import { picker } from '../ui/controls';
import { el, setText } from '../ui/element';
import {
  dbgHealAll,
  dbgHideAll,
  dbgInstantWin,
  dbgKillEnemies,
  dbgOil,
  dbgRevealAll,
  dbgSpawn,
  dbgTimeScale,
  dbgToggleGod,
  dbgToggleLod,
  dbgToggleProcedural,
  dbgZeroOil,
  onOff,
} from './cheat-buttons';
import { dbgToggleAILog, isLogOn } from './opponent-log';
import { frameTiming, slowestFirst } from './timing';

/** The heading under which each unit can be chosen to spawn, in the list's order; null for units that aren't listed. */
const SPAWNED: Readonly<Record<UnitType, string | null>> = {
  INFANTRY: 'Infantry',
  RANGER: 'Infantry',
  SNIPER: 'Infantry',
  ENGINEER: 'Infantry',
  MEDIC: 'Infantry',
  ROCKET_LAUNCHER: 'Infantry',
  GRENADIER: 'Infantry',
  MORTAR: 'Infantry',
  ROBOT_DOG: 'Infantry',
  BASTION: 'Infantry',
  TANK: 'Vehicles',
  HEAVY_TANK: 'Vehicles',
  APC: 'Vehicles',
  ANTIAIR: 'Vehicles',
  ARTILLERY: 'Vehicles',
  SCUD: 'Vehicles',
  HIMARS: 'Vehicles',
  TESLA_TANK: 'Vehicles',
  PRISM_TANK: 'Vehicles',
  SCOUT: 'Vehicles',
  MOBILE_RADAR: 'Vehicles',
  HELICOPTER: 'Aircraft',
  FIGHTER: 'Aircraft',
  BOMBER: 'Aircraft',
  GUNSHIP: 'Aircraft',
  SPY_DRONE: 'Aircraft',
  DRONE_CARRIER: 'Aircraft',
  THUNDERHAWK: 'Aircraft',
  PT_BOAT: 'Naval',
  DESTROYER: 'Naval',
  SUBMARINE: 'Naval',
  BATTLESHIP: 'Naval',
  ACV: 'Naval',
  DEATHRAY: 'Experimental',
  SPIDER_ARTILLERY: 'Experimental',
  MEGA_TANK: 'Experimental',

  CIVILIAN: null,
  RABBIT: null,
  SHEEP: null,
  DEER: null,
  SENTINEL: null,
  HARPOON: null,
  MINI_DRONE: null,
  SHADOW_DRONE: null,
  ZEUS_SUB: null,
  AEGIS: null,
  AIRCRAFT_CARRIER: null,
  DREADNOUGHT: null,
  STEALTH_BOMBER: null,
  AWACS: null,
  RAPIER: null,
  B2: null,
};

/** Units whose own name is longer than the one in the list. */
const SHORT_NAMES: Partial<Record<UnitType, string>> = { SCUD: 'SCUD', FIGHTER: 'Fighter' };

const PLAYER_AI_TYPES: readonly (readonly [PersonalityKey, string])[] = [
  ['newbie', 'Newbie'],
  ['normal', 'Normal'],
  ['aggressive', 'Aggro'],
  ['defensive', 'Defense'],
  ['techer', 'Techer'],
  ['extreme', 'Extreme'],
];

const SPEEDS = [1, 2, 3, 5, 8];

/** Makes the tab's content; `refreshCheats` writes what depends on the match. */
export function cheatTab(): HTMLElement[] {
  const spawned = spawnList();
  const spawn = (count: number) => () => {
    for (let i = 0; i < count; i++) dbgSpawn(spawned.value as UnitType);
  };
  return [
    section(
      'Resources & Vision',
      key('+500', () => dbgOil(500)),
      key('+2000', () => dbgOil(2000)),
      key('Max', () => dbgOil(9999)),
      key('Zero', dbgZeroOil),
      key('Reveal Map', dbgRevealAll),
      key('Hide Map', dbgHideAll),
    ),
    section('Spawn Unit', spawned, key('Spawn', spawn(1)), key('x5', spawn(5))),
    section(
      'God Mode & Combat',
      key(() => `God Mode: ${onOff(cheats.godMode)}`, dbgToggleGod, 'dbg-god-btn'),
      key('Kill Enemies', dbgKillEnemies),
      key('Heal All', dbgHealAll),
      key('Win', dbgInstantWin),
    ),
    section(
      'AI Control',
      key(() => `Player AI: ${onOff(isPlayerAIOn())}`, dbgTogglePlayerAI, 'dbg-aivai-btn'),
      playerAITypes(),
      key(() => `${isLogKnown ? 'AI ' : ''}Log: ${onOff(isLogOn())}`, toggleLog, 'dbg-ailog-btn'),
    ),
    section(
      'Graphics',
      key(() => `Zoom LOD: ${onOff(debug.lodEnabled)}`, dbgToggleLod, 'dbg-lod-btn'),
      key(
        () => `Units: ${artOf('units')}`,
        () => dbgToggleProcedural('units'),
        'dbg-proc-units-btn',
      ),
      key(
        () => `Buildings: ${artOf('buildings')}`,
        () => dbgToggleProcedural('buildings'),
        'dbg-proc-bldg-btn',
      ),
    ),
    section(
      'Speed',
      ...SPEEDS.map((speed) => key(`${speed}x`, () => dbgTimeScale(speed))),
      key('Mute', toggleMute),
      key('Save Map', promptSaveMap, 'dbg-save-map-btn'),
    ),
    el(
      'div',
      { id: 'debug-stats' },
      live(el('p'), countThings),
      live(el('p'), tellTime),
      live(el('p'), tellFrame),
      godAndMarks(),
    ),
  ];
}

// ---------------------------------------------------------------- what follows from the match

/** Each function updates one control or text that depends on the match. */
const readouts: (() => void)[] = [];

export function refreshCheats(): void {
  for (const write of readouts) write();
}

function live<E extends HTMLElement>(element: E, text: () => string): E {
  readouts.push(() => setText(element, text()));
  return element;
}

// ---------------------------------------------------------------- controls

function section(title: string, ...controls: HTMLElement[]): HTMLElement {
  return el('section', {}, el('h3', { class: 'faint' }, title), el('div', {}, ...controls));
}

function key(label: string | (() => string), press: () => void, id?: string): HTMLElement {
  const made = el('button', { id, class: 'segment', props: { type: 'button' }, on: { click: press } });
  if (typeof label === 'function') return live(made, label);
  made.append(label);
  return made;
}

/** Whether the log's button has been pressed since the game was opened. Before that, its label is shorter. */
let isLogKnown = false;

function toggleLog(): void {
  isLogKnown = true;
  dbgToggleAILog();
}

function spawnList(): HTMLSelectElement {
  const types = Object.keys(SPAWNED) as UnitType[];
  const headings = new Set(Object.values(SPAWNED).filter((heading) => heading !== null));
  const groups = [...headings].map((label) => {
    const units = types.filter((type) => SPAWNED[type] === label);
    return el(
      'optgroup',
      { props: { label } },
      ...units.map((value) => el('option', { props: { value } }, SHORT_NAMES[value] ?? UDEF[value].name)),
    );
  });
  return el('select', { id: 'dbg-spawn-sel', class: 'select', attrs: { 'aria-label': 'Unit' } }, ...groups);
}

function playerAITypes(): HTMLSelectElement {
  const list = picker('How the Player AI plays', playerAIType(), PLAYER_AI_TYPES, dbgSetPlayerAIType);
  list.id = 'dbg-pai-type';
  // The lobby may have chosen a personality that isn't offered here.
  const other = el('option', { props: { hidden: true, disabled: true } });
  list.append(other);
  readouts.push(() => {
    const type = playerAIType();
    if (list.value === type) return;
    if (!PLAYER_AI_TYPES.some(([offered]) => offered === type)) {
      Object.assign(other, { value: type, textContent: AI_PERSONALITIES[type].label });
    }
    list.value = type;
  });
  return list;
}

function artOf(kind: SpriteKind): string {
  return debug.proceduralGraphics[kind] ? 'PROCEDURAL' : 'SPRITES';
}

// ---------------------------------------------------------------- numbers

function countThings(): string {
  const { totalAlive, totalDead } = entityComp;
  const { entities, effects, missiles } = field;
  return `Entities: ${entities.length} (alive:${totalAlive} dead:${totalDead}) | Effects: ${effects.length} | Missiles: ${missiles.length}`;
}

function tellTime(): string {
  return `Time: ${clockText(clock.gameTime)} | Speed: ${clock.timeScale}× | PathQ: ${pathQueueLength()}`;
}

function tellFrame(): string {
  const slowest = slowestFirst(perfTimings).slice(0, 3);
  const top = slowest.map(([step, ms]) => `${step}:${ms.toFixed(1)}`).join(' ');
  const slow = (100 * frameTiming.perfSlowFrames) / Math.max(1, clock.perfFrameCount);
  return `Frame: ${perfTimings.total.toFixed(1)}ms | Top: ${top} | Slow: ${slow.toFixed(1)}%`;
}

function godAndMarks(): HTMLElement {
  const god = live(el('b'), () => onOff(cheats.godMode));
  readouts.push(() => {
    god.classList.toggle('good', cheats.godMode);
    god.classList.toggle('bad', !cheats.godMode);
  });
  return el('p', {}, 'God mode: ', god, live(el('span'), countMarks));
}

function countMarks(): string {
  const { tracks, wakes, airTrails } = field;
  return ` | Tracks: ${tracks.length} Wakes: ${wakes.length} Trails: ${airTrails.length}`;
}
