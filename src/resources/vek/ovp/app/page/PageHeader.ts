import type Button from "vek/m/Button";
import type Text from "vek/m/Text";
import type Control from "vek/ui/core/Control";
import type View from "vek/ui/core/mvc/View";
import Device from "vek/ui/Device";
import type Lifetime from "vek/ui/util/Lifetime";
import getText from "../../getText";

/** In `rem`, since large letters need room. In a lower window an open filter bar would leave none for the cards. */
const LEAST_HEIGHT = 32;

/** The page's title, and the filter bar below it, which folds away when the user presses a button or goes to the cards. */
export default class PageHeader {
  private readonly view: View;
  private readonly lifetime: Lifetime;
  private readonly bar: Control | undefined;
  private isMoving = false;

  constructor(view: View, lifetime: Lifetime) {
    this.view = view;
    this.lifetime = lifetime;
    this.bar = view.byId<Control>("ovpGlobalFilter");
    // Bound here: written into the template, a brace in one of these texts would be read as a binding.
    view.byId("ovpPageTitle")?.bindProperty("text", "ui>/title");
    view.byId("ovpPageDescription")?.bindProperty("text", "ui>/description");
    view.byId("ovpPageIcon")?.bindProperty("src", "ui>/icon");
    const toggle = view.byId<Button>("ovpFilterToggle");
    toggle?.addEventDelegate({
      onAfterRendering: () => toggle.getDomRef()?.setAttribute("aria-expanded", String(this.bar?.getVisible())),
    });
    // Who reads that there are no filters taps there to set some.
    view.byId("ovpFilterText")?.addEventDelegate({ ontap: () => void this.toggleFilterBar() });
    const leastHeight = LEAST_HEIGHT * Number.parseFloat(getComputedStyle(document.documentElement).fontSize);
    // A phone begins with the figures.
    this.setOpen(!Device.system.phone && innerHeight >= leastHeight);
    // On the document, since a drawing replaces the view's nodes.
    lifetime.listen(document, "scroll", ({ target }) => this.onScroll(target as Node), {
      capture: true,
      passive: true,
    });
  }

  private onScroll(scrolled: Node): void {
    const cards = this.view.byId("ovpLayout")?.getDomRef();
    const isOwn = cards && scrolled.contains(cards) && this.view.getDomRef()?.contains(scrolled);
    if (isOwn && this.bar?.getVisible() && (scrolled as Element).scrollTop > 0) void this.toggleFilterBar();
  }

  /** What stands for the filters while the bar is folded away. */
  setFilterText(text: string): void {
    this.view.byId<Text>("ovpFilterText")?.setText(text);
  }

  async toggleFilterBar(): Promise<void> {
    const { bar } = this;
    if (!bar || this.isMoving) return;
    const isOpening = !bar.getVisible();
    if (Device.system.phone || Device.system.tablet) return this.setOpen(isOpening);
    this.isMoving = true;
    if (isOpening) {
      this.setOpen(true);
      vek.ui.getCore().applyChanges();
    }
    await this.slide(isOpening);
    this.isMoving = false;
    if (this.lifetime.hasEnded) return;
    if (!isOpening) this.setOpen(false);
    vek.ui.getCore().applyChanges();
    this.getWrapper()?.style.removeProperty("height");
  }

  /** Ends with the style sheet's transition, or at once without one. */
  private async slide(isOpening: boolean): Promise<void> {
    const wrapper = this.getWrapper();
    const node = this.bar?.getDomRef();
    if (!wrapper || !node) return;
    const height = node.offsetHeight;
    for (const isOpen of [!isOpening, isOpening]) {
      wrapper.style.height = `${isOpen ? height : 0}px`;
      node.style.top = `${isOpen ? 0 : -height}px`;
      // Reading a size has the browser apply the state.
      wrapper.getBoundingClientRect();
    }
    await Promise.allSettled(wrapper.getAnimations().map(({ finished }) => finished));
  }

  private setOpen(isOpen: boolean): void {
    this.bar?.setVisible(isOpen);
    this.view.byId<Control>("ovpPageHeader")?.toggleStyleClass("vekOvpPageHeaderOpen", isOpen);
    this.view
      .byId<Button>("ovpFilterToggle")
      ?.setIcon(`vek-icon://slim-arrow-${isOpen ? "up" : "down"}`)
      .setTooltip(getText(isOpen ? "hideFilters" : "showFilters"));
  }

  private getWrapper(): HTMLElement | null | undefined {
    return this.view.byId("ovpGlobalFilterWrapper")?.getDomRef();
  }
}
