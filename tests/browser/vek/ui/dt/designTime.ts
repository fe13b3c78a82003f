import type { Settings } from "vek/ui/base/defineClass";
import Core from "vek/ui/core/Core";
import type Element from "vek/ui/core/Element";
import DesignTime from "vek/ui/dt/DesignTime";
import type ElementOverlay from "vek/ui/dt/ElementOverlay";
import OverlayRegistry from "vek/ui/dt/OverlayRegistry";
import { vi } from "vitest";
import { draw, own } from "../../../show";

export const overlayOf = (element: Element) => OverlayRegistry.getOverlay(element) as ElementOverlay;
export const nodeOf = (element: Element) => overlayOf(element).getDomRef() as HTMLElement;

/** Waits for the overlays that are being made, and draws them. */
export async function synced(designTime: DesignTime): Promise<void> {
  await vi.waitUntil(() => designTime._iPending === 0 && Core.isThemeApplied(), { interval: 5, timeout: 30_000 });
  draw();
}

/** A design time over the root for the rest of the test. */
export async function design(root: Element, settings: Settings<DesignTime> = {}): Promise<DesignTime> {
  const designTime = own(new DesignTime({ ...settings, rootElements: [root] }));
  await synced(designTime);
  return designTime;
}

/** By how many pixels the overlay misses its element. */
export function gapOf(element: Element): number {
  const [over, under] = [nodeOf(element), element.getDomRef() as HTMLElement].map((node) =>
    node.getBoundingClientRect(),
  );
  return Math.round(
    Math.max(...(["x", "y", "width", "height"] as const).map((side) => Math.abs(over[side] - under[side]))),
  );
}
