import defineLibrary from "vek/ui/core/defineLibrary";

export default defineLibrary({ name: "vek.ui.fl", dependencies: ["vek.ui.core"] }, {});
