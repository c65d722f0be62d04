// Browsers and Node both have these two functions. They are declared here because the match is compiled without the
// types of either.
declare function atob(text: string): string;
declare function btoa(bytes: string): string;

/** Bytes for one call of `fromCharCode`. Each byte is an argument, and far more arguments would make the call fail. */
const CHUNK = 8192;

export function bytesToBase64(bytes: Uint8Array): string {
  let text = '';
  for (let i = 0; i < bytes.length; i += CHUNK) text += String.fromCharCode(...bytes.subarray(i, i + CHUNK));
  return btoa(text);
}

/** Throws when the text is no base64. */
export function base64ToBytes(text: string): Uint8Array {
  const decoded = atob(text);
  const bytes = new Uint8Array(decoded.length);
  for (let i = 0; i < bytes.length; i++) bytes[i] = decoded.charCodeAt(i);
  return bytes;
}
