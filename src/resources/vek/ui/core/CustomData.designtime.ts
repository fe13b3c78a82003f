export default { aggregations: { customData: { ignored: true } } };
