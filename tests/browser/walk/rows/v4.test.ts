/*
 * Takes the walk over the backends whose names begin with "v4".
 */
import walkOver from "./walkOver";

walkOver("v4");
