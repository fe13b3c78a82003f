import defineLibrary from "vek/ui/core/defineLibrary";
import enumeration, { type LibraryTypes } from "vek/ui/core/enumeration";

const types = {
  ThreeColumnLayoutType: enumeration("EndColumnEmphasized", "MidColumnEmphasized"),
};

declare global {
  interface VekTypes extends LibraryTypes<"vek.qiv", typeof types> {}
}

export default defineLibrary(
  { name: "vek.qiv", dependencies: ["vek.ui.core", "vek.m"], description: "Vek Pelto library: vek.qiv" },
  types,
);
