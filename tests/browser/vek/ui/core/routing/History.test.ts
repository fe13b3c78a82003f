import addressHash from "vek/ui/core/routing/addressHash";
import HashChanger from "vek/ui/core/routing/HashChanger";
import History from "vek/ui/core/routing/History";
import { expect, onTestFinished, test } from "vitest";
import { createHost } from "../../../../show";

test("who was asked, and has stayed, still goes back where the browser's Back leads", async () => {
  const changer = HashChanger.getInstance();
  changer.init();
  const shown = History.getInstance();
  onTestFinished(() => {
    addressHash.setGuard();
    changer.replaceHash("");
  });
  // The last test may have left a hash of its own.
  changer.replaceHash("");
  changer.setHash("orders");
  changer.setHash("orders/1");

  let go = () => {};
  addressHash.setGuard({
    holds: (_hash, change) => {
      go = change;
      return true;
    },
    takesBack: () => false,
  });
  changer.setHash("customers");
  history.back();
  await expect.poll(() => changer.getHash()).toBe("orders");
  await expect.poll(() => [shown.getDirection(), shown.getPreviousHash()]).toEqual(["Backwards", ""]);

  addressHash.setGuard();
  go();
  expect([shown.getDirection(), shown.getPreviousHash()]).toEqual(["NewEntry", "orders"]);
});

test("a hash that is also the id of an element leaves the focus where it is", () => {
  const changer = HashChanger.getInstance();
  onTestFinished(() => changer.replaceHash(""));
  const host = createHost();
  host.innerHTML = '<button>Orders</button><section id="orders"></section>';
  const button = host.querySelector("button");
  button?.focus();
  changer.setHash("orders");
  expect(document.activeElement).toBe(button);
});
