import type Model from "vek/ui/model/Model";

/**
 * The key of a row's cell in a column, or undefined: a row that was made while others have added a column lacks that cell
 * for a moment.
 */
export default function cellOf(model: Model, rowKey: string | undefined, colId: number): string | undefined {
  const keys: string[] = (rowKey && model.getProperty(`/${rowKey}/Cells`)) || [];
  const isMeant = (key?: string) => !!key && model.getProperty(`/${key}/ColId`) === colId;
  return isMeant(keys[colId - 1]) ? keys[colId - 1] : keys.find(isMeant);
}
