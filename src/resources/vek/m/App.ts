/*
 * Sets up the navigation container that holds an app's screens: it prepares the page at init,
 * passes the home icon to initMobile before each drawing and stretches the ancestors after it.
 * Each window resize is compared with the orientation last reported, and only a change fires
 * orientationChange.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import mobile from "vek.util.mobile";
import NavContainer from "./NavContainer";
import appRoot from "./navigation/appRoot";

interface App extends Declared<typeof App> {
  /** As last reported. */
  _bLandscape?: boolean;
}

/** The root of an app's screens: a navigation container that fills the window. */
const App = defineClass("vek.m.App").extends(
  NavContainer,
  {
    library: "vek.m",
    properties: { homeIcon: { type: "any", group: "Misc", defaultValue: null }, ...appRoot.backgroundProperties },
    events: { orientationChange: { deprecated: true, parameters: { landscape: { type: "boolean" } } } },
  },
  {
    init() {
      NavContainer.prototype.init.call(this);
      appRoot.preparePage(this.addStyleClass("vekMApp"));
      this.lifetime.listen(window, "resize", () => this._handleOrientationChange());
    },

    setBackgroundOpacity<This>(this: This, opacity?: number | null): This {
      appRoot.setBackgroundOpacity(this as App, "App", opacity);
      return this;
    },

    onBeforeRendering() {
      NavContainer.prototype.onBeforeRendering.call(this);
      mobile.initMobile({ homeIcon: this.getHomeIcon() });
    },

    onAfterRendering() {
      appRoot.stretchAncestors(this);
    },

    _handleOrientationChange(): void {
      // A square window counts as portrait. Going from 1200 by 800 to 900 by 800 stays landscape
      // and fires nothing, while the first resize fires in any case, since _bLandscape is still
      // unset.
      const landscape = innerWidth > innerHeight;
      if (landscape === this._bLandscape) return;
      this._bLandscape = landscape;
      this.fireOrientationChange({ landscape });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.App": App;
  }
}

export default App;
