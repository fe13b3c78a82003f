import textsOf from "vek/ui/core/textsOf";
import "./library";

export default textsOf("vek.ui.generic.app");
