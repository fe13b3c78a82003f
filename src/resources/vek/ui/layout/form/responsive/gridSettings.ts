const int = (defaultValue: number) => ({ type: "int", defaultValue }) as const;

/** The properties that the responsive grid layout and the simple form have in common. */
export default {
  /** Columns, of twelve, that a label takes; with 12 it stands above its fields. For XL, -1 means "as for L". */
  ...{ labelSpanXL: int(-1), labelSpanL: int(4), labelSpanM: int(3), labelSpanS: int(12) },
  /** Takes `labelSpanL` where groups stand side by side and `labelSpanM` where they don't, whatever the size. */
  adjustLabelSpan: { type: "boolean", defaultValue: true },
  /** Columns left empty at the end of each row. */
  ...{ emptySpanXL: int(-1), emptySpanL: int(0), emptySpanM: int(0), emptySpanS: int(0) },
  /** Groups side by side. For XL, 0 means "as for L". */
  ...{ columnsXL: int(0), columnsL: int(2), columnsM: int(1) },
  /** Whether an only group takes the whole width instead of one column. */
  singleContainerFullSize: { type: "boolean", defaultValue: true },
  /** In pixels: the width above which each size begins. */
  ...{ breakpointXL: int(1440), breakpointL: int(1024), breakpointM: int(600) },
} as const;
