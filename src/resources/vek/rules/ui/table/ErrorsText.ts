import Link from "vek/m/Link";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import getText from "../getText";

interface ErrorsText extends Declared<typeof ErrorsText> {}

/** The band that tells what is wrong with a rule, or what has failed. Without a text it takes no room. */
const ErrorsText = defineClass("vek.rules.ui.table.ErrorsText").extends(
  Control,
  {
    library: "vek.rules.ui",
    properties: {
      text: { type: "string", defaultValue: "" },
      /** Shows the link that fires `retry`. */
      offersRetry: { type: "boolean", defaultValue: false },
    },
    aggregations: { _link: { type: "vek.m.Link", multiple: false, visibility: "hidden" } },
    events: { retry: {} },
  },
  {
    init() {
      this.setAggregation("_link", new Link({ text: getText("readAgain"), press: () => this.fireRetry() }), true);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.rules.ui.table.ErrorsText": ErrorsText;
  }
}

export default ErrorsText;
