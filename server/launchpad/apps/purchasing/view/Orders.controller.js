vek.ui.define(["vek/ui/core/mvc/Controller", "../format"], (Controller, format) =>
  Controller.extend("launchpad.apps.purchasing.view.Orders", {
    format,

    /** While an order was open, others have gone on. */
    onInit() {
      const route = this.getOwnerComponent().getRouter().getRoute("orders");
      route.attachPatternMatched(() => this.byId("orders").getBinding("items")?.refresh());
    },

    onOpen(event) {
      const id = event.getSource().getBindingContext().getProperty("OrderID");
      this.getOwnerComponent().getRouter().navTo("order", { id });
    },
  }),
);
