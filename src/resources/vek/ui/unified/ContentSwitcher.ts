import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import "./library";

interface ContentSwitcher extends Declared<typeof ContentSwitcher> {}

/** Shows one of its contents. The others stay drawn, so that they keep what the user has done in them. */
const ContentSwitcher = defineClass("vek.ui.unified.ContentSwitcher").extends(
  Control,
  {
    library: "vek.ui.unified",
    properties: {
      /** Counted from 0. */
      activeIndex: { type: "int", group: "Behavior", defaultValue: 0 },
      /** How a content comes in. */
      animation: { type: "vek.ui.unified.ContentSwitcherAnimation", group: "Appearance", defaultValue: "None" },
    },
    defaultAggregation: "content",
    aggregations: { content: { type: "vek.ui.core.Control", singularName: "content" } },
  },
  {
    setActiveIndex<This>(this: This, index?: number | null): This {
      const switcher = this as ContentSwitcher;
      const former = switcher.getActiveIndex();
      const active = switcher.setProperty("activeIndex", index, true).getActiveIndex();
      const root = switcher.getDomRef();
      if (!root || active === former) return this;
      const hadFocus = root.contains(document.activeElement);
      // Not written by the renderer, or every drawing would play the animation.
      root.dataset.animation = switcher.getAnimation();
      for (const [at, slot] of [...root.children].entries()) slot.toggleAttribute("hidden", at !== active);
      if (hadFocus) (root.children[active] as HTMLElement | undefined)?.focus({ preventScroll: true });
      return this;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.ContentSwitcher": ContentSwitcher;
  }
}

export default ContentSwitcher;
