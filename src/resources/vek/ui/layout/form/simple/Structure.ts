import type ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import Title from "vek/ui/core/Title";
import type Form from "../Form";
import FormContainer from "../FormContainer";
import FormElement from "../FormElement";
import type AutoLayoutData from "./AutoLayoutData";
import contentKinds from "./contentKinds";

const rowOf = (control: Element) => control.getParent() as FormElement;
/** Of a row or a heading. */
const groupOf = (part: Element) => part.getParent() as FormContainer;

/** Carries the changes of a simple form's flat list over to the groups and rows of its inner form. */
export default class Structure {
  /** Rows whose weights and visibility have to be looked at before the next drawing. */
  private readonly changedRows = new Set<FormElement>();

  constructor(
    private readonly form: Form,
    private readonly data: AutoLayoutData,
    /** Called for an entry that is being destroyed, while it still stands in its row or group. */
    private readonly onEntryEnding: (entry: Element) => void,
  ) {}

  mark(row: FormElement): void {
    this.changedRows.add(row);
  }

  markAll(): void {
    for (const group of this.form.getFormContainers()) for (const row of group.getFormElements()) this.mark(row);
  }

  updateMarked(): void {
    for (const row of this.changedRows) {
      // Its entries may have gone to other parents, past the simple form.
      if (!row.bIsDestroyed) this.dropIfEmpty(row);
      if (row.bIsDestroyed) continue;
      this.data.distribute(row);
      row.setVisible(row.getFields().some((field) => field.getVisible?.() !== false));
    }
    this.changedRows.clear();
  }

  /** @param follower The entry that is to come after the new one; none at the end of the list. */
  insert(entry: Element, follower?: Element): void {
    const kind = contentKinds.of(entry);
    if (kind === "heading") this.insertHeading(entry, follower);
    else if (kind === "label") this.insertLabel(entry as Control, follower);
    else this.insertField(entry as Control, follower);
  }

  private insertHeading(heading: Element, follower?: Element): void {
    const groups = this.form.getFormContainers();
    let group: FormContainer;
    if (!follower) group = this.createGroup(groups.length);
    else if (contentKinds.of(follower) === "heading") group = this.createGroup(groups.indexOf(groupOf(follower)));
    else if (contentKinds.flatten(this.form)[0] === follower) group = groupOf(rowOf(follower));
    else {
      const former = groupOf(rowOf(follower));
      const first = rowOf(follower)._getControls()[0] === follower ? rowOf(follower) : this.splitRow(follower);
      group = this.createGroup(groups.indexOf(former) + 1);
      for (const row of former.getFormElements().slice(former.indexOfFormElement(first))) group.addFormElement(row);
    }
    if (heading instanceof Title) group.setTitle(heading);
    else group.setToolbar(heading as Control);
  }

  private insertLabel(label: Control, follower?: Element): void {
    const kind = follower && contentKinds.of(follower);
    const joinsRow = follower && kind === "field" && rowOf(follower)._getControls()[0] === follower;
    let row: FormElement;
    if (!follower || kind === "heading") row = this.createRow(this.groupBefore(follower));
    else if (kind === "label") row = this.createRow(groupOf(rowOf(follower)), rowOf(follower));
    else row = joinsRow ? rowOf(follower) : this.splitRow(follower);
    if (!joinsRow) label.addStyleClass("vekUiFormLabel-CTX");
    this.mark(row.setLabel(label));
    this.data.giveToLabel(label);
  }

  private insertField(field: Control, follower?: Element): void {
    const kind = follower && contentKinds.of(follower);
    if (!follower || kind === "heading") {
      const group = this.groupBefore(follower);
      const last = !follower && this.data.startsRow(field) ? undefined : group.getFormElements().at(-1);
      (last ?? this.createRow(group)).addField(field);
    } else if (kind === "label") {
      const next = rowOf(follower);
      (rowBefore(next) ?? this.createRow(groupOf(next), next)).addField(field);
    } else {
      rowOf(follower).insertField(field, rowOf(follower).indexOfField(follower as Control));
    }
    this.mark(rowOf(field));
    this.data.giveToField(field);
  }

  remove(entry: Element): void {
    const kind = contentKinds.of(entry);
    if (kind === "heading") {
      this.dissolveGroup(groupOf(entry).setTitle(null).setToolbar(null));
      return;
    }
    const row = rowOf(entry);
    if (kind === "field") row.removeField(entry as Control);
    else this.moveFields(row.setLabel(null).getFields(), rowBefore(row));
    this.mark(row);
    this.dropIfEmpty(row);
  }

  private dropIfEmpty(row: FormElement): void {
    if (row._getControls().length > 0) return;
    const group = groupOf(row);
    row.destroy();
    if (group?.getFormElements().length === 0 && !contentKinds.headingOf(group)) group.destroy();
  }

  clear(): void {
    for (const group of this.form.getFormContainers()) {
      group.setTitle(null).setToolbar(null);
      for (const row of group.getFormElements()) row.setLabel(null).removeAllFields();
    }
    this.form.destroyFormContainers();
    this.changedRows.clear();
  }

  /** A group that has lost its heading joins the one before it, if there is one. */
  private dissolveGroup(group: FormContainer): void {
    const previous = this.form.getFormContainers()[this.form.indexOfFormContainer(group) - 1];
    if (!previous) return;
    const [first] = group.getFormElements();
    const last = previous.getFormElements().at(-1);
    if (first && last && !first.getLabel()) {
      this.moveFields(first.getFields(), last);
      first.destroy();
    }
    for (const row of group.getFormElements()) previous.addFormElement(row);
    group.destroy();
  }

  /** The field and those after it go into a new row below theirs. */
  private splitRow(field: Element): FormElement {
    const former = rowOf(field);
    const rows = groupOf(former).getFormElements();
    const row = this.createRow(groupOf(former), rows[rows.indexOf(former) + 1]);
    this.moveFields(former.getFields().slice(former.indexOfField(field as Control)), row);
    this.mark(former);
    return row;
  }

  private moveFields(fields: Control[], row?: FormElement): void {
    if (!row) return;
    for (const field of fields) row.addField(field);
    this.mark(row);
  }

  /** The group that ends at the heading, or with the list; it is made if there is none. */
  private groupBefore(heading?: Element): FormContainer {
    const groups = this.form.getFormContainers();
    return groups[(heading ? groups.indexOf(groupOf(heading)) : groups.length) - 1] ?? this.createGroup(0);
  }

  private createGroup(index: number): FormContainer {
    const group = this.watchEntries(new FormContainer());
    this.data.giveToGroup(group);
    this.form.insertFormContainer(group, index);
    return group;
  }

  private createRow(group: FormContainer, next?: FormElement): FormElement {
    const row = this.watchEntries(new FormElement({ visible: false }));
    this.data.giveToRow(row);
    if (next) group.insertFormElement(row, group.indexOfFormElement(next));
    else group.addFormElement(row);
    return row;
  }

  /** A destroyed entry takes its leave of its row or group only; the simple form would not hear of it. */
  private watchEntries<Holder extends ManagedObject>(holder: Holder): Holder {
    const removeChild = holder._removeChild.bind(holder);
    holder._removeChild = (child, name, suppress) => {
      const isEntry = ["title", "toolbar", "label", "fields"].includes(name ?? "");
      if (isEntry && child._bIsBeingDestroyed && !holder._bIsBeingDestroyed) this.onEntryEnding(child as Element);
      if (child.getParent() === holder) removeChild(child, name, suppress);
    };
    return holder;
  }
}

function rowBefore(row: FormElement): FormElement | undefined {
  return groupOf(row).getFormElements()[groupOf(row).indexOfFormElement(row) - 1];
}
