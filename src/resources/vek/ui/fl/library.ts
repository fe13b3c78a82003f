/*
 * Loading this module switches on the applying of stored changes, then defines the library. Its
 * handler table names `vek.ui.core.Element`, so derived controls get these change types too.
 */
import defineLibrary from "vek/ui/core/defineLibrary";
import applyAtStart from "./applyAtStart";

applyAtStart();

export default defineLibrary(
  {
    name: "vek.ui.fl",
    dependencies: ["vek.ui.core"],
    description: "Vek Pelto library that stores the changes of key users and applies them to apps",
    extensions: {
      flChangeHandlers: {
        "vek.ui.core.Element": {
          hideControl: "default",
          unhideControl: "default",
          propertyChange: "default",
          propertyBindingChange: "default",
        },
      },
    },
  },
  {},
);
