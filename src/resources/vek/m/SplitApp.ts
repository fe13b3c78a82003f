import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Device from "vek/ui/Device";
import mobile from "vek.util.mobile";
import appRoot from "./navigation/appRoot";
import SplitContainer from "./SplitContainer";

interface SplitApp extends Declared<typeof SplitApp> {}

/** The root of an app's screens: a split container that fills the window. */
const SplitApp = defineClass("vek.m.SplitApp").extends(
  SplitContainer,
  {
    library: "vek.m",
    properties: { homeIcon: { type: "any", group: "Misc", defaultValue: null } },
    events: { orientationChange: { parameters: { landscape: { type: "boolean" } } } },
  },
  {
    init() {
      SplitContainer.prototype.init.call(this);
      appRoot.preparePage(this.addStyleClass("vekMSplitApp"));
    },

    onBeforeRendering() {
      SplitContainer.prototype.onBeforeRendering.call(this);
      mobile.initMobile({ homeIcon: this.getHomeIcon() });
    },

    onAfterRendering() {
      const host = this.getDomRef()?.parentElement;
      if (!host || "_vekpelto_heightFixed" in host) return;
      Object.assign(host, { _vekpelto_heightFixed: true });
      appRoot.stretchAncestors(this);
    },

    _onOrientationChange(): void {
      this.fireOrientationChange({ landscape: Device.orientation.landscape });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.SplitApp": SplitApp;
  }
}

export default SplitApp;
