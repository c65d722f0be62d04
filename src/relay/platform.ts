/*
 * The parts of the platform that the relay uses. Both browsers and Node have them. They are declared here, so that the
 * relay can't use anything that only one of the two has.
 */
declare const TextDecoder: new () => { decode(bytes: Uint8Array): string };
declare const crypto: { getRandomValues(bytes: Uint8Array): Uint8Array };
declare const setTimeout: (act: () => void, ms: number) => unknown;

const decoder = new TextDecoder();

export function decodeText(bytes: Uint8Array): string {
  return decoder.decode(bytes);
}

/** Bytes that nobody can guess. */
export function secretBytes(count: number): number[] {
  return [...crypto.getRandomValues(new Uint8Array(count))];
}

export function later(ms: number, act: () => void): void {
  setTimeout(act, ms);
}
