/*
 * A swipe that the list's direction allows leads to `open`, which draws the content into an
 * element of its own under the list's root. As long as `item` is set, that element counts as open.
 * A touch outside it, Escape or a new rendering of the list goes through `close`, which undoes
 * both.
 */
import RenderManager from "vek/ui/core/RenderManager";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import type ListBase from "../ListBase";
import type ListItemBase from "../ListItemBase";

/** Lays a list's swipe content over the row that the user has swiped, until the next touch elsewhere. */
export default class ListSwipe {
  item: ListItemBase | undefined;
  private stopIgnoring = () => {};

  constructor(private readonly list: ListBase) {}

  onswipeleft(event: ControlEvent): void {
    if (this.list.getSwipeDirection() !== "LeftToRight") this.open(event);
  }

  onswiperight(event: ControlEvent): void {
    if (this.list.getSwipeDirection() !== "RightToLeft") this.open(event);
  }

  ontouchstart({ target }: ControlEvent): void {
    const { list } = this;
    // A touch that turned into scrolling brings no click, so its listener would still wait and
    // swallow the click of this tap.
    this.stopIgnoring();
    if (!this.item || dom.containsOrEquals(list.getDomRef("swp"), target)) return;
    this.close();
    // The tap that puts it away is not meant for the row beneath.
    const ignore = (event: Event) => event.stopPropagation();
    this.stopIgnoring = list.lifetime.listen(list.getDomRef() as HTMLElement, "click", ignore, {
      capture: true,
      once: true,
    });
  }

  onvekescape(event: ControlEvent): void {
    // With nothing open, the event stays unmarked for others to use.
    if (!this.item) return;
    this.close();
    event.setMarked();
  }

  onBeforeRendering(): void {
    this.close();
  }

  close(): void {
    if (!this.item) return;
    this.item = undefined;
    this.list.getDomRef("swp")?.remove();
  }

  private open({ target, srcControl }: ControlEvent): void {
    const { list } = this;
    const swipeContent = list.getSwipeContent();
    const listItem = swipeContent && list.getItems().find((item) => item.getDomRef()?.contains(target));
    if (!listItem || listItem.isGroupHeader()) return;
    // On a false result, content that is open over another row stays.
    if (!list.fireSwipe({ listItem, swipeContent, srcControl })) return;
    // The listener may have fitted the content to the row.
    vek.ui.getCore().applyChanges();
    const [root, row] = [list.getDomRef(), listItem.getDomRef()?.getBoundingClientRect()];
    if (!root || !row) return;

    // Has to come before `item` is set, which it would clear again.
    this.close();
    this.item = listItem;
    // Relative to the root: a row at 340 in a root at 100 gives a top of 240px.
    const style = { top: `${row.top - root.getBoundingClientRect().top}px`, height: `${row.height}px` };
    const output = new RenderManager().open("div", { id: list.getId("swp"), class: "vekMListSwp", style });
    // Fetched again, since the listener may have set other content.
    output.renderControl(list.getSwipeContent()).close("div").flush(root, false, true);
  }
}
