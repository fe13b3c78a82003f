import FlexBox from "vek/m/FlexBox";
import VBox from "vek/m/VBox";
import type Control from "vek/ui/core/Control";
import Core from "vek/ui/core/Core";
import type View from "vek/ui/core/mvc/View";
import JSONModel from "vek/ui/model/json/JSONModel";
import type { ScreenData } from "../../../../plugins/dortex-plugin-logon/www/common/modules/screens/types";
import laterModules from "../laterModules";
import { busyDialog, iab } from "../pageObject";
import createFooter from "./createFooter";
import type Field from "./Field";
import isCovered from "./isCovered";
import keepInputPlain from "./keepInputPlain";
import listenForEnter from "./listenForEnter";
import ScreenSize from "./ScreenSize";

export interface FrameSettings {
  boxId: string;
  footerId: "panel_hbox" | "panel_footer_hbox";
  contentId?: string;
  /** Whatever `hideLogoCopyright` says. */
  alwaysShowsFooter?: boolean;
  /** The screen opens without a keyboard, so its height can serve those that follow. */
  recordsHeight?: boolean;
  /** A long form, which on a phone rises from the lower edge instead of floating as a card. */
  isSheet?: boolean;
}

/** How long the busy indicator stays before a screen shows what is wrong with its input. */
export const CHECK_DELAY = 500;
const ATTEMPT_DELAY = 400;

/** The frame around a view's own controls, and what every view does in it. Its timers and listeners end with the view. */
export default class Screen<Own extends object = object> {
  /** The record that the fields are bound to, and that goes back with the actions. */
  data = iab.context as ScreenData & Partial<Own>;
  readonly appName = iab.context.appName || iab.context._defaultAppName || "";
  readonly size: ScreenSize;
  private readonly root: FlexBox;
  private readonly box: VBox;
  private readonly life = new AbortController();

  constructor(
    readonly view: View,
    private readonly settings: FrameSettings,
  ) {
    this.box = new VBox(settings.boxId, { renderType: "Bare" }).addStyleClass("korvLogonCard");
    this.root = new FlexBox("vbox_outer", {
      direction: "Column",
      justifyContent: "SpaceBetween",
      alignItems: "Center",
      fitContainer: true,
    });
    this.size = new ScreenSize(view, this.root, this.box, this.life.signal);
    view.attachBeforeExit(() => this.life.abort());
    keepInputPlain(this.root);
  }

  /** @returns The frame's root. */
  frame(controls: Control[]): Control {
    const { contentId = "vbox_content", footerId, alwaysShowsFooter, recordsHeight, isSheet } = this.settings;
    Core.setModel(new JSONModel(this.data));
    for (const control of controls) this.box.addItem(control);
    const content = new VBox(contentId, { alignItems: "Center", justifyContent: "Start", items: [this.box] });
    const footer = createFooter(footerId, iab.context.custom);
    if (alwaysShowsFooter) footer.setVisible(true);
    this.root.addItem(content.addStyleClass("korvLogonContent")).addItem(footer);
    this.root.addStyleClass(isSheet ? "korvLogonFrame korvLogonSheet" : "korvLogonFrame");
    this.view.addStyleClass("korvLogonView").setWidth("100%");
    this.size.follow(recordsHeight ? "record" : "reuse");
    iab.page.setShowHeader(false);
    return this.root;
  }

  /** The page stays busy until the next screen or a notification arrives. */
  send(actionId: string, changes?: ScreenData & Partial<Own>): void {
    iab.busy.open();
    iab.triggerEventForJsView(actionId, Object.assign(this.data, changes));
  }

  /** Ends the busy state with a complaint at a field. */
  refuse(field: Field, complaint: string): void {
    field.showError(complaint);
    iab.busy.close();
    this.focus(field.input);
  }

  /** Refuses after a moment of being busy, in which the keyboard has gone and the layout has settled. */
  refuseSoon(field: Field, complaint: string): void {
    iab.busy.open();
    this.later(CHECK_DELAY, () => this.refuse(field, complaint));
  }

  /** Refuses what the app has tried. The next attempt takes its place; one that has begun meanwhile is left alone. */
  refuseAttempt(field: Field, complaint: string): void {
    const refused = field.value;
    const select = () => field.value === refused && field.input.selectText(0, refused.length);
    select();
    this.later(ATTEMPT_DELAY, () => {
      this.refuse(field, complaint);
      select();
    });
  }

  /** Waits for the busy indicator to go. Other dialogs keep the focus. */
  focus(control: Control, options?: FocusOptions): void {
    if (this.life.signal.aborted) return;
    const busy = busyDialog();
    if (!isCovered()) control.getFocusDomRef()?.focus(options);
    else if (busy?.isOpen()) busy.attachEventOnce("close", () => setTimeout(() => this.focus(control, options)));
  }

  /** Moves the focus after each rendering, unless the user has gone into a field or a list by then. A long form stays at its top. */
  focusWhenShown(choose: () => Control | undefined, delay = 0): void {
    const move = () => {
      const control = choose();
      const isTaken = delay && document.activeElement?.closest("input, [role=combobox], [role=listbox]");
      if (control && !isTaken) this.focus(control, { preventScroll: true });
    };
    this.root.addEventDelegate({ onAfterRendering: delay ? () => this.later(delay, move) : move });
  }

  /** @param wanted Enter leads to the next of these that is still empty: half an answer may cost one of few attempts. */
  onEnter(act: () => void, wanted: Field[] = []): void {
    const go = () => {
      const here = wanted.findIndex(({ input }) => input.getFocusDomRef() === document.activeElement);
      const next = wanted.slice(here + 1).find((field) => field.input.getVisible() && !field.value);
      if (next) this.focus(next.input);
      else laterModules.useOnce(act);
    };
    listenForEnter(this.box, go, this.life.signal);
  }

  later(delay: number, act: () => void): void {
    setTimeout(() => this.life.signal.aborted || act(), delay);
  }
}
