import type Control from "vek/ui/core/Control";

interface MarkedField extends Control {
  getValueStateText?(): string;
}

/** What has the focus now is told first. */
const PAUSE = 500;
/** Long enough to be read out. */
const STAY = 5000;

/** Tells screen readers of an entry that is refused after the user has left it. Who is still there hears the field's message. */
export default function tellRefusal(field: MarkedField, reason?: string): void {
  const root = field.getDomRef();
  if (!root) return;
  root.querySelector(":scope > [role=status]")?.remove();
  const place = document.createElement("span");
  Object.assign(place, { className: "vekUiInvisibleText", role: "status" });
  // Only what changes in a known place is read out.
  root.append(place);
  field.lifetime.start("tellRefusal", PAUSE, () => {
    // Browsers tell of the entry just before the focus goes.
    if (root.contains(document.activeElement)) {
      place.remove();
      return;
    }
    const message = reason ?? field.getValueStateText?.();
    if (message) place.textContent = [nameOf(field.getFocusDomRef()), message].filter(Boolean).join(": ");
    field.lifetime.start("tellRefusal", STAY, () => place.remove());
  });
}

function nameOf(node: HTMLElement | null): string {
  const ids = node?.getAttribute("aria-labelledby")?.split(" ") ?? [];
  const labels = ids.length
    ? ids.map((id) => document.getElementById(id))
    : [...((node as HTMLInputElement)?.labels ?? [])];
  return labels
    .map((label) => label?.textContent?.trim())
    .filter(Boolean)
    .join(" ");
}
