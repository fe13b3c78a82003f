import ClientModel from "vek/ui/model/ClientModel";
import type Context from "vek/ui/model/Context";
import type { RowObject } from "../drawingRecords";

/**
 * The object of a row or a relationship, with a list of shape data under each of the names. A client's model gives its
 * own objects. A service's entities are copied, since the chart writes into what it draws.
 */
export default function readRow(context: Context | null | undefined, dataNames: string[] = []): RowObject | undefined {
  const object = context?.getObject();
  if (!context || !object || typeof object !== "object") return undefined;
  const model = context.getModel();
  if (model instanceof ClientModel) return object;
  const row = { ...object };
  for (const name of dataNames) {
    const held = context.getProperty(name);
    const entities = Array.isArray(held)
      ? held.map((key) => (typeof key === "string" ? model.getProperty(`/${key}`) : key))
      : [];
    row[name] = entities.flatMap((entity) => (entity ? { ...entity } : []));
  }
  return row;
}
