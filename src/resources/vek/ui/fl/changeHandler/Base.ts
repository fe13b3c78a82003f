import type Element from "vek/ui/core/Element";
import type UIComponent from "vek/ui/core/UIComponent";
import type { ChangeDefinition } from "../Change";
import type JsControlTreeModifier from "./JsControlTreeModifier";

/** What a handler gets besides the change. It reaches the controls only through the modifier. */
export interface PropertyBag {
  modifier: typeof JsControlTreeModifier;
  appComponent?: UIComponent;
  view?: Element;
}

/** What change handlers share. */
export default {
  /** Stores a text where it can be translated. */
  setTextInChange(definition: ChangeDefinition, key: string, value: string, type: string): void {
    definition.texts = { ...definition.texts, [key]: { value, type } };
  },
};
