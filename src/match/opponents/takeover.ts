import { hooks } from '../world/hooks';
import { AI_PERSONALITIES, type PersonalityKey } from '../world/personalities';
import { getLocalSlot, onRequest, type Slot } from '../world/seats';
import { match } from '../world/state';
import { REFUSED, SWITCHED } from '../world/tones';
import { aiTeardownState, attachAIToSlot, changePersonality } from './life-cycle';
import { opponents } from './turn';

/* The player at this machine can let a computer opponent play for them, and watch. */

/** The personality for the next takeover. A new match keeps it. */
const choice = { playerAIPersonality: 'normal' as PersonalityKey };

/** Whether a computer plays this machine's side: on request, or because the lobby has seated it there. */
export function isPlayerAIOn(): boolean {
  return opponents.aiStates.has(match.localSide);
}

/** The personality that plays this machine's side, or would play it. */
export function playerAIType(): PersonalityKey {
  return opponents.aiStates.get(match.localSide)?.personality ?? choice.playerAIPersonality;
}

export function dbgTogglePlayerAI(): void {
  const slot = getLocalSlot();
  if (!slot) return;
  if (match.isMultiplayer && !match.isHost) say("Player AI runs on the host's machine only", REFUSED);
  else if (isPlayerAIOn()) giveBack(slot);
  else takeOver(slot);
}

function takeOver({ side }: Slot): void {
  const { playerAIPersonality } = choice;
  if (!attachAIToSlot(side, playerAIPersonality)) {
    say('Player AI needs a Command Center', REFUSED);
    return;
  }
  onRequest.sides.add(side);
  say(`Player AI enabled (${AI_PERSONALITIES[playerAIPersonality].label}) — AI vs AI!`, SWITCHED);
}

/** Gives the side back to the player. Its units go on with their last orders. */
function giveBack({ side, type }: Slot): void {
  if (type === 'ai') {
    say('This slot is an AI player: its AI cannot be turned off', REFUSED);
    return;
  }
  aiTeardownState(side);
  onRequest.sides.delete(side);
  say('Player AI disabled', SWITCHED);
}

/** Chooses the personality; a running Player AI changes at once. */
export function dbgSetPlayerAIType(type: PersonalityKey): void {
  choice.playerAIPersonality = type;
  const t = opponents.aiStates.get(match.localSide);
  if (t) changePersonality(t, type);
  say(`Player AI type: ${AI_PERSONALITIES[type].label}`, SWITCHED);
}

function say(text: string, colour: string): void {
  hooks.showNotification?.(text, colour);
}
