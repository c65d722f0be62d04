import { pending } from '../../match/world/pending';

/** A soldier's or critter's death. */
export function playSquelch(wx: number, wy: number): void {
  pending('playSquelch');
}

/** The welcome at the start of a match. */
export function playWelcomeMessage(): void {
  pending('playWelcomeMessage');
}

/** Drops a welcome that is still to come. */
export function cancelWelcomeMessage(): void {
  pending('cancelWelcomeMessage');
}

/** A civilian of that name starts mumbling. */
export function playCivMumble(name: string, wx: number, wy: number): void {
  pending('playCivMumble');
}

/** The mumble follows its speaker. */
export function updateCivMumble(x?: number, y?: number): void {
  pending('updateCivMumble');
}

export function stopCivMumble(): void {
  pending('stopCivMumble');
}

export function playResearchComplete(): void {
  pending('playResearchComplete');
}

// ---------------------------------------------------------------- units answer an order

export function playSpiderCommand(): void {
  pending('playSpiderCommand');
}

export function playZeusCommand(): void {
  pending('playZeusCommand');
}

export function playB120Command(): void {
  pending('playB120Command');
}

export function playF44Command(): void {
  pending('playF44Command');
}

export function playAegisCommand(): void {
  pending('playAegisCommand');
}

export function playSentinelCommand(): void {
  pending('playSentinelCommand');
}

export function playInfantryCommand(): void {
  pending('playInfantryCommand');
}

export function playScudCommand(): void {
  pending('playScudCommand');
}

export function playTankCommand(): void {
  pending('playTankCommand');
}

export function playNavalCommand(): void {
  pending('playNavalCommand');
}
