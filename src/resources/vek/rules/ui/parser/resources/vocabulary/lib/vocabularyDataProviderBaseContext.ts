/** Marks a class as a context of the data provider. */
class vocaDataProviderBaseContextLib {}

export default { lib: { vocaDataProviderBaseContextLib } };
