import type ElementDesignTimeMetadata from "vek/ui/dt/ElementDesignTimeMetadata";
import type FormContainer from "vek/ui/layout/form/FormContainer";
import type FormElement from "vek/ui/layout/form/FormElement";
import simpleForms from "../util/simpleForms";
import type BaseCommand from "./BaseCommand";
import CommandFactory from "./CommandFactory";

/**
 * The command that puts a row in front of the one that has the index now.
 * @param metadata Of the simple form, or else of the group.
 */
export default function moveRow(
  row: FormElement,
  group: FormContainer,
  index: number,
  metadata: ElementDesignTimeMetadata | null | undefined,
): BaseCommand | undefined {
  const former = row.getParent() as FormContainer;
  const form = simpleForms.formOf(row);
  const sourceIndex = former.indexOfFormElement(row);
  const targetIndex = former === group && sourceIndex < index ? index - 1 : index;
  const sideOf = (parent: FormContainer) => ({
    parent,
    aggregation: "formElements",
    publicAggregation: form ? "form" : "formElements",
    ...(form && { publicParent: form }),
  });
  const settings = {
    movedElements: [{ element: row, sourceIndex, targetIndex }],
    source: sideOf(former),
    target: sideOf(group),
  };
  return CommandFactory.getCommandFor(form ?? former, "Move", settings, metadata);
}
