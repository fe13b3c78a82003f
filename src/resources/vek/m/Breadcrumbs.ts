/*
 * Shows a trail of links and moves into a menu those that find no room. After each drawing and on
 * a change of size _fold measures the trail, hides links from the start and notes them in
 * _aFolded. Pressing the overflow button builds the menu from that list, so its entries match what
 * is hidden at that moment.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import ActionSheet from "./ActionSheet";
import Button from "./Button";
import getText from "./helpers/getText";
import type Link from "./Link";

interface Breadcrumbs extends Declared<typeof Breadcrumbs> {
  /** The links at the start of the trail for which there is no room. */
  _aFolded: Link[];
}

/** The way to the current page, as a line of links. Those that don't fit are offered in a menu at its start. */
const Breadcrumbs = defineClass("vek.m.Breadcrumbs").extends(
  Control,
  {
    library: "vek.m",
    properties: { currentLocationText: { type: "string" } },
    defaultAggregation: "links",
    aggregations: {
      links: { type: "vek.m.Link", singularName: "link" },
      _moreButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
      _menu: { type: "vek.m.ActionSheet", multiple: false, visibility: "hidden" },
    },
  },
  {
    init(): void {
      const button = new Button(`${this.getId()}-more`, { icon: "vek-icon://overflow", type: "Transparent" });
      this.setAggregation("_moreButton", button.attachPress(this._openMenu, this));
      this._aFolded = [];
      this._watchSize(() => this._fold());
    },

    onBeforeRendering(): void {
      this.getAggregation<Button>("_moreButton").setTooltip(getText("BREADCRUMB_MORE"));
    },

    onAfterRendering(): void {
      this._fold();
    },

    _fold(): void {
      const [trail, more] = [this.getDomRef("trail"), this.getDomRef("overflow")];
      if (!trail || !more) return;
      const links = this.getLinks().filter((link) => link.getDomRef());
      const show = (link: Link, isShown: boolean) =>
        link.getDomRef()?.parentElement?.classList.toggle("vekUiHidden", !isShown);
      // Everything is shown again first, since the room can only be judged afresh with no link
      // folded and the button away.
      for (const link of links) show(link, true);
      more.classList.add("vekUiHidden");
      this._aFolded = [];
      // The last entry stays, and is cut short if need be.
      for (const link of this.getCurrentLocationText() ? links : links.slice(0, -1)) {
        // Measured anew in each round, because the first folded link also uncovers the overflow
        // button, which takes room itself. With links A, B and C and a current location, a trail
        // that fits only after two rounds leaves C shown and A and B in the menu.
        if (trail.scrollWidth <= trail.clientWidth) break;
        show(link, false);
        more.classList.remove("vekUiHidden");
        this._aFolded.push(link);
      }
    },

    _openMenu(): void {
      // The menu is kept between openings, but its buttons are made anew each time.
      const menu = this.getAggregation<ActionSheet | null>("_menu") ?? new ActionSheet(`${this.getId()}-menu`);
      this.setAggregation("_menu", menu.destroyButtons(), true);
      for (const link of this._aFolded) {
        const button = new Button({ enabled: link.getEnabled(), press: () => link._follow() });
        menu.addButton(button.setText(link.getText()));
      }
      menu.openBy(this.getAggregation<Button>("_moreButton"));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.Breadcrumbs": Breadcrumbs;
  }
}

export default Breadcrumbs;
