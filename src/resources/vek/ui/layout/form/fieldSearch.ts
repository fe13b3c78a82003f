/*
 * Finds the DOM node that should take the focus when the user moves through a form by key. The
 * searches go down level by level, from form to group to row, until `_getDomRef` accepts or
 * refuses a single field. An undefined result means that nothing there can take the focus, so
 * `first` tries the next candidate. Nothing is stored, and the focus itself is not moved here.
 */
import type Control from "vek/ui/core/Control";
import dom from "vek.util.dom";
import type Form from "./Form";
import type FormContainer from "./FormContainer";
import type FormElement from "./FormElement";

/** The node to focus. */
export type Found = HTMLElement | undefined;

/**
 * The clamp matters because `slice` counts a negative index from the end of the list.
 */
const from = <Entry>(list: Entry[], index: number) => list.slice(Math.max(index, 0));
/**
 * Runs from the index, itself included, to the start: index 2 gives entries 2, 1, 0, and -1 gives
 * none. Infinity takes the whole list.
 */
const backFrom = <Entry>(list: Entry[], index: number) => list.slice(0, Math.max(index + 1, 0)).reverse();

function first<Entry>(list: Entry[], search: (entry: Entry) => Found): Found {
  for (const entry of list) {
    const found = search(entry);
    if (found) return found;
  }
  return undefined;
}

/**
 * The searches of a form layout. They follow the form's structure, and pass over whatever can't take the focus at
 * present: texts, disabled fields, hidden rows, collapsed groups. `tabOnly` also passes over what Tab would not reach.
 */
const fieldSearch = {
  /** @param end Which tab stop counts, of a field that holds several. */
  _getDomRef(field: Control, tabOnly?: boolean, end: "first" | "last" = "first"): Found {
    const node = field.getFocusDomRef();
    if (!node || (field as { getEnabled?(): boolean }).getEnabled?.() === false) return undefined;
    // A field may hold several tab stops, such as an input with a button. The chosen one also
    // stands in when the field's own focus node can't take the focus.
    const stop = dom.tabbables(field.getDomRef()).at(end === "first" ? 0 : -1);
    // Going backwards by Tab, the last stop wins even if the main node is tabbable, so that no
    // stop within the field is skipped.
    if (tabOnly && end === "last" && stop) return stop;
    return (tabOnly ? dom.isTabbable(node) : dom.isFocusable(node)) ? node : stop;
  },

  findNextFieldOfElement(row: FormElement, index: number, tabOnly?: boolean): Found {
    return first(from(row.getFields(), index), (field) => this._getDomRef(field, tabOnly));
  },

  findPrevFieldOfElement(row: FormElement, index: number, tabOnly?: boolean): Found {
    return first(backFrom(row.getFields(), index), (field) => this._getDomRef(field, tabOnly, "last"));
  },

  findFirstFieldOfNextElement(group: FormContainer, index: number, tabOnly?: boolean): Found {
    return first(from(group.getFormElements(), index), (row) => this.findNextFieldOfElement(row, 0, tabOnly));
  },

  findLastFieldOfPrevElement(group: FormContainer, index: number, tabOnly?: boolean): Found {
    // Infinity stands for the end of the row, whatever its number of fields.
    return first(backFrom(group.getFormElements(), index), (row) =>
      this.findPrevFieldOfElement(row, Infinity, tabOnly),
    );
  },

  findFirstFieldOfFirstElementInNextContainer(form: Form, index: number, tabOnly?: boolean): Found {
    return first(from(form.getFormContainers(), index), (group) => this.findFirstFieldOfNextElement(group, 0, tabOnly));
  },

  findFirstFieldOfFirstElementInPrevContainer(form: Form, index: number): Found {
    // Looks at this one group alone, without trying its neighbours; an index outside the list
    // gives undefined.
    const group = form.getFormContainers()[index];
    return group && this.findFirstFieldOfNextElement(group, 0);
  },

  findLastFieldOfLastElementInPrevContainer(form: Form, index: number, tabOnly?: boolean): Found {
    const groups = backFrom(form.getFormContainers(), index);
    return first(groups, (group) => this.findLastFieldOfPrevElement(group, Infinity, tabOnly));
  },

  findFirstFieldOfForm(form: Form): Found {
    return this.findFirstFieldOfFirstElementInNextContainer(form, 0);
  },

  findFirstFieldOfLastContainerOfForm(form: Form): Found {
    // The length is one past the last group, and the search begins just before it.
    return this._findFirstFieldBefore(form, form.getFormContainers().length);
  },

  /** The first field of the nearest group before the index that has one. */
  _findFirstFieldBefore(form: Form, index: number): Found {
    // Works on indexes instead of groups because the search it calls takes an index.
    const indexes = backFrom([...form.getFormContainers().keys()], index - 1);
    return first(indexes, (earlier) => this.findFirstFieldOfFirstElementInPrevContainer(form, earlier));
  },

  /** Where the up and down keys land in a row, coming from the control. */
  _findFieldInLineWith(_control: Control, row: FormElement): Found {
    return this.findNextFieldOfElement(row, 0);
  },

  findFieldBelow(control: Control, row: FormElement): Found {
    const group = row.getParent() as FormContainer;
    const form = group.getParent() as Form;
    // Starts after the current row, which must not be found again. Once the group's rows are used
    // up, the following groups are searched.
    const rows = from(group.getFormElements(), group.indexOfFormElement(row) + 1);
    return (
      first(rows, (later) => this._findFieldInLineWith(control, later)) ??
      this.findFirstFieldOfFirstElementInNextContainer(form, form.indexOfFormContainer(group) + 1)
    );
  },

  findFieldAbove(control: Control, row: FormElement): Found {
    const group = row.getParent() as FormContainer;
    const form = group.getParent() as Form;
    // For the first row the index is -1, which leaves no rows here, so the search moves straight
    // on to the last field of the groups before.
    const rows = backFrom(group.getFormElements(), group.indexOfFormElement(row) - 1);
    return (
      first(rows, (earlier) => this._findFieldInLineWith(control, earlier)) ??
      this.findLastFieldOfLastElementInPrevContainer(form, form.indexOfFormContainer(group) - 1)
    );
  },
};

export default fieldSearch;
