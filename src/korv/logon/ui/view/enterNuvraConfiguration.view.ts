// Every action of this screen is a SUBMIT; flags in the record tell them apart.
import Button from "vek/m/Button";
import ComboBox from "vek/m/ComboBox";
import HBox from "vek/m/HBox";
import Label from "vek/m/Label";
import type Control from "vek/ui/core/Control";
import Item from "vek/ui/core/Item";
import { badge, cancelButton, introduction, okButton, paragraph, title } from "../frame/controls";
import defineScreen from "../frame/defineScreen";
import Field from "../frame/Field";
import type Screen from "../frame/Screen";
import { CHECK_DELAY } from "../frame/Screen";
import { setSize } from "../frame/ScreenSize";
import isLaunchpadOrEmail from "../isLaunchpadOrEmail";
import { iab } from "../pageObject";
import { text } from "../texts";

const FRAME = { boxId: "EnterNuvraConfiguration", footerId: "panel_hbox", recordsHeight: true } as const;
const KEY = "SCR_ENTER_NUVRA_CONFIG";
const SCAN_BUTTON_WIDTH = 48;
const FOCUS_DELAY = 400;

// Takes an address or a work email, typed or picked from earlier ones. Only submit checks the
// value before it is sent; cancelling and scanning go ahead without that check.
defineScreen<{ previous_nuvra_urls: string }>("enterNuvraConfiguration", FRAME, (screen) => {
  const { data } = screen;
  data.nuvraConfiguration ??= "";
  // The earlier addresses come as one text: "a^b" gives two items. An empty text has to be caught
  // first, since split would turn it into one empty item.
  const earlier = data.previous_nuvra_urls ? data.previous_nuvra_urls.split("^") : [];
  const box = new ComboBox("configuration_input", {
    name: "Enter VEK Nuvra URL or work email",
    width: "100%",
    items: earlier.map((url, index) => new Item(`previousURL${index}`).setText(url)),
  });
  // Built around the combo box itself, since Field.of takes an id and a type rather than a
  // finished control.
  const address = new Field(box, text(`${KEY}_ENTER_URL`), "nuvraConfiguration").showError(data.valueStateText);
  box.toggleStyleClass("korvLogonNoChoice", earlier.length === 0).attachChange(() => address.clearError());

  function submit(): void {
    // Trimmed once and written back, so that the box, the check and the record agree: " abc " is
    // shown and sent as "abc".
    const nuvraConfiguration = address.value.trim();
    box.setValue(nuvraConfiguration);
    iab.busy.open();
    // The delayed check judges the value from the moment of the press, not what the box may hold
    // by then.
    screen.later(CHECK_DELAY, () => {
      if (isLaunchpadOrEmail(nuvraConfiguration)) screen.send("SUBMIT", { cancelled: false, nuvraConfiguration });
      else screen.refuse(address, text(`${KEY}_INVALID_URL`));
    });
  }

  // Empties the box, its complaint and the values sent, so that nothing of the attempt goes along
  // with the cancellation.
  function cancel(): void {
    box.setValue("");
    address.clearError();
    screen.send("SUBMIT", { cancelled: true, nuvraConfiguration: "", valueStateText: null });
  }

  screen.onEnter(submit);
  // Names a control only if there is a complaint to correct.
  screen.focusWhenShown(() => (address.hasError ? box : undefined), FOCUS_DELAY);
  const heading = title("configuration_title", text(`${KEY}_TITLE`));
  return [
    introduction("configuration_title_panel", [badge("world"), heading]).addStyleClass("korvLogonCentred"),
    data.isBarcodescannerPluginAvailable === true ? withScanButton(screen, box) : box,
    address.message,
    introduction(
      "configuration_text_panel",
      [paragraph("configuration_text", text(`${KEY}_INSTRUCTIONS`))],
      "hint_vbox",
    ),
    okButton(submit),
    cancelButton("button_cancel", cancel),
  ];
});

/**
 * Returns the box in a row with the scan button, to stand where the plain box would. It takes over
 * screen.size.onWidth, replacing a handler set there before.
 */
function withScanButton(screen: Screen, box: ComboBox): Control {
  // Neither busy nor marked for good: nothing comes back from a cancelled scan.
  const press = () => iab.triggerEventForJsView("SUBMIT", { ...structuredClone(screen.data), barcodescan: true });
  // The button shows only an icon, so this hidden label gives screen readers its name. It must be
  // on the page for that, hence its place among the items.
  const label = new Label("button_barcodescan-label").setText(text("BTN_QRCODE")).addStyleClass("vekUiInvisibleText");
  const scan = new Button("button_barcodescan", {
    icon: "vek-icon://bar-code",
    width: `${SCAN_BUTTON_WIDTH}px`,
    press,
  });
  // The box gets what the button leaves: of a width of 320, that is 272px.
  screen.size.onWidth = (width) => setSize(box, "width", `${width - SCAN_BUTTON_WIDTH}px`);
  const items = [box, scan.addAriaLabelledBy(label), label];
  return new HBox("input_hbox", { justifyContent: "End", renderType: "Bare", items }).addStyleClass("korvLogonRow");
}
