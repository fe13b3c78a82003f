/**
 * Marks the `customData` aggregation as ignored in the design-time metadata.
 */
export default { aggregations: { customData: { ignore: true } } };
