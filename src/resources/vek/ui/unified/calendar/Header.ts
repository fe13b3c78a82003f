/*
 * Keeps the texts, labels and enabled states of the bar and turns clicks on its buttons into press
 * events. The setters come from small factories, which store a value and, where the markup keeps
 * its shape, patch the drawn element found by its id suffix. Those suffixes have to match what the
 * renderer writes. Before the first rendering there is no element to patch.
 */
import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type { ControlEvent } from "vek.util.events";

interface Header extends Declared<typeof Header> {}

/**
 * Maps the id suffix of a button to the event it fires.
 */
const EVENTS = { prev: "pressPrevious", next: "pressNext", B0: "pressButton0", B1: "pressButton1", B2: "pressButton2" };

/** The bar above a calendar: two arrows and up to three texts to press. Paging changes it in place. */
const Header = defineClass("vek.ui.unified.calendar.Header").extends(
  Control,
  {
    library: "vek.ui.unified",
    properties: {
      textButton0: { type: "string", group: "Appearance" },
      additionalTextButton0: { type: "string", group: "Appearance" },
      ariaLabelButton0: { type: "string", group: "Misc" },
      visibleButton0: { type: "boolean", group: "Appearance", defaultValue: false },
      textButton1: { type: "string", group: "Appearance" },
      additionalTextButton1: { type: "string", group: "Appearance" },
      ariaLabelButton1: { type: "string", group: "Misc" },
      visibleButton1: { type: "boolean", group: "Appearance", defaultValue: true },
      textButton2: { type: "string", group: "Appearance" },
      additionalTextButton2: { type: "string", group: "Appearance" },
      ariaLabelButton2: { type: "string", group: "Misc" },
      visibleButton2: { type: "boolean", group: "Appearance", defaultValue: true },
      enabledPrevious: { type: "boolean", group: "Behavior", defaultValue: true },
      enabledNext: { type: "boolean", group: "Behavior", defaultValue: true },
    },
    events: { pressPrevious: {}, pressNext: {}, pressButton0: {}, pressButton1: {}, pressButton2: {} },
  },
  {
    setTextButton0: textSetter(0),
    setAdditionalTextButton0: additionalTextSetter(0),
    setAriaLabelButton0: labelSetter(0),
    setTextButton1: textSetter(1),
    setAdditionalTextButton1: additionalTextSetter(1),
    setAriaLabelButton1: labelSetter(1),
    setTextButton2: textSetter(2),
    setAdditionalTextButton2: additionalTextSetter(2),
    setAriaLabelButton2: labelSetter(2),
    setEnabledPrevious: arrowSetter("enabledPrevious", "prev"),
    setEnabledNext: arrowSetter("enabledNext", "next"),

    _getTextButtons(): HTMLElement[] {
      return [...(this.getDomRef()?.querySelectorAll<HTMLElement>(".vekUiCalHeadB") ?? [])];
    },

    onclick(event: ControlEvent): void {
      // A click may land on a text span or an icon inside, so the button around it is looked up.
      const button = event.target.closest("button");
      if (!button || button.disabled || event.isMarked("delayedMouseEvent")) return;
      // In a header with the id cal, the button cal-B1 loses its first four characters, and B1
      // fires pressButton1.
      this.fireEvent(EVENTS[button.id.slice(this.getId().length + 1) as keyof typeof EVENTS]);
    },

    onveknext(event: ControlEvent): void {
      event.preventDefault();
    },
  },
);

/**
 * As a function declaration this is hoisted, so the class definition above can already call it; a
 * const could not be used there.
 */
function textSetter(button: number) {
  return function <This>(this: This, text?: string | null): This {
    const header = (this as Control).setProperty(`textButton${button}`, text, true);
    // The text has its own span only next to an additional text. Writing to the button while the
    // spans exist would wipe out both.
    const node = header.getDomRef(`B${button}-Text`) ?? header.getDomRef(`B${button}`);
    if (node) node.textContent = header.getProperty(`textButton${button}`);
    return this;
  };
}

function additionalTextSetter(button: number) {
  return function <This>(this: This, text?: string | null): This {
    const header = this as Control;
    const name = `additionalTextButton${button}`;
    // Only a change from one text to another can be patched. Gaining or losing the additional text
    // changes which spans exist, so that case calls setProperty without the flag.
    if (text && header.getProperty(name)) {
      const node = header.setProperty(name, text, true).getDomRef(`B${button}-AddText`);
      if (node) node.textContent = text;
    } else header.setProperty(name, text);
    return this;
  };
}

function labelSetter(button: number) {
  return function <This>(this: This, label?: string | null): This {
    const node = (this as Control).setProperty(`ariaLabelButton${button}`, label, true).getDomRef(`B${button}`);
    // An empty label becomes null, which removes the attribute instead of leaving it blank.
    if (node) node.ariaLabel = label || null;
    return this;
  };
}

function arrowSetter(name: string, suffix: string) {
  return function <This>(this: This, enabled?: boolean | null): This {
    const header = (this as Control).setProperty(name, enabled, true);
    const node = header.getDomRef(suffix);
    // Goes by the stored value, as the argument may be null or left out.
    node?.classList.toggle("vekUiCalDsbl", !header.getProperty(name));
    if (header.getProperty(name)) node?.removeAttribute("disabled");
    else node?.setAttribute("disabled", "disabled");
    return this;
  };
}

declare global {
  interface VekTypes {
    "vek.ui.unified.calendar.Header": Header;
  }
}

export default Header;
