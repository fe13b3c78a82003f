/*
 * Maps business data types to column types and back through one table. The two directions are not
 * inverse: several column types are read as one business type, while TimeSpan and Boolean have a
 * column but never result from reading one. A type that the table lacks throws in both directions.
 */
import zelkException from "../../../infrastructure/errorHandling/zelkException";
import utilConstants from "../../../infrastructure/util/constants";
import plainObjects from "../../../infrastructure/util/plainObjects";

const { ZelkException } = zelkException.lib;
const SQL = utilConstants.lib.SQL_TYPES;

/** For each business type: the column that holds it, and the column types that are read as it. */
const TYPES: Record<string, { column: string; readFrom: string[] }> = {
  Number: {
    column: `${SQL.DECIMAL}(32,6)`,
    readFrom: [SQL.TINYINT, SQL.SMALLINT, SQL.INTEGER, SQL.BIGINT, SQL.SMALLDECIMAL, SQL.DECIMAL, SQL.REAL, SQL.DOUBLE],
  },
  String: {
    column: `${SQL.NVARCHAR}(5000)`,
    readFrom: [SQL.CHAR, SQL.VARCHAR, SQL.NVARCHAR, SQL.ALPHANUM, SQL.SHORTTEXT],
  },
  TimeSpan: { column: SQL.INTEGER, readFrom: [] },
  Timestamp: { column: SQL.TIMESTAMP, readFrom: [SQL.TIMESTAMP, SQL.SECONDDATE] },
  Boolean: { column: SQL.TINYINT, readFrom: [] },
  Date: { column: SQL.DATE, readFrom: [SQL.DATE] },
  Time: { column: SQL.TIME, readFrom: [SQL.TIME] },
};

/** Translates between business data types and the types of columns. */
class utilsBaseLib {
  getKelvoDataType(businessDataType: string): string {
    const type = plainObjects.get(TYPES, businessDataType);
    if (!type) throw new ZelkException(`getKelvoDataType: Unsupported column type= '${businessDataType}'`);
    return type.column;
  }

  getBusinessDataType(columnType: string | undefined): string {
    // The whole name is compared, in upper case, so a column type must come without length or
    // precision. Undefined becomes text here and ends in the exception below.
    const name = String(columnType).toUpperCase();
    const type = Object.keys(TYPES).find((key) => TYPES[key].readFrom.includes(name));
    if (!type) throw new ZelkException(`getBusinessDataType: Unsupported column type= '${columnType}'`);
    return type;
  }

  convertBooleanToTinyInt(value: unknown): "1" | "0" {
    // Only true and the exact text `true` give "1"; the number 1, `TRUE` and undefined give "0".
    return value === true || value === "true" ? "1" : "0";
  }
}

export default { lib: { utilsBaseLib } };
