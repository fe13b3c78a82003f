import type Element from "vek/ui/core/Element";
import Title from "vek/ui/core/Title";
import type Form from "../Form";
import type FormContainer from "../FormContainer";

/** What the entries of a simple form's flat list stand for. */
const contentKinds = {
  of(entry: Element): "heading" | "label" | "field" {
    const metadata = entry.getMetadata();
    if (entry instanceof Title || metadata.isInstanceOf("vek.ui.core.Toolbar")) return "heading";
    return metadata.isInstanceOf("vek.ui.core.Label") ? "label" : "field";
  },

  headingOf(group: FormContainer): Element | undefined {
    const title = group.getTitle();
    return (title instanceof Title ? title : group.getToolbar()) ?? undefined;
  },

  /** The flat list that a form reads as. */
  flatten: (form: Form): Element[] =>
    form
      .getFormContainers()
      .flatMap((group) =>
        [contentKinds.headingOf(group) ?? [], ...group.getFormElements().map((row) => row._getControls())].flat(),
      ),
};

export default contentKinds;
