import type TimePickerSlider from "../TimePickerSlider";

/** So many entries let a cyclic column run a while before it is set back. */
const LEAST_ENTRIES = 40;

/** Where a wheel's column and frame stand. Measures ignore transforms, since popups grow as they open. */
const wheelLayout = {
  _getSliderContainerDomRef(this: TimePickerSlider): HTMLElement {
    return this.getDomRef("content")?.parentElement as HTMLElement;
  },

  _getFrame(this: TimePickerSlider): HTMLElement {
    return this.getDomRef("content")?.previousElementSibling as HTMLElement;
  },

  /** Those of the visible items, in all repetitions. */
  _getEntries(this: TimePickerSlider): HTMLElement[] {
    return this.$("content").children(":not(.TPSliderItemHidden)").get();
  },

  _getItemHeightInPx(this: TimePickerSlider): number {
    return Number.parseFloat(getComputedStyle(this._getFrame()).height) || 1;
  },

  _getContentRepeat(this: TimePickerSlider): number {
    const count = this._getVisibleItems().length;
    return this.getIsCyclic() && count > 0 ? Math.max(3, Math.ceil(LEAST_ENTRIES / count)) : 1;
  },

  /** From the wheel's top. */
  _getSelectionFrameTopOffset(this: TimePickerSlider): number {
    return this._getFrame().offsetTop;
  },

  _updateScroll(this: TimePickerSlider): void {
    this._updateDynamicLayout();
  },

  _updateDynamicLayout(this: TimePickerSlider): void {
    this._updateMargins(this.getIsExpanded());
    this._updateSelectionFrameLayout();
  },

  /** Narrows the container of a short column, so that it shows no value twice. */
  _updateMargins(this: TimePickerSlider, expanded: boolean): void {
    const container = this._getSliderContainerDomRef();
    if (!container?.className.includes("SliderValues")) return;
    container.style.marginBlock = "";
    const free = container.offsetHeight - this._getVisibleItems().length * this._getItemHeightInPx();
    if (expanded && free > 0) container.style.marginBlock = `${free / 2}px`;
  },

  /** In the middle of the room below the label. */
  _updateSelectionFrameLayout(this: TimePickerSlider): void {
    const [root, label] = [this.getDomRef(), this.getDomRef("label")];
    if (!root || !label) return;
    this._getFrame().style.top = `${(root.offsetHeight + label.offsetHeight - this._getItemHeightInPx()) / 2}px`;
    this._afterExpandCollapse();
  },

  _afterExpandCollapse(this: TimePickerSlider): void {
    const container = this._getSliderContainerDomRef();
    const height = this._getItemHeightInPx();
    const offset = this.getIsExpanded() ? this._getSelectionFrameTopOffset() - container.offsetTop : 0;
    this._selectionOffset = this.getIsCyclic() ? offset : 0;
    if (!this.getIsCyclic()) {
      // The margins let the first and the last item reach the frame.
      this._marginTop = offset;
      this._marginBottom = Math.max(container.offsetHeight - offset - height, 0);
      this._minScrollTop = 0;
      this._maxScrollTop = height * (this._getVisibleItems().length - 1);
      this.$("content").css({ marginTop: this._marginTop, marginBottom: this._marginBottom });
    }
    if (!this._isMoving()) this.setSelectedValue(this.getSelectedValue());
  },

  /** Brings the item into the frame, in the repetition that leaves room on both sides. */
  _scrollToItem(this: TimePickerSlider, index: number): void {
    const height = this._getItemHeightInPx();
    const half = index * height >= this._selectionOffset ? Math.floor : Math.ceil;
    const entry = this._getVisibleItems().length * half(this._getContentRepeat() / 2) + index;
    const glides = this._bOneTimeValueSelectionAnimation;
    this._bOneTimeValueSelectionAnimation = false;
    this._haltMotion();
    if (glides) this._snapTo(this._getNearestRepetition(entry));
    else this._getSliderContainerDomRef().scrollTop = entry * height - this._selectionOffset;
    this._markEntry(glides ? this._iSelectedIndex : entry);
  },

  _getEntryInFrame(this: TimePickerSlider): number {
    return Math.round((this._getSliderContainerDomRef().scrollTop + this._selectionOffset) / this._getItemHeightInPx());
  },

  _getNearestRepetition(this: TimePickerSlider, entry: number): number {
    const count = this._getVisibleItems().length;
    return this.getIsCyclic() ? entry + count * Math.round((this._getEntryInFrame() - entry) / count) : entry;
  },

  /** Near either end of the list, the same view in its middle. */
  _getUpdatedCycleScrollTop(view: number, list: number, position: number, margin: number, repeat: number): number {
    if (position >= margin && position <= list - margin) return position;
    const period = list / repeat;
    return position + period * Math.round(((list - view) / 2 - position) / period);
  },
};

export default wheelLayout;
