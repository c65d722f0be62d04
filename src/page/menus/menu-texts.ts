import type { Slot } from '../../match/world/seats';

/**
 * The buttons of settings that are drawn as switches. The value alone doesn't show that a setting is a switch: PEACE
 * TIME can be OFF, too, but has more than two values.
 */
const MENU_SWITCH_IDS = [
  'btn-random-spawns',
  'btn-oil-rich',
  'btn-double-income',
  'btn-allow-cheats',
  'btn-shared-control',
  'btn-sb-fog',
];

/** Splits a text like "OIL RICH: ON" into label and value. The text of an action, such as LOAD MAP, has no value. */
export function menuSplitLabel(text: string): { k: string; v: string } {
  const trimmed = text.trim();
  const colon = trimmed.indexOf(':');
  const label = (colon < 0 ? trimmed : trimmed.slice(0, colon)).trim();
  return {
    k: label.slice(0, 1).toUpperCase() + label.slice(1).toLowerCase(),
    v: colon < 0 ? '' : trimmed.slice(colon + 1).trim(),
  };
}

/** Whether a switch is on; empty for any other setting. In the lobby, the ids also end in `-host`. */
export function menuSwitchState(id: string, value: string): '' | 'on' | 'off' {
  if (!MENU_SWITCH_IDS.some((start) => id.startsWith(start))) return '';
  return value === '' || value === 'OFF' ? 'off' : 'on';
}

/** Who fights whom, for the set-up screen's header and footer. */
export function menuMatchSummary(slots: readonly Slot[]): { head: string; versus: string } {
  const seated = slots.filter((slot) => slot.type === 'human' || slot.type === 'ai');
  const groups = groupByTeam(seated);
  return { head: `${count(seated.length, 'commander')} · ${count(groups.length, 'team')}`, versus: versusLine(groups) };
}

function groupByTeam(seated: readonly Slot[]): Slot[][] {
  const groups: Slot[][] = [];
  for (const slot of seated) {
    const allies = slot.team > 0 ? groups.find((group) => group[0]?.team === slot.team) : undefined;
    if (allies) allies.push(slot);
    else groups.push([slot]);
  }
  return groups;
}

function versusLine(groups: readonly Slot[][]): string {
  if (groups.length === 0) return '';
  if (groups.length === 1) return 'Nobody to fight: add a commander on another team';
  if (groups.length > 4) return `${groups.length}-way free for all`;
  return groups.map((group) => group.map((slot) => slot.name || slot.side || '?').join(' + ')).join('   vs   ');
}

export function count(amount: number, noun: string): string {
  return `${amount} ${noun}${amount === 1 ? '' : 's'}`;
}

interface News {
  ver: string;
  title: string;
  items: string[];
}

/** The newest release of the changelog in at most `max` lines, the first line of each section before all others. */
export function menuLatestNews(lines: readonly string[], max: number): News {
  const news: News = { ver: '', title: '', items: [] };
  const others: string[] = [];
  let sectionOpens = true;
  for (const line of lines.map((raw) => raw.trim()).filter(Boolean)) {
    const version = /^v(\d[\w.]*)(\s|$)/.exec(line)?.[1];
    if (version && news.ver) break;
    if (version) news.ver = `v${version}`;
    if (version || !news.ver || /^[─—\-\s]+$/.test(line)) continue;
    if (line.startsWith('─')) {
      news.title ||= line.replace(/^[─\s]+|[─\s]+$/g, '');
    } else if (line.startsWith('•')) {
      (sectionOpens ? news.items : others).push(line.slice(1).trim());
      sectionOpens = false;
    } else {
      sectionOpens = true;
    }
  }
  news.items = [...news.items, ...others].slice(0, max);
  return news;
}
