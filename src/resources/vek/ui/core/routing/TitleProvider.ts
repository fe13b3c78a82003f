import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "../Element";

interface TitleProvider extends Declared<typeof TitleProvider> {}

/** Holds a target's title as a dependent of its view, where a binding finds the view's models. */
const TitleProvider = defineClass("vek.ui.core.routing.TitleProvider").extends(
  Element,
  { library: "vek.ui.core", properties: { title: { type: "string" } }, events: { titleChange: {} } },
  {
    setTitle(title?: string | null) {
      const old = this.getTitle();
      this.setProperty("title", title, true);
      if (this.getTitle() !== old) this.fireTitleChange();
      return this;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.routing.TitleProvider": TitleProvider;
  }
}

export default TitleProvider;
