import forwardsTo from "vek/ui/base/forwardsTo";
import type IntervalRow from "./IntervalRow";

const toRow = forwardsTo<IntervalRow>("_oInterval");

/** The members that a calendar of one row leaves to the `IntervalRow` which it holds as `_oInterval`. */
export default {
  _currentUTCStart: toRow("getStart"),
  _applyStartDate: toRow("moveTo"),
  _getFocusedDate: toRow("getFocusedDate"),
  _getShownRange: toRow("getShownRange"),
  _focusDateExtend: toRow("followFocus"),
  _pageCells: toRow("page"),
  _setMinMaxDateExtend: toRow("keepWithinLimits"),
  _hasPickerPopup: toRow("hasPickerPopup"),
};
