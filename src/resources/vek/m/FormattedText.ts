import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import sanitizer from "vek/ui/core/sanitizer";

interface FormattedText extends Declared<typeof FormattedText> {}

const TAGS = "a abbr b blockquote br cite code dd dl dt em h1 h2 h3 h4 h5 h6 i li ol p pre span strong u ul".split(" ");

/** A text with paragraphs, lists, stresses and links, given as HTML. */
const FormattedText = defineClass("vek.m.FormattedText").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      htmlText: { type: "string", defaultValue: "" },
      width: { type: "vek.ui.core.CSSSize" },
      height: { type: "vek.ui.core.CSSSize" },
    },
  },
  {
    /** Cleaned on the way out, so that no way of setting it gets round that and a bound model keeps its value. */
    getHtmlText(): string {
      return sanitizer.sanitize(this.getProperty("htmlText"), TAGS);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.FormattedText": FormattedText;
  }
}

export default FormattedText;
