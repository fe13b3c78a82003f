import getText from "../getText";
import keys from "./keys";
import SettingItem from "./SettingItem";

export default [
  [keys.SETTING_ITEM_ENABLE_NOW_LINE_KEY, "XCKL_NOW_LINE"],
  [keys.SETTING_ITEM_ENABLE_CURSOR_LINE_KEY, "XCKL_CURSOR_LINE"],
  [keys.SETTING_ITEM_ENABLE_VERTICAL_LINE_KEY, "XCKL_VERTICAL_LINE"],
  [keys.SETTING_ITEM_ENABLE_TIME_SCROLL_SYNC_KEY, "XCKL_TIME_SCROLL_SYNC"],
].map(([key, text]) => new SettingItem({ key, checked: true, displayText: getText(text) }));
