// A page without screens, for a presenter that draws into the window by injecting scripts.
import { announceReady, triggerEventSecure, triggerRawEvent } from "./events";

Object.assign(globalThis, { triggerEvent: triggerRawEvent, triggerEventSecure });
announceReady();
