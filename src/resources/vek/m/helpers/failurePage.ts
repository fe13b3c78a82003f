import textsOf from "vek/ui/core/textsOf";
import Button from "../Button";
import MessagePage from "../MessagePage";

const getText = textsOf("vek.ui.core");

/** In the place of a page that has failed to come. Texts are set by their setters, which take braces as they are. */
export default function failurePage(text: string, press: () => void): MessagePage {
  const page = new MessagePage({ showHeader: false, icon: "vek-icon://message-error" });
  page.addButton(new Button({ press }).setText(getText("TRY_AGAIN")));
  return page.setText(text).setDescription(getText("FAILURE_HINT"));
}
