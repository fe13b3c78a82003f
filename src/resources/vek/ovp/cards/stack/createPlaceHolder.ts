import FlexItemData from "vek/m/FlexItemData";
import Text from "vek/m/Text";
import VBox from "vek/m/VBox";
import Icon from "vek/ui/core/Icon";
import type { ControlEvent } from "vek.util.events";
import getText from "../../getText";
import CustomData from "../../ui/CustomData";
import activates from "../generic/activates";

/** The last card of a stream, which offers the app that has all the records. Keys work it like a click. */
export default function createPlaceHolder(title: string, appName: string): VBox {
  const text = getText("SeeMoreContentAppName", [title, appName]);
  const icon = new Icon({
    src: "vek-icon://display-more",
    useIconTooltip: false,
    layoutData: new FlexItemData({ alignSelf: "Center", styleClass: "vekOvpStackPlaceHolderIconContainer" }),
  });
  const line = new Text({
    textAlign: "Center",
    layoutData: new FlexItemData({ alignSelf: "Center", maxWidth: "14rem" }),
  });
  CustomData.addTo(line.setText(text), { role: "heading", "aria-level": "3", "aria-label": text });
  const labels = new VBox({ items: [line.addStyleClass("vekOvpStackPlaceHolderTextLine")] });
  CustomData.addTo(labels.addStyleClass("vekOvpStackPlaceHolderLabelsContainer"), { tabindex: "0", role: "button" });

  const box = new VBox({ justifyContent: "Center", items: [icon.addStyleClass("vekOvpStackPlaceHolderIcon"), labels] });
  box.addEventDelegate({ onkeydown: (event: ControlEvent) => activates(event) && box.getDomRef()?.click() });
  return box.addStyleClass("vekOvpStackPlaceHolder");
}
