/*
 * Turns a card's settings into the texts of its header and the entries of its tabs. Missing `tabs`
 * count as an empty list, and switching is barred while `state` is "Loading".
 */
import bindingTexts from "../annotations/bindingTexts";
import CommonUtils from "../CommonUtils";
import templates from "./templates";

const { ofSetting } = bindingTexts;

/** The texts of a card's header, and its tabs. */
export default templates.helper(({ title, subTitle, category, tabs = [], state }) => ({
  category: ofSetting(category),
  title: ofSetting(title),
  subTitle: ofSetting(subTitle),
  hasTabs: tabs.length > 0,
  canSwitch: state !== "Loading",
  tabs: tabs.map((tab) => ({
    key: CommonUtils.createKeyForCB(tabs, tab),
    text: ofSetting(tab.title),
  })),
}));
