import "./library";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import JSONModel from "vek/ui/model/json/JSONModel";
import keepDecisions from "./p13n/keepDecisions";
import type { Validator } from "./p13n/validation";

import "./P13nItem";

interface P13nPanel extends Declared<typeof P13nPanel> {
  _oPanelModel: JSONModel;
  /** The columns or fields that the user has decided on since the state was kept. */
  _oDecidedKeys: Set<string>;
  /** Whether he has asked for a reset since then. */
  _bReset: boolean;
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
      this._oDecidedKeys = new Set();
      this._bReset = false;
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
     * @param name The aggregation with the items that hold what the user has decided.
     * @returns The function that takes back what the user decides from now on, a reset as well.
     */
    _keepState(name?: string): () => void {
      const offered = this.getItems().map((item) => [item, item.getVisible()] as const);
      const putBack = name ? keepDecisions(this, name) : () => {};
      const hasChanged = this._oPanelModel.getProperty("/changed");
      this._oDecidedKeys = new Set();
      this._bReset = false;
      return () => {
        if (this._bReset || this._oDecidedKeys.size > 0) {
          for (const [item, visible] of offered) if (!item.bIsDestroyed) item.setVisible(visible);
          putBack((key) => this._bReset || this._oDecidedKeys.has(key));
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
