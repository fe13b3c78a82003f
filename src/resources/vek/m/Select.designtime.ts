/** The items are shown on the select's own root element. */
export default { aggregations: { items: { domRef: ":vek-domref" } } };
