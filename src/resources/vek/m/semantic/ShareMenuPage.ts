/*
 * Adds a share button and an action sheet to SemanticPage. Both are created once in init and kept
 * as hidden aggregations; the button joins the footer while at least one shared action is visible.
 * Subclasses widen the menu by overriding _getSharedActions, which feeds both the sheet and that
 * check.
 */
import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import ActionSheet from "../ActionSheet";
import type Button from "../Button";
import getText from "../helpers/getText";
import OverflowToolbarButton from "../OverflowToolbarButton";
import SemanticPage from "./SemanticPage";

interface ShareMenuPage extends Declared<typeof ShareMenuPage> {}

/** A semantic page whose footer ends in a menu of ways to share what it shows. */
const ShareMenuPage = defineClass("vek.m.semantic.ShareMenuPage").extends(
  SemanticPage,
  {
    library: "vek.m",
    designTime: true,
    aggregations: {
      customShareMenuContent: { type: "vek.m.Button", singularName: "customShareMenuContent" },
      _shareButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
      _actionSheet: { type: "vek.m.ActionSheet", multiple: false, visibility: "hidden" },
    },
  },
  {
    renderer: "vek.m.semantic.SemanticPageRenderer",

    init(): void {
      SemanticPage.prototype.init.call(this);
      const sheet = new ActionSheet(`${this.getId()}-shareMenu`, { placement: "Top" });
      // The sheet asks this page for its buttons each time, so the actions remain the page's own
      // children and later changes are seen.
      Object.assign(sheet, { getButtons: () => this._getSharedActions() });
      const button: Button = new OverflowToolbarButton(`${this.getId()}-shareButton`, {
        icon: "vek-icon://share",
        type: "Transparent",
        text: getText("SEMANTIC_SHARE"),
        press: () => sheet.openBy(button),
      });
      this.setAggregation("_shareButton", button, true).setAggregation("_actionSheet", sheet, true);
    },

    _getSharedActions(): Control[] {
      return this._collect("customShareMenuContent");
    },

    // The share button goes after everything else. If all shared actions are hidden or there are
    // none, it is left out, so it doesn't keep an otherwise empty footer visible.
    _getFooterContent(): Control[] {
      const content = SemanticPage.prototype._getFooterContent.call(this);
      const hasMenu = this._getSharedActions().some((action) => action.getVisible());
      return hasMenu ? [...content, ...this._collect("_shareButton")] : content;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.ShareMenuPage": ShareMenuPage;
  }
}

export default ShareMenuPage;
