/*
 * Tests sealing from outside, with a key that Web Crypto derives on its own.
 */
import { expect, test } from "vitest";
import { keyFromPasscode, keyFromSecret, newDerivation, seal, unseal } from "../../../src/container/cipher";

test("a passcode's key costs 600,000 rounds, under a salt of its own", async () => {
  const derivation = newDerivation();
  const material = await crypto.subtle.importKey("raw", new TextEncoder().encode("code"), "PBKDF2", false, [
    "deriveKey",
  ]);
  // Written out in full on purpose of comparison: if the module used other parameters, its key
  // would differ and AES-GCM would refuse to decrypt.
  const demanded = { name: "PBKDF2", hash: "SHA-256", iterations: 600_000, salt: derivation.salt };
  const key = await crypto.subtle.deriveKey(demanded, material, { name: "AES-GCM", length: 256 }, false, ["decrypt"]);
  expect(await unseal(key, await seal(await keyFromPasscode("code", derivation), "note"))).toBe("note");
  expect(newDerivation().salt).not.toEqual(derivation.salt);
});

// Key and text are equal, so the difference must come from `seal`.
test("the same value is never sealed to the same bytes", async () => {
  const key = await keyFromSecret("secret");
  expect(await seal(key, "note")).not.toEqual(await seal(key, "note"));
});
