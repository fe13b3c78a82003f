/*
 * Maps the names of a header's inner controls to factories, which take the header and the id for
 * the new control. Buttons hand their press to a method of the header, so the behaviour and its
 * state stay there. The entries for the title are entered a second time under "Cont" names and
 * share their factories.
 */
import ActionSheet from "vek/m/ActionSheet";
import Breadcrumbs from "vek/m/Breadcrumbs";
import Button from "vek/m/Button";
import Image from "vek/m/Image";
import type { VekEvent } from "vek/ui/base/Event";
import type Control from "vek/ui/core/Control";
import Icon from "vek/ui/core/Icon";
import IconPool from "vek/ui/core/IconPool";
import getText from "../getText";
import type ObjectPageHeader from "../ObjectPageHeader";

/**
 * Title and content controls come from the same factory, so the caller must give each its own id.
 */
type Factory = (header: ObjectPageHeader, id: string) => Control;
/**
 * Listing the names lets the compiler check that the header has each method that a button calls.
 */
type Handler =
  | "_handleOverflowButtonPress"
  | "_handleExpandPress"
  | "_handleArrowPress"
  | "_handleLockPress"
  | "_handleChangesPress";

/**
 * The tooltip is read when the button is made, and the header's method is looked up at each press.
 */
const button =
  (name: string, textKey: string, handler: Handler): Factory =>
  (header, id) =>
    new Button(id, { icon: `vek-icon://${name}`, type: "Transparent" })
      .setTooltip(getText(textKey))
      .attachPress((event: VekEvent) => header[handler](event));

const icon =
  (name: string): Factory =>
  (_header, id) =>
    new Icon(id, { src: `vek-icon://${name}`, useIconTooltip: false });

/** These stand in the title bar, and under their name with "Cont" a second time in the header content. */
const OF_TITLE: Record<string, Factory> = {
  _favIcon: icon("star"),
  _flagIcon: icon("flag"),
  _placeholder: icon("picture"),
  _titleArrowIcon: button("slim-arrow-down", "TOOLTIP_OP_SELECT_ARROW", "_handleArrowPress"),
  _lockIcon: button("lock", "TOOLTIP_OP_LOCK_MARK_VALUE", "_handleLockPress"),
  _changesIcon: button("edit", "TOOLTIP_OP_CHANGES_MARK_VALUE", "_handleChangesPress"),
  // The address at the time of creation decides the class: an icon address gives an Icon, anything
  // else an Image. A change from one kind to the other therefore needs a new control. Only the
  // image reports a failed load to the header.
  _objectImage(header, id) {
    const address = header.getObjectImageURI();
    if (IconPool.isIconURI(address)) return new Icon(id, { useIconTooltip: false }).setSrc(address);
    const image = new Image(id, { densityAware: false, error: () => header._handleImageNotFoundError() });
    return image.setSrc(address).addStyleClass("vekUxAPObjectPageHeaderObjectImage");
  },
};

/** Makes the inner controls of a header, by the name of their hidden aggregation. */
const innerControls: Record<string, Factory> = {
  _overflowActionSheet: (_header, id) => new ActionSheet(id),
  _overflowButton: button("overflow", "TOOLTIP_OP_OVERFLOW_BTN", "_handleOverflowButtonPress"),
  _expandButton: button("slim-arrow-down", "TOOLTIP_OP_EXPAND_HEADER_BTN", "_handleExpandPress"),
  _breadCrumbs: (_header, id) => new Breadcrumbs(id),
  ...OF_TITLE,
  ...Object.fromEntries(Object.entries(OF_TITLE).map(([name, factory]) => [`${name}Cont`, factory])),
};

export default innerControls;
