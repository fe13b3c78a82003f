/*
 * Checks that ItemStore still opens records holding all items in one piece, plain or sealed with a
 * password. The test writes both forms straight into a vault, then reads, changes, reopens and
 * clears each store in turn.
 */
import { expect, test } from "vitest";
import { fromBase64, toBase64 } from "../../../src/container/bytes";
import { keyFromPasscode, newDerivation, seal } from "../../../src/container/cipher";
import { ItemStore } from "../../../src/container/logon/ItemStore";
import { readPolicy } from "../../../src/container/logon/policy";
import { Vault } from "../../../src/container/logon/Vault";

const openVault = () =>
  Vault.create({ appId: "app", userId: "", displayName: "" }, null, readPolicy({ defaultAllowed: true }), {});

test("a store that an earlier version kept in one piece can be read and changed", async () => {
  const vault = await openVault();
  const items = [
    ["b", "1"],
    ["a", "2"],
  ];
  const { salt, iterations } = { ...newDerivation(), salt: toBase64(new Uint8Array(16)) };
  // The key is derived from the same salt and iterations that the record below carries, or the
  // password could not open it.
  const key = await keyFromPasscode("word", { ...newDerivation(), salt: fromBase64(salt), iterations });
  await vault.write("store:open", { items });
  await vault.write("store:closed", { salt, iterations, sealedItems: toBase64(await seal(key, items)) });
  for (const [name, password] of [
    ["open", null],
    ["closed", "word"],
  ] as const) {
    // A tab of that version may still be open.
    expect(await (await ItemStore.open(vault, name, password)).get("a")).toBe("2");
    // Matches both items and sealedItems, so it shows that opening and reading alone leave the old
    // form in place.
    expect(Object.keys((await vault.read<object>(`store:${name}`)) ?? {}).join()).toContain("tems");
    await (await ItemStore.open(vault, name, password)).set([["c", "3"]]);
    const store = await ItemStore.open(vault, name, password);
    // Read from a freshly opened store, so the change was really kept. The order stays b, a, c:
    // keys are not sorted.
    expect([await store.keys(), await store.get("a"), await store.get("c")]).toEqual([["b", "a", "c"], "2", "3"]);
    // A wrong password is refused, and so is any password for the store that has none.
    await expect(ItemStore.open(vault, name, password ? "other" : "word")).rejects.toThrow();
    await store.clear();
    // Once cleared, the store takes a new password.
    expect(await (await ItemStore.open(vault, name, "new word")).keys()).toEqual([]);
  }
});
