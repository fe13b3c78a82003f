import ClientModel from "vek/ui/model/ClientModel";
import type Context from "vek/ui/model/Context";
import type { Datum, RowObject } from "../drawingRecords";

/**
 * The object of a row or a relationship, with a list of shape data under each of the names. A client's model gives its
 * own objects. A service's entities are copied, since the chart writes into what it draws.
 */
export default function readRow(context: Context | null | undefined, dataNames: string[] = []): RowObject | undefined {
  const object = context?.getObject();
  if (!context || !object || typeof object !== "object") return undefined;
  const model = context.getModel();
  if (model instanceof ClientModel) return object;
  const key = model.keyOf(context);
  const row = copy(object, typeof key === "string" ? key : context.getPath());
  for (const name of dataNames) {
    const held = context.getProperty(name);
    const entries: unknown[] = Array.isArray(held) ? held : [];
    row[name] = entries.flatMap((entry) => {
      const path = typeof entry === "string" ? `/${entry}` : undefined;
      const entity = path ? model.getProperty(path) : entry;
      return entity ? copy(entity, path) : [];
    });
  }
  return row;
}

/** Services have other names for their keys. A place in the list would be another entity's after the next read. */
const copy = (entity: Datum, path?: string): Datum => ({ ...entity, id: entity.id ?? path });
