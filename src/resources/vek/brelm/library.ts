import defineLibrary from "vek/ui/core/defineLibrary";

// A shell that the page already has keeps its place: the modules here load only where a name is still free.
export default defineLibrary(
  { name: "vek.brelm", dependencies: ["vek.ui.core"], description: "A local stand-in of the launchpad shell" },
  {},
);
