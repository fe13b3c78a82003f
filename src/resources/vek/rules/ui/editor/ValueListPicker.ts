import SelectDialog from "vek/m/SelectDialog";
import StandardListItem from "vek/m/StandardListItem";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import type ListBinding from "vek/ui/model/ListBinding";
import askLanguage from "../askLanguage";
import type ExpressionAdvanced from "../ExpressionAdvanced";
import getText from "../getText";
import library from "../library";
import literals from "../parser/businessLanguage/services/literals";
import type { Range } from "./places";

const { ExpressionTokenType, ValueListDialogMode, VocabularyEnum } = library;

/** The dialog in which the user of an expression field chooses a value from a list of the vocabulary. */
export default class ValueListPicker {
  private dialog?: SelectDialog;

  constructor(private readonly field: ExpressionAdvanced) {}

  get isOpen(): boolean {
    return !!this.dialog;
  }

  /** A click on a value from a list offers the others. */
  followClick(target: Element): void {
    const editor = this.field.codeMirror;
    if (!editor || editor.isReadOnly() || editor.somethingSelected()) return;
    if (!target.closest(`.vekRULToken-${ExpressionTokenType.valueList}`)) return;
    const at = editor.indexFromPos(editor.getCursor());
    const value = this.field.expressionTokens.find(({ from, to, info }) => info?.key && from <= at && at <= to);
    if (value?.info?.key) this.field.onEnumLinkPress(value.token, value.info.key);
  }

  open(enumText: string, listName: string): void {
    const editor = this.field.codeMirror;
    if (!editor || this.dialog) return;
    const replaced = enumText === VocabularyEnum.SelectValueList ? "" : literals.toShown(enumText);
    const text = editor.getValue();
    const nearest = text.lastIndexOf(replaced, editor.indexFromPos(editor.getCursor()));
    const from = nearest < 0 ? text.indexOf(replaced) : nearest;
    if (from < 0) return;

    const show = (values: string[]) => {
      this.dialog = createDialog(values.map(literals.toShown), (chosen) =>
        this.end({ from, to: from + replaced.length }, chosen),
      );
      this.field.addAggregation("dependents", this.dialog, true);
      this.dialog.open();
    };
    askLanguage(this.field, ({ vocabularyProxy }) => vocabularyProxy.getEnumList(listName, show, this.field));
  }

  private end({ from, to }: Range, chosen?: string): void {
    const editor = this.field.codeMirror;
    this.dialog?.destroy(true);
    this.dialog = undefined;
    editor?.focus();
    if (chosen === undefined) return;
    editor?.replaceRange(chosen, editor.posFromIndex(from), editor.posFromIndex(to));
    editor?.setCursor(editor.posFromIndex(from + chosen.length));
    this.field.fireDialog({ dialogStatus: ValueListDialogMode.Close });
  }
}

/** `done` is called once it has closed, without a text if none was chosen. */
function createDialog(values: string[], done: (chosen?: string) => void): SelectDialog {
  const searchFn = (event: { getParameters(): { value?: string; itemsBinding?: unknown } }) => {
    const { value, itemsBinding } = event.getParameters();
    (itemsBinding as ListBinding).filter(value ? [new Filter("", "Contains", value)] : [], "Application");
  };
  const model = new JSONModel(values);
  model.setSizeLimit(values.length);
  return new SelectDialog({
    title: getText("ENUM_SELECT_DIALOG_TITLE"),
    noDataText: getText("ENUM_SELECT_DIALOG_MESSAGE"),
    contentHeight: "15rem",
    contentWidth: "10rem",
    items: {
      path: "values>/",
      template: new StandardListItem({ title: { path: "values>" } }),
      templateShareable: false,
    },
    search: searchFn,
    liveChange: searchFn,
    confirm: (event) => done((event.getParameter("selectedItem") as StandardListItem | undefined)?.getTitle()),
    cancel: () => done(),
  }).setModel(model, "values");
}
