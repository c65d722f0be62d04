import { getBuildingIncome } from '../../match/economy/power';
import { isPumping } from '../../match/world/building-states';
import type { Building, Entity } from '../../match/world/entity';
import { getOil } from '../../match/world/oil';
import { peaceRemaining } from '../../match/world/peace';
import { perMatch } from '../../match/world/per-match';
import { clock, field, match, sides } from '../../match/world/state';
import { jumpToLastAlert } from '../input/minimap';
import { musicNext, musicPrev, musicSetVolume, musicToggle } from '../sound/music';
import { clockText } from '../ui/clock-text';
import { slider } from '../ui/controls';
import { byId, type Child, el, setShown } from '../ui/element';
import { setGameSpeed } from '../ui/game-speed';
import { sideOilIncome } from './build-menu';
import { connectionReadouts } from './connection-readouts';
import { openOilTransferPopup } from './oil-transfer';

/** Seconds between two calculations of the income. */
const INCOME_EVERY = 2;
/** For this many seconds after each calculation, an open oil tooltip is refreshed. */
const FRESH_FOR = 0.1;
const MUSIC_AT_LOAD = 15;

let readouts: ReturnType<typeof makeReadouts>;

// ---------------------------------------------------------------- the bar

/** Makes the top bar's readouts and switches inside `hud`. */
export function mountTopBar(): void {
  readouts = makeReadouts();
  const { oil, rate, oilTip, power, powerBar, time, peaceItem, alert } = readouts;
  const oilItem = el(
    'div',
    { id: 'hud-oil-item', class: 'hud-item', on: { click: openOilTransferPopup } },
    label('OIL:'),
    oil,
    rate,
    oilTip,
  );
  oilItem.addEventListener('mouseenter', () => {
    oilTip.innerHTML = buildOilTipContent();
    setShown(oilTip, true);
  });
  oilItem.addEventListener('mouseleave', () => setShown(oilTip, false));

  byId('hud').append(
    oilItem,
    el(
      'div',
      { class: 'hud-item' },
      label('POWER:'),
      el('div', { class: 'hud-power' }, power, el('div', { class: 'hud-power-track' }, powerBar)),
    ),
    el('div', { class: 'hud-item' }, label('TIME:'), time),
    peaceItem,
    ...connectionReadouts(),
    alert,
    el('div', { id: 'hud-switches' }, speedButtons(), musicControls()),
  );
}

function makeReadouts() {
  const peace = el('span', { id: 'h-peace', class: 'hud-val' });
  return {
    oil: el('span', { id: 'h-oil', class: 'hud-val' }, '0'),
    rate: el('span', { id: 'h-oil-rate' }),
    oilTip: el('div', { id: 'oil-breakdown-tip', class: 'plate', hidden: true }),
    power: el('span', { id: 'h-power', class: 'hud-val hud-power-ok' }, '0/0'),
    powerBar: el('div', { id: 'h-power-bar' }),
    time: el('span', { id: 'h-time', class: 'hud-val' }, '0:00'),
    peace,
    peaceItem: el('div', { id: 'h-peace-item', class: 'hud-item', hidden: true }, label('PEACE:'), peace),
    alert: el(
      'button',
      { id: 'h-alert', hidden: true, props: { type: 'button' }, on: { click: jumpToLastAlert } },
      '⚠ UNDER ATTACK',
    ),
  };
}

function label(text: string): HTMLElement {
  return el('span', { class: 'hud-label' }, text);
}

function speedButtons(): HTMLElement {
  const choice = (id: string, text: string, speed: number) =>
    key(text, { id, class: speed === 1 ? 'spd-btn on' : 'spd-btn' }, () => setGameSpeed(speed));
  return el(
    'div',
    { id: 'hud-speed', class: 'hud-item' },
    label('SPEED:'),
    choice('spd-05', '½×', 0.5),
    choice('spd-1', '1×', 1),
    choice('spd-2', '2×', 2),
    choice('spd-3', '3×', 3),
  );
}

function musicControls(): HTMLElement {
  return el(
    'div',
    { id: 'hud-music', class: 'hud-item' },
    label('♫'),
    key('◄◄', { id: 'mus-prev', title: 'Previous track' }, musicPrev),
    key('▶', { id: 'mus-toggle', title: 'Play/Pause music' }, musicToggle),
    key('►►', { id: 'mus-next' }, musicNext),
    slider('mus-vol', MUSIC_AT_LOAD, (value) => musicSetVolume(value / 100), { title: 'Music volume' }),
  );
}

function key(text: Child, options: { id: string; class?: string; title?: string }, onClick: () => void): HTMLElement {
  const made = el('button', { ...options, props: { type: 'button' }, on: { click: onClick } }, text);
  made.classList.add('hud-key');
  return made;
}

// ---------------------------------------------------------------- the readouts

/** The local side's income in oil a minute, and the time since it was calculated. */
const income = perMatch(() => ({ rate: 0, age: 0 }));

/** Refreshes every readout of the top bar. It runs on every drawn frame and writes only what has changed. */
export function updateHUD(): void {
  showPeace();
  showOil();
  showIncome();
  showPower();
  write(readouts.time, clockText(clock.gameTime));
  setShown(readouts.alert, clock.alertTimer > 0);
}

/** The last text written to each readout: comparing with it is faster than reading the text back from the page. */
const written = new Map<HTMLElement, string>();

/** Writes a changed text; false when the readout shows it already. */
function write(readout: HTMLElement, text: string): boolean {
  if (written.get(readout) === text) return false;
  written.set(readout, text);
  // Changing the existing text node is faster than replacing it.
  if (readout.firstChild) readout.firstChild.nodeValue = text;
  else readout.textContent = text;
  return true;
}

/**
 * Ms between two updates of the oil readout. The oil changes in every frame, and each new number costs a layout of the
 * page.
 */
const OIL_EVERY = 100;
let oilShownAt = Number.NEGATIVE_INFINITY;

function showOil(): void {
  const now = performance.now();
  if (now - oilShownAt < OIL_EVERY) return;
  oilShownAt = now;
  write(readouts.oil, String(Math.floor(getOil(match.localSide))));
}

function showPeace(): void {
  const seconds = Math.ceil(peaceRemaining());
  setShown(readouts.peaceItem, seconds > 0);
  if (seconds > 0) write(readouts.peace, clockText(seconds));
}

function showIncome(): void {
  income.age += clock.frameTick60 / 60;
  if (income.age >= INCOME_EVERY) {
    income.rate = Math.round(sideOilIncome(match.localSide) * 60) || 0;
    income.age = 0;
  }
  write(readouts.rate, income.rate > 0 ? `+${income.rate}/m` : '');
  if (income.age < FRESH_FOR && !readouts.oilTip.hidden) readouts.oilTip.innerHTML = buildOilTipContent();
}

function showPower(): void {
  const { powerUsed, powerMax } = sides;
  if (!write(readouts.power, `${powerUsed}/${powerMax}`)) return;
  readouts.power.className = `hud-val ${powerUsed <= powerMax ? 'hud-power-ok' : 'hud-power-bad'}`;
  const share = powerMax > 0 ? powerUsed / powerMax : 0;
  readouts.powerBar.style.width = `${Math.min(100, share * 100)}%`;
  readouts.powerBar.style.background = powerColour(powerUsed, powerMax);
}

function powerColour(used: number, available: number): string {
  if (available === 0) return '#444';
  if (used <= available * 0.6) return '#44ff88';
  if (used <= available * 0.85) return '#ffdd44';
  return used <= available ? '#ff8844' : '#ff4444';
}

// ---------------------------------------------------------------- where the oil comes from

/** The breakdown of the local side's income, by kind and level of its wells. */
function buildOilTipContent(): string {
  const wells = field.entities.filter(isOwnWell);
  const derricks = wells.filter((well) => well.def.onOil).length;
  const platforms = wells.length - derricks;
  const total = `Total: ${derricks} derricks${platforms > 0 ? `, ${platforms} platforms` : ''}`;
  return [
    '<b>OIL INCOME</b>',
    ...wellGroups(wells),
    wells.length > 0 ? `<span class="oil-total">${total}</span>` : '<span class="oil-none">No derricks!</span>',
  ].join('<br>');
}

function isOwnWell(entity: Entity): entity is Building {
  return entity.isBuilding && entity.side === match.localSide && isPumping(entity);
}

function wellGroups(wells: readonly Building[]): string[] {
  const groups = new Map<string, { count: number; perSecond: number }>();
  for (const well of wells) {
    const name = `${well.def.onOil ? 'Derrick' : 'Platform'} Lv${well.upgradeLevel || 1}`;
    const group = groups.get(name) ?? { count: 0, perSecond: 0 };
    group.count++;
    group.perSecond += getBuildingIncome(well);
    groups.set(name, group);
  }
  // Sorting by name puts derricks before platforms, and low levels before high ones.
  return [...groups.keys()].sort().map((name) => {
    const { count, perSecond } = groups.get(name)!;
    return `${count}x ${name}: <span class="oil-rate">+${perSecond}/s</span>`;
  });
}
