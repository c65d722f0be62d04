import { hooks } from '../world/hooks';
import { AI_PERSONALITIES, type PersonalityKey } from '../world/personalities';
import { getLocalSlot, onRequest, type Slot } from '../world/seats';
import { match } from '../world/state';
import { REFUSED } from '../world/tones';
import { aiTeardownState, attachAIToSlot, changePersonality } from './life-cycle';
import { opponents } from './turn';

/* The player at this machine can let a computer opponent play the own side, and watch. */

const DONE = '#44ddff';

/** Who plays the next time; a match that begins leaves it as it is. */
const choice = { playerAIPersonality: 'normal' as PersonalityKey };

/** A computer plays the side of the player at this machine: on request, or because the lobby has seated it there. */
export function isPlayerAIOn(): boolean {
  return opponents.aiStates.has(match.localSide);
}

/** How it plays, or would play. */
export function playerAIType(): PersonalityKey {
  return opponents.aiStates.get(match.localSide)?.personality ?? choice.playerAIPersonality;
}

/** The switch. */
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
  say(`Player AI enabled (${AI_PERSONALITIES[playerAIPersonality].label}) — AI vs AI!`, DONE);
}

/** The units go on with what they were told last. */
function giveBack({ side, type }: Slot): void {
  if (type === 'ai') {
    say('This slot is an AI player: its AI cannot be turned off', REFUSED);
    return;
  }
  aiTeardownState(side);
  onRequest.sides.delete(side);
  say('Player AI disabled', DONE);
}

/** Chooses how it plays, from now on if it plays already. */
export function dbgSetPlayerAIType(type: PersonalityKey): void {
  choice.playerAIPersonality = type;
  const t = opponents.aiStates.get(match.localSide);
  if (t) changePersonality(t, type);
  say(`Player AI type: ${AI_PERSONALITIES[type].label}`, DONE);
}

function say(text: string, colour: string): void {
  hooks.showNotification?.(text, colour);
}
