import offerReload from "vek/brelm/offerReload";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import { expect, onTestFinished, test } from "vitest";
import { page } from "vitest/browser";

test("who has just turned the next version down, and presses on, is asked again", async () => {
  const offer = page.getByRole("dialog", { name: "App updated" });
  onTestFinished(() => ElementRegistry.byId("vek-brelm-reload")?.destroy());
  offerReload("UPDATED");
  await offer.getByRole("button", { name: "Later" }).click();
  const fading = offer.query();
  expect(fading).not.toBeNull();
  offerReload("UPDATED");
  await expect.poll(() => offer.elements().length).toBe(1);
  expect(offer.element()).not.toBe(fading);
});

test("who has turned the next version down isn't asked again for a file that comes later, but by the next app", async () => {
  const offer = page.getByRole("dialog", { name: "App updated" });
  onTestFinished(() => ElementRegistry.byId("vek-brelm-reload")?.destroy());
  const [visit, next] = [{}, {}];
  offerReload("UPDATED", visit);
  await offer.getByRole("button", { name: "Later" }).click();
  offerReload("UPDATED", visit);
  await expect.poll(() => offer.elements().length).toBe(0);
  offerReload("UPDATED", next);
  await expect.element(offer).toBeVisible();
});
