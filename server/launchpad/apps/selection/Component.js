// Where the overview's cards lead. It stands in for a company's sales apps, and shows the selection that it was handed.
vek.ui.define(
  [
    "vek/m/DisplayListItem",
    "vek/m/List",
    "vek/m/Page",
    "vek/ui/core/UIComponent",
    "vek/ui/generic/app/navigation/service/NavigationHandler",
  ],
  (DisplayListItem, List, Page, UIComponent, NavigationHandler) => {
    const SIGNS = { NE: "≠ ", LT: "< ", LE: "≤ ", GT: "> ", GE: "≥ " };

    const describe = ({ Sign, Option, Low, High }) =>
      `${Sign === "E" ? "not " : ""}${SIGNS[Option] ?? ""}${Low}${High ? ` – ${High}` : ""}`;

    return UIComponent.extend("launchpad.apps.selection.Component", {
      metadata: { manifest: "json" },

      createContent() {
        this.list = new List({ inset: true, headerText: "Your selection", noDataText: "Everything" });
        return new Page({ showHeader: false, content: [this.list] });
      },

      init() {
        UIComponent.prototype.init.call(this);
        this.getRouter().initialize();
        const navigation = new NavigationHandler(this).parseNavigation();
        navigation.done(({ oSelectionVariant: selection }) => {
          for (const name of selection?.getPropertyNames() ?? []) {
            const value = selection.getValue(name).map(describe).join(", ");
            this.list.addItem(new DisplayListItem().setLabel(name).setValue(value));
          }
        });
        navigation.fail(() => this.list.setNoDataText("This selection is no longer there"));
      },
    });
  },
);
