import { droneWait } from '../../match/strikes/shadow-launcher';
import { SPLITTER } from '../../match/strikes/splitter';
import { tacticalAutoOn, tacticalHasAutoTarget } from '../../match/strikes/tactical-auto-target';
import {
  hasRoomForMissile,
  roundsOnOrder,
  tacticalDamageOf,
  tacticalRangePx,
} from '../../match/strikes/tactical-launcher';
import { tlQueueLen } from '../../match/strikes/tactical-queue';
import { isLoaded } from '../../match/world/building-states';
import { type LauncherKind, UPGRADE_DATA } from '../../match/world/buildings';
import type { Building, Entity } from '../../match/world/entity';
import { TILE } from '../../match/world/match-setup';
import { canAfford } from '../../match/world/oil';
import { match } from '../../match/world/state';
import { isAimed } from '../input/armed';
import { toggleAim } from '../input/arming';
import { command } from '../input/command';
import { idsOf } from '../input/selected';
import { el } from '../ui/element';
import { actionButton, keyTag } from './action-button';
import { giveTip, tipCost, tipRow, tipTitle } from './hover-text';
import { liveLabel } from './live-labels';
import { deployKey } from './unit-orders';

type Launchers = readonly Building[];

/** The buttons of the strike launchers in the selection: silos, Shadow Launchers and Tactical Launchers. */
export function appendLaunchers(panel: HTMLElement, selected: readonly Entity[]): void {
  const own = selected.filter((entity): entity is Building => entity.isBuilding && entity.side === match.localSide);
  for (const [kind, buttons] of SECTIONS) {
    const launchers = own.filter(({ def }) => def.launcher === kind);
    if (launchers.length > 0) panel.append(...buttons(launchers));
  }
}

const SECTIONS: readonly [kind: LauncherKind, buttons: (launchers: Launchers) => HTMLElement[]][] = [
  ['silo', (silos) => [siloButton(silos)]],
  ['drone', (launchers) => [droneButton(launchers)]],
  ['tactical', tacticalButtons],
];

// ---------------------------------------------------------------- labels

/** A label that is kept up to date; with `isReady`, a light before it shows whether a launcher is ready. */
function countingLabel(words: () => string, isReady?: () => boolean): HTMLElement {
  const text = el('span');
  const light = el('span', { class: 'ready-light' });
  liveLabel(text, () => {
    if (isReady) light.classList.toggle('ready', isReady());
    return words();
  });
  return el('span', {}, isReady && light, text);
}

function countOf(launchers: Launchers, count = launchers.length): string {
  return launchers.length > 1 ? ` (${count})` : '';
}

/** The seconds until the first launcher is ready; empty when one is ready already, or none is reloading. */
function reloadFigure(launchers: Launchers, isReady: (one: Building) => boolean, left: (one: Building) => number) {
  if (launchers.some(isReady) || launchers.every((launcher) => launcher.constructing)) return '';
  const waits = launchers.map(left).filter((seconds) => seconds > 0);
  return waits.length > 0 ? ` (${Math.ceil(Math.min(...waits))}s)` : '';
}

// ---------------------------------------------------------------- silos

/** This button is never dark. If a strike isn't possible, the click on the map tells the player why. */
function siloButton(silos: Launchers): HTMLElement {
  const isReady = ({ powered, constructing, attackTimer }: Building) => powered && !constructing && attackTimer <= 0;
  const words = () => `FIRE MISSILE${countOf(silos)}${reloadFigure(silos, isReady, (silo) => silo.attackTimer)}`;
  const button = actionButton(countingLabel(words), {
    key: deployKey('missile'),
    lit: isAimed('silo', silos),
    class: 'order-wide',
    onClick: () => toggleAim('silo', silos),
  });
  giveTip(button, () => {
    const best = silos.reduce((highest, silo) => (silo.upgradeLevel > highest.upgradeLevel ? silo : highest));
    const range = UPGRADE_DATA[best.type]?.range?.[best.upgradeLevel - 1] ?? best.def.range;
    return [tipTitle('FIRE MISSILE'), tipRow('Range', `${range} tiles`), tipRow('Damage', siloDamage(best))].join('');
  });
  return button;
}

function siloDamage({ type, def, upgradeLevel: level }: Building): string {
  const { nukes, nukeDamage, nukeAoe, convs, convDamage, convAoe } = SPLITTER;
  if (level >= 4) {
    return `${nukes}× ${nukeDamage} nuclear (AOE: ${nukeAoe}) + ${convs}× ${convDamage} (AOE: ${convAoe})`;
  }
  const { attack, aoeRadius } = def;
  const upgrades = UPGRADE_DATA[type];
  return `${upgrades?.attack?.[level - 1] ?? attack} (AOE: ${upgrades?.aoeRadius?.[level - 1] ?? aoeRadius})`;
}

// ---------------------------------------------------------------- Shadow Launchers

function droneButton(launchers: Launchers): HTMLElement {
  const isReady = ({ powered, constructing, ammo }: Building) => powered && !constructing && !!ammo;
  const left = (launcher: Building) => (launcher.ammo ? 0 : droneWait(launcher));
  const words = () => `LAUNCH DRONE${countOf(launchers)}${reloadFigure(launchers, isReady, left)}`;
  const button = actionButton(
    countingLabel(words, () => launchers.some(isReady)),
    {
      key: deployKey('shadow'),
      lit: isAimed('drone', launchers),
      class: 'order-wide',
      onClick: () => toggleAim('drone', launchers),
    },
  );
  const { range, attack } = launchers[0].def;
  giveTip(button, () =>
    [tipTitle('LAUNCH DRONE'), tipRow('Range', `${range} tiles`), tipRow('Damage', `${attack} (AOE)`)].join(''),
  );
  return button;
}

// ---------------------------------------------------------------- Tactical Launchers

function tacticalButtons(launchers: Launchers): HTMLElement[] {
  return [buyButton(launchers), strikeButton(launchers), stopButton(launchers), autoButton(launchers)];
}

function buyButton(launchers: Launchers): HTMLElement {
  const { missileCost = 0, missileBuildTime, maxAmmo = 0 } = launchers[0].def;
  const stock = launchers.reduce((sum, { ammo = 0 }) => sum + ammo, 0);
  const onOrder = roundsOnOrder(launchers);
  const hasRoom = launchers.some((launcher) => !launcher.constructing && hasRoomForMissile(launcher));
  const ordered = onOrder > 0 ? ` (+${onOrder})` : '';
  const button = actionButton(`BUY MISSILE ${stock}/${maxAmmo * launchers.length}${ordered}`, {
    price: `$${missileCost}`,
    cost: missileCost,
    gated: !hasRoom,
    dark: !hasRoom || !canAfford(missileCost),
    class: 'order-wide',
    onClick: () => command({ action: 'BUY_MISSILE', launcherIds: idsOf(launchers) }),
  });
  giveTip(button, () =>
    [
      tipTitle('BUY MISSILE'),
      tipCost(`Cost: ⛽${missileCost} oil each`),
      tipRow('Build time', `${missileBuildTime}s`),
      tipRow('Stockpile', `${maxAmmo} per launcher`),
    ].join(''),
  );
  return button;
}

function strikeButton(launchers: Launchers): HTMLElement {
  const words = () => `FIRE MISSILE${countOf(launchers, launchers.filter(isLoaded).length)}`;
  const button = actionButton(
    countingLabel(words, () => launchers.some(isLoaded)),
    {
      key: deployKey('tactical'),
      lit: isAimed('tactical', launchers),
      dark: !launchers.some(isLoaded),
      onClick: () => toggleAim('tactical', launchers.filter(isLoaded)),
    },
  );
  giveTip(button, () => {
    const first = launchers[0];
    return [
      tipTitle('FIRE MISSILE'),
      tipRow('Range', `${Math.round(tacticalRangePx(first) / TILE)} tiles`),
      tipRow('Damage', `${tacticalDamageOf(first)} (AOE: ${first.def.aoeRadius})`),
      tipRow('Note', 'One click, one missile. Can be intercepted.'),
      tipRow('Right-click', 'an enemy to fire. Several launchers take one target each.'),
    ].join('');
  });
  return button;
}

function stopButton(launchers: Launchers): HTMLElement {
  const queued = launchers.reduce((sum, launcher) => sum + tlQueueLen(launcher), 0);
  const whose = launchers.length > 1 ? 'these launchers' : 'this launcher';
  return actionButton(queued > 0 ? `STOP (${queued} queued)` : 'STOP', {
    key: keyTag('stop'),
    dark: queued === 0,
    title: `Call off the strikes queued on ${whose}. Missiles already in the air keep flying.`,
    onClick: () => {
      if (queued > 0) command({ action: 'STOP', unitIds: idsOf(launchers) });
    },
  });
}

/** One click switches Auto Target on, or off, for all launchers that have it. */
function autoButton(launchers: Launchers): HTMLElement {
  const automatic = launchers.filter((launcher) => !launcher.constructing && tacticalHasAutoTarget(launcher));
  const isOn = automatic.some(tacticalAutoOn);
  return actionButton(`AUTO TARGET: ${isOn ? 'ON' : 'OFF'}${countOf(launchers, automatic.length)}`, {
    lit: isOn,
    dark: automatic.length === 0,
    title:
      automatic.length === 0
        ? 'Comes with the upgrade to level 2.'
        : 'When on, the launcher fires its bought missiles by itself at enemies you can see in range: one missile, then it waits to see it land. It stays on a target while it stands, then takes the nearest other one. Never at aircraft, and never ahead of strikes you queued.',
    onClick: () => {
      command({ action: 'TL_AUTO', launcherIds: idsOf(automatic), on: !automatic.some(tacticalAutoOn) });
    },
  });
}
