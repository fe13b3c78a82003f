import defineLibrary from "./defineLibrary";

/** The library's enumerations and data types. */
const library = {} as const;

export default defineLibrary({ name: "vek.ui.core" }, library);
