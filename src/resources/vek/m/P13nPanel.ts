import "./library";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import JSONModel from "vek/ui/model/json/JSONModel";
import type { Validator } from "./p13n/validation";

import "./P13nItem";

interface P13nPanel extends Declared<typeof P13nPanel> {
  _oPanelModel: JSONModel;
  /** What the user's decisions have added since the state was kept. */
  _aMadeItems: ManagedObject[];
}

/** Base class of the panels of a personalization dialog. Its model "$vekmP13nPanel" tells whether it has `/changed`. */
const P13nPanel = defineClass("vek.m.P13nPanel").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      title: { type: "string", bindable: "bindable" },
      type: { type: "vek.m.P13nPanelType" },
      /** False for a panel that scrolls by itself. */
      verticalScrolling: { type: "boolean", defaultValue: true },
      /** Set by the dialog. A panel calls it to have the user's change validated. */
      validationExecutor: { type: "any" as Holding<(() => unknown) | null> },
      /** Set by the dialog. A panel calls it to take part in the validation. */
      validationListener: { type: "any" as Holding<((panel: Control, validator: Validator) => void) | null> },
      /** Set by the dialog. */
      changeNotifier: { type: "any" as Holding<((panel: Control) => void) | null> },
    },
    defaultAggregation: "items",
    aggregations: {
      content: { singularName: "content" },
      items: { type: "vek.m.P13nItem", singularName: "item", bindable: "bindable" },
    },
  },
  {
    init(): void {
      this._aMadeItems = [];
      this._oPanelModel = new JSONModel({ changed: false });
      this.setModel(this._oPanelModel, "$vekmP13nPanel");
    },

    /** A copy has models of its own, and belongs to no dialog yet. */
    _addCloneSettings(settings: Record<string, unknown>): void {
      settings.models = Object.fromEntries(
        Object.entries(this.oModels).filter(([name]) => !name.startsWith("$vekmP13n")),
      );
      for (const name of ["validationExecutor", "validationListener", "changeNotifier"]) delete settings[name];
    },

    /** Called right before the panel is shown. */
    beforeNavigationTo(): void {},

    /** Whether what the user has chosen is valid. */
    onBeforeNavigationFrom(): boolean {
      return true;
    },

    /** What the panel adds to the dialog's event `ok`. */
    getOkPayload(): object {
      return {};
    },

    /**
     * @param decisions The items that hold what the user has decided.
     * @returns The function that takes back what the user decides from now on.
     */
    _keepState(decisions: ManagedObject[] = []): () => void {
      const settingsOf = (item: ManagedObject) =>
        Object.keys(item.getMetadata().getAllProperties()).map((name) => [name, item.getProperty(name)] as const);
      const kept = decisions.map((item) => [item, settingsOf(item)] as const);
      const hasChanged = this._oPanelModel.getProperty("/changed");
      this._aMadeItems = [];
      return () => {
        for (const item of this._aMadeItems.splice(0)) item.destroy();
        for (const [item, settings] of kept) {
          for (const [name, value] of item.bIsDestroyed ? [] : settings) item.setProperty(name, value);
        }
        this._oPanelModel.setProperty("/changed", hasChanged);
      };
    },

    _notifyChange(): void {
      this._oPanelModel.setProperty("/changed", true);
      this.getChangeNotifier()?.(this);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.P13nPanel": P13nPanel;
  }
}

export default P13nPanel;
