import type { Value } from "../../../types";
import wordEntry from "../../messages/wordEntry";
import DateTime from "../../type/DateTime";
import type ODataModel from "../ODataModel";
import type { Entity } from "./records";

/** Values that are lost, for the user who has entered them: 'Phone "12", Contact "Ines"'. */
export default function describeEntries(model: ODataModel, key: string, { __metadata: _, ...members }: Entity): string {
  const describe = ([name, value]: [string, Value]) => {
    const annotation = (kind: string) => model.getProperty(`/${key}/${name}/#@vek:${kind}`) || undefined;
    const label: string = annotation("label") ?? name;
    const shown =
      (value as unknown) instanceof Date
        ? new DateTime(null, { displayFormat: annotation("display-format") }).formatValue(value, "string")
        : value;
    return wordEntry(model, name, label, shown);
  };
  return Object.entries(members).map(describe).join(", ");
}
