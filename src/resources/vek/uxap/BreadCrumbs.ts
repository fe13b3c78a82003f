/*
 * Keeps two forms of the same trail, a row of links and a select, and shows the one that suits the
 * width. Before each drawing the select's items are rebuilt from the links and the current
 * location; after it, and on a change of size, the row is measured to choose the form. Picking an
 * item follows the link whose id is the item's key.
 */
import Select from "vek/m/Select";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import Icon from "vek/ui/core/Icon";
import InvisibleText from "vek/ui/core/InvisibleText";
import Item from "vek/ui/core/Item";
import getText from "./getText";
import library from "./library";

interface BreadCrumbs extends Declared<typeof BreadCrumbs> {
  _bOnPhone: boolean;
}

/** The way to the current page. On phones, and where the links don't fit, a select takes their place. */
const BreadCrumbs = defineClass("vek.uxap.BreadCrumbs").extends(
  Control,
  {
    library: "vek.uxap",
    properties: { showCurrentLocation: { type: "boolean", defaultValue: true } },
    defaultAggregation: "links",
    aggregations: {
      links: { type: "vek.m.Link", singularName: "link" },
      currentLocation: { type: "vek.m.Text", multiple: false },
      _tubeIcons: { type: "vek.ui.core.Icon", singularName: "_tubeIcon", visibility: "hidden" },
      _overflowSelect: { type: "vek.m.Select", multiple: false, visibility: "hidden" },
      _label: { type: "vek.ui.core.InvisibleText", multiple: false, visibility: "hidden" },
    },
  },
  {
    init(): void {
      const select = new Select(`${this.getId()}-overflowSelect`, { autoAdjustWidth: true, forceSelection: false });
      this.setAggregation("_label", new InvisibleText().toStatic());
      this.setAggregation("_overflowSelect", select.attachChange(this._onSelectChange, this));
      select.addAriaLabelledBy(this._getAriaLabelledBy());
      this._watchSize(() => {
        // Within the same scenario both forms are already in the page and need only be measured
        // again. A switch to or from a phone needs a new drawing, because the row is left out on
        // phones.
        if (this._bOnPhone === library.Utilities.isPhoneScenario()) this._chooseForm();
        else this.invalidate();
      });
    },

    _getAriaLabelledBy(): InvisibleText {
      return this.getAggregation("_label");
    },

    _getOverflowSelect(): Select {
      return this.getAggregation("_overflowSelect");
    },

    /** A new separator for each place in the trail. */
    _getTubeIcon(): Icon {
      const icon = new Icon({ src: "vek-icon://slim-arrow-right", useIconTooltip: false });
      this.addAggregation("_tubeIcons", icon.addStyleClass("vekUxAPTubeIcon"), true);
      return icon;
    },

    onBeforeRendering(): void {
      this._bOnPhone = library.Utilities.isPhoneScenario();
      // The renderer asks for new icons on every drawing, so the former ones would pile up if they
      // stayed.
      this.destroyAggregation("_tubeIcons", "KeepDom");
      this._getAriaLabelledBy().setText(getText("BREADCRUMB_TRAIL_LABEL"));
      const select = this._getOverflowSelect().destroyItems();
      const current = this.getShowCurrentLocation() && this.getCurrentLocation();
      // The nearest place comes first.
      if (current) select.addItem(new Item({ key: current.getId() }).setText(current.getText()));
      // With links A and B and current location C, the select lists C, B, A. Invisible links are
      // left out, and disabled ones stay as disabled items.
      for (const link of this.getLinks().toReversed()) {
        if (!link.getVisible()) continue;
        select.addItem(new Item({ key: link.getId(), enabled: link.getEnabled() }).setText(link.getText()));
      }
      this._resetSelect();
    },

    onAfterRendering(): void {
      this._chooseForm();
    },

    _chooseForm(): void {
      const trail = this.getDomRef("breadcrumbs");
      this.getDomRef("select")?.classList.add("vekUiHidden");
      // The row must be visible before it is measured, since a hidden element has a width of zero
      // and would always seem to fit. Without a row, as on phones, the code goes on to show the
      // select.
      trail?.classList.remove("vekUiHidden");
      if (trail && trail.scrollWidth <= trail.clientWidth) return;
      this.getDomRef("select")?.classList.remove("vekUiHidden");
      trail?.classList.add("vekUiHidden");
    },

    _onSelectChange(): void {
      // The key has to be read before the reset overwrites it. The current location is not among
      // the links, so choosing it only resets the select.
      const link = this.getLinks().find((other) => other.getId() === this._getOverflowSelect().getSelectedKey());
      this._resetSelect();
      link?._follow();
    },

    /** No link stays selected, or it could not be chosen. */
    _resetSelect(): void {
      const current = this.getShowCurrentLocation() && this.getCurrentLocation();
      this._getOverflowSelect().setSelectedKey(current ? current.getId() : "");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.uxap.BreadCrumbs": BreadCrumbs;
  }
}

export default BreadCrumbs;
