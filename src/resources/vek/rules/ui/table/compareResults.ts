import type { ResultParameter } from "./newRecords";

/** A column of a result, by the attribute that it is for. */
export interface ResultColumn {
  /** Its number. */
  column: number;
  id?: string;
  name: string;
  type?: string | null;
}

/** What has become of a result's attributes since a table was made. They are known by their ids, or else by their names. */
export default function compareResults(columns: ResultColumn[], attributes: ResultParameter[]) {
  const isOf = ({ id, name }: ResultColumn, attribute: ResultParameter) =>
    id && attribute.paramId ? id === attribute.paramId : name === attribute.name;
  const attributeOf = (column: ResultColumn) => attributes.find((attribute) => isOf(column, attribute));
  return {
    added: attributes.filter((attribute) => !columns.some((column) => isOf(column, attribute))),
    /** With their present names and types. */
    changed: columns.flatMap((column) => {
      const attribute = attributeOf(column);
      if (!attribute?.name) return [];
      const newType = attribute.businessDataType || column.type;
      const isSame = attribute.name === column.name && newType === column.type;
      return isSame ? [] : [{ ...column, newName: attribute.name, newType }];
    }),
    // Without any, the vocabulary rather lacks the whole result.
    gone: columns.filter((column) => attributes.length > 0 && !attributeOf(column)),
  };
}
