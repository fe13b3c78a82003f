/*
 * Builds a dialog's title bar and footer on demand and brings them up to date before each drawing.
 * Both bars are stored as aggregations of the dialog, and the getters look there first, so each is
 * created once. The title, the icon and the spacer are kept here instead, to be reused and finally
 * destroyed.
 */
import type Control from "vek/ui/core/Control";
import Bar from "../Bar";
import type Dialog from "../Dialog";
import ImageHelper, { type Picture } from "../helpers/ImageHelper";
import OverflowToolbar from "../OverflowToolbar";
import Title from "../Title";
import ToolbarSpacer from "../ToolbarSpacer";

/**
 * Used only if the dialog has no icon of its own; None leaves the place empty.
 */
const STATE_ICONS = {
  None: "",
  Success: "vek-icon://message-success",
  Warning: "vek-icon://message-warning",
  Error: "vek-icon://message-error",
};
/** Up to so many buttons, or all answers of a question, must be seen: they wrap instead of going into the overflow. */
const MOST_WRAPPED = 3;

/** The title bar and the footer that a dialog builds for itself, each when it is first needed. */
export default class DialogBars {
  private readonly dialog: Dialog;
  private title?: Title;
  private icon?: Picture;
  private spacer?: ToolbarSpacer;

  constructor(dialog: Dialog) {
    this.dialog = dialog;
  }

  get titleBar(): Bar {
    const { dialog } = this;
    if (!dialog.getAggregation("_header")) {
      dialog.setAggregation("_header", new Bar(`${dialog.getId()}-header`).addStyleClass("vekMDialogTitle"), true);
    }
    return dialog.getAggregation<Bar>("_header");
  }

  /** Only shows the buttons, which stay the dialog's. */
  get toolbar(): OverflowToolbar {
    const { dialog } = this;
    if (!dialog.getAggregation("_toolbar")) {
      const toolbar = new OverflowToolbar(`${dialog.getId()}-footer`);
      const spacer = new ToolbarSpacer().setParent(toolbar, null, true);
      this.spacer = spacer;
      Object.assign(toolbar, {
        // Read from the dialog at each call, so the toolbar needs no list of its own that could
        // fall out of step. The spacer comes before the buttons.
        getContent: () => [spacer, ...dialog._getFooterButtons()],
        _getControlPriority: (child: Control) =>
          this.wraps() ? "NeverOverflow" : OverflowToolbar.prototype._getControlPriority.call(toolbar, child),
      });
      dialog.setAggregation("_toolbar", toolbar, true);
    }
    return dialog.getAggregation<OverflowToolbar>("_toolbar");
  }

  private wraps(): boolean {
    if (this.dialog.getType() === "Message") return true;
    // Hidden buttons do not count: five buttons with two hidden make 3, so none overflows, while
    // four visible ones fall back to the toolbar's usual priorities.
    return this.dialog._getFooterButtons().filter((button) => button.getVisible()).length <= MOST_WRAPPED;
  }

  /** Before each drawing of the dialog. */
  update(): void {
    const { dialog } = this;
    if (!dialog.getCustomHeader() && dialog.getShowHeader()) this.fillTitleBar();
    // A footer that exists is refreshed even after its last button has gone, but a dialog without
    // buttons does not get one built.
    if (dialog._getFooterButtons().length > 0 || dialog.getAggregation("_toolbar")) this.toolbar._startAfresh();
  }

  private fillTitleBar(): void {
    const { dialog, titleBar } = this;
    const id = dialog.getId();
    const src = dialog.getIcon() || STATE_ICONS[dialog.getState()];
    // Emptying the bar and adding the icon before the title keeps their order, even when the icon
    // first appears later.
    titleBar.removeAllAggregation("contentLeft", true);
    if (src) {
      const settings = { src, useIconTooltip: false };
      this.icon = ImageHelper.getImageControl(`${id}-icon`, this.icon, titleBar, settings, ["vekMDialogIcon"]);
      titleBar.addAggregation("contentLeft", this.icon, true);
    }
    if (dialog.getTitle()) {
      // The control is kept while the dialog has no title and is used again afterwards.
      this.title ??= new Title(`${id}-title`, { level: "H2" }).addStyleClass("vekMDialogTitleText");
      titleBar.addAggregation("contentLeft", this.title.setProperty("text", dialog.getTitle(), true), true);
    }
  }

  /**
   * The title and icon may be outside the bar at this point, so they are destroyed from here.
   * Parts that were never made are skipped.
   */
  destroy(): void {
    for (const part of [this.title, this.icon, this.spacer]) part?.destroy(true);
  }
}
