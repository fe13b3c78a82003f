/*
 * Takes the walk over the backends whose names begin with "v2".
 */
import walkOver from "./walkOver";

walkOver("v2");
