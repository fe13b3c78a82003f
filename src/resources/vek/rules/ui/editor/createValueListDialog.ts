import SelectDialog from "vek/m/SelectDialog";
import StandardListItem from "vek/m/StandardListItem";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import type ListBinding from "vek/ui/model/ListBinding";
import getText from "../getText";

/** Lets the user choose among texts. `done` is called once it has closed, without a text if none was chosen. */
export default function createValueListDialog(values: string[], done: (chosen?: string) => void): SelectDialog {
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
    items: { path: "values>/", template: new StandardListItem({ title: { path: "values>" } }) },
    search: searchFn,
    liveChange: searchFn,
    confirm: (event) => done((event.getParameter("selectedItem") as StandardListItem | undefined)?.getTitle()),
    cancel: () => done(),
  }).setModel(model, "values");
}
