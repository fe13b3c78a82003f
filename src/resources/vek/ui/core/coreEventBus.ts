import EventBus from "./EventBus";

/** The page's event bus, which `Core.getEventBus` gives. */
export default new EventBus();
