/*
 * Writes the markup of an icon straight into a writer, without creating a control. The URI picks
 * the form: a span with glyph data, an image, or just a logged error. Both forms lay the given
 * attributes over defaults, make sure of an id, and then open the tag through a common helper that
 * leaves the closing to its caller.
 */
import log from "vek.util.log";
import script from "vek.util.script";
import IconPool, { type IconInfo } from "../IconPool";
import type MarkupWriter from "./MarkupWriter";
import writtenStyles from "./writtenStyles";

type Attributes = Record<string, string | number | boolean | null | undefined>;

/** An icon that is no control: a glyph for an icon URI, an image for any other. */
export default function writeIcon(output: MarkupWriter, uri: string, classes: string[], given: Attributes): void {
  // Null stands for a URI that is no icon URI and leads to the image; another falsy result leads
  // to the error.
  const icon = IconPool.isIconURI(uri) ? IconPool.getIconInfo(uri) : null;
  if (icon) writeGlyph(output, icon, classes, given);
  else if (icon === null)
    writeStart(output, "img", classes, merge({ role: "presentation", alt: "", src: uri }, given)).write("/>");
  else log.error(`An unregistered icon: ${uri} is used in vek.ui.core.RenderManager's writeIcon method.`);
}

function writeGlyph(output: MarkupWriter, icon: IconInfo, classes: string[], given: Attributes): void {
  // The font comes first, so a given style can still override it: "color: red" yields
  // "font-family: …; color: red".
  const style = [`font-family: ${icon.fontFamily};`, given.style].filter(Boolean).join(" ");
  const defaults = {
    style,
    "data-vek-ui-icon-content": icon.content,
    role: "presentation",
    title: icon.text || null,
  };
  // Without the joined `style` put in last, the given one would replace it and the font would be
  // lost.
  const attributes = merge(defaults, { ...given, style });
  const label = attributes.alt || attributes.title || icon.text || icon.name;
  // With id "a" and a given "b", the attribute becomes "b a-label", and a hidden span with the id
  // "a-label" carries the text.
  const labelId = attributes["aria-labelledby"] && `${attributes.id}-label`;
  if (labelId) attributes["aria-labelledby"] += ` ${labelId}`;
  else if (!("aria-label" in attributes)) attributes["aria-label"] = label;

  const iconClasses = icon.suppressMirroring ? ["vekUiIcon"] : ["vekUiIcon", "vekUiIconMirrorInRTL"];
  writeStart(output, "span", [...classes, ...iconClasses], attributes).write(">");
  if (labelId) {
    writeStart(output, "span", [], { style: "display:none;", id: labelId });
    output.write(">").writeEscaped(label).close("span");
  }
  output.close("span");
}

function merge(defaults: Attributes, given: Attributes): Attributes {
  const attributes = { ...defaults };
  // Undefined keeps the default, while null replaces it and so leaves the attribute out of the
  // markup.
  for (const name in given) if (given[name] !== undefined) attributes[name] = given[name];
  attributes.id ||= script.uid();
  return attributes;
}

/** Leaves alone the classes and styles that the renderer has collected for a tag of its own. */
function writeStart(output: MarkupWriter, tag: string, classes: string[], attributes: Attributes): MarkupWriter {
  output.write("<", tag);
  if (classes.length > 0) output.writeAttributeEscaped("class", classes.join(" "));
  for (const name in attributes) {
    const written = name === "style" ? writtenStyles.attribute : name;
    if (attributes[name] !== null) output.writeAttributeEscaped(written, attributes[name]);
  }
  return output;
}
