/** The languages in which a view can be written. */
const ViewType = { JS: "JS", JSON: "JSON", XML: "XML" } as const;

declare global {
  interface VekTypes {
    "vek.ui.core.mvc.ViewType": keyof typeof ViewType;
  }
}

export default ViewType;
