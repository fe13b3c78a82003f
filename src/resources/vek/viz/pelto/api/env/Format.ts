import Environment from "../../../api/env/Format";

/** The second name of `vek.viz.api.env.Format`. */
const Format = Environment;

export default Format;
