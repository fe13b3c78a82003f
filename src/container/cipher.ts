import { type Bytes, randomBytes, toBase64, utf8 } from "./bytes";
import { Table } from "./database";

const AES = { name: "AES-GCM", length: 256 };
const USES: KeyUsage[] = ["encrypt", "decrypt"];
export const NONCE_LENGTH = 12;

/** How a key is made from a passcode. It is stored with what it protects, so that the numbers can grow later. */
export interface Derivation extends Pbkdf2Params {
  salt: Bytes;
}

export const newDerivation = (): Derivation => ({
  name: "PBKDF2",
  hash: "SHA-256",
  iterations: 600_000,
  salt: randomBytes(16),
});

export async function keyFromPasscode(passcode: string, derivation: Derivation): Promise<CryptoKey> {
  const material = await crypto.subtle.importKey("raw", utf8(passcode.normalize()), derivation.name, false, [
    "deriveKey",
  ]);
  return crypto.subtle.deriveKey(derivation, material, AES, false, USES);
}

export const newSecret = (): string => toBase64(randomBytes(32));

/** For secrets that a machine has made; what people choose goes through `keyFromPasscode`. */
export async function keyFromSecret(secret: string): Promise<CryptoKey> {
  return keyFromBytes(await crypto.subtle.digest("SHA-256", utf8(secret)));
}

export const keyFromBytes = (bytes: BufferSource): Promise<CryptoKey> =>
  crypto.subtle.importKey("raw", bytes, AES, false, USES);

/** This installation's own key, which scripts can use but not read: the nearest thing to a device's key store. */
export async function deviceKey(): Promise<CryptoKey> {
  const fresh = await crypto.subtle.generateKey(AES, false, USES);
  return new Table<CryptoKey>("device").update("key", (kept) => kept ?? fresh);
}

export async function encrypt(key: CryptoKey, plain: BufferSource): Promise<Bytes> {
  const iv = randomBytes(NONCE_LENGTH);
  const encrypted = new Uint8Array(await crypto.subtle.encrypt({ name: AES.name, iv }, key, plain));
  const sealed = new Uint8Array(NONCE_LENGTH + encrypted.length);
  sealed.set(iv);
  sealed.set(encrypted, NONCE_LENGTH);
  return sealed;
}

export class WrongKey extends Error {}

export async function decrypt(key: CryptoKey, sealed: Bytes): Promise<ArrayBuffer> {
  try {
    const iv = sealed.subarray(0, NONCE_LENGTH);
    return await crypto.subtle.decrypt({ name: AES.name, iv }, key, sealed.subarray(NONCE_LENGTH));
  } catch (error) {
    throw (error as Error).name === "OperationError" ? new WrongKey("The key does not fit") : error;
  }
}

/** Encrypts any value that has a JSON form. */
export const seal = (key: CryptoKey, value: unknown): Promise<Bytes> => encrypt(key, utf8(JSON.stringify(value)));

export async function unseal<Value>(key: CryptoKey, sealed: Bytes): Promise<Value> {
  return JSON.parse(new TextDecoder().decode(await decrypt(key, sealed)));
}
