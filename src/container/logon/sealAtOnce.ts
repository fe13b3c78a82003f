import { gcm } from "@noble/ciphers/aes.js";
import { type Bytes, fromBase64, randomBytes, utf8 } from "../bytes";
import { NONCE_LENGTH } from "../cipher";

/** For a page that goes: the browser's own encryption would answer when it is gone. */
export function sealAtOnce(secret: string, value: unknown): Bytes {
  const nonce = randomBytes(NONCE_LENGTH);
  const encrypted = gcm(fromBase64(secret), nonce).encrypt(utf8(JSON.stringify(value)));
  const sealed = new Uint8Array(nonce.length + encrypted.length);
  sealed.set(nonce);
  sealed.set(encrypted, nonce.length);
  return sealed;
}
