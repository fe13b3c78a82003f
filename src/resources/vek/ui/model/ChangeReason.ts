/** Why a binding fires its change or refresh event. */
const ChangeReason = {
  Sort: "sort",
  Filter: "filter",
  Change: "change",
  Context: "context",
  Refresh: "refresh",
  Expand: "expand",
  Collapse: "collapse",
  Remove: "remove",
  Add: "add",
  Binding: "binding",
} as const;
type ChangeReason = (typeof ChangeReason)[keyof typeof ChangeReason];

export default ChangeReason;
