/**
 * Tells design tools which element inside the inner page holds the content.
 */
export default { aggregations: { content: { domRef: ":vek-domref > .vekMPage > section" } } };
