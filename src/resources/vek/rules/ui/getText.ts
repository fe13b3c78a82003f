import textsOf from "vek/ui/core/textsOf";

export default textsOf("vek.rules.ui.i18n");
