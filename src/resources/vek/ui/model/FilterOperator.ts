const FilterOperator = {
  EQ: "EQ",
  NE: "NE",
  LT: "LT",
  LE: "LE",
  GT: "GT",
  GE: "GE",
  BT: "BT",
  Contains: "Contains",
  StartsWith: "StartsWith",
  EndsWith: "EndsWith",
} as const;
type FilterOperator = keyof typeof FilterOperator;

export default FilterOperator;
