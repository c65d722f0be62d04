/*
 * Builds one block of controls for each slot of the match. Every control is drawn from the present
 * state of the match and keeps nothing itself: a click or a choice goes to the sandbox's functions
 * or straight into the slot, and the redraw that follows shows the result. Which controls a block
 * gets depends on whether the side is the player's own and whether it is in `unitsAI.sides`.
 */
import { sbSay } from '../../match/sandbox/mode';
import {
  SB_OIL_STEPS,
  sbAIOn,
  sbClearSide,
  sbGod,
  sbMaxResearch,
  sbPlayAs,
  sbSetAI,
  sbSetOil,
  sbSetTeam,
} from '../../match/sandbox/sides';
import { sbSetUnitMode, type UnitsMode, unitsAI } from '../../match/sandbox/units-ai';
import { getOil } from '../../match/world/oil';
import { AI_PERSONALITIES, type PersonalityKey } from '../../match/world/personalities';
import type { Slot } from '../../match/world/seats';
import { cheats, match } from '../../match/world/state';
import { putAway } from '../input/armed';
import { showGameConfirm } from '../ui/confirm';
import { picker } from '../ui/controls';
import { el } from '../ui/element';
import { choice, colourOf } from './controls';

/** For each side: who plays it, its team, its oil and its cheats. */
export function sidesTab(): HTMLElement[] {
  return match.gameSlots.map(sideBlock);
}

function sideBlock(slot: Slot): HTMLElement {
  const block = el(
    'section',
    { class: 'sandbox-side' },
    el('b', {}, slot.name),
    slot.side === match.localSide ? el('span', { class: 'good' }, 'YOU') : choice('Play as', false, () => playAs(slot)),
    el('div', {}, opponentSwitch(slot), temperPicker(slot), teamPicker(slot)),
    el('div', {}, oilPicker(slot), ...favours(slot)),
  );
  // A custom property can be set only with `setProperty`; assigning it as a field of `style` would
  // have no effect.
  block.style.setProperty('--colour', colourOf(slot));
  return block;
}

function playAs(slot: Slot): void {
  // Comes before the switch, so it happens even if `sbPlayAs` then returns false and no message is
  // shown.
  putAway();
  if (sbPlayAs(slot.side)) sbSay(`Now playing as ${slot.name}`, colourOf(slot));
}

// ---------------------------------------------------------------- who plays it

function opponentSwitch(slot: Slot): HTMLElement {
  const { side } = slot;
  const isOn = sbAIOn(side);
  // A side in this set gets a button that only switches off: it passes false whatever `isOn` is,
  // while the ordinary button below passes the opposite of what it shows.
  if (unitsAI.sides.has(side)) {
    return choice('UNITS', isOn, () => switchOpponent(slot, false), {
      title: "Units AI: commands this colour's units. Place a Command Center and switch AI off and on for the full AI",
    });
  }
  return choice(isOn ? 'AI ON' : 'AI off', isOn, () => switchOpponent(slot, !isOn), {
    title: 'With a Command Center: the full AI. Without: it commands the units',
  });
}

function switchOpponent(slot: Slot, on: boolean): void {
  // Only the result 'units' needs explaining to the player, who asked for an AI and got one
  // without a base. Any other result shows in the redrawn button.
  if (sbSetAI(slot.side, on) !== 'units') return;
  sbSay(`${slot.name}: Units AI (no Command Center) -- it commands the units`, colourOf(slot));
}

const MODES: readonly (readonly [UnitsMode, string])[] = [
  ['hunt', 'Hunt'],
  ['guard', 'Guard'],
];
/**
 * Each key serves as both the value and the label of its entry.
 */
const PERSONALITIES = (Object.keys(AI_PERSONALITIES) as PersonalityKey[]).map((key) => [key, key] as const);

/** The list from which the player chooses how the side's AI fights. */
function temperPicker(slot: Slot): HTMLElement {
  const { side } = slot;
  // The same place in the block holds one of two lists: personalities, or the modes of an AI that
  // commands only units. A side without a stored mode shows as 'hunt'.
  if (!unitsAI.sides.has(side)) {
    return picker('Personality', slot.personality, PERSONALITIES, (key) => changePersonality(slot, key));
  }
  return picker(
    'Hunt: seek the nearest enemy anywhere. Guard: hold and fight what comes near',
    unitsAI.modes.get(side) ?? 'hunt',
    MODES,
    (mode) => sbSetUnitMode(side, mode),
  );
}

/** An AI that is already playing restarts with the new personality. */
function changePersonality(slot: Slot, key: PersonalityKey): void {
  // Stored in the slot even while the AI is off, so the list still shows the choice after the
  // redraw.
  slot.personality = key;
  if (sbAIOn(slot.side)) sbSetAI(slot.side, true, key);
}

/**
 * Pairs of value and label: 0 is no team, and 1 to 4 become "Team 1" to "Team 4".
 */
const TEAMS: readonly (readonly [number, string])[] = [
  [0, 'No team'],
  ...[1, 2, 3, 4].map((team) => [team, `Team ${team}`] as const),
];

function teamPicker({ side, team }: Slot): HTMLElement {
  return picker('Same number = allies', team, TEAMS, (chosen) => sbSetTeam(side, chosen));
}

// ---------------------------------------------------------------- what it has

function oilPicker({ side }: Slot): HTMLElement {
  const oil = Math.round(getOil(side));
  // The present amount is rarely one of the steps, so it is added at the end; otherwise the list
  // would have no entry for its current value. With 1234.4 in stock and no such step, the entry is
  // 1234, labelled "Oil 1k".
  const amounts = SB_OIL_STEPS.includes(oil) ? SB_OIL_STEPS : [...SB_OIL_STEPS, oil];
  const offered = amounts.map((amount) => [amount, `Oil ${shortly(amount)}`] as const);
  return picker('Oil', oil, offered, (amount) => sbSetOil(side, amount));
}

/** 2500 as "2k". */
function shortly(amount: number): string {
  // Rounds down and shortens only the label: 999 stays "999", 1999 becomes "1k", and the value
  // behind the entry is exact.
  return amount >= 1000 ? `${Math.floor(amount / 1000)}k` : String(amount);
}

function favours(slot: Slot): HTMLElement[] {
  const { side } = slot;
  // Read when the block is drawn; the click passes the opposite, so the button relies on the
  // redraw to be right for the next click.
  const isGod = cheats.godSides.has(side);
  return [
    choice('God', isGod, () => sbGod(side, !isGod), { title: 'God mode: takes no damage' }),
    choice('Max R&D', false, () => research(slot), { title: 'Every Tech Center research at its top level' }),
    choice('Remove', false, () => removeAll(slot), { title: "Remove all of this colour's units and buildings" }),
  ];
}

function research({ side, name }: Slot): void {
  if (sbMaxResearch(side)) sbSay(`${name}: all research at max`);
}

function removeAll({ side, name }: Slot): void {
  // The side is cleared in the callback of the question, not by the click itself.
  showGameConfirm(`Remove everything that ${name} has?\nIt can't be brought back.`, () => sbClearSide(side));
}
