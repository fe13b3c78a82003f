/*
 * Shows pages in a popover by joining a card, which holds the pages and moves between them, to a
 * responsive popover, which opens and closes. Pages added to the view go straight to the card.
 * openBy() names the popover after the first page, passes the placement on and opens it; the
 * popover's own events are fired again as those of the view.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import InvisibleText from "vek/ui/core/InvisibleText";
import Popup from "vek/ui/core/Popup";
import forwardAggregation from "vek/ui/core/util/forwardAggregation";
import type { Opener } from "./Popover";
import QuickViewCard from "./QuickViewCard";
import ResponsivePopover from "./ResponsivePopover";

interface QuickView extends Declared<typeof QuickView> {
  _oCard: QuickViewCard;
  /**
   * Stands in the content because aria-labelledby can only refer to an element that is in the
   * document.
   */
  _oName: InvisibleText;
  _oPopover: ResponsivePopover;
}

/** Quick view pages in a popover, or on phones in a dialog. */
const QuickView = defineClass("vek.m.QuickView").extends(
  Control,
  {
    library: "vek.m",
    properties: { placement: { type: "vek.m.PlacementType", defaultValue: "Right" } },
    defaultAggregation: "pages",
    aggregations: {
      pages: { type: "vek.m.QuickViewPage", bindable: "bindable" },
      _popover: { type: "vek.m.ResponsivePopover", multiple: false, visibility: "hidden" },
    },
    events: { afterOpen: {}, afterClose: {} },
  },
  {
    init() {
      this._oCard = new QuickViewCard(`${this.getId()}-card`);
      this._oName = new InvisibleText(`${this.getId()}-name`);
      this._oPopover = new ResponsivePopover(`${this.getId()}-quickView`, {
        contentWidth: "20rem",
        content: [this._oCard, this._oName],
        ariaLabelledBy: this._oName,
        afterOpen: () => this.fireAfterOpen(),
        afterClose: () => this.fireAfterClose(),
      });
      // The view owns the popover through this hidden aggregation, and through its content the
      // card and the name as well.
      this.setAggregation("_popover", this._oPopover, true);
    },

    openBy(opener: Opener): QuickView {
      Popup.adopt(this);
      const [first] = this.getPages();
      // Put together at each opening: header "Supplier" and title "Smith" give "Supplier, Smith".
      // An empty part is left out with its comma, and without pages the name is empty.
      this._oName.setText([first?.getHeader(), first?.getTitle()].filter(Boolean).join(", "));
      this._oPopover.setPlacement(this.getPlacement()).openBy(opener);
      return this;
    },

    close(): QuickView {
      this._oPopover.close();
      return this;
    },
  },
);

// Reads _oCard at each access, so pages can be touched only after init() has made the card.
forwardAggregation(QuickView.prototype, "pages", (view) => view._oCard, "pages");

declare global {
  interface VekTypes {
    "vek.m.QuickView": QuickView;
  }
}

export default QuickView;
