import jQuery from "vek/ui/thirdparty/jquery";
import Engine, { type Options } from "./Engine";
import UI from "./UI";

type Holder = HTMLElement & { _carousel?: Engine };
type Operations = Record<string, (option?: unknown) => void>;

/** Gives each element an engine, and calls one of its operations or hands it the options. */
function carousel(this: JQuery<Holder>, action?: string | Partial<Options>, option?: unknown): JQuery {
  for (const element of this) {
    element._carousel ??= new Engine(element, { ...carousel.defaults, ...(typeof action === "object" && action) });
    if (typeof action === "string") (element._carousel as unknown as Operations)[action](option);
    if (action === "destroy") element._carousel = undefined;
  }
  return this;
}
carousel.defaults = {} as Partial<Options>;

const globals = globalThis as { Swivla?: { UI?: object } };
globals.Swivla ??= {};

/** The touch carousel, as the page knows it. */
const Swivla = Object.assign(globals.Swivla, {
  $: jQuery,
  UI: Object.assign(UI, globals.Swivla.UI, { Carousel: Engine }),
});

Object.assign(jQuery.fn, { carousel });

export default Swivla;
