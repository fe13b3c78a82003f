/*
 * Decides which of the four sizes a grid has and shows it as a class on the root element. The size
 * comes from the window's range or, with `containerQuery`, from the grid's own width and
 * breakpoints. Each rendering drops the old listener and registers the one for the current mode. A
 * change of size then only swaps classes, without a new rendering, and the size is remembered for
 * the renderer.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import ResizeHandler from "vek/ui/core/ResizeHandler";
import Device from "vek/ui/Device";
import findLayoutData from "./findLayoutData";
import GridData from "./GridData";
import sizeClasses, { type Breakpoints, type Media } from "./sizeClasses";

interface Grid extends Declared<typeof Grid> {
  _oBreakpoints: Breakpoints;
  _sMedia: Media | undefined;
  _sContainerResizeListener: string | null;
}

const RANGE_SET = Device.media.RANGESETS.VEK_STANDARD_EXTENDED;

/** Places controls in lines of twelve columns, differently for phones, tablets, desktops and large desktops. */
const Grid = defineClass("vek.ui.layout.Grid").extends(
  Control,
  {
    library: "vek.ui.layout",
    properties: {
      width: { type: "vek.ui.core.CSSSize", defaultValue: "100%" },
      /** Between lines, in rem. */
      vSpacing: { type: "float", defaultValue: 1 },
      /** Between controls in a line, in rem. */
      hSpacing: { type: "float", defaultValue: 1 },
      /** Where a grid stands that is narrower than its container. */
      position: { type: "vek.ui.layout.GridPosition", defaultValue: "Left" },
      /** For the sizes about which a control's `GridData` says nothing. */
      defaultSpan: { type: "string", defaultValue: "XL3 L3 M6 S12" },
      defaultIndent: { type: "string", defaultValue: "XL0 L0 M0 S0" },
      /** Whether the grid's own width decides on the size, and not the window's. */
      containerQuery: { type: "boolean", defaultValue: false },
    },
    defaultAggregation: "content",
    aggregations: { content: { singularName: "content" } },
  },
  {
    init() {
      // A copy for each grid, as the breakpoint setters write into it and would otherwise change
      // the shared table for all grids.
      this._oBreakpoints = { ...sizeClasses.BREAKPOINTS };
      this._sContainerResizeListener = null;
    },

    onBeforeRendering() {
      this._cleanup();
      // The window's range is known without a DOM, so the first output already has the right
      // class. The grid's own width can be measured only after rendering.
      if (!this.getContainerQuery()) this._handleMediaChange();
    },

    onAfterRendering() {
      if (this.getContainerQuery()) {
        // Measures at once, as the listener is there for later changes.
        this._onParentResize();
        this._sContainerResizeListener = ResizeHandler.register(this, () => this._onParentResize());
      } else {
        Device.media.attachHandler(this._handleMediaChange, this, RANGE_SET);
      }
    },

    onLayoutDataChange(): void {
      if (this.getDomRef()) this.invalidate();
    },

    _getLayoutDataForControl(control: Control): GridData | undefined {
      return findLayoutData(control, GridData);
    },

    _getAccessibleRole(): string | null {
      return null;
    },

    // Counts only with `containerQuery`, since the window's ranges come from `Device`. It takes
    // effect at the next measurement, which this call doesn't start.
    _setBreakPointTablet(pixels: number): void {
      this._oBreakpoints.M = pixels;
    },

    _setBreakPointDesktop(pixels: number): void {
      this._oBreakpoints.L = pixels;
    },

    _setBreakPointLargeDesktop(pixels: number): void {
      this._oBreakpoints.XL = pixels;
    },

    _handleMediaChange(): void {
      this._toggleClass(Device.media.getCurrentRange(RANGE_SET)?.name as Media);
    },

    _onParentResize(): void {
      const root = this.getDomRef();
      // A grid that has lost its element stops listening. A width of 0, as in a hidden container,
      // keeps the last size, where it would otherwise pass for a very small one.
      if (!root) this._cleanup();
      else if (root.offsetWidth > 0) {
        this._toggleClass(sizeClasses.MEDIA[sizeClasses.of(root.offsetWidth, this._oBreakpoints)]);
      }
    },

    _toggleClass(media: Media): void {
      const classes = this.getDomRef()?.classList;
      // Stored even without an element, because before the first rendering this is how the
      // renderer learns the size.
      this._sMedia = media;
      for (const name of Object.values(sizeClasses.MEDIA)) {
        classes?.toggle(`vekUiRespGridMedia-Std-${name}`, name === media);
      }
    },

    _cleanup(): void {
      // Both listeners are dropped whatever the mode is, since `containerQuery` may have changed
      // since they were registered.
      ResizeHandler.deregister(this._sContainerResizeListener);
      this._sContainerResizeListener = null;
      Device.media.detachHandler(this._handleMediaChange, this, RANGE_SET);
    },

    exit() {
      this._cleanup();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.layout.Grid": Grid;
  }
}

export default Grid;
