import type Element from "vek/ui/core/Element";
import FormContainer from "../form/FormContainer";
import FormElement from "../form/FormElement";
import contentKinds from "../form/simple/contentKinds";

/** A simple form's groups and rows get new ids each time, so changes name their headings and labels. */
export default function stableElement(element?: Element): Element | undefined {
  if (element instanceof FormContainer) return contentKinds.headingOf(element);
  return element instanceof FormElement ? (element.getLabelControl() ?? undefined) : element;
}
