import Utils from "./Utils";

/** What is published as `Swivla.UI`, besides the engine. */
export default { classPrefix: "", Utils };
