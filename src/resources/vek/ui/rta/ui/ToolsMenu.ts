import Button from "vek/m/Button";
import Label from "vek/m/Label";
import Toolbar from "vek/m/Toolbar";
import ToolbarLayoutData from "vek/m/ToolbarLayoutData";
import ToolbarSpacer from "vek/m/ToolbarSpacer";
import defineClass, { type Declared, type Settings as SettingsOf } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import Popup from "vek/ui/core/Popup";
import RenderLoop from "vek/ui/core/RenderLoop";
import Settings from "vek/ui/fl/registry/Settings";
import FlexUtils from "vek/ui/fl/Utils";
import getText from "../getText";

interface ToolsMenu extends Declared<typeof ToolsMenu> {
  /** There from `createToolbar` on. */
  _oParts: { bar: Toolbar; title: Label; undo: Button; redo: Button; transport: Button } | undefined;
  _oWrapper: HTMLElement | undefined;
  _oRootControl: Element | undefined;
}

const VISIBLE = "vekUiRTAToolBarVisible";
const INVISIBLE = "vekUiRTAToolBarInvisible";

const fixed = () => new ToolbarLayoutData({ shrinkable: false });

/** The bar at the top of the page while an app is being adapted. It only tells which button was pressed. */
const ToolsMenu = defineClass("vek.ui.rta.ui.ToolsMenu").extends(
  Control,
  {
    library: "vek.ui.rta",
    aggregations: { toolbars: { type: "vek.m.Toolbar", singularName: "toolbar" } },
    events: {
      undo: {},
      redo: {},
      restore: {},
      transport: {},
      /** The exit button was pressed. */
      toolbarClose: {},
      /** The bar has gone after `hide`. */
      close: {},
    },
  },
  {
    createToolbar(): void {
      if (this._oParts) return;
      const button = (action: string, event: string, settings: SettingsOf<Button>) =>
        new Button({
          type: "Transparent",
          tooltip: getText(`BTN_${action}`),
          layoutData: fixed(),
          press: () => this.fireEvent(event),
          ...settings,
        }).data("Action", action, true);
      const title = new Label({ layoutData: fixed() });
      const undo = button("UNDO", "undo", { icon: "vek-icon://undo", enabled: false });
      const redo = button("REDO", "redo", { icon: "vek-icon://redo", iconFirst: false, enabled: false });
      const transport = button("TRANSPORT", "transport", { text: getText("BTN_TRANSPORT"), visible: false });
      const content = [
        title,
        new Label({ text: ` - ${getText("TOOLBAR_TITLE")}`, layoutData: fixed() }),
        new ToolbarSpacer(),
        undo,
        redo,
        button("RESTORE", "restore", { text: getText("BTN_RESTORE") }),
        transport,
        button("EXIT", "toolbarClose", { text: getText("BTN_EXIT") }),
      ];
      const bar = new Toolbar({ active: true, content }).addStyleClass("vekUiRTAToolBar vekContrast");
      this._oParts = { bar, title, undo, redo, transport };

      this._oWrapper = Object.assign(document.createElement("section"), {
        id: "RTA-Toolbar",
        className: "vekUiRTAToolsMenuWrapper",
        ariaLabel: getText("TOOLBAR_TITLE"),
      });
      this._oWrapper.style.zIndex = String(Popup.getNextZIndex());
      document.body.prepend(this._oWrapper);
      this.addToolbar(bar).placeAt(this._oWrapper);
    },

    setTitle(text: string): void {
      this._oParts?.title.setText(text);
    },

    setRootControl(control: Element): void {
      this._oRootControl = control;
    },

    /** Offers the transport button where the system allows it. @returns Whether changes are published. */
    async _checkTransportAvailable(): Promise<boolean | undefined> {
      const settings = await Settings.getInstance(FlexUtils.getComponentClassName(this._oRootControl)).catch(() => {});
      const publishes = settings?.allowsTransports() ? settings.isKibEnabled() : undefined;
      this._oParts?.transport.setVisible(publishes !== undefined);
      this.adaptTransportText(Boolean(publishes));
      return publishes;
    },

    adaptTransportText(publishes: boolean): void {
      const text = getText(publishes ? "BTN_PUBLISH" : "BTN_TRANSPORT");
      this._oParts?.transport.setText(text).setTooltip(text);
    },

    /** A button that is disabled under the focus leaves it to the bar. */
    adaptUndoRedoEnablement(canUndo: boolean, canRedo: boolean): void {
      if (!this._oParts) return;
      const { bar, undo, redo } = this._oParts;
      const losesFocus = [canUndo || undo, canRedo || redo].some(
        (off) => off !== true && off.getDomRef() === document.activeElement,
      );
      undo.setEnabled(canUndo);
      redo.setEnabled(canRedo);
      if (losesFocus) bar.focus();
    },

    show(): void {
      this.lifetime.renew("hiding");
      this._oParts?.bar.addStyleClass(VISIBLE).removeStyleClass(INVISIBLE);
    },

    /** `close` follows once, also where there is no animation. */
    hide(): void {
      const hiding = this.lifetime.renew("hiding");
      const animations = this._oParts?.bar.addStyleClass(INVISIBLE).getDomRef()?.getAnimations() ?? [];
      void Promise.allSettled(animations.map(({ finished }) => finished)).then(
        () => hiding.hasEnded || this.fireClose(),
      );
    },

    close(): void {
      this.fireToolbarClose();
    },

    exit() {
      const area = RenderLoop.getUIArea(this._oWrapper);
      area?.removeAllContent();
      area?.destroy();
      this._oWrapper?.remove();
      this._oParts = undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.ui.ToolsMenu": ToolsMenu;
  }
}

export default ToolsMenu;
