/*
 * Copies facts about the browser and the configuration to places where others can read them:
 * attributes of the root element, the body's role, and properties of jQuery, `vek.util` and
 * `support`. The methods don't call one another and keep no state of their own.
 */
import Device from "vek/ui/Device";
import jQuery from "vek/ui/thirdparty/jquery";
import log from "vek.util.log";
import support from "vek.util.support";
import Configuration from "../Configuration";

/** What the Core writes into the page for style sheets and assistive tools. */
const pageSetup = {
  _setupBrowser(root: HTMLElement = document.documentElement): void {
    const { name, version, mobile, chrome, safari, msie, mozilla, webkit } = Device.browser;
    const flags = { chrome: Boolean(chrome), safari: Boolean(safari), msie, mozilla, webkit, version: String(version) };
    const browser = { ...flags, ...(name && { fVersion: version, mobile }) };
    for (const holder of [jQuery, vek.util]) Object.assign(holder, { browser });
    // Without a name there is nothing to build an id from, so the root gets no attribute.
    if (!name) return;
    // Version 49.5 adds 49 to the name, and -1 adds nothing.
    const id = `${safari && mobile ? "m" : ""}${name}${version === -1 ? "" : Math.floor(version)}`;
    root.setAttribute("data-vek-ui-browser", id);
    log.debug(`Browser-Id: ${id}`, null, "vek.ui.core.Core");
  },

  _setupLanguage(): void {
    document.documentElement.lang = Configuration.current.getLanguageTag();
    document.documentElement.dir = Configuration.current.getRTL() ? "rtl" : "ltr";
  },

  _polyfillFlexbox(): void {
    const isRetired = Configuration.current.getCompatibilityVersion("flexBoxPolyfill").compareTo("1.16") >= 0;
    support.useFlexBoxPolyfill =
      !isRetired && !support.flexBoxLayout && !support.newFlexBoxLayout && !support.ie10FlexBoxLayout;
  },

  _setBodyAccessibilityRole(): void {
    const { accessibility, autoAriaBodyRole } = Configuration.current;
    // A role that the page has set itself stays.
    if (accessibility && autoAriaBodyRole) document.body.role ||= "application";
  },
};

export default pageSetup;
