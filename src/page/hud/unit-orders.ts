import { isFixedWing } from '../../match/air/bases';
import { isAwacs } from '../../match/air/early-warning';
import { HIMARS_SALVO_COUNT } from '../../match/movement/himars';
import { MOBILE_RADAR_RANGE } from '../../match/vision/fog';
import type { Unit } from '../../match/world/entity';
import { GOOD_NEWS, WARNING } from '../../match/world/tones';
import { FOOT_SOLDIERS, TRANSPORT_TYPES } from '../../match/world/type-sets';
import { UDEF } from '../../match/world/units';
import { hand, isAimed } from '../input/armed';
import { toggleAim, togglePlaceOrder } from '../input/arming';
import { command } from '../input/command';
import {
  detonate,
  diveOrSurface,
  isDeployed,
  isLoadedMoab,
  killSoldiers,
  recall,
  toggleDeployed,
  unload,
} from '../input/group-orders';
import { deployKeyShows } from '../input/order-keys';
import { idsOf } from '../input/selected';
import { showNotification } from '../ui/toasts';
import { type ActionButton, actionButton, keyTag } from './action-button';
import { carrierControls } from './carrier-panel';
import { giveTip, tipRole, tipRow, tipTitle } from './hover-text';

/** Adds the order buttons for the player's selected units: first those for every unit, then those for special types. */
export function appendUnitOrders(panel: HTMLElement, units: readonly Unit[]): void {
  panel.append(
    groupButton('STOP', units, (living) => halt(living, false), { key: keyTag('stop') }),
    groupButton('HOLD', units, (living) => halt(living, true), { key: keyTag('hold') }),
    actionButton('PATROL', {
      key: keyTag('patrol'),
      lit: hand.armed?.kind === 'patrol',
      onClick: () => togglePlaceOrder('patrol'),
    }),
    actionButton('ATTACK MOVE', {
      key: 'Alt+RMB',
      lit: hand.armed?.kind === 'attackMove',
      title:
        'Move there, engaging anything met on the way, then carry on.\nAlt+right-click does the same without this button.',
      onClick: () => togglePlaceOrder('attackMove'),
    }),
  );
  for (const [belongs, buttons] of SPECIALISTS) {
    const group = units.filter(belongs);
    if (group.length > 0) panel.append(...[buttons(group)].flat());
  }
}

type Group = readonly Unit[];

/**
 * The types with buttons of their own, in the order of the buttons. A unit's state never adds or removes a button,
 * since the buttons would then move under the pointer.
 */
const SPECIALISTS: readonly [
  belongs: (unit: Unit) => boolean,
  buttons: (group: Group) => HTMLElement | HTMLElement[],
][] = [
  [({ type }) => TRANSPORT_TYPES.has(type), unloadButton],
  [({ type }) => UDEF[type].deployable === true, launcherButton],
  [({ type }) => UDEF[type].rocketSalvo === true, groundAttackButton],
  [({ type }) => UDEF[type].moab !== undefined, moabButton],
  [({ type }) => UDEF[type].carpetBomb !== undefined, carpetButton],
  [({ type }) => UDEF[type].mobileRadar === true, radarButton],
  [({ type }) => UDEF[type].robotDog === true, detonateButton],
  [({ type }) => UDEF[type].zeusSub === true, holdFireButton],
  [({ type }) => UDEF[type].subDive === true, diveButton],
  [isFixedWing, homeButtons],
  [isAwacs, cancelPatrolButton],
  [({ type }) => UDEF[type].carrier !== undefined, carrierControls],
  [({ type }) => FOOT_SOLDIERS.has(type), killButton],
];

/** A button whose order goes to the units that are still alive at the click. */
function groupButton(
  label: string,
  group: Group,
  give: (living: Unit[]) => void,
  options: ActionButton,
): HTMLButtonElement {
  const onClick = () => {
    const living = group.filter((unit) => !unit.dead);
    if (living.length > 0) give(living);
  };
  return actionButton(label, { ...options, onClick });
}

function counted(label: string, group: Group): string {
  return group.length > 1 ? `${label} (${group.length})` : label;
}

/** The deploy key's label, if the key acts on this kind of button now. Several kinds share the key. */
export function deployKey(kind: string): string | undefined {
  return deployKeyShows(kind) ? keyTag('deploy') : undefined;
}

function halt(units: Group, hold: boolean): void {
  command({ action: hold ? 'HOLD' : 'STOP', unitIds: idsOf(units) });
}

// ---------------------------------------------------------------- transports

function unloadButton(transports: Group): HTMLElement {
  const aboard = transports.reduce((sum, { cargo }) => sum + cargo!.length, 0);
  const unloadAll = (living: Group) => unload(living.filter(({ cargo }) => cargo!.length > 0));
  return groupButton(`UNLOAD (${aboard})`, transports, unloadAll, {
    key: keyTag('unload'),
    dark: aboard === 0,
    title: 'Drop all carried units at current position.',
  });
}

// ---------------------------------------------------------------- what works only while it stands

function launcherButton(launchers: Group): HTMLElement {
  return deployButton('deploy', launchers, {
    deploy: 'Deploy the launcher for firing. Cannot move while deployed.',
    undeploy: 'Retract the launcher to travel mode. Must undeploy before moving.',
  });
}

function radarButton(radars: Group): HTMLElement {
  return deployButton('radar', radars, {
    deploy: `Deploy the radar dish: reveals ${MOBILE_RADAR_RANGE} tiles around it. Cannot move while deployed.`,
    undeploy: 'Retract radar to travel mode.',
  });
}

function deployButton(kind: string, group: Group, titles: { deploy: string; undeploy: string }): HTMLElement {
  const isUp = group.some((unit) => isDeployed(unit) || unit.deployPhase === 'deploying');
  return groupButton(isUp ? 'UNDEPLOY' : 'DEPLOY', group, toggleDeployed, {
    class: isUp ? 'order-up' : 'order-packed',
    key: deployKey(kind),
    dark: group.some((unit) => unit.deployPhase),
    title: isUp ? titles.undeploy : titles.deploy,
  });
}

// ---------------------------------------------------------------- aimed fire

function groundAttackButton(launchers: Group): HTMLElement {
  const { minRange = 0, range, attack, aoeRadius } = launchers[0].def;
  const button = groupButton(counted('ATTACK GROUND', launchers), launchers, (living) => toggleAim('salvo', living), {
    lit: isAimed('salvo', launchers),
    title: 'Fire a rocket salvo at a point on the ground. Ctrl+right-click does the same.',
  });
  giveTip(button, () =>
    [
      tipTitle('ATTACK GROUND'),
      tipRow('Range', `${minRange}–${range} tiles`),
      tipRow('Salvo', `${HIMARS_SALVO_COUNT} x ${attack} (AOE: ${aoeRadius})`),
    ].join(''),
  );
  return button;
}

function moabButton(bombers: Group): HTMLElement {
  const { attack, aoeRadius } = bombers[0].def;
  const loaded = bombers.filter(isLoadedMoab).length;
  const several =
    ' With several B-2s each takes its own point in a pattern round the click, shown while you aim; Ctrl+scroll while aiming narrows or widens it.';
  const title = `Click a point on the map: the B-2 flies there and drops its MOAB (${attack} at the centre, ${aoeRadius} px blast). Right-click an enemy does the same.${loaded > 1 ? several : ''}`;
  const aimLoaded = (living: Unit[]) => {
    if (isAimed('salvo', living) || living.some(isLoadedMoab)) toggleAim('salvo', living);
  };
  const count = bombers.length > 1 ? ` (${loaded}/${bombers.length})` : '';
  return groupButton(`MOAB STRIKE${count}`, bombers, aimLoaded, {
    key: deployKey('moab'),
    lit: isAimed('salvo', bombers),
    dark: loaded === 0,
    title: loaded > 0 ? title : 'No MOAB aboard: it rearms at its Airfield.',
  });
}

function carpetButton(bombers: Group): HTMLElement {
  const button = groupButton(counted('CARPET BOMB', bombers), bombers, (living) => toggleAim('carpet', living), {
    key: deployKey('carpet'),
    lit: isAimed('carpet', bombers),
  });
  const { carpetBomb, attack, aoeRadius } = bombers[0].def;
  const { len, width, bombs } = carpetBomb!;
  const several = ' Several bombers fly strips side by side; Ctrl+scroll while aiming narrows or widens them.';
  giveTip(button, () =>
    [
      tipTitle('CARPET BOMB'),
      tipRow('Run', `${len} x ${width} tiles`),
      tipRow('Load', `${bombs} x ${attack} (AOE: ${aoeRadius})`),
      tipRole(
        `Press on the map to set the centre of the run, drag to turn it, release to bomb. Right-click an enemy for a run straight through it.${bombers.length > 1 ? several : ''}`,
      ),
    ].join(''),
  );
  return button;
}

// ---------------------------------------------------------------- boats

/** The button shows what the boats do now; a click puts all of them into the other state. */
function holdFireButton(boats: Group): HTMLElement {
  const isHolding = allHoldFire(boats);
  return groupButton(isHolding ? 'HOLD FIRE' : 'WEAPONS FREE', boats, switchFire, {
    class: isHolding ? 'order-holding' : 'order-free',
    title: isHolding
      ? 'Holding fire — will not engage on its own. Click to release, or order an attack directly.'
      : 'Engaging on sight. Click to hold fire and keep the salvo for a target you choose.',
  });
}

function allHoldFire(boats: Group): boolean {
  return boats.every((boat) => boat.submarine?.weaponsHold);
}

function switchFire(boats: Unit[]): void {
  const hold = !allHoldFire(boats);
  command({ action: 'ZEUS_HOLD', unitIds: idsOf(boats), hold });
  if (hold) showNotification('Zeus holding fire', WARNING);
  else showNotification('Zeus weapons free', GOOD_NEWS);
}

function diveButton(boats: Group): HTMLElement {
  const isUp = boats.some((boat) => boat.subSurfaced || boat.subDivePhase === 'surfacing');
  return groupButton(isUp ? 'DIVE' : 'SURFACE', boats, diveOrSurface, {
    class: isUp ? 'order-up' : 'order-submerged',
    key: keyTag('dive'),
    dark: boats.some((boat) => boat.subDivePhase),
    title: isUp
      ? 'Submerge the submarine. Invisible to surface ships, torpedoes only.'
      : 'Rise to surface. Enables long-range SCUD missile but makes you visible.',
  });
}

// ---------------------------------------------------------------- aircraft

function homeButtons(aircraft: Group): HTMLElement[] {
  const fliers = aircraft.filter(({ state }) => state !== 'docked');
  const dark = fliers.length === 0;
  return [
    groupButton('RETURN TO BASE', fliers, (living) => recall(living, false), {
      key: keyTag('rtb'),
      dark,
      title: 'Cancel the mission and fly home to the base each aircraft launched from; land, refuel, rearm.',
    }),
    groupButton('LAND', fliers, (living) => recall(living, true), {
      key: keyTag('land'),
      dark,
      title:
        'Land at the nearest base with a free slot (a transfer when it is not home). Right-click a base to choose it.',
    }),
  ];
}

function cancelPatrolButton(radars: Group): HTMLElement {
  const stationed = radars.filter(({ flight }) => flight?.awacsStation);
  return groupButton('CANCEL PATROL', stationed, (living) => halt(living, false), {
    key: keyTag('stop'),
    dark: stationed.length === 0,
    title:
      'Forget the station: an airborne AWACS circles where it is and no longer returns to the point after refuelling.',
  });
}

// ---------------------------------------------------------------- last orders

function detonateButton(dogs: Group): HTMLElement {
  return groupButton('DETONATE', dogs, detonate, {
    class: 'order-last',
    key: keyTag('selfDestruct'),
    title: 'Self-destruct: destroy this unit in a powerful explosion damaging all nearby enemies.',
  });
}

function killButton(soldiers: Group): HTMLElement {
  return groupButton('KILL', soldiers, killSoldiers, {
    class: 'order-last',
    key: keyTag('kill'),
    title: 'Kill selected infantry units.',
  });
}
