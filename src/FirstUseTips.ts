import BusyDialog from "vek/m/BusyDialog";
import { byId } from "./js/elements";
import { fillTexts, getLocalizedString } from "./js/pageTexts";

const busy = new BusyDialog("busy_indicator");

document.title = getLocalizedString("FIRST_USE_TIPS_TITLE");
fillTexts();
byId("continue").addEventListener("click", () => {
  busy.open();
  // The client watches this window's address. An entry in the history would lead back to the start page.
  location.replace("#closewindow");
});
addEventListener("orientationchange", () => location.reload());
