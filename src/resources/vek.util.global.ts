import jQuery from "vek/ui/thirdparty/jquery";
import "vek.util.log";
import "vek.util.measure";
import "vek.util.objects";
import "vek.util.support";

const global = globalThis as { jQuery?: unknown; $?: unknown };
if (!global.jQuery) {
  global.jQuery = jQuery;
  global.$ ??= jQuery;
}

/** The utility namespace with the loader, the log and the object helpers. */
export default vek.util;
