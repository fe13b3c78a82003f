import type { Service } from "../Service";
import { element, showLayer } from "../ui/element";

let indicator: HTMLElement | undefined;

export const online: Service<"Online"> = {
  actions: {
    showBusyIndicator() {
      indicator ??= element("div", { className: "vekNativeBusy", role: "progressbar", ariaLabel: "Please wait" });
      showLayer(indicator);
    },
    hideBusyIndicator: () => indicator?.remove(),
  },
};
