/*
 * Finds the node for a group's rows: the group's own, else the one its layout rendered, else an
 * empty group's title.
 */
import type FormContainer from "./FormContainer";

export default {
  aggregations: {
    formElements: {
      domRef(group: FormContainer): HTMLElement | null | undefined {
        const node = group.getDomRef() ?? group.getRenderedDomRef();
        if (node || group.getFormElements().length > 0) return node;
        const title = group.getTitle();
        return typeof title === "string" ? undefined : title?.getDomRef();
      },
    },
  },
};
