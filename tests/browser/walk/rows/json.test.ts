/*
 * Takes the walk over the backends whose names begin with "json".
 */
import walkOver from "./walkOver";

walkOver("json");
