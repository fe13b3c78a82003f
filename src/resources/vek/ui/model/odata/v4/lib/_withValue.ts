import type { Value, Values } from "../../../types";

/** A copy of the record with the value at the end of the path, step by step; all that lies beside the path is shared. */
const withValue = (record: Values | null | undefined, [name, ...rest]: string[], value: Value): Values => ({
  ...record,
  [name]: rest.length ? withValue(record?.[name], rest, value) : value,
});

export default withValue;
