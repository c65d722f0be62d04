import { byId } from '../ui/element';
import { menuSyncAvatar } from './menu-look';

export const NAME_LENGTH = 20;

/** The player's name in lobbies and matches, as the main menu's name field has it. */
export function getLobbyName(): string {
  return byId<HTMLInputElement>('lobby-name').value.trim().slice(0, NAME_LENGTH) || 'Commander';
}

/** Sets the player's name, for a match that is joined again. */
export function setLobbyName(name: string): void {
  byId<HTMLInputElement>('lobby-name').value = name;
  menuSyncAvatar();
}
