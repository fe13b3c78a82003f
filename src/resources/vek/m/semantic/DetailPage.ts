/*
 * Extends the share menu page with one single-valued aggregation per kind of action. The three
 * tables below serve twice: they declare the aggregations, and their key order decides the order
 * on screen. The base classes call the two overridden getters whenever they work out the footer or
 * the share menu.
 */
import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import ShareMenuPage from "./ShareMenuPage";

/**
 * The const assertion and the Name parameter keep the literal type, so one("EditAction") is typed
 * as "vek.m.semantic.EditAction" rather than as any string.
 */
const one = <Name extends string>(name: Name) => ({ type: `vek.m.semantic.${name}`, multiple: false }) as const;

/** Each group in the order in which it is shown. */
const TEXT_ACTIONS = {
  mainAction: one("MainAction"),
  editAction: one("EditAction"),
  saveAction: one("SaveAction"),
  positiveAction: one("PositiveAction"),
  deleteAction: one("DeleteAction"),
  cancelAction: one("CancelAction"),
  forwardAction: one("ForwardAction"),
  openInAction: one("OpenInAction"),
};
const ICON_ACTIONS = {
  addAction: one("AddAction"),
  favoriteAction: one("FavoriteAction"),
  flagAction: one("FlagAction"),
  sort: one("ISort"),
  filter: one("IFilter"),
  group: one("IGroup"),
};
const SHARED_ACTIONS = {
  sendEmailAction: one("SendEmailAction"),
  discussInMurmelAction: one("DiscussInMurmelAction"),
  shareInMurmelAction: one("ShareInMurmelAction"),
  sendMessageAction: one("SendMessageAction"),
  printAction: one("PrintAction"),
};

interface DetailPage extends Declared<typeof DetailPage> {}

/** The page of one object, with a place for each kind of action. */
const DetailPage = defineClass("vek.m.semantic.DetailPage").extends(
  ShareMenuPage,
  { library: "vek.m", designTime: true, aggregations: { ...TEXT_ACTIONS, ...ICON_ACTIONS, ...SHARED_ACTIONS } },
  {
    renderer: "vek.m.semantic.SemanticPageRenderer",

    // With a save, a custom and a flag control set, this gives them in just that order; empty
    // aggregations add nothing.
    _getActions(): Control[] {
      return this._collect(...Object.keys(TEXT_ACTIONS), "customFooterContent", ...Object.keys(ICON_ACTIONS));
    },

    // Actions set here also make the share button appear, as the base class looks for a visible
    // one among them.
    _getSharedActions(): Control[] {
      return this._collect(...Object.keys(SHARED_ACTIONS), "customShareMenuContent");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.IFilter": Control;
    "vek.m.semantic.IGroup": Control;
    "vek.m.semantic.ISort": Control;
    "vek.m.semantic.DetailPage": DetailPage;
  }
}

export default DetailPage;
