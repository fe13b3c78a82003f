/*
 * Writes the HTML of a list row to the render manager. `render` sets the order: the start tag with
 * its classes and attributes, a mode control in front, the content, the counter, the type control,
 * a mode control behind, and the end tag. The steps are called through `this`, so a renderer that
 * extends this object can replace one step and keep the order of the rest. Nothing is stored here
 * between calls; what is written depends on the row, its list, the device and the configuration.
 */
import Configuration from "vek/ui/core/Configuration";
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import Device from "vek/ui/Device";
import getText from "./helpers/getText";
import sharedText from "./helpers/sharedText";
import type ListItemBase from "./ListItemBase";
import listRoles from "./list/listRoles";
import modes from "./list/modes";

/**
 * Ends the class of the mode's box: SingleSelectLeft gives `vekMLIBSelectSL`.
 */
const MODE_CODES: Record<string, string> = { Delete: "D", MultiSelect: "M", SingleSelect: "S", SingleSelectLeft: "SL" };
/**
 * By row type, the announcements in the order in which they are joined. Each name is upper-cased
 * into a text key, so "active" becomes LIST_ITEM_ACTIVE. A type without an entry would make the
 * spread in `getAriaDescribedBy` throw, hence the empty list for Inactive.
 */
const TYPE_ANNOUNCEMENTS = {
  Inactive: [],
  Active: ["active"],
  Detail: ["detail"],
  DetailAndActive: ["detail", "active"],
  Navigation: ["navigation"],
};

/** The frame of every row. The kinds of rows replace single hooks. */
const ListItemBaseRenderer = {
  render(output: RenderManager, item: ListItemBase): void {
    if (!item.getVisible()) {
      this.renderInvisible(output, item);
      return;
    }
    this.openItemTag(output, item);
    output.writeControlData(item).addClass(`vekMLIB vekMLIB-CTX vekMLIBShowSeparator vekMLIBType${item.getType()}`);
    if (Device.system.desktop && item.isActionable()) output.addClass("vekMLIBActionable vekMLIBHoverable");
    if (item.getSelected()) output.addClass("vekMLIBSelected");
    if (this.handleNoFlex(output, item)) output.addClass("vekMLIBNoFlex");
    if (isUnread(item)) output.addClass("vekMLIBUnread");
    this.addFocusableClasses(output, item);
    this.renderTooltip(output, item);
    this.renderTabIndex(output, item);
    if (Configuration.current.getAccessibility()) {
      output.writeAccessibilityState(item, this.getAccessibilityState(item));
    }
    this.renderLIAttributes(output, item);
    // Writes the classes gathered so far and ends the start tag. Hooks that add classes or
    // attributes, such as `renderLIAttributes`, must therefore run before this line, and those
    // that write content after it.
    output.writeClasses(item).openEnd();

    this.renderContentFormer(output, item);
    this.renderLIContentWrapper(output, item);
    this.renderContentLatter(output, item);
    this.closeItemTag(output, item);
  },

  // A hidden row still leaves an element with placeholder data, made by the same tag hooks as a
  // visible one. An override of `openItemTag` therefore runs for hidden rows too.
  renderInvisible(output: RenderManager, item: ListItemBase): void {
    this.openItemTag(output, item);
    output.writeInvisiblePlaceholderData(item).write(">");
    this.closeItemTag(output, item);
  },

  // Must leave the start tag open, because both callers go on to write attributes into it. An
  // override that uses another tag has to replace `closeItemTag` as well.
  openItemTag(output: RenderManager, _item: ListItemBase): void {
    output.openStart("li");
  },

  closeItemTag(output: RenderManager, _item: ListItemBase): void {
    output.close("li");
  },

  /** Every browser that the framework runs in has flexible boxes, and draws outlines by itself. */
  handleNoFlex: (_output: RenderManager, _item: ListItemBase): boolean => false,
  addLegacyOutlineClass(_output: RenderManager, _item?: ListItemBase): void {},

  addFocusableClasses(output: RenderManager, item?: ListItemBase): void {
    if (!Device.system.desktop) return;
    output.addClass("vekMLIBFocusable");
    this.addLegacyOutlineClass(output, item);
  },

  renderTooltip(output: RenderManager, item: ListItemBase): void {
    // The aggregation is looked at first, so a row without a tooltip never has its text asked for.
    const tooltip = item._mAggregations?.tooltip && item.getTooltip_AsString();
    if (tooltip) output.writeAttributeEscaped("title", tooltip);
  },

  /** In a form, a row that can be pressed is a stop like the fields. */
  renderTabIndex(output: RenderManager, item: ListItemBase): void {
    const isStop = item.getList()?._bIsForm && (item.isActionable() || item.isSelectable());
    // With -1 the row is out of the tab order, but a script can still focus it. A row without a
    // list gets -1 too.
    output.writeAttribute("tabindex", isStop ? 0 : -1);
  },

  renderLIAttributes(_output: RenderManager, _item: ListItemBase): void {},

  renderContentFormer(output: RenderManager, item: ListItemBase): void {
    this.renderMode(output, item, -1);
  },

  renderLIContentWrapper(output: RenderManager, item: ListItemBase): void {
    // Asked once and kept, so that the inner box is closed exactly when it was opened.
    const hasNoFlex = this.handleNoFlex(output, item);
    output.write(`<div id="${item.getId()}-content" class="vekMLIBContent">`);
    if (hasNoFlex) output.open("div", { class: "vekMLIBContentNF" });
    this.renderLIContent(output, item);
    if (hasNoFlex) output.close("div");
    output.close("div");
  },

  renderLIContent(_output: RenderManager, _item: ListItemBase): void {},

  renderContentLatter(output: RenderManager, item: ListItemBase): void {
    this.renderCounter(output, item);
    this.renderType(output, item);
    this.renderMode(output, item, 1);
  },

  // The order is -1 for a control in front of the content and 1 for one behind it. A mode with
  // another order, or with none, matches neither call, and no control is drawn.
  isModeMatched: (mode: VekTypes["vek.m.ListMode"], order: number): boolean => modes.order[mode] === order,

  renderMode(output: RenderManager, item: ListItemBase, order: number): void {
    // The control is requested only if the mode belongs at this place, so at most one of the two
    // calls per row draws it.
    const control = this.isModeMatched(item.getMode(), order) && item.getModeControl(true);
    if (control) this.renderModeContent(output, item, control);
  },

  renderModeContent(output: RenderManager, item: ListItemBase, control: Control): void {
    output.openStart("div", { id: `${item.getId()}-mode`, class: `vekMLIBSelect${MODE_CODES[item.getMode()]}` });
    // Has to stand between `openStart` and `openEnd`, since the class that it may add belongs to
    // this box.
    this.decorateMode(output, item);
    output.openEnd().renderControl(control).close("div");
  },

  decorateMode(output: RenderManager, item: ListItemBase): void {
    const list = item.getList();
    // Animates only a change of mode, and only if both the list and the configuration allow it.
    // From Delete to MultiSelect the class is added; when the list is drawn again in MultiSelect
    // with that as its last mode, it is not.
    const lastMode = list?.getModeAnimationOn() && Configuration.current.getAnimation() && list.getLastMode();
    if (lastMode && lastMode !== item.getMode()) output.addClass("vekMLIBSelectAnimation");
  },

  renderCounter(output: RenderManager, item: ListItemBase): void {
    // A counter of 0 is treated like none.
    if (item.getCounter()) this.renderCounterContent(output, item, item.getCounter());
  },

  renderCounterContent(output: RenderManager, item: ListItemBase, counter: number): void {
    const label = getText("LIST_ITEM_COUNTER", [counter]);
    output.element("div", { id: `${item.getId()}-counter`, class: "vekMLIBCounter", "aria-label": label }, counter);
  },

  renderType(output: RenderManager, item: ListItemBase): void {
    output.renderControl(item.getTypeControl());
  },

  /** The id of a hidden text that all rows share. */
  getAriaAnnouncement: (name: string, key = `LIST_ITEM_${name.toUpperCase()}`): string => sharedText(key).getId(),

  getAriaRole: (item: ListItemBase): string => listRoles.ofRow(item.getList()),

  // Refers to the row itself, not to its labels, and only if it has at least one label.
  getAriaLabelledBy: (item: ListItemBase): string | undefined =>
    item.getAriaLabelledBy().length > 0 ? item.getId() : undefined,

  getAriaDescribedBy(item: ListItemBase): string {
    const names: string[] = [...TYPE_ANNOUNCEMENTS[item.getType()]];
    // Each `unshift` goes to the front, so the later one comes first. An unread row of type
    // DetailAndActive in Delete mode gives unread, deletable, detail, active.
    if (item.getMode() === "Delete") names.unshift("deletable");
    if (isUnread(item)) names.unshift("unread");
    return names.map((name) => this.getAriaAnnouncement(name)).join(" ");
  },

  getAccessibilityState(item: ListItemBase): AriaState {
    const state: AriaState = { role: this.getAriaRole(item) };
    const [labels, descriptions] = [this.getAriaLabelledBy(item)?.trim(), this.getAriaDescribedBy(item)?.trim()];
    // ARIA has no selected state for the role listitem, so null is passed there in place of a
    // boolean.
    if (item.isSelectable()) state.selected = state.role === "listitem" ? null : item.getProperty("selected");
    if (labels) state.labelledby = { value: labels, append: true };
    if (descriptions) state.describedby = { value: descriptions, append: true };
    return state;
  },
};

/**
 * An unread row counts as such only if its list shows that; without a list it does not. The
 * constant may stand below its users because they read it only when a row is rendered.
 */
const isUnread = (item: ListItemBase) => item.getUnread() && item.getList()?.getShowUnread();

export default ListItemBaseRenderer;
