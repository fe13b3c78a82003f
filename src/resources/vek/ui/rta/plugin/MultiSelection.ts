/*
 * Switches the design time to multiple selection while the system's modifier key is down, and back
 * when it is released or the window loses the focus. In that mode each selection of two or more
 * overlays is checked against multiSelectionTypes, and a misfit costs the last overlay its
 * selection. The window listeners live from init to exit.
 */
import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import Device from "vek/ui/Device";
import type DesignTime from "vek/ui/dt/DesignTime";
import type ElementOverlay from "vek/ui/dt/ElementOverlay";
import ElementUtil from "vek/ui/dt/ElementUtil";
import Plugin from "vek/ui/dt/Plugin";
import Lifetime from "vek/ui/util/Lifetime";

interface MultiSelection extends Declared<typeof MultiSelection> {
  _oLifetime: Lifetime;
}

/** By operating system: Ctrl, and the two Command keys. */
const KEYS: Record<string, number[] | undefined> = { win: [17], mac: [91, 93] };

/** Lets several overlays be selected while a key is held. */
const MultiSelection = defineClass("vek.ui.rta.plugin.MultiSelection").extends(
  Plugin,
  {
    library: "vek.ui.rta",
    /** Elements that are selected together must be of all these classes. */
    properties: { multiSelectionTypes: { type: "string[]" } },
  },
  {
    init() {
      this._oLifetime = new Lifetime();
      // A system without an entry in KEYS matches no key, so its mode is never switched to Multi
      // here.
      const isKey = (event: KeyboardEvent) => KEYS[Device.os.name ?? ""]?.includes(event.keyCode);
      const switchTo = (mode: "Multi" | "Single") => this.getDesignTime()?.setSelectionMode(mode);
      this._oLifetime.listen(window, "keydown", (event) => isKey(event) && switchTo("Multi"));
      this._oLifetime.listen(window, "keyup", (event) => isKey(event) && switchTo("Single"));
      // The key is then let go elsewhere.
      this._oLifetime.listen(window, "blur", () => switchTo("Single"));
    },

    setDesignTime<This>(this: This, designTime?: DesignTime | null): This {
      const plugin = this as MultiSelection;
      // Must come before the base call, after which getDesignTime no longer gives the previous
      // one. Passing null only unhooks the plugin.
      plugin.getDesignTime()?.detachSelectionChange(plugin._onSelectionChange, plugin);
      Plugin.prototype.setDesignTime.call(plugin, designTime);
      designTime?.attachSelectionChange(plugin._onSelectionChange, plugin);
      return this;
    },

    _onSelectionChange(event: VekEvent): void {
      const selection: ElementOverlay[] = event.getParameter("selection");
      if (this.getDesignTime()?.getSelectionMode() !== "Multi" || selection.length < 2) return;
      // An overlay must match all the types. With none set, every() on the empty list is true and
      // all combinations fit.
      const fits = (overlay: ElementOverlay) =>
        (this.getMultiSelectionTypes() ?? []).every((type) =>
          ElementUtil.isInstanceOf(overlay.getElementInstance(), type),
        );
      // The last entry is given up whichever overlay failed the test.
      if (!selection.every(fits)) selection.at(-1)?.setSelected(false);
    },

    exit() {
      Plugin.prototype.exit.call(this);
      this._oLifetime.end();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.plugin.MultiSelection": MultiSelection;
  }
}

export default MultiSelection;
