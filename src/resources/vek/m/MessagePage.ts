import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type Icon from "vek/ui/core/Icon";
import IconPool from "vek/ui/core/IconPool";
import forwardAggregation from "vek/ui/core/util/forwardAggregation";
import getText from "./helpers/getText";
import Image from "./Image";
import type Link from "./Link";
import Page from "./Page";
import Text from "./Text";

interface MessagePage extends Declared<typeof MessagePage> {
  _oPage: Page;
  _oText?: Text | Link;
  _oDescription?: Text | Link;
  _oIconControl?: Icon | Image;
}

/** A page that stands in for content which can't be shown, and says why. */
const MessagePage = defineClass("vek.m.MessagePage").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      text: { type: "string", defaultValue: "No matching items found." },
      description: { type: "string", defaultValue: "Check the filter settings." },
      title: { type: "string" },
      showHeader: { type: "boolean", defaultValue: true },
      showNavButton: { type: "boolean", defaultValue: false },
      icon: { type: "vek.ui.core.URI", defaultValue: "vek-icon://documents" },
      textDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
    },
    aggregations: {
      /** These take the place of the two texts, if they are set before the first drawing. */
      customText: { type: "vek.m.Link", multiple: false },
      customDescription: { type: "vek.m.Link", multiple: false },
      /** What the user can do about it. */
      buttons: { type: "vek.m.Button", multiple: true, singularName: "button" },
      _page: { type: "vek.m.Page", multiple: false, visibility: "hidden" },
    },
    associations: {
      ariaDescribedBy: { multiple: true, singularName: "ariaDescribedBy" },
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
    },
    events: { navButtonPress: {} },
  },
  {
    init(): void {
      this._oPage = new Page(`${this.getId()}-page`, { navButtonPress: () => this.fireNavButtonPress() });
      this.setAggregation("_page", this._oPage, true);
      this.setProperty("text", getText("MESSAGE_PAGE_TEXT"), true);
      this.setProperty("description", getText("MESSAGE_PAGE_DESCRIPTION"), true);
    },

    onBeforeRendering(): void {
      if (this._oText && this._oDescription) return;
      const line = (suffix: string, text: string) =>
        new Text(`${this.getId()}-${suffix}`, { textAlign: "Center", textDirection: this.getTextDirection() }).setText(
          text,
        );
      this._oText = this.getCustomText() ?? line("customText", this.getText());
      this._oDescription = this.getCustomDescription() ?? line("customDescription", this.getDescription());
      this._oPage.insertContent((this._oDescription as Control).addStyleClass("vekMMessagePageDescription"), 0);
      this._oPage.insertContent((this._oText as Control).addStyleClass("vekMMessagePageMainText"), 0);
      this._showIcon();
    },

    _showIcon(): void {
      const settings = { src: this.getIcon(), height: "8rem", useIconTooltip: true, decorative: false };
      this._oIconControl?.destroy();
      this._oIconControl = IconPool.createControlByURI({ id: `${this.getId()}-pageIcon`, ...settings }, Image);
      this._oPage.insertContent((this._oIconControl as Control).addStyleClass("vekMMessagePageIcon"), 0);
    },

    setIcon(icon?: string | null): MessagePage {
      const wasGlyph = IconPool.isIconURI(this.getIcon());
      this.setProperty("icon", icon, true);
      if (this._oIconControl && wasGlyph !== IconPool.isIconURI(this.getIcon())) this._showIcon();
      else (this._oIconControl as Image | undefined)?.setSrc(this.getIcon());
      return this;
    },

    setText(text?: string | null): MessagePage {
      (this.setProperty("text", text, true)._oText as Text | undefined)?.setText(this.getText());
      return this;
    },

    setDescription(text?: string | null): MessagePage {
      (this.setProperty("description", text, true)._oDescription as Text | undefined)?.setText(this.getDescription());
      return this;
    },

    setTextDirection(direction?: VekTypes["vek.ui.core.TextDirection"] | null): MessagePage {
      this.setProperty("textDirection", direction, true);
      for (const line of [this._oText, this._oDescription]) (line as Text | undefined)?.setTextDirection(direction);
      return this;
    },

    setTitle(title?: string | null): MessagePage {
      this.setProperty("title", title, true)._oPage.setTitle(title);
      return this;
    },

    setShowHeader(show?: boolean | null): MessagePage {
      this.setProperty("showHeader", show, true)._oPage.setShowHeader(show);
      return this;
    },

    setShowNavButton(show?: boolean | null): MessagePage {
      this.setProperty("showNavButton", show, true)._oPage.setShowNavButton(show);
      return this;
    },

    _getAnyHeader(): Control | null {
      return this._oPage.getAggregation("_internalHeader");
    },

    exit(): void {
      this._oText = this._oDescription = this._oIconControl = undefined;
    },
  },
);

forwardAggregation(MessagePage.prototype, "buttons", (page) => page._oPage, "content");

declare global {
  interface VekTypes {
    "vek.m.MessagePage": MessagePage;
  }
}

export default MessagePage;
