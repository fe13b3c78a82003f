/*
 * Draws an icon as a text glyph: the text and the font family that the Text base class works with
 * both come from one IconPool entry. That entry is looked up anew in each getter from the icon and
 * collection names. A configured text or fontFamily replaces its half independently of the other.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import IconPool from "vek/ui/core/IconPool";
import type { Datum } from "../../drawingRecords";
import attribute, { type Row } from "../attribute";
import Text from "../Text";

interface Iconfont extends Declared<typeof Iconfont> {}

/** An icon of the icon pool, drawn as text. */
const Iconfont = defineClass("vek.gantt.shape.ext.Iconfont").extends(
  Text,
  {
    library: "vek.gantt",
    properties: {
      name: { type: "string" },
      collectionName: { type: "string" },
    },
  },
  {
    getName: attribute.plain<string>("name"),
    getCollectionName: attribute.plain<string>("collectionName"),

    getText(datum?: Datum | null, row?: Row): string | undefined {
      if (this._isConfigured("text")) return this._configFirst("text", datum);
      return this._getIcon(datum, row)?.content;
    },

    getFontFamily(datum?: Datum | null, row?: Row): string | undefined {
      if (this._isConfigured("fontFamily")) return this._configFirst("fontFamily", datum);
      return this._getIcon(datum, row)?.fontFamily;
    },

    // An empty collection name is handed on as undefined. If the pool has no entry, the optional
    // chaining in both getters yields undefined instead of throwing.
    _getIcon(datum?: Datum | null, row?: Row): ReturnType<typeof IconPool.getIconInfo> {
      return IconPool.getIconInfo(this.getName(datum, row), this.getCollectionName(datum, row) || undefined);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.Iconfont": Iconfont;
  }
}

export default Iconfont;
