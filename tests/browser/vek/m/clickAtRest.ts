import { expect } from "vitest";
import { type Locator, userEvent } from "vitest/browser";

/** Clicks once no page is sliding: one that is about to stands still outside the window, where a click is lost. */
export default async function clickAtRest(target: Locator): Promise<void> {
  await expect.element(target).toBeVisible();
  await expect.poll(() => document.querySelector(".vekMNavItemCenter")).toBeNull();
  await userEvent.click(target);
}
