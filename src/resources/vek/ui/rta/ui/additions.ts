import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type ElementDesignTimeMetadata from "vek/ui/dt/ElementDesignTimeMetadata";
import OverlayRegistry from "vek/ui/dt/OverlayRegistry";
import type FormContainer from "vek/ui/layout/form/FormContainer";
import type FormElement from "vek/ui/layout/form/FormElement";
import type BaseCommand from "../command/BaseCommand";
import CommandFactory from "../command/CommandFactory";
import moveRow from "../command/moveRow";
import type { ChangeData } from "../controlAnalyzer/Base";
import simpleForms from "../util/simpleForms";

/**
 * The commands that bring the elements in behind the selected one. Run each before taking the next: it has to know
 * where things stand by then, or its undo would put them elsewhere.
 */
export default function* additions(changes: ChangeData[], block: Element, selected: Element): Generator<BaseCommand> {
  const findSelected = simpleForms.follow(selected);
  // What goes to one and the same place pushes the earlier ones on.
  const appends = (data: ChangeData) => data.changeType === "unhideControl" && simpleForms.isGroup(selected);
  for (const data of [...changes.filter((other) => !appends(other)).reverse(), ...changes.filter(appends)]) {
    for (const command of commandsFor(data, block, findSelected())) if (command) yield command;
  }
}

function* commandsFor(data: ChangeData, block: Element, selected: Element): Generator<BaseCommand | undefined> {
  const control = ElementRegistry.byId(data.controlId);
  if (data.changeType === "addField") {
    yield CommandFactory.getCommandFor(ElementRegistry.byId(data.selectorId) ?? block, "Add", {
      index: data.index,
      newControlId: data.newControlId,
      labels: [data.isNamedByService ? "" : data.fieldLabel],
      jsTypes: [data.jsType],
      fieldValues: [data.fieldValue],
      valuePropertys: [data.valueProperty],
    });
  } else if (data.changeType === "unstashControl" && control) {
    const settings = { parentAggregationName: data.parentAggregationName, index: data.iTargetIndex };
    yield CommandFactory.getCommandFor(control, "Unstash", settings);
  } else if (data.changeType === "unhideControl" && control) {
    const inSimpleForm = data.controlType === "SimpleForm";
    const findRow = () => (inSimpleForm ? control.getParent() : control) as FormElement;
    if (simpleForms.isRow(findRow())) yield moveBehind(findRow(), selected, block);
    // A row of a removed group is visible itself.
    if (inSimpleForm || !findRow().getVisible()) yield CommandFactory.getCommandFor(findRow(), "Unhide");
  }
}

function moveBehind(row: FormElement, selected: Element, block: Element): BaseCommand | undefined {
  const group = simpleForms.isRow(selected) ? (selected.getParent() as FormContainer) : selected;
  // A change can name a simple form's group only by its heading.
  const hasName = (own: Element) => !simpleForms.formOf(own) || simpleForms.captionOf(own);
  if (!simpleForms.isGroup(group) || !hasName(group) || !hasName(row.getParent() as Element)) return undefined;
  const rows: Element[] = group.getFormElements();
  const index = group === selected ? rows.length : rows.indexOf(selected) + 1;
  return moveRow(
    row,
    group,
    index,
    OverlayRegistry.getOverlay(block)?.getDesignTimeMetadata() as ElementDesignTimeMetadata,
  );
}
