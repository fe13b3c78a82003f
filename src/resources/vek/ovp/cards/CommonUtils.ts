import type NavigationHandler from "vek/ui/generic/app/navigation/service/NavigationHandler";
import type { MainController } from "./generic/componentData";

/** What the page shares with all its cards. */
const CommonUtils = {
  app: undefined as MainController | undefined,
  navigationHandler: undefined as NavigationHandler | undefined,

  enable(app: object | undefined, navigationHandler: NavigationHandler | undefined): void {
    Object.assign(CommonUtils, { app, navigationHandler });
  },

  getApp: (): MainController | undefined => CommonUtils.app,

  getNavigationHandler: (): NavigationHandler | undefined => CommonUtils.navigationHandler,

  /** A tab's key in the tab selector: its number, counted from 1. */
  createKeyForCB: <Tab>(tabs: Tab[], tab: Tab): number => tabs.indexOf(tab) + 1,
};

export default CommonUtils;
