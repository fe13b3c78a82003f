/*
 * Builds the attach, detach and fire functions for a fixed list of event names and passes each
 * call on to the shared `coreEvents`, with the event's name put in front of the arguments. Three
 * general functions that take the name from the caller are added by hand.
 */
import type { AttachArguments, DetachArguments } from "vek/ui/base/EventProvider";
import strings from "vek.util.strings";
import coreEvents from "../coreEvents";

const EVENTS = [
  ...(["ThemeChanged", "LibraryChanged", "LocalizationChanged", "UIUpdated"] as const),
  ...(["formatError", "parseError", "validationError", "validationSuccess"] as const),
];

type Name = Capitalize<(typeof EVENTS)[number]>;
type Accessors = Record<`attach${Name}`, <This>(this: This, ...given: AttachArguments) => This> &
  Record<`detach${Name}`, <This>(this: This, ...given: DetachArguments) => This> &
  Record<`fire${Name}`, <This>(this: This, parameters?: object) => This>;

const accessors: Record<string, unknown> = {};
for (const event of EVENTS) {
  for (const verb of ["attach", "detach", "fire"] as const) {
    // Only the function's name is capitalised: `attachFormatError` still works on the event
    // `formatError`.
    accessors[verb + strings.charToUpperCase(event)] = function (this: unknown, ...given: unknown[]) {
      Reflect.apply(coreEvents[`${verb}Event`], coreEvents, [event, ...given]);
      // The caller's object comes back for chaining, not what `coreEvents` returned.
      return this;
    };
  }
}

/** The Core's operations for its events: `attachThemeChanged`, `fireUIUpdated` and so on. */
const eventAccessors = {
  ...(accessors as Accessors),
  attachEvent: (id: string, ...given: AttachArguments): void => void coreEvents.attachEvent(id, ...given),
  attachEventOnce: (id: string, ...given: AttachArguments): void => void coreEvents.attachEventOnce(id, ...given),
  detachEvent: (id: string, ...given: DetachArguments): void => void coreEvents.detachEvent(id, ...given),
};

export default eventAccessors;
