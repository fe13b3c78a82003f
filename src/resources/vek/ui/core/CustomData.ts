import defineClass, { type Declared } from "vek/ui/base/defineClass";
import log from "vek.util.log";
import Element from "./Element";

interface CustomData extends Declared<typeof CustomData> {}

/** A value that an app keeps with an element, on request also as a data attribute of its markup. */
const CustomData = defineClass("vek.ui.core.CustomData").extends(
  Element,
  {
    library: "vek.ui.core",
    designTime: true,
    properties: {
      key: { type: "string", group: "Data" },
      value: { type: "any", group: "Data" },
      writeToDom: { type: "boolean", group: "Data", defaultValue: false },
    },
  },
  {
    /** Only what is written to the page needs drawing. */
    invalidate(): void {
      if (this.getWriteToDom()) this.getParent()?.invalidate(this);
    },

    setWriteToDom<This>(this: This, writeToDom?: boolean | null): This {
      const entry = this as CustomData;
      if (!writeToDom) entry.invalidate();
      entry.setProperty("writeToDom", writeToDom);
      return this;
    },

    /** The attribute to write for the element, if any. */
    _checkWriteToDom(element: Element): { key: string; value: string } | null {
      if (!this.getWriteToDom()) return null;
      const [key, value] = [this.getKey(), this.getValue()];
      if (typeof value === "string" && /^[A-Za-z_][\w.-]*$/.test(key) && key !== "vek-ui")
        return { key: `data-${key}`, value };
      log.error(
        `Custom data "${key}" of ${element} is not written to the page: it needs a text as value and a plain name as key.`,
      );
      return null;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.CustomData": CustomData;
  }
}

export default CustomData;
