/** The event that tells of a changed element. A changed property or binding brings no parameters. */
export default {
  parameters: {
    type: { type: "string" },
    name: { type: "string" },
    value: { type: "any" },
    oldValue: { type: "any" },
    target: { type: "vek.ui.core.Element" },
  },
} as const;
