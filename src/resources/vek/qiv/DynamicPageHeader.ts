/*
 * Holds the scrolling part's content and a pin button, but decides nothing about its own state. A
 * press of the button only fires `_pinUnpinPress`; the page listens, works out the new state and
 * hands it back through the `_toggle`, `_update` and `_setShow` methods. The button is made on
 * first demand, by the renderer or by one of these methods.
 */
import "./library";
import ToggleButton from "vek/m/ToggleButton";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";

interface DynamicPageHeader extends Declared<typeof headerClass> {}

const LIBRARY = "vek.m";
const getBundle = () => vek.ui.getCore().getLibraryResourceBundle(LIBRARY);

/**
 * The labels are looked up once, while the module loads, and keep that language afterwards.
 */
const ARIA = {
  ARIA_CONTROLS: "aria-controls",
  ARIA_EXPANDED: "aria-expanded",
  ARIA_LABEL: "aria-label",
  STATE_TRUE: "true",
  STATE_FALSE: "false",
  LABEL_EXPANDED: getBundle().getText("EXPANDED_HEADER"),
  LABEL_SNAPPED: getBundle().getText("SNAPPED_HEADER"),
  LABEL_PINNED: getBundle().getText("PIN_HEADER"),
  LABEL_UNPINNED: getBundle().getText("UNPIN_HEADER"),
};

const headerClass = defineClass("vek.qiv.DynamicPageHeader").extends(
  Control,
  {
    library: "vek.qiv",
    properties: { pinnable: { type: "boolean", group: "Appearance", defaultValue: true } },
    defaultAggregation: "content",
    aggregations: {
      content: { singularName: "content" },
      _pinButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
    },
  },
  {
    onAfterRendering() {
      this._initARIAState();
      this._initPinButtonARIAState();
    },

    _initARIAState(): void {
      // A start value for fresh markup; the page reports the real state through
      // `_updateARIAState`.
      this._updateARIAState(true);
    },

    _initPinButtonARIAState(): void {
      // The check comes first because asking for the button would create it.
      if (this.getPinnable()) this._getPinButtonJQueryRef().attr(ARIA.ARIA_CONTROLS, this.getId());
    },

    _updateARIAState(expanded: boolean): void {
      this.$().attr({
        [ARIA.ARIA_EXPANDED]: expanded ? ARIA.STATE_TRUE : ARIA.STATE_FALSE,
        [ARIA.ARIA_LABEL]: expanded ? ARIA.LABEL_EXPANDED : ARIA.LABEL_SNAPPED,
      });
    },

    _getPinButton(): ToggleButton {
      if (!this.getAggregation("_pinButton")) {
        const button = new ToggleButton(`${this.getId()}-pinBtn`, {
          icon: "vek-icon://pushpin-off",
          type: "Transparent",
          // `setPressed` follows from the page through `_togglePinButton`, so the button shows
          // what the page has decided.
          press: () => this.fireEvent("_pinUnpinPress"),
        });
        // A new tooltip draws the button without the header.
        button.setTooltip(ARIA.LABEL_PINNED).addDelegate({ onAfterRendering: () => this._initPinButtonARIAState() });
        this.setAggregation("_pinButton", button, true);
      }
      return this.getAggregation<ToggleButton>("_pinButton");
    },

    _getPinButtonJQueryRef(): JQuery {
      return this._getPinButton().$();
    },

    _togglePinButton(pressed: boolean): void {
      // Creates the button if need be, even for a header that is not pinnable.
      this._getPinButton().setPressed(pressed);
    },

    _setShowPinBtn(show: boolean): void {
      // Hides by a class, so the button stays in the markup and can come back without a rendering.
      this._getPinButton().toggleStyleClass("vekUiHidden", !show);
    },

    _updateARIAPinButtonState(pinned: boolean): void {
      // The tooltip names what the next press will do: a pinned header offers to unpin.
      this._getPinButton().setTooltip(pinned ? ARIA.LABEL_UNPINNED : ARIA.LABEL_PINNED);
    },

    _getResourceBundle: getBundle,
  },
);

/** The part of a dynamic page that scrolls away, unless the user pins it. The page drives it. */
const DynamicPageHeader = Object.assign(headerClass, { _LIBRARY: LIBRARY, ARIA, _getResourceBundle: getBundle });

declare global {
  interface VekTypes {
    "vek.qiv.DynamicPageHeader": DynamicPageHeader;
  }
}

export default DynamicPageHeader;
