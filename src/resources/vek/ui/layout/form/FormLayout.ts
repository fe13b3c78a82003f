/*
 * Moves the focus among a form's fields by keyboard and folds its groups in the DOM. For a
 * navigation key, _locate finds the row and group around the event's control, a search picks a
 * node, and focus moves there and cancels the default action. The searches build on one another,
 * from groups to rows to fields, and take the first hit; _getDomRef decides whether a field can
 * take the focus. Nothing is remembered between events, as positions are worked out from the
 * form's aggregations each time. The arrow, home, end, top and bottom handlers work only while
 * bArrowKeySupport is on.
 */
import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type { FastNavigationEvent } from "vek/ui/core/input/fastNavigation";
import type LayoutData from "vek/ui/core/LayoutData";
import jQuery from "vek/ui/thirdparty/jquery";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import findLayoutData from "../findLayoutData";
import Form from "./Form";
import FormContainer from "./FormContainer";
import FormElement from "./FormElement";
import FormHelper from "./FormHelper";

interface FormLayout extends Declared<typeof FormLayout> {}

/** Where in a form a key was pressed. There is no row in a group's header. */
interface Place {
  /**
   * The direct child of the row or group, not the nested control that had the focus, so that
   * indexOfField can find it.
   */
  control: Control;
  row: FormElement | undefined;
  group: FormContainer;
  groupIndex: number;
  form: Form;
}

/**
 * Compared by exact class name, so a subclass of these is stretched like any other control.
 */
const PICTURES = ["vek.ui.commons.Image", "vek.m.Image"];

/** The node to focus. */
export type Found = HTMLElement | undefined;

/**
 * A negative index counts as 0, since slice would otherwise count it from the end. An index past
 * the end gives an empty list.
 */
const from = <One>(list: One[], index: number) => list.slice(Math.max(index, 0));
/**
 * The entries from the index back to the start. Of three entries, index 1 gives the second and
 * then the first, -1 gives none, and Infinity gives them all, last one first.
 */
const backFrom = <One>(list: One[], index: number) => list.slice(0, Math.max(index + 1, 0)).reverse();

/**
 * Later entries aren't searched after a hit, so the order of the list decides which field wins.
 */
function first<One>(list: One[], search: (entry: One) => Found): Found {
  for (const entry of list) {
    const found = search(entry);
    if (found) return found;
  }
  return undefined;
}

/** Shows a form's groups and rows one below the other, and moves the focus among them. The base of all form layouts. */
const FormLayout = defineClass("vek.ui.layout.form.FormLayout").extends(
  Control,
  {
    library: "vek.ui.layout",
    properties: { backgroundDesign: { type: "vek.ui.layout.BackgroundDesign", defaultValue: "Translucent" } },
  },
  {
    _getForm(): Form | undefined {
      const parent = this.getParent();
      return parent instanceof Form ? parent : undefined;
    },

    contentOnAfterRendering(_row: FormElement, control: Control): void {
      const node = control.getFocusDomRef();
      if (node && FormHelper.bArrowKeySupport) jQuery(node).data("vek.InNavArea", true);
    },

    /** Lets a field fill its cell. Pictures keep their proportions. */
    _stretch(control: Control): void {
      if (!PICTURES.includes(control.getMetadata().getName())) control.$().css("width", "100%");
    },

    _stretchIfAuto(control: Control): void {
      // A control without a width property is left alone, and an empty width counts as auto. A
      // width such as 50% stays as it was set.
      const width = control.getMetadata().hasProperty("width") ? control.getProperty("width") || "auto" : undefined;
      if (width === "auto") this._stretch(control);
    },

    toggleContainerExpanded(group: FormContainer): void {
      // The empty string removes the inline style, so that the stylesheet decides again how the
      // content is displayed.
      group.$("content").css("display", group.getExpanded() ? "" : "none");
    },

    /** This layout reads no layout data. */
    onLayoutDataChange(_event: ControlEvent): void {},

    getLayoutDataForElement<Data = LayoutData>(element: Element, className: string): Data | undefined {
      // A name that leads to no class gives undefined, before any layout data is read.
      const Class = vek.util.getObject(className) as { prototype: Data } | undefined;
      return Class && findLayoutData(element, Class);
    },

    getContainerRenderedDomRef(group: FormContainer): HTMLElement | null {
      return group.getDomRef();
    },

    getElementRenderedDomRef(row: FormElement): HTMLElement | null {
      return row.getDomRef();
    },

    /** The nearest row, group or form around a control, and its child that holds the control. */
    findElement(control: Control): { rootControl: Control; element: ManagedObject | undefined } {
      let child: ManagedObject = control;
      // The child stays one step behind the parent, so at a hit it is the direct child. For a
      // button within a box that is a row's field, rootControl is the box and element is the row.
      for (let parent = child.getParent(); parent; child = parent, parent = child.getParent()) {
        const isPart = parent instanceof FormElement || parent instanceof FormContainer || parent instanceof Form;
        if (isPart) return { rootControl: child as Control, element: parent };
      }
      return { rootControl: child as Control, element: undefined };
    },

    _locate(event: ControlEvent): Place | undefined {
      const { rootControl, element } = this.findElement(event.srcControl);
      const row = element instanceof FormElement ? element : undefined;
      // For a control in a group's toolbar, the element is the group itself and the row stays
      // undefined.
      const group = row ? row.getParent() : element;
      const form = this._getForm();
      // Controls in the form's own title or toolbar, or in another form nested in a field, have no
      // place here, and their keys are left alone.
      if (!form || !(group instanceof FormContainer) || group.getParent() !== form) return undefined;
      return { control: rootControl, row, group, groupIndex: form.indexOfFormContainer(group), form };
    },

    _move(event: ControlEvent, search: (place: Place) => Found): void {
      const place = this._locate(event);
      if (place) focus(event, search(place));
    },

    _moveByArrow(event: ControlEvent, search: (place: Place) => Found): void {
      if (FormHelper.bArrowKeySupport) this._move(event, search);
    },

    // Searches the rest of the row, then the rows after it, then later groups. From a header the
    // search starts with the group's first row.
    _findAfter({ control, row, group, groupIndex, form }: Place, tabOnly: boolean): Found {
      const found =
        (row && this.findNextFieldOfElement(row, row.indexOfField(control) + 1, tabOnly)) ??
        this.findFirstFieldOfNextElement(group, row ? group.indexOfFormElement(row) + 1 : 0, tabOnly);
      // From a header, a search without tabOnly ends with this group, even if it found nothing.
      if (found || !(row || tabOnly)) return found;
      if (!tabOnly) return this.findFirstFieldOfFirstElementInNextContainer(form, groupIndex + 1);
      const groups = from(form.getFormContainers(), groupIndex + 1);
      // A group's header comes before its rows in the tab order, so its first stop wins over the
      // fields.
      return first(groups, (next) => headerStops(next)[0] ?? this.findFirstFieldOfNextElement(next, 0, true));
    },

    // The mirror image of _findAfter, except that a header has no rows of its own group before it,
    // so from there the search goes straight to earlier groups.
    _findBefore({ control, row, group, groupIndex, form }: Place, tabOnly: boolean): Found {
      const found =
        (row && this.findPrevFieldOfElement(row, row.indexOfField(control) - 1, tabOnly)) ??
        (row && this.findLastFieldOfPrevElement(group, group.indexOfFormElement(row) - 1, tabOnly));
      if (found) return found;
      if (!tabOnly) return this.findLastFieldOfLastElementInPrevContainer(form, groupIndex - 1);
      // Going backwards, the rows come before the header, whose last stop counts only if no field
      // is found.
      const lastStop = (former: FormContainer) =>
        this.findLastFieldOfPrevElement(former, Infinity, true) ?? headerStops(former).at(-1);
      // Only a key pressed in a row may lead to the header of the same group.
      return (row && headerStops(group).at(-1)) ?? first(backFrom(form.getFormContainers(), groupIndex - 1), lastStop);
    },

    navigateForward(event: ControlEvent): void {
      this._move(event, (place) => this._findAfter(place, false));
    },

    navigateBack(event: ControlEvent): void {
      this._move(event, (place) => this._findBefore(place, false));
    },

    tabForward(event: ControlEvent): void {
      this._move(event, (place) => (isLeaving(place.control, event, 1) ? this._findAfter(place, true) : undefined));
    },

    tabBack(event: ControlEvent): void {
      this._move(event, (place) => (isLeaving(place.control, event, -1) ? this._findBefore(place, true) : undefined));
    },

    onvekright(event: ControlEvent): void {
      // In right-to-left languages the next field lies to the left, so the two directions change
      // places.
      if (FormHelper.bArrowKeySupport) this[Configuration.current.getRTL() ? "navigateBack" : "navigateForward"](event);
    },

    onvekleft(event: ControlEvent): void {
      if (FormHelper.bArrowKeySupport) this[Configuration.current.getRTL() ? "navigateForward" : "navigateBack"](event);
    },

    // From a header, down stays within the group and does nothing if the group has no usable
    // field.
    onvekdown(event: ControlEvent): void {
      this._moveByArrow(event, ({ control, row, group }) =>
        row ? this.findFieldBelow(control, row) : this.findFirstFieldOfNextElement(group, 0),
      );
    },

    onvekup(event: ControlEvent): void {
      this._moveByArrow(event, ({ control, row, form, groupIndex }) =>
        row ? this.findFieldAbove(control, row) : this.findLastFieldOfLastElementInPrevContainer(form, groupIndex - 1),
      );
    },

    // The current group is searched first and later ones only if it has no usable field; onvekend
    // falls back to earlier groups in the same manner.
    onvekhome(event: ControlEvent): void {
      this._moveByArrow(event, (at) => this.findFirstFieldOfFirstElementInNextContainer(at.form, at.groupIndex));
    },

    onvekend(event: ControlEvent): void {
      this._moveByArrow(event, (at) => this.findLastFieldOfLastElementInPrevContainer(at.form, at.groupIndex));
    },

    onvektop(event: ControlEvent): void {
      this._moveByArrow(event, ({ form }) => this.findFirstFieldOfForm(form));
    },

    onvekbottom(event: ControlEvent): void {
      this._moveByArrow(event, ({ form }) =>
        this.findLastFieldOfLastElementInPrevContainer(form, form.getFormContainers().length - 1),
      );
    },

    onvekexpand(event: ControlEvent): void {
      this._findGroupToFold(event)?.setExpanded(true);
    },

    onvekcollapse(event: ControlEvent): void {
      this._findGroupToFold(event)?.setExpanded(false);
    },

    /** In a text field the plus and minus keys type their signs. */
    _findGroupToFold(event: ControlEvent): FormContainer | undefined {
      const group = this._locate(event)?.group;
      return group?.getExpandable() && !event.target?.matches(":read-write") ? group : undefined;
    },

    // Skipping between groups doesn't depend on bArrowKeySupport.
    onvekskipforward(event: ControlEvent): void {
      this._move(event, (at) => this.findFirstFieldOfFirstElementInNextContainer(at.form, at.groupIndex + 1));
    },

    onvekskipback(event: ControlEvent): void {
      this._move(event, ({ form, groupIndex }) => this._findFirstFieldBefore(form, groupIndex));
    },

    onBeforeFastNavigationFocus(event: FastNavigationEvent): void {
      const form = this._getForm();
      // A source within this layout means a move from group to group; any other source means that
      // the focus is entering the form.
      if (dom.containsOrEquals(this.getDomRef(), event.source)) {
        // _locate reads srcControl, so it has to be set before the handler is called.
        event.srcControl = ElementRegistry.closest(event.source) as Control;
        this[event.forward ? "onvekskipforward" : "onvekskipback"](event);
      } else if (form) {
        // Forward enters at the form's first usable field, backward at the first field of the last
        // group that has one.
        focus(event, event.forward ? this.findFirstFieldOfForm(form) : this.findFirstFieldOfLastContainerOfForm(form));
      }
    },

    // Searches follow the form's structure, and pass over whatever can't take the focus at present: texts, disabled fields,
    // hidden rows, collapsed groups. `tabOnly` also passes over what Tab would not reach.

    /** @param end Which tab stop counts, of a field that holds several. */
    _getDomRef(field: Control, tabOnly?: boolean, end: "first" | "last" = "first"): Found {
      const node = field.getFocusDomRef();
      // Controls without a getEnabled method count as enabled.
      if (!node || (field as { getEnabled?(): boolean }).getEnabled?.() === false) return undefined;
      const stop = dom.tabbables(field.getDomRef()).at(end === "first" ? 0 : -1);
      // Going back by Tab enters a field at its far end: a box of three buttons is entered at the
      // third.
      if (tabOnly && end === "last" && stop) return stop;
      // If the field's own focus node won't do, a tab stop inside it takes its place. With none
      // there either, the result is undefined and the search passes on.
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
      return first(backFrom(group.getFormElements(), index), (row) =>
        this.findPrevFieldOfElement(row, Infinity, tabOnly),
      );
    },

    // The group at the index is searched too, so callers that want to leave the current one add 1.
    findFirstFieldOfFirstElementInNextContainer(form: Form, index: number, tabOnly?: boolean): Found {
      return first(from(form.getFormContainers(), index), (group) =>
        this.findFirstFieldOfNextElement(group, 0, tabOnly),
      );
    },

    // Looks at this one group and goes no further; _findFirstFieldBefore does the stepping. An
    // index outside the list gives undefined.
    findFirstFieldOfFirstElementInPrevContainer(form: Form, index: number): Found {
      const group = form.getFormContainers()[index];
      return group && this.findFirstFieldOfNextElement(group, 0);
    },

    // The group at the index is included here as well, so callers subtract 1 to leave the current
    // one.
    findLastFieldOfLastElementInPrevContainer(form: Form, index: number, tabOnly?: boolean): Found {
      const groups = backFrom(form.getFormContainers(), index);
      return first(groups, (group) => this.findLastFieldOfPrevElement(group, Infinity, tabOnly));
    },

    findFirstFieldOfForm(form: Form): Found {
      return this.findFirstFieldOfFirstElementInNextContainer(form, 0);
    },

    findFirstFieldOfLastContainerOfForm(form: Form): Found {
      return this._findFirstFieldBefore(form, form.getFormContainers().length);
    },

    /** The first field of the nearest group before the index that has one. */
    _findFirstFieldBefore(form: Form, index: number): Found {
      // The index itself is excluded: for 2, the groups at 1 and 0 are tried in that order.
      // Passing the number of groups therefore starts with the last one.
      const indexes = backFrom([...form.getFormContainers().keys()], index - 1);
      return first(indexes, (earlier) => this.findFirstFieldOfFirstElementInPrevContainer(form, earlier));
    },

    /** Where the up and down keys land in a row, coming from the control. */
    _findFieldInLineWith(_control: Control, row: FormElement): Found {
      // The column of the control plays no part here: the search begins with the row's first
      // field, whichever field the key was pressed in.
      return this.findNextFieldOfElement(row, 0);
    },

    // The row must stand in a group of a form, which _locate has checked before the arrow handlers
    // get here.
    findFieldBelow(control: Control, row: FormElement): Found {
      const group = row.getParent() as FormContainer;
      const form = group.getParent() as Form;
      const rows = from(group.getFormElements(), group.indexOfFormElement(row) + 1);
      return (
        first(rows, (later) => this._findFieldInLineWith(control, later)) ??
        this.findFirstFieldOfFirstElementInNextContainer(form, form.indexOfFormContainer(group) + 1)
      );
    },

    // Rows above in the same group are tried nearest first and entered at their first usable
    // field, while an earlier group is entered at its last.
    findFieldAbove(control: Control, row: FormElement): Found {
      const group = row.getParent() as FormContainer;
      const form = group.getParent() as Form;
      const rows = backFrom(group.getFormElements(), group.indexOfFormElement(row) - 1);
      return (
        first(rows, (earlier) => this._findFieldInLineWith(control, earlier)) ??
        this.findLastFieldOfLastElementInPrevContainer(form, form.indexOfFormContainer(group) - 1)
      );
    },
  },
);

/** Tab also leads to the buttons in a group's toolbar, and to the one that folds it: no other key opens a folded group. */
function headerStops(group: FormContainer): HTMLElement[] {
  // A toolbar takes the place of the title that holds the expander, so the button counts only
  // without one.
  const header = (group.getToolbar() ?? group._oExpandButton)?.getDomRef();
  // The header node is tested as well, since the expander is itself a tab stop. A header that
  // hasn't been rendered has no stops.
  return header ? [header, ...dom.tabbables(header)].filter(dom.isTabbable) : [];
}

/**
 * Without a node the default action stays, so Tab can still leave the form in the browser's own
 * way.
 */
function focus(event: ControlEvent, node: Found): void {
  if (!node) return;
  dom.focus(node);
  // Otherwise the browser would carry out its own move for the key, and Tab would go one stop too
  // far.
  event.preventDefault();
}

/** A field with several tab stops, such as a box of buttons, keeps the focus until its last one. */
function isLeaving(control: Control, event: ControlEvent, step: 1 | -1): boolean {
  const stops = dom.tabbables(control.getDomRef());
  const index = stops.indexOf(event.target);
  // An event that is already cancelled is left alone, and a target that is no stop counts as
  // leaving. With three buttons, Tab on the second finds a stop at index 2 and stays in the box;
  // going back from the first looks at index -1, finds nothing and leaves.
  return !event.isDefaultPrevented() && (index < 0 || !stops[index + step]);
}

declare global {
  interface VekTypes {
    "vek.ui.layout.form.FormLayout": FormLayout;
  }
}

export default FormLayout;
