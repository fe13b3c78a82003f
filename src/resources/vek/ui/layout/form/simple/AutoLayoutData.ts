/*
 * Creates and removes layout data for a simple form's groups, rows, labels and fields, according
 * to the form's current layout. The ids of the data given to labels and fields are kept in
 * `ownIds`, which is how later calls tell it from the app's data. Groups and rows have their data
 * replaced outright. `distribute` then balances the field weights within a row, so it has to
 * follow changes to the row's fields.
 */
import type Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import VariantLayoutData from "vek/ui/core/VariantLayoutData";
import log from "vek.util.log";
import findLayoutData from "../../findLayoutData";
import FlowData from "../../ResponsiveFlowLayoutData";
import type FormContainer from "../FormContainer";
import type FormElement from "../FormElement";
import GridContainerData from "../GridContainerData";
import type SimpleForm from "../SimpleForm";

const ROW_WEIGHT = 8;
const LABEL_WEIGHT = 3;
const GROUP_MIN_WIDTH = 280;

const flowDataOf = (element: Element | null) => findLayoutData(element, FlowData);

/** The layout data that a simple form gives to its parts. What the app has given to a label or a field stays as it is. */
export default class AutoLayoutData {
  /**
   * Holds ids instead of objects, so data destroyed elsewhere does no harm: `destroy` finds
   * nothing under its id.
   */
  private readonly ownIds = new Set<string>();

  constructor(private readonly owner: SimpleForm) {}

  private get isFlowing(): boolean {
    return this.owner.getLayout() === "ResponsiveLayout";
  }

  private isOwn(data?: Element | null): boolean {
    return this.ownIds.has(data?.getId() ?? "");
  }

  /** Whether the app wants the field to begin a row. */
  startsRow(field: Element): boolean {
    // A line break in the form's own data doesn't count, as it says nothing about what the app
    // wants.
    const data = flowDataOf(field);
    return this.isFlowing && !this.isOwn(data) && Boolean(data?.getLinebreak());
  }

  giveToGroup(group: FormContainer): void {
    // The old data goes first in every case, so a layout without a branch below leaves the group
    // with none.
    group.destroyLayoutData();
    if (this.isFlowing) group.setLayoutData(new FlowData({ minWidth: GROUP_MIN_WIDTH }));
    else if (this.owner.getLayout() === "GridLayout") {
      group.setLayoutData(new GridContainerData({ halfGrid: this.owner.getMaxContainerCols() > 1 }));
    }
  }

  giveToRow(row: FormElement): void {
    row.destroyLayoutData();
    if (this.isFlowing) row.setLayoutData(new FlowData({ linebreak: true, margin: false }));
  }

  giveToLabel(label: Element): void {
    // A minimum width of 0 is passed as undefined, that is, as not set.
    if (!flowDataOf(label))
      this.give(label, { weight: LABEL_WEIGHT, minWidth: this.owner.getLabelMinWidth() || undefined });
  }

  giveToField(field: Element): void {
    this.give(field, { weight: ROW_WEIGHT - LABEL_WEIGHT });
  }

  private give(control: Element, settings: { weight: number; minWidth?: number; linebreakable?: boolean }): void {
    if (!this.isFlowing || this.isOwn(flowDataOf(control))) return;
    const present = control.getLayoutData();
    // A control has one place for layout data. Only a `VariantLayoutData` there can take the flow
    // data in addition; anything else is kept, and a warning is logged.
    if (present && !(present instanceof VariantLayoutData)) {
      const message = `ResponsiveFlowLayoutData can not be set on Field ${control.getId()}`;
      log.warning(message, "_createFieldLayoutData", "SimpleForm");
      return;
    }
    const data = new FlowData(settings);
    this.ownIds.add(data.getId());
    if (present) present.addMultipleLayoutData(data);
    else control.setLayoutData(data);
  }

  drop(control: Element): void {
    // `delete` returns true only for a registered id, so the app's data is neither destroyed nor
    // forgotten.
    for (const data of variantsOf(control)) if (this.ownIds.delete(data.getId())) data.destroy();
  }

  /** After a change of the layout. */
  renew(group: FormContainer): void {
    this.giveToGroup(group);
    for (const row of group.getFormElements()) {
      this.giveToRow(row);
      if (!this.isFlowing) continue;
      for (const control of row._getControls()) {
        // Has to come before giving, because a control that still has own data would be skipped
        // and keep its old values.
        this.drop(control);
        if (control === row.getLabelControl()) this.giveToLabel(control);
        else this.giveToField(control);
      }
    }
  }

  /** Shares the weight that the label and the app's data leave among the row's other fields. */
  distribute(row: FormElement): void {
    if (!this.isFlowing) return;
    const fields = row.getFields();
    const isSharing = (field: Control) => !flowDataOf(field) || this.isOwn(flowDataOf(field));
    const sharing = fields.filter(isSharing);
    // The label counts as fixed even when its data is the form's own.
    const fixed = [row.getLabelControl(), ...fields.filter((field) => !isSharing(field))];
    const available = fixed.reduce((left, control) => left - (flowDataOf(control)?.getWeight() ?? 0), ROW_WEIGHT);
    // With a label of 3, three fields share 5: the base is 1 and the remainder 2, so existing own
    // data gets 2, 2 and 1. If the fixed weights use up all 8, each field still gets 1, and the
    // negative remainder adds nothing.
    const weight = Math.max(Math.floor(available / sharing.length), 1);
    let remainder = available - weight * sharing.length;
    for (const field of sharing) {
      const data = flowDataOf(field);
      if (data) data.setWeight(remainder-- > 0 ? weight + 1 : weight);
      else this.give(field, { weight, linebreakable: field === fields[0] });
    }
  }

  /** The copies of another form's own data are this form's own. */
  adoptCopies(source: AutoLayoutData, original: Element, copy: Element): void {
    // Pairs the data by position, so the copy must still have its entries in the original's order.
    const originals = variantsOf(original);
    variantsOf(copy).forEach((data, index) => {
      if (source.isOwn(originals[index])) this.ownIds.add(data.getId());
    });
  }

  destroy(): void {
    for (const id of this.ownIds) ElementRegistry.byId(id)?.destroy();
    this.ownIds.clear();
  }
}

/**
 * Gives callers a list in each case: the variants, the single data object, or nothing.
 */
function variantsOf(control: Element): Element[] {
  const data = control.getLayoutData();
  if (data instanceof VariantLayoutData) return data.getMultipleLayoutData();
  return data ? [data] : [];
}
