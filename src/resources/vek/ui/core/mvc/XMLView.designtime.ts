/**
 * Design-time metadata that locates the content aggregation through the selector ":vek-domref".
 */
export default { aggregations: { content: { domRef: ":vek-domref" } } };
