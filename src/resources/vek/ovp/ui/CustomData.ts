/*
 * Attaches HTML attributes to elements as custom data and decides which key and value pairs may be
 * written out. A pair that breaks a rule is logged and dropped, so one bad attribute does not stop
 * the others.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Configuration from "vek/ui/core/Configuration";
import CoreCustomData from "vek/ui/core/CustomData";
import type Element from "vek/ui/core/Element";
import log from "vek.util.log";

interface CustomData extends Declared<typeof dataClass> {}

const FAST_NAVIGATION = "vek-ui-fastnavgroup";

const dataClass = defineClass("vek.ovp.ui.CustomData").extends(
  CoreCustomData,
  { library: "vek.ovp" },
  {
    _checkWriteToDom(element: Element): { key: string; value: string } | null {
      if (!Configuration.current.getAccessibility() || !this.getWriteToDom()) return null;
      // The key is lowercased before it is checked, so "Role" passes and comes out as "role".
      const [key, value] = [this.getKey().toLowerCase(), this.getValue()];
      const fault = faultOf(key, value);
      if (fault) {
        log.error(`CustomData with key ${key} should be written to HTML of ${element} but the ${fault}.`);
        return null;
      }
      // The fast navigation value is reduced to "true" or "false": " X " gives "true", while "yes"
      // gives "false".
      return { key, value: key === FAST_NAVIGATION ? String(/^\s*(x|true)\s*$/i.test(value)) : value };
    },
  },
);

/** Writes an attribute for assistive technology, such as "role", under its own name instead of as "data-role". */
const CustomData = Object.assign(dataClass, {
  addTo<Holder extends Element>(holder: Holder, attributes: Record<string, string>): Holder {
    for (const [key, value] of Object.entries(attributes)) {
      holder.addCustomData(new dataClass({ key, writeToDom: true }).setValue(value));
    }
    return holder;
  },
});

/**
 * The order matters: the key tests run only for string values, and the reserved prefix is tested
 * last, with the fast navigation key as its one exception.
 */
function faultOf(key: string, value: unknown): string | undefined {
  if (typeof value !== "string") return "value is not a string";
  if (!/^[a-z_][\w.-]*$/.test(key)) return "key is not valid (must be a valid vek.ui.core.ID without any colon)";
  const isReserved = key.startsWith("vek-ui") && key !== FAST_NAVIGATION;
  return isReserved ? "key is not valid (may not start with 'vek-ui')" : undefined;
}

declare global {
  interface VekTypes {
    "vek.ovp.ui.CustomData": CustomData;
  }
}

export default CustomData;
