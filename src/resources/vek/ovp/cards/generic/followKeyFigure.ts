/*
 * Ties the look of the key figure to the requests of its `items` binding. Without a control or
 * such a binding nothing is attached.
 */
import type { VekEvent } from "vek/ui/base/Event";
import type Control from "vek/ui/core/Control";
import hasReadFailed from "vek/ui/model/hasReadFailed";
import type ListBinding from "vek/ui/model/ListBinding";

/** While new figures are awaited, the former ones are dimmed; if they don't come, there are none. */
export default function followKeyFigure(figures: Control | undefined): void {
  const binding = figures?.getBinding<ListBinding>("items");
  if (!figures || !binding) return;
  const onRequested = () => figures.addStyleClass("vekOvpOutdated");
  const onReceived = (event: VekEvent) => {
    // A failure only hides the control, so a later answer with data can show it again.
    if (hasReadFailed(event)) figures.setVisible(false);
    else if (event.getParameter("data")) figures.removeStyleClass("vekOvpOutdated").setVisible(true);
  };
  binding.attachDataRequested(onRequested);
  binding.attachDataReceived(onReceived);
  // Detaching needs the very functions that were attached, hence the constants above.
  figures.lifetime.own(() => {
    binding.detachDataRequested(onRequested);
    binding.detachDataReceived(onReceived);
  });
}
