import EventProvider from "vek/ui/base/EventProvider";

/**
 * Where the Core's events are fired: ThemeChanged, LibraryChanged, LocalizationChanged and UIUpdated. Events that bubble
 * out of a UI area, such as validationError, end here too.
 */
export default new EventProvider();
