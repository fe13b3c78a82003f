import type Element from "vek/ui/core/Element";
import type AddSmart from "../command/AddSmart";
import type { FieldPlace } from "../command/AddSmart";
import type CommandFactory from "../command/CommandFactory";

const fieldRows = {
  /** The same paths give the same id, so a row that once showed them is found again. */
  createNewSmartFormGroupElementId: (smartForm: Element, paths: string[]): string =>
    `${smartForm.getId()}_${paths.map(fieldRows.toIdPart).join("-")}`,

  toIdPart: (path: string): string =>
    path.replaceAll("/", ".").replace(/[^\w.]/g, (mark) => `:${mark.charCodeAt(0).toString(16)}`),

  /** The command that adds one row with these fields; it has not run yet. */
  createNewAddFieldsCommand(
    smartForm: Element,
    group: Element,
    index: number,
    jsTypes: string[],
    labels: string[],
    valuePropertys: string[],
    fieldValues: string[],
    formerPlaces?: FieldPlace[],
  ): AddSmart {
    // By name, as the factory finds its commands: its analyzers use these utilities.
    const factory = vek.ui.requireSync<typeof CommandFactory>("vek/ui/rta/command/CommandFactory");
    const newControlId = fieldRows.createNewSmartFormGroupElementId(smartForm, fieldValues);
    const settings = { newControlId, index, jsTypes, labels, valuePropertys, fieldValues, formerPlaces };
    return factory.getCommandFor(group, "Add", settings) as AddSmart;
  },
};

export default fieldRows;
