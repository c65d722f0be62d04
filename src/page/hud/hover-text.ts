import { hideTooltip, showTooltipDelayed } from './tooltip';

/*
 * What the rich hover texts are made of. They are markup, so only the game's own texts go in, never one from a player
 * or a file.
 */

export const tipTitle = (text: string) => `<div class="tt-title">${text}</div>`;
export const tipCost = (text: string) => `<div class="tt-cost">${text}</div>`;
export const tipRole = (text: string) => `<div class="tt-role">${text}</div>`;
export const tipHint = (text: string) => `<div class="tt-hint">${text}</div>`;
/** Why a button can't be used now. */
export const tipWhy = (text: string) => `<div class="tt-why">${text}</div>`;

export function tipRow(label: string, value: string | number): string {
  return `<div class="tt-stat"><span class="tt-label">${label}</span><span class="tt-cur">${value}</span></div>`;
}

/** A row for a figure that an upgrade changes. */
export function tipChange(label: string, now: string, next: string): string {
  const change = `<span class="tt-cur">${now}</span><span class="tt-arrow"> → </span><span class="tt-new">${next}</span>`;
  return `<div class="tt-stat"><span class="tt-label">${label}</span><span>${change}</span></div>`;
}

/** While the pointer rests on the element, shows the text that `html` makes. */
export function giveTip(element: HTMLElement, html: () => string, delayMs?: number): void {
  element.addEventListener('mouseenter', (event) => showTooltipDelayed(html, event, delayMs));
  element.addEventListener('mouseleave', hideTooltip);
}
