import HBox from "vek/m/HBox";
import Image from "vek/m/Image";
import Text from "vek/m/Text";
import VBox from "vek/m/VBox";
import type { ScreenCustomization } from "../../../../container/logon/records";
import { isTrue } from "../../../../plugins/dortex-plugin-logon/www/common/modules/flags";
import { text } from "../texts";

export default function createFooter(id: string, custom?: ScreenCustomization): HBox {
  const given = custom?.copyrightMsg;
  const [first, second] = given ? [given].flat() : [text("COPYRIGHT_1"), text("COPYRIGHT_2")];
  const logo = new Image("logo", { height: "40px", densityAware: false });
  const lines = [new Text("copyright1").setText(first), new Text("copyright2").setText(second)];
  return new HBox(id, {
    width: "90%",
    justifyContent: "SpaceBetween",
    alignItems: "Center",
    renderType: "Bare",
    visible: !isTrue(custom?.hideLogoCopyright),
    items: [logo.setSrc(custom?.copyrightLogo || "img/vekLogo.png"), new VBox("copyright", { items: lines })],
  }).addStyleClass("korvLogonFooter");
}
