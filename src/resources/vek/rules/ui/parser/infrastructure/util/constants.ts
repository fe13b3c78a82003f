import plainObjects from "./plainObjects";

const lib = {
  CONDITION_DATA_TYPE: "Condition",
  CONDITION_LENGTH: "5000",
  DELTA_TYPE_OP: plainObjects.ofNames(["CREATE", "UPDATE", "DELETE"]),
  SQL_TYPES: plainObjects.ofNames([
    "CHAR",
    "NVARCHAR",
    "VARCHAR",
    "ALPHANUM",
    "SHORTTEXT",
    "DATE",
    "TIME",
    "TIMESTAMP",
    "LONGDATE",
    "SECONDDATE",
    "INTEGER",
    "BIGINT",
    "DECIMAL",
    "SMALLDECIMAL",
    "REAL",
    "DOUBLE",
    "SMALLINT",
    "TINYINT",
  ]),
  JSON_PATH_ROOT: "$",
} as const;

export default { lib };
