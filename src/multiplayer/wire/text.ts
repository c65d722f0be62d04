/**
 * Both the page and Node have these two classes. They are declared here so that this file needs the types of neither.
 */
declare const TextEncoder: new () => { encodeInto(text: string, bytes: Uint8Array): { written: number } };
declare const TextDecoder: new () => { decode(bytes: Uint8Array): string };

const encoder = new TextEncoder();
const decoder = new TextDecoder();

/** The most bytes that UTF-8 needs for one UTF-16 unit of a text. */
export const BYTES_PER_UNIT = 3;

/** Writes a text at the beginning of `bytes`, and returns how many bytes it took. */
export function encodeText(text: string, bytes: Uint8Array): number {
  return encoder.encodeInto(text, bytes).written;
}

export function decodeText(bytes: Uint8Array): string {
  return decoder.decode(bytes);
}
