import { lobby } from '../../../multiplayer/net';
import { mpInviteText } from '../../../multiplayer/session/rooms';
import { byId, el, setText } from '../../ui/element';

const OUTCOME_MS = 1500;

/** For the button COPY: copies the room's code. */
export async function copyRoomCode(): Promise<void> {
  const code = lobby.mpRoomCode;
  if (!code) return;
  const isCopied = await copyText(code);
  // If the page has no clipboard, trying again wouldn't help, so the button shows the code itself.
  if (isCopied || navigator.clipboard) showOutcome('lobby-copy-btn', 'COPY', isCopied);
  else setText(byId('lobby-copy-btn'), `CODE: ${code}`);
}

/** For the button INVITE: copies an invitation with the room's code, which the player can send to a friend. */
export async function copyRoomInvite(): Promise<void> {
  const line = mpInviteText();
  if (line) showOutcome('lobby-invite-btn', 'INVITE', await copyText(line));
}

function showOutcome(id: string, usual: string, isCopied: boolean): void {
  const pressed = byId(id);
  setText(pressed, isCopied ? 'COPIED' : 'COPY FAILED');
  setTimeout(() => setText(pressed, usual), OUTCOME_MS);
}

async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    // The browser has refused, or it has no clipboard, as on a page that was loaded over plain HTTP.
    return copyViaSelection(text);
  }
}

function copyViaSelection(text: string): boolean {
  const field = el('textarea', { class: 'unseen', props: { value: text, readOnly: true } });
  document.body.append(field);
  field.select();
  try {
    return document.execCommand('copy');
  } catch {
    return false;
  } finally {
    field.remove();
  }
}
