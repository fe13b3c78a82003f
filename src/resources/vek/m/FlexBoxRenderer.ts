/*
 * Writes the box's tag with classes built from its properties, then its items one after the other,
 * each inside a wrapper or bare. Flex styles belong on the element that is the direct child of the
 * box: the wrapper, the tag of a nested box, or the node of a bare item, which FlexBox styles
 * after the rendering. Classes put on an item for want of a wrapper are remembered in lentClasses,
 * so that the next drawing can take them back.
 */
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import log from "vek.util.log";
import support from "vek.util.support";
import FlexBox from "./FlexBox";
import FlexBoxStylingHelper from "./FlexBoxStylingHelper";
import FlexItemData from "./FlexItemData";
import ScrollContainer from "./ScrollContainer";

// Runs once, when the module is loaded, and not for each box.
if (!support.hasFlexBoxSupport) log.warning("This browser does not support flexible box layouts natively.");

/** The classes that an item without a wrapper got at its last drawing. */
const lentClasses = new WeakMap<Control, string>();

export default {
  render(output: RenderManager, box: FlexBox): void {
    const tag = box.getRenderType() === "List" ? "ul" : "div";
    const parent = box.getParent();
    const isItem = parent instanceof FlexBox;
    const isListItem = isItem && parent.getRenderType() === "List";
    const direction = box.getDirection();
    const data = box.getLayoutData();
    // The direction gives up to two classes: "ColumnReverse" yields vekMVBox and
    // vekMFlexBoxReverse. A nested box drawn as a div has no li around it, so inside a "List" box
    // it takes the role of a list item itself.
    output.openStart(tag, {
      root: box,
      class: [
        isItem ? "vekMFlexItem" : box.getFitContainer() && "vekMFlexBoxFit",
        "vekMFlexBox",
        box.getDisplayInline() && "vekMFlexBoxInline",
        direction.startsWith("Column") ? "vekMVBox" : "vekMHBox",
        direction.endsWith("Reverse") && "vekMFlexBoxReverse",
        `vekMFlexBoxJustify${box.getJustifyContent()}`,
        `vekMFlexBoxAlignItems${box.getAlignItems()}`,
        `vekMFlexBoxWrap${box.getWrap()}`,
        `vekMFlexBoxAlignContent${box.getAlignContent()}`,
        `vekMFlexBoxBG${box.getBackgroundDesign()}`,
      ],
      style: { height: box.getHeight(), width: box.getWidth() },
      role: isListItem && tag === "div" && "listitem",
      title: box.getTooltip_AsString(),
    });
    // Must come before openEnd, while the tag can still take attributes.
    if (isItem && data instanceof FlexItemData) FlexBoxStylingHelper.setFlexItemStyles(output, data);
    output.openEnd();
    this.renderItems(box, output);
    output.close(tag);
  },

  renderItems(box: FlexBox, output: RenderManager): void {
    for (const item of box.getItems()) {
      // Registered before the item is drawn, so that the delegate already hears this first
      // rendering.
      box._follow(item);
      this.renderItem(item, box._getWrapperTag(item), output);
    }
  },

  renderItem(item: Control, wrapper: string, output: RenderManager): void {
    // What the last drawing lent goes first, since the layout data or the render type may have
    // changed since then. The map is shared by all boxes, so this also works for an item that came
    // from another one.
    item.removeStyleClass(lentClasses.get(item));
    lentClasses.delete(item);
    // A wrapper needs layout data for its id, by which FlexBox finds it again when the item's
    // visibility changes.
    if (wrapper && !item.getLayoutData()) item.setAggregation("layoutData", new FlexItemData(), true);
    const data = item.getLayoutData();
    if (wrapper) {
      output.openStart(wrapper, {
        id: data instanceof FlexItemData && data.getId(),
        class: [item instanceof ScrollContainer && "vekMFlexBoxScroll", !item.getVisible() && "vekUiHiddenPlaceholder"],
      });
    }
    if (data instanceof FlexItemData) {
      // With the defaults this gives "vekMFlexItemAlignAuto vekMFlexBoxBGTransparent"; trim
      // removes the blank that an empty style class leaves in front.
      const classes = `vekMFlexItemAlign${data.getAlignSelf()} vekMFlexBoxBG${data.getBackgroundDesign()}`;
      this.addItemClass(`${data.getStyleClass()} ${classes}`.trim(), item, wrapper, output);
      if (wrapper) FlexBoxStylingHelper.setFlexItemStyles(output, data);
    } else if (data) {
      log.warning(`${data} set on ${item} is not of type vek.m.FlexItemData`);
    }
    // A nested box has already given itself this class in render.
    if (!(item instanceof FlexBox)) this.addItemClass("vekMFlexItem", item, wrapper, output);
    if (wrapper) output.openEnd().renderControl(item).close(wrapper);
    else output.renderControl(item);
  },

  addItemClass(name: string, item: Control, wrapper: string, output: RenderManager): void {
    if (wrapper) {
      output.attributes({ class: name });
    } else {
      // Appends, because one drawing can lend classes twice, first those of the layout data and
      // then vekMFlexItem, and all of them have to be taken back together.
      lentClasses.set(item, `${lentClasses.get(item) ?? ""} ${name}`);
      item.addStyleClass(name);
    }
  },
};
