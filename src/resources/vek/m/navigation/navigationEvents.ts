const parameters = {
  from: { type: "vek.ui.core.Control" },
  fromId: { type: "string" },
  to: { type: "vek.ui.core.Control" },
  toId: { type: "string" },
  /** "to", "back", "backToPage" or "backToTop". */
  direction: { type: "string" },
} as const;

/** The declarations of the two events around a navigation. */
export default { before: { parameters, allowPreventDefault: true }, after: { parameters } } as const;
