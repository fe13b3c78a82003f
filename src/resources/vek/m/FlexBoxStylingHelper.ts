/*
 * Translates flex settings into the CSS that the browser understands and writes them to a tag or a
 * live node. setFlexItemStyles collects the values and hands each one to setStyle, which chooses
 * between the current syntax and an older dialect; both ways end in writeStyle, where the vendor
 * prefix is added.
 */
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import Device from "vek/ui/Device";
import support from "vek.util.support";
import FlexBoxCssPropertyMap from "./FlexBoxCssPropertyMap";
import type FlexItemData from "./FlexItemData";

type Declaration = [output: RenderManager | null, data: FlexItemData, property: string, value: string | number];

/**
 * Ordinary CSS sizes: they get no prefix and are written even where flexible boxes are not
 * supported.
 */
const LIMITS = ["min-height", "max-height", "min-width", "max-width"];

/** Turns an item's layout data into styles: of the tag being written or, without a render manager, of its node. */
const FlexBoxStylingHelper = {
  setFlexItemStyles(output: RenderManager | null, data: FlexItemData): void {
    // An empty string means that nothing is written. An order of 0 and a shrink factor of 1 become
    // empty, while a grow factor of 0 stays a number and is written.
    const styles = {
      order: data.getOrder() || "",
      "flex-grow": data.getGrowFactor(),
      "flex-shrink": data.getShrinkFactor() === 1 ? "" : data.getShrinkFactor(),
      "flex-basis": data.getBaseSize().toLowerCase(),
      "min-height": data.getMinHeight(),
      "max-height": data.getMaxHeight(),
      "min-width": data.getMinWidth(),
      "max-width": data.getMaxWidth(),
    };
    for (const [property, value] of Object.entries(styles)) {
      if (value !== "") FlexBoxStylingHelper.setStyle(output, data, property, value);
    }
  },

  setStyle(...[output, data, property, given]: Declaration): void {
    const isWord = typeof given === "string" && /^[a-z]+$/i.test(given);
    // Turns enum words into CSS keywords, "SpaceBetween" into "space-between". Sizes such as
    // "10rem" contain digits and pass unchanged.
    const value = isWord ? given.replace(/\B[A-Z]/g, "-$&").toLowerCase() : given;
    if (support.newFlexBoxLayout || LIMITS.includes(property)) {
      FlexBoxStylingHelper.writeStyle(output, data, property, value);
    } else if (support.flexBoxLayout || support.ie10FlexBoxLayout) {
      FlexBoxStylingHelper.setOldSpecStyle(output, data, property, value);
    }
  },

  setOldSpecStyle(...[output, data, property, value]: Declaration): void {
    const dialect = FlexBoxCssPropertyMap[vendorPrefix() === "-ms-" ? "specie10" : "spec0907"];
    // A grow factor of 2 under "-ms-" becomes flex-positive 2 and flex-preferred-size auto; a base
    // size is handled later and so can replace that auto. A property mapped to null writes
    // nothing.
    for (const [name, pattern] of Object.entries(dialect[property] ?? {})) {
      FlexBoxStylingHelper.writeStyle(output, data, name, pattern === "<number>" ? value : pattern);
    }
  },

  writeStyle(...[output, data, property, value]: Declaration): void {
    const prefix = LIMITS.includes(property) ? "" : vendorPrefix();
    // For display the prefix belongs to the value, for the others to the name, as in
    // "-webkit-flex-grow".
    const [name, text] = property === "display" ? [property, `${prefix}${value}`] : [prefix + property, String(value)];
    // Without a render manager the wrapper is tried first, by the id of the layout data, then the
    // node of the item. If neither is drawn, nothing happens.
    if (output) output.attributes({ style: { [name]: text } });
    else (data.getDomRef() ?? (data.getParent() as Control | null)?.getDomRef())?.style.setProperty(name, text);
  },
};

function vendorPrefix(): string {
  // Empty when the browser needs no prefix; otherwise whatever is neither WebKit nor Mozilla
  // counts as "-ms-".
  if (!support.flexBoxPrefixed) return "";
  return Device.browser.webkit ? "-webkit-" : Device.browser.mozilla ? "-moz-" : "-ms-";
}

export default FlexBoxStylingHelper;
