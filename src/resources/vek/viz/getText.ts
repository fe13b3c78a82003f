/*
 * Looks up the texts that belong to the vek.viz library.
 */
import textsOf from "vek/ui/core/textsOf";

const getText = textsOf("vek.viz");

export default getText;
