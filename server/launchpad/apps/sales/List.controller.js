vek.ui.define(
  [
    "vek/ui/core/mvc/Controller",
    "vek/ui/generic/app/navigation/service/NavigationHandler",
    "vek/ui/generic/app/navigation/service/SelectionVariant",
    "vek/ui/model/Filter",
    "vek/ui/model/json/JSONModel",
  ],
  (Controller, NavigationHandler, SelectionVariant, Filter, JSONModel) => {
    /** A record is handed over with all that it holds, and its number is enough. */
    const NUMBERS = { OrderID: "Order", QuoteID: "Quote", ContractID: "Contract", InvoiceID: "Invoice" };
    const LABELS = {
      ...{ ...NUMBERS, CustomerID: "Customer", Region: "Region", Country: "Country", Category: "Category" },
      ...{ Status: "Status", DaysLate: "Days late" },
    };
    const SIGNS = { NE: "not ", LT: "less than ", LE: "at most ", GT: "more than ", GE: "at least " };

    return Controller.extend("launchpad.apps.sales.List", {
      onInit() {
        const view = this.getView().setModel(this.getOwnerComponent().getModel());
        this.selection = new JSONModel({});
        view.setModel(this.selection, "selection");
        this.items = this.byId("list").getBinding("items");
        this.items.suspend();
        const navigation = new NavigationHandler(this).parseNavigation();
        navigation.done(({ oSelectionVariant: selection }) => this.select(selection));
        // In another tab, or for a colleague, there is only what the address says.
        navigation.fail((_error, parameters) => {
          const selection = new SelectionVariant();
          const rangeOf = (Low) => ({ Sign: "I", Option: "EQ", Low });
          for (const [name, values] of Object.entries(parameters))
            selection.massAddSelectOption(name, values.map(rangeOf));
          this.select(selection, "Filters may be missing");
        });
        this.items.resume();
      },

      /** The line above the list tells all that it is filtered by, and that something may be missing. */
      select(selection, doubt) {
        const given = selection?.getPropertyNames() ?? [];
        const number = given.find((name) => name in NUMBERS);
        const names = number ? [number] : given.filter((name) => name in LABELS);
        const rangesOf = (name) =>
          selection.getValue(name).map((range) => (range.Sign === "E" ? { ...range, Option: "NE" } : range));
        const describe = (name) => {
          const shown = name === "CustomerID" && given.includes("Name") ? "Name" : name;
          return `${LABELS[name]}: ${rangesOf(shown).map(({ Option, Low }) => (SIGNS[Option] ?? "") + Low)}`;
        };
        const toFilter = (name) =>
          new Filter(
            rangesOf(name).map(({ Option, Low, High }) => new Filter(name, Option, Low, High)),
            false,
          );
        const doubts = doubt && !number ? [doubt] : [];
        this.selection.setData({ text: [...names.map(describe), ...doubts].join(" · ") });
        this.items.filter(names.length ? new Filter(names.map(toFilter), true) : []);
      },

      onShowAll() {
        this.select();
      },
    });
  },
);
