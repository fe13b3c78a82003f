import Button from "vek/m/Button";
import CustomListItem from "vek/m/CustomListItem";
import Label from "vek/m/Label";
import List from "vek/m/List";
import type ListItemBase from "vek/m/ListItemBase";
import ScrollContainer from "vek/m/ScrollContainer";
import SearchField from "vek/m/SearchField";
import Toolbar from "vek/m/Toolbar";
import ToolbarSpacer from "vek/m/ToolbarSpacer";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import type ListBinding from "vek/ui/model/ListBinding";
import Sorter from "vek/ui/model/Sorter";
import type { ElementRecord } from "../controlAnalyzer/Base";
import getText from "../getText";

/** The list of what can be added, with its search and its order. Whoever shows `header` and `content` ends them. */
export default class ElementList {
  readonly header: Toolbar;
  readonly content: ScrollContainer;
  readonly search: SearchField;
  readonly customField: Button;
  private readonly model = new JSONModel({ modelData: [] });
  private readonly list: List;
  private isDescending = false;

  constructor(onTick: (item: ListItemBase) => void, onCustomField: () => void) {
    this.search = new SearchField({
      width: "100%",
      liveChange: (event) => this.filter(event.getParameter("newValue")),
    });
    this.customField = new Button({
      icon: "vek-icon://add",
      tooltip: getText("BTN_FREP_CCF"),
      enabled: false,
      press: onCustomField,
    });
    const sort = new Button({
      icon: "vek-icon://sort",
      tooltip: getText("BTN_FREP_SORT"),
      press: () => this.sort(!this.isDescending),
    });
    this.header = new Toolbar({
      content: [this.search.addStyleClass("resourceListIF"), sort, new ToolbarSpacer(), this.customField],
    });

    const label = new Label({
      design: "Bold",
      text: "{fieldLabel}",
      tooltip: { parts: ["quickInfo", "fieldLabel"], formatter: (info: string, text: string) => info || text },
    });
    this.list = new List({
      mode: "MultiSelect",
      includeItemInSelection: true,
      noDataText: getText("MSG_NOTHING_TO_ADD"),
      select: (event) => onTick(event.getParameter("listItem")),
      items: {
        path: "/modelData",
        template: new CustomListItem({ type: "Active", selected: "{checked}", content: [label] }),
        templateShareable: false,
      },
    }).setModel(this.model);
    this.content = new ScrollContainer({ vertical: true, horizontal: false, content: [this.list] });
    this.content.addStyleClass("vekUIRtaCCDialogScrollContainer");
  }

  show(records: ElementRecord[]): void {
    this.list.removeSelections(true);
    this.model.setSizeLimit(records.length + 1);
    this.model.setData({ modelData: records.map((record) => ({ ...record, checked: Boolean(record.checked) })) });
    this.search.setValue("");
    this.filter("");
    this.sort(false);
  }

  private filter(text: string): void {
    const filters = ["fieldLabel", "quickInfo"].map((path) => new Filter(path, "Contains", text));
    this.list.getBinding<ListBinding>("items")?.filter(text ? [new Filter(filters, false)] : []);
  }

  private sort(descending: boolean): void {
    this.isDescending = descending;
    this.list.getBinding<ListBinding>("items")?.sort(new Sorter("fieldLabel", descending));
  }
}
