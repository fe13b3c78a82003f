/** Marks a class as a context of the runtime services. */
class rtsVocaContextBaseLib {}

export default { lib: { rtsVocaContextBaseLib } };
