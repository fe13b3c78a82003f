import Element from "vek/ui/core/Element";

/** Where the caption of a smart form, a group or a row is kept: in a control of its own, or as a text. */
export default function captionOf(part: Element): [holder: Element, setting: string] {
  const metadata = part.getMetadata();
  const name = metadata.hasAggregation("title") ? "title" : "label";
  const given = part.getAggregation(name);
  if (given instanceof Element) return [given, "text"];
  return [part, given || part.isBound(name) || !metadata.hasProperty("label") ? name : "label"];
}
