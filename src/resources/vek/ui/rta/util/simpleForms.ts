import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import ElementUtil from "vek/ui/dt/ElementUtil";
import type FormContainer from "vek/ui/layout/form/FormContainer";
import type SimpleForm from "vek/ui/layout/form/SimpleForm";

const is = (element: Element | null | undefined, name: string) =>
  ElementUtil.isInstanceOf(element, `vek.ui.layout.form.${name}`);

/** A simple form makes its groups and rows anew whenever its content changes. Only their titles and labels last. */
const simpleForms = {
  isRow: (element?: Element): boolean => is(element, "FormElement"),

  isGroup: (element?: Element): element is FormContainer => is(element, "FormContainer"),

  /** The simple form that the element is, or whose inner form, group or row it is. */
  formOf(element: Element | null | undefined): SimpleForm | undefined {
    if (is(element, "SimpleForm")) return element as SimpleForm;
    // Not their subclasses: a smart form may be one of a simple form's fields.
    const isInner = /^vek\.ui\.layout\.form\.Form(Container|Element)?$/.test(element?.getMetadata().getName() ?? "");
    return isInner ? simpleForms.formOf(element?.getParent() as Element | null) : undefined;
  },

  /** A row's label, or a group's title or toolbar. */
  captionOf(part: Element): Element | undefined {
    const names = simpleForms.isGroup(part) ? ["title", "toolbar"] : simpleForms.isRow(part) ? ["label"] : [];
    return names.flatMap((name) => ElementUtil.getAggregation(part, name))[0];
  },

  /** The function that finds the element later, or its successor: undo and redo make controls anew too. */
  follow(element: Element): () => Element {
    const caption = simpleForms.formOf(element) && simpleForms.captionOf(element);
    return () => {
      const found = ElementRegistry.byId((caption ?? element).getId());
      return (caption ? (found?.getParent() as Element | null | undefined) : found) ?? element;
    };
  },
};

export default simpleForms;
