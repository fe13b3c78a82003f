/*
 * Extends Select for semantic pages, taking both icon and text from what meaningOf knows about the
 * control's class.
 */
import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Select from "../Select";
import meaningOf from "./meanings";

interface SemanticSelect extends Declared<typeof SemanticSelect> {}

/** The base of the actions that offer a choice behind an icon. */
const SemanticSelect = defineClass("vek.m.semantic.SemanticSelect").extends(
  Select,
  { library: "vek.m" },
  {
    renderer: "vek.m.SelectRenderer",

    // Select sets itself up first; then the icon-only look is applied, so an app can still change
    // these settings afterwards.
    init(): void {
      Select.prototype.init.call(this);
      this.setIcon(meaningOf(this).icon).setType("IconOnly").setAutoAdjustWidth(true);
    },

    _getIconText(): string {
      return meaningOf(this).text;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.SemanticSelect": SemanticSelect;
  }
}

export default SemanticSelect;
