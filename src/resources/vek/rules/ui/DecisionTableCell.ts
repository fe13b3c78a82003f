/*
 * Shows one value of a decision table as a read-only Input and swaps it for a full expression
 * editor when the cell is tapped or focused. Both sit in the single _displayedControl aggregation,
 * and inFocus decides in onBeforeRendering which of them is made. The cell holds binding paths and
 * binds the displayed control to them, so the values flow between model and control without
 * passing through the cell's own properties. Edits and leaving are reported through the events
 * _edited and _left, which carry the path the editor was opened with.
 */
import Input from "vek/m/Input";
import type { BindableName } from "vek/ui/base/accessors";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import Control from "vek/ui/core/Control";
import type DataState from "vek/ui/model/DataState";
import type { ControlEvent } from "vek.util.events";
import DecisionTableCellExpressionAdvanced from "./DecisionTableCellExpressionAdvanced";
import getText from "./getText";
import library from "./library";
import literals from "./parser/businessLanguage/services/literals";
import Utils from "./Utils";

type Editor = DecisionTableCellExpressionAdvanced;

interface DecisionTableCell extends Declared<typeof DecisionTableCell> {}

const { ExpressionType } = library;
const path = { type: "string", defaultValue: "", bindable: "bindable" } as const;
/**
 * Besides empty and missing paths the text "null" counts as no path. It is the default of
 * valueStateTextPath, so a cell without a message path binds no message.
 */
const isPath = (given?: string | null): given is string => !!given && given !== "null";

/** A cell of a decision table: plain text at rest, an editor while it has the focus. It is told paths, not values. */
const DecisionTableCell = defineClass("vek.rules.ui.DecisionTableCell").extends(
  Control,
  {
    library: "vek.rules.ui",
    properties: {
      valuePath: path,
      headerValuePath: path,
      fixedOperatorPath: path,
      typePath: { type: "string", bindable: "bindable" },
      valueStateTextPath: { type: "string", defaultValue: "null", bindable: "bindable" },
      editable: { type: "boolean", defaultValue: true },
      inFocus: { type: "boolean", defaultValue: false },
    },
    aggregations: { _displayedControl: { type: "vek.ui.core.Control", multiple: false, visibility: "hidden" } },
    associations: {
      expressionLanguage: { type: "vek.rules.ui.services.ExpressionLanguage", multiple: false },
      ariaLabelledBy: { type: "vek.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
    },
  },
  {
    onBeforeRendering() {
      this._setDisplayedControl();
    },

    /** A cell that scrolls into view with another row shows it at once, without a drawing. */
    setValuePath<This>(this: This, given?: string | null): This {
      (this as DecisionTableCell)._repoint("valuePath", given);
      return this;
    },

    // A new message path takes the same way as a new value path, so it also closes an editor that
    // is open.
    setValueStateTextPath<This>(this: This, given?: string | null): This {
      (this as DecisionTableCell)._repoint("valueStateTextPath", given);
      return this;
    },

    // The property is stored without asking for a drawing, and the displayed control is adapted by
    // hand instead. An Input is bound to the new path and stays. An editor is bound to the former
    // row, so it is closed, and the drawing that follows makes a fresh Input. An unchanged path
    // returns early and leaves an open editor alone.
    _repoint(name: "valuePath" | "valueStateTextPath", given?: string | null): void {
      const former = this.getProperty(name);
      this.setProperty(name, given, true);
      const shown = this._getDisplayedControl();
      if (!shown || this.getProperty(name) === former) return;
      if (shown instanceof Input) this._bindStaticControl(shown);
      else this.onFocusOut();
    },

    _getDisplayedControl(): Input | Editor | null {
      return this.getAggregation("_displayedControl") as Input | Editor | null;
    },

    _setDisplayedControl(): void {
      const shown = this._getDisplayedControl();
      // A drawing must not cost the user the place in the text.
      if (this.getInFocus() && shown instanceof DecisionTableCellExpressionAdvanced) {
        // Of the cell's settings just editable is passed on to an editor that stays; the paths and
        // the language were fixed when it was created.
        shown.setEditable(this.getEditable());
        return;
      }
      const control = this.getInFocus() ? this._createExpressionEditor() : this._createStaticControl();
      // _createStaticControl hands back an Input that is already there. Without this check that
      // Input would be destroyed and then set again.
      if (control === shown) return;
      this.destroyAggregation("_displayedControl", true);
      this.setAggregation("_displayedControl", control, true);
    },

    _createStaticControl(): Input {
      const shown = this._getDisplayedControl();
      if (shown instanceof Input) return shown;
      const input = new Input({ editable: false, ariaLabelledBy: this.getAriaLabelledBy() });
      input.addDelegate({ onfocusin: () => this.onFocusIn() });
      this._bindStaticControl(input);
      return input;
    },

    _bindStaticControl(input: Input): void {
      const [valuePath, messagePath] = [this.getValuePath(), this.getValueStateTextPath()];
      // The Input has a single line, so each line break shrinks to one blank together with the
      // blanks around it: "a", a break and "  b" are shown as "a b".
      const inOneLine = (text?: string) => text && literals.toShown(text).replace(/\s*\n\s*/g, " ");
      // The formatter also sets the style class as a side effect, so the class follows each new
      // message. Called without a message, as below, it takes the class away and gives "None".
      const stateOf = (message?: string) => {
        input.toggleStyleClass("vekMInputBaseErrorInner", !!message);
        return message ? "Error" : "None";
      };
      const markUnsaved = (event: VekEvent) => {
        const isUnsaved = (event.getParameter("dataState") as DataState).isDirty();
        input.toggleStyleClass("vekRULUnsaved", isUnsaved).setTooltip(isUnsaved ? getText("notSavedYet") : null);
      };
      const events = { AggregatedDataStateChange: markUnsaved };
      if (isPath(valuePath)) input.bindProperty("value", { path: valuePath, formatter: inOneLine, events });
      else input.unbindProperty("value");
      if (isPath(valuePath) && isPath(messagePath)) {
        input.bindProperty("valueState", { path: messagePath, formatter: stateOf });
      } else {
        // Without a value or message path an earlier row's error must not stay behind, so the
        // binding goes first and then state and class are reset.
        input.unbindProperty("valueState").setValueState(stateOf());
      }
    },

    _createExpressionEditor(): Editor {
      // By the time that the editor is left, the cell may show another row.
      const path = this.getValuePath();
      // The text before the latest change, for _edited. If "1" becomes "2" and then "3", the
      // events carry former "1" with entry "2", then former "2" with entry "3".
      let former: string | undefined;
      const editor: Editor = new DecisionTableCellExpressionAdvanced({
        editable: this.getEditable(),
        expressionLanguage: this.getExpressionLanguage(),
        ariaLabelledBy: this.getAriaLabelledBy(),
        focusOnLoad: true,
        change: () => {
          const entry = editor.getValue();
          this.fireEvent("_edited", { path, former, entry }, false, true);
          former = entry;
        },
      });
      const bind = (name: BindableName<Editor>, given: string | undefined, more: object) => {
        if (isPath(given)) editor.bindProperty(name, { path: given, ...more });
      };
      // Types that are not own keys of ExpressionType fall back to All, as does a type that has
      // not arrived yet. The own-key check keeps inherited names such as "toString" out.
      const knownType = (type: string) => (Object.hasOwn(ExpressionType, type) ? type : ExpressionType.All);
      bind("value", this.getValuePath(), { mode: "TwoWay" });
      bind("type", this.getTypePath(), { formatter: knownType });
      bind("headerValue", this.getHeaderValuePath(), { mode: "OneWay" });
      // A fixed operator continues the header's expression, so without a header path it is not
      // bound.
      if (this.getHeaderValuePath()) bind("fixedOperator", this.getFixedOperatorPath(), { mode: "OneWay" });
      bind("valueStateText", this.getValueStateTextPath(), { mode: "TwoWay" });

      return editor.addDelegate({
        // He has come back before the cell was drawn.
        onfocusin: () => {
          // Taken at the first focus and kept on later ones, as the focus can come back after
          // edits. An empty text counts as taken, too.
          former ??= editor.getValue();
          this.setInFocus(true);
        },
        onfocusout: ({ relatedTarget }: ControlEvent) => {
          // The editor is being drawn anew, has opened a dialog, or the whole window has lost the focus.
          if (!editor._oField || editor._oPicker.isOpen || editor._oField.hasFocus) return;
          const node = editor.getDomRef();
          // The code editor, which has loaded by now, takes over.
          if (node?.contains(relatedTarget as Node | null)) return;
          // While the app is locked nothing of the page is seen. The user goes on here.
          if (node && getComputedStyle(node).visibility === "hidden") return;
          if (Utils.msieversion() && (relatedTarget as Element | null)?.id === "content") return;
          // Fired before onFocusOut, which destroys the editor and with it the field whose
          // selection is reported.
          this.fireEvent("_left", { path, selection: editor._oField.selection }, false, true);
          this.onFocusOut();
        },
      });
    },

    // A tap may also bring a focus event from the Input. The second call finds inFocus set and
    // does nothing.
    ontap() {
      this.onFocusIn();
    },

    /** Drawn at once: a phone shows its keyboard only for a focus that comes with the touch. */
    onFocusIn(): void {
      // A cell without a value path has nothing to edit and stays plain text.
      if (!isPath(this.getValuePath()) || this.getInFocus()) return;
      this.setInFocus(true);
      if (this.isActive()) this.rerender();
    },

    /** The next cell gets the code editor of this one. */
    onFocusOut(): void {
      // Destroyed right here and not in the next drawing. That drawing, which setInFocus asks for,
      // then finds no control and creates a new Input from the current paths.
      this.destroyAggregation("_displayedControl");
      this.setInFocus(false);
    },

    getFocusDomRef(): HTMLElement | null {
      return this._getDisplayedControl()?.getFocusDomRef() ?? null;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.rules.ui.DecisionTableCell": DecisionTableCell;
  }
}

export default DecisionTableCell;
