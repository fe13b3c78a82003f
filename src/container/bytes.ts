export type Bytes = Uint8Array<ArrayBuffer>;

export const randomBytes = (count: number): Bytes => crypto.getRandomValues(new Uint8Array(count));

/** The browser's own ids are there for pages over https alone, and a launchpad may come over http. */
export const newId = (): string => Array.from(randomBytes(16), (byte) => byte.toString(16).padStart(2, "0")).join("");

export const utf8 = (text: string): Bytes => new TextEncoder().encode(text);

/** No call takes any number of arguments. */
const PIECE = 0x8000;

export function toBase64(bytes: Uint8Array): string {
  let text = "";
  for (let start = 0; start < bytes.length; start += PIECE)
    text += String.fromCharCode(...bytes.subarray(start, start + PIECE));
  return btoa(text);
}

export const fromBase64 = (text: string): Bytes => Uint8Array.from(atob(text), (character) => character.charCodeAt(0));

/** `declaration` may name the encoding, as a content type or a page's markup does. */
export function decodeText(bytes: Uint8Array, declaration: string): string {
  try {
    return new TextDecoder(declaration.match(/charset=["']?([\w-]+)/i)?.[1]).decode(bytes);
  } catch (error) {
    if (!(error instanceof RangeError)) throw error;
    return new TextDecoder().decode(bytes);
  }
}
