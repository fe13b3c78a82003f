import type { Value } from "../../../types";
import type ODataModel from "../ODataModel";
import type { Entity } from "./records";

/** Values that are lost, for the user who has entered them: 'Phone "12", Contact "Ines"'. */
export default function describeEntries(model: ODataModel, key: string, { __metadata: _, ...members }: Entity): string {
  const describe = ([name, value]: [string, Value]) => {
    const label: string = model.getProperty(`/${key}/${name}/#@vek:label`) || name;
    return typeof value === "object" ? label : `${label} "${value}"`;
  };
  return Object.entries(members).map(describe).join(", ");
}
