/*
 * Provides the text lookup for vek.ui.rta, after loading its library module.
 */
import "./library";
import textsOf from "vek/ui/core/textsOf";

export default textsOf("vek.ui.rta");
