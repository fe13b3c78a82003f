/*
 * Turns the plain data of a page into controls: a header of icon, title and description, and a
 * form with a heading and labelled values for each group. _createPageContent() builds both anew at
 * each call and keeps them in a hidden aggregation. The page does not navigate itself: a page link
 * only fires an event that bubbles up to whatever holds the page.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import IconPool from "vek/ui/core/IconPool";
import HBox from "./HBox";
import URLHelper from "./helpers/URLHelper";
import Image from "./Image";
import Label from "./Label";
import Link from "./Link";
import "./QuickViewGroup";
import type QuickViewGroupElement from "./QuickViewGroupElement";
import Text from "./Text";
import Title from "./Title";
import VBox from "./VBox";

interface QuickViewPage extends Declared<typeof QuickViewPage> {}

/** The most important facts about a person or a thing. */
const QuickViewPage = defineClass("vek.m.QuickViewPage").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      /** By which the links of other pages lead here. */
      pageId: { type: "string" },
      /** The text of the bar above the page. */
      header: { type: "string" },
      title: { type: "string" },
      description: { type: "string" },
      icon: { type: "vek.ui.core.URI" },
    },
    defaultAggregation: "groups",
    aggregations: {
      groups: { type: "vek.m.QuickViewGroup", bindable: "bindable" },
      _content: { visibility: "hidden" },
    },
  },
  {
    /** The controls live until the next call. */
    _createPageContent(): { header?: Control; form: Control } {
      // Destroys the controls of the previous call first, so they do not pile up and references to
      // them must not be kept.
      this.destroyAggregation("_content", true);
      const header = this._createHeader();
      const form = column(
        "vekMQuickViewForm",
        this.getGroups()
          .filter((group) => group.getVisible())
          .flatMap((group) => [
            group.getHeading() ? new Title({ level: "H3", titleStyle: "H5" }).setText(group.getHeading()) : null,
            ...group
              .getElements()
              .filter((element) => element.getVisible())
              .map((element) => this._createField(element)),
          ]),
      );
      this.addAggregation("_content", header, true).addAggregation("_content", form, true);
      return { header, form };
    },

    _createHeader(): Control | undefined {
      const [icon, title, description] = [this.getIcon(), this.getTitle(), this.getDescription()];
      // One of the three is enough for a header; without any of them there is none.
      if (!icon && !title && !description) return undefined;
      const picture: Control | null = icon
        ? IconPool.createControlByURI({ src: icon, useIconTooltip: false }, Image)
        : null;
      const texts = column("vekMQuickViewTexts", [new Title().setText(title), new Text().setText(description)]);
      const items = [picture?.addStyleClass("vekMQuickViewIcon"), texts];
      return new HBox({ renderType: "Bare", alignItems: "Center", items }).addStyleClass("vekMQuickViewHeader");
    },

    _createField(element: QuickViewGroupElement): Control {
      // The value is made before its label, because labelFor needs the control it points to.
      const value = this._createValue(element);
      const label = new Label({ labelFor: value }).setText(element.getLabel());
      return column("vekMQuickViewField", [label, value]);
    },

    _createValue(element: QuickViewGroupElement): Control {
      const [type, value] = [element.getType(), element.getValue()];
      // An empty value becomes a text whatever its type, so that no link without words appears.
      if (type === "text" || !value) return new Text().setText(value);
      const link = new Link({ wrapping: true }).setText(value);
      // Phone numbers keep their order from left to right, even where the page runs from right to
      // left.
      if (type === "phone") return link.setHref(URLHelper.normalizeTel(value)).setTextDirection("LTR");
      if (type === "email") return link.setHref(URLHelper.normalizeEmail(value));
      if (type === "link") return link.setHref(element.getUrl()).setTarget("_blank");
      // The target id is read at the press, not when the link is made. The last argument lets the
      // event bubble, which is how it reaches the card's _followLink().
      return link.attachPress(() => this.fireEvent("_pageLinkPress", { pageId: element.getPageLinkId() }, false, true));
    },
  },
);

/**
 * Stacks items from top to bottom; form, fields and header texts differ only in the class they
 * pass.
 */
function column(styleClass: string, items: (Control | null)[]): Control {
  return new VBox({ renderType: "Bare", alignItems: "Start", items }).addStyleClass(styleClass);
}

declare global {
  interface VekTypes {
    "vek.m.QuickViewPage": QuickViewPage;
  }
}

export default QuickViewPage;
