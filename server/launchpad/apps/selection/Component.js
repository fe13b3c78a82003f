// Where the overview's cards lead. It stands in for a company's sales apps, and shows the selection that it was handed.
vek.ui.define(
  [
    "vek/m/library",
    "vek/ui/core/format/DateFormat",
    "vek/ui/core/format/NumberFormat",
    "vek/ui/core/UIComponent",
    "vek/ui/generic/app/navigation/service/NavigationHandler",
    "vek/ui/model/Filter",
    "vek/ui/model/Sorter",
  ],
  (_library, DateFormat, NumberFormat, UIComponent, NavigationHandler, Filter, Sorter) => {
    const { Column, ColumnListItem, DisplayListItem, List, ObjectNumber, Page, Table, Text } = vek.m;
    const SIGNS = { NE: "≠ ", LT: "< ", LE: "≤ ", GT: "> ", GE: "≥ " };
    const FIELDS = ["CustomerID", "Region", "Country", "Category", "DaysLate"];

    /** Apps hand over what their records hold: "DaysLate", "20005.00", "2026-12-20T00:00:00.000Z". */
    const nameOf = (property) =>
      property.replace(/(?<=[a-z])(ID|[A-Z])/g, (part) => ` ${part === "ID" ? "number" : part.toLowerCase()}`);
    function textOf(value) {
      if (/^\d{4}-\d\d-\d\dT/.test(value)) return DateFormat.getDateInstance({ UTC: true }).format(new Date(value));
      return /^-?\d+\.\d+$/.test(value) ? NumberFormat.getFloatInstance({ minFractionDigits: 2 }).format(value) : value;
    }

    const describe = ({ Sign, Option, Low, High }) =>
      `${Sign === "E" ? "not " : ""}${SIGNS[Option] ?? ""}${textOf(Low)}${High ? ` – ${textOf(High)}` : ""}`;

    /** Which orders are selected; nothing if the selection is about something else. */
    function filtersFor(selection, names) {
      const known = names.filter((name) => FIELDS.includes(name));
      const isOrder = names.includes("OrderID");
      // A record is handed over with all that it holds.
      const isRecord = isOrder || names.includes("CustomerID");
      const fields = isOrder ? ["OrderID"] : known;
      const ranges = fields.flatMap((name) => selection.getValue(name));
      const isUnclear = ranges.some(({ Sign, Option }) => Sign === "E" || Option === "CP");
      if (isUnclear || (!isRecord && known.length < names.length)) return undefined;
      const filters = fields.map((name) => {
        const either = selection.getValue(name).map(({ Option, Low, High }) => new Filter(name, Option, Low, High));
        return new Filter(either, false);
      });
      return new Filter(filters, true);
    }

    return UIComponent.extend("launchpad.apps.selection.Component", {
      metadata: { manifest: "json" },

      createContent() {
        this.list = new List({ inset: true, headerText: "Your selection", noDataText: "Everything" });
        this.page = new Page({ showHeader: false, content: [this.list] });
        return this.page;
      },

      init() {
        UIComponent.prototype.init.call(this);
        this.getRouter().initialize();
        const navigation = new NavigationHandler(this).parseNavigation();
        navigation.done(({ oSelectionVariant: selection }) => {
          const names = selection?.getPropertyNames() ?? [];
          for (const name of names) {
            const value = selection.getValue(name).map(describe).join(", ");
            this.list.addItem(new DisplayListItem().setLabel(nameOf(name)).setValue(value));
          }
          const filters = names.length ? filtersFor(selection, names) : undefined;
          if (filters) this.page.addContent(this.createOrders(filters));
        });
        navigation.fail(() => this.list.setNoDataText("This selection is no longer there"));
      },

      /** Ticked rows can be copied into a spreadsheet. */
      createOrders(filters) {
        const columns = [
          { text: "Order", width: "7rem" },
          { text: "Customer" },
          { text: "Promised", isWide: true },
          { text: "Delay", isWide: true },
          { text: "Amount", hAlign: "End" },
        ];
        const day = {
          path: "Promised",
          type: "vek.ui.model.odata.type.DateTime",
          constraints: { displayFormat: "Date" },
        };
        const amount = {
          parts: ["Amount", "Currency"],
          type: "vek.ui.model.type.Currency",
          formatOptions: { showMeasure: false },
        };
        return new Table({
          inset: true,
          headerText: "Orders",
          mode: "MultiSelect",
          fixedLayout: false,
          columns: columns.map(
            ({ text, isWide, ...settings }) =>
              new Column({
                ...settings,
                header: new Text({ text }),
                ...(isWide && { minScreenWidth: "Tablet", demandPopin: true }),
              }),
          ),
          items: {
            path: "/Orders",
            filters,
            sorter: new Sorter("DaysLate", true),
            parameters: { expand: "ToCustomer" },
            template: new ColumnListItem({
              cells: [
                new Text({ text: "{OrderID}" }),
                new Text({ text: "{ToCustomer/Name}" }),
                new Text({ text: day }),
                new Text({ text: "{Delay}" }),
                new ObjectNumber({ number: amount, unit: "{Currency}" }),
              ],
            }),
          },
        });
      },
    });
  },
);
