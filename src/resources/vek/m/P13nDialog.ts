/*
 * Holds several panels, shows one of them and collects their results. Each added panel gets a
 * navigation item, and callbacks for validation and change notice that lead back to the dialog. On
 * a phone the items form a list that gives way to the chosen panel; elsewhere they are segments in
 * the sub-header. Opening records the state of the panels, so that cancel and escape can bring it
 * back, while OK validates first and then passes on one payload for all panels.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Device from "vek/ui/Device";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import Bar from "./Bar";
import Button from "./Button";
import Dialog from "./Dialog";
import childChange, { type ChildEvent } from "./helpers/childChange";
import copyBinding from "./helpers/copyBinding";
import getText from "./helpers/getText";
import List from "./List";
import type P13nPanel from "./P13nPanel";
import validation, { type ValidationMessage, type Validator } from "./p13n/validation";
import SegmentedButton from "./SegmentedButton";
import StandardListItem from "./StandardListItem";
import Title from "./Title";

import "./P13nPanel";

type NavigationItem = StandardListItem | Button;

interface P13nDialog extends Declared<typeof P13nDialog> {
  /**
   * Missing until a second panel comes, so its users have to allow for undefined.
   */
  _oNavigation?: List | SegmentedButton;
  _oResetButton?: Button;
  /** This and the title are there on phones only. */
  _oBackButton?: Button;
  _oTitle?: Title;
  /** A destroyed panel has lost its custom data, and its item must still be found. */
  _mItems: Map<object, NavigationItem>;
  _mValidationListener: Map<object, Validator>;
  /** Takes back what the user has decided since the dialog was opened. */
  _fnTakeBack?: () => void;
}

const NAVIGATION_ITEM = "vekMP13nDialogNavigationItem";

/** A dialog in which the user adjusts how a table or chart shows its data. It shows one of its panels at a time. */
const P13nDialog = defineClass("vek.m.P13nDialog").extends(
  Dialog,
  {
    library: "vek.m",
    properties: {
      showReset: { type: "boolean", defaultValue: false },
      /** Turns true when the user changes something. */
      showResetEnabled: { type: "boolean", defaultValue: true },
      initialVisiblePanelType: { type: "vek.m.P13nPanelType", defaultValue: null },
    },
    defaultAggregation: "panels",
    aggregations: { panels: { type: "vek.m.P13nPanel", singularName: "panel", bindable: "bindable" } },
    events: {
      /** The payload has each panel's result under the panel's type. */
      ok: { parameters: { payload: { type: "object" as Holding<Record<string, object>> } } },
      /** The panels show again what they showed when the dialog was opened. */
      cancel: {},
      /** Putting the panels' items back is up to the listeners. */
      reset: {},
    },
  },
  {
    ...validation,

    init(): void {
      this.addStyleClass("vekMP13nDialog");
      Dialog.prototype.init.call(this);
      // Both maps have to exist before the panels listener is attached, as it reads and writes
      // them.
      this._mItems = new Map();
      this._mValidationListener = new Map();
      this._attachModifyAggregation("panels", null, this._onPanelsChange, this);
      this._createDialog();
    },

    _createDialog(): void {
      const title = getText("P13NDIALOG_VIEW_SETTINGS");
      this.setHorizontalScrolling(false);
      if (Device.system.phone) {
        this._oTitle = new Title({ level: "H1" }).setText(title);
        this._oBackButton = new Button({ type: "Back", visible: false, press: () => this._backToList() });
        this._oBackButton.setTooltip(getText("BUTTON_BACK"));
        this.setStretch(true).setVerticalScrolling(false);
        this.setCustomHeader(new Bar({ contentLeft: [this._oBackButton], contentMiddle: [this._oTitle] })._asOwnPart());
      } else {
        this.setContentWidth("65rem").setContentHeight("40rem").setDraggable(true).setResizable(true).setTitle(title);
      }
      for (const button of [this._createOKButton(), this._createCancelButton(), this._createResetButton()]) {
        this.addButton(button._asOwnPart());
      }
    },

    _createOKButton(): Button {
      const settings = { text: getText("MSGBOX_OK"), type: "Emphasized", press: () => this._confirm() } as const;
      return new Button(`${this.getId()}-ok`, settings);
    },

    _createCancelButton(): Button {
      return new Button(`${this.getId()}-cancel`, { text: getText("MSGBOX_CANCEL"), press: () => this._cancel() });
    },

    _createResetButton(): Button {
      this._oResetButton = new Button(`${this.getId()}-reset`, {
        text: getText("P13NDIALOG_RESET"),
        type: "Transparent",
        visible: this.getShowReset(),
        enabled: this.getShowResetEnabled(),
        press: () => {
          // The flag is set on every panel before the event, so it is already there when listeners
          // put the items back.
          for (const panel of this.getPanels()) panel._bReset = true;
          this.fireReset();
        },
      });
      return this._oResetButton;
    },

    // The third argument of setProperty keeps the dialog from being invalidated; the button is
    // updated directly instead.
    setShowReset<This>(this: This, show?: boolean | null): This {
      const dialog = (this as P13nDialog).setProperty("showReset", show, true);
      dialog._oResetButton?.setVisible(dialog.getShowReset());
      return this;
    },

    setShowResetEnabled<This>(this: This, enabled?: boolean | null): This {
      const dialog = (this as P13nDialog).setProperty("showResetEnabled", enabled, true);
      dialog._oResetButton?.setEnabled(dialog.getShowResetEnabled());
      return this;
    },

    /** The panels may have come first. */
    setInitialVisiblePanelType<This>(this: This, type?: VekTypes["vek.m.P13nPanelType"] | null): This {
      const dialog = (this as P13nDialog).setProperty("initialVisiblePanelType", type, true);
      const panel = dialog.getPanels().find((one) => one.getType() === type);
      // Once the dialog is open, the panel the user is looking at is not replaced.
      if (panel && !dialog.isOpen()) dialog._setVisibilityOfPanel(panel);
      return this;
    },

    // Panels

    _onPanelsChange(event: ChildEvent): void {
      const { child: panel, isNew } = childChange<P13nPanel>(event);
      if (!isNew) {
        // The item is found through the map, so this lookup has to come before the entry is
        // deleted.
        this._getNavigationItemByPanel(panel)?.destroy();
        this._mItems.delete(panel);
        this._mValidationListener.delete(panel);
        return;
      }
      const item = this._mapPanelToNavigationItem(panel) as NavigationItem;
      // The item must be in the map before the next two calls, since both look it up there. data
      // returns the panel when it sets a value, which makes the panel the key.
      this._mItems.set(panel.data(NAVIGATION_ITEM, item), item);
      this._getNavigationControl();
      this._setVisibilityOfPanel(panel);
      this._setDialogTitleFor(panel);
    },

    _mapPanelToNavigationItem(panel?: P13nPanel | null): NavigationItem | null {
      if (!panel) return null;
      const item = Device.system.phone ? new StandardListItem({ type: "Navigation" }) : new Button();
      const name = Device.system.phone ? "title" : "text";
      // A bound title hands its binding to the item, so both follow the model. Otherwise the
      // present title is copied once.
      if (!copyBinding(panel, "title", item, name)) item.setProperty(name, panel.getTitle());
      // Through these callbacks a panel reaches the dialog: it can have all validators run,
      // register its own, or report a change by the user.
      panel.setValidationExecutor(this._callValidationExecutor.bind(this));
      panel.setValidationListener(this._registerValidationListener.bind(this));
      panel.setChangeNotifier(this._callChangeNotifier.bind(this));
      return item;
    },

    /** With an item for each panel. It is made when the second panel comes. */
    _getNavigationControl(): List | SegmentedButton | null {
      const panels = this.getPanels();
      if (panels.length > 1) this._oNavigation ??= this._createNavigationControl();
      const aggregation = this._oNavigation instanceof List ? "items" : "buttons";
      // Goes over all panels, not just the new one. The first panel's item has no parent while it
      // is alone; when the second panel comes, both are inserted, at 0 and 1. Items that have a
      // parent stay where they are.
      for (const [index, panel] of panels.entries()) {
        const item = this._getNavigationItemByPanel(panel);
        if (item && !item.getParent()) this._oNavigation?.insertAggregation(aggregation, item, index);
      }
      // With fewer than two panels the answer is null, even if the control was made earlier.
      return (panels.length > 1 && this._oNavigation) || null;
    },

    _createNavigationControl(): List | SegmentedButton {
      if (Device.system.phone) {
        const list = new List({ mode: "None" });
        this.addContent(list._asOwnPart());
        return list.attachItemPress((event) => this._switchPanel(event.getParameter("listItem") as NavigationItem));
      }
      const segments = new SegmentedButton({ width: "100%" });
      this.setSubHeader(new Bar({ contentLeft: [segments] })._asOwnPart());
      return segments.attachSelect((event) => this._switchPanel(event.getParameter("button")));
    },

    _getNavigationItemByPanel(panel?: P13nPanel | null): NavigationItem | null {
      return (panel && this._mItems.get(panel)) ?? null;
    },

    _getPanelByNavigationItem(item: NavigationItem): P13nPanel | null {
      return this.getPanels().find((panel) => this._getNavigationItemByPanel(panel) === item) ?? null;
    },

    getVisiblePanel(): P13nPanel | null {
      return this.getPanels().find((panel) => panel.getVisible()) ?? null;
    },

    _getVisiblePanelID(): string | null {
      return this.getVisiblePanel()?.getId() ?? null;
    },

    // Decides whether a newly added or newly chosen initial panel is shown. A sole panel is shown
    // on every device. Off the phone, the first panel is thus visible at once, and a second one
    // takes over only if its type is the initial one. On a phone a second panel hides both, which
    // leaves the list in view.
    _setVisibilityOfPanel(panel: P13nPanel): void {
      const { phone } = Device.system;
      const isInitial = !phone && Boolean(panel.getType()) && panel.getType() === this.getInitialVisiblePanelType();
      const isVisible = isInitial || this.getPanels().length === 1;
      if (isVisible) {
        // The panel is told before it becomes visible.
        panel.beforeNavigationTo();
        if (!this.getModel()) this.setModel(panel.getModel("$vekmP13nPanel"), "$vekmP13nDialog");
        this.setVerticalScrolling(panel.getVerticalScrolling());
      }
      panel.setVisible(isVisible);
      if (isVisible || phone) this._setVisibilityOfOtherPanels(panel, false);
      this._updateNavigation();
    },

    _setVisibilityOfOtherPanels(panel: P13nPanel | null, visible: boolean): void {
      for (const other of this.getPanels()) if (other !== panel) other.setVisible(visible);
    },

    /** The segments tell which panel is shown; the phone's list gives way to it. */
    _updateNavigation(): void {
      const panel = this.getVisiblePanel();
      if (this._oNavigation instanceof SegmentedButton) {
        // The lookup gives null when no panel is visible, and then no segment is selected.
        this._oNavigation.setSelectedButton(this._getNavigationItemByPanel(panel) as Button | null);
      } else {
        this._oNavigation?.setVisible(!panel);
        // A single panel has no list to go back to, so the button stays hidden.
        this._oBackButton?.setVisible(Boolean(panel) && this.getPanels().length > 1);
      }
    },

    _setDialogTitleFor(panel?: P13nPanel | null): void {
      // Falls back to the general title if the panel is hidden or its own title is empty.
      this._oTitle?.setText((panel?.getVisible() && panel.getTitle()) || getText("P13NDIALOG_VIEW_SETTINGS"));
    },

    // Shows the panel of the pressed item, then hides the others, and updates navigation and title
    // to match. An item without a panel changes nothing.
    _switchPanel(item: NavigationItem): void {
      const panel = this._getPanelByNavigationItem(item);
      if (!panel) return;
      this.setVerticalScrolling(panel.getVerticalScrolling());
      panel.beforeNavigationTo();
      this._setVisibilityOfOtherPanels(panel.setVisible(true), false);
      this._updateNavigation();
      this._setDialogTitleFor(panel);
      if (!this.isOpen()) return;
      // Drawing happens right away because the focus below needs the new panel's elements in the
      // page.
      this.rerender();
      // The pressed row has gone with the list. A field would bring up the keyboard.
      const stops = Device.system.phone ? dom.tabbables(dom.domById(this._getVisiblePanelID())) : [];
      // Off the phone the list of stops is empty and the focus is left alone.
      stops.find((stop) => !stop.matches("input, textarea"))?.focus();
    },

    // Hides the panel and returns the phone to its list. The title is set after hiding, so it
    // falls back to the general one, and the focus goes to the item of the panel just left.
    _backToList(): void {
      if (!this._oNavigation) return;
      const panel = this.getVisiblePanel()?.setVisible(false);
      this._updateNavigation();
      this._setDialogTitleFor(panel);
      if (!this.isOpen()) return;
      this.rerender();
      this._getNavigationItemByPanel(panel)?.focus();
    },

    open<This>(this: This): This {
      const dialog = this as P13nDialog;
      // A closing still under way is completed first, so that the check below treats this as a
      // fresh opening.
      dialog.oPopup._finishClosing();
      // Calling open on a dialog that is already open keeps the earlier record, so cancel still
      // goes back to the start.
      if (!dialog.isOpen()) {
        const restorers = dialog.getPanels().map((panel) => panel._keepState());
        const canReset = dialog.getShowResetEnabled();
        dialog._fnTakeBack = () => {
          for (const restore of restorers) restore();
          // Comes after the panels, so the recorded value stands whatever their restoring did to
          // it.
          dialog.setShowResetEnabled(canReset);
        };
      }
      return Dialog.prototype.open.call(dialog) as This;
    },

    // Answers

    _registerValidationListener(panel: object, validator: Validator): void {
      this._mValidationListener.set(panel, validator);
    },

    _callValidationExecutor(): ValidationMessage[] {
      // A validator may return nothing, which counts as no messages.
      return [...this._mValidationListener.values()].flatMap((validate) => validate() ?? []);
    },

    _callChangeNotifier(): void {
      this.setShowResetEnabled(true);
    },

    // Collects the types of panels that refuse to be left and all validation messages, and goes on
    // directly if no validation dialog is shown. Otherwise goOn is in the hands of that dialog.
    // The payload is built inside goOn, so it holds the panels' results at that moment. Two panels
    // of the same type share one key, and the later one wins.
    _confirm(): void {
      const panels = this.getPanels();
      const failedTypes = panels.filter((panel) => !panel.onBeforeNavigationFrom()).map((panel) => panel.getType());
      const goOn = () => {
        const payload = Object.fromEntries(panels.map((panel) => [panel.getType(), panel.getOkPayload()]));
        // A listener may destroy the dialog, and then there is nothing left to close.
        if (!this.fireOk({ payload }).bIsDestroyed) this.close();
      };
      if (!this._showValidationDialog(goOn, failedTypes, this._callValidationExecutor())) goOn();
    },

    _cancel(): void {
      // The panels are restored before the event, so listeners find the old state. A dialog that
      // was never opened has nothing to take back.
      this._fnTakeBack?.();
      if (!this.fireCancel().bIsDestroyed) this.close();
    },

    _onEscape(event: ControlEvent): void {
      // An event that is already marked takes nothing back and fires no cancel, but it still goes
      // on to the base method.
      if (!event.isMarked()) {
        this._fnTakeBack?.();
        this.fireCancel();
      }
      if (!this.bIsDestroyed) Dialog.prototype._onEscape.call(this, event);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.P13nDialog": P13nDialog;
  }
}

export default P13nDialog;
