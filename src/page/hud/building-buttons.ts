import { turretRangePx } from '../../match/combat/attack-rules';
import { REPAIR_PRICE } from '../../match/economy/building-tick';
import { getBuildingIncome, getBuildingPower } from '../../match/economy/power';
import { canUpgrade, upgradePrice } from '../../match/economy/purchases';
import { canSell, type SaleRefund, sellRefund } from '../../match/economy/selling';
import { garrisonCountOf } from '../../match/movement/garrison';
import { BDEF, type BuildingType, type LauncherKind, UPGRADE_DATA, type UpgradeDef } from '../../match/world/buildings';
import type { Building } from '../../match/world/entity';
import { TILE } from '../../match/world/match-setup';
import { canAfford, getOil } from '../../match/world/oil';
import { researchRangeMult } from '../../match/world/research';
import { match } from '../../match/world/state';
import { command } from '../input/command';
import { toggleRepairs, upgradeLowestFirst } from '../input/group-orders';
import { keyLabel } from '../input/key-bindings';
import { el } from '../ui/element';
import { actionButton, keyTag } from './action-button';
import { giveTip, tipChange, tipCost, tipTitle } from './hover-text';

/*
 * A button with nothing to do turns dark but isn't removed. Otherwise the next button would move into its place, and a
 * second click on REPAIR could hit SELL.
 */

// ---------------------------------------------------------------- what the order panel shows for buildings

/** The buttons of one building of the player. */
export function appendOwnBuilding(panel: HTMLElement, building: Building): void {
  const { type, constructing, garrisoned } = building;
  if (constructing) return;
  panel.append(repairButtonOf(building));
  if (UPGRADE_DATA[type]) panel.append(upgradeButton(building, UPGRADE_DATA[type]));
  if (garrisoned) {
    const title = 'Eject all garrisoned units from bunker.';
    panel.append(ejectButton('EJECT', garrisoned.length, title, [building]));
  }
  if (type !== 'COMMAND_CENTER') panel.append(sellButton(building));
}

/** The buttons of several finished buildings of the player, all of one type. */
export function appendBuildingGroup(panel: HTMLElement, buildings: readonly Building[]): void {
  const { type } = buildings[0];
  panel.append(el('div', { class: 'group-caption' }, `${buildings.length}× ${BDEF[type].name}`));
  const upgrades = UPGRADE_DATA[type];
  if (upgrades) appendGroupUpgrade(panel, buildings, upgrades);
  else appendGroupCare(panel, buildings);
}

/** The button that lets the player's own units out of an ally's bunker. */
export function appendAllyBunker(panel: HTMLElement, bunker: Building): void {
  const mine = garrisonCountOf(bunker, match.localSide);
  const title = 'Eject your own units from this allied bunker.';
  panel.append(ejectButton('EJECT MINE', mine, title, [bunker]));
}

// ---------------------------------------------------------------- selling

/** Sells at the click, without a confirmation. */
export function sellButton(building: Building): HTMLButtonElement {
  const refund = sellRefund(building);
  const isOpen = canSell(building);
  return actionButton('SELL', {
    class: 'btn-sell',
    key: `+⛽${refund.total}`,
    dark: !isOpen,
    title: isOpen ? sellTitle(refund) : 'Cannot sell while it is being built or upgraded',
    onClick: () => command({ action: 'SELL', buildingId: building.id }),
  });
}

function sellTitle({ total, prepaid }: SaleRefund): string {
  const queue = prepaid ? `, plus ${prepaid} back for its queue` : '';
  return `Sell this building.\nRefund: ${total} oil (50% of cost${queue}).`;
}

// ---------------------------------------------------------------- bunkers

/** Lets the units out of the bunkers; from an ally's bunker, only the player's own. */
function ejectButton(label: string, inside: number, title: string, bunkers: readonly Building[]): HTMLButtonElement {
  return actionButton(`${label} (${inside})`, {
    key: keyTag('eject'),
    dark: inside === 0,
    title,
    onClick: () => {
      for (const { id: buildingId } of bunkers) command({ action: 'EJECT', buildingId });
    },
  });
}

// ---------------------------------------------------------------- repairs

/** REPAIR or STOP REPAIR for one building. */
export function repairButtonOf(building: Building): HTMLButtonElement {
  const { hp, maxHp, constructing } = building;
  const title = `Repair this building.\nCosts ${REPAIR_PRICE} oil/sec.\nHP: ${Math.floor(hp)} / ${maxHp}`;
  return repairButton(hp < maxHp && !constructing ? [building] : [], '', title);
}

/** Stopping costs nothing, so a lack of oil never darkens STOP REPAIR. */
function repairButton(damaged: readonly Building[], count: string, title: string): HTMLButtonElement {
  const isIdle = damaged.length === 0;
  const stops = !isIdle && damaged.every((building) => building.repairing);
  return actionButton((stops ? 'STOP REPAIR' : 'REPAIR') + count, {
    class: 'btn-repair',
    key: `⛽${REPAIR_PRICE}/s`,
    lit: stops,
    dark: isIdle || (!stops && !canAfford(REPAIR_PRICE)),
    cost: stops ? undefined : REPAIR_PRICE,
    gated: isIdle,
    title: isIdle ? 'Nothing to repair.' : title,
    onClick: () => {
      if (stops || canAfford(REPAIR_PRICE)) toggleRepairs(damaged.filter((building) => !building.dead));
    },
  });
}

/** For a type without upgrades: one button repairs all damaged buildings, one empties all bunkers. */
function appendGroupCare(panel: HTMLElement, buildings: readonly Building[]): void {
  const damaged = buildings.filter(({ hp, maxHp }) => hp < maxHp);
  const deed = damaged.every((building) => building.repairing) ? 'Stop repairing' : 'Repair';
  const title = `${deed} the ${damaged.length} damaged buildings.\nCosts ${REPAIR_PRICE} oil/sec each.`;
  panel.append(repairButton(damaged, ` (${damaged.length})`, title));
  if (!buildings[0].garrisoned) return;
  const inside = buildings.reduce((sum, { garrisoned }) => sum + (garrisoned?.length ?? 0), 0);
  panel.append(ejectButton('EJECT', inside, 'Eject all garrisoned units from the selected bunkers.', buildings));
}

// ---------------------------------------------------------------- upgrades

/** The upgrade button of one building. */
function upgradeButton(building: Building, upgrades: Readonly<UpgradeDef>): HTMLButtonElement {
  const { type, upgradeLevel: level, upgrading } = building;
  if (level >= upgrades.maxLevel) return actionButton('MAX LEVEL', { key: `Lv.${level}`, dark: true });
  if (upgrading) {
    const progress = () => percent(building.upgradeTimer / upgrades.upgradeTime);
    return actionButton('UPGRADING', { key: progress, lit: true });
  }
  const cost = upgrades.upgradeCosts[level - 1];
  const button = actionButton(`UPGRADE Lv.${level + 1}`, {
    key: upgradeKey(),
    price: `⛽${cost}`,
    dark: !canAfford(cost),
    cost,
    onClick: () => {
      if (building.upgradeLevel === level) upgradeLowestFirst([building]);
    },
  });
  giveTip(button, () => getUpgradeTooltip(type, level));
  return button;
}

/** Unlike `keyTag`, shows no empty brackets when the action has no key. */
function upgradeKey(): string | undefined {
  const key = keyLabel('upgrade');
  return key ? `[${key}]` : undefined;
}

function percent(share: number): string {
  return `${Math.floor(share * 100)}%`;
}

/** One click upgrades as many buildings as the oil pays for, those of the lowest level first. */
function appendGroupUpgrade(panel: HTMLElement, buildings: readonly Building[], upgrades: Readonly<UpgradeDef>): void {
  const open = buildings.filter(canUpgrade).sort((a, b) => a.upgradeLevel - b.upgradeLevel);
  const busy = buildings.filter((building) => building.upgrading);
  if (open.length > 0) panel.append(groupUpgradeButton(open));
  if (busy.length > 0) {
    const progress = () => {
      const seconds = busy.reduce((sum, building) => sum + building.upgradeTimer, 0);
      return percent(seconds / busy.length / upgrades.upgradeTime);
    };
    panel.append(actionButton(`UPGRADING (${busy.length})`, { key: progress, lit: true }));
  }
  if (open.length + busy.length === 0) panel.append(actionButton('ALL MAX LEVEL', { dark: true }));
}

function groupUpgradeButton(open: readonly Building[]): HTMLButtonElement {
  const prices = open.map((building) => upgradePrice(building)!);
  const button = actionButton(
    () => {
      const { count } = withinReach(prices);
      return `UPGRADE${count > 1 ? ` (${count}/${open.length})` : ''}`;
    },
    {
      key: upgradeKey(),
      price: () => `$${withinReach(prices).total}`,
      dark: !canAfford(prices[0]),
      cost: prices[0],
      onClick: () => upgradeLowestFirst(open.filter(canUpgrade)),
    },
  );
  button.addEventListener('mouseenter', () => {
    const { count, total } = withinReach(prices);
    button.title = `Upgrade ${count} of ${open.length} buildings.\nTotal cost: ${total} oil.`;
  });
  return button;
}

/** How many upgrades a click would buy now, and their price; at least one, even if it is too expensive. */
function withinReach(prices: readonly number[]): { count: number; total: number } {
  const oil = getOil(match.localSide);
  let count = 1;
  let total = prices[0];
  while (count < prices.length && total + prices[count] <= oil) total += prices[count++];
  return { count, total };
}

// ---------------------------------------------------------------- what an upgrade brings

interface Gain {
  label: string;
  table: 'income' | 'power' | 'range' | 'attack' | 'shots' | 'aoeRadius' | 'chainTargets' | 'radarRange' | 'maxAmmo';
  suffix?: string;
  /** Computes the real figure, with research and the match's rules. Without `value`, the table's figure is shown. */
  value?: (building: Building, figure: number) => number;
}

const GAINS: readonly Gain[] = [
  { label: 'Income', table: 'income', suffix: '/s', value: getBuildingIncome },
  { label: 'Power', table: 'power', value: getBuildingPower },
  { label: 'Range', table: 'range', suffix: ' tiles', value: (e) => Math.round((turretRangePx(e) / TILE) * 10) / 10 },
  { label: 'Attack', table: 'attack' },
  { label: 'Shots', table: 'shots', suffix: '×' },
  { label: 'AOE Radius', table: 'aoeRadius' },
  { label: 'Chain Targets', table: 'chainTargets' },
  {
    label: 'Radar Range',
    table: 'radarRange',
    suffix: ' tiles',
    value: (e, tiles) => Math.round(tiles * researchRangeMult(e.side, 'radarRange')),
  },
  { label: 'Ammo Capacity', table: 'maxAmmo' },
];

/** The colours of a headline and of the line below it. */
const GREEN = ['#66ff44', '#88cc66'] as const;
const CYAN = ['#44ddff', '#88ccdd'] as const;

/** Upgrades that change what a launcher can do, by the level before the upgrade. */
const TURNS: { readonly [kind in LauncherKind]?: Readonly<Record<number, string>> } = {
  tactical: {
    1: turn(
      GREEN,
      '◎ Adds: <b>Auto Target</b>',
      'Fires bought missiles at visible enemies in range, one at a time; can be switched off',
    ),
  },
  silo: {
    2: turn(GREEN, '☢ Becomes: <b>Nuke Launcher</b>', 'Radiation cloud on impact'),
    3: turn(
      CYAN,
      '✸ Becomes: <b>Splitter Launcher</b>',
      'Splits in mid-air into 3 nuclear + 6 conventional warheads that saturate missile defences',
    ),
  },
};

function turn([bright, soft]: readonly [string, string], headline: string, explanation: string): string {
  const small = `<small style="display:block;color:${soft}">${explanation}</small>`;
  return `<div style="color:${bright}">${headline}${small}</div>`;
}

/** The tooltip that compares a building's level with the next; empty for a type without upgrades. */
export function getUpgradeTooltip(type: BuildingType, curLvl: number): string {
  const upgrades = UPGRADE_DATA[type];
  const { launcher } = BDEF[type];
  if (!upgrades) return '';
  return [
    tipTitle(`UPGRADE to Lv.${curLvl + 1}`),
    tipCost(`Cost: ⛽${upgrades.upgradeCosts[curLvl - 1]} oil | Time: ${upgrades.upgradeTime}s`),
    ...GAINS.map((gain) => gainRow(gain, type, curLvl)),
    (launcher && TURNS[launcher]?.[curLvl]) ?? '',
  ].join('');
}

function gainRow({ label, table, suffix = '', value }: Gain, type: BuildingType, level: number): string {
  const figures = UPGRADE_DATA[type]![table];
  if (!figures) return '';
  const at = (upgradeLevel: number) => {
    const figure = figures[upgradeLevel - 1] ?? 0;
    const probe = { isBuilding: true, type, def: BDEF[type], side: match.localSide, upgradeLevel } as Building;
    return value ? value(probe, figure) : figure;
  };
  const now = at(level);
  const next = at(level + 1);
  return now === next ? '' : tipChange(label, `${now}${suffix}`, `${next}${suffix}`);
}
