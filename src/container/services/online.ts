import type { Service } from "../Service";
import { element, showLayer } from "../ui/element";

let indicator: HTMLDialogElement | undefined;

export const online: Service<"Online"> = {
  actions: {
    /** As a modal dialog it keeps the keyboard out too. */
    showBusyIndicator() {
      const ariaLabel = "Please wait";
      indicator ??= element("dialog", {
        className: "vekNativeBusy",
        ariaLabel,
        oncancel: (event) => event.preventDefault(),
      });
      if (indicator.open) return;
      indicator.replaceChildren(element("div", { role: "progressbar", ariaLabel, tabIndex: -1 }));
      showLayer(indicator);
      indicator.showModal();
    },
    hideBusyIndicator() {
      indicator?.close();
      indicator?.remove();
    },
  },
};
