import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type Table from "vek/ui/table/Table";
import type CodeMirror from "vek/ui/thirdparty/codemirror";
import ExpressionAdvanced, { type Validation } from "./ExpressionAdvanced";

interface DecisionTableCellExpressionAdvanced extends Declared<typeof DecisionTableCellExpressionAdvanced> {}

/** The editor in a cell of a decision table. Its text goes on from the column's expression and fixed operator. */
const DecisionTableCellExpressionAdvanced = defineClass("vek.rules.ui.DecisionTableCellExpressionAdvanced").extends(
  ExpressionAdvanced,
  {
    library: "vek.rules.ui",
    properties: {
      headerValue: { type: "string", defaultValue: "", bindable: "bindable" },
      fixedOperator: { type: "string", defaultValue: "", bindable: "bindable" },
    },
  },
  {
    onAfterRendering() {
      this._handleCellSize();
      ExpressionAdvanced.prototype.onAfterRendering.call(this);
      // The page has been laid out for the focus by now.
      this.getDomRef()?.scrollIntoView({ block: "nearest", inline: "nearest" });
    },

    /** Under the header "true" each cell is a whole condition. */
    _getHeader(): string {
      return this.getHeaderValue() === "true" ? "" : this.getHeaderValue();
    },

    _getPrefix(): string {
      return `${this._getHeader()} ${this.getFixedOperator()} `;
    },

    _getEditorOptions(): CodeMirror.EditorConfiguration {
      /** As in a spreadsheet, what is typed next is for the cell below, or above. */
      const goOn = (rows: 1 | -1) => () => {
        const node = this.getDomRef();
        const grid = ElementRegistry.closest(node?.closest("table")) as Partial<Table> | undefined;
        const place = grid?._oFocus?.cellOf(node);
        if (place) grid?._oFocus?.goTo(Math.max(place.index + rows, 0), place.place);
        else this.getFocusDomRef()?.blur();
      };
      return {
        ...ExpressionAdvanced.prototype._getEditorOptions.call(this),
        headerValue: this._getHeader(),
        fixedOperator: this.getFixedOperator(),
        filterOutStructuredCond: true,
        // It is checked when it is opened, so who only passes through need not wait for that again.
        shouldValidate: this._oFormer?.shouldValidate ?? false,
        // A line break would not be seen.
        extraKeys: { Enter: goOn(1), "Shift-Enter": goOn(-1) },
      };
    },

    /** Blanks around a text say nothing; copied ones often end with a line break. */
    _handleFocusLeave(): void {
      const text = this.getValue();
      if (this._bIsHalfTyped && text !== text.trim()) this.setValue(text.trim());
      ExpressionAdvanced.prototype._handleFocusLeave.call(this);
    },

    /** An empty cell is always valid. */
    validateExpression(): Validation {
      const text = this._getText();
      if (text.trim()) return ExpressionAdvanced.prototype.validateExpression.call(this, this._getPrefix() + text);
      this.setValueStateText("");
      return {};
    },

    /** The table has checked the cell together with the rest of the rule, and may know more. */
    _handleOnLoadValidation(): void {
      const known = this.getValueStateText();
      this.validate();
      if (known && !this.getValueStateText()) this.setValueStateText(known);
      // Of a wrong cell, too, and not only its wrong word.
      this._selectAfterTab();
    },

    /** Spreads over most of the next cell. More lines grow towards the middle of the grid, which would cut them off. */
    _handleCellSize(): void {
      this.addStyleClass("vekRULDecisionTableSCellFocus");
      const node = this.getDomRef();
      const cell = node?.closest("td");
      if (!node || !cell) return;
      const own = cell.offsetWidth - 4;
      const next = cell.nextElementSibling as HTMLElement | null;
      const width = next ? own + 0.75 * next.offsetWidth : 0.95 * own;
      const row = cell.parentElement as HTMLTableRowElement;
      const room =
        (cell.closest(".vekUiTablePort")?.clientWidth ?? 0) -
        (row.querySelector(".vekUiTableRowHdr")?.clientWidth ?? 0);
      // On a phone the grid is narrower than that.
      Object.assign(node.style, { width: `${width}px`, maxWidth: room > own ? `${room - 4}px` : "" });
      const isLow = row.sectionRowIndex > (row.parentElement?.childElementCount ?? 0) / 2;
      node.classList.toggle("vekRULDecisionTableSCellLow", isLow);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.rules.ui.DecisionTableCellExpressionAdvanced": DecisionTableCellExpressionAdvanced;
  }
}

export default DecisionTableCellExpressionAdvanced;
