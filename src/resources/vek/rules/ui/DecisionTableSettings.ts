/*
 * Lets the user choose a rule's hit policy, edit its condition columns and follow up on its result
 * columns. Changes of structure run through a RuleSession, either shared by _join or created at
 * the first drawing, while single fields are written straight to the rule's model. The session's
 * start and end callbacks lock the settings and then rebuild the settings model and the rows. That
 * JSON model, "settingsModel", holds what the rule itself does not: the choices on offer, what is
 * enabled, and the messages. Rows find their part of it under /tableData by the column's Id.
 */
import Button from "vek/m/Button";
import Column from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import HBox from "vek/m/HBox";
import Label from "vek/m/Label";
import Link from "vek/m/Link";
import MessageStrip from "vek/m/MessageStrip";
import Select from "vek/m/Select";
import Table from "vek/m/Table";
import Text from "vek/m/Text";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import Item from "vek/ui/core/Item";
import Device from "vek/ui/Device";
import GridContainerData from "vek/ui/layout/form/GridContainerData";
import SimpleForm from "vek/ui/layout/form/SimpleForm";
import VerticalLayout from "vek/ui/layout/VerticalLayout";
import type Context from "vek/ui/model/Context";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import askLanguage from "./askLanguage";
import ExpressionAdvanced from "./ExpressionAdvanced";
import getText from "./getText";
import library from "./library";
import Band from "./table/Band";
import DeletedColumn from "./table/DeletedColumn";
import newRecords from "./table/newRecords";
import ResultColumns from "./table/ResultColumns";
import RuleSession from "./table/RuleSession";
import TypedAhead from "./table/TypedAhead";
import textOfHitPolicy from "./table/textOfHitPolicy";

interface DecisionTableSettings extends Declared<typeof DecisionTableSettings> {
  /** "settingsModel" to the settings' own controls. */
  _internalModel: JSONModel;
  _oSession?: RuleSession;
  _oResults?: ResultColumns;
  conditionsTable?: Table;
  /**
   * True until the settings model has been filled for the first time; keeps a later drawing from
   * creating the new table twice.
   */
  firstLoad: boolean;
  /**
   * True until the layout exists. Later drawings keep the layout, and with it the user's place in
   * the fields.
   */
  needCreateLayout: boolean;
}

const { DecisionTableColumn, ExpressionCategory, ExpressionTokenType, RuleFormat, RuleHitPolicy } = library;
/**
 * Limits the suggestions to comparison words, as just these can stand as a fixed operator between
 * a column's expression and its cells.
 */
const OPERATORS = (["comparisonOp", "comparisonBetweenOp", "comparisonExistOp"] as const).map((name) => ({
  tokenType: ExpressionTokenType.reservedWord,
  tokenCategory: ExpressionCategory[name],
}));

/** The hit policy and the condition columns of the rule that is the binding context. */
const DecisionTableSettings = defineClass("vek.rules.ui.DecisionTableSettings").extends(
  Control,
  {
    library: "vek.rules.ui",
    properties: {
      /** The rule has no columns yet, and gets its table when the settings are first drawn. */
      newDecisionTable: { type: "boolean", defaultValue: false },
      hitPolicies: { type: "vek.rules.ui.RuleHitPolicy[]", defaultValue: ["FM", "AM"] },
    },
    aggregations: { mainLayout: { type: "vek.ui.core.Control", multiple: false } },
    associations: { expressionLanguage: { type: "vek.rules.ui.services.ExpressionLanguage", multiple: false } },
  },
  {
    init() {
      this.firstLoad = this.needCreateLayout = true;
      this._internalModel = new JSONModel();
      // Without a delay the settings are locked as soon as a change starts, so no click gets
      // through in between.
      this.setModel(this._internalModel, "settingsModel").setBusyIndicatorDelay(0);
    },

    /** Shares the session of the decision table, which so follows each change. */
    _join(session: RuleSession): void {
      this._oSession = session;
      this._oResults = new ResultColumns(session, this);
      const onStart = () => {
        // The rows must not follow the model halfway through a change. _afterSaveWorkaround drops
        // this suspended binding and makes a new one.
        this.conditionsTable?.getBinding("items")?.suspend();
        this.setBusy(true);
      };
      const onNews = () => this._tellNews(session);
      // The watch ends with these settings, but a session that was handed in does not: its
      // lifetime stays with whoever made it.
      this.lifetime.own(session.watch({ onStart, onEnd: () => this._afterSaveWorkaround(), onNews }));
    },

    onBeforeRendering() {
      const context = this.getBindingContext();
      // Without a rule nothing is set up and the flags stay true, so a later drawing with a
      // context does it all.
      if (!context) return;
      // Nobody has shared a session by now, so the settings make their own, which ends with them.
      if (!this._oSession) this._join(this.lifetime.own(new RuleSession(context)));
      if (this.firstLoad) {
        this.firstLoad = false;
        this._initSettingsModel();
        // Not awaited: the layout below is built while the change may still be running, and the
        // rows are bound when it ends.
        if (this.getNewDecisionTable()) this._prepareNewRuleWorkaround();
      }
      if (!this.needCreateLayout) return;
      this.needCreateLayout = false;
      this.destroyAggregation("mainLayout", true).setAggregation("mainLayout", this._createLayout(), true);
    },

    // Replaces all the data, so /tableData is empty afterwards and the rows have to be created
    // anew to fill it. A failure text is lost, too, and must be set after this.
    _initSettingsModel(): void {
      const { context, columns, isRead } = this._oSession as RuleSession;
      const held = context.getProperty("DecisionTable/HitPolicy");
      // The rule's own policy is listed even if it is not on offer. With "FM" on offer and "AM"
      // held both are listed and the select is enabled; with one entry, or no policy read yet, it
      // is disabled.
      const hitPolicyEnumration = including(this.getHitPolicies(), held).map((key) => ({
        key,
        text: textOfHitPolicy(key),
      }));
      this._internalModel.setData({
        advancedMode: this._getAdvancedModeData(),
        hitPolicy: { enabled: hitPolicyEnumration.length > 1 && held !== undefined, hitPolicyEnumration },
        tableData: {},
        removeRowEnabled: columns.filter(({ Type }) => Type === DecisionTableColumn.Condition).length > 1,
        ...this._oResults?.describe(),
        failure: "",
        undo: this._oSession?.seen.undo?.text ?? "",
        needsRead: !isRead,
      });
    },

    /** Expressions are written as text, whatever the rule's format. */
    _getAdvancedModeData: () => ({ current: RuleFormat.Advanced, enabled: false, visible: true }),

    async _prepareNewRuleWorkaround(): Promise<void> {
      await this._goOnAfter(
        (this._oSession as RuleSession).change(() => this._prepareNewRule()),
        1,
      );
    },

    /** Leads the user to a condition once it is there. What he has typed by then stands there, too. */
    async _goOnAfter(change: Promise<boolean>, colId: number): Promise<void> {
      // Must start before the wait, or keys pressed while the change is being saved would be lost.
      const typed = new TypedAhead(this.lifetime, "field");
      const isMade = await change;
      const isAwaited = typed.end();
      // After a failed change there are no cells, and the steps below do nothing.
      const cells = isMade ? this._getCellsOf(colId) : undefined;
      cells?.[0]?.focus();
      (cells?.[0] as ExpressionAdvanced | undefined)?._write(typed.texts[0], typed.caret);
      // The button that was pressed is gone.
      if (!isAwaited) lastButtonOf(cells)?.focus();
    },

    _prepareNewRule(): void {
      const session = this._oSession as RuleSession;
      // An empty list of policies falls back to first match.
      const policy = this.getHitPolicies()[0] ?? RuleHitPolicy.FirstMatch;
      newRecords.createTable(session, policy, this._oResults?.attributes ?? []);
    },

    async _addConditionWorkaround(colId: number): Promise<void> {
      const session = this._oSession as RuleSession;
      // The condition and its cells are created in one change, so that no row of the table is left
      // without a cell for the new column.
      const change = session.change(() => {
        newRecords.createCondition(session, colId);
        newRecords.createCellsOfColumn(session, colId);
      });
      await this._goOnAfter(change, colId);
    },

    async _removeColumnWorkaround(column: Context): Promise<void> {
      const session = this._oSession as RuleSession;
      // Read beforehand, as the column's record may be gone after the change.
      const colId: number = column.getProperty("Id");
      if (!(await session.change(() => DeletedColumn.remove(session, column)))) return;
      // The focus goes to the row that has moved up: after removing the second of three it is the
      // former third. After removing the last it is the one before.
      lastButtonOf(this._getCellsOf(colId))?.focus();
    },

    /** Those of a condition or, if there is none with that number, of the last. */
    _getCellsOf(colId: number): Control[] | undefined {
      // Finishes pending drawings, since rows that are not yet in the page cannot take the focus.
      vek.ui.getCore().applyChanges();
      // The callers have waited for a change, and the settings may have been destroyed meanwhile.
      // The empty list then gives undefined.
      const items = (this.bIsDestroyed ? [] : (this.conditionsTable?.getItems() ?? [])) as ColumnListItem[];
      return (items[colId - 1] ?? items.at(-1))?.getCells();
    },

    // The order matters. The old rows go before their data does, the model is emptied before the
    // new rows fill it, and the lock is lifted last.
    _afterSaveWorkaround(): void {
      this.conditionsTable?.unbindAggregation("items");
      this._initSettingsModel();
      this._internalModel.setProperty("/failure", this._oSession?.failure);
      this._bindConditions();
      this.setBusy(false);
    },

    // Sets just the two messages and leaves the rows alone, so a text being typed is not
    // disturbed.
    _tellNews({ failure, seen }: RuleSession): void {
      this._internalModel.setProperty("/failure", failure);
      this._internalModel.setProperty("/undo", seen.undo?.text ?? "");
    },

    _createLayout(): VerticalLayout {
      const warning = new MessageStrip({
        type: "Warning",
        text: getText("decisionTableSettingsWarningMsg"),
        showIcon: true,
        showCloseButton: true,
        visible: !this.getNewDecisionTable(),
      });
      const failure = new Band({
        text: "{settingsModel>/failure}",
        action: { path: "settingsModel>/needsRead", formatter: (isNeeded) => (isNeeded ? getText("readAgain") : "") },
        press: () => this._oSession?.read(),
      });
      const undo = new Band({
        type: "Information",
        text: "{settingsModel>/undo}",
        action: getText("undo"),
        press: () => this._oSession?.takeBack(),
      });
      const hitPolicy = createSelect("/hitPolicy/hitPolicyEnumration", "text", "DecisionTable/HitPolicy");
      const form = new SimpleForm({
        editable: true,
        layout: "ResponsiveGridLayout",
        maxContainerCols: 1,
        columnsL: 1,
        columnsM: 1,
        labelSpanM: 1,
        content: [
          createLabel("hitPolicy"),
          hitPolicy.setWidth("25%").bindProperty("enabled", "settingsModel>/hitPolicy/enabled"),
          new Label(),
          this._createTable(),
          createLabel("ouput"),
          new Text({ width: "25%", text: "{ResultDataObjectName}" }),
          ...createOffer("newResults", "addResults", () => this._oResults?.add()),
          ...createOffer("changedResults", "updateResults", () => this._oResults?.update()),
          ...createOffer("goneResult", "removeResult", () => this._oResults?.remove()),
        ],
      });
      return new VerticalLayout({
        width: "100%",
        content: [failure, undo, warning.addStyleClass("vekUiTinyMargin"), form],
      });
    },

    _createTable(): Table {
      const header = (textKey: string, suffix: string) =>
        createLabel(textKey, `${this.getId()}-${suffix}`).setDesign("Bold");
      // Checked once, when the table is made; the widths do not follow a later change of the
      // window.
      const isNarrow = Device.media.matches(0, 599);
      const onPhoneBelow = { minScreenWidth: "Tablet", demandPopin: true, popinDisplay: "Block" } as const;
      this.conditionsTable = new Table({
        backgroundDesign: "Translucent",
        showSeparators: "None",
        fixedLayout: true,
        keyboardMode: "Edit",
        showNoData: false,
        layoutData: new GridContainerData({ halfGrid: false }),
        columns: [
          new Column({ width: isNarrow ? "auto" : "50%", header: header("colOfDecisionTable", "expression") }),
          new Column({ width: "30%", header: header("fixedOperator", "operator"), ...onPhoneBelow }),
          new Column({ width: isNarrow ? "7rem" : "20%", hAlign: "End" }),
        ],
      });
      this.conditionsTable.addStyleClass("vekRULTDecisionTableSettings vekThemeHighlight-asBackgroundColor");
      this.conditionsTable.data("zelk-id", "columnsTable", true);
      this._bindConditions();
      return this.conditionsTable;
    },

    _bindConditions(): void {
      // Before the rule is read, or during a change, the table stays without rows. The end of the
      // session's work leads here again.
      if (!this._oSession?.isRead || this._oSession.isBusy) return;
      // Expanding the condition brings expression and operator along with each column, which the
      // row factory reads at once.
      this.conditionsTable?.bindAggregation("items", {
        path: "DecisionTable/DecisionTableColumns",
        filters: [new Filter("Type", "EQ", DecisionTableColumn.Condition)],
        parameters: { expand: "Condition" },
        factory: (id, column) => this._tableColumnsFactory(id, column),
      });
    },

    _tableColumnsFactory(id: string, column: Context): ColumnListItem {
      const colId: number = column.getProperty("Id");
      // Fills this row's part of the settings model first, so that the operator select finds its
      // items and its enabled state when it is bound.
      this._setFixedOperatorOnExpressionChange(column);
      const operator = createSelect(`/tableData/${colId}/fixOperatorEnumration`, "value", "Condition/FixedOperator");
      operator.setWidth("100%").addAriaLabelledBy(`${this.getId()}-operator`);
      operator.bindProperty("enabled", `settingsModel>/tableData/${colId}/fixOperatorEnabled`);
      const button = (icon: string, textKey: string, press: () => void) =>
        new Button({ type: "Transparent", icon: `vek-icon://${icon}`, tooltip: getText(textKey), press });
      const remove = button("sys-cancel", "removeColumn", () => this._removeColumnWorkaround(column));
      // The new condition goes right behind this one: pressed in column 2, it is created as number
      // 3.
      const add = button("add", "addColumn", () => this._addConditionWorkaround(colId + 1));
      remove.bindProperty("visible", "settingsModel>/removeRowEnabled");
      const buttons = new HBox({ height: "1em", justifyContent: "End", alignItems: "Center", items: [remove, add] });
      return new ColumnListItem(id, { cells: [this._getColumnControlObject(column), operator, buttons] });
    },

    _getColumnControlObject(column: Context): Control {
      const followExpression = () => this._setFixedOperatorOnExpressionChange(column);
      return new ExpressionAdvanced({
        expressionLanguage: this.getExpressionLanguage(),
        ariaLabelledBy: [`${this.getId()}-expression`],
        placeholder: getText("expressionPlaceHolder"),
        validateOnLoad: true,
        type: "NonComparison",
        value: { path: "Condition/Expression", mode: "TwoWay", events: { change: followExpression } },
        // Tab leads from the text to the operator, which must be there by then.
        liveChange: (event) =>
          this._internalModel.setProperty(
            `/tableData/${column.getProperty("Id")}/fixOperatorEnabled`,
            !!event.getParameter("newValue"),
          ),
        // Brackets come first, so that the operators are looked up for the text that is stored. If
        // the text was emptied, its operator is cleared before the lookup, which would otherwise
        // list it again as the held one.
        change: (event) => {
          this._storeInBrackets(column);
          const isOrphan = !event.getParameter("newValue") && column.getProperty("Condition/FixedOperator");
          if (isOrphan) this._oSession?.model.setProperty("Condition/FixedOperator", "", column);
          followExpression();
        },
      });
    },

    /** A cell is read right behind its head, and would belong to the last part of "a or b" alone. */
    _storeInBrackets(column: Context): void {
      const text: string = (column.getProperty("Condition/Expression") ?? "").trim();
      // If the language gives no answer, the text stays as it is. An open grouping such as "a or
      // b" is stored as "(a or b)".
      const isOpen = askLanguage(this, (language) => language._getGrouping(text))?.isOpen;
      if (isOpen) this._oSession?.model.setProperty("Condition/Expression", `(${text})`, column);
    },

    _setFixedOperatorOnExpressionChange(column: Context): void {
      const { Expression = "", FixedOperator = "" } = column.getProperty("Condition") ?? {};
      const data = this._getFixedOperatorDataForExpression(Expression, FixedOperator);
      // A column that has been removed has no object any more, and no data is stored for it.
      if (column.getObject()) this._internalModel.setProperty(`/tableData/${column.getProperty("Id")}`, data);
    },

    /** @param held The column's own operator, which is listed even if the language does not offer it. */
    _getFixedOperatorDataForExpression(expression?: string | null, held?: string | null) {
      // Without an expression the language is not asked, and the list holds the default entry and
      // perhaps the held operator.
      const offered = expression ? askLanguage(this, (it) => it.getSuggestionsByCategories(expression, OPERATORS)) : [];
      const operators = including(offered?.map(({ text }) => text) ?? [], held).map((key) => ({ key, value: key }));
      // The empty key stands for no fixed operator and comes first, so the user can always go back
      // to it.
      return {
        fixOperatorEnumration: [{ key: "", value: getText("fixOperatorDefaultValue") }, ...operators],
        fixOperatorEnabled: !!expression,
      };
    },
  },
);

/**
 * The third cell holds the buttons, and its last one adds a condition. Unlike the remove button it
 * is never hidden, so it can take the focus.
 */
const lastButtonOf = (cells?: Control[]) => (cells?.[2] as HBox | undefined)?.getItems().at(-1);

/**
 * The set keeps the first of equal entries: "=" and ">" with ">" held stay two, while "in" held is
 * added at the end.
 */
const including = (offered: string[], held?: string | null) => [...new Set(held ? [...offered, held] : offered)];

const createLabel = (textKey: string, id?: string) =>
  new Label({ id, text: getText(textKey), tooltip: getText(textKey) });

/** A link that is there while the settings have something for it. */
function createOffer(name: string, textKey: string, press: () => void): Control[] {
  const path = `settingsModel>/${name}`;
  const visible = { path, formatter: Boolean };
  const text = { path, formatter: (names: string) => getText(textKey, [names]) };
  // The empty label fills the form's label column, and shares the link's visibility so that no
  // blank line remains.
  return [new Label({ visible }), new Link({ text, visible, press })];
}

/** Writes the rule only when the user chooses: a select settles on a key by itself while its items come and go. */
function createSelect(listPath: string, textName: string, keyPath: string): Select {
  const template = new Item({ key: "{settingsModel>key}", text: `{settingsModel>${textName}}` });
  const select: Select = new Select({
    items: { path: `settingsModel>${listPath}`, template, templateShareable: false },
    selectedKey: { path: keyPath, mode: "OneWay" },
    // The path is resolved against the select's own context: the rule for the hit policy, the
    // row's column for a fixed operator. That lets both kinds share this function.
    change: () =>
      select
        .getModel<RuleSession["model"]>()
        ?.setProperty(keyPath, select.getSelectedKey(), select.getBindingContext()),
  });
  return select;
}

declare global {
  interface VekTypes {
    "vek.rules.ui.DecisionTableSettings": DecisionTableSettings;
  }
}

export default DecisionTableSettings;
