import type FormElement from "./FormElement";

/** A label that was given as a text is no child of the row, and still belongs to its area. */
export default { aggregations: { label: { domRef: (row: FormElement) => row.getLabelControl()?.getDomRef() } } };
