import type Container from "vek/brelm/Container";
import log from "vek.util.log";
import objects from "vek.util.objects";
import type { NavigationEntry } from "./navigationEntries";

const container = () => objects.getObject<typeof Container>("vek.brelm.Container");

/** The launchpad's services. A page may run without a launchpad, or get one later. */
const shell = {
  navigation: () => container()?.getService("CrossApplicationNavigation"),

  /** Nothing for an address that leads out of the launchpad. */
  intentOf(url: string): NavigationEntry | undefined {
    const parsing = container()?.getService("URLParsing");
    return parsing?.isIntentUrl(url) ? parsing.parseShellHash(url) : undefined;
  },

  openIfSupported({ semanticObject, action, appSpecificRoute }: NavigationEntry, params: Record<string, string>): void {
    const service = shell.navigation();
    if (!service || !semanticObject || !action) return;
    const intent = `${semanticObject}-${action}`;
    service
      .isIntentSupported([intent])
      .done((answers) => {
        if (answers[intent]?.supported)
          service.toExternal({ target: { semanticObject, action }, appSpecificRoute, params });
      })
      .fail(() => log.error("Could not get authorization from isIntentSupported"));
  },
};

export default shell;
