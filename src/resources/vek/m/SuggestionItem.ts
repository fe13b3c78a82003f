import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Item from "vek/ui/core/Item";

interface SuggestionItem extends Declared<typeof SuggestionItem> {}

/** What a search field proposes. */
const SuggestionItem = defineClass("vek.m.SuggestionItem").extends(
  Item,
  { library: "vek.m", properties: { description: { type: "string", defaultValue: "" } } },
  {
    /** The text that the field takes when the item is chosen. */
    getSuggestionText(): string {
      return this.getText();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.SuggestionItem": SuggestionItem;
  }
}

export default SuggestionItem;
