// The build puts it in the place of the whole library: events, attributes and classes are all that the page's controls
// ask of it.
// @ts-expect-error: its parts have no types.
import { jQuery } from "jquery/src/core.js";
import "jquery/src/attributes.js";
import "jquery/src/event.js";
import "jquery/src/event/trigger.js";
import "jquery/src/selector.js";

export default jQuery as JQueryStatic;
