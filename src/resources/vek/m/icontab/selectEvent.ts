/** The event of a header and of its bar; `item` and `key` repeat the other two. */
export default {
  parameters: {
    selectedItem: { type: "vek.m.IconTabFilter" },
    selectedKey: { type: "string" },
    item: { type: "vek.m.IconTabFilter" },
    key: { type: "string" },
  },
} as const;
