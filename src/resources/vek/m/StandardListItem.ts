import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import dom from "vek.util.dom";
import type { Picture } from "./helpers/ImageHelper";
import ListItemBase from "./ListItemBase";

interface StandardListItem extends Declared<typeof StandardListItem> {}

/** A row with a title, and at will a description, a picture and a short info. */
const StandardListItem = defineClass("vek.m.StandardListItem").extends(
  ListItemBase,
  {
    library: "vek.m",
    properties: {
      title: { type: "string" },
      description: { type: "string" },
      icon: { type: "vek.ui.core.URI" },
      /** Without the inset, an image fills the row's height. */
      iconInset: { type: "boolean", defaultValue: true },
      iconDensityAware: { type: "boolean", defaultValue: true },
      /** False keeps the description's line free where there is none, so that all titles line up. */
      adaptTitleSize: { type: "boolean", defaultValue: true },
      info: { type: "string" },
      infoState: { type: "vek.ui.core.ValueState", defaultValue: "None" },
      titleTextDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
      infoTextDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
    },
  },
  {
    setTitle<This>(this: This, title?: string | null): This {
      setText(this as StandardListItem, "title", title, ".vekMSLITitle, .vekMSLITitleOnly");
      return this;
    },

    setDescription<This>(this: This, description?: string | null): This {
      setText(this as StandardListItem, "description", description, ".vekMSLIDescription");
      return this;
    },

    setInfo<This>(this: This, info?: string | null): This {
      setText(this as StandardListItem, "info", info, ".vekMSLIInfo");
      return this;
    },

    _getImage(): Picture {
      const settings = { src: this.getIcon(), densityAware: this.getIconDensityAware() };
      return this._getPicture("img", settings, ["vekMSLIImg"]);
    },
  },
);

/** A text that comes or goes changes the layout; one that only changes is replaced in place. */
function setText(item: StandardListItem, name: string, text: string | null | undefined, selector: string): void {
  const node = item.bOutput && text && item.getProperty(name) ? item.getDomRef()?.querySelector(selector) : null;
  item.setProperty(name, text, Boolean(node));
  if (node) dom.setText(node, item.getProperty(name));
}

declare global {
  interface VekTypes {
    "vek.m.StandardListItem": StandardListItem;
  }
}

export default StandardListItem;
