import type Control from "vek/ui/core/Control";
import type Timers from "vek/ui/util/Timers";
import dom from "vek.util.dom";
import OverflowToolbarLayoutData from "../OverflowToolbarLayoutData";
import type P13nPanel from "../P13nPanel";
import ScrollContainer from "../ScrollContainer";
import SearchField from "../SearchField";

const TYPING_PAUSE = 300;

/** What the panels that put rows in order have in common. */
const panelParts = {
  /** It searches once the user pauses, and at once when the text is gone or submitted. */
  createSearchField(panel: P13nPanel, timers: Timers, moveToOverflow: boolean, search: () => void): SearchField {
    const searchNow = () => {
      timers.cancel("search");
      search();
    };
    const size = { minWidth: "12.5rem", maxWidth: "23.077rem", shrinkable: true };
    const field = new SearchField(`${panel.getId()}-searchField`, {
      layoutData: new OverflowToolbarLayoutData({ ...size, moveToOverflow }),
    });
    field.attachLiveChange(() => (field.getValue() ? timers.start("search", TYPING_PAUSE, search) : searchNow()));
    return field.attachSearch(searchNow);
  },

  /** The toolbar stays in view while the table scrolls under it. */
  layOut(panel: P13nPanel, toolbar: Control, table: Control): ScrollContainer {
    const size = { width: "100%", height: "100%" };
    const scroller = new ScrollContainer({ horizontal: false, vertical: true, ...size, content: [table] });
    panel.setVerticalScrolling(false).addContent(toolbar._asOwnPart()).addContent(scroller._asOwnPart());
    scroller._watchSize(() => panelParts.fitUnderToolbar(panel, toolbar, scroller));
    return scroller;
  },

  /** @returns Whether the height has changed. */
  fitUnderToolbar(panel: P13nPanel, toolbar: Control, scroller: ScrollContainer): boolean {
    const room = dom.domById(`${panel.getParent()?.getId()}-cont`)?.firstElementChild;
    const bar = toolbar.getDomRef();
    if (!room || !bar) return false;
    const height = Math.max(room.clientHeight - bar.clientHeight, 0);
    if (height === scroller.getDomRef()?.clientHeight) return false;
    scroller.setHeight(`${height}px`);
    return true;
  },
};

export default panelParts;
