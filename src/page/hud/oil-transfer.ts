import { SLOT_COLORS } from '../../match/world/match-setup';
import { getOil } from '../../match/world/oil';
import { getActiveSlots, getSlot, isSeatKey, type Slot } from '../../match/world/seats';
import { clock, match } from '../../match/world/state';
import { isPlayerSide, teamKeyOf } from '../../match/world/teams';
import { BAD_NEWS, GOOD_NEWS } from '../../match/world/tones';
import { command } from '../input/command';
import { button } from '../ui/controls';
import { byId, el, setText } from '../ui/element';
import { closeOverlay, openOverlay, overlay } from '../ui/overlays';
import { showNotification } from '../ui/toasts';
import { currentStandings } from './standings';

const USUAL_AMOUNT = '100';

/** Adds the dialog in which the player gives oil to another side, hidden at first. */
export function mountOilTransfer(): void {
  const amount = el('input', {
    id: 'oil-transfer-amount',
    class: 'field',
    attrs: { autofocus: '' },
    props: { type: 'number', min: '0', step: '50' },
    on: { keydown: sendByEnter },
  });
  document.body.append(
    overlay(
      'oil-transfer-overlay',
      'Transfer oil',
      {},
      el('h2', { class: 'nameplate' }, 'TRANSFER OIL'),
      el('label', { class: 'faint', attrs: { for: 'oil-transfer-amount' } }, 'AMOUNT'),
      amount,
      el('label', { class: 'faint', attrs: { for: 'oil-transfer-target' } }, 'SEND TO'),
      el('select', { id: 'oil-transfer-target', class: 'select' }),
      el('p', { id: 'oil-transfer-error', attrs: { role: 'alert' } }),
      el(
        'div',
        { class: 'confirm-choices' },
        button('SEND', sendOilTransfer, { id: 'oil-transfer-send', tone: 'primary' }),
        button('CANCEL', closeOilTransferPopup, { id: 'oil-transfer-cancel' }),
      ),
    ),
  );
}

/** Opens the dialog that asks how much oil to give, and to which side. Enemies can be chosen, too. */
export function openOilTransferPopup(): void {
  if (!clock.gameRunning) return;
  const others = recipients();
  if (others.length === 0) {
    showNotification('No players to send oil to.', BAD_NEWS);
    return;
  }
  byId('oil-transfer-target').replaceChildren(...others.map(optionFor));
  byId<HTMLInputElement>('oil-transfer-amount').value = USUAL_AMOUNT;
  setText(byId('oil-transfer-error'), '');
  openOverlay(byId('oil-transfer-overlay'));
}

/**
 * The other sides that can still use oil. A computer is beaten once its side is out, but a player fights on as long as a
 * teammate stands.
 */
function recipients(): Slot[] {
  const out = new Set(currentStandings().flatMap(({ side, eliminatedAt }) => (eliminatedAt > 0 ? side : [])));
  const slots = getActiveSlots();
  const standing = new Set(slots.filter(({ side }) => !out.has(side)).map(teamKeyOf));
  return slots.filter((slot) => {
    const isBeaten = out.has(slot.side) && (slot.type === 'ai' || !standing.has(teamKeyOf(slot)));
    return slot.side !== match.localSide && !isBeaten;
  });
}

function optionFor({ side, name, colorIdx }: Slot): HTMLOptionElement {
  const option = el('option', { props: { value: side } }, `● ${name || side}${isPlayerSide(side) ? '' : ' [enemy]'}`);
  option.style.color = SLOT_COLORS[colorIdx].hud;
  return option;
}

export function closeOilTransferPopup(): void {
  closeOverlay(byId('oil-transfer-overlay'));
}

function sendByEnter(event: KeyboardEvent): void {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  sendOilTransfer();
}

function sendOilTransfer(): void {
  const amount = Math.floor(byId<HTMLInputElement>('oil-transfer-amount').valueAsNumber);
  const target = byId<HTMLSelectElement>('oil-transfer-target').value;
  if (!(amount > 0)) complain('Enter a valid amount.');
  else if (amount > getOil(match.localSide)) complain('Not enough oil!');
  else if (!isSeatKey(target)) complain('Select a target.');
  else {
    closeOilTransferPopup();
    command({ action: 'OIL_TRANSFER', amount, target });
    showNotification(`Sent ${amount} oil to ${getSlot(target)?.name || target}!`, GOOD_NEWS);
  }
}

function complain(text: string): void {
  setText(byId('oil-transfer-error'), text);
}
