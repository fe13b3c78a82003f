type Mode = VekTypes["vek.m.ListMode"];

/** What the modes of a list mean. */
export default {
  /** Whether a row's mode control stands before its content (-1), after it (1) or nowhere. */
  order: { None: 0, Delete: 1, MultiSelect: -1, SingleSelect: 1, SingleSelectLeft: -1, SingleSelectMaster: 0 },
  selects: (mode: Mode): boolean => mode !== "None" && mode !== "Delete",
  selectsOne: (mode: Mode): boolean => mode.startsWith("SingleSelect"),
};
