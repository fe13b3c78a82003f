// Where the overview's cards lead: a list of orders, quotes, contracts or invoices, by the selection that it was handed.
vek.ui.define(["vek/ui/core/UIComponent"], (UIComponent) =>
  UIComponent.extend("launchpad.apps.sales.Component", {
    metadata: { manifest: "json" },

    init() {
      UIComponent.prototype.init.call(this);
      this.getRouter().initialize();
    },

    createContent() {
      // The launchpad has it by intent.
      const [list] = this.getComponentData().startupParameters.list;
      return vek.ui.xmlview({ viewName: `launchpad.apps.sales.${list}`, async: true, height: "100%" });
    },
  }),
);
